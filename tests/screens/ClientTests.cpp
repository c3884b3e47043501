/*
 * Drives the client through its screens the way a user would, with taps, drags, keys and typed
 * text, while a loopback server answers through a relay that can stall or cut the connection. The
 * tests start the app first, many of them sign in, and then they alternate between an action and
 * an Until, because what an action causes often shows some frames later. Elements are looked up by
 * name, type or visible text again and again, since turning the window or changing the language
 * can rebuild the pages. Counted frames stand where something must not happen, which no condition
 * could wait for. Towards the end come a test with random input, steered by environment variables,
 * and one that takes pictures of the main pages in several looks.
 */
#include <random>

#include "app/Settings.h"
#include "commands/Account.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Items.h"
#include "commands/LaunchLinks.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "commands/Shop.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/AppearanceManager.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "device/gestures/GestureEvents.h"
#include "device/gestures/LeastSince.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens.h"
#include "loopback/Orders.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"
#include "net/Session.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "screens/ClientTest.h"
#include "screens/chat/UIEmoteCell.h"
#include "screens/closet/PageGroup.h"
#include "screens/closet/Settings.h"
#include "screens/closet/UIItemCell.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/UIHashtagOverview.h"
#include "screens/feed/posts/UIFeedPostBrowser.h"
#include "screens/feed/posts/UIPostFull.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"
#include "screens/inbox/UIInbox.h"
#include "screens/inbox/UIMessageRequestsCell.h"
#include "screens/inbox/UIMessageRequestsList.h"
#include "screens/main/UISpamDetected.h"
#include "screens/market/UIMarketplace.h"
#include "screens/people/UIFindFriends.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/places/room/UIRoomInfoSlideup.h"
#include "screens/places/room/UIRoomSettings.h"
#include "screens/profile/UIProfile.h"
#include "screens/safety/Settings.h"
#include "screens/shop/UIShopOffers.h"
#include "screens/shop/UITabbedShop.h"
#include "screens/start/ProfileRegistration.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "social/feed/Post.h"
#include "social/inbox/InboxSignals.h"
#include "ui/IGame.h"
#include "ui/VisualTreeFactory.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIModal.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/texts/UILabel.h"
#include "world2d/Room2D.h"

