/*
 * Draws the current room with speech bubbles over it and hands touches, mouse buttons and the
 * wheel to the gesture handler which that room creates. SetRoom follows the current room and
 * exchanges render target, signs and handler together, while speech events are dropped as long as
 * there is no room. The bubbles live in _world, which can outlast this view: LetGo takes it out of
 * the old view, then TakeOver puts it into the new one, and both have to happen before the old
 * view is disposed.
 */
#include "screens/room/UIRoom.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "engine/FrameLoop.h"
#include "engine/ui/Image.h"
#include "engine/ui/Panel.h"
#include "items/ItemInfoConfiguration.h"
#include "rooms/CurrentRoom.h"
#include "screens/room/ScreenCapture.h"
#include "screens/room/Settings.h"
#include "screens/room/UIChatBubble.h"
#include "screens/room/WhereTheyStand.h"
#include "screens/worlds/WorldViews.h"
#include "scripting/WorldElements.h"
#include "ui/KeyboardFocus.h"
#include "ui/UIWorld.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UIActionPicker.h"
#include "world/ChatEvent.h"
#include "world/IPlayer.h"
#include "world/Room.h"
#include "world/RoomController.h"
#include "world/VirtualCamera.h"
#include "world2d/AvatarManager.h"
#include "world2d/Room2D.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoom, UIView)

using VirtualWorld::AvatarManager;
using VirtualWorld::BotChatEvent;
using VirtualWorld::ChatBubbleEvent;
using VirtualWorld::ChatEvent;
using VirtualWorld::ChatIndicatorEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::PlayerToBotChatEvent;
using VirtualWorld::Room;

namespace {

// Two taps 240 ms apart make a double tap; at exactly 250 ms they are two single ones.
constexpr auto DoubleTapTime = std::chrono::milliseconds(250);

// The first event of a frame decides which sound is heard. An override that is present replaces
// the default sound, even if it holds null.
void PlayReceived(const std::optional<Ref<AudioShader>>& instead) {
  static int lastFrame = -1;  // one sound for all that is said at once
  const int frame = Engine::FrameLoop::Current().Time().frame;
  if (std::exchange(lastFrame, frame) == frame) return;
  PlaySound(instead ? *instead : AvatarManager::Settings().chatReceivedSound);
}

// What a world shows over its place lies in this view, too. Who touches that does nothing in the place.
Ref<Engine::VisualElement> InterfaceOf(Room* room) {
  auto* world = dynamic_cast<WorldRoom*>(room);
  return world ? world->Client().World().Part<Lua::WorldLayers>().hud : nullptr;
}
bool IsForInterface(Room* room, const Engine::EventBase& event) {
  const auto interface = InterfaceOf(room);
  return interface && interface->Contains(event.Target().get());
}
// Goes by the place and not by a target, because OnTap also gets taps that a signal relays from
// the chat history.
bool IsForInterface(Room* room, Engine::Panel& panel, Vector2 place) {
  const auto interface = InterfaceOf(room);
  if (!interface) return false;
  const auto field = panel.Focus().FocusedElement();  // its text lies over all else while it is edited
  return interface->Contains(panel.Pick(place)) ||
         (field && interface->Contains(field.get()) && field->WorldBound().Contains(place));
}

}  // namespace

void UIRoom::Bind() {
  SetReportToAnalytics(true);
  _world = UIWorld::Instantiate(false, false, false);
  AddWorld();
  ListenToGestures();
  // Asks again on every run, so that a change of room or of input needs no signal of its own. Null
  // is passed while keys are not used or the room is no Room2D.
  _stops->Schedule([this] {
    _roomStops.Follow(AreKeysUsed(*GetPanel()) ? dynamic_cast<VirtualWorld::Room2D*>(_room.Get()) : nullptr, *_stops);
  }, {.every = 0}).Keep();
  ListenToSpeech();
  _listening.push_back(Signal::AddListener<Signals::ViewItemRequest>([](auto& request) {
    if (request.Item) ShowItemInfo({.Item = request.Item});
  }));
  _listening.push_back(Signal::AddListener<Signals::ChatHistoryShortTap>([this](auto& signal) {
    if (signal.TapEvent) OnTap(*signal.TapEvent);
  }));
  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([](auto&) {
    if (auto picker = UIActionPicker::Instance()) picker->Close();
  }));
  _listening.push_back(Signal::AddListener<RoomCovered>([this](auto&) { KeepWordsInSight(); }));
  _listening.push_back(Signal::AddListener<WordsMoved>([this](auto&) { KeepWordsInSight(); }));
  _listening.push_back(
      Signal::AddListener<WordsHidden>([this](auto& signal) { EnableInClassList("room--watches", signal.AreHidden); }));
  // SetRoom uses _world without a check, so the world has to be made before this.
  _listening.push_back(FollowRoom([this](Room* room) { SetRoom(room); }));
}

