/*
 * Opens dialogs by command and checks what their buttons, countdowns and close requests do. The
 * fixture loads an executor and a scheduler as modules over a fake game, which collects opened
 * views and modals. A test opens something, has Show put the newest view into the panel, and then
 * taps it or reads its texts. Effects are read from the fake desktop, the log lines and the number
 * of modals.
 */
#include "core/ModuleLoader.h"
#include "net/RichError.h"
#include "shop/ItemCollectionReward.h"
#include "support/LogLines.h"
#include "ui/TouchTest.h"
#include "ui/UILabel.h"
#include "ui/commands/AppCommandScheduler.h"
#include "ui/commands/FakeGame.h"
#include "ui/commands/UICommandExecutor.h"
#include "ui/commands/UIRichErrorPopup.h"

namespace Vaziza::UI {

namespace {

class DialogTest : public TouchTest {
 protected:
  DialogTest() { Finish(Async::Run([this](Ref<AsyncContext> context) { return commands.LoadModulesAsync(context); })); }
  ~DialogTest() override {
    root.Clear();
    Finish(Async::Run([this] { return commands.UnloadModulesAsync(); }));
  }
  // Something must have been opened before, as the last of the collected views is taken. The two
  // frames lay it out, so that taps find its buttons.
  UIView& Show() {  // what opened last
    root.Clear();
    root.Add(game.views.back());
    frames.Run(2);
    return *game.views.back();
  }

  FakeGame game;
  FakeDesktop desktop;
  ModuleLoader commands{{}, Modules()};

 private:
  static std::vector<std::unique_ptr<Module>> Modules() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<UICommandExecutor>());
    modules.push_back(std::make_unique<AppCommandScheduler>());
    return modules;
  }
};

}  // namespace

TEST_F(DialogTest, ButtonsOfErrorsLeadWhereTheServerSays) {
  RichError error;
  error.Title = "Sold out";
  // "Web" has both a route and an address: its address opens and no route to the room directory is
  // scheduled. "Bad" has a foreign scheme and "No" has the flag set; neither adds to what the
  // desktop opened.
  error.Buttons = {{"App", {}, {}, "vaziza://inbox", "", false},
                   {"Web", {}, {}, "vaziza://travel", "https://help.example/a", false},
                   {"Bad", {}, {}, "elsewhere://inbox", "", false},
                   {"No", {}, {}, "", "https://help.example/b", true}};
  UIRichErrorPopup::Open(error);
  auto buttons = Show().Q("_buttons");
  ASSERT_EQ(buttons->ChildCount(), 4);
  LogLines log;
  for (int i = 0; i < 4; ++i) Tap(*buttons->ElementAt(i));
  EXPECT_EQ(desktop.Opened(), Lines{"https://help.example/a"});
  EXPECT_TRUE(log.Contain("Command.Schedule.RouteToInbox"));
  EXPECT_FALSE(log.Contain("Command.Schedule.RouteToRoomDirectory"));

  // An error that brings no buttons still gets one.
  UIRichErrorPopup::Open(RichError());
  EXPECT_EQ(Show().Q("_buttons")->ChildCount(), 1);
}

TEST_F(DialogTest, TheBoostCountsDown) {
  // 3901 seconds are 1:05:01. The last digit is left out of the comparison, so a second may pass
  // before the text is read.
  ExecuteCommand(OpenActiveSuperBoostPopup{Clock::Current().UtcNow() + std::chrono::seconds(3901)});
  auto content = Show().Q("_content");
  auto text = [&] { return std::dynamic_pointer_cast<UILabel>(content->ElementAt(0))->Text(); };
  EXPECT_TRUE(text().contains("1:05:0")) << text();
  // Ten frames of 60 seconds leave 3301 seconds, or 55:01. The ">" before the minutes proves that
  // the hour is gone and not just zero.
  frames.Run(10, 60);
  EXPECT_TRUE(text().contains(">55:0")) << text();
}

TEST_F(DialogTest, RewardsOfACollectionComeOneByOne) {
  auto reward = std::make_shared<Shop::ItemCollectionReward>();
  reward->Rewards = {std::make_shared<GameItem>()};
  ExecuteCommand(OpenItemCollectionRewardPopup{{reward, reward}});
  ASSERT_EQ(game.modals.size(), 1u);
  int closed = 0;
  auto close = [&](size_t index) {
    // A copy, since closing the first modal adds another to the list, and a reference into it
    // might not survive that.
    auto modal = game.modals[index];
    modal.ShouldClose([&](bool closes) { closed += closes; });
  };
  close(0);
  close(0);  // an impatient user
  EXPECT_EQ(game.modals.size(), 2u);
  close(1);
  EXPECT_EQ(game.modals.size(), 2u);
  // Both requests to the first modal and the one to the second were allowed, yet the repeated one
  // opened no third modal.
  EXPECT_EQ(closed, 3);
  ExecuteCommand(OpenItemCollectionRewardPopup{{}});
  EXPECT_EQ(game.modals.size(), 2u);
}

}  // namespace Vaziza::UI
