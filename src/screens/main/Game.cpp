/*
 * Runs what both layouts of the main screen share: opening and replacing it, following the signals
 * of rooms and sessions, and deciding when the room is drawn. Open picks the layout and Bind
 * connects the listeners, which last until OnDispose. A join goes through _joining, with
 * ShowVirtualWorldLoading and HideVirtualWorldLoading around the wait. Popups, the editor and the
 * interface over the room all depend on _showingVirtualWorld and _roomDesigner, so the order in
 * which these change matters.
 */
#include "screens/main/Game.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "commands/Main.h"
#include "commands/Places.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "device/audio/AVManager.h"
#include "device/audio/Sounds.h"
#include "engine/ui/Panel.h"
#include "events/EventSignals.h"
#include "events/season/SeasonPassManager.h"
#include "l10n/strings/screens/main.h"
#include "net/Session.h"
#include "notify/PushNotificationManager.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/RoomManager.h"
#include "screens/main/GameLandscape.h"
#include "screens/main/GamePortrait.h"
#include "screens/main/LinkNames.h"
#include "screens/main/UIHamburgerMenu.h"
#include "screens/main/UILoading.h"
#include "screens/main/UIRoomLoading.h"
#include "screens/room/Settings.h"
#include "screens/room/UIRoomContainer.h"
#include "screens/season/UISeasonHudContainer.h"
#include "screens/season/UISeasonPhoneContainer.h"
#include "shop/IShopManager.h"
#include "social/INewUserJourneyManager.h"
#include "social/UnseenIndicators.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/pages/UIPageView.h"
#include "ui/popups/TapBeside.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIPopup.h"
#include "world2d/Room2D.h"

