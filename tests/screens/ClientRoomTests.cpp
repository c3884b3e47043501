/*
 * Drives the client against a loopback server and checks what becomes of the user's room: chat,
 * joining and refusals, furnishing, events and lost sessions. The tests feed taps, keys, signals
 * or commands in and let Until poll frame by frame for what the screen, the current room or the
 * server's log shows, so an order of waits is also an order of events. A relay on the connection
 * is stalled or hung up where a test needs something to be still on its way or a session to end.
 * Points are those of a window of 390 by 844, which tests that resize it mostly restore. The last
 * test puts a factory of empty rooms in place of the usual ones and makes random moves against it.
 */
#include <random>

#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/device/Plugins.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "events/EventSignals.h"
#include "events/IEventManager.h"
#include "items/BackpackManager.h"
#include "items/CollectibleItem.h"
#include "items/IInventoryManager.h"
#include "items/InventorySignals.h"
#include "items/Item.h"
#include "items/Spending.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"
#include "net/Session.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "screens/ClientTest.h"
#include "screens/designer/UIRoomDesigner.h"
#include "screens/designer/UISetTeleportDestination.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/UIHamburgerMenu.h"
#include "screens/places/directory/UILocationCell.h"
#include "screens/room/UIWorldProduct.h"
#include "screens/room/events/UIBubbleIndicator.h"
#include "screens/room/events/UIDonateIndicator.h"
#include "screens/safety/Settings.h"
#include "social/User.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/UIWorldElement.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIPopup.h"
#include "world/ChatEvent.h"
#include "world/RoomController.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/Furniture.h"

// Being weak, the symbol may stay unresolved when no sanitizer is linked in; its address is then
// null. It has to be compared with null before a call, as megabytes() does in the last test.
extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace Vaziza {

// Whoever is taken for gone hears nobody, and nobody them. Those who furnish their room notice it last.
TEST_F(ClientTest, ServersMayForgetWhoIsThere) {
  StartAtHome();
  auto here = [] { return VirtualWorld::Room::Current(); };
  IGame::Instance->EnterEditor();
  Until("the designer", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  // The request goes out past the user interface, so the server takes the user for gone while the
  // client still has the designer open. Leaving the designer then has to lead to a new
  // ConnectRoomRequest.
  here()->Controller()->SendLeaveRoomRequest();
  Until("nobody in the room", [&] { return WasAsked("LeaveCurrentRoomEvent"); });
  IGame::Instance->ExitEditor();
  Until("the way back in", [&] { return WasAsked("ConnectRoomRequest"); });
  Until("the room", [&] { return here() && here()->IsLoaded(); });
  std::string heard;
  const auto listening = Signal::AddListener<VirtualWorld::ChatEvent>([&](auto& chat) {
    // Others in the room may talk meanwhile, and their words must not overwrite the user's own.
    if (chat.From->IsLocal()) heard = chat.Message;
  });
  Engine::InputQueue::Current().Press(Engine::Key::Enter);  // opens the field for all that is typed in a slow frame
  // The word comes in two parts, and Enter is queued right behind the second, so one frame gets
  // both text and key. Sent too early it would be "he", with the key lost it would be nothing;
  // "hello" needs the queue to be worked off in order.
  Engine::InputQueue::Current().Push(Engine::TextInput{"he"});
  Frame();
  Engine::InputQueue::Current().Push(Engine::TextInput{"llo"});
  Engine::InputQueue::Current().Press(Engine::Key::Enter);
  Until("the word", [&] { return !heard.empty(); });
  EXPECT_EQ(heard, "hello");
}

// A session that ends takes its room along: what was said there, or was only being written, is there when one comes back.
TEST_F(ClientTest, WordsAreSaidOrStayInTheField) {
  StartAtHome();
  // Looks the field up anew on each call, because a room that was left and joined again may have
  // another field than before.
  const auto field = [] { return std::dynamic_pointer_cast<UI::UITextField>(Find("_chatInput")); };
  for (const auto* what : {"said", "only written", "only written, and the window has turned"}) {
    // The cases are C strings: == between two of them would compare addresses, so one side is made
    // a string_view.
    const bool isSaid = what == std::string_view("said");
    Write("_chatInput", "hello");
    if (std::string_view(what).ends_with("turned")) {
      // Turns to landscape and back to portrait, with 30 frames after each, so the text has to
      // outlast two changes of the layout before the session ends.
      for (const auto size : {Vector2Int{844, 390}, Vector2Int{390, 844}}) {
        window->Resize(size);
        for (int i = 0; i < 30; ++i) Frame();
      }
    }
    // Stalled before Enter is pressed, so that the word is still under way when the session is
    // dropped further down.
    relay.Stall(true);
    if (isSaid) Engine::InputQueue::Current().Press(Engine::Key::Enter);
    Frame();
    // Enter empties the field at once, without waiting for the server. Text that was not sent has
    // to be untouched at this point.
    EXPECT_EQ(field()->Value(), isSaid ? "" : "hello");
    // The sessions are forgotten before the connection is cut and while the relay still stalls.
    // What the client meets when it comes back is thus a server that no longer knows it, not a
    // short interruption.
    server->ForgetSessions();
    relay.HangUp();
    relay.Stall(false);
    TapText(Strings::rejoin_room);
    UntilHome();
    // The same in all three cases: the word that was sent but not delivered returns to the field,
    // and the unsent one is still there.
    EXPECT_EQ(field()->Value(), "hello") << what;
  }
  std::string heard;
  const auto listening = Signal::AddListener<VirtualWorld::ChatEvent>([&](auto& chat) {
    if (chat.From->IsLocal()) heard = chat.Message;
  });
  // Sends what the last pass left in the field; nothing is written again after the loop.
  Tap("_sendMessageButton");
  Until("the word", [&] { return !heard.empty(); });
  EXPECT_EQ(heard, "hello");
}

// Into a room where people are, a word with them, a few steps, on to another room, and home again after the next sign-in.
TEST_F(ClientTest, RoomsAreFullOfLife) {
  Start([] {
    // Set as already shown, so that neither of them comes up in the middle of the taps below.
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownContentLanguagePicker.Set(true);
  });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  // More than three people are needed, as the test later waits for somebody other than ada to
  // speak.
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });
  SavePicture("room-home");
  // A copy, since the id is still compared after this room has been left and another one is
  // current.
  const std::string home = here()->Id();
  relay.HangUp();  // whose connection is restored shows a sign of life at once
  Until("a sign of life from home", [&] { return WasAsked("alive in " + home); });

  Write("_chatInput", "hello");
  Engine::InputQueue::Current().Press(Engine::Key::Enter);
  // Names in a set count once however often somebody speaks. Two entries with ada among them
  // therefore mean that her word came back and that somebody else has spoken too.
  std::set<std::string> speakers;
  Connection listening = Signal::AddListener<VirtualWorld::ChatEvent>([&](auto& chat) { speakers.insert(chat.FromName); });
  Until("the word, and an answer", [&] { return speakers.contains("ada") && speakers.size() > 1; });
  Until("it above their heads", [] {
    return Search(Screen::Root(), [](auto& element) {
             return element.ClassListContains("chat-event--color-self");
           }) != nullptr;
  });

  bool hasCome = false;  // some servers tell the user what all others hear
  Connection coming = Signal::AddListener<Signals::PlayerJoinedRoom>([&](auto& join) { hasCome |= join.Player->IsLocal(); });
  server->Push([&](Loopback::Call& call) {
    call.roomId = home;
    // FlatBuffers doesn't allow a string to be created while a table is being built, so the id is
    // written before the AvatarBuilder begins.
    const auto id = call.Text(User::Local()->Id);
    fbs::avatar::AvatarBuilder avatar(call.out);
    avatar.add_user_id(id);
    return fbs::networking::socket::room::CreateAvatarJoinedEvent(call.out, avatar.Finish());
  });
  Until("the user, once more", [&] { return hasCome; });

  auto* self = dynamic_cast<VirtualWorld::Avatar2D*>(here()->LocalPlayer());
  // Ends the test here if the local player is of another type; the lines below dereference the
  // pointer.
  ASSERT_TRUE(self);
  const Vector3 start = self->Owner().Position();
  SavePicture("room-hello");
  const Vector2 floor{250, 500};
  Tap(floor);  // away from the keyboard
  Until("no cursor", [] { return !UI::UITextField::IsTextFieldFocused(); });
  double nextTap = 0;
  // The condition does the tapping itself: the first tap comes at once, later ones at least three
  // seconds apart, until the avatar is more than half a unit from where it stood. Taps made before
  // the room reacts are thus simply repeated.
  Until("a few steps", [&] {
    const double now = Clock::Current().Seconds();
    if (now > nextTap) Tap(floor), nextTap = now + 3;  // while the room is still being drawn nobody walks
    return Length(self->Owner().Position() - start) > 0.5f;
  });

  Tap("_emotesButton");
  Tap("_directoryTab");
  TapText("Corner Cafe");
  Until("the other room", [&] { return here() && here()->IsLoaded() && here()->Id() != home; });
  EXPECT_TRUE(WasAsked("LeaveCurrentRoomEvent"));
  const auto isCovered = [](auto& element) { return element.ClassListContains("room-covered"); };
  EXPECT_FALSE(Search(Screen::Root(), isCovered)) << "the emotes have gone, and the buttons are back";
  SavePicture("room-cafe");

  Tap("_feedTab");  // out of sight and back
  Tap("_directoryTab");
  // The room outlives a change of tabs; after signing out, a few lines further down, it has to be
  // gone.
  EXPECT_NE(here(), nullptr);
  Tap("_feedTab");
  OpenSettings();
  SignOut();
  OpenLogin();
  EXPECT_EQ(here(), nullptr);
  LogIn();
  Until("the home again", [&] { return here() && here()->IsLoaded() && here()->Id() == home; });
}