// Also needed for a world that was taken over: the signs, columns and buttons it has avoided so
// far were those of the previous view.
void UIRoom::AddWorld() {
  _world->LeaveFree(_indicators.Get());
  KeepWordsInSight();
  Add(_world);  // before the signs, where words can't avoid them: they can be tapped through words
}

// Replaces what an earlier call gave rather than adding to it. The references are weak, so this
// view keeps none of these elements alive.
void UIRoom::KeepWordsOff(std::vector<Weak<VisualElement>> columns, const Ref<VisualElement>& buttons) {
  _columns = std::move(columns);
  _buttons = buttons;
  KeepWordsInSight();
}

void UIRoom::KeepWordsInSight() {
  // Works on a copy, so that sheets which have closed since the last call drop out; appended to
  // _columns, they would pile up.
  auto columns = _columns;
  std::ranges::move(SheetsBesideRoom(), std::back_inserter(columns));
  _world->KeepBeside(std::move(columns));
  _world->KeepOff(_buttons, PlacesWithoutWords());
}

void UIRoom::ListenToGestures() {
  // A mouse needs no patience: its second button does at once what a finger does that stays.
  RegisterCallback<Engine::PointerDownEvent>([this](auto& event) {
    if (IsForInterface(_room.Get(), event)) return event.StopImmediatePropagation();
    if (event.button != 1) return;
    event.StopImmediatePropagation();
    if (!_gestureHandler) return;
    LongPressBeganEvent began;
    began.Position = {event.position.x, event.position.y};
    _gestureHandler->HandleLongPressBegan(began);
    // Began and ended come within one event, without a continue between them, so the handler must
    // cope with a long press of no length.
    _gestureHandler->HandleLongPressEnded({});
  }).Keep();
  auto gestures = std::make_shared<GestureRecognizer>();
  // A slow click is one, too: whatever is no long press yet.
  TapThresholds slow{.duration = LongPressGesture::DefaultDurationThreshold};
  gestures->Add(std::make_shared<TapGesture>(std::make_shared<TapThresholds>(slow)));
  gestures->Add(std::make_shared<LongPressGesture>());
  gestures->Add(std::make_shared<FingerCountGesture>(3)).Add(std::make_shared<DragPinchGesture>(5));
  gestures->AttachTo(*this);
  // The handler is looked up when an event arrives and not captured here, because SetRoom replaces
  // it with every room while these callbacks stay registered.
  auto forward = [this]<class E>(void (IGestureHandler::*handle)(const E&)) {
    RegisterCallback<E>([this, handle](E& event) {
      if (!_gestureHandler || IsForInterface(_room.Get(), event)) return;
      (*_gestureHandler.*handle)(event);
      if constexpr (std::is_same_v<E, Engine::WheelEvent>) event.StopPropagation();  // lists beside it stay where they are
    }).Keep();
  };
  forward(&IGestureHandler::HandlePinchBegan);
  forward(&IGestureHandler::HandlePinchChanged);
  forward(&IGestureHandler::HandlePinchEnded);
  forward(&IGestureHandler::HandleLongPressBegan);
  forward(&IGestureHandler::HandleLongPressContinue);
  forward(&IGestureHandler::HandleLongPressEnded);
  forward(&IGestureHandler::HandleScrollWheel);
  // Taps aren't forwarded like the rest: OnTap may use one up for the interface, the keyboard
  // focus or a double tap before the handler sees it.
  RegisterCallback<TapEvent>([this](auto& tap) { OnTap(tap); }).Keep();
  RegisterCallback<FingerCountBegin>([](auto&) {
    if (Settings::AllowRecordingGesture.Get()) Signal::Dispatch(Signals::ToggleUIVisibilityRequested());
  }).Keep();
}

