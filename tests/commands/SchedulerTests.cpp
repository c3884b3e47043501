#include "commands/CommandModules.h"
#include "commands/Main.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza {

namespace {

using Lines = std::vector<std::string>;

struct SchedulerTest : SessionFixture {
  CommandModules modules{frames};
  FakeExecutor& executor = modules.Executor();
  AppCommandScheduler& scheduler = modules.Scheduler();
};

}  // namespace

TEST_F(SchedulerTest, WaitsForTheScreenAndTheSession) {
  ScheduleCommand(RouteToInbox());
  ScheduleCommand(ShowGifts());
  ScheduleCommand(RouteToShop());
  scheduler.Start();
  frames.Run(3);
  scheduler.Stop();
  Begin();
  frames.Run(3);
  EXPECT_EQ(executor.Executed(), Lines());

  scheduler.Start();
  frames.Run(1);
  EXPECT_EQ(executor.Executed(), Lines{"RouteToInbox"});
  frames.Run(3);
  EXPECT_EQ(executor.Executed(), (Lines{"ShowGifts", "RouteToShop"}));
  EXPECT_EQ(frames.TakeErrors(), Lines{"Error: no gifts"});
}

TEST_F(SchedulerTest, PopupsEndWithTheirUser) {
  Begin();
  ScheduleCommand(RouteToAnnouncements());
  ScheduleCommand(RouteToInbox());
  session->Disconnect();
  ASSERT_TRUE(Until("end AsyncCancelException"));
  EXPECT_EQ(executor.Executed(), Lines());
  scheduler.Start();
  Heard();
  Begin();
  frames.Run(3);
  EXPECT_EQ(executor.Executed(), (Lines{"RouteToAnnouncements", "RouteToInbox"}));

  const std::pair<std::exception_ptr, const char*> ends[] = {
      {std::make_exception_ptr(LogoutException()), "end LogoutException"},
      {std::make_exception_ptr(UserDeletedException()), "end UserDeletedException"}};
  for (auto& [reason, line] : ends) {
    scheduler.Stop();
    ScheduleCommand(RouteToAnnouncements());
    ScheduleCommand(OpenRoomInfoPopup{.Popup = OpenPopup{}});
    ScheduleCommand(OpenActionSheetPopup{});
    ScheduleCommand(RouteToInbox());
    session->Disconnect(reason);
    ASSERT_TRUE(Until(line));
    EXPECT_EQ(executor.Executed(), Lines{"ClearPopupQueue"});
    scheduler.Start();
    Heard();
    Begin();
    frames.Run(3);
    EXPECT_EQ(executor.Executed(), Lines{"RouteToInbox"});
  }
}

}  // namespace Vaziza