// Cancels a join whose request is held up in the stalled relay. The server sees the request after
// all once the relay runs again, and would keep the user in that room unless a leave event follows
// it.
TEST_F(ClientTest, WhoTurnsBackOnTheWayIsNotThere) {
  StartAtHome();
  const auto here = [] { return VirtualWorld::Room::Current(); };
  auto home = std::make_shared<RoomAddress>(here()->Info()->Address);
  // Empties the server's log, so that the ConnectRoomRequest of the way home isn't taken for the
  // one under test.
  server->TakeReceived();
  relay.Stall(true);
  bool isLoading = false;
  const auto loading = Signal::AddListener<Signals::RoomLoading>([&](auto&) { isLoading = true; });
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = home});
  Until("the way", [&] { return isLoading; });
  for (int i = 0; i < 5; ++i) Frame();  // the servers have been asked
  Tap("_cancelButton");
  relay.Stall(false);
  std::vector<std::string> received;
  Until("the way out", [&] {
    // Taking the log empties it, and the two messages may arrive in different polls, so they are
    // collected across polls.
    std::ranges::move(server->TakeReceived(), std::back_inserter(received));
    // Searching backwards and taking base() gives the position just behind the last
    // ConnectRoomRequest, or begin() if there is none. With {Connect, Leave} it is index 1, and
    // the leave is found from there; with {Leave, Connect} it is the end, and the wait goes on, as
    // a leave before the join proves nothing.
    const auto entered = std::ranges::find(received | std::views::reverse, "ConnectRoomRequest").base();
    return entered != received.begin() && std::find(entered, received.end(), "LeaveCurrentRoomEvent") != received.end();
  });
}

// Quests, posts and links lead there, too.
TEST_F(ClientTest, WhoTapsTwiceComesInOnce) {
  StartAtHome();
  int joins = 0;
  const auto loading = Signal::AddListener<Signals::RoomLoading>([&](auto&) { ++joins; });
  // True from the start of a join until its end. The second tap below is made while this holds,
  // which is the case the test is about.
  const auto isOnTheWay = [] { return IGame::Instance->IsJoiningRoom(); };
  for (std::string name : {"corner-cafe", "full"}) {
    const RouteToRoom tap{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(name))};
    ScheduleCommand(tap);
    Until("the way", isOnTheWay);
    ScheduleCommand(tap);
    if (name == "full") TapText(Strings::cancel);  // and they are home again
    Until("the room", [&] { return !isOnTheWay(); });
    // Half a second more after the arrival, so that a second join which was merely put off would
    // still be counted.
    const double arrival = Clock::Current().Seconds();
    Until("what else happens", [&] { return Clock::Current().Seconds() > arrival + 0.5; });
  }
  // One join for the cafe, one for the full room and one for the way home after its refusal. A
  // second tap that counted would make it more.
  EXPECT_EQ(joins, 3);
}