namespace Vaziza {

TEST_F(ClientTest, ThePlazaHasPeopleAlsoIfTheWindowTurnsWhileItIsLoaded) {
  // Registered before Start, so that the turn falls into the loading itself and not after it.
  const auto turning = Signal::AddListener<Signals::RegistrationLoading>([&](auto&) { window->Resize({844, 390}); });
  Start();
  // The condition also does the work: it presses one key per call, Tab until the focus lies on an
  // element inside the scene, then Enter to pick that person. The label tells that the plaza is
  // there to receive keys.
  Until("somebody picked with the keyboard", [] {
    if (Find("_callToActionLabel")) {
      const auto focused = Screen::Panel()->Focus().FocusedElement();
      const bool isPerson = focused && Find("_scene")->Contains(focused.get());
      Engine::InputQueue::Current().Press(isPerson ? Engine::Key::Enter : Engine::Key::Tab);
    }
    return Find("_confirmAvatarButton") != nullptr;
  });
}

TEST_F(ClientTest, ThePlazaStaysBelowTheFingers) {
  Start();
  Until("people whom one can pick", [] { return Find("_scene") && Find("_scene")->ChildCount() > 0; });
  // The first person serves as the measure for the whole plaza: their x shows how far it was
  // moved, their height how far it was enlarged.
  const auto person = [] { return Find("_scene")->ElementAt(0)->WorldBound(); };
  const auto run = [&](int frames) {
    while (frames-- > 0) Frame();
  };
  auto& input = Engine::InputQueue::Current();
  const float x = person().x;
  // The three events are queued before a frame runs. The finger goes from 200 to 160, so the plaza
  // has to follow by 40 although it sees no frame in which the finger is merely down.
  input.FingerDown(0, At({200, 300}));  // all within one slow frame
  input.FingerMove(0, At({160, 300}));
  input.FingerUp(0, At({160, 300}));
  run(3);
  EXPECT_NEAR(person().x, x - 40, 15);  // they walk

  // Two fingers 100 apart are spread to 200, which enlarges the plaza. The height is read only
  // after that, as the value to be kept.
  input.FingerDown(0, At({145, 300}));
  input.FingerDown(1, At({245, 300}));
  run(2);
  input.FingerMove(1, At({345, 300}));
  run(3);
  const float height = person().height;
  // With one finger left there is no distance between fingers any more. The size has to stay
  // within 5 of what it was, and must not jump because the remaining finger is measured against
  // something else.
  input.FingerUp(1, At({345, 300}));  // one after the other
  run(3);
  EXPECT_NEAR(person().height, height, 5);
  input.FingerUp(0, At({145, 300}));
}

TEST_F(ClientTest, NewcomersPickAnAvatarAndMoveIn) {
  Start();
  // Nobody stands at a known place, so the taps wander over the lower part of the window: x stays
  // within 40 to 349, y within 480 to 709. On the sixth tap 53 * 6 = 318 wraps to 8, which gives x
  // = 48. Tapping stops as soon as the confirm button is there.
  Until("somebody picked on the plaza", [&, i = 0]() mutable {  // they walk about
    if (!Find("_confirmAvatarButton") && Find("_callToActionLabel")) Tap(Vector2(40 + 53 * ++i % 310, 480 + 37 * i % 230));
    return Find("_confirmAvatarButton") != nullptr;
  });
  // Empty until the first confirm has chosen something. The second confirm then leaves the closet
  // untouched, and the check on the account's outfit at the end shows that the choice outlived the
  // second round of questions.
  std::string hair;  // that is tapped in the closet
  // Goes from a picked avatar through the closet to the first question. It runs twice, because the
  // age given in the first round sends the newcomer back to the avatar.
  auto confirm = [&] {
    Tap("_confirmAvatarButton");
    Until("the closet", [] { return Find("_undoButton") != nullptr; });
    if (hair.empty()) {
      TapText(UI::LabelOf(UI::PageGroup::HairFront));
      // Looks for hair that is not worn yet, as tapping a checked cell would change nothing to
      // undo. The centre has to lie within the window, or the tap would miss a cell that is
      // scrolled out of view.
      auto findOther = [] {
        return std::dynamic_pointer_cast<UI::UIItemCell>(Search(Screen::Root(), [](auto& element) {
          auto* cell = dynamic_cast<UI::UIItemCell*>(&element);
          return cell && cell->Item() && !cell->HasPseudoState(Engine::PseudoState::Checked) &&
                 Screen::Root()->WorldBound().Contains(cell->WorldBound().Center());
        }));
      };
      Until("hair", [&] { return findOther() != nullptr; });
      // No frame runs between this lookup and the next one, so the remembered id and the tapped
      // cell belong together.
      hair = findOther()->Item()->DescriptorId();
      Tap(findOther()->WorldBound().Center());
      Until("that it can be taken back", [] { return Find("_undoButton")->EnabledSelf(); });
    }
    Tap("_nextButton");
    Until("the first question", [] { return Find("_name") != nullptr; });
  };
  confirm();
  auto& input = Engine::InputQueue::Current();
  Tap("_name");
  input.Push(Engine::TextInput{"ada"});  // in place of what is suggested
  // The loopback server already has a user ada, with whom other tests sign in, so this name has to
  // be refused.
  Until("that it is taken", [] { return FindText(Strings::already_taken) != nullptr; });
  // Waits for the question as well as for the enabled button, because pages share the names of
  // their elements. Without the question, the button of the page just left could be tapped a
  // second time.
  auto goOn = [&](const Localization::LocalizedString& question) {
    Until("a good answer", [&] {
      const auto next = Find("_nextButton");
      return FindText(question) && next && next->EnabledSelf() && FindText(Strings::available);
    });
    Tap("_nextButton");
  };
  // The suggestions come from an answer of the server, so the lookup gives null until the
  // container has a first child.
  Tap("a suggestion", [] {
    const auto all = Find("_suggestedContainer");
    return all && all->ChildCount() ? all->ElementAt(0) : nullptr;
  });
  Until("that the suggested one is free", [] { return FindText(Strings::available) != nullptr; });
  // The blank becomes an underscore on the way: the account is looked up as new_comer further
  // below.
  Write("_name", "new comer");
  input.Press(Engine::Key::Enter);  // before anybody knows whether that is free
  // The field has the same name on both pages. That the old question is gone is what tells them
  // apart.
  Until("the next question", [] { return !FindText(Strings::pick_your_username) && Find("_name"); });
  Write("_name", "Newcomer");
  goOn(Strings::whats_your_name);
  // The first answer about the gender is replaced in the second round by _feminineButton, and the
  // account must end up with the later one.
  Tap("_anythingButton");
  Until("the wheels", [] { return Find("_yearPicker") != nullptr; });
  // Takes hold of the wheel 70 below its centre and moves vertically by the given way; a negative
  // way goes upwards.
  auto turnYears = [this](float way) { Drag(Find("_yearPicker")->WorldBound().Center() + Vector2{0, 70}, {0, way}); };
  // Drags on the first call and then on every sixtieth, as a drag on a page that is still sliding
  // in may miss the wheel. The button becomes enabled once a year counts as chosen.
  Until("that a year is chosen", [&, frame = 0]() mutable {  // the page may still be on its way
    if (frame++ % 60 == 0) turnYears(-90);
    return Find("_nextButton")->EnabledSelf();
  });
  Tap("_nextButton");  // not yet old enough
  TapText(Strings::i_understand);

  // The closet opens again for the same avatar, and this time hair is not empty, so it is passed
  // through without a tap on clothes.
  confirm();
  // Nothing is written here: the name from the first round has to be still in the field and still
  // be free.
  goOn(Strings::pick_your_username);
  Until("the next question", [] { return !FindText(Strings::pick_your_username); });
  goOn(Strings::whats_your_name);
  Tap("_feminineButton");
  Until("the wheels", [] { return Find("_yearPicker") != nullptr; });
  // Eight drags of 190 make 1520 in all, against 90 for a drag of the first round, which leads to
  // a year that is old enough.
  for (int i = 0; i < 8; ++i) turnYears(-190);
  for (int i = 0; i < 60; ++i) Frame();  // the wheel comes to rest
  Tap("_nextButton");
  Tap("_doneButton");
  // The room is named after the display name Newcomer and not after the user name new_comer, so
  // this also shows that the two answers were not mixed up.
  Until("a room of one's own", [] {
    auto* room = VirtualWorld::Room::Current();
    return room && room->Info() && room->Info()->Name == "Newcomer’s place";
  });
  Tap("people to follow", [] {  // who are offered some seconds after the session has begun
    const auto people = Find<UI::UIFindFriends>();
    return people ? people->Q("_done") : nullptr;
  });
  Until("where to go next", [] { return Find<UI::UICoachMark>() != nullptr; });
  EXPECT_FALSE(Find("_indicators"));  // nothing at home calls them
  const auto* account = server->FindAccount(&Loopback::Account::username, "new_comer");
  // The pointer is used in the following checks, so the test has to end here if the account is not
  // found.
  ASSERT_TRUE(account);
  EXPECT_TRUE(std::ranges::any_of(account->outfit, [&](auto& piece) { return piece.item == hair; })) << hair;
  EXPECT_EQ(account->gender, fbs::user::Gender::Female);

  // So far only this device knows who that is.
  OpenSettings();
  Tap("_accountManagementButton");
  TapText(Strings::complete_registration);
  window->Resize({844, 390});  // where the settings lie below
  Tap("_emailButton");
  // Answers one page of the registration. The page is searched for on each use, since one step
  // gives way to the next, and its title is compared so that no text goes into the page before it.
  // An empty text keeps what the field already holds, as with the name and user name that are
  // known by then.
  auto answer = [&](const Localization::LocalizedString& question, std::string text) {
    auto page = [&] { return Find<UI::UIProfileRegistrationStep>(); };
    Until("a question", [&] { return page() && page()->Q<UI::UILabel>("_title")->Text() == std::string(question); });
    if (!text.empty()) Write("_field", std::move(text));
    Until("a good answer", [&] { return page()->Q("_nextButton")->EnabledSelf(); });
    Tap("_nextButton");
  };
  answer(Strings::email, "newcomer@mail.example");
  answer(Strings::password, "lampshade");
  answer(Strings::name, "");
  answer(Strings::username, "");
  // The last step and the frame around it have to be gone, or the password might be looked up
  // before the registration has ended.
  Until("the end", [] { return !Find<UI::UIProfileRegistrationStep>() && !Find<UI::UIProfileRegistration>(); });
  EXPECT_EQ(server->FindAccount(&Loopback::Account::username, "new_comer")->password, "lampshade");
}

TEST_F(ClientTest, TheInvitedAreWelcomed) {
  // Exists before Start and until the end of the test, so that the app finds the link when it
  // launches.
  LaunchLinks links({"vaziza://referral?code=ben"}, "");
  Start();
  Until("the friend's welcome", [] { return Find("_getStartedButton") != nullptr; });
  // The welcome comes in place of the plaza, which has to wait for the button.
  EXPECT_FALSE(Find("_callToActionLabel"));
  Tap("_getStartedButton");
  Until("the plaza", [] { return Find("_callToActionLabel") != nullptr; });
}

TEST_F(ClientTest, NobodyIsHeldWhileSigningInOffline) {
  Start();
  Tap("_login");
  Until("the page", [] { return Find("_username") != nullptr; });
  // Stopped after the form is open but before anything is sent, so that the attempt can neither
  // succeed nor be refused.
  StopServer();
  Write("_username", "ada");
  Write("_password", "ada");
  Tap("_login");
  Until("the way out", [] { return Find("_cancel") != nullptr; });
  Tap("_cancel");
  // The form must come back with both fields as they were, since the next login is tapped without
  // writing again.
  Until("the page again", [] { return !Find("_cancel") && Find("_username"); });
  Tap("_login");
  Until("the way out again", [] { return Find("_cancel") != nullptr; });
  StartServer();  // it tries again by itself, with what was typed
  // The room alone would not do: the name shows that the attempt made without a server was carried
  // on with the typed user.
  Until("ada's room", [] { return VirtualWorld::Room::Current() && User::Local() && User::Local()->Name == "ada"; });
}

TEST_F(ClientTest, ARoomFitsIntoAWindowThatTurnsWhileOneEnters) {
  Start();
  OpenLogin();
  LogIn();
  Until("the room", [] { return VirtualWorld::Room::Current(); });
  // Follows at once on the first frame that has a room, while the entering is still going on.
  window->Resize({844, 390});
  // There is no single sign that the camera has come to rest, so the test waits by the clock, for
  // one and a half seconds.
  const double end = Clock::Current().Seconds() + 1.5;
  Until("that nothing moves any more", [&] { return Clock::Current().Seconds() > end; });
  auto& room = *VirtualWorld::Room::Current();
  // This zoom results from the turn during the entering. Fitting the room once more into the same
  // size must give nearly the same value; if the camera had kept the fit for the upright window,
  // the two would differ.
  const float zoom = room.AvatarCamera->Zoom();
  room.FitInto({844, 390});
  EXPECT_NEAR(room.AvatarCamera->Zoom(), zoom, 0.5f);
}

TEST_F(ClientTest, PhonesAreFromAnywhere) {
  Start();
  OpenLogin();
  TapText(Strings::use_phone_number);
  Tap("_countryButton");
  TapText("Albania");
  // The button has to show the short name of the country together with its dialling code, and not
  // the text that was tapped in the list.
  Until("its code", [] { return FindText("AL +355") != nullptr; });
}

// Goes through one long session with the disturbances of daily use: a wrong password, a stalled
// and a lost connection, a pause, a changed password and signing out. The parts build on each
// other, so their order matters.
TEST_F(ClientTest, TheWholeRoad) {
  Start();
  OpenLogin();
  window->Resize({844, 390});
  TakePicture("road-1-landscape");
  window->Resize({390, 844});
  LogIn("wrong");
  Until("why not", [&] { return FindText(Strings::incorrect_password) != nullptr; });
  TakePicture("road-2-wrong-password");
  Tap("_okayButton");
  // Closing the popup has to give the focus back to the password, so that one can type again at
  // once.
  Until("the keyboard's way back", [&] { return Find("_password")->HasFocus(); });
  LogIn("ada");
  UntilPosts();
  TakePicture("road-3-posts");

  // Found by way of the first post, and anew on each call, because the list may have been replaced
  // after a reload or a change of language.
  auto list = [&] { return Find<UI::UIPostCell>()->GetFirstAncestor<UI::UIScrollView>(); };
  // Scrolls back to the beginning first, since a drag downwards in the middle of the list merely
  // scrolls. The received requests are emptied just before the last drag, so that WasAsked can
  // find none from earlier loads.
  auto pullToRefresh = [&] {
    while (list()->Value() > 0) Drag({195, 200}, {0, 150});
    server->TakeReceived();
    Drag({195, 200}, {0, 180});
  };
  // Moves the list away from its beginning, so that pullToRefresh has something to scroll back.
  Drag({195, 350}, {0, -250});
  EXPECT_GT(list()->Value(), 100);
  pullToRefresh();
  Until("a refreshed list", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  // The settings change while the list loads, and nothing comes from the server.
  relay.Stall(true);
  pullToRefresh();
  OpenSettings();
  Tap("_appearanceButton");
  Tap("_darkModeButton");
  EXPECT_FALSE(UI::AppearanceManager::IsLightModeEnabled());
  GoBack();
  ChooseArabic();
  // The language rebuilds the pages. Both conditions are needed, as the direction of writing may
  // change before the new pages are there.
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  TakePicture("road-4-no-answer");
  // What was held back may pass now, and the posts have to appear in pages that did not exist when
  // the list was asked for.
  relay.Stall(false);
  UntilPosts();
  TakePicture("road-5-dark-arabic");

  // Wide windows show the feed beside the room and have buttons where the upright one has tabs, so
  // _feedButton stands for the one layout and _feedTab for the other.
  for (Vector2Int size : {Vector2Int{844, 390}, {1024, 768}}) {
    window->Resize(size);
    Until("the feed beside the room", [&] { return Find("_feedButton") && Find<UI::UIFeed>(); });
    SavePicture(fmt::format("road-6-{}x{}", size.x, size.y));  // the room is never quiet
  }
  window->Resize({390, 844});
  Until("the feed above the tabs", [&] { return Find("_feedTab") && Find<UI::UIFeed>(); });

  StopServer();
  Until("the loss", [&] { return Find("_retry") != nullptr; });
  SavePicture("road-7-no-server");
  StartServer();
  // Nobody taps _retry: the client has to connect by itself once the server is back, and must load
  // its posts again.
  Until("a connection", [&] { return !Find("_retry"); });
  UntilPosts();

  // Emptied before the pause, so that the request awaited below can only come from the return.
  server->TakeReceived();
  window->Change().paused = true;
  Frame();
  EXPECT_TRUE(Screen::IsPaused());
  // The connection breaks while the app is paused, and five frames pass in that state. The loss
  // has to be noticed and mended after the pause.
  relay.HangUp();
  for (int i = 0; i < 5; ++i) Frame();
  window->Change().paused = false;
  Until("a new list after the pause", [&] { return WasAsked("GetTimelineRequest"); });
  UntilPosts();

  StopServer();  // which ends all sessions of that user
  StartServer("changed");
  LogIn("changed");
  UntilPosts();

  OpenSettings();
  // The first attempt is cancelled and must leave everything as it was; the second one below is
  // confirmed.
  TapSignOut();
  TapText(Strings::cancel);
  Until("the settings", [&] { return !Find<UI::UIGenericMenu>(); });
  SignOut();
  OpenLogin();
  // The server has to hear of the logout, no popup may report the ended session as a failure, and
  // the stored login must be gone, or the next start would sign in again.
  EXPECT_TRUE(WasAsked("LogoutRequest"));
  EXPECT_FALSE(Find("_okayButton"));
  EXPECT_FALSE(Settings::HasValidLoginInfo());
}

// The settings of wide windows close with the room, which is left first.
TEST_F(ClientTest, OneLogsOutInAWideWindow) {
  StartAtHome();
  OpenSettings();
  window->Resize({1200, 800});
  Until("the settings beside the room", [] { return Screen::IsLandscape() && Find("_signOutButton"); });
  // The event goes straight to the button, so neither its place nor what might lie over it matters
  // here.
  Find("_signOutButton")->SendEvent(*PressEvent::GetPooled());
  TapText(Strings::yes);
  Until("the end of the session", [] { return !Settings::HasValidLoginInfo(); });
}

TEST_F(ClientTest, LossesKeepNobodyWaiting) {
  Start();
  // While nothing passes, the login cannot end by itself, so the way out has to work without an
  // answer.
  relay.Stall(true);
  LogIn();
  TapText(Strings::cancel);
  relay.Stall(false);
  // Without an instance of the game there is no half-finished session behind the form, and the
  // next login can begin from nothing.
  Until("the form", [] { return !IGame::Instance; });
  relay.CutAfter(150);  // the first connection ends before there is a session
  LogIn();
  UntilPosts();

  OpenSettings();
  // The connection is lost just before the language changes, so the pages are rebuilt while the
  // client connects again.
  relay.HangUp();
  ChooseArabic();
  Until("Arabic", [] { return UIApplication::IsLoaded() && Localization::RightToLeft::IsEnabled(); });
  UntilPosts();

  OpenSettings();
  TapSignOut();
  // Stopped between the question and its answer: the logout can no longer reach the server, and
  // the login form has to come nevertheless.
  StopServer();  // after a while a popup says so, over all others
  TapText(Strings::yes);
  OpenLogin();
  StartServer();
  LogIn();
  UntilPosts();

  LoginCredentials other;
  other.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
  other.Username = other.Password = "ben";
  Signal::Dispatch(Signals::SwitchAccount{std::make_shared<LoginCredentials>(other)});
  Until("the other one", [] { return User::Local() && User::Local()->Name == "ben"; });
  UntilPosts();
  // Changing accounts signs out and in again. The login form may not be left behind after that.
  EXPECT_FALSE(Find("_login"));
}

// Servers may end the session as soon as they hear that the user leaves.
TEST_F(ClientTest, OneGetsIntoAnotherAccountThoughTheSessionEndsFirst) {
  StartAtHome();
  LoginCredentials other;
  other.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
  other.Username = other.Password = "ben";
  Signal::Dispatch(Signals::SwitchAccount{std::make_shared<LoginCredentials>(other)});
  // Follows the request without a frame in between, as if the server had closed the session first.
  // That end must not be taken for a plain logout, which would lose the credentials of the other
  // account.
  Module::Get<Session>().Disconnect(std::make_exception_ptr(LogoutException()));
  Until("the other one", [] { return User::Local() && User::Local()->Name == "ben"; });
  UntilHome();
}

TEST_F(ClientTest, PagesLoadAgainInAnotherSession) {
  Start();
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  // Each page is paired with a text that can be there only once its list has arrived.
  const std::pair<std::string_view, std::string> pages[] = {{"UIFollowSuggestions", "Elif"}, {"UIBlockedUserList", "definitely_not_hugo"}};
  for (auto& [page, content] : pages) {
    // Stalled before the page opens, so that its request stays without an answer; the ten frames
    // give it time to be sent.
    relay.Stall(true);
    ScheduleCommand(OpenFullscreen{.View = UI::InstantiateByName(page)});
    for (int i = 0; i < 10; ++i) Frame();
    // Read before the connection ends. The question whether to return is awaited only if there was
    // a room to return to, otherwise the tap would wait for a popup that does not come.
    const bool wasInRoom = VirtualWorld::Room::Current() != nullptr;
    // With its sessions forgotten, the server cannot resume the old one. The client gets a new
    // session, in which the page has to ask again for what was never answered.
    server->ForgetSessions();
    relay.HangUp();
    relay.Stall(false);
    if (wasInRoom) TapText(Strings::no_thanks);  // the way back there
    Until(page, [&] { return FindText(content) != nullptr; });
  }
}

TEST_F(ClientTest, NothingIsLostWhenTheWindowTurns) {
  Start([] {
    // Counts these two popups as seen already, since they would lie over the room and take the
    // taps.
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownContentLanguagePicker.Set(true);
  });
  LogIn();
  const auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && Find("_chatInput"); });
  const auto* home = here();
  // Counts rooms that are unloaded and sessions that end. It has to be still 0 after all the
  // turning, which means that the new layouts were put around a running room.
  int ended = 0;
  const Connection listening[] = {Signal::AddListener<Signals::RoomUnloaded>([&](auto&) { ++ended; }),
                                  Signal::AddListener<Signals::SessionEnd>([&](auto&) { ++ended; })};
  auto turn = [&](bool isLying) {
    window->Resize(isLying ? Vector2Int{1200, 800} : Vector2Int{390, 844});
    Until("the other layout", [&] { return Screen::IsLandscape() == isLying; });
  };
  // Writes without tapping the field, so it works only if the focus has outlived what came before.
  // The field is looked up on each use, as a turn may put another element in its place. The whole
  // value is returned: after Is, adding " it" must give "Is it".
  auto goOnWriting = [&](std::string_view field, std::string text) {  // without another tap
    auto written = [&] { return std::dynamic_pointer_cast<UI::UITextField>(Find(field)); };
    Until("the field", [&] { return written() && written().get() == UI::UITextField::FocusedTextField(); });
    Engine::InputQueue::Current().Push(Engine::TextInput{std::move(text)});
    Frame();
    return written()->Value();
  };

