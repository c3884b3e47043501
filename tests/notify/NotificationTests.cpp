/*
 * Puts toasts and banners through NotificationManager and reads from the elements what a user
 * would see. A test queues notices with Show() or ShowBanner(), lets time pass with Wait() and
 * compares Shown(), the texts of the notices now in `place`. The connection from ShowIn() lends
 * the manager that place, and closing it takes the place away. The last test loads
 * SessionPopupManager as well, to see its offer wait for an open modal.
 */
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "device/AppInfo.h"
#include "device/Screen.h"
#include "notify/Banner.h"
#include "notify/NotificationManager.h"
#include "notify/SessionPopups.h"
#include "notify/UINotification.h"
#include "support/LoadedModules.h"
#include "ui/TouchTest.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopup.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// They come for a second, stay for a second and take another one to leave.
class Notices : public TouchTest {
 protected:
  Notices() {
    place = Add<Engine::VisualElement>();
    showing = manager.ShowIn(place, place);
  }
  ~Notices() override { place->Clear(); }

  Ref<Toast> Show(std::string message) {
    auto toast = Toast::Alert(std::move(message));
    manager.Queue(toast);
    return toast;
  }
  Ref<Banner> ShowBanner(std::string message) {
    auto banner = std::make_shared<Banner>();
    banner->Message = std::move(message);
    manager.Queue(banner);
    return banner;
  }
  // Counts 60 frames a second and 12 to spare: Wait(3) runs 192 frames, which covers the 180 of a
  // whole notice.
  void Wait(double seconds) { frames.Run(static_cast<int>(seconds * 60) + 12); }
  std::string Shown() {
    std::string texts;
    for (auto& notice : place->Children()) {
      // Notices do not all name their label alike; each child must have one of these two.
      auto label = notice->Q<UILabel>("_message");
      if (!label) label = notice->Q<UILabel>("_messageLabel");
      texts += label->PrelocalizedText() + " ";
    }
    return texts;
  }

  // Must stay above `manager`, whose initializer dereferences the instance loaded here.
  LoadedModules<NotificationManager> loaded{frames};
  NotificationManager& manager = *NotificationManager::Instance();
  Ref<Engine::VisualElement> place;
  Connection showing;
};

TEST_F(Notices, TakeTurnsInTheirOrder) {
  for (int i = 0; i <= 9; ++i) Show(fmt::to_string(i));
  EXPECT_EQ(Shown(), "0 ");
  // "0" is on screen and not counted. Of the nine others only eight may wait, so "1" is dropped
  // and "2" comes next.
  EXPECT_EQ(manager.Count(), 8);
  Wait(3);
  EXPECT_EQ(Shown(), "2 ") << "the oldest makes room";
  auto urgent = Toast::Alert("now");
  urgent->ClearsQueue = true;
  manager.Queue(urgent);
  EXPECT_EQ(Shown(), "now ");
  EXPECT_EQ(manager.Count(), 0);
  manager.SetPaused(true);
  Show("later");
  Wait(4);
  EXPECT_EQ(Shown(), "");
  manager.SetPaused(false);
  EXPECT_EQ(Shown(), "later ");
}

TEST_F(Notices, GoOnWhateverHappensToTheOneBefore) {
  Show("first");
  // Setting this after queuing is in time, as the banner still waits behind "first". It is then
  // passed over in favour of "second".
  ShowBanner("obsolete")->IsObsolete = [] { return true; };
  Show("second");
  Wait(1.5);
  // Takes the notice away from outside, halfway through; the queue must notice and go on.
  place->Clear();
  frames.Run(2);
  EXPECT_EQ(Shown(), "second ");
  int cleared = 0;
  auto listening = Signal::AddListener<Signals::NotificationsCleared>([&](auto&) { ++cleared; });
  Wait(3);
  EXPECT_EQ(cleared, 1);
}

TEST_F(Notices, AnswerAtOnceWhileAQuestionStands) {
  auto question = std::make_shared<Banner>();
  question->Message = "question";
  question->Duration = 30;
  manager.Queue(question);
  ShowBanner("news");
  Show("saved");
  // The toast does not wait behind banners: "news" was queued before it and still stays back.
  EXPECT_EQ(Shown(), "question saved ");
  Wait(4);
  EXPECT_EQ(Shown(), "question ");
}

