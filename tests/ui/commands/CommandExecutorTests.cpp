#include "ui/commands/UICommandExecutor.h"

#include "app/IGame.h"
#include "engine/device/Plugins.h"
#include "rooms/RoomAddress.h"
#include "support/AsyncFrames.h"
#include "support/LogLines.h"
#include "ui/commands/CommandTable.h"
#include "ui/commands/DeepLink.h"
#include "ui/commands/ShareSheet.h"

namespace Vaziza {

namespace {

using UI::UIView;
using Lines = std::vector<std::string>;

// Writes down what opens, instead of a screen.
struct Game final : IGame {
  // The game is found through the static Instance, so there can be one at a time, and it lasts as
  // long as the test's local variable. Tests that make none run without a main screen.
  Game() { Instance = this; }
  ~Game() override { Instance = nullptr; }

  // Shared by the commands that carry a view. The line holds the kind, then "awaited" if queued,
  // the parent's name if there is one, and the view's name, as in "popup in room a".
  template <class Popup>
  Ref<UIView> Open(std::string kind, const Popup& popup) {
    if (popup.ShouldBeQueued) kind += " awaited";
    if (auto parent = popup.ParentView.lock()) kind += " in " + parent->Name();
    opened.push_back(kind + " " + popup.View->Name());
    return popup.View;
  }
  Ref<UIView> OpenPopup(const Vaziza::OpenPopup& popup) override { return Open("popup", popup); }
  Ref<UIView> OpenAlert(const Vaziza::OpenAlert& alert) override { return Open("alert", alert); }
  Ref<UIView> OpenPopover(const Vaziza::OpenPopover& popover) override { return Open("popover", popover); }
  Ref<UIView> OpenModal(const Vaziza::OpenModal& modal) override { return Open("modal", modal); }
  Ref<UI::UIPopup> OpenInFullScreen(const OpenFullscreen& screen) override {
    Open("screen", screen);
    return nullptr;
  }
  Ref<Engine::VisualElement> PopupsContainer() override { return nullptr; }
  Ref<Engine::VisualElement> FullScreenPopupsContainer() override { return nullptr; }
  Ref<Engine::VisualElement> RoomInfoPopupsContainer() override { return roomInfo; }
  Ref<UI::UINavigationController> CurrentTopNavigationController() override { return nullptr; }
  bool IsLoadingScreenOpen() const override { return isLoading; }
  void ClosePopupsAndPushToNavigationStack(Ref<UIView>) override {}
  void OpenInInbox(Ref<UIView>) override {}
  void OpenInShop(Ref<UIView>) override {}
  void OpenInFeed(Ref<UIView>) override {}
  void ShowGifts() override {}
  void ShowInbox() override { opened.push_back("inbox"); }
  void ShowFeed(std::optional<FeedTab>) override {}
  void ShowDirectory() override {}
  void ShowWorld() override {}
  void OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage) override {}
  void OpenHamburgerMenu() override {}
  void CloseHamburgerMenu() override {}
  void EnterEditor() override {}
  void ExitEditor() override {}
  void RequestPushNotificationsPermission() override {}
  bool IsJoiningRoom() const override { return isJoining; }
  void JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite>) override {
    opened.push_back("room " + room.Address->Value);
  }

  Lines Opened() { return std::exchange(opened, {}); }
  Lines opened;
  bool isLoading = false, isJoining = false;
  Ref<Engine::VisualElement> roomInfo = Engine::Make<Engine::VisualElement>();
};

// What the system was asked to open or to keep.
struct Desktop {
  struct Web final : Engine::WebPlugin {
    explicit Web(Lines& opened) : opened(opened) {}
    bool OpenUrl(const std::string& address) override {
      opened.push_back(address);
      return true;
    }
    Lines& opened;
  };
  // The plugin keeps a reference to opened, which is declared before plugins and so outlives it.
  Desktop() { plugins.web = std::make_unique<Web>(opened); }
  Lines Opened() { return std::exchange(opened, {}); }
  Lines opened;
  Engine::Plugins plugins;
};

Ref<UIView> Named(std::string name) {
  auto view = Engine::Make<UIView>();
  view->SetName(std::move(name));
  return view;
}

struct CommandExecutorTest : testing::Test {
  AsyncFrames frames;
  UICommandExecutor executor;
};

}  // namespace

TEST_F(CommandExecutorTest, PopupsTakeTurns) {
  Game game;
  auto ask = [&](const char* name) { return executor.Execute(OpenPopup{.View = Named(name), .ShouldBeQueued = true}); };
  EXPECT_EQ(ask("a")->Name(), "a");
  // Nothing is returned for a popup that has to wait, as a is still open. One that isn't queued
  // opens at once, whatever is waiting.
  EXPECT_FALSE(ask("b"));
  EXPECT_FALSE(ask("c"));
  EXPECT_TRUE(executor.Execute(OpenPopup{.View = Named("now")}));
  EXPECT_EQ(game.Opened(), (Lines{"popup awaited a", "popup now"}));
  // The closes bring up b and then c, in the order they were asked for. There are three of them
  // for two waiting popups, so one finds nothing to open.
  executor.Execute(ClosePopup());
  executor.Execute(ClosePopup());
  executor.Execute(ClosePopup());
  EXPECT_EQ(game.Opened(), (Lines{"popup awaited b", "popup awaited c"}));

  // While the loading screen is open, a queued popup waits even with no other before it. The end
  // of loading doesn't open it by itself; the next close does.
  game.isLoading = true;
  ask("d");
  game.isLoading = false;
  EXPECT_EQ(game.Opened(), Lines());
  executor.Execute(ClosePopup());
  EXPECT_EQ(game.Opened(), Lines{"popup awaited d"});

  ask("e");
  ask("f");
  // Empties the queue that held f, so the close after it has nothing left to open.
  executor.Execute(ClearPopupQueue());
  executor.Execute(ClosePopup());
  EXPECT_EQ(game.Opened(), Lines{"popup awaited e"});
}