namespace Vaziza::UI {

ABSTRACT_ELEMENT_CLASS(Game, UIView)

Game::Game() = default;
Game::~Game() = default;

Ref<Game> Game::Open(const Ref<Game>& before) {
  const auto panel = Screen::Panel();
  // Read while the screen before is still untouched.
  const auto focused = before && panel ? panel->Focus().FocusedElement() : nullptr;
  if (before) before->LetGo();
  Ref<Game> game;
  if (Screen::IsLandscape()) game = Instantiate<GameLandscape>();
  else game = Instantiate<GamePortrait>();
  AddToScreen(game);
  // Only a fresh screen makes a season HUD and chooses its first tab; otherwise both would compete
  // with what is taken over.
  if (before) {
    game->TakeOver(*before);
  } else {
    game->ShowSeasonHud(Instantiate<UISeasonHudContainer>());
    game->SelectTab(Settings::HomeSpawn.Get() ? Tab::Room : Tab::Inbox);
  }
  // Without a panel the element didn't make it into the new layout. It is checked again a frame
  // later, since it may be gone by then.
  if (focused && focused->GetPanel()) {
    Async::RunNextFrameOnMainThread([focused] {  // once it has a place
      if (focused->GetPanel()) focused->Focus();
    });
  }
  // Last, so that commands meet a screen that has its tab or has finished taking over.
  if (auto* scheduler = AppCommandScheduler::Instance()) scheduler->Start();
  return game;
}

void Game::Bind() {
  IGame::Instance = this;
  // S can't be deduced from a lambda that becomes a std::function, hence the explicit operator()
  // below. The connections stay in _listening, which bounds the life of the captured this.
  auto on = [this]<class S>(std::function<void(const S&)> action) {
    _listening.push_back(Signal::AddListener<S>(std::move(action)));
  };
  on.operator()<Signals::RoomLoaded>([this](auto&) { OnRoomLoaded(); });
  on.operator()<Signals::RoomUnloaded>([this](auto&) { OnRoomUnloaded(); });
  on.operator()<Signals::RoomJoined>([this](auto&) { OnRoomJoined(); });
  on.operator()<Signals::SessionEnd>([this](auto& end) { OnSessionEnd(end); });
  on.operator()<Signals::SessionBegin>([this](auto&) {
    // The exchange clears the flag, so a lost room is offered once and not at each later session.
    if (std::exchange(_hasLostRoom, false)) _joining->OfferToRejoin();
  });
  on.operator()<Signals::NewUserJourneyStateChanged>([this](auto&) { UpdateNewUserJourney(); });
  on.operator()<Signals::ToggleUIVisibilityRequested>([this](auto&) {
    if (_showingVirtualWorld && !_roomDesigner) SetRoomUIHidden(!_isUIHidden);
  });
  const auto phone = [this](RoomUIChangeMode mode, bool isShown) {  // the interface makes room for it
    isShown ? HideWorldControls(mode) : ShowWorldControls(mode);
  };
  on.operator()<Signals::SeasonPhoneShow>([phone](auto& signal) { phone(RoomUIChangeMode::PhoneUI, signal.Show); });
  on.operator()<Signals::SeasonPhoneIntroStateChanged>(
      [phone](auto& signal) { phone(RoomUIChangeMode::PhoneCustscene, signal.IsIntroShown); });

  _listening.push_back(ShowLinkNames());
  BindPressBeside(*_eventUIContainer, [this] {
    // A popup that isn't an IEventPopup has no say and is closed by any press beside it.
    auto* popup = dynamic_cast<IEventPopup*>(_eventPopup.get());
    if (!popup || popup->CanDismiss()) CloseEventPopup();
  });

  _editorContainer->SetDisplay(false);
  _eventUIContainer->SetDisplay(false);
  _loadingContainer->SetDisplay(false);
  _seasonHudContainer->SetDisplay(false);
  _roomContainer = MakeRoomContainer();
  _notices.emplace(*this);
  _shownPopups.emplace(*_popups, [this](bool isShown) { isShown ? ShowContent() : HideContent(); });
  GameMusic::Update();
}

void Game::OnSessionEnd(const Signals::SessionEnd& end) {
  _joining->Cancel();
  // Leaving on purpose closes the editor; otherwise only an opening still under way is stopped,
  // and an open designer stays.
  if (end.UserLeft()) ExitEditor();
  else _openingEditor.Cancel();  // what has been changed there can be saved in the next session
  auto* rooms = Module::TryGet<ICurrentRoom>();
  _hasLostRoom = false;
  // After a logout, or without a loaded room, there is nothing to come back to, and the flag stays
  // false.
  if (end.Logout() || !rooms || !rooms->IsRoomLoaded()) return;
  rooms->UnloadRoom(true);
  _hasLostRoom = end.IsFailedAutoRestore;
}

void Game::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) {
    _inboxActivityIndicator->SetDisplay(unseen.HasNewInboxItems());
    // Without a shop manager the indicator stays hidden, whatever is unseen.
    _shopActivityIndicator->SetDisplay(Module::TryGet<IShopManager>() && unseen.HasNewShopItems());
  }));
}

void Game::OnWillDispose() {
  // A replaced screen must leave the joining and the room alone, because the other layout goes on
  // with them.
  if (_isReplaced) return;
  _joining->Cancel();
  if (auto* rooms = Module::TryGet<ICurrentRoom>()) rooms->UnloadRoom(false);
}

// Others may hear of the end of a session before this screen does, and dispose it: nothing is left to be done then.
void Game::OnDispose() {
  // Listeners go first, so that no signal reaches a screen that is half taken down.
  _listening.clear();
  _notices.reset();
  _openingEditor.Cancel();
  _loadingFade.Stop(false);
  // The other layout may have put itself here already; only an entry of its own may be cleared.
  if (IGame::Instance == this) IGame::Instance = nullptr;
  // Pages, session, scheduler and connection outlive a mere change of layout. What follows is for
  // the real end of the screen.
  if (_isReplaced) return;
  for (auto& [tab, pages] : _pages) {
    for (auto& page : pages) page->Dispose();  // some were never shown in this layout
  }
  _session->Cancel();
  if (auto* scheduler = AppCommandScheduler::Instance()) scheduler->Stop();
  if (auto* session = Vaziza::Session::Instance()) session->Disconnect();
  Log::Info("Game.Dispose");
}

