#include "screens/calls/UIActiveVoiceCallHud.h"

#include "device/gestures/DragGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/Panel.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/calls/CallBanners.h"
#include "screens/calls/CallOpener.h"
#include "screens/room/WhereTheyStand.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;

VIEW_CLASS(UIActiveVoiceCallHud, UIView)

namespace {
constexpr int QuietRing = 3;
constexpr float FaceSize = 48;
constexpr float SideGap = 8;
}

void UIActiveVoiceCallHud::Bind() {
  BindPress(*_callHead, [] {
    if (const auto call = Module::Get<VoiceCallManager>().CurrentCall()) OpenVoiceCall({.CallId = call->Id});
  });
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<DragGesture>(5.0f));
  gestures->AttachTo(*_callHead);
  _callHead->RegisterCallback<DragGestureBegan>([this] { _dragStart = _offset; }).Keep();
  _callHead->RegisterCallback<DragGestureChanged>([this](DragGestureChanged& drag) {
    Drag(WorldToLocal(drag.Position) - WorldToLocal(drag.StartPosition));
  }).Keep();

  for (VisualElement* each : {static_cast<VisualElement*>(this), _callHead.Get().get()}) {  // the window is another one
    each->RegisterCallback<Engine::GeometryChangedEvent>([this] { Place(); }).Keep();
  }

  _quietSoon.OnReady = [this] {
    ShowUser(User::Local());
    SetRing(QuietRing);
  };
  _listening.push_back(Signal::AddListener<Signals::ActiveVoiceCallChanged>([this](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    const auto& calls = *VoiceCallManager::Instance();
    if (!calls.CurrentCall() || signal.Channel != calls.CurrentChannel()) return;
    ShowSpeaker(signal.LoudestSpeaker([&](auto& id) { return calls.CurrentCall()->IsMuted(id); }));
  }));
  _listening.push_back(Signal::AddListener<PopupsChanged>([this](auto&) { Schedule([this] { Update(); }).Keep(); }));
  _listening.push_back(Signal::AddListener<RoomCovered>(
      [this](auto& signal) { _callHead->EnableInClassList("beside-sheet", signal.IsCovered); }));
  _listening.push_back(ShowCallBanners());
  Update();
}

void UIActiveVoiceCallHud::OnDispose() { _listening.clear(); }

void UIActiveVoiceCallHud::Update() {
  const auto* calls = VoiceCallManager::Instance();
  const bool isInCall = calls && calls->CurrentCall();
  _callHead->SetDisplay(isInCall && !IsBehindDialog());
  if (!isInCall) return;
  ShowUser(User::Local());
  SetRing(QuietRing);
}

bool UIActiveVoiceCallHud::IsBehindDialog() const {
  const auto dialog = GetPanel() ? TopmostDialog(*GetPanel()->VisualTree()) : nullptr;
  const auto* popup = dynamic_cast<const UIPopup*>(dialog.get());
  const bool isPage = dialog && ((popup && popup->IsFullScreen()) || dialog->Q<UINavigationController>());
  return dialog && !isPage;
}

void UIActiveVoiceCallHud::ShowSpeaker(const SpeakingUser* speaker) {
  if (!speaker) return;
  _quietSoon.Start();  // from the last word on
  if (const auto user = User::Find(speaker->Id)) ShowUser(user);
  SetRing(QuietRing + int(std::nearbyint(speaker->NormalizedVolume() * 5)));
}

void UIActiveVoiceCallHud::ShowUser(const Ref<User>& user) {
  if (!user || std::exchange(_shown, user) == user) return;
  _avatar->Load(user);
}

void UIActiveVoiceCallHud::SetRing(int width) {
  if (std::exchange(_ringWidth, width) == width) return;
  const float scale = 1 + 2 * float(width) / FaceSize;
  _ring->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

void UIActiveVoiceCallHud::Drag(Vector2 distance) {
  _wanted = _dragStart + distance;
  Place();
}

// Along the nearer side, and nowhere out of reach. In the middle it stays until it is moved away.
void UIActiveVoiceCallHud::Place() {
  const auto head = _callHead->Layout(), area = Layout();
  const float side = area.width - head.width - 2 * head.x;  // the way to the other one
  if (!(area.width > 0)) return;
  if (std::abs(side) > 2) _offset.x = std::abs(_wanted.x - side) < std::abs(_wanted.x) ? side : 0;
  else _offset.x = std::hypot(_wanted.x, _wanted.y) < head.width ? 0 : std::copysign(head.x - SideGap, _wanted.x);
  _offset.y = std::clamp(_wanted.y, -head.y, std::max(-head.y, area.height - head.y - head.height));
  _callHead->Style().SetTranslate(Engine::Translate{_offset.x, _offset.y});
}

}  // namespace Vaziza::UI