TEST_F(CommandExecutorTest, OthersWaitForModalsAndScreens) {
  Game game;
  // Neither command sets ShouldBeQueued, yet both are recorded as awaited, so that is their
  // default. OpenScreen opens its view without it.
  executor.Execute(OpenModal{.View = Named("a")});
  executor.Execute(OpenFullscreen{.View = Named("b")});
  executor.OpenScreen(Named("c"));
  EXPECT_EQ(game.Opened(), (Lines{"modal awaited a", "screen awaited b", "screen c"}));
}

TEST_F(CommandExecutorTest, PopupsAboutTheRoomOpenBesideIt) {
  Game game;
  game.roomInfo->SetName("room");
  auto parent = Engine::Make<Engine::VisualElement>();
  const AppCommand popup = OpenPopup{.View = Named("a"), .ParentView = parent};
  executor.Execute(OpenRoomInfoPopup{popup});
  EXPECT_EQ(game.Opened(), Lines{"popup in room a"});
  // The room's container replaced the parent just for the opening. The command that was passed in
  // keeps its own.
  EXPECT_EQ(popup.As<OpenPopup>()->ParentView.lock(), parent);
  EXPECT_TRUE(AppCommand(RouteToAnnouncements()).WithParent(parent).ShouldBeQueued());
}

TEST_F(CommandExecutorTest, SaysWhatIsMissing) {
  LogLines log;
  // There is no game here. A route that can't be followed returns nothing and logs its own name
  // with the reason, and an empty command returns nothing too.
  EXPECT_FALSE(executor.Execute(RouteToShop()));
  EXPECT_TRUE(log.Contain("UICommandExecutor.RouteToShop: UIShop is missing"));
  EXPECT_FALSE(executor.Execute(RouteToInbox()));
  EXPECT_TRUE(log.Contain("UICommandExecutor.RouteToInbox: there is no main screen"));
  EXPECT_FALSE(executor.Execute(AppCommand()));
}

TEST_F(CommandExecutorTest, JoinsARoomOnceTheLastJoinHasEnded) {
  Game game;
  game.isJoining = true;
  executor.Execute(RouteToRoom{.Address = std::make_shared<RoomAddress>(RoomAddress::OfRoom("r"))});
  // The join is held back over these frames and goes through once the flag has dropped, without
  // being asked for again.
  frames.Run(30);
  EXPECT_EQ(game.Opened(), Lines());
  game.isJoining = false;
  frames.RunUntil([&] { return !game.opened.empty(); });
  EXPECT_EQ(game.Opened(), Lines{"room r"});
}

TEST_F(CommandExecutorTest, WebPagesStayOnTheirHost) {
  Desktop desktop;
  executor.Execute(RouteToWebPage{"/help"});
  // Leading blanks, slashes and backslashes are reduced to a single slash. Two slashes in front
  // would make elsewhere.example the host, and here it ends up as part of the path.
  executor.Execute(RouteToWebPage{" \t/\\/elsewhere.example/a"});
  executor.Execute(RouteToWebPage{"a b", "shop.vaziza.example"});
  EXPECT_EQ(desktop.Opened(),
            (Lines{"https://www.vaziza.example/help", "https://www.vaziza.example/elsewhere.example/a",
                   "https://shop.vaziza.example/a%20b"}));
  // The question mark, equals sign and slashes are escaped, so the text stays part of the
  // recipient and adds no field to the mail. The phone number keeps just its plus sign and digits,
  // and the ampersand in the message becomes %26.
  executor.Execute(OpenMailTo{"a@b.example?attach=/etc/passwd"});
  ShareSheet::SendSms("+49 30?body=x", "a&b");
  EXPECT_EQ(desktop.Opened(), (Lines{"mailto:a@b.example%3Fattach%3D%2Fetc%2Fpasswd", "sms:+4930?body=a%26b"}));
}

TEST_F(CommandExecutorTest, WhatStillRunsEndsWithTheProgram) {
  int ended = 0;
  for (int i = 0; i < 2; ++i) {
    executor.RunAsync([&](Ref<AsyncContext> context) -> Task<> {
      try {
        // Far longer than the test runs, so the tasks can end only by being cancelled. Unload
        // makes the wait throw in both of them.
        co_await context->Delay(1000000);
      } catch (const AsyncCancelException&) {
        ++ended;
      }
    });
  }
  frames.Run(2);
  executor.Unload();
  // The tasks write to the local ended, so they have to finish before the test returns.
  frames.RunUntil([&] { return ended == 2; });
  EXPECT_EQ(ended, 2);
}

}  // namespace Vaziza
