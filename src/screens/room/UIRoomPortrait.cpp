/*
 * Lays out the room for an upright screen, where the panel is a drawer that comes from below. The
 * drawer is moved out of this page into the main screen's side bars if there are any, and a
 * blocker behind it closes it at a press. Another such layer catches presses beside the keyboard
 * or the emotes and dismisses both.
 */
#include "screens/room/UIRoomPortrait.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "screens/room/UIChatContainer.h"
#include "screens/room/WhereTheyStand.h"
#include "ui/IGame.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawer.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomPortrait, UIRoomPage)

UIBottomDrawer& UIRoomPortrait::Drawer() const { return static_cast<UIBottomDrawer&>(Panel()); }

void UIRoomPortrait::Bind() {
  auto* game = IGame::Instance;
  const auto sideBars = game ? game->SideBarsContainer() : nullptr;
  // From here on the panel no longer lies within this page, which is why the base class disposes
  // it separately.
  if (sideBars) sideBars->Add(Panel().Share());
  // Outside the page it would lose the styles that come from here.
  InheritStyleSheets(Panel(), *this);
  // The drawer can collapse by itself; the state of the page must follow.
  Drawer().OnCollapse.Add([this] { CloseRoomInfo(); }).Keep();
  // Needed for either of the two, so closing the emotes doesn't take it away while the chat still
  // has the focus.
  auto showDismisser = [this] { _keyboardDismisser->SetDisplay(_isChatFocused || _areEmotesShown); };
  showDismisser();
  Chat().OnEmotesToggled.Add([this, showDismisser](bool shown) {
    _areEmotesShown = shown;
    _aboveEmotes = shown ? MakeRoomFor(Chat()) : Connection();
    showDismisser();
  }).Keep();
  Listen<Signals::RoomChatFocused>([this, showDismisser](auto& signal) {
    _isChatFocused = signal.FocusedIn;
    EnableInClassList("chat-focused", _isChatFocused);
    showDismisser();
  });
  // Who somebody is comes from below too.
  Listen<Signals::RoomUserClicked>([this](auto&) { CloseRoomInfo(); });
  BindPress(*_keyboardDismisser, [this] { DismissKeyboard(); }, {.effect = PressEffect::NONE});
  _touchBlocker->SetDisplay(false);
  UIRoomPage::Bind();
}

void UIRoomPortrait::SetRoom(VirtualWorld::Room* room) {
  UIRoomPage::SetRoom(room);
  EnableInClassList("vw3d", room && room->Is3D());
  if (room) _keyboardDismisser->SetDisplay(false);
}

void UIRoomPortrait::DismissKeyboard() {
  Screen::Blur();
  Chat().HideEmotes();
}

void UIRoomPortrait::HideRoomUI(RoomUIChangeMode mode) {
  AddToClassList("hidden-room-ui");
  UIRoomPage::HideRoomUI(mode);
}
void UIRoomPortrait::ShowRoomUI(RoomUIChangeMode mode) {
  RemoveFromClassList("hidden-room-ui");
  UIRoomPage::ShowRoomUI(mode);
}

// The main screen's covers the tabs too.
Engine::VisualElement& UIRoomPortrait::TouchBlocker() const {
  const auto blocker = IGame::Instance ? IGame::Instance->TouchBlocker() : nullptr;
  return blocker ? *blocker : *_touchBlocker;
}

void UIRoomPortrait::MovePanel(bool opened, bool animated) {
  if (!opened) return Drawer().Collapse(animated);
  // Looked up at each opening, as TakeOver may have exchanged the content of the panel.
  Drawer().SetScrollView(Panel().Q<UIScrollView>());
  Drawer().Expand(animated);
}

void UIRoomPortrait::SetRoomInfoOpened(bool opened, bool animated) {
  UIRoomPage::SetRoomInfoOpened(opened, animated);
  auto& blocker = TouchBlocker();
  blocker.SetDisplay(opened);
  // On closing an empty handler takes the place of this one, since the blocker may belong to the
  // main screen and not to this page.
  BindPress(blocker, opened ? [this] { CloseRoomInfo(); } : std::function<void()>(), {.effect = PressEffect::NONE});
}

}  // namespace Vaziza::UI
