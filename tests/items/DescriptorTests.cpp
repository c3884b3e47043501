/*
 * Checks how descriptors are requested, remembered and forgotten. The fixture's server answers
 * each request with emotes named after the current version and writes down the ids it was asked
 * for. Ask runs a load in the background and appends its outcome to answers, so the tests wait for
 * a number of answers and then compare both records. Changing version or fails between two calls
 * shows whether an answer came from the server or from memory.
 */
#include "avatar/ClothingAsset.h"
#include "avatar/ClothingDescriptor.h"
#include "core/Async.h"
#include "items/DescriptorManager.h"
#include "items/ModulesFixture.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

namespace {

// A server that knows emotes: all but those whose ids begin with a question mark.
struct Descriptors : ModulesFixture {
  Descriptors() {
    server.Answer([this](Loopback::Call& call, const user::GetDescriptorsRequest& request) {
      std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> found;
      std::string asked;
      for (auto& id : Texts(request.descriptor_ids())) {
        asked += id + " ";
        // Such an id is written down as asked but left out of the answer, which is how the client
        // learns that it does not exist.
        if (id.starts_with('?')) continue;
        const auto emote = fbs::emote::CreateEmoteDescriptor(call.out, call.Text(id), 0, 0, call.Text(version));
        found.push_back(fbs::item::CreateGameItemDescriptor(
            call.out, fbs::item::GameItemDescriptorType::emote_EmoteDescriptor, emote.Union()));
      }
      // Written down before the refusal is thrown, so failed requests are on record, too.
      requests += fmt::format("[{}]", asked);
      if (fails) throw Loopback::Refusal{"not now"};
      return user::CreateGetDescriptorsResponse(call.out, call.out.CreateVector(found));
    });
    Load<DescriptorManager>();
  }
  // The names of what is found, or the error.
  Ref<AsyncContext> Ask(std::vector<std::string> ids) {
    // The ids are captured by value, because the load goes on after Ask has returned.
    return Async::Run([this, ids]() -> Task<> {
      try {
        std::string names;
        for (auto& descriptor : co_await Module::Get<IDescriptors>().Load(ids)) {
          names += fmt::format("{} {}, ", descriptor->Id, descriptor->Name);
        }
        answers.push_back(names);
      } catch (const Error& error) {
        answers.push_back(error.Name());
      }
    });
  }
  void Pass(double seconds) {
    frames.clock.Advance(seconds);
    frames.Run(2);
  }
  void Wait(size_t count) {
    EXPECT_TRUE(frames.RunUntil([&] {
      // The clock stands still by itself, so each check moves it on a little; otherwise anything
      // that waits for time to pass would not happen.
      frames.clock.Advance(0.05);
      return answers.size() >= count;
    }));
  }

  std::string version = "1", requests;
  std::vector<std::string> answers;
  bool fails = false;
};

}  // namespace

TEST_F(Descriptors, AreAskedForTogetherAndOnce) {
  Begin();
  Ask({"wave", "nod"});
  Ask({"nod", "?"});
  Wait(2);
  Ask({"?", "nod"});
  frames.Run(3);
  EXPECT_EQ(answers, (std::vector<std::string>{"wave 1, nod 1, ", "nod 1, ", "nod 1, "}));
  // The first two calls share one request in which "nod" appears once. The third adds none, since
  // it is also remembered that "?" is missing.
  EXPECT_EQ(requests, "[wave nod ? ]");
  EXPECT_EQ(Module::Get<IDescriptors>().StateOf("?"), DescriptorState::Missing);

  server.Push([](Loopback::Call& call) {
    std::vector ids{call.Text("nod"), call.Text("?")};
    return user::CreateDescriptorsUpdatedEvent(call.out, call.out.CreateVector(ids));
  });
  version = "2";
  frames.RunUntil([&] { return Module::Get<IDescriptors>().StateOf("?") == DescriptorState::Unknown; });
  // After the update the old descriptor can still be found, and only the next load fetches the new
  // version.
  EXPECT_EQ(FindDescriptor<ItemDescriptor>("nod")->Name, "1");
  Ask({"nod"});
  Wait(4);
  EXPECT_EQ(answers.back(), "nod 2, ");
}

TEST_F(Descriptors, AnErrorIsNoAnswer) {
  Ask({"wave"});  // nobody can be asked yet
  frames.Run(3);
  Begin();
  fails = true;
  Ask({"wave"});
  Wait(2);
  fails = false;
  Ask({"wave"});
  Wait(3);
  // Without a session the answer is empty, and a refusal is passed on as an error. Neither marks
  // "wave" as missing, so the third attempt finds it.
  EXPECT_EQ(answers, (std::vector<std::string>{"", "ServerErrorException", "wave 1, "}));

  Ask({"nod"});
  // The load has to be under way before the logout, which then cancels it.
  frames.Run(2);
  session->Logout();
  Until("end LogoutException");
  Wait(4);
  EXPECT_EQ(answers.back(), "OperationCancelled");
  // What the server has told is forgotten with the logout, while "Gold" is known without it.
  EXPECT_FALSE(FindDescriptor<ItemDescriptor>("wave"));
  EXPECT_TRUE(FindDescriptor<ItemDescriptor>("Gold"));
}

TEST_F(Descriptors, TellWhichClothesHaveStyles) {
  auto hat = std::make_shared<ClothingDescriptor>();
  hat->Id = "hat";
  hat->StyleCount = 3;
  Module::Get<IDescriptors>().Remember(hat);
  // The hat has three styles, so style 2 becomes part of its id. Nothing is known about the cap,
  // so its plain id is used.
  EXPECT_EQ(ClothingAsset::GetCacheId("hat", ImageQuality::High, 2), "hat_s2@4x");
  EXPECT_EQ(ClothingAsset::GetCacheId("cap", ImageQuality::Ultra, 2), "cap");
}

// The server hands out what the content's compiler has written, as it is.
TEST_F(Descriptors, ComeFromTheContent) {
  WireBuilder builder;
  const auto id = builder.Text("sofa");
  // Nested tables have to be finished before the table that refers to them, hence the order: shop
  // attributes, furniture, descriptor.
  const auto shop = fbs::item::CreateShopAttributes(builder, 0, 0, ItemRarity::Epic, 0, 0, false, true, 0, false,
                                                          86400);
  const auto furniture = fbs::furniture::CreateFurnitureDescriptor(builder, id, id, {}, {}, true, 0, 0, shop);
  const auto descriptor = fbs::item::CreateGameItemDescriptor(
      builder, fbs::item::GameItemDescriptorType::furniture_FurnitureDescriptor, furniture.Union());
  std::filesystem::create_directory(folder.path / "items");
  // The file is named after the id, which is how the server finds it.
  WriteFile(folder.path / "items/sofa", std::move(builder).Finish(descriptor));
  server.KnowItems(folder.path / "items");
  Begin();
  Ask({"sofa", "../environments.json"});
  Wait(1);
  EXPECT_EQ(answers.back(), "sofa sofa, ");
  const auto sofa = FindDescriptor<ItemDescriptor>("sofa");
  EXPECT_EQ(sofa->Rarity, ItemRarity::Epic);
  // The 86400 seconds written above are one day after the epoch.
  EXPECT_EQ(sofa->ShopAttributes->BecomesTradableAt, Clock::Utc(std::chrono::days(1)));
}

}  // namespace Vaziza