  Write("_chatInput", "Is");
  turn(true);
  EXPECT_EQ(goOnWriting("_chatInput", " it"), "Is it");
  turn(false);
  EXPECT_EQ(goOnWriting("_chatInput", " late?"), "Is it late?");

  Tap(Vector2(195, 120));  // beside the field, which ends the writing
  Tap("_editRoomButton");
  Until("the designer", [] { return Find("_furniturePicker") != nullptr; });
  // Gives the designer time to come to rest before a piece of furniture is tapped at a fixed
  // place.
  for (int i = 0; i < 60; ++i) Frame();
  Tap({175, 290});
  Until("the buttons of a piece", [] { return Find("_furnitureToolbar") != nullptr; });
  turn(true);
  // The toolbar belongs to the chosen piece, so finding it after the turn means that the choice
  // was kept.
  EXPECT_TRUE(Find("_furnitureToolbar"));
  Tap("_exitButton");
  Until("the room", [] { return Find("_chatInput") != nullptr; });
  turn(false);

  ScheduleCommand(RouteToRoomDirectory());
  Until("the places to go", [] { return Find<UI::UIRoomDirectory>() != nullptr; });
  // Kept for comparison: a newly made page of the same type would look alike, but would have lost
  // what was chosen in it.
  const auto places = Find<UI::UIRoomDirectory>();
  for (bool isLying : {true, false}) {
    turn(isLying);
    Until("them again", [] { return Find<UI::UIRoomDirectory>() != nullptr; });
    EXPECT_EQ(Find<UI::UIRoomDirectory>(), places) << "with what was chosen there";
  }
  Tap("_closeButton");