bool Game::IsLoadingScreenOpen() const { return UILoading::IsOpened(); }

void Game::RequestPushNotificationsPermission() {
  if (auto* notifications = PushNotificationManager::Instance()) notifications->RequestPermission();
}

// --- New users see less at first

void Game::UpdateNewUserJourney() {
  // Without a journey manager both classes come off, so the indicators aren't held back.
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  EnableInClassList("new-user-journey-hide-unseen-indicators", journey && journey->ShowDirectoryStarterRooms());
  EnableInClassList("new-user-journey-hide-room-indicators", journey && !journey->ShowRoomIndicators());
  UpdateCoachMark();
}

void Game::PointAt(VisualElement& travel, bool isBeside) {
  // The old mark goes in any case: a repeated call moves it, and a call when it is no longer due
  // just removes it.
  if (auto old = std::exchange(_coachMark, nullptr)) old->Dispose();
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  if (!journey || !journey->ShowTravelCoachMark() || !IsRoomInSight()) return;
  _coachMark = UICoachMark::AttachToView(
      travel, *_coachMarkContainer,
      {.Text = Strings::meet_people, .Position = isBeside ? UICoachMark::Position::Right : UICoachMark::Position::Top});
}

void Game::ReportTravelling() const {
  if (_coachMark) Analytics::Log(Analytics::NujIntentTapped{"travel"});
}

// --- Rooms

void Game::JoinRoom(const RouteToRoom& room, Ref<const ExperienceInvite> invite) {
  // The command must carry an address; missing loading info is passed on as nullopt.
  _joining->Join({.Address = *room.Address,
                  .DeepLinkUrl = room.DeepLinkUrl,
                  .ExperienceInvite = std::move(invite),
                  .LoadingInfo = room.LoadingInfo ? std::optional(*room.LoadingInfo) : std::nullopt,
                  .Password = room.Password,
                  .AccessPolicy = room.AccessPolicy});
}

void Game::ShowKindOfRoom() {
  const auto* room = VirtualWorld::Room::Current();
  EnableInClassList("is-world", room && room->Is3D());
  // As long as there is no local user, the screen is styled as for a spectator.
  EnableInClassList("spectator", !User::Local() || User::Local()->IsSpectator);
}

void Game::OnRoomLoaded() {
  ShowKindOfRoom();
  if (auto* audio = AVManager::Instance()) audio->PlaySound(Sounds::JoinRoom());
  GameMusic::Update();
  UpdateNewUserJourney();
}

void Game::OnRoomUnloaded() {
  Signal::Dispatch(Signals::UserInterfaceReady{false});
  ShowVirtualWorld(false);
  _roomContainer->ShowNotJoined();
  GameMusic::Update();
}

// The room comes closer while one enters.
void Game::OnRoomJoined() {
  const auto* room = VirtualWorld::Room::Current();
  // Only flat rooms with an avatar camera get the effect.
  if (!room || room->Is3D() || !room->AvatarCamera) return;
  auto& camera = *room->AvatarCamera;
  const float zoom = camera.Zoom();
  // Set at once, so the usual zoom isn't seen during the delay. From a zoom of 1.5 the camera
  // jumps to 3, stays there for 0.2 seconds and eases back to 1.5 in the next 0.5.
  camera.SetZoom(zoom * 2);
  UIAnimation::Interactive(TweenOf<&VirtualCamera::Zoom, &VirtualCamera::SetZoom>(camera, zoom * 2, zoom))
      .Delay(0.2f)
      .Duration(0.5f)
      .EaseInOutCubic()
      .Play();
}

