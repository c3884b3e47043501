/*
 * Checks when queued commands reach the executor, which takes both a started scheduler and a
 * session that has begun. A fake executor is loaded as a module beside the real scheduler and
 * notes the names of the commands it gets. Tests queue commands, change the state of session and
 * scheduler, run frames and then take the names, which empties the list for the next check.
 */
#include "net/SessionFixture.h"
#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/Commands.h"
#include "ui/commands/PopupCommands.h"

namespace Vaziza {

namespace {

using Lines = std::vector<std::string>;

struct Executor final : ModuleOf<Executor, IAppCommandExecutor> {
  Task<> LoadAsync(Ref<AsyncContext>) override { co_return; }
  void Unload() override {}
  Ref<UI::UIView> Execute(const AppCommand& command) override {
    // Noted before the throw, so that a failing command counts as executed, too.
    executed.push_back(command.Name());
    if (command.As<ShowGifts>()) throw Error("no gifts");
    return nullptr;
  }
  Ref<UI::UIView> OpenPopupRoute(const AppCommand&) override { return nullptr; }
  Lines Executed() { return std::exchange(executed, {}); }
  Lines executed;
};

struct SchedulerTest : SessionFixture {
  SchedulerTest() {
    std::vector<std::unique_ptr<Module>> modules;
    // The loader will own the modules. These pointers stay valid when the list is moved, since
    // that moves the owners and not the modules themselves.
    executor = static_cast<Executor*>(modules.emplace_back(std::make_unique<Executor>()).get());
    scheduler = static_cast<AppCommandScheduler*>(modules.emplace_back(std::make_unique<AppCommandScheduler>()).get());
    commands = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Async::Run([this](Ref<AsyncContext> context) { return commands->LoadModulesAsync(context); });
    frames.RunUntil([&] { return commands->IsLoaded(); });
  }
  ~SchedulerTest() override {
    // Unloading takes frames as well and has to end before the loader is destroyed.
    Async::Run([this] { return commands->UnloadModulesAsync(); });
    frames.RunUntil([&] { return !commands->IsLoaded(); });
  }
  std::unique_ptr<ModuleLoader> commands;
  Executor* executor;
  AppCommandScheduler* scheduler;
};

}  // namespace

TEST_F(SchedulerTest, WaitsForTheScreenAndTheSession) {
  ScheduleCommand(RouteToInbox());
  ScheduleCommand(ShowGifts());
  ScheduleCommand(RouteToShop());
  // First the scheduler runs without a session, then the session without the scheduler: neither is
  // enough.
  scheduler->Start();
  frames.Run(3);
  scheduler->Stop();
  Begin();
  frames.Run(3);
  EXPECT_EQ(executor->Executed(), Lines());

  scheduler->Start();
  // One frame, one command; the others wait for later frames.
  frames.Run(1);
  EXPECT_EQ(executor->Executed(), Lines{"RouteToInbox"});
  frames.Run(3);
  EXPECT_EQ(executor->Executed(), (Lines{"ShowGifts", "RouteToShop"}));
  // The exception of ShowGifts lands among the errors of the frames and doesn't keep RouteToShop
  // from running.
  EXPECT_EQ(frames.TakeErrors(), Lines{"Error: no gifts"});
}

TEST_F(SchedulerTest, PopupsEndWithTheirUser) {
  Begin();
  ScheduleCommand(RouteToAnnouncements());
  ScheduleCommand(RouteToInbox());
  // A lost connection keeps the queue: both commands run after the next sign-in.
  session->Disconnect();
  ASSERT_TRUE(Until("end AsyncCancelException"));
  EXPECT_EQ(executor->Executed(), Lines());
  scheduler->Start();
  SignIn();
  ASSERT_TRUE(Until("begin"));
  frames.Run(3);
  EXPECT_EQ(executor->Executed(), (Lines{"RouteToAnnouncements", "RouteToInbox"}));

  // Stopped, so that both commands are still waiting when the user logs out.
  scheduler->Stop();
  ScheduleCommand(RouteToAnnouncements());
  ScheduleCommand(RouteToInbox());
  session->Logout();
  ASSERT_TRUE(Until("end LogoutException"));
  // The executor is told to clear its popups even though the scheduler stands still. Of the
  // waiting commands the announcements are dropped, while the inbox outlives the logout.
  EXPECT_EQ(executor->Executed(), Lines{"ClearPopupQueue"});
  scheduler->Start();
  SignIn();
  ASSERT_TRUE(Until("begin"));
  frames.Run(3);
  EXPECT_EQ(executor->Executed(), Lines{"RouteToInbox"});
}

}  // namespace Vaziza