  Tap("_inboxTab");
  OpenLetters("Ann");
  EXPECT_EQ(goOnWriting("_conversationInput", "My"), "My");
  Tap("_sendButton");
  TapText(Strings::okay);  // the rules come first
  Until("it on its way", [] { return FindText("My") != nullptr; });
  // The value is dear and not Mydear: sending has emptied the field, and the focus is back in it
  // although a popup came in between.
  EXPECT_EQ(goOnWriting("_conversationInput", "dear"), "dear");
  turn(true);
  EXPECT_TRUE(Find<UI::UIInbox>()) << "beside the conversation";
  EXPECT_EQ(goOnWriting("_conversationInput", " Ann"), "dear Ann");
  turn(false);
  EXPECT_EQ(goOnWriting("_conversationInput", ","), "dear Ann,");
  GoBack();

  OpenSettings();
  Tap("_languageButton");
  turn(true);
  // In a wide window the page stands in a modal. Turning back takes it out of that frame, and
  // going back must still lead to the settings.
  Until("the page in its frame", [] { return Find<UI::UILanguageSettingsMenu>() && Find<UI::UIModal>(); });
  turn(false);
  GoBack();
  Until("the settings", [] { return Find("_appearanceButton") != nullptr; });
  TapSignOut();
  Until("the question", [] { return Find<UI::UIGenericMenu>() != nullptr; });
  // Opened while the question about signing out is still there. The new page has to close it, and
  // the turn that follows must not bring it back.
  ScheduleCommand(RouteToUserProfile{.User = User::Local()});
  Until("another page over it", [] { return Find<UI::UIProfile>() && !Find<UI::UIGenericMenu>(); });
  turn(true);
  EXPECT_FALSE(Find<UI::UIGenericMenu>()) << "to which nobody has an answer any more";
  turn(false);
  // Compared before the next step, since joining does unload the room. The same pointer and a
  // count of 0 together tell that it was neither left nor entered anew.
  EXPECT_EQ(here(), home);
  EXPECT_EQ(ended, 0);

  // Keeps the joining unfinished for as long as the window turns, so that the page with the way
  // out has to be carried over as well.
  relay.Stall(true);
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(home->Info()->Address)});
  Until("the way", [] { return IGame::Instance->IsJoiningRoom() && Find("_cancelButton"); });
  turn(true);
  EXPECT_TRUE(Find("_cancelButton"));
  relay.Stall(false);
  // From here on the old pointer to the room is no longer used, because another room object may
  // have taken its place.
  Until("its end", [&] { return here() && !IGame::Instance->IsJoiningRoom() && Find("_chatInput"); });
}

// In a wide window there are more ways to do that.
TEST_F(ClientTest, WhatIsNotSavedIsNotLostByASlip) {
  StartAtHome([] { Settings::ShownUpgradedClosetPopup.Set(true); });
  window->Resize({1200, 800});
  const auto escape = [&] {
    auto* field = UI::UITextField::FocusedTextField();  // which the first press leaves, if something is written there
    // An example: after Lamplighter was written, the field has the focus and is not empty, so two
    // presses are made, one to leave the field and one to leave the page. Without such a field a
    // single press has to do, as a second one would go on to what lies behind.
    for (int presses = field && !field->Value().empty() ? 2 : 1; presses > 0; --presses) {
      Engine::InputQueue::Current().Press(Engine::Key::Escape);
      for (int i = 0; i < 5; ++i) Frame();
    }
  };
  const auto pause = [&] {  // or it would count as a double click
    // The time is taken when the condition is made, so the whole span of a double click passes
    // between the last tap and the next one, even if both hit the same place.
    Until("another click", [now = Clock::Current().Seconds()] { return LeastSince(now) > Engine::DoubleClickTime; });
  };
  const auto pressPlace = [&] { pause(), Tap("_profileButton"); };  // where one is
  const auto tapBeside = [&] { pause(), Tap(Vector2(4, 400)); };
  const auto editProfile = [&] { Tap("_editProfile"); };
  const auto rename = [&] { Write("_displayNameField", "Lamplighter"); };
  // A post that exists already, so that editing starts from its text and a change can be told from
  // what was there.
  const auto post = std::make_shared<TextPost>("post", PostType::Text, "");
  post->Text = "Lamps are lit";
  // One way to leave one page. The part is an element that is found just while the page is open,
  // and the three functions open it, change something in it and try to leave it.
  const struct {
    std::string_view page, part;
    // The functions hold references to the helpers above, so the cases are used only within this
    // test. The profile cases open by tapping _editProfile, so whatever runs before them has to
    // leave the profile in view.
    std::function<void()> open, change, leave;
  } cases[] = {
      {"the closet", "_rotateButton", [] { ScheduleCommand(OpenCloset()); },
       [&] {
         // An item that is not worn, as tapping one changes the outfit and gives the closet
         // something to lose.
         Tap("other clothes", [] {
           return Search(Screen::Root(), [](auto& element) {
             return dynamic_cast<UI::UIItemCell*>(&element) && !element.HasPseudoState(Engine::PseudoState::Checked);
           });
         });
       }, pressPlace},
      {"the profile", "_displayNameField", editProfile, rename, pressPlace},
      {"the profile", "_displayNameField", editProfile, rename, escape},
      {"the profile", "_displayNameField", editProfile, rename,
       [] { ScheduleCommand(RouteToUserProfile{.User = User::Local(), .OpenProfileTab = true}); }},  // from the menu
      {"a new crew", "_editLogoButton", [&] { ScheduleCommand(RouteToJoinCrew()), Tap("_createButton"); },
       [&] { Write("_nameField", "Lamplighters"); }, escape},
      {"a new room", "_pickPicture",
       [&] { Tap("_worldButton"), ScheduleCommand(UI::UICreateRoom::Instantiate()->OpenCommand()); },
       [&] { Write("_nameField", "Up the stairs"); }, tapBeside},
      {"a post", "_postText", [&] { ScheduleCommand(EditPost{post}); },
       [&] { Write("_postText", "Lamps go out"); }, tapBeside}};
  // First the answer that saves, which the cases below leave out: the new text must show on the
  // profile, and no second question may follow.
  pressPlace();
  editProfile();
  Write("_bioTextField", "Lights the lamps");
  escape();
  TapText(Strings::save_changes);
  Until("what was saved", [] { return FindText("Lights the lamps") && Find("_editProfile"); });
  EXPECT_FALSE(Find<UI::UIGenericMenu>());

  for (auto& each : cases) {
    SCOPED_TRACE(each.page);
    const auto isOpen = [&] { return Find(each.part) != nullptr; };
    // First round, without a change: leaving has to work at once and without a question.
    each.open();
    Until(each.page, isOpen);
    each.leave();
    Until("what lies behind it", [&] { return !isOpen(); });
    EXPECT_FALSE(Find<UI::UIGenericMenu>()) << "nothing was changed";

    each.open();
    Until(each.page, isOpen);
    // Second round, with a change. Cancelling keeps the page open, and leaving again has to ask
    // again, which it would not do if the change had been dropped with the first question.
    each.change();
    each.leave();
    TapText(Strings::cancel);
    Until("no question", [] { return !Find<UI::UIGenericMenu>(); });
    EXPECT_TRUE(isOpen());
    each.leave();
    TapText(Strings::leave_without_saving);
    Until("what lies behind it", [&] { return !isOpen(); });
  }
}