void Game::ShowVirtualWorldLoading(const std::optional<LoadingInfo>& info) {
  // The exchange gives the old value: false at the first join, which leaves popups and page as
  // they are, and true at each later one.
  if (std::exchange(_hasJoined, true)) {  // what was opened before the first room belongs to the sign-in, or to a link
    CloseAllPopups();
    _staysOnPage = false;
  }
  ShowLoading(UIRoomLoading::Instantiate(info));
}

void Game::ShowLoading(Ref<UIRoomLoading> view) {
  // A fade from the last room may still be running on this container, so it is stopped and the
  // opacity restored before the new view goes in.
  _loadingFade.Stop(false);
  _loadingContainer->Style().SetOpacity(1);
  ClearAndDisposeChildren(*_loadingContainer);
  view->OnCancel = [this] { _joining->GiveUp(); };
  _loadingContainer->Add(view);
  _loadingContainer->SetDisplay(true);
  _loading = std::move(view);
  ShowVirtualWorld(false);
}

// Goes down through all descendants, so that no child of a view that is fading out catches a press
// meant for the room.
static void LetTouchesThrough(Engine::VisualElement& element) {
  element.SetPicking(Engine::PickingMode::Ignore);
  for (auto& child : element.PhysicalChildren()) LetTouchesThrough(*child);
}

void Game::HideVirtualWorldLoading(bool success) {
  // Cleared first: from here on SelectDefaultTab has no join to give up.
  _loading = nullptr;
  if (success) _roomContainer->ShowConnected();
  else _roomContainer->ShowNotJoined();
  ShowVirtualWorld(success);
  auto remove = [this] {
    ClearAndDisposeChildren(*_loadingContainer);
    _loadingContainer->SetDisplay(false);
  };
  // A failed join clears the container at once. After a success it waits 0.3 seconds, fades, and
  // is emptied when the fade stops.
  if (!success) return remove();
  // People, and what lies behind the room, come a moment later than the room.
  for (auto& view : _loadingContainer->Children()) LetTouchesThrough(*view);
  _loadingFade = UIAnimation::Interactive(UIAnimation::FadeOut(*_loadingContainer).Delay(0.3f)).OnStop(remove).Play();
}

bool Game::SelectDefaultTab() {
  // Each call leaves one thing at most, in this order: the room info, an editor that is still
  // opening, a join. True means that something was left.
  if (_roomContainer->CloseRoomInfo()) return true;
  if (_openingEditor.IsRunning()) {
    ExitEditor();
    return true;
  }
  if (!_loading || !IsRoomInSight()) return false;
  _joining->GiveUp();  // as the button there does
  return true;
}

bool Game::IsRoomInSight() const { return _views->Page() && _views->Page()->Contains(_roomContainer.get()); }

void Game::ShowVirtualWorld(bool show) {
  // A wish to show the room counts as false while its page isn't the current one.
  show = show && IsRoomInSight();
  if (show == _showingVirtualWorld) return;
  if (show) {
    // The container's answer is kept, not the wish: if it is false, the next call tries again
    // instead of stopping at the comparison above.
    _showingVirtualWorld = _roomContainer->ShowVirtualWorld();
  } else {
    // Event popups lie over the drawn room and go with it.
    CloseEventPopup();
    _roomContainer->HideVirtualWorld();
    _showingVirtualWorld = false;
  }
  _seasonHudContainer->SetDisplay(_showingVirtualWorld);
}

// --- The interface over the room

