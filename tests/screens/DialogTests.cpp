/*
 * Drives popups, alerts and routing commands through the real command modules, with fakes at the
 * edges. Commands go to the executor and scheduler loaded by the fixture. What they open lands in
 * FakeGame, and addresses meant for a browser land in FakeDesktop. A test then puts the latest
 * view on the panel, taps or presses keys, and reads what was noted. Much of this is asynchronous,
 * so frames have to run between an action and its check.
 */
#include "commands/Account.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "commands/Shop.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "items/InventorySignals.h"
#include "net/NetworkExceptions.h"
#include "net/RichError.h"
#include "rooms/ExperienceInvite.h"
#include "screens/FakeGame.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/WebCommands.h"
#include "shop/ItemCollectionReward.h"
#include "social/IExperienceInvites.h"
#include "social/ILocalUser.h"
#include "social/IUserAccountStatusManager.h"
#include "social/NativePluginsManager.h"
#include "support/LogLines.h"
#include "ui/KeyboardFocus.h"
#include "ui/TouchTest.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIRichErrorPopup.h"
#include "ui/rewards/UIGachaBonusFooter.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// What servers know of the user.
struct Users final : ModuleOf<Users, IExperienceInvites, ILocalUser, IUserAccountStatusManager> {
  Task<std::string> CreateExperienceInvite(RoomAddress) override { co_return ""; }
  Task<Ref<const ExperienceInvite>> GetExperienceInvite(std::string id) override {
    // The id picks the case: "gone" has no invite at all, "present" sets the flag that lets the
    // user go straight in, and any other id leads to a question first. The size tag in the name is
    // there to be stripped.
    if (id == "gone") co_return nullptr;
    co_return std::make_shared<ExperienceInvite>(
        ExperienceInvite{id, {}, id == "present", {.Value = "invited", .Name = "<size=90>The <b>bay</b>"}});
  }
  Ref<const RoomAddress> HomeRoomAddress() const override {
    return std::make_shared<RoomAddress>(RoomAddress::OfRoom("home"));
  }
  bool IsAdult() const override { return true; }
  Ref<const Vaziza::RegistrationStatus> RegistrationStatus() const override { return nullptr; }
  Task<std::optional<UserAccountStatus>> LoadStatusAsync() override { co_return std::nullopt; }
  Task<std::string> GenerateVerifyAgeUrl() override { co_return verifyAgeUrl; }
  std::string verifyAgeUrl;
};

// Loads the modules before each test and unloads them after it. The loader is declared after the
// fakes, so it is destroyed before them.
class DialogTest : public TouchTest {
 protected:
  // Loading runs in the constructor's body, when the game, the desktop and the loader all exist.
  // Finish drives the task to its end, so a test starts with its modules ready.
  DialogTest() { Finish(Async::Run([this](Ref<AsyncContext> context) { return commands.LoadModulesAsync(context); })); }
  ~DialogTest() override {
    // Views leave the tree while the modules they may use are still loaded.
    root.Clear();
    Finish(Async::Run([this] { return commands.UnloadModulesAsync(); }));
  }
  // FakeGame merely keeps views, so they have to be put into the tree before they can be tapped.
  // The two frames give them time for layout. At least one view must have been opened, because
  // back() of an empty list is undefined. The reference stays good as long as game.views holds the
  // view.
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
    modules.push_back(std::make_unique<Users>());
    modules.push_back(std::make_unique<NativePluginsManager>());
    modules.push_back(std::make_unique<UICommandExecutor>());
    modules.push_back(std::make_unique<AppCommandScheduler>());
    return modules;
  }
};

}  // namespace