TEST_F(ClientTest, SheetsAreSeenAfterTheWindowHasTurned) {
  StartAtHome();
  // Turns to the wide layout and back. The ten frames after each turn let the opened sheet settle
  // in its new place before it is looked at.
  auto turnTwice = [&] {
    for (bool isLying : {true, false}) {
      window->Resize(isLying ? Vector2Int{844, 390} : Vector2Int{390, 844});
      Until("the other layout", [&] { return Screen::IsLandscape() == isLying; });
      for (int i = 0; i < 10; ++i) Frame();
    }
  };
  Tap("_emotesButton");
  turnTwice();
  Tap("emotes", [] { return Find<UI::UIEmoteCell>(); });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);

  Tap("_roomInfoButton");
  Tap("_optionsButton");
  auto sheet = [] { return Find<UI::UIBottomSheet>(); };
  Until("the volumes", [&] { return sheet() != nullptr; });
  turnTwice();
  ASSERT_TRUE(sheet());
  // A sheet that carries this class after the turns would exist in the tree and still not be seen,
  // so finding it is not enough.
  EXPECT_FALSE(sheet()->Q<UI::UIBottomDrawer>()->ClassListContains("sheet-behind"));
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("what is below", [&] { return !sheet(); });

  Tap("_roomIcon");
  auto drawer = [] { return Find<UI::UIRoomInfoSlideup>()->Q<UI::UIBottomDrawer>(); };
  Until("the place", [&] { return Find<UI::UIRoomInfoSlideup>() && drawer()->State() == UI::DrawerState::HalfExpanded; });
  turnTwice();
  EXPECT_EQ(drawer()->State(), UI::DrawerState::HalfExpanded) << "its buttons would lie on its words";

  // What was paid for elsewhere, and what comes while one looks at it
  auto rewards = [] { return Find<UI::UIRewardAnimation>(); };
  // The wait is fulfilled at once for 6 and 7, as the animation for 5 is still open. So the later
  // two arrive while the first one is on the screen.
  for (int amount : {5, 6, 7}) {
    const auto gold = std::make_shared<GameItem>(GameItem{.Id = "Gold", .Type = fbs::item::GameItemType::Gold, .Amount = amount});
    Signal::Dispatch(Signals::RewardReceived{{gold}, fbs::networking::socket::notification::InventoryChangeSource::DirectPurchase});
    Until("the gold", [&] { return rewards() != nullptr; });
  }
  const auto first = rewards();
  turnTwice();
  // Neither the later rewards nor the turns may replace the one that is being looked at.
  EXPECT_EQ(rewards(), first);
  first->Close();
  Until("the rest", [&] { return rewards() && rewards() != first; });
  // After 5 comes 6. It would be 7 if the last reward had pushed out the one before, and 13 if the
  // two had been added up.
  EXPECT_EQ(rewards()->ClaimedReward()->Amount, 6) << "all of it";
  rewards()->Close();

  const auto silence = [&] {
    server->Push([](Loopback::Call& call) {
      return fbs::networking::socket::notification::CreateSpamDetectedEventV2(call.out, 50);
    });
  };
  silence();
  Until("how long one has to wait", [] { return Find<UI::UISpamDetected>() != nullptr; });
  const auto notice = Find<UI::UISpamDetected>();
  const auto text = [&] { return notice->Q<UI::UILabel>("_message")->Text(); };
  // The text right after the order, when the waiting time is at its longest; it serves as a mark
  // for the beginning of the countdown.
  const auto longest = text();
  turnTwice();
  Until("a moment less", [&] { return text() != longest; });
  // The same order while the countdown runs. The text has to jump back to its first state within
  // the notice that is already open, and a second notice must not be laid over it.
  silence();
  Until("the same anew", [&] { return text() == longest; });
  EXPECT_EQ(Find<UI::UISpamDetected>(), notice) << "two to wait for";
}

TEST_F(ClientTest, NarrowPagesStandBesideTheRoom) {
  StartAtHome();
  window->Resize({1200, 800});
  Tap("_feedButton");
  // The first Tab has to lead into the feed and not into the room or the buttons beside it.
  Engine::InputQueue::Current().Press(Engine::Key::Tab);
  for (int i = 0; i < 3; ++i) Frame();
  const auto focused = Screen::Panel()->Focus().FocusedElement();
  EXPECT_TRUE(focused && Find<UI::UIFeed>()->Contains(focused.get())) << "which is what one has opened last";
  TapText("Concert at Jérôme's, nine sharp");
  TapText("Hans is a lamp");
  Until("the post", [] { return Find<UI::UIPostFull>() != nullptr; });
  // The chat field tells whether the room is in view: it stays beside the post, goes when the
  // profile fills the window, and comes back with the post.
  EXPECT_TRUE(Find("_chatInput"));
  TapText("Ivy");
  Until("their page in the whole window", [] { return Find<UI::UIProfile>() && !Find("_chatInput"); });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the post beside the room", [] { return Find<UI::UIPostFull>() && Find("_chatInput"); });

  // A card before the room leaves the places to go free.
  ScheduleCommand(OpenMiniProfile{.User = User::Local()});
  Until("the card", [] { return Find<UI::UIBottomSheet>() != nullptr; });
  // The card has risen by then, so the tap shows that the button is free of it in its final place.
  for (int i = 0; i < 60; ++i) Frame();
  // One tap has to do both, open the inbox and close the card.
  Tap("_inboxButton");
  Until("no card", [] { return !Find<UI::UIBottomSheet>(); });

  // The key leads back on either side of the letters.
  Tap("requests", [] { return Find<UI::UIMessageRequestsCell>(); });
  Until("those who ask", [] { return Find<UI::UIMessageRequestsList>() != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("all letters", [] { return !Find<UI::UIMessageRequestsList>() && Find<UI::UIMessageRequestsCell>(); });
}

TEST_F(ClientTest, WhoHasLetInTheLastOneIsBackAtAllLetters) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownSafetyPopupInInbox.Set(true);
  });
  LogIn();
  Tap("_inboxTab");
  Tap("requests", [] { return Find<UI::UIMessageRequestsCell>(); });
  // Whom one does not block, after all, still asks.
  TapText("Sven");
  Tap("_blockButton");
  TapText(Strings::cancel);
  // Sixty frames leave time for a request that must not be sent. Checked at once, the test would
  // pass even if it came a frame later.
  for (int i = 0; i < 60; ++i) Frame();
  EXPECT_FALSE(WasAsked("LeaveConversationRequest"));
  EXPECT_TRUE(Find("_blockButton"));
  GoBack();
  // Lets in one after the other. As long as somebody still asks, going back leads to the list of
  // requests; after the last one it has to skip that list, which ends the loop.
  do {
    Tap("somebody who asks", [] {
      return Search(Find<UI::UIMessageRequestsList>(),
                    [](auto& element) { return dynamic_cast<UI::UIConversationCell*>(&element) != nullptr; });
    });
    Tap("_acceptButton");
    Until("an answer", [] { return Find("_conversationInput") != nullptr; });
    GoBack();
    Until("where one came from", [] { return !Find("_conversationInput"); });
  } while (Find<UI::UIMessageRequestsList>());
  // That the list is gone could also mean the room or another page, so the inbox itself has to be
  // there.
  EXPECT_TRUE(Find<UI::UIInbox>());
}

TEST_F(ClientTest, PagesOfOtherTabsStayThereWhenTheWindowTurns) {
  StartAtHome();
  window->Resize({1200, 800});
  Tap("_shopButton");
  ScheduleCommand(OpenMarketplace());
  Until("the marketplace", [] { return Find<UI::UIMarketplace>() != nullptr; });
  // Measures how long the marketplace was open at the least. The time counted for the shop has to
  // be greater, as it also holds the frames before and after.
  const double begin = Clock::Current().Seconds();
  for (int i = 0; i < 60; ++i) Frame();
  const double stay = Clock::Current().Seconds() - begin;
  Tap("_worldButton");
  Until("the room", [] { return Find("_chatInput") && !Find<UI::UIMarketplace>(); });
  EXPECT_GT(Settings::TimeSpent.Get()->Entries.at(0).ShopSeconds, stay);  // it is a part of the shop
  window->Resize({390, 844});
  Until("the other layout", [] { return !Screen::IsLandscape() && Find("_chatInput"); });
  // The room was in front when the window turned, so it has to be in front in both layouts, with
  // the marketplace kept behind its tab.
  EXPECT_FALSE(Find<UI::UIMarketplace>());
  window->Resize({1200, 800});
  Until("the first layout", [] { return Screen::IsLandscape() && Find("_chatInput"); });
  EXPECT_FALSE(Find<UI::UIMarketplace>());
  Tap("_shopButton");
  // Nothing opens the marketplace a second time: it has to be still there from before the two
  // turns.
  Until("the marketplace where it was left", [] { return Find<UI::UIMarketplace>() != nullptr; });
}

