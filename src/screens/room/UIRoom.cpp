#include "screens/room/UIRoom.h"

#include "app/UIApplication.h"
#include "core/signals/RoomSignals.h"
#include "engine/ui/Image.h"
#include "screens/room/UIChatBubble.h"
#include "ui/UIWorld.h"
#include "ui/VisualElementExtensions.h"
#include "ui/gestures/GestureRecognizer.h"
#include "ui/gestures/Gestures.h"
#include "world2d/ChatEvent.h"
#include "world2d/IPlayer.h"
#include "world2d/Room2D.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoom, UIView)

using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::Room2D;

void UIRoom::Bind() {
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<TapGesture>()).Add(std::make_shared<DragPinchGesture>(5));
  gestures->AttachTo(*this);
  RegisterCallback<TapEvent>([this](auto& tap) { OnTap(tap.Position); }).Keep();
  RegisterCallback<PinchGestureBegan>([this](auto&) {
    if (_gestureHandler) _gestureHandler->HandlePinchBegan();
  }).Keep();
  RegisterCallback<PinchGestureChanged>([this](auto& pinch) {
    if (_gestureHandler) _gestureHandler->HandlePinchChanged(pinch);
  }).Keep();
  RegisterCallback<PinchGestureEnded>([this](auto& pinch) {
    if (_gestureHandler) _gestureHandler->HandlePinchEnded(pinch);
  }).Keep();
  RegisterCallback<Engine::WheelEvent>([this](auto& wheel) {
    if (_gestureHandler) _gestureHandler->HandleScrollWheel(wheel.delta.y);
  }).Keep();

  _listening.push_back(Signal::AddListener<Signals::RoomLoaded>(
      [this](auto& signal) { SetRoom(dynamic_cast<Room2D*>(signal.Room)); }));
  _listening.push_back(Signal::AddListener<Signals::RoomUnloading>([this](auto&) { SetRoom(nullptr); }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) { OnChat(event); }));
  _listening.push_back(Signal::AddListener<Signals::PlayerStatusChanged>([this](auto& signal) {
    if (_room && signal.Player) UIChatBubble::Get(*_world, *signal.Player)->SetIndicator(signal.NewStatus);
  }));
  SetRoom(dynamic_cast<Room2D*>(VirtualWorld::Room::Current()));
}

void UIRoom::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_room) _room->SetRenderTarget(_view.Get());
}

void UIRoom::SetRoom(Room2D* room) {
  if (room == _room) return;
  if (_room) _room->SetRenderTarget(nullptr);
  _view->SetTexture(nullptr);
  _room = room;
  _world->SetRoom(room);
  _gestureHandler.reset();
  if (!room) return;
  _gestureHandler.emplace(*room, *this);
  room->SetRenderTarget(_view.Get());
}

void UIRoom::OnTap(Vector2 position) {
  if (UIApplication::Blur() || !_gestureHandler) return;
  _gestureHandler->HandleTap(position);
}

void UIRoom::OnChat(const ChatEvent& event) {
  const bool isSpoken = event.Type != ChatMessageType::Tip && event.Type != ChatMessageType::System;
  if (!_room || !event.From || !isSpoken || (!event.From->IsLocal() && event.From->IsBlocked())) return;
  UIChatBubble::Get(*_world, *event.From)->AddEvent(event);
}

}  // namespace Vaziza::UI