// With hasBrowser off, the fake web plugin reports failure, which brings up an alert. Its first
// button copies the second address given to OpenUrl, the one without the token.
TEST_F(DialogTest, WithoutABrowserAnAddressCanBeCopied) {
  struct Clipboard final : Engine::ClipboardPlugin {
    explicit Clipboard(std::string& copied) : copied(copied) {}
    void SetText(const std::string& text) override { copied = text; }
    std::string& copied;
  };
  std::string copied;
  desktop.plugins.clipboard = std::make_unique<Clipboard>(copied);
  desktop.hasBrowser = false;
  OpenUrl("https://help.example/?token=1", "https://help.example/");
  frames.Run();
  Tap(*Show().Q("_buttons")->ElementAt(0));
  EXPECT_EQ(copied, "https://help.example/");

  // What was paid for there comes, and nobody needs the address any more.
  OpenUrl("https://help.example/buy/gold");
  frames.Run();
  bool isOpen = true;
  UIAlert::Open(game.views.back(), root, {.OnClosed = [&] { isOpen = false; }});
  using Source = fbs::networking::socket::notification::InventoryChangeSource;
  // The order matters: a reward from the server must leave the alert open, and the purchase after
  // it closes the alert for good.
  for (const auto source : {Source::ServerReward, Source::DirectPurchase}) {
    Signal::Dispatch(Signals::RewardReceived{{}, source});
    frames.Run(60);
    EXPECT_EQ(isOpen, source != Source::DirectPurchase);
  }
}

TEST_F(DialogTest, ButtonsOfErrorsLeadWhereTheServerSays) {
  RichError error;
  error.Title = "Sold out";
  // One button for each way to lead somewhere. "App" routes inside the app. "Web" has both
  // addresses, and the web one wins, so no route to the directory is scheduled. "Bad" has an
  // unknown scheme and "No" has its last flag set, and neither opens anything.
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

  // An error that names no buttons still gets one, so that the popup can be left.
  UIRichErrorPopup::Open(RichError());
  EXPECT_EQ(Show().Q("_buttons")->ChildCount(), 1);
}

// Enter sets off the retry of a connection error at once. For a long wait the same key does
// nothing until Tab has moved the focus to the button, so a user who presses Enter twice does not
// stop the wait by accident.
TEST_F(DialogTest, ReturnTriesAgainButStopsNoWait) {
  Screen::SetRoot(panel->VisualTree());
  // The root belongs to this test's panel, so the global pointer must be cleared when the test
  // ends, whichever way it ends.
  const Connection restore([] { Screen::SetRoot(nullptr); });
  InstallKeyboardFocus(*panel);
  InstallReturnKey(*panel);
  std::string answers;
  // The text is captured by value and the log by reference, so each handler adds its own word to
  // the same string.
  auto answer = [&](const char* what) { return [&answers, what] { answers += what; }; };
  UIErrorPopup::Open(std::make_exception_ptr(ConnectionErrorException()), {.OnRetry = answer("again ")});
  frames.Run(60);
  Press(Engine::Key::Enter);
  UIErrorPopup::OpenLongConnection(answer("stop "));  // in the same popup
  frames.Run(60);
  // This Enter reaches the popup while it offers to stop, and adds nothing to the answers.
  Press(Engine::Key::Enter);
  EXPECT_EQ(answers, "again ");
  Press(Engine::Key::Tab);
  Press(Engine::Key::Enter);
  EXPECT_EQ(answers, "again stop ");
  UIErrorPopup::Close();
  frames.Run(60);
}

// Nobody would connect again.
TEST_F(DialogTest, RefusalsDontTakeThePlaceOfAQuestion) {
  Screen::SetRoot(panel->VisualTree());
  const Connection restore([] { Screen::SetRoot(nullptr); });
  std::string told;
  const auto listening = Signal::AddListener<Signals::GenericError>([&](auto& error) { told = error.ErrorMessage; });
  UIErrorPopup::Open(std::make_exception_ptr(ConnectionErrorException()), {.OnRetry = [] {}});
  // The second error has no retry. The question that is already open keeps its button, and the
  // message goes out as a GenericError signal instead.
  UIErrorPopup::Open(std::make_exception_ptr(ServerErrorException("", "No network")));
  EXPECT_TRUE(panel->VisualTree()->Q("_retry")->IsDisplayed());
  EXPECT_EQ(told, "No network");
  UIErrorPopup::Close();
  frames.Run(60);
}