void Game::SetRoomUI(RoomUIChangeMode mode, bool isHidden) {
  // The latest change decides: hiding for another mode clears this as well.
  _isHiddenForWorld = isHidden && mode == RoomUIChangeMode::World;
  if (isHidden) _roomContainer->HideRoomUI(mode);
  else _roomContainer->ShowRoomUI(mode);
  const std::string_view hideTabs = Screen::IsLandscape() ? "hide-toolbar" : "hide-tab-bar";
  const std::pair<std::string_view, bool> classes[] = {{hideTabs, HidesTabBar(mode)},
                                                       {"toolbar-placeholder", ShowsLandscapeTabBarPlaceholder(mode)},
                                                       {"hide-chat", !DisplayChatWorldHudOverlay(mode)},
                                                       {"hide-phone", mode == RoomUIChangeMode::World},
                                                       {"hide-vw-controls", true}};
  // Showing goes through the same list with isHidden false, so every class comes off, whichever
  // mode has put it there. Hiding for World sets hide-phone and hide-vw-controls for certain, and
  // the first three as their functions decide.
  for (auto& [name, applies] : classes) {
    EnableInClassList(fmt::format("{}__{}", UssPrefix(), name), isHidden && applies);
  }
}

void Game::SetRoomUIHidden(bool isHidden) {
  if (std::exchange(_isUIHidden, isHidden) != isHidden) SetRoomUI(RoomUIChangeMode::Accessibility, isHidden);
}

void Game::ShowWorldControls(RoomUIChangeMode mode) {
  // The user's own hiding ends here too, or the next toggle would start from a state that no
  // longer holds.
  _isUIHidden = false;
  SetRoomUI(mode, false);
}

void Game::HideWorldControls(RoomUIChangeMode mode) {
  // Scripts of a world may hide the interface only while the world is drawn.
  if (mode == RoomUIChangeMode::World && !_showingVirtualWorld) return;
  // Undoes the user's hiding first, so that its classes don't remain beside those of the new mode.
  SetRoomUIHidden(false);
  SetRoomUI(mode, true);
}

// --- Events

void Game::OpenEventPopup(Ref<UIView> popup) {
  // Dropped, not kept for later, when the room isn't drawn.
  if (!_showingVirtualWorld) return;
  CloseEventPopup();
  _eventPopup = popup;
  _eventUIContainer->SetDisplay(true);
  // CloseEventPopup only asks for the closing; the pointer and the container are reset in this
  // callback.
  UIEventPopup::Open(std::move(popup), *_eventPopupContainer, [this] {
    _eventPopup = nullptr;
    _eventUIContainer->SetDisplay(false);
    Signal::Dispatch(Events::EventPopupHidden());
  });
  Signal::Dispatch(Events::EventPopupShown());
}

void Game::CloseEventPopup() {
  if (_eventPopup) UIEventPopup::Close(*_eventPopup);
}

// --- Furnishing the room

void Game::EnterEditor() {
  auto* designers = Module::TryGet<IRoomDesignerManager>();
  // The cast gives null for a room of another kind as well as for none, and then there is nothing
  // to furnish.
  auto* room = dynamic_cast<VirtualWorld::Room2D*>(VirtualWorld::Room::Current());
  if (!designers || !room || _roomDesigner) return;
  _playContainer->SetEnabled(false);  // it is still seen
  // The room can be left or the opening cancelled while the designer loads. The turn tells so
  // afterwards, and a designer that comes too late is disposed without being shown. The guard in
  // end enables the play container again on either way out.
  _openingEditor.Run([this, designers, room](Newest::Turn turn) -> Task<> {
    const auto end = turn.AtEnd([this] { _playContainer->SetEnabled(true); });
    auto designer = co_await designers->InstantiateAsync(*room);
    if (!turn.IsNewest() || IsDisposed()) co_return designer->Dispose();
    ShowDesigner(designer);
  });
}

void Game::ShowDesigner(Ref<UIView> designer) {
  // Has to be asked before _roomDesigner is set, because Content() means the editor from then on.
  // Under a popup the editor stays hidden until ShowContent.
  const bool wasShown = Content().IsDisplayed();  // no popup covers it
  _playContainer->SetDisplay(false);
  _editorContainer->Add(designer);
  _editorContainer->SetDisplay(wasShown);
  EnableInClassList("is-furnishing", true);
  _roomDesigner = std::move(designer);
}