TEST_F(ClientTest, ADoubleClickOnATabOnlyLeadsThere) {
  StartAtHome();
  Tap("_feedTab");
  Until("posts", [] { return Find<UI::UIFeed>() != nullptr; });
  // The place is taken before the first tap, because both taps have to hit the same point whatever
  // that first tap changes.
  const Vector2 house = Find("_directoryTab")->WorldBound().Center();
  Tap(house);
  Tap(house);
  for (int i = 0; i < 60; ++i) Frame();
  // The first tap leads to the room. The second one comes too soon to be meant for the tab once
  // more, which would open the directory.
  EXPECT_FALSE(Find<UI::UIRoomDirectory>());
}

TEST_F(ClientTest, KeysStayOnTheOpenedPage) {
  StartAtHome();
  // Held on to before the conversation covers the tabs, so that the focus can be compared with
  // them afterwards.
  const auto tabs = Find("_tabs");
  Tap("_inboxTab");
  OpenLetters("Ann");
  // Twenty steps of the focus, with a frame for each one to take effect. The test stops at the
  // first that gets into the covered tabs.
  for (int i = 0; i < 20; ++i) {
    Engine::InputQueue::Current().Press(Engine::Key::Tab);
    Frame();
    const auto focused = Screen::Panel()->Focus().FocusedElement();
    ASSERT_FALSE(focused && tabs->Contains(focused.get())) << "which nobody sees there";
  }
  Tap("_drawerButton");
  Tap("_trade");
  const auto press = [&](Engine::Key key) {
    Engine::InputQueue::Current().Press(key);
    for (int i = 0; i < 3; ++i) Frame();
  };
  Until("the table", [] { return Find("_startATradeButton") != nullptr; });
  // A single Tab has to reach the start button, or Enter would press something else and the places
  // for items would not come.
  press(Engine::Key::Tab);
  press(Engine::Key::Enter);
  Until("what can be given", [] { return Find("_traderTwoItems") != nullptr; });
  press(Engine::Key::Tab);
  const auto place = Screen::Panel()->Focus().FocusedElement();
  // The focus has to move on to one's own side of the table when the page changes under it.
  EXPECT_TRUE(place && Find("_traderTwoItems") && Find("_traderTwoItems")->Contains(place.get()));
}

TEST_F(ClientTest, MoreOfAThingJoinsThoseOnTheTable) {
  StartAtHome();
  Tap("_inboxTab");
  OpenLetters("Ann");
  Tap("_drawerButton");
  Tap("_trade");
  Tap("_startATradeButton");
  // Searches on one's own side only, and gives null while the table is out of view, as it is when
  // items are being chosen.
  const auto isOnMySide = [](auto isLike) {
    const auto mine = Find("_traderTwoItems");
    return mine ? Search(mine, isLike) : nullptr;
  };
  // The same tickets are laid down twice, each time starting from a free place.
  for (int i = 0; i < 2; ++i) {
    Tap("a free place", [&] { return isOnMySide([](auto& element) { return element.Name() == "_plusIcon"; }); });
    TapText(Strings::consumable);
    Tap("tickets", [] {
      return Search(Screen::Root(), [](auto& element) {
        const auto* card = dynamic_cast<UI::UIItemCardRecyclable*>(&element);
        return card && card->Item() && card->Item()->DescriptorId() == "trunk-tickets";
      });
    });
    Tap("_quantityPositiveButton");
    // In the second round the place from the first is already filled, so this merely waits until
    // the table is back in view. That the two were joined is shown by the x2 below.
    Until("it there", [&] { return isOnMySide([](auto& element) { return element.ClassListContains("filled"); }) != nullptr; });
  }
  Until("two of them", [] { return FindText("x2") != nullptr; });
}

TEST_F(ClientTest, KeysReachTheEndOfAProfile) {
  StartAtHome();
  Tap("_profileTab");
  Until("who they are", [] { return Find("_editProfile") != nullptr; });
  // Checked first, so that its appearance later can be put down to the key.
  EXPECT_FALSE(Find("_expandedTopBar"));
  Engine::InputQueue::Current().Press(Engine::Key::PageDown);
  Until("the sheet at the top", [] { return Find("_expandedTopBar") != nullptr; });
}

TEST_F(ClientTest, WhatIsOpenedLiesInFront) {
  StartAtHome();
  ScheduleCommand(RouteToGrabs());
  Until("the machines", [] { return Find<UI::UITabbedShop>() != nullptr; });
  ScheduleCommand(OpenMarketplace());
  // In an upright window one page takes the place of the other, while further below the same
  // machines stand in a modal before the room.
  Until("the marketplace in their place", [] { return Find<UI::UIMarketplace>() && !Find<UI::UITabbedShop>(); });

  window->Resize({1200, 800});
  Until("the other layout", [] { return Screen::IsLandscape(); });
  Tap("_worldButton");
  ScheduleCommand(RouteToGrabs());
  Until("the machines before the room", [] { return Find<UI::UITabbedShop>() && Find<UI::UIModal>(); });
  ScheduleCommand(RouteToShop());
  // The shop shows the marketplace that was opened in it earlier, and the modal with the machines
  // has to be closed, as it would hide what was asked for.
  Until("the shop, with nothing before it", [] { return Find<UI::UIMarketplace>() && !Find<UI::UITabbedShop>(); });

  // Piles up three layers, a sheet, a page and a menu, which are then taken away one by one from
  // the top.
  ScheduleCommand(OpenPopup{.View = UI::InstantiateByName("UICreateOwnedRoomInfo"), .Config = UI::PopupConfig::ActionSheet()});
  Until("a sheet", [] { return Find("_getStartedButton") != nullptr; });
  ScheduleCommand(OpenFullscreen{.View = UI::InstantiateByName("UIBlockedUserList")});
  Until("a page before it", [] { return Find<UI::UIModal>() != nullptr; });
  // Its parent is the topmost popup, so that the menu comes before the page. Under it, the tap on
  // its button would not arrive.
  UI::UIGenericMenu::Open({.Buttons = {{.Text = Strings::copy}}}, {.ParentView = UI::TopmostPopup(*Screen::Root())});
  TapText(Strings::copy);
  Until("the page again", [] { return !Find<UI::UIGenericMenu>(); });
  // One press closes one layer: first the page and then the sheet, with the shop left at the end.
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the sheet again", [] { return !Find<UI::UIModal>(); });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the shop again", [] { return !Find("_getStartedButton"); });

  ScheduleCommand(RouteToItemCollection{"midnight-ball"});
  Tap("something in it", [] {
    const auto collection = Find<UI::UIShopOffers>();
    const auto isCard = [](auto& element) { return dynamic_cast<UI::UIItemCardRecyclable*>(&element) != nullptr; };
    return collection ? Search(collection, isCard) : nullptr;
  });
  Until("what it costs", [] { return Find("_purchaseButton") != nullptr; });
  // Goes through three shapes: wide, upright, and wide but low. The button has to be found in
  // each, and the tap afterwards shows that the one of the last shape is connected too.
  window->Resize({390, 844});  // its buttons are there for more than one shape
  Until("the first layout", [] { return !Screen::IsLandscape() && Find("_purchaseButton"); });
  window->Resize({844, 390});
  Until("the third", [] { return Screen::IsLandscape() && Find("_purchaseButton"); });
  Tap("_purchaseButton");
  Until("the question", [] { return Find<UI::UIGenericMenu>() != nullptr; });
}