// Asks for several rooms three frames apart and writes down each load as "to " and each place of
// arrival by its name. In the first round the last wish equals the first, which is already being
// loaded, so one load suffices: "to Corner Cafe. ". In the second the garden is begun and then
// given up for the cafe: "to to Corner Cafe. ".
TEST_F(ClientTest, WhoChangesTheirMindOnTheWayIsWhereTheyWantedToBeLast) {
  StartAtHome();
  const auto isOnTheWay = [] { return IGame::Instance->IsJoiningRoom(); };
  std::string ways;
  const auto loading = Signal::AddListener<Signals::RoomLoading>([&](auto&) { ways += "to "; });
  for (auto& names : {std::vector<std::string>{"corner-cafe", "lemon-garden", "corner-cafe"},
                      {"lemon-garden", "corner-cafe"}}) {
    for (auto& name : names) {
      ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(name))});
      Until("the way", isOnTheWay);
      for (int i = 0; i < 3; ++i) Frame();
    }
    double rest = 0;  // since when nothing has happened
    Until("the last room", [&] {
      // Each poll on the way moves this on, so the half second runs from the end of the last join.
      // A short gap between two joins doesn't count as an arrival.
      if (isOnTheWay()) rest = Clock::Current().Seconds();
      return Clock::Current().Seconds() > rest + 0.5;
    });
    ways += VirtualWorld::Room::Current()->Info()->Address.Name + ". ";
  }
  EXPECT_EQ(ways, "to Corner Cafe. to to Corner Cafe. ");

  // Who was refused may ask again while they go home.
  const auto isRefused = [] { return FindText(Strings::world_join_room_full_title) != nullptr; };
  const RouteToRoom full{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("full"))};
  ScheduleCommand(full);
  Until("a refusal", isRefused);
  // Emptied so that the next "to " can only come from the way home, which the following wait looks
  // for.
  ways = "";
  TapText(Strings::cancel);
  // The old refusal has to be off the screen as well, or the last wait would find that one and
  // pass without a new answer.
  Until("the way home", [&] { return !ways.empty() && !isRefused(); });
  ScheduleCommand(full);
  Until("the same refusal", isRefused);
}

// Asks for the current room by an address made anew from its id, so it has to be recognised by its
// contents and not as the same object. Any unloading within 30 frames would show that the user was
// sent round in a circle.
TEST_F(ClientTest, WhoWantsToGoWhereTheyAreStaysThere) {
  StartAtHome();
  bool hasLeft = false;
  const auto leaving = Signal::AddListener<Signals::RoomUnloading>([&](auto&) { hasLeft = true; });
  const auto here = std::make_shared<RoomAddress>(RoomAddress::OfRoom(VirtualWorld::Room::Current()->Id()));
  ScheduleCommand(RouteToRoom{.Address = here});
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_FALSE(hasLeft);
}

TEST_F(ClientTest, RoomsAreMade) {
  StartAtHome();
  auto here = [] { return VirtualWorld::Room::Current(); };
  const std::string home = here()->Id();
  Tap("_menuButton");
  Tap("_myRoomsCell");
  Tap("_newRoomButton");
  Write("_nameField", "Up the stairs");
  Tap("_saveButton");
  // The old room may still be current and loaded after the button is pressed; the other id tells
  // the new one from it.
  Until("the new room", [&] { return here() && here()->IsLoaded() && here()->Id() != home; });
  EXPECT_EQ(here()->Info()->Name, "Up the stairs");
  Tap("_menuButton");
  Tap("_myRoomsCell");
  Until("it in the list", [] {  // the main screen behind the list names it, too
    const auto name = FindText("Up the stairs");
    return name && name->GetFirstAncestor<UI::UILocationCell>();
  });
}

