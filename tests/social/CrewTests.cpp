/*
 * Checks how the local user's crew follows what a loopback server tells, both in answers to
 * requests and in events that it pushes. The fixture loads the crew manager, sets a local user and
 * only then begins the session; on the way out it unloads the manager before it clears the user.
 * The handlers share captured variables with the test, so the same request can be answered
 * differently as the test goes on. Finish drives each coroutine by running frames until its
 * context has completed.
 */
#include "net/SessionFixture.h"
#include "social/User.h"
#include "social/crews/CrewManager.h"

namespace Vaziza {

namespace crew = fbs::networking::socket::crew;

struct CrewManagerTest : SessionFixture {
  CrewManagerTest() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<CrewManager>());
    managers = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Finish(Async::Run([&](Ref<AsyncContext> context) { return managers->LoadModulesAsync(context); }));
    User::SetLocal(std::make_shared<User>("1", "ada"));
    Begin();
  }
  ~CrewManagerTest() override {
    Finish(Async::Run([&] { return managers->UnloadModulesAsync(); }));
    User::SetLocal(nullptr);
  }
  void Finish(const Ref<AsyncContext>& work) {
    EXPECT_TRUE(frames.RunUntil([&] { return work->IsCompleted(); }));
  }
  // The strings are written before the builder is made, since FlatBuffers can't write a string
  // while a table is open.
  static flatbuffers::Offset<fbs::crew::Crew> Write(Loopback::Call& call, const char* id) {
    const auto written = call.Text(id), name = call.Text("Night Shift");
    fbs::crew::CrewBuilder crew(call.out);
    crew.add_id(written);
    crew.add_name(name);
    return crew.Finish();
  }
  std::unique_ptr<ModuleLoader> managers;
};

TEST_F(CrewManagerTest, KnowsOfWhichCrewOneIs) {
  using enum CrewRank;
  // The quit handler reads this by reference: while it is true, LeaveCrew gives false and the crew
  // stays; after it is set to false, the next call succeeds.
  bool isLastFounder = true;
  server.Answer([&](Loopback::Call& call, const crew::JoinCrewRequest& request) {
    const bool isOpen = request.id()->str() == "open";
    // An offset of 0 leaves the crew out of the answer, and the user then stays without one.
    return crew::CreateJoinCrewResponse(call.out, isOpen ? Write(call, "open") : 0);
  });
  server.Answer([&](Loopback::Call& call, const crew::QuitCrewRequest&) {
    return crew::CreateQuitCrewResponse(call.out, isLastFounder);
  });
  auto& manager = *CrewManager::Instance();
  const auto own = [] { return User::Local()->Crew ? User::Local()->Crew->Id : "none"; };
  std::string lost;
  const auto listening = Signal::AddListener<Signals::CrewLost>([&](auto& signal) {
    if (!signal.IsOwnWish) lost += signal.Crew->Id;
  });
  Finish(Async::Run([&]() -> Task<> {
    co_await manager.JoinCrewAsync(std::make_shared<Crew>(Crew{.Id = "closed"}));
    EXPECT_EQ(own(), "none");  // it was only asked
    co_await manager.JoinCrewAsync(std::make_shared<Crew>(Crew{.Id = "open"}));
    EXPECT_EQ(own(), "open");
    EXPECT_EQ(User::Local()->CrewRank, Member);  // which the servers haven't told yet
    EXPECT_FALSE(co_await manager.LeaveCrew());
    EXPECT_EQ(own(), "open");
    isLastFounder = false;
    EXPECT_TRUE(co_await manager.LeaveCrew());
    EXPECT_EQ(own(), "none");
    EXPECT_EQ(User::Local()->CrewRank, NONE);
  }));
  server.Push([](Loopback::Call& call) {
    return crew::CreateCrewUpdatedEvent(call.out, Write(call, "night"), Senior);
  });
  EXPECT_TRUE(frames.RunUntil([&] { return own() == "night"; }));
  EXPECT_EQ(User::Local()->CrewRank, Senior);
  EXPECT_EQ(lost, "");
  // An event without a crew takes the user out of theirs. Nobody asked for that here, so CrewLost
  // comes with IsOwnWish false and "night" is noted.
  server.Push([](Loopback::Call& call) { return crew::CreateCrewUpdatedEvent(call.out); });
  EXPECT_TRUE(frames.RunUntil([&] { return own() == "none"; }));
  EXPECT_EQ(lost, "night");
}

TEST_F(CrewManagerTest, FindsOutWhatCameOfChangesWithoutAnAnswer) {
  using enum CrewRank;
  std::atomic<int> changes = 0;
  std::atomic<CrewRank> rank = NONE;
  const auto change = [&](CrewRank now) {
    // The rank is stored before the count goes up, so whoever sees the new count also finds the
    // new rank in the profile.
    rank = now;
    ++changes;
  };
  server.Answer([&](Loopback::Call& call, const crew::JoinCrewRequest&) {
    change(Member);
    return crew::CreateJoinCrewResponse(call.out, Write(call, "open"));
  });
  server.Answer([&](Loopback::Call& call, const crew::QuitCrewRequest&) {
    change(NONE);
    return crew::CreateQuitCrewResponse(call.out);
  });
  server.Answer([&](Loopback::Call& call, const crew::GetCrewProfileRequest&) {
    const auto crew = Write(call, "open");
    return crew::CreateGetCrewProfileResponse(call.out, fbs::crew::CreateCrewProfile(call.out, crew, 0, 0, rank));
  });
  auto& manager = *CrewManager::Instance();
  LoseAnswer([&] { return manager.JoinCrewAsync(std::make_shared<Crew>(Crew{.Id = "open"})); }, changes);
  // The join was carried out though its answer got lost, so the crew has to come from elsewhere,
  // such as the profile that the handler above gives out.
  EXPECT_TRUE(frames.RunUntil([] { return User::Local()->Crew != nullptr; }));
  LoseAnswer([&]() -> Task<> { co_await manager.LeaveCrew(); }, changes);
  EXPECT_TRUE(frames.RunUntil([] { return User::Local()->Crew == nullptr; }));
}

}  // namespace Vaziza
