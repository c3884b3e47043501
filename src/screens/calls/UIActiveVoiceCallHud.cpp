/*
 * Keeps a floating head on screen during a call, showing who speaks and letting the user drag it
 * aside. Signals about the call and the popups lead to Update, which decides whether the head is
 * seen; signals about speakers lead to ShowSpeaker, which sets face and ring until half a second
 * of silence brings back the user's own. Drags only record a wanted offset: Place turns it into
 * the real one, and runs again whenever the layout changes and twice a second while the head is
 * displayed.
 */
#include "screens/calls/UIActiveVoiceCallHud.h"

#include "device/Screen.h"
#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/Panel.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/calls/CallBanners.h"
#include "screens/calls/CallOpener.h"
#include "screens/calls/FreePlace.h"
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
  // A head that only stepped aside by itself starts from zero, so that Place measures how far the
  // finger went and not how far the head had already shifted.
  FollowDrag(*_callHead, {
    .begin = [this](auto&) { _dragStart = _isMoved ? _offset : Vector2(); },
    .move = [this](auto& drag) { Drag(WorldToLocal(drag.Position) - WorldToLocal(drag.StartPosition)); },
  });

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
  _listening.push_back(Schedule([this] {  // pages come and go below it, and what stands on them
    if (_callHead->IsDisplayed()) Place();
  }, {.every = 0.5}));
  _listening.push_back(ShowCallBanners());
  // The signals tell only of changes, so a call that is already running is picked up here.
  Update();
}

void UIActiveVoiceCallHud::OnDispose() { _listening.clear(); }

void UIActiveVoiceCallHud::Update() {
  const auto* calls = VoiceCallManager::Instance();
  const bool isInCall = calls && calls->CurrentCall();
  const auto dialog = GetPanel() ? TopmostDialog(*GetPanel()->VisualTree()) : nullptr;
  const auto* popup = dynamic_cast<const UIPopup*>(dialog.get());
  // A full-screen popup or a dialog with its own navigation counts as a page, over which the head
  // stays; with another dialog on top it is hidden.
  const bool isPage = dialog && ((popup && popup->IsFullScreen()) || dialog->Q<UINavigationController>());
  _callHead->SetDisplay(isInCall && (!dialog || isPage));
  _callHead->EnableInClassList("over-page", isPage && !Screen::IsLandscape());
  if (!isInCall) return;
  ShowUser(User::Local());
  SetRing(QuietRing);
}

void UIActiveVoiceCallHud::ShowSpeaker(const SpeakingUser* speaker) {
  if (!speaker) return;
  _quietSoon.Start();  // from the last word on
  // If the speaker isn't found, the face before stays, but the ring still follows the voice.
  if (const auto user = User::Find(speaker->Id)) ShowUser(user);
  // A volume of 0.4 gives 3 + 2 = 5, and full volume 3 + 5 = 8.
  SetRing(QuietRing + int(std::nearbyint(speaker->NormalizedVolume() * 5)));
}

void UIActiveVoiceCallHud::ShowUser(const Ref<User>& user) {
  if (!user || std::exchange(_shown, user) == user) return;
  _avatar->Load(user);
}

void UIActiveVoiceCallHud::SetRing(int width) {
  if (std::exchange(_ringWidth, width) == width) return;
  // The ring widens on both sides, hence twice the width: 3 gives 1 + 6 / 48 = 1.125.
  const float scale = 1 + 2 * float(width) / FaceSize;
  _ring->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

void UIActiveVoiceCallHud::Drag(Vector2 distance) {
  _wanted = _dragStart + distance;
  Place();
}

// Along the nearer side, and nowhere out of reach. In a header it stands where nothing else does until it is moved away.
void UIActiveVoiceCallHud::Place() {
  const auto head = _callHead->Layout(), area = Layout();
  // Without a width there is nothing to place by; put this way, the test turns away NaN as well.
  if (!(area.width > 0)) return;
  // Mirrors the left margin: with an area of 400 and a head 64 wide at x 16 this is 304, which
  // leaves 16 on the right too.
  const float side = area.width - head.width - 2 * head.x;  // the way to the other one
  const bool isInHeader = head.y < head.height;
  // In a header the head counts as moved only once it is wanted at least its own width away;
  // dragged back closer than that, it finds its own place again.
  const bool wasMoved = std::exchange(_isMoved, !isInHeader || std::hypot(_wanted.x, _wanted.y) >= head.width);
  const Rect face{head.x, head.Center().y - FaceSize / 2, head.width, FaceSize};  // with room for a finger
  if (!isInHeader) {
    _offset.x = std::abs(_wanted.x - side) < std::abs(_wanted.x) ? side : 0;
  } else if (!_isMoved) {  // while a banner slides past there is nowhere
    const Rect itself{head.Center().x - FaceSize / 2, face.y, FaceSize, FaceSize};
    auto way = WayToFreePlace(*_callHead, LocalToWorld(face));
    if (!way) way = WayToFreePlace(*_callHead, LocalToWorld(itself));  // rather tight than over a button
    // With no free place the last offset is kept, unless it came from the finger; then the head
    // returns to where the layout puts it.
    _offset.x = way.value_or(wasMoved ? 0 : _offset.x);
  } else {
    // Both sides leave SideGap to the edge: for the head at x 16 in an area of 400 the offsets are
    // -8 and 312, so it spans 8 to 72 or 328 to 392.
    _offset.x = _wanted.x < side / 2 ? SideGap - head.x : side + head.x - SideGap;
  }
  // Keeps the head between top and bottom of the area. The inner max holds the upper limit at or
  // above the lower one, which std::clamp requires, even if the area is lower than the head.
  _offset.y = std::clamp(_wanted.y, -head.y, std::max(-head.y, area.height - head.y - head.height));
  _callHead->Style().SetTranslate(Engine::Translate{_offset.x, _offset.y});
}

}  // namespace Vaziza::UI