// Somebody is looked at, the room is boosted and photographed, and left.
TEST_F(ClientTest, RoomsAreAboutPeople) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });

  size_t attempts = 0;  // a speech bubble or somebody else may be before them: then the next
  // One attempt at a long press on somebody, polled by the Until below until it succeeds. It looks
  // for people anew each time, since they walk about, and waits up to 1.5 seconds for the sheet
  // with a wait of its own.
  auto pressSomebody = [&] {
    std::vector<Engine::DisplayPoint> inSight;
    for (auto* player : here()->Players()) {
      // Viewport coordinates run from 0 to 1 with y upwards, the screen's y runs downwards, hence
      // 1 - y. Somebody at (0.5, 0.75) is pressed at (195, 211). The limits below leave out
      // whoever stands near the edges.
      const Vector3 place = here()->Camera()->Now().WorldToViewport(player->VoicePosition() + Vector3(0, 1, 0));
      const bool isInSight = place.x > 0.2f && place.x < 0.8f && place.y > 0.3f && place.y < 0.8f;
      if (isInSight && !player->IsLocal()) inSight.push_back(At({place.x * 390, (1 - place.y) * 844}));
    }
    // Must come before the next line, which would otherwise take a remainder by zero.
    if (inSight.empty()) return false;
    const auto point = inSight[attempts++ % inSight.size()];
    Engine::InputQueue::Current().FingerDown(0, point);
    const double end = Clock::Current().Seconds() + 1.5;
    // The passing of time ends this wait too, so that a press which met nobody lets the next
    // attempt begin instead of failing the test.
    Until("a long press", [&] { return Find("_whisper") || Clock::Current().Seconds() > end; });
    Engine::InputQueue::Current().FingerUp(0, point);
    return Find("_whisper") != nullptr;
  };
  Until("who it is", pressSomebody);
  auto rest = [&] {
    const double risen = Clock::Current().Seconds() + 0.7;
    Until("the sheet at rest", [&] { return Clock::Current().Seconds() > risen; });
  };
  rest();
  SavePicture("room-somebody");
  Tap("_close");

  Tap("_roomInfoButton");
  Until("the others", [&] {  // those without a task, whose sign would stand behind their name
    return std::ranges::any_of(here()->Players(), [](auto* player) { return !player->IsLocal() && FindText(player->User()->Name); });
  });
  Tap("_spectatorSection");
  Until("who watches", [] { return FindText("Lost Umbrella") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("only the room's sheet", [] { return !Find<UI::UIPopup>(); });
  Tap("_roomBoost");
  TapText(Strings::room_boost_action.Format(1));
  Until("the boost", [&] { return !here()->Boosts().empty(); });
  SavePicture("room-info");
  Tap("_leaveButton");
  TapText(Strings::cancel);
  Until("no question", [] { return !Find<UI::UIGenericMenu>(); });
  Tap(Vector2(20, 200));  // beside the sheet

  Tap("_cameraButton");
  for (int i = 0; i < 60 && !Find("_saveButton"); ++i) Frame(true);  // it takes what is drawn
  struct FullGallery final : Engine::MediaStorePlugin {
    // The co_return makes this a coroutine, so the error reaches whoever awaits the task rather
    // than being thrown out of the call itself.
    Task<> SaveMediaToGallery(std::string, std::string) override { co_return throw Engine::PluginError(-4, "It is full"); }
  };
  // The usual plugin is kept here and put back after the failed attempt, because the second tap on
  // the same button has to succeed.
  auto usual = std::exchange(Engine::Plugins::Current().mediaStore, std::make_unique<FullGallery>());
  Tap("_saveButton");
  Until("why not", [] { return FindText(Strings::media_save_error.Format("It is full")) != nullptr; });
  TapText(Strings::ok);
  Engine::Plugins::Current().mediaStore = std::move(usual);
  Tap("_saveButton");
  Until("the photo", [] { return FindText(Strings::photo_saved_to_gallery) != nullptr; });

  Tap("_closeButton");

  // Empty until the callback has run, which keeps "no answer yet" apart from "not bought".
  std::optional<bool> wasBought;  // what a world offers
  UI::UIWorldProduct::Open({"harbour", "lamp-oil"}, [&](bool bought) { wasBought = bought; });
  Until("the product", [] { return FindText("Lamp oil") != nullptr; });
  Until("the button, when nobody presses it by mistake any more", [] { return Find("_buyProduct")->EnabledInHierarchy(); });
  SavePicture("room-product");
  Tap("_buyProduct");
  Until("the purchase", [&] { return wasBought.has_value(); });
  EXPECT_TRUE(*wasBought);

  Tap("_roomInfoButton");
  rest();
  Tap("_leaveButton");
  TapText(Strings::yes);
  Until("the way into a room", [&] { return !here() && Find("_jumpInButton"); });
}

// While an event lasts, some can be pranked and others ask for things.
TEST_F(ClientTest, EventsPutSignsOverPeople) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->Players().size() > 3; });
  Until("a quest that is done", [] { return Find("_unreadIndicator") != nullptr; });

  auto lamp = std::make_shared<CollectibleDescriptor>();
  lamp->Id = "lamp";
  lamp->ThumbnailUrl = "addressables://Gold";
  // One lamp in the backpack against an order of two: the sign starts at "1/2".
  const auto lamps = std::make_shared<CollectibleItem>(lamp, ItemStack{.Count = 1});
  BackpackManager::Instance()->UpdateEventData({.Collectibles = {lamps}});
  const auto order = std::make_shared<Events::DonateOrder>();
  order->CollectibleId = "lamp";
  order->Amount = 2;
  order->Level = 7;
  std::string pranked;
  for (auto* player : here()->Players()) {
    auto* avatar = dynamic_cast<VirtualWorld::Avatar2D*>(player);
    // The local player gets no sign, nor does anybody who isn't an Avatar2D.
    if (!avatar || avatar->IsLocal()) continue;
    // The length of the name divides the people into two groups without the test knowing who is
    // there: three letters get an order, four a prank. Both kinds have to occur, as the waits
    // below look for each of them.
    if (avatar->Name().size() % 2) {
      UI::UIDonateIndicator::Show(*avatar, order, Events::DonateTrack::A);
    } else {
      UI::UIBubbleIndicator::ShowPrank(*avatar, "addressables://Bubbles");
      // Ends up as the last one with a prank sign; the prank further down is aimed at that person.
      pranked = avatar->User()->Id;
    }
  }
  Until("what they ask for", [] { return FindText("1/2") != nullptr; });
  // The backpack was given this same shared item, so raising its count changes what is owned from
  // 1 to 2. The signal then lets the signs know, and "2/2" follows.
  lamps->AddAmount(1);
  Signal::Dispatch(Signals::BackpackUpdated{});
  Until("enough", [] { return FindText("2/2") != nullptr; });
  const double glowing = Clock::Current().Seconds() + 0.7;
  Until("the glow", [&] { return Clock::Current().Seconds() > glowing; });
  SavePicture("room-event");
  for (Vector2Int size : {Vector2Int{844, 390}, Vector2Int{390, 844}}) {
    window->Resize(size);
    Until("the same signs over them", [] {
      const auto sign = FindText("2/2");
      const auto* place = sign ? sign->GetFirstAncestor<UI::UIWorldElement>() : nullptr;
      // The text alone isn't enough after a resize: a sign whose origin lies at (0, 0) has not
      // been put over anybody yet.
      return place && place->LocalToWorld(Vector2()) != Vector2();
    });
  }

  int shown = 0;
  // The callback tells that the prank was played. The count must be exactly 1 here, so the
  // donations are not sent until this wait is over.
  Signal::Dispatch(Events::PrankOccurring{pranked, [&] { ++shown; }});
  Until("the prank", [&] { return shown == 1; });
  Signal::Dispatch(Events::DonateOccurring{Events::DonateTrack::B, [&] { ++shown; }});
  Signal::Dispatch(Events::DonateOccurring{Events::DonateTrack::A, [&] { ++shown; }});
  // The signs were put up for track A. Either of the two callbacks raises the count to 2 and ends
  // this wait.
  Until("the donation", [&] { return shown > 1; });

  auto tell = [&](bool isOn) {
    server->Push([&](Loopback::Call& call) {
      // Strings and the wallet come first, because no other table or string may be begun while the
      // EventBuilder is open.
      const auto id = call.Text("fair"), picture = call.Text("addressables://Bubbles");
      const auto wallet = fbs::events::CreateEventWallet(call.out, 0, fbs::events::CreateEnergy(call.out));
      fbs::events::EventBuilder event(call.out);
      event.add_event_id(id);
      event.add_hud_image_url(picture);
      event.add_ends_in(5 * 3600);
      event.add_event_wallet(wallet);
      const auto fair = event.Finish();
      // An offset of 0 leaves the field out of the message, which is how the same lambda ends the
      // event. The wait below then expects no active event, and with true it expects one.
      return fbs::networking::socket::events::CreateEventUpdatedEvent(call.out, isOn ? fair : 0);
    });
    Until("the fair", [&] { return Module::Get<Events::IEventManager>().ActiveEventData().has_value() == isOn; });
  };
  tell(true);
  server->Push([](Loopback::Call& call) {
    const auto event = fbs::home::CreateEventWidget(call.out, call.Text("event"));
    const auto widget = fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::EventWidget, event.Union());
    const auto widgets = fbs::networking::socket::user::CreateWidgetsConfiguration(
        call.out, call.out.CreateVector(&widget, 1));
    return fbs::networking::socket::user::CreateVWWidgetsUpdatedEvent(call.out, widgets);
  });
  // The wallet above was built with an energy that has no values given, and the head shows that as
  // "0/0".
  Until("the energy for it", [] { return FindText("0/0") != nullptr; });
  SavePicture("room-event-head");
  tell(false);

  // A popup that refuses to be dismissed until the test changes its mind, so that the same tap can
  // be tried both ways.
  struct EventView : UI::UIView, UI::IEventPopup {
    bool CanDismiss() const override { return canDismiss; }
    bool canDismiss = false;
  };
  const auto first = Engine::Make<EventView>(), second = Engine::Make<EventView>();
  IGame::Instance->OpenEventPopup(first);
  IGame::Instance->OpenEventPopup(second);
  // Opening a second event popup disposes of the first, although that one says it can't be
  // dismissed: the refusal holds for taps beside it, not for a successor.
  EXPECT_TRUE(first->IsDisposed());
  Frame();  // until then the tap would be for the room
  Tap({195, 100});
  EXPECT_FALSE(second->IsDisposed()) << "it has to stay";
  second->canDismiss = true;
  Tap({195, 100});
  EXPECT_TRUE(second->IsDisposed());
}