void UIRoom::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  UpdateTabsAppearance();
}
void UIRoom::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  UpdateTabsAppearance();
}

void UIRoom::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const Vector2 size = Layout().Size();
  if (size == Vector2()) return;  // it is hidden
  // _size outlives hiding. A view hidden at 400 x 800 and shown again at 400 x 800 leaves the room
  // as it is; shown at 800 x 400, it fits the room anew.
  const Vector2 before = std::exchange(_size, size);
  if (_room && before != size) _room->FitInto(size);
}

// The next view shows the same signs.
void UIRoom::OnWillDispose() {
  _indicators->Clear();
  UIView::OnWillDispose();
}

void UIRoom::OnDispose() {
  _listening.clear();
  SetRoom(nullptr);
  HideVirtualWorld();
}

// The next view takes it: this one disposes all that is still in it.
void UIRoom::LetGo() {
  // Without a parent, the world is no longer disposed as a child of this view, and SetRoom, which
  // looks at the parent, leaves its bubbles alone when this view goes.
  _world->RemoveFromHierarchy();
  if (auto* world = dynamic_cast<WorldRoom*>(_room.Get())) {
    world->Client().World().Part<Lua::WorldLayers>().hud->RemoveFromHierarchy();
  }
}
void UIRoom::TakeOver(const UIRoom& before) {
  // With the size copied, a first layout at the same size does not fit the room again.
  _size = before._size;
  // This is the world that Bind made for this view; it goes before the one with the bubbles takes
  // its place.
  _world->Dispose();
  _world->RemoveFromHierarchy();
  _world = before._world;
  AddWorld();
  if (const auto interface = InterfaceOf(_room.Get())) interface->BringToFront();  // as before: words lie below it
}

bool UIRoom::SetTabsToNoLightmode() const { return static_cast<bool>(_room); }

// May be called without a room: the screen is told in any case, and SetRoom calls this again once
// a room comes while the view is displayed.
void UIRoom::ShowVirtualWorld() {
  Screen::ShowVirtualWorld(this, true);
  if (!_room) return;
  _room->SetRenderTarget(_view.Get());
  if (auto* controller = _room->Controller()) controller->OnShowWorld();
}
void UIRoom::HideVirtualWorld() {
  Screen::ShowVirtualWorld(this, false);
  if (!_room) return;
  _room->SetRenderTarget(nullptr);
  if (auto* controller = _room->Controller()) controller->OnHideWorld();
}

void UIRoom::SetRoom(Room* room) {
  // Being told of the same room again must not clear its signs or replace the handler, which may
  // be in the middle of a gesture.
  if (room == _room.Get()) return;
  if (_room) {
    // The old room is detached before _room changes, as afterwards nothing here could reach it to
    // stop it drawing into this view.
    _room->SetIndicatorContainer(nullptr);
    _room->SetRenderTarget(nullptr);
  }
  _view->SetTexture(nullptr);
  _indicators->Clear();
  _gestureHandler.reset();
  _room = room;
  if (_world->Parent()) _world->SetRoom(room);  // otherwise it goes on in another view
  if (room) {
    _gestureHandler = room->CreateGestureHandler();
    room->SetIndicatorContainer(_indicators.Get());
    if (_size != Vector2()) room->FitInto(_size);  // the window may have changed while it was loading
    for (auto* player : room->Players()) ShowIfBusy(player);
    if (auto* world = dynamic_cast<WorldRoom*>(room)) {
      auto& scripts = world->Client().World();
      scripts.Panel = GetPanel();
      ShowViewsOf(*world);
      // Added after the bubbles, so it lies above them.
      Add(scripts.Part<Lua::WorldLayers>().hud);
    }
    if (IsDisplayed()) ShowVirtualWorld();
  }
  UpdateTabsAppearance();
}