// The sign appears somewhere between 0.5 and 1.1 seconds of waiting. A short wait leaves the
// button as it was, and closing the wait restores the child count in both cases.
TEST_F(DialogTest, WhatTakesLongSaysSoUntilItEnds) {
  const auto button = Engine::Make<UIButton>(std::string("Send tip"));
  panel->VisualTree()->Add(button);
  const int before = button->ChildCount();
  for (const bool isLong : {false, true}) {
    auto waiting = ShowLoadingSoon(*button);
    frames.Run(1, isLong ? 1.1 : 0.5);
    frames.Run(2);
    // The bool counts as 0 or 1, so a long wait must have added exactly one child.
    EXPECT_EQ(button->ChildCount(), before + isLong);
    EXPECT_EQ(button->ElementAt(0)->ResolvedStyle().Transform().opacity, isLong ? 0 : 1);  // the words don't lie under the sign
    waiting.Close();
    frames.Run(1, 2);
    EXPECT_EQ(button->ChildCount(), before);
  }
}

TEST_F(DialogTest, InvitesLeadToWhoeverSentThem) {
  // The invite is looked up asynchronously, so a few frames have to pass before the route is
  // known.
  auto go = [&](const char* invite) {
    ExecuteCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(RoomAddress::OfRoom("r")), .InviteId = invite});
    frames.Run(3);
  };
  // A missing invite falls back to the address in the command, room r. A present one overrides it
  // with the address in the invite.
  go("gone");
  go("present");
  EXPECT_EQ(game.Opened(), (Lines{"room r", "room invited"}));
  ExecuteCommand(RouteToHomeRoom());
  // Opened() empties the list when read, so each check sees just what came since the last one.
  EXPECT_EQ(game.Opened(), Lines{"room home"});

  go("absent");
  ASSERT_EQ(game.Opened().size(), 1u);  // the question
  auto& question = Show();
  auto text = std::dynamic_pointer_cast<UILabel>(question.Q("_content")->ElementAt(0))->Text();
  // "<size=90>The <b>bay</b>" becomes "The <b>bay</b>": the bold tag survives, while a name can't
  // change the size of the text around it.
  EXPECT_TRUE(text.contains("The <b>bay</b>") && !text.contains("size")) << text;
  Tap(*question.Q("_buttons")->ElementAt(0));
  EXPECT_TRUE(frames.RunUntil([&] { return !game.opened.empty(); }));
  EXPECT_EQ(game.Opened(), Lines{"room invited"});
}

// An address from the server goes to the plugin and no view opens. With an empty address it is the
// other way round: one view opens and the plugin is not called.
TEST_F(DialogTest, TheAgeIsVerifiedWhereTheServerSays) {
  struct Pages final : Engine::VerifyAgePlugin {
    // Writes into the desktop's own list, so Opened() covers this plugin as well as the browser.
    explicit Pages(Lines& opened) : opened(opened) {}
    Task<Result> VerifyAge(std::string address) override {
      opened.push_back(address);
      co_return Result::CannotDetermine;
    }
    Lines& opened;
  };
  desktop.plugins.verifyAge = std::make_unique<Pages>(desktop.opened);
  Users::Instance()->verifyAgeUrl = "https://age.example/a";
  ExecuteCommand(RouteToVerifyAge());
  frames.Run(3);
  EXPECT_EQ(desktop.Opened(), Lines{"https://age.example/a"});
  EXPECT_TRUE(game.views.empty());
  Users::Instance()->verifyAgeUrl = "";
  ExecuteCommand(RouteToVerifyAge());
  frames.Run(3);
  EXPECT_EQ(game.views.size(), 1u);
  EXPECT_EQ(desktop.Opened(), Lines());
}