// A finger takes them along at their head, and at the beginning of their list. Whoever thinks better of it stays.
TEST_F(ClientTest, PagesCanBePulledDown) {
  StartAtHome();
  const std::pair<std::string_view, std::function<void()>> pages[] = {
      {"UIShopOffers", [] { ScheduleCommand(RouteToItemCollection{"midnight-ball"}); }},
      {"UIHashtagOverview", [] { ScheduleCommand(RouteToHashtag{"lookoftheday"}); }},
      {"UIMarketplaceItem", [] { ScheduleCommand(RouteToMarketplaceItem{"piano", fbs::item::GameItemType::Furniture}); }},
      {"UIReasons", [] { Signal::Dispatch(Signals::OpenReport{ReportSubject::CreatePostSubject({}, "post")}); }}};
  for (auto& [name, open] : pages) {
    // The first place lies in the head of the page and the second in its list, so each page is
    // opened and pulled down twice.
    for (const float place : {28.0f, 420.0f}) {
      SCOPED_TRACE(fmt::format("{} at {}", name, place));
      // Searches by the name of the class, as the four pages have no type in common here. The copy
      // makes an ordinary variable of the structured binding, which the inner function then copies
      // again.
      const auto page = [name = name] {
        return Search(Screen::Root(), [=](auto& element) { return element.Class().Name() == name; });
      };
      // True only when the page has risen completely, so it serves for the opening as well as for
      // the return after a pull that was given up.
      const auto isUp = [&] { return page() && page()->WorldBound().y == 0; };
      open();
      Until("the page", isUp);
      for (int i = 0; i < 30; ++i) Frame();
      auto& input = Engine::InputQueue::Current();
      input.FingerDown(0, At({195, place}));
      // The finger moves 5 per frame for twenty frames, which makes 100, and then rests there for
      // the others. So it has no speed when it is lifted, and the page must not take it for a
      // throw.
      for (int i = 0; i < 40; ++i) {
        input.FingerMove(0, At({195, place + float(std::min(i, 20)) * 5}));
        Frame();
      }
      EXPECT_FALSE(isUp());
      input.FingerUp(0, At({195, place + 100}));
      Until("the page where it was", isUp);
      // Four times the way of the first pull, and this time the page has to close.
      Drag({195, place}, {0, 400});
      Until("the room", [&] { return !page(); });
    }
  }
}

// What one has gone on to is left by itself. Both lists below take the page along.
TEST_F(ClientTest, PostsLieOnTheHashtagThatLedToThem) {
  StartAtHome();
  ScheduleCommand(RouteToHashtag{"lookoftheday"});
  Tap("a post", [] { return Find<UI::UIPostThumbnailCell>(); });
  const auto posts = [] { return Find<UI::UIFeedPostBrowser>(); };
  // At x = 0 the page has slid in completely from the side.
  Until("it", [&] { return posts() && posts()->WorldBound().x == 0; });
  for (int i = 0; i < 30; ++i) Frame();
  // Pulling the head down, which closes other pages, must do nothing here: the way out is back to
  // the hashtag.
  Drag({195, 28}, {0, 400});
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_TRUE(posts());
  GoBack();
  Until("the others", [&] { return !posts() && Find<UI::UIHashtagOverview>(); });
  // A drag to the side leads on to the second list and must not close the page, which is then
  // pulled down from there.
  Drag({300, 420}, {-250, 0});
  for (int i = 0; i < 60; ++i) Frame();
  ASSERT_TRUE(Find<UI::UIHashtagOverview>());
  Drag({195, 420}, {0, 400});
  Until("the room", [] { return !Find<UI::UIHashtagOverview>(); });
}

TEST_F(ClientTest, DiscoverBeginsAnewForWhoeverTapsItOnceMore) {
  StartAtHome();
  ScheduleCommand(RouteToFeed{FeedTab::Discover});
  Tap("a look", [] { return Find<UI::UIPostThumbnailCell>(); });
  const auto look = [] {
    return Search(Screen::Root(), [](auto& each) { return each.Class().Name() == "UIFeedLookCell"; });
  };
  Until("it", [&] { return look() != nullptr; });
  for (int i = 0; i < 30; ++i) Frame();
  Tap("_discover");
  for (int i = 0; i < 60; ++i) Frame();
  // A page that started anew and stayed empty would pass a check made at once, hence the sixty
  // frames before it.
  EXPECT_TRUE(look());  // also after the last one
}

TEST_F(ClientTest, WhatTheServerSaysIsSeen) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownContentLanguagePicker.Set(true);
  });
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  Loopback::Orders orders(*server, relay, &*town);
  // Orders paired with a text that they have to bring onto the screen without any answer from the
  // user.
  const std::pair<const char*, std::string> seen[] = {{"spectators 42", "42"},
                                                      {"notice media", "The doors are open"},
                                                      {"notice item", "Somebody has left it here"},
                                                      {"give", "You got 50 Gold"}};
  for (auto& [order, text] : seen) {
    orders.Obey(order);
    Until(order, [&] { return FindText(text) != nullptr; });
  }
  // These open something that waits for an answer. The button is found by its text, and the text
  // has to be gone after the tap.
  const std::pair<const char*, std::string> asked[] = {{"survey", "I made friends"},
                                                       {"sms", Strings::maybe_later},
                                                       {"buy jacket-kimono", Strings::got_it}};
  for (auto& [order, answer] : asked) {
    orders.Obey(order);
    TapText(answer);
    Until("an end of it", [&] { return !FindText(answer); });
  }
  Write("_chatInput", "Is");
  // Arrives while the chat field has the focus. The popup has to be held back until the writing
  // ends, and must not be lost: after the Blur it is awaited and answered.
  orders.Obey("sms");
  for (int i = 0; i < 90; ++i) Frame();
  EXPECT_FALSE(FindText(Strings::maybe_later)) << "the next blank would press a button";
  Until("the field", [] { return UI::UITextField::FocusedTextField() != nullptr; });
  UI::UITextField::FocusedTextField()->Blur();
  TapText(Strings::maybe_later);
  // The number of spectators is sent after the thirty alike, 51 in the first round and 52 in the
  // second. Once it shows, what was sent before it has arrived too, and a single tap on the button
  // has to close the lot.
  for (int spectators = 50; auto* order : {"warn", "mute"}) {  // thirty alike are closed at once
    for (int i = 0; i < 30; ++i) orders.Obey(order);
    orders.Obey(fmt::format("spectators {}", ++spectators));
    Until("what came last", [&] { return FindText(std::to_string(spectators)) != nullptr; });
    TapText(Strings::ok);
    Until("an end of all of it", [&] { return !FindText(Strings::ok); });
  }
  ScheduleCommand(RouteToVerifyAge{"https://age"});
  // The whole list is compared, so the page must have been opened exactly once.
  Until("the browser", [&] { return window->opened == std::vector<std::string>{"https://age"}; });
  // The visitors are counted against this number, since others may be in the room already.
  const auto players = VirtualWorld::Room::Current()->Players().size();
  orders.Obey("come");
  Until("somebody new", [&] { return VirtualWorld::Room::Current()->Players().size() == players + 1; });
  orders.Obey("leave");
  Until("the end of the visit", [&] { return VirtualWorld::Room::Current()->Players().size() == players; });
}