TEST_F(Notices, AreTappedOnceAndSwipedAway) {
  int taps = 0;
  auto toast = Toast::Alert("tap me");
  toast->OnClick = [&] { ++taps; };
  manager.Queue(toast);
  frames.Run(2);
  Tap(*place->ElementAt(0));
  EXPECT_EQ(taps, 0) << "it is still on its way";
  Wait(1);
  Tap(*place->ElementAt(0));
  Tap(*place->ElementAt(0));
  EXPECT_EQ(taps, 1);
  Wait(1);
  EXPECT_EQ(Shown(), "");

  ShowBanner("swipe me");
  Wait(1);
  const auto at = place->ElementAt(0)->WorldBound().Center();
  Drag(at, at - Vector2{0, 30}, 3);
  Wait(1);
  EXPECT_EQ(Shown(), "");
  ShowBanner("too soon");
  Show("toast");
  // The swipe keeps further banners back for a while, but not toasts.
  EXPECT_EQ(Shown(), "toast ");
  Wait(10);
  ShowBanner("back");
  EXPECT_EQ(Shown(), "back ");
}

TEST_F(Notices, MakeWayForDialogsIfTheyCanWait) {
  auto banner = std::make_shared<Banner>();
  banner->Message = "whenever you like";
  banner->Duration = 30;
  banner->MakesWay = true;
  manager.Queue(banner);
  Wait(1);
  // Held so that the checks below see this same element come back, not a new one.
  const auto shown = place->ElementAt(0);
  EXPECT_TRUE(shown->IsVisible());
  const auto popup = UIPopup::Open(Engine::Make<UIView>(), {.ParentView = root.Share()});
  frames.Run(3);
  EXPECT_FALSE(shown->IsVisible());
  popup->Close(false);
  frames.Run(3);
  EXPECT_TRUE(shown->IsVisible());
  root.SetVisible(false);  // somebody takes a photo
  frames.Run();
  EXPECT_FALSE(shown->IsVisible());
}

TEST_F(Notices, MoveWithTheWindow) {
  ShowBanner("somebody calls");
  Wait(0.5);
  auto other = Add<Engine::VisualElement>();
  // No frame runs between Close() and ShowIn(), so the banner goes on in the new place. Further
  // down three frames pass with no place lent.
  showing.Close();
  showing = manager.ShowIn(other, other);
  place = other;
  frames.Run(2);
  EXPECT_EQ(Shown(), "somebody calls ");
  Wait(3);
  EXPECT_EQ(Shown(), "");

  ShowBanner("nobody takes it over");
  Wait(0.5);
  showing.Close();
  frames.Run(3);
  showing = manager.ShowIn(place, place);
  EXPECT_EQ(Shown(), "");
}

TEST_F(Notices, NeedNobodyToLendAPlace) {
  Screen::SetRoot(root.Share());
  showing.Close();
  ShowBanner("nowhere");
  Show("anywhere");
  frames.Run();
  // With no place lent, toasts fall back to the root of the screen and banners do not.
  EXPECT_TRUE(root.Q<UIToast>());
  EXPECT_FALSE(root.Q<UIBanner>());
  Wait(3);
  EXPECT_FALSE(root.Q("_notifications"));
  Screen::SetRoot(nullptr);
}

TEST_F(Notices, AskNobodyToFindFriendsWhoIsBusy) {
  const LoadedModules<SessionPopupManager> popups{frames};
  // The function runs when the connection goes out of scope and puts the global values back.
  // `before` is read here, ahead of the change below.
  const Connection restore([before = AppInfo::Current().CountryCode] {
    AppInfo::Current().CountryCode = before;
    Screen::SetRoot(nullptr);
  });
  AppInfo::Current().CountryCode = "US";
  Screen::SetRoot(root.Share());
  const auto form = Engine::Make<UIView>();
  UIModal::Open(form, root, {});
  bool isAsked = false;
  const auto listening = Signal::AddListener<Signals::ShowFindFriendsPopup>([&](auto&) { isAsked = true; });
  Signal::Dispatch(Signals::SessionBegin{.FirstSession = true});
  Wait(3);
  EXPECT_FALSE(isAsked);
  UIModal::Close(*form);
  Wait(1);
  EXPECT_TRUE(isAsked);
}

}  // namespace

}  // namespace Vaziza::UI