// Of two queued popups one opens and the other waits. Unloading and loading the modules must not
// leave the queue blocked by the popup that was open before, so a new one is accepted afterwards.
TEST_F(DialogTest, AfterARestartPopupsTakeTheirTurnsAnew) {
  for (int i = 0; i < 2; ++i) ExecuteCommand(OpenPopup{.View = Engine::Make<UIView>(), .ShouldBeQueued = true});
  EXPECT_EQ(game.Opened().size(), 1u);
  LogLines log;
  Finish(Async::Run([this] { return commands.UnloadModulesAsync(); }));
  Finish(Async::Run([this](Ref<AsyncContext> context) { return commands.LoadModulesAsync(context); }));
  EXPECT_TRUE(log.Contain("Command.Schedule.OpenPopup"));
  EXPECT_TRUE(ExecuteCommand(OpenPopup{.View = Engine::Make<UIView>(), .ShouldBeQueued = true}));
}

// 3901 seconds are 1:05:01. Ten frames of 60 seconds leave 3301, which is 55:01, and sixty more go
// past the end, where the popup closes by itself.
TEST_F(DialogTest, TheBoostCountsDown) {
  ExecuteCommand(OpenActiveSuperBoostPopup{Clock::Current().UtcNow() + std::chrono::seconds(3901)});
  bool isOpen = true;
  UIAlert::Open(game.views.back(), root, {.OnClosed = [&] { isOpen = false; }});
  frames.Run(2);
  auto content = game.views.back()->Q("_content");
  auto text = [&] { return std::dynamic_pointer_cast<UILabel>(content->ElementAt(0))->Text(); };
  // The last digit is left out, since the frames run so far may already have taken a little time.
  EXPECT_TRUE(text().contains("1:05:0")) << text();
  frames.Run(10, 60);
  // The bracket is the end of a tag right before the minutes, so this also proves that the hour is
  // no longer shown.
  EXPECT_TRUE(text().contains(">55:0")) << text();
  EXPECT_TRUE(isOpen);
  frames.Run(60, 60);
  EXPECT_FALSE(isOpen);
}

// Closing one modal opens the next. Closing the first twice must not open two, and after the last
// there is none left to open.
TEST_F(DialogTest, RewardsOfACollectionComeOneByOne) {
  auto reward = std::make_shared<Shop::ItemCollectionReward>();
  reward->Rewards = {std::make_shared<GameItem>()};
  ExecuteCommand(OpenItemCollectionRewardPopup{{reward, reward}});
  ASSERT_EQ(game.modals.size(), 1u);
  int closed = 0;
  auto close = [&](size_t index) {
    // This has to be a copy: ShouldClose may open another modal, which grows the vector and could
    // move the very callback that is running.
    auto modal = game.modals[index];
    modal.ShouldClose([&](bool closes) { closed += closes; });
  };
  close(0);
  close(0);  // an impatient user
  EXPECT_EQ(game.modals.size(), 2u);
  close(1);
  EXPECT_EQ(game.modals.size(), 2u);
  // Each of the three attempts was allowed to close, including the repeated one.
  EXPECT_EQ(closed, 3);
  ExecuteCommand(OpenItemCollectionRewardPopup{{}});
  EXPECT_EQ(game.modals.size(), 2u);

  for (const bool isBonus : {false, true}) {  // and says what it is for
    // The same reward is shown twice, and the footer appears once its type says that it is a gacha
    // bonus.
    if (isBonus) reward->Type = fbs::networking::socket::shop::GachaBonusRewardType::Progress;
    ExecuteCommand(OpenItemCollectionRewardPopup{.Rewards = {reward}, .ShouldBeQueued = false});
    EXPECT_EQ(Show().Q<UIGachaBonusFooter>()->IsDisplayed(), isBonus);
  }
}

}  // namespace Vaziza::UI
