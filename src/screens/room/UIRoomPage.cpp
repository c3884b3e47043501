/*
 * Holds together what lies over a room in either layout: the room itself, its chat, widgets,
 * buttons and the panel. FollowRoom and the signals bring changes of the room to SetRoom, which
 * adapts the buttons and widgets. SetRoomInfoOpened is the one place where the panel changes
 * state, while subclasses only move it. When the layout changes, LetGo must run on the old page
 * before TakeOver on the new one, which then carries on with the world info, the chat and the
 * buttons of the world.
 */
#include "screens/room/UIRoomPage.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/signals/RoomSignals.h"
#include "device/IUserActivityManager.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "screens/room/UIChatContainer.h"
#include "screens/room/UIRoom.h"
#include "screens/room/UIRoomCamera.h"
#include "screens/room/UIWorldInfoContainer.h"
#include "screens/room/WhereTheyStand.h"
#include "screens/room/widgets/UIWidgets.h"
#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "world/Room.h"

namespace Vaziza::UI {

ABSTRACT_ELEMENT_CLASS(UIRoomPage, UINavigationView)

UIRoomPage::UIRoomPage() = default;
// Stands here, where the classes that the header only declares are complete.
UIRoomPage::~UIRoomPage() = default;

void UIRoomPage::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  NavigationItem().OverrideBackgroundColor = Color::Clear();
  _room->KeepWordsOff({_widgets->EndColumn(), _panel.Get()}, TopButtons().Share());
  BindPress(*_roomInfoButton, [this] { ToggleRoomInfo(); });
  BindPress(*_cameraButton, [this] { TakeRoomSnapshot(); });
  BindPress(*_editRoomButton, [] { ScheduleCommand(EnterEditor()); });
  // A view of its own within the panel, so that LetGo and TakeOver can move it to another page
  // with its state.
  _worldInfo = Instantiate<UIWorldInfoContainer>();
  _panel->SetDisplay(false);
  _panel->Insert(0, _worldInfo);
  Listen<RoomCovered>([this](auto& signal) {
    EnableInClassList("room-covered", signal.IsCovered);
    // The panel may be open and yet lie behind a sheet; the class then goes, though
    // _isRoomInfoOpened stays.
    EnableInClassList("room-info-visible", _isRoomInfoOpened && !_panel->ClassListContains("sheet-behind"));
  });
  Listen<Signals::RoomInfoDismissRequested>([this](auto&) { CloseRoomInfo(); });
  _listening.push_back(FollowRoom([this](auto* room) { SetRoom(room); }));
  Listen<Signals::RoomChanged>([this](auto&) {  // the owner may have appointed the user, or dismissed them
    auto* room = VirtualWorld::Room::Current();
    _editRoomButton->SetDisplay(room && CanAccessEditor(*room));
  });
}

void UIRoomPage::OnDisplayBegin() {
  if (auto* activity = Module::TryGet<IUserActivityManager>()) activity->SetRoomDisplayed(true);
  UINavigationView::OnDisplayBegin();
  // OnDisplayEnd gave the space back, though the panel may have stayed open.
  if (_isRoomInfoOpened) _besidePanel = MakeRoomFor(*_panel);
}
void UIRoomPage::OnDisplayEnd() {
  _besidePanel.Close();  // on other pages nothing has to stand beside it
  if (auto* activity = Module::TryGet<IUserActivityManager>()) activity->SetRoomDisplayed(false);
  UINavigationView::OnDisplayEnd();
}

void UIRoomPage::OnDispose() {
  // First, while panel and buttons still work, and without a slide that would outlast the page.
  SetRoomInfoOpened(false, false);
  _listening.clear();
  DisposeElement(*_panel);  // it may lie elsewhere
  _panel->RemoveFromHierarchy();
  UINavigationView::OnDispose();
}

void UIRoomPage::SetRoom(VirtualWorld::Room* room) {
  _cameraButton->SetDisplay(room != nullptr);
  _editRoomButton->SetDisplay(room && CanAccessEditor(*room));
  // What a world shows above its chat lies below the client's buttons.
  if (auto& chat = Chat(); room && room->Is3D()) _widgets->PlaceInFront(chat);
  else _widgets->PlaceBehind(chat);
  if (room) return _widgets->FetchOfRoom(room->Info()->Address);
  // Without a room, the buttons of its world go. The list is emptied before any of them is
  // disposed.
  for (auto& button : std::exchange(_customButtons, {})) {
    DisposeElement(*button.Place);
    button.Place->RemoveFromHierarchy();
  }
}

void UIRoomPage::ShowVirtualWorld() {
  SetDisplay(true);
  _room->ShowVirtualWorld();
}
void UIRoomPage::HideVirtualWorld() {
  SetDisplay(false);
  _room->HideVirtualWorld();
}