// A piece is moved, another one comes out of the inventory, and the room is like that from then on.
TEST_F(ClientTest, RoomsAreFurnished) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return VirtualWorld::Room::Current(); };
  Until("the home", [&] { return here() && here()->IsLoaded() && Find("_editRoomButton"); });
  for (int i = 0; i < 30; ++i) Frame();  // the room fills the screen
  Ref<UI::UIView> designer;
  // The coroutine writes to a local variable by reference, so the test has to wait for its end
  // before it goes on.
  Async::Run([&]() -> Task<> {
    designer = co_await Module::Get<IRoomDesignerManager>().InstantiateAsync(dynamic_cast<VirtualWorld::Room2D&>(*here()));
    AddToScreen(designer);
  });
  Until("the designer", [&] { return designer != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  Tap({175, 290});
  Until("the buttons of the desk", [] { return Find("_furnitureToolbar") != nullptr; });
  SavePicture("designer-selected");
  auto isEnabled = [](std::string_view name) { return Find(name) && Find(name)->EnabledInHierarchy(); };
  Drag({215, 275}, {50, 40});  // there an empty corner of the lamp's picture lies over it
  Until("a change", [&] { return isEnabled("_saveButton"); });
  SavePicture("designer-moved");
  Tap("_undoButton");
  Until("no change", [&] { return !isEnabled("_saveButton"); });
  Tap({175, 290});
  for (int i = 0; i < 30; ++i) Frame();
  auto& input = Engine::InputQueue::Current();  // so quickly that one frame has all of the way
  input.FingerDown(0, At({175, 290}));
  Frame();
  // From (175, 290) to (225, 330) is the same (50, 40) as in the drag above, this time in a single
  // step.
  input.FingerMove(0, At({225, 330}));
  Frame();
  input.FingerUp(0, At({225, 330}));
  Until("the same change", [&] { return isEnabled("_saveButton"); });
  Tap("_undoButton");
  Until("no change", [&] { return !isEnabled("_saveButton"); });

  auto& room = dynamic_cast<VirtualWorld::Room2D&>(*here());
  // Counts in the real room, not in the designer. It therefore doesn't change before the design
  // has been saved.
  const auto count = [&] { return room.Entities().OfType<VirtualWorld::Furniture>().size(); };
  const auto before = count();
  const auto owned = [] {
    int sum = 0;
    // Adds up the stacks, since a piece that is used may lower a count without removing an item
    // from the list.
    for (auto& item : *Module::Get<IInventoryManager>().Items()) sum += item->Count();
    return sum;
  };
  const int had = owned();
  for (int i = 0; i < 60; ++i) Frame();  // the picker comes back
  input.FingerDown(0, At({150, 790}));   // out of it, nearly all of the way within one slow frame
  Frame();
  input.FingerMove(0, At({150, 780}));
  Frame();
  input.FingerMove(0, At({210, 380}));
  input.FingerUp(0, At({210, 380}));
  Until("the quick piece in the room", [&] { return isEnabled("_saveButton"); });
  Tap("_undoButton");
  Until("no change", [&] { return !isEnabled("_saveButton"); });
  for (int i = 0; i < 60; ++i) Frame();
  // Ends at (210, 380), where the quick piece was dropped before it was undone.
  Drag({150, 790}, {60, -410});
  Until("the piece in the room", [&] { return isEnabled("_saveButton"); });
  for (int i = 0; i < 30; ++i) Frame();
  SavePicture("designer-new");
  Tap({150, 790});  // who doesn't pull gets one, too
  // One piece was dragged out and one tapped. The quick one doesn't count, as undoing it has given
  // it back.
  Until("another one", [&] { return owned() == had - 2; });
  SavePicture("designer-tapped");
  bool isLoaded = false;
  // Updates of other kinds may follow the initial one; |= keeps them from resetting the flag.
  const auto loading = Signal::AddListener<Signals::InventoryUpdated>([&](auto& update) { isLoaded |= update.Initial; });
  ReloadInventory();
  Until("what the servers know", [&] { return isLoaded; });
  EXPECT_EQ(owned(), had - 2) << "they have not heard of these yet";
  Tap("_saveButton");
  Frame();
  designer->Dispose();  // whoever leaves at once has saved it all the same
  // The pieces appear here after the designer is gone, so saving must not depend on its being
  // open.
  Until("them in the real room", [&] { return count() == before + 2; });
  for (int i = 0; i < 10; ++i) Frame();
  // Before the save the two were taken off the servers' count by the client; now the servers have
  // used them up. A total of had - 4 would mean they were subtracted twice.
  EXPECT_EQ(owned(), had - 2);
}

// Two fingers go apart around the desk, from 40 to 120 points, so their middle stays at x = 175.
// If the view grows around that middle, a tap on the same point still meets the desk. The second
// half does the like with the wheel.
TEST_F(ClientTest, WhatLiesBetweenTwoFingersStaysThereWhileOneFurnishes) {
  StartAtHome();
  IGame::Instance->EnterEditor();
  Until("the designer", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  auto& input = Engine::InputQueue::Current();
  const Vector2 desk{175, 290};
  for (int way = 20; way <= 60; ++way) {
    for (int finger : {0, 1}) {
      const auto point = At(desk + Vector2{float(finger == 0 ? -way : way), 0});
      // The first step puts both fingers down at x = 155 and 195, the last lifts them at 115 and
      // 235, and those between move them by one point each per frame.
      if (way == 20) input.FingerDown(finger, point);
      else if (way < 60) input.FingerMove(finger, point);
      else input.FingerUp(finger, point);
    }
    Frame();
  }
  SavePicture("designer-near");
  Tap(desk);
  Until("its buttons", [] { return Find("_furnitureToolbar") != nullptr; });

  // The wheel brings what is in the middle, above the furniture, nearer.
  IGame::Instance->ExitEditor();
  Until("the room", [] { return !Find<UI::UIRoomDesigner>(); });
  IGame::Instance->EnterEditor();
  Until("the designer again", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  Drag({30, 480}, {160, 0});
  // One notch of the wheel per frame at one and the same point, 30 in all.
  for (int i = 0; i < 30; ++i) {
    input.Push(Engine::WheelInput{At({195, 300}), {0, 1}});
    Frame();
  }
  SavePicture("designer-wheel");
  Tap({150, 450});
  Until("what is there", [] { return Find("_furnitureToolbar") != nullptr; });
}

TEST_F(ClientTest, WhatOneFingerCarriesIsNotLostByATapWithAnother) {
  StartAtHome();
  for (int i = 0; i < 60; ++i) Frame();  // the room comes closer
  IGame::Instance->EnterEditor();
  Until("the designer", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  auto& input = Engine::InputQueue::Current();
  input.FingerDown(0, At({150, 790}));
  // The finger first goes up by ten points and then, a frame later, to (210, 380) in the room. It
  // stays down after that.
  for (float y : {780.0f, 380.0f}) {
    Frame();
    input.FingerMove(0, At({y > 400 ? 150.0f : 210.0f, y}));
  }
  for (int i = 0; i < 30; ++i) Frame();
  input.FingerDown(1, At({175, 290}));  // on the desk
  // Down and up within one frame: a complete tap on another piece while finger 0 still carries its
  // own.
  input.FingerUp(1, At({175, 290}));
  for (int i = 0; i < 3; ++i) Frame();
  input.FingerUp(0, At({210, 380}));
  // A change that can be saved shows that the piece was put down where finger 0 let go, and wasn't
  // dropped by the tap on the desk.
  Until("the piece in the room", [] { return Find("_saveButton") && Find("_saveButton")->EnabledInHierarchy(); });
}

TEST_F(ClientTest, WhoeverFurnishesIsAskedBeforeTheyGoElsewhere) {
  StartAtHome();
  const auto home = VirtualWorld::Room::Current()->Id();
  IGame::Instance->EnterEditor();
  Until("the designer", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();
  Tap({150, 790});  // something out of the list
  // Also tells that the designer is still there with its change unsaved, which is why it is waited
  // for again after each refused departure.
  const auto isChanged = [] { return Find("_saveButton") && Find("_saveButton")->EnabledInHierarchy(); };
  Until("a change", isChanged);

  UI::UIErrorPopup::OpenLongConnection();  // over all else
  window->Close();
  // Closing the window with unsaved changes raises a question. It has to be within reach although
  // the error popup was opened before it, and cancelling must take back the closing as well, which
  // is checked below.
  TapText(Strings::cancel);
  UI::UIErrorPopup::Close();
  Until("the designer again", isChanged);
  EXPECT_FALSE(window->Now().closing);
  const auto address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("vinyl-evening"));
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = address});
  TapText(Strings::cancel);
  Until("the change", isChanged);
  EXPECT_EQ(VirtualWorld::Room::Current()->Id(), home);
  // The same room again: suppressing the question about inviting must not suppress the one about
  // unsaved work.
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = address, .SuppressInviting = true});  // by those who call them
  TapText(Strings::leave_without_saving);
  Until("the other room", [&] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->Id() != home; });
  // The new room may be current before the screen has followed, so the designer's end and the chat
  // field are waited for separately.
  Until("all of it", [] { return !Find<UI::UIRoomDesigner>() && Find("_chatInput"); });
}