namespace {

// Takes the next random number, so a call moves on the sequence that the seed fixes. The list must
// not be empty, as its size is the divisor. The element is returned by value.
auto AnyOf(const auto& list, std::mt19937& chance) { return list[chance() % std::size(list)]; }

// User names whose conversations and profiles are opened directly by OpenAnyPage.
constexpr std::string_view People[] = {"ada", "ann_ashore", "hugo_back_soon", "juno.under.fringe", "kenji", "kofi_one_more",
                                       "mei_five_am", "mila.1979", "noor.one.colour", "olga.enters", "priya.compound.interest",
                                       "zoe_on_earth"};
// Code names of rooms, which are turned into addresses for a request to join.
constexpr std::string_view Doors[] = {"password", "private", "full", "adult", "unavailable", "outdated", "gone", "rich"};
constexpr std::string_view Worlds[] = {"63b0cd00517afce28daeb635", "63b0cd00ff66f192a2ebe948"};
// Class names from which pages are made by name, so they have to match the classes exactly.
constexpr std::string_view Views[] = {
    "UIAccessibilitySettings", "UIActivity", "UIAppIconSettings", "UIAppearanceSettings", "UIBlockedUserList",
    "UIConnectedAccounts", "UIContactsFindMe", "UIContactsSync", "UIDeleteAccountSettings", "UIEmailSettings", "UIFollowRequest",
    "UIFollowSuggestions", "UIGifts", "UIGrabSettings", "UIHomeSpawnSettings", "UILanguageSettings", "UINotificationSettings",
    "UIPerformanceSettings", "UIPrivacySettings", "UIProfileRegistration", "UIRedeemPromoCode",
    "UIRoomSubscriptions", "UISafetyLockSettings", "UISettings", "UISmsNotificationsSettings", "UISoundSettings",
    "UIUsernameChange"};
// What the server says of its own accord.
constexpr std::string_view News[] = {
    "notice", "notice media", "notice item", "notice plain", "notices", "survey", "call", "end call", "sms", "gift", "follow",
    "ask", "accept", "like", "referral", "quest", "give hat-crown", "take hat-crown", "buy box", "renew hat-crown", "email",
    "age yes", "age no", "status", "birthday", "warn", "mute 1", "spam", "block", "come", "leave", "friend", "kick", "tip", "live",
    "spectators 3", "widgets", "forget", "hang up"};

// Where taps hardly come.
void OpenAnyPage(std::mt19937& chance) {
  // Of fourteen numbers, 0 to 11 have a case of their own. The last two fall to the default, so a
  // page from Views comes twice as often as another single case.
  switch (chance() % 14) {
    case 0: ScheduleCommand(RouteToFeed{chance() % 2 ? FeedTab::Discover : FeedTab::Timeline}); break;
    case 1: ScheduleCommand(RouteToInbox()); break;
    case 2: ScheduleCommand(RouteToRoomDirectory()); break;
    case 3: ScheduleCommand(ShowUniversalSearch()); break;
    case 4: ScheduleCommand(OpenHamburgerMenu()); break;
    case 5: ScheduleCommand(EnterEditor()); break;
    case 6: ScheduleCommand(RouteToWorldProfile{.WorldId = std::string(AnyOf(Worlds, chance))}); break;
    case 7: ScheduleCommand(RouteToHashtag{"lookoftheday"}); break;
    case 8: ScheduleCommand(RouteToConversationWithUser{.UserName = std::string(AnyOf(People, chance))}); break;
    // Both values are drawn inside braces, which are evaluated from left to right, so the same
    // seed gives the same name and the same choice.
    case 9: ScheduleCommand(RouteToUserProfileWithUsername{std::string(AnyOf(People, chance)), chance() % 2 == 0}); break;
    case 10: ScheduleCommand(RouteToCreatePost()); break;
    case 11:
      Signal::Dispatch(Signals::JoinRoomRequest{
          .Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(std::string(AnyOf(Doors, chance))))});
      break;
    default: ScheduleCommand(OpenFullscreen{.View = UI::InstantiateByName(AnyOf(Views, chance))});
  }
}

}  // namespace

// Somebody who doesn't read, and doesn't wait. With even seeds the window lies at first.
TEST_F(ClientTest, AnyTapIsAnswered) {
  // Reads a setting from the environment. A variable that is not set gives the default, while a
  // text that is no number gives 0.
  auto number = [](const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
  };
  const int seed = number("SEED", 1);
  // Describes how the server's answers are to be spoiled. Without the variables these values are
  // 0, apart from the seed, which is shared with the random taps.
  const Loopback::Nonsense nonsense{.missing = number("SPARSE", 0),
                                    .odd = number("ODD", 0),
                                    .endless = number("ENDLESS", 0),
                                    .late = number("LATE", 0),
                                    .silent = number("SILENT", 0),
                                    .failing = number("FAIL", 0),
                                    .seed = unsigned(seed)};
  Start([&] {
    if (seed % 2 == 0) window->Resize({844, 390});
  });
  const bool isNew = number("NEWCOMER", 0) != 0;  // and stays on the plaza, unless a tap leads further
  // A newcomer does not sign in, so the nonsense can begin at once. For others it is switched on
  // below, after they have got in.
  if (isNew) Loopback::Talk(*server, nonsense);
  auto& input = Engine::InputQueue::Current();
  Loopback::Orders orders(*server, relay, &*town);
  // The one source of chance for the input: taps, pages, orders and pauses are drawn from it in
  // turn, so an extra draw anywhere changes what follows.
  std::mt19937 chance(seed);
  for (int taps = number("TAPS", 100); taps > 0 && !application->IsDisposed(); --taps) {
    // Not only for the beginning: a random tap may sign out or lose the session, and then this
    // leads back in before the next tap.
    if (!IGame::Instance && !isNew) {
      Loopback::Talk(*server, {});  // or few ever get in
      OpenLogin();
      LogIn();
      Until("a session", [] { return Session::Instance()->State() == SessionState::Connected; });
      Loopback::Talk(*server, nonsense);
      // The tab belongs to upright windows and the button to wide ones, and the window may have
      // either shape at this moment.
      Until("the pages", [] { return Find("_profileTab") || Find("_profileButton"); });
    }
    // Read again in each round, as one of the cases below swaps width and height. The remainder
    // keeps the point inside: in a window 390 wide, x runs from 0 to 389.
    const auto size = window->Now().size;
    const Vector2 point{static_cast<float>(chance() % size.x), static_cast<float>(chance() % size.y)};
    // Of twenty numbers, 0 to 7 stand for something special and the other twelve for a plain tap,
    // which therefore makes up three fifths.
    switch (chance() % 20) {
      case 0: input.Push(Engine::TextInput{"Soup?"}); break;
      case 1: input.Press(Engine::Key::Escape); break;
      // The way runs from -300 to 299, so upward and downward drags are about equally frequent.
      case 2: Drag(point, {0, static_cast<float>(chance() % 600) - 300}); break;
      case 3: Drag(point, {static_cast<float>(chance() % 600) - 300, 0}); break;
      // The pages need a session. Without one this round does nothing but let its frames pass.
      case 4: if (IGame::Instance) OpenAnyPage(chance); break;
      case 5:
        try {
          orders.Obey(std::string(AnyOf(News, chance)));
        } catch (const Error&) {}  // nobody can call who has read no conversation yet
        break;
      case 6: window->Resize({size.y, size.x}); break;
      default: Tap(point);
    }
    // Between 0 and 29 frames pass, so some input follows without a frame in between. The argument
    // is true for the last frame alone.
    for (unsigned frames = chance() % 30; frames > 0; --frames) Frame(frames == 1);  // photos need one
  }
  // Counts how often in a row nothing new was received, and starts again at 0 with any request.
  int quiet = 0;  // frames
  std::vector<std::string> asked;
  // After the last tap the client must come to rest, which is taken to be so after 61 looks in a
  // row without a request. A client that goes on asking fails, and the last batch of requests is
  // kept for the message, as it names what is repeated.
  const bool hasEnd = Reaches([&] {
    auto more = server->TakeReceived();
    quiet = more.empty() ? quiet + 1 : 0;
    if (quiet == 0) asked = std::move(more);
    return quiet > 60;
  });
  EXPECT_TRUE(hasEnd) << "without end: " << testing::PrintToString(asked);
}

// The pages as ./run shows them on a machine without a display.
struct PageLook {
  // Ends the file names of the pictures and names the test as well, so it must be unique and may
  // consist only of letters, digits and underscores.
  std::string_view name;
  Appearance appearance = Appearance::Light;
  std::string_view language = "en";
};
// Adds the look as a parameter to the common fixture, so that the helpers for starting, tapping
// and taking pictures work here too.
class ClientPages : public ClientTest, public testing::WithParamInterface<PageLook> {};

TEST_P(ClientPages, AreShown) {
  const PageLook& look = GetParam();
  // For pages that come to rest. The plaza and the room do not, so takeMoving lets a fixed number
  // of frames pass and saves what is there.
  auto take = [&](std::string_view page) { TakePicture(fmt::format("{}-{}", page, look.name)); };
  auto takeMoving = [&](std::string_view page) {  // there nobody stands still
    for (int i = 0; i < 220; ++i) Frame();
    SavePicture(fmt::format("{}-{}", page, look.name));
  };
  // Set while starting, so that the first page already has the colours and the language of this
  // look.
  Start([&] {
    Settings::Appearance.Set(look.appearance);
    Settings::Language.Set(std::string(look.language));
  });
  Until("the plaza", [] { return Find("_callToActionLabel") != nullptr; });
  takeMoving("plaza");
  OpenLogin();
  take("login");
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  takeMoving("room");
  UntilPosts();
  take("feed");
  Tap("_inboxTab");
  Until("the inbox", [] { return Find<UI::UIInbox>() != nullptr; });
  take("inbox");
  Tap("_shopTab");
  Until("the shop", [] { return FindText(Strings::coming_soon) || FindText(Strings::out_now); });  // which it is after a minute
  take("shop");
  OpenSettings();
  Until("the settings", [] { return Find("_signOutButton") != nullptr; });
  take("settings");
}
// Runs the test once for each look. What a look leaves out falls back to light and English, so
// dark changes the colours alone and arabic the language alone.
INSTANTIATE_TEST_SUITE_P(Looks, ClientPages,
                         testing::Values(PageLook{"light"}, PageLook{"dark", Appearance::Dark},
                                         PageLook{"arabic", Appearance::Light, "ar"}),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace Vaziza