// With the setting on, taps at 0, 200 and 400 ms go like this: the first reaches the handler
// without delay, the second toggles the interface and clears _lastTap, and the third counts as a
// first one again and reaches the handler. With it off, all three reach the handler.
void UIRoom::OnTap(const TapEvent& tap) {
  if (const auto panel = GetPanel(); panel && IsForInterface(_room.Get(), *panel, tap.Position)) return;
  if (Screen::Blur()) return;  // that is what it was for
  const auto now = Clock::Current().UtcNow();
  if (_lastTap && now - *_lastTap < DoubleTapTime && Settings::DoubleTapToHideUI.Get()) {
    _lastTap.reset();
    return Signal::Dispatch(Signals::ToggleUIVisibilityRequested());
  }
  _lastTap = now;
  if (_gestureHandler) _gestureHandler->HandleTap(tap);
}

void UIRoom::ListenToSpeech() {
  // The event type can't be deduced from a lambda that becomes a std::function, so the calls below
  // name it through operator().
  auto listen = [this]<class S>(std::function<void(const S&)> show) {
    _listening.push_back(Signal::AddListener<S>([this, show](const S& event) {
      if (_room) show(event);
    }));
  };
  listen.operator()<ChatEvent>([this](auto& event) {
    const bool isSpoken = event.Type != ChatMessageType::Tip && event.Type != ChatMessageType::System;
    // Blocking hides what others say; the local player's own words are shown in any case, but
    // without the sound.
    if (!isSpoken || !event.From || (!event.From->IsLocal() && event.From->IsBlocked())) return;
    if (auto* bubble = UIChatBubble::Get(*_world, *event.From)) bubble->AddEvent(event);
    if (!event.From->IsLocal()) PlayReceived(event.SoundOverride);
  });
  listen.operator()<PlayerToBotChatEvent>([this](auto& event) {
    if (auto* bubble = UIChatBubble::Get(*_world, *event.From)) {
      // The bubble has no overload for this event, so it is turned into an ordinary chat event
      // from the same player.
      bubble->AddEvent(ChatEvent{.From = event.From, .FromName = event.From->Name(), .Message = event.Message,
                                 .ReceivedAt = event.ReceivedAt});
    }
    PlayReceived({});
  });
  listen.operator()<BotChatEvent>([this](auto& event) { ShowAt(event.Transform.Get(), event); });
  listen.operator()<ChatBubbleEvent>([this](auto& event) { ShowAt(event.Transform.Get(), event); });
  listen.operator()<ChatIndicatorEvent>([this](auto& event) {
    if (auto* place = event.Transform.Get()) UIChatBubble::Get(*_world, *place).SetIndicator(event.Status);
  });
  listen.operator()<Signals::PlayerJoinedRoom>([this](auto& signal) { ShowIfBusy(signal.Player); });
  listen.operator()<Signals::PlayerStatusChanged>([this](auto& signal) {
    auto* bubble = signal.Player ? UIChatBubble::Get(*_world, *signal.Player) : nullptr;
    if (bubble) bubble->SetIndicator(signal.NewStatus);
  });
}

// Who types or speaks already.
void UIRoom::ShowIfBusy(VirtualWorld::IPlayer* player) {
  using enum VirtualWorld::PlayerStatus;
  if (player && (player->Status() == Typing || player->Status() == Voice)) UIChatBubble::Get(*_world, *player);
}

// Just the bubble depends on the place: if that is gone, the sound is still played.
template <class E>
void UIRoom::ShowAt(Engine::Node* place, const E& event) {
  if (place) UIChatBubble::Get(*_world, *place).AddEvent(event);
  PlayReceived(event.SoundOverride);
}

bool UIRoom::HasIndicators() const {
  // Looks at the bubbles first, then at those direct children of _indicators that are a UIWorld
  // with something in it. An empty UIWorld or a child of another type doesn't count.
  return !_world->Elements().empty() || std::ranges::any_of(_indicators->Children(), [](auto& signs) {
    const auto* world = dynamic_cast<const UIWorld*>(signs.get());
    return world && !world->Elements().empty();
  });
}

Task<Ref<const Engine::Picture>> UIRoom::Snapshot(bool includeIndicators) {
  std::vector<Ref<VisualElement>> shown{_view.Get()};
  if (includeIndicators) shown.insert(shown.end(), {_indicators.Get(), _world});
  // Has to stay a local of the coroutine: it must live until the capture has finished, so it can't
  // be a temporary that ends before the await.
  const OnlyVisible only(std::move(shown));
  co_return co_await CaptureScreen();
}

}  // namespace Vaziza::UI
