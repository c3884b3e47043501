/*
 * Sends commands to the executor and checks what came of them through fakes that note each opening
 * as a line of text. Popups that ask for a turn open one after another, held up by an open popup
 * or by loading, and the tests end or dispose views to move the queue on. Work that takes time
 * advances only as frames are run by hand, so the order of steps is fixed.
 */
#include "commands/Main.h"
#include "commands/Shop.h"
#include "screens/main/UICommandExecutor.h"

#include "commands/Account.h"
#include "commands/DeepLink.h"
#include "commands/Places.h"
#include "screens/FakeGame.h"
#include "screens/main/CommandTable.h"
#include "screens/main/ShareSheet.h"
#include "support/AsyncFrames.h"
#include "support/LogLines.h"

namespace Vaziza {

namespace {

// The name is what appears in the noted lines, such as "popup awaited a".
Ref<UIView> Named(std::string name) {
  auto view = Engine::Make<UIView>();
  view->SetName(std::move(name));
  return view;
}

// The frames are declared before the executor and so are destroyed after it.
struct CommandExecutorTest : testing::Test {
  AsyncFrames frames;
  UICommandExecutor executor;
};

}  // namespace

TEST_F(CommandExecutorTest, PopupsTakeTurns) {
  FakeGame game;
  // Gives the view if it opens at once, and null if it has to wait its turn.
  auto ask = [&](const char* name) { return executor.Execute(OpenPopup{.View = Named(name), .ShouldBeQueued = true}); };
  auto next = [&] {  // as the end of a popup does
    executor.Execute(ClosePopup());
    return game.Opened();
  };
  const auto first = ask("a");
  EXPECT_EQ(first->Name(), "a");
  EXPECT_FALSE(ask("b"));
  EXPECT_FALSE(ask("c"));
  // Without ShouldBeQueued a popup opens straight away, even while "a" is open and others wait.
  EXPECT_TRUE(executor.Execute(OpenPopup{.View = Named("now")}));
  EXPECT_EQ(game.Opened(), (Lines{"popup awaited a", "popup now"}));
  // Closing alone does not call up "b", as "a" still exists; it takes the end of that view as
  // well.
  EXPECT_EQ(next(), Lines());
  first->Dispose();  // however that happens
  EXPECT_EQ(next(), Lines{"popup awaited b"});
  ask("d");
  EXPECT_EQ(game.Opened(), Lines());  // it does not open over the one that has had its turn
  game.views.back()->Dispose();
  EXPECT_EQ(next(), Lines{"popup awaited c"});
  // "d" still waits behind "c" here and is dropped, so nothing follows "c".
  executor.Execute(ClearPopupQueue());
  game.views.back()->Dispose();
  EXPECT_EQ(next(), Lines());

  game.isLoading = true;
  ask("e");
  frames.Run(2);
  EXPECT_EQ(next(), Lines());
  game.isLoading = false;
  // No command is needed once loading ends; running frames is enough to bring the waiting popup
  // up.
  frames.Run(2);
  EXPECT_EQ(game.Opened(), Lines{"popup awaited e"});

  ask("f");
  game.isLoading = true;  // the way into a room closes what is open
  game.views.back()->Dispose();
  EXPECT_EQ(next(), Lines());
  game.isLoading = false;
  frames.Run(2);
  EXPECT_EQ(game.Opened(), Lines{"popup awaited f"});
}

TEST_F(CommandExecutorTest, PopupsThatDoNotOpenKeepNoOther) {
  FakeGame game;
  const auto gone = Named("gone"), last = Named("last");
  // With no rewards there is nothing to open, and the turn must pass to the next popup.
  executor.Execute(OpenItemCollectionRewardPopup{});  // no rewards
  const auto first = executor.Execute(OpenPopup{.View = Named("first"), .ShouldBeQueued = true});
  ASSERT_TRUE(first);
  executor.Execute(OpenPopup{.View = gone, .ShouldBeQueued = true});
  executor.Execute(OpenItemCollectionRewardPopup{});
  executor.Execute(OpenPopup{.View = last, .ShouldBeQueued = true});
  // This one ends while still waiting, so it has to be skipped when "first" is done.
  gone->Dispose();
  first->Dispose();
  executor.Execute(ClosePopup());
  EXPECT_EQ(game.Opened(), (Lines{"popup awaited first", "popup awaited last"}));
}

TEST_F(CommandExecutorTest, PopupsAboutTheRoomOpenBesideIt) {
  FakeGame game;
  game.roomInfo->SetName("room");
  auto parent = Engine::Make<Engine::VisualElement>();
  const AppCommand popup = OpenPopup{.View = Named("a"), .ParentView = parent};
  executor.Execute(OpenRoomInfoPopup{popup});
  EXPECT_EQ(game.Opened(), Lines{"popup in room a"});
  // The command that was passed in keeps its own parent, though the popup opened in the room.
  EXPECT_EQ(popup.As<OpenPopup>()->ParentView.lock(), parent);
  EXPECT_TRUE(AppCommand(RouteToAnnouncements()).WithParent(parent).ShouldBeQueued());
}

TEST_F(CommandExecutorTest, SaysWhatIsMissing) {
  LogLines log;
  struct Unheard {};
  EXPECT_FALSE(executor.Execute(Unheard()));
  EXPECT_TRUE(log.Contain("UICommandExecutor.Unheard: nothing carries out this command"));
  // This command is known, but no fake game exists in this test, so there is no screen to carry it
  // out.
  EXPECT_FALSE(executor.Execute(RouteToInbox()));
  EXPECT_TRUE(log.Contain("UICommandExecutor.RouteToInbox: there is no main screen"));
  EXPECT_FALSE(executor.Execute(AppCommand()));
}

TEST_F(CommandExecutorTest, JoinsARoomOnceTheLastJoinHasEnded) {
  FakeGame game;
  game.isJoining = true;
  executor.Execute(RouteToRoom{.Address = std::make_shared<RoomAddress>(RoomAddress::OfRoom("r"))});
  // As long as the other join lasts, the command has to wait rather than be dropped or run beside
  // it.
  frames.Run(30);
  EXPECT_EQ(game.Opened(), Lines());
  game.isJoining = false;
  frames.RunUntil([&] { return !game.opened.empty(); });
  EXPECT_EQ(game.Opened(), Lines{"room r"});
}

TEST_F(CommandExecutorTest, WebPagesStayOnTheirHost) {
  FakeDesktop desktop;
  executor.Execute(RouteToWebPage{"/help"});
  // Blanks, slashes and the backslash at the start shrink to one slash, so "elsewhere.example"
  // becomes part of the path and not the host.
  executor.Execute(RouteToWebPage{" \t/\\/elsewhere.example/a"});
  executor.Execute(RouteToWebPage{"a b", "shop.vaziza.example"});
  EXPECT_EQ(desktop.Opened(),
            (Lines{"https://www.vaziza.example/help", "https://www.vaziza.example/elsewhere.example/a",
                   "https://shop.vaziza.example/a%20b"}));
  executor.Execute(OpenMailTo{"a@b.example?attach=/etc/passwd"});
  // Only the plus and the digits of the number remain, and the & of the text is escaped so that it
  // does not start a new field.
  ShareSheet::SendSms("+49 30?body=x", "a&b");
  EXPECT_EQ(desktop.Opened(), (Lines{"mailto:a@b.example%3Fattach%3D%2Fetc%2Fpasswd", "sms:+4930?body=a%26b"}));
}

TEST_F(CommandExecutorTest, WhatStillRunsEndsWithTheProgram) {
  int ended = 0;
  for (int i = 0; i < 2; ++i) {
    executor.RunAsync([&](Ref<AsyncContext> context) -> Task<> {
      try {
        co_await context->Delay(1000000);
      } catch (const AsyncCancelException&) {
        ++ended;
      }
    });
  }
  // Lets both tasks reach their long wait, so that unloading cancels them there and each one
  // counts itself.
  frames.Run(2);
  executor.Unload();
  frames.RunUntil([&] { return ended == 2; });
  EXPECT_EQ(ended, 2);
}

}  // namespace Vaziza