void Game::ExitEditor() {
  // Also covers an editor that is still loading, for which there is no designer to dispose yet.
  _openingEditor.Cancel();
  // Emptied before the disposal, so Content() means the play container again and IsEditorOpen is
  // already false.
  const auto designer = std::exchange(_roomDesigner, nullptr);
  if (!designer) return;
  const bool wasShown = _editorContainer->IsDisplayed();
  designer->Dispose();
  _editorContainer->SetDisplay(false);
  EnableInClassList("is-furnishing", false);
  // If a popup covers the editor, the play container stays hidden too, until the popup lets the
  // content be shown.
  if (wasShown) ShowContent();
  if (auto* rooms = RoomManager::Instance()) rooms->ReturnIfGone();  // nobody has looked at the room for a while
}

// --- Popups

Ref<UIPopup> Game::OpenDialog(const Vaziza::OpenPopup& popup) { return _shownPopups->OpenDialog(popup, IsRoomInSight()); }

// Leaves _showingVirtualWorld as it is: ShowContent reads it to know whether to draw the room
// again.
void Game::HideContent() {
  Content().SetDisplay(false);
  _roomContainer->HideVirtualWorld();
}

void Game::ShowContent() {
  Content().SetDisplay(true);
  if (_showingVirtualWorld && !_roomDesigner) _roomContainer->ShowVirtualWorld();
}

// --- The menu and the phone

void Game::OpenHamburgerMenu() {
  // Held weakly, so a menu that has been closed and released doesn't stand in the way of a new
  // one.
  if (_hamburgerMenu.lock()) return;
  OpenView(Vaziza::OpenPopup{.View = Instantiate<UIHamburgerMenu>(), .Animation = UIPopup::Animation::SlideInLeft},
           &Game::ShowMenu);
}
Ref<UIView> Game::ShowMenu(const Vaziza::OpenPopup& menu) {
  _hamburgerMenu = menu.View;
  OpenDialog(menu);
  return menu.View;
}
void Game::CloseHamburgerMenu() {
  if (const auto menu = _hamburgerMenu.lock()) UIPopup::Close(*menu, true);
}

void Game::ShowSeasonHud(Ref<UISeasonHudContainer> hud) {
  _seasonHud = std::move(hud);
  _seasonHudContainer->Add(_seasonHud);
}

void Game::PutPhoneAway() {
  if (_seasonHud) _seasonHud->PutAway();
}

// There is one at a time: the one that lies in the room, or this.
void Game::OpenSeasonPhone(RouteToSeasonPhone::StoryPhonePage page) {
  // The phone in the room comes first, if it is displayed and takes the page; then one that is
  // already open; only then a new one.
  if (_seasonHud->IsDisplayed() && _seasonHud->ShowPage(page)) return;
  const auto open = _seasonPhone.lock();
  if (open && open->IsDisplayed()) return open->PushPageIfNeeded(page);
  auto* seasons = SeasonPassManager::Instance();
  // Only the Apps page leads to the introduction; other pages open directly. Without a room the
  // phone opens as usual, even if the introduction is due.
  const bool isFirst = page == RouteToSeasonPhone::StoryPhonePage::Apps && seasons && seasons->IsIntroductionDue();
  if (isFirst && VirtualWorld::Room::Current()) {  // in which somebody can explain it
    ShowWorld();
    return seasons->PlayPhoneIntroduction();
  }
  const auto phone = UISeasonPhoneContainer::Instantiate(page);
  // Kept weakly, so that the next call can push its page onto this phone while it is displayed.
  _seasonPhone = phone;
  OpenView(Vaziza::OpenPopup{.View = phone,
                             .DimBackground = false,
                             .Animation = PopupAnimation::SlideInBottom,
                             .Config = PopupConfig::ExpandedBottomSheet(BottomSheetStyle::Transparent)},
           &Game::ShowPopup);
}

}  // namespace Vaziza::UI