void UIRoomPage::HideRoomUI(RoomUIChangeMode mode) {
  Chat().ShowWorldControls(false, ExtendWorldHudUI(mode));
  // ShowRoomUI doesn't open it again.
  SetRoomInfoOpened(false, false);
  if (mode == RoomUIChangeMode::PhoneCustscene) _room->AddToClassList("room--listens");
}
void UIRoomPage::ShowRoomUI(RoomUIChangeMode mode) {
  Chat().ShowWorldControls(true, ExtendWorldHudUI(mode));
  if (mode == RoomUIChangeMode::PhoneCustscene) _room->RemoveFromClassList("room--listens");
}

void UIRoomPage::TakeRoomSnapshot(std::function<void()> onClosed) {
  RunAsync([this, onClosed = std::move(onClosed)](Ref<AsyncContext>) -> Task<> {
    RoomPhoto photo{.OnClosed = onClosed};
    photo.Picture = co_await _room->Snapshot(true);
    // A second picture is needed only if there are indicators to leave out; otherwise
    // WithoutSpeech stays null.
    if (_room->HasIndicators()) photo.WithoutSpeech = co_await _room->Snapshot(false);
    // Asked for only now, because the user may have left while the pictures were taken.
    auto* room = VirtualWorld::Room::Current();
    if (!room) co_return;
    photo.Room = room->Info();
    photo.VisibleUserIds = VisibleUserIds(*room);
    ScheduleCommand(OpenFullscreen{.View = UIRoomCamera::Instantiate(std::move(photo))});
  }, {.disable = false});
}

// Each has a place of its own, so that it can't lie over the others; and the bar has room for a few.
void UIRoomPage::AddWorldTopButton(const Ref<VisualElement>& button, int index) {
  constexpr int most = 3;
  // Leaves its old place empty if it was here before, and the next step clears such places. So
  // with three buttons, adding one of them again moves it, while a fourth finds no room.
  button->RemoveFromHierarchy();
  std::erase_if(_customButtons, [](auto& custom) {
    if (custom.Place->ChildCount() > 0) return false;
    custom.Place->RemoveFromHierarchy();
    return true;
  });
  if (std::ssize(_customButtons) == most) return;
  auto place = Engine::Make<VisualElement>();
  place->AddToClassList("world-button");
  place->Add(button);
  AddTopButton(std::move(place), index);
}

void UIRoomPage::AddTopButton(Ref<VisualElement> place, int index) {
  const int count = TopButtons().ChildCount();
  // An index out of range means just before the last child: among 4 children, -1 and 9 both become
  // 3, while 2 stays 2. With no children it is 0.
  TopButtons().Insert(index < 0 || index >= count ? std::max(count - 1, 0) : index, place);
  // Keeps the index as asked for, not as corrected, so that TakeOver can apply it to the bar of
  // the next page.
  _customButtons.emplace_back(std::move(place), index);
}

void UIRoomPage::UpdateRadio(const RadioStation& station) { _worldInfo->UpdateRadio(station); }

void UIRoomPage::LetGo() {
  // Noted now, since disposing this page closes the panel before anything else.
  _wasRoomInfoOpened = _isRoomInfoOpened;
  _worldInfo->RemoveFromHierarchy();
  _lettingGo = Connection([info = _worldInfo] {
    // If no page has taken the info in by the time this connection ends, nobody else would dispose
    // it.
    if (!info->Parent()) Guarded([&] { info->Dispose(); });
  });
  _room->LetGo();
  Chat().LetGoOfChat();
  for (auto& button : _customButtons) button.Place->RemoveFromHierarchy();
}
void UIRoomPage::TakeOver(UIRoomPage& before) {
  // The one made in Bind gives way to the one that is already in use.
  _worldInfo->Dispose();
  _worldInfo->RemoveFromHierarchy();
  _worldInfo = before._worldInfo;  // what was asked there waits for its answer
  _panel->Insert(0, _worldInfo);
  _room->TakeOver(*before._room);
  Chat().TakeOver(before.Chat());
  // Emptied there, or the old page would dispose the buttons once it hears that the room is gone.
  for (auto& button : std::exchange(before._customButtons, {})) AddTopButton(button.Place, button.Index);
  SetRoomInfoOpened(before._wasRoomInfoOpened, false);
}

// --- The panel

bool UIRoomPage::CloseRoomInfo() {
  const bool wasOpened = _isRoomInfoOpened;
  SetRoomInfoOpened(false);
  return wasOpened;
}

void UIRoomPage::SetRoomInfoOpened(bool opened, bool animated) {
  // The new state is stored before anything moves, so a request to close that comes back during
  // MovePanel finds nothing left to do.
  if (std::exchange(_isRoomInfoOpened, opened) == opened) return;
  EnableInClassList("room-info-visible", opened);
  _roomInfoButton->SetCheckedPseudoState(opened);
  _besidePanel = opened ? MakeRoomFor(*_panel) : Connection();
  MovePanel(opened, animated);
  // Last, when the panel has been told to show.
  if (opened) LeadKeysInto(*_panel);
}

}  // namespace Vaziza::UI