TEST_F(ClientTest, UndoingBringsBackWhatBelongsToARoomButNotWhatOthersGotBack) {
  StartAtHome();  // which is Mila's: ada and ben may furnish it
  auto& room = dynamic_cast<VirtualWorld::Room2D&>(*VirtualWorld::Room::Current());
  const auto find = [&](ObjectId id) { return room.Entities().TryGet<VirtualWorld::Furniture>(id); };
  // The id is chosen here, so that the lamp can be recognised in the room once the server has told
  // of it.
  const auto lamp = ObjectId::GenerateNewId();
  server->Exclusively([&] {
    // Sent in ben's name, which makes the lamp his and not that of ada, who furnishes below.
    server->Do(*server->FindAccount(&Loopback::Account::username, "ben"), [&](Loopback::Call& call) {
      auto& out = call.out;
      const auto here = call.Text(room.Id()), piece = call.Text(lamp.ToString()), item = call.Text("lamp");
      const auto place = fbs::geometry::CreateVec3(out, 2, 0, 4);
      const auto state = fbs::entity::CreateRenderState(out, call.Text("default"));
      const auto entity = fbs::furniture::CreateFurnitureEntity(out, piece, item, 0, place, state, 0, 0, true);
      return fbs::networking::socket::room::iso::CreateDeployRoomStructuresRequest(out, here, out.CreateVector(std::vector{entity}));
    });
  });
  Until("his lamp", [&] { return find(lamp) != nullptr; });
  ObjectId table;
  for (auto* piece : room.Entities().OfType<VirtualWorld::Furniture>()) {
    if (piece->Descriptor().Id == "coffee-table") table = piece->Id();
  }
  const auto has = [&] {  // tables that ada could put up
    const Loopback::Goods tables(Loopback::Goods::Type::Furniture, 1, "coffee-table");
    // Looks at the server's account and not at the client's inventory, as the question is who got
    // the table back.
    return Loopback::CountFree(*server->FindAccount(&Loopback::Account::username, "ada"), tables);
  };
  const auto had = has();

  std::unique_ptr<VirtualWorld::RoomDesign> design;
  std::string found;
  Async::Run([&]() -> Task<> {
    design = co_await VirtualWorld::RoomDesign::OpenAsync(&room);
    // Each piece is removed and saved, awaited as gone from the real room, and then undone and
    // saved again. The table comes back; the lamp went back to ben with its removal, so undoing
    // must not put it up once more.
    for (auto id : {table, lamp}) {
      design->Remove(*design->Room().Entities().TryGet<VirtualWorld::Furniture>(id));
      co_await design->SaveAsync();
      while (find(id)) co_await Async::Yield();
      design->Undo();
      co_await design->SaveAsync();
      // A fixed number of turns, because the lamp is expected to stay away and there is no event
      // to wait for.
      for (int i = 0; i < 30; ++i) co_await Async::Yield();
      // Looks in the real room; what the design itself shows after the undo isn't the question.
      found += find(id) ? "there " : "gone ";
    }
  });
  // The first pass should add "there " and the second "gone ", so this ending means that both are
  // done.
  Until("all of it", [&] { return found.ends_with("gone "); });
  EXPECT_EQ(found, "there gone ");
  EXPECT_EQ(has(), had) << "the table is Mila's";
}

TEST_F(ClientTest, NothingOfAPageStaysOverTheDesignerIfTheWindowTurned) {
  StartAtHome();
  IGame::Instance->EnterEditor();
  Until("the designer", [] { return Find<UI::UIRoomDesigner>() != nullptr; });
  const auto designer = Find<UI::UIRoomDesigner>();
  // Searches within the designer, as the page is opened with it as its parent. A page left behind
  // by the other layout would be found here, too.
  const auto page = [&] { return designer->Q<UI::UIPopup>(); };
  ScheduleCommand(OpenFullscreen{.View = UI::UISetTeleportDestinationRoom::Instantiate(nullptr), .ParentView = designer});
  Until("where to", [&] { return page() != nullptr; });
  window->Resize({844, 390});
  Until("the other layout", [] { return Screen::IsLandscape(); });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the designer alone", [&] { return !page(); });
}

