#include "loopback/Memory.h"

#include <gtest/gtest.h>

#include <fstream>

#include "loopback/Town.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;

namespace {

// A server as ./run starts it.
struct Start {
  Start(const std::filesystem::path& file, uint16_t port) : server(port) {
    server.AddAccount("ada", "ada");
    server.AddAccount("ben", "ben");
    auto memory = std::make_unique<Memory>(file);
    JsonTables::BeginAt(memory->Began());
    town.emplace(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
    server.Remember(std::move(memory));
  }
  ~Start() {
    server.StopAnswering();
    town.reset();
  }
  Account& Find(std::string_view name) { return *server.FindAccount(&Account::username, name); }

  // What somebody sees of the town who looks everywhere.
  std::vector<std::string> Look(Account& who) {
    return {server.Do(who, [](Call& call) { return feed::CreateGetTimelineRequest(call.out); }),
            server.Do(who, [](Call& call) { return inbox::CreateGetConversationsRequestV2(call.out); }),
            Books(who),
            server.Do(who, [&](Call& call) { return user::CreateGetUserProfileRequest(call.out, call.Text(who.id)); })};
  }

  static std::string Books(const Account& who) {
    std::string text;
    for (auto& [key, stack] : who.owns) text += fmt::format("{}: {}, {}\n", key, stack.goods.amount, stack.inUse);
    return text;
  }

  Server server;
  std::optional<Town> town;
};

flatbuffers::Offset<inbox::CreateConversationRequest> WriteLetter(Call& call, const Account& to, std::string_view text) {
  const auto members = call.out.CreateVectorOfStrings({to.id});
  const auto words = call.Text(text);
  inbox::CreateConversationRequestBuilder request(call.out);
  request.add_member_ids(members);
  request.add_message_content(words);
  return request.Finish();
}

}  // namespace

// Whatever was answered is there again, just as it was, also if the server was killed while it wrote.
TEST(Memory, TheTownIsAsOneLeftIt) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  uint16_t port = 0;
  std::vector<std::string> before;
  {
    Start first(file, 0);
    port = first.server.Port();
    auto &ada = first.Find("ada"), &ben = first.Find("ben");
    auto expect = [&](auto write) { EXPECT_FALSE(first.server.Do(ada, write).empty()); };
    expect([](Call& call) {
      const auto caption = call.Text("Mine");
      feed::CreatePostRequestV2Builder request(call.out);
      request.add_caption(caption);
      return request.Finish();
    });
    expect([&](Call& call) { return feed::CreateFollowUserRequest(call.out, call.Text(ben.id), true); });
    expect([&](Call& call) { return WriteLetter(call, ben, "Are you there tomorrow?"); });
    for (auto name : {"ada_2", "ada_3"}) {  // the second change costs gold
      expect([&](Call& call) {
        const auto price = fbs::item::CreateCurrencyCost(call.out);
        return user::CreateChangeUsernameRequest(call.out, call.Text(name), price);
      });
    }
    before = first.Look(ada);
  }
  std::ofstream(file, std::ios::app | std::ios::binary) << "half an entry";
  for (int i = 0; i < 2; ++i) {
    Start again(file, port);
    const auto after = again.Look(again.Find("ada_3"));
    for (size_t part = 0; part < before.size(); ++part) EXPECT_TRUE(after[part] == before[part]) << part;
  }
}

TEST(Memory, KeepsNoPasswords) {
  const TemporaryFolder folder;
  const auto file = folder.path / "town";
  {
    Start first(file, 0);
    const auto answer = first.server.Do(first.Find("ada"), [](Call& call) {
      return user::CreateSetPasswordRequestV2(call.out, call.Text("lampshade"), call.Text("ada"));
    });
    EXPECT_FALSE(answer.empty());
  }
  std::ifstream in(file, std::ios::binary);
  EXPECT_FALSE(std::string(std::istreambuf_iterator<char>(in), {}).contains("lampshade"));
  Start again(file, 0);
  EXPECT_EQ(again.Find("ada").password, "lampshade");
}

}  // namespace Vaziza::Loopback
