/*
 * Lays out the room for a wide screen, where panel and chat stand beside the people instead of
 * over them. The chat reports changes of its size and of its emotes, and MakeRoomForChat decides
 * from these whether the room has to move aside. The panel slides in and out by a tween.
 */
#include "screens/room/UIRoomLandscape.h"

#include "core/signals/AppSignals.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "l10n/RightToLeft.h"
#include "screens/room/UIChatContainer.h"
#include "screens/room/WhereTheyStand.h"
#include "ui/UIAnimation.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomLandscape, UIRoomPage)

void UIRoomLandscape::Bind() {
  Chat().RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { MakeRoomForChat(); }).Keep();
  Chat().OnEmotesToggled.Add([this](bool shown) {
    _areEmotesShown = shown;
    MakeRoomForChat();
  }).Keep();
  Listen<Signals::LoadingStarted>([this](auto&) { SetRoomInfoOpened(false, false); });
  UIRoomPage::Bind();
}

void UIRoomLandscape::SetRoom(VirtualWorld::Room* room) {
  UIRoomPage::SetRoom(room);
  EnableInClassList("room-landscape--3d-room", room && room->Is3D());
}

// With the emotes, or on a telephone with its history, it would hide the people.
void UIRoomLandscape::MakeRoomForChat() {
  constexpr float most = 0.45f;  // of the height
  const Vector2 size = Layout().Size();
  const bool isLarge = Screen::IsLargeScreen(size.x, size.y);  // there the history is always open
  // On a small screen 1000 high, a chat of 500 is above the limit of 450 and counts as high; one
  // of 400 doesn't.
  const bool isHigh = _areEmotesShown || (!isLarge && Chat().Layout().height > most * size.y);
  // The class set below can change the layout and so call this again; without a change of state it
  // ends here.
  if (isHigh == bool(_besideChat)) return;
  EnableInClassList("chat-high", isHigh);
  _besideChat = isHigh ? MakeRoomFor(Chat()) : Connection();
}

void UIRoomLandscape::OnDispose() {
  _besideChat.Close();
  UIRoomPage::OnDispose();
}

void UIRoomLandscape::MovePanel(bool opened, bool animated) {
  // A slide still under way would go on moving the panel against the new one.
  Tween::Stop(StyleOf(Panel()), 0, false);
  if (!animated) return Panel().SetDisplay(opened);
  auto at = [](float part) {  // of its width, beyond the end of the line
    return Engine::Translate{Engine::Length::Percent(Localization::RightToLeft::IsEnabled() ? -part : part), 0};
  };
  // It has to be visible for the slide in both directions; after closing, OnStop hides it.
  Panel().SetDisplay(true);
  auto sliding = TweenTranslate(Panel(), at(opened ? 100 : 0), at(opened ? 0 : 100)).Duration(0.25f).EaseOutCubic();
  UIAnimation::Interactive(sliding.OnStop([panel = &Panel(), opened] { panel->SetDisplay(opened); })).Play();
}

}  // namespace Vaziza::UI