TEST_F(ClientTest, ARoomGoesAlongWithAFingerThatIsGoneWithinOneSlowFrame) {
  StartAtHome();
  for (int i = 0; i < 60; ++i) Frame();
  auto& room = *VirtualWorld::Room::Current();
  // The room's centre on the screen in points, counted from the bottom: the larger, the higher.
  const auto height = [&] { return room.Camera()->Now().WorldToViewport(room.WorldBounds.center).y * 844; };
  const float before = height();
  auto& input = Engine::InputQueue::Current();
  // No frame is run between these three, so the whole gesture falls into the next one, and there
  // is no frame in which the finger is seen resting.
  input.FingerDown(0, At({195, 600}));
  input.FingerMove(0, At({195, 540}));
  input.FingerUp(0, At({195, 540}));
  for (int i = 0; i < 60; ++i) Frame();
  // The finger went up by 60 points; 54 is nine tenths of that. A room that missed the movement
  // would stay near its old height.
  EXPECT_GT(height(), before + 54);  // and on, the way it was thrown
}

// Whoever is not let in learns the reason, and is at home when all questions are closed.
TEST_F(ClientTest, ClosedRoomsSayWhy) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  // During a join the old room may still be current, so both conditions are needed.
  auto isAtHome = [] { return VirtualWorld::Room::Current() && !IGame::Instance->IsJoiningRoom(); };
  Until("the home", isAtHome);
  const std::string home = VirtualWorld::Room::Current()->Id();
  // Code names of rooms the server refuses, each with the text that has to come up for it.
  const std::pair<const char*, std::string> rooms[] = {{"full", Strings::world_join_room_full_title},
                                                       {"private", Strings::this_is_private_room},
                                                       {"unavailable", Strings::world_join_room_unavailable_title},
                                                       {"outdated", Strings::world_join_world_outdated_title},
                                                       {"ahead", Strings::error_update_required_title},
                                                       {"gone", Strings::world_join_world_unavailable_title},
                                                       {"rich", "The room has moved"}};
  for (auto& [name, reason] : rooms) {
    const auto address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(name));
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = address});
    Until(reason, [&] { return FindText(reason) != nullptr; });
    Tap("the way back", [] {  // the last button
      return Search(Find<UI::UIPopup>(), [](auto& element) { return dynamic_cast<UI::UIButton*>(&element) != nullptr; });
    });
    // Waits for the reason to leave the screen too, so that the next round can't take it for its
    // own.
    Until("the home again", [&] { return isAtHome() && !FindText(reason); });
    EXPECT_EQ(VirtualWorld::Room::Current()->Id(), home) << name;
  }

  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("password"))});
  for (auto password : {"lamp", "password"}) {
    Tap("a field", [] { return Find<UI::UITextField>(); });
    // The message must be absent on the first try and present on the second: the wrong "lamp" is
    // answered by asking again with the reason, and then "password" is tried.
    EXPECT_EQ(FindText(Strings::incorrect_password_message) != nullptr, password == std::string_view("password"));
    Engine::InputQueue::Current().Push(Engine::TextInput{password});
    TapText(Strings::submit);
    // Either outcome ends the wait. After the wrong password it is the message, after the right
    // one the room.
    Until("an answer", [&] { return isAtHome() || FindText(Strings::incorrect_password_message); });
  }
  Until("a room", isAtHome);
}

namespace {

// The least a room can be, with nobody in it and nothing to load. It counts its living instances,
// which shows at the end of the last test whether old rooms were destroyed.
struct EmptyRoom final : VirtualWorld::Room {
  static inline int alive = 0;
  EmptyRoom() { ++alive; }
  ~EmptyRoom() override { --alive; }
  VirtualWorld::IPlayer* LocalPlayer() const override { return nullptr; }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return {}; }
  void BuildNavigation() override {}
  void UpdateWorldBounds() override {}
  // Asked before SetInfo there is no info yet, hence the check.
  bool Is3D() const override { return _info && _info->Address.IsWorld(); }
  void SetInfo(const RoomAddress& address) { _info = std::make_shared<RoomInfo>("Room", address, ""); }
};

// Lets people in sooner, later or never, and finds a reason for some of them.
struct MoodyFactory final : IRoomFactory {
  // The body of a destructor runs before the members are destroyed, so the scene still exists
  // while the room in it is unloaded.
  ~MoodyFactory() override { RoomManager::Instance()->UnloadRoom(false); }  // which stands in its scene
  Task<Engine::Handle<VirtualWorld::Room>> InstantiateRoom(RoomEntry entry) override {
    // Takes 0 to 3 turns even when kind, so that a cancel or another join can come in between.
    for (unsigned frames = chance() % 4; frames > 0; --frames) co_await Async::Yield();
    if (!isKind) {
      // Five outcomes in eight go wrong: four errors of different kinds, each leaving by its throw
      // and so needing no break, and a wait far longer than the test. The values 5 to 7 go on to
      // the room.
      switch (chance() % 8) {
        case 0: throw ServerErrorException("ConnectRoomRequest", "ERR_SERVER_FULL");
        case 1: throw RequiresPasswordException("password");
        case 2: throw RequiresAdminOverrideException("private");
        case 3: throw Error("something else");
        case 4: co_await Async::Delay(1'000'000);
      }
    }
    auto& room = scene.AddNode("room").Add<EmptyRoom>();
    room.SetInfo(entry.Address);
    co_return &room;
  }
  // A fixed seed, and the test draws from the same generator. One more or one fewer draw anywhere
  // shifts all that follow.
  std::mt19937 chance{24};
  // Turns off the errors and the endless wait, but not the short delays.
  bool isKind = false;
  Engine::Scene scene{"Rooms"};
};

}  // namespace

// Both go wrong at once when the servers do.
TEST_F(ClientTest, NobodyAsksAboutARoomOnceTheSessionHasEnded) {
  StartAtHome();
  server->Exclusively([&] {
    using namespace fbs::networking::socket::room;
    server->Answer([](Loopback::Call&, const ConnectRoomRequest&) -> flatbuffers::Offset<iso::ConnectRoomResponse> {
      throw Loopback::Refusal{"The floor is wet"};
    });
  });
  const auto address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("vinyl-evening"));
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = address, .SuppressInviting = true});
  Until("the refusal", [] { return Find<UI::UIErrorPopup>() != nullptr; });
  // Ends the session while the question about the refusal is open. Nobody taps it away, so it has
  // to close by itself once the client has signed in anew.
  server->ForgetSessions();
  relay.HangUp();
  Until("the next session", [&] { return WasAsked("LoginRequest"); });
  Until("an end of the question", [] { return !Find<UI::UIErrorPopup>(); });
}

