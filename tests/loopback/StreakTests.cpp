/*
 * Follows one streak between two accounts through its whole life: it grows, is lost, is restored
 * and finally disappears. Time passes by moving a clock set by hand, and the state is read from
 * the conversation each time.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

TEST(Streaks, CountTheDaysOnWhichTwoWrite) {
  PastClock clock;
  clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17);
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &cleo = server.AddAccount("cleo", "cleo");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  std::string answer;
  // Asks for the conversation with cleo and returns a reference into `answer`, which the next call
  // overwrites. Ids that are needed longer are copied.
  const auto conversation = [&]() -> const fbs::inbox::Conversation& {
    answer = server.Do(ada, [&](Call& call) {
      const auto members = call.out.CreateVectorOfStrings({cleo.id});
      return inbox::CreateCreateConversationRequest(call.out, members, fbs::inbox::MessageType::Text, call.Text(""));
    });
    return *flatbuffers::GetRoot<inbox::ServerContent>(answer.data())->content_as_CreateConversationResponse()->conversation();
  };
  const auto id = GetString(conversation().id());
  const auto write = [&] {
    server.Do(ada, [&](Call& call) {
      const auto to = call.Text(id);
      return inbox::CreateSendMessageRequest(call.out, to, fbs::inbox::MessageType::Text, call.Text("Good morning"));
    });
  };
  const auto days = [&] {  // below 0: lost
    const auto* streak = conversation().streak_info();
    return !streak ? 0 : streak->status() == fbs::streak::StreakStatus::Lost ? -streak->count() : streak->count();
  };
  // Writes at 00:00 and 23:00 on the 17th and at 22:00 on the 18th. Two messages at a time count
  // once, and the first time shows no streak yet, so the results are 0, 2 and 3.
  for (int day = 1; day <= 3; ++day, clock.now += std::chrono::hours(23)) {
    write(), write();
    EXPECT_EQ(days(), day == 1 ? 0 : day);
  }
  // With the 23 hours added by the loop, 53 have passed since the last message.
  clock.now += std::chrono::hours(30);
  EXPECT_EQ(days(), -3);
  write();
  EXPECT_EQ(days(), -3) << "a message doesn't bring it back";
  const auto lost = GetString(conversation().streak_info()->active_streak_id());
  server.Do(ada, [&](Call& call) { return user::streak::CreateRestoreStreakRequest(call.out, call.Text(lost)); });
  EXPECT_EQ(days(), 3);
  // Four days later the streak isn't even reported as lost: 0 stands for none.
  clock.now += std::chrono::days(4);
  EXPECT_EQ(days(), 0);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