// Whatever happens on the way into a room, and whatever the user does meanwhile: it ends where one can go on, and leaves
// nothing behind.
TEST_F(ClientTest, NobodyIsLostBetweenRooms) {
  Start();
  LogIn();
  // The game doesn't exist between two accounts, so the pointer is checked first.
  auto isOnTheWay = [] { return IGame::Instance && IGame::Instance->IsJoiningRoom(); };
  Until("the home", [&] { return VirtualWorld::Room::Current() && !isOnTheWay(); });
  MoodyFactory factory;
  // Both types of rooms get the same factory, so flat rooms and worlds share its moods and its
  // scene.
  RoomManager::Instance()->RegisterFactory(fbs::room::RoomType::Iso, factory);
  RoomManager::Instance()->RegisterFactory(fbs::room::RoomType::ThreeD, factory);
  auto& chance = factory.chance;

  auto join = [&](fbs::room::RoomType type = fbs::room::RoomType::Iso) {
    // Five ids in all, so that wishes for the current room or for the one already on the way also
    // occur.
    auto address = std::make_shared<RoomAddress>(RoomAddress::OfRoom(fmt::to_string(chance() % 5)));
    address->RoomType = type;
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = address});
  };
  auto changeAccount = [](const std::string& name) {
    auto next = std::make_shared<LoginCredentials>();
    next->LoginType = LoginCredentials::AnyLoginType::LoginPassword;
    next->Username = next->Password = name;
    Signal::Dispatch(Signals::SwitchAccount{next});
  };
  auto press = [&](auto&& isMeant) {
    const auto button = Search(Screen::Root(), isMeant);
    // Chance may want a button that isn't there or is disabled. That is no failure, so this
    // neither waits nor complains, unlike Tap.
    if (!button || !button->EnabledInHierarchy()) return;
    const auto point = At(button->WorldBound().Center());
    Engine::InputQueue::Current().FingerDown(0, point);
    host->RunFrame(*application);
    Engine::InputQueue::Current().FingerUp(0, point);
    host->RunFrame(*application);
  };
  auto rest = [&] {  // the first user in a room again, by the usual way
    factory.isKind = true;
    // Back to the usual size, since another layout may have another number of elements and the
    // counts would not be comparable.
    window->Resize({390, 844});
    auto untilNothingIsAsked = [&] {
      // Each poll answers whatever stands in the way, as one closed question may uncover another
      // or a join may still be running. It ends when there is a user and a game, no join and no
      // popup.
      Until("an end", [&] {
        if (isOnTheWay()) press([](auto& element) { return element.Name() == "_cancelButton"; });
        press([](auto& element) {
          return element.Name() == "_okayButton" ||
                 (dynamic_cast<UI::UIButton*>(&element) && element.template GetFirstAncestor<UI::UIGenericMenu>());
        });
        if (Find<UI::UIHamburgerMenu>()) Engine::InputQueue::Current().Press(Engine::Key::Escape);  // met by chance
        return IGame::Instance && User::Local() && !isOnTheWay() && !Find<UI::UIPopup>();
      });
    };
    untilNothingIsAsked();
    // Chance may have switched to ben, whose screens need not have as many elements as ada's.
    if (User::Local()->Name != "ada") {
      changeAccount("ada");
      Until("the first user", [&] { return User::Local() && User::Local()->Name == "ada" && IGame::Instance; });
      untilNothingIsAsked();
    }
    UntilPosts();  // they stay from then on
    join();
    Until("a room", [&] { return !isOnTheWay() && VirtualWorld::Room::Current(); });
    for (int i = 0; i < 30; ++i) Frame(i == 29);
    factory.isKind = false;
    // The number of elements at rest is the measure for what was left behind: it is taken once
    // before the random joins and again afterwards.
    return CountElements(*Screen::Root());
  };
  auto megabytes = [] {  // that are in use, where that is counted
    // The shift by 20 divides by 1,048,576, so 52,428,800 bytes become 50. Without the counter
    // both readings are 0 and the last check passes.
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() >> 20 : 0;
  };
  const int before = rest();
  const size_t memory = megabytes();
  factory.isKind = true;
  join(fbs::room::RoomType::ThreeD);
  Until("a world", [&] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->Is3D(); });
  for (int i = 0; i < 5; ++i) Frame();
  // A world is current as soon as its room exists, but counts as on the way until WorldLoaded
  // arrives; a flat room needs no such signal here.
  EXPECT_TRUE(isOnTheWay()) << "it is seen when it is loaded";
  Signal::Dispatch(Signals::WorldLoaded());
  Until("its sight", [&] { return !isOnTheWay(); });
  factory.isKind = false;

  const char* wanted = std::getenv("JOINS");  // a thousand take some minutes
  // Counts joins, not turns: while a join runs or the connection is away, the loop goes on with
  // its other moves without using up any.
  for (int joins = 0; joins < (wanted ? std::atoi(wanted) : 60);) {
    if (IGame::Instance && Session::Instance()->IsConnected() && !isOnTheWay()) {
      join(chance() % 4 ? fbs::room::RoomType::Iso : fbs::room::RoomType::ThreeD);
      ++joins;
    }
    // Between 0 and 3 frames, so that several of the moves below may also fall into the same
    // frame.
    for (unsigned frames = chance() % 4; frames > 0; --frames) host->RunFrame(*application);
    // One of twelve moves per turn. The values 8 to 11 go to the default, so a third of the turns
    // press a button in a popup, which keeps questions from piling up unanswered.
    switch (chance() % 12) {
      case 0: press([](auto& element) { return element.Name() == "_cancelButton"; }); break;
      case 1: press([](auto& element) { return element.Name() == "_feedTab"; }); break;
      case 2: RoomManager::Instance()->UnloadRoom(false); break;
      // One case in twelve and then one draw in twenty: about once in 240 turns, as is the change
      // of account below.
      case 3: if (chance() % 20 == 0) relay.HangUp(); break;
      case 4: window->Resize({int(300 + chance() % 900), int(300 + chance() % 600)}); break;
      case 5: if (chance() % 20 == 0) changeAccount(chance() % 2 ? "ada" : "ben"); break;
      // This signal and the next come at any moment, also for flat rooms or with no join at all,
      // and must not leave the user stuck.
      case 6: Signal::Dispatch(Signals::WorldLoading()); break;
      case 7: Signal::Dispatch(Signals::WorldLoaded()); break;
      default: press([](auto& element) {
        return dynamic_cast<UI::UIButton*>(&element) && element.template GetFirstAncestor<UI::UIPopup>();
      });
    }
  }
  // Elements that are still on their way out may disturb the first count, so each wrong count
  // waits for the number to change and is then compared again. If it stays wrong, the wait's text
  // names both numbers.
  for (int now = rest(); now != before; now = CountElements(*Screen::Root())) {
    Until(fmt::format("{} elements instead of {}", before, now),
          [&] { return CountElements(*Screen::Root()) != now; });
  }
  // The one left is the room that rest() has just joined; all those before it have to be
  // destroyed.
  EXPECT_EQ(EmptyRoom::alive, 1);
  // Both accounts, pictures that may be needed again, and the last 64 scenes with all that is in them, which the
  // software renderer keeps: up to 260 after a thousand joins, of which 20 are the program's own.
  EXPECT_LT(megabytes(), memory + 400);
}

}  // namespace Vaziza
