#include "screens/people/UILiveAvatar.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "device/Screen.h"
#include "device/gestures/DragPinchGesture.h"
#include "engine/FrameLoop.h"
#include "engine/ui/Image.h"
#include "items/ProfileBackground.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "shop/ShopSignals.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "world/Scenes.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/Pet2D.h"
#include "world2d/scenes/AvatarRoom.h"

namespace Vaziza::UI {

using VirtualWorld::AvatarShot;

VIEW_CLASS(UILiveAvatar, UIView)
VIEW_CLASS(UIStage, UIView)

static float UnitsPerPixel() { return Module::Get<ICharacterManager>().HumanoidSkeleton()->Scale(); }

void UILiveAvatar::OnCreated() {
  UIView::OnCreated();
  _picture = Engine::Make<Engine::Image>();
  _picture->AddToClassList("overlay");
  _picture->SetPicking(Engine::PickingMode::Ignore);
  _picture->RegisterCallback<Engine::GeometryChangedEvent>([this] { ComeNear(); }).Keep();
  AddPhysical(_picture);
}

void UILiveAvatar::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    if (_avatar && update.User == _user && update.OutfitChanged()) _avatar->SetOutfit({OutfitWithBody(_user->Outfit)});
  });
  ListenWhileDisplayed<Signals::AvatarViewDeactivateRequest>([this](auto&) { Leave(); });
  ListenWhileDisplayed<Signals::AvatarViewUpdateVisibilityRequest>([this](auto&) { Enter(); });
  Enter();
}

void UILiveAvatar::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  Leave();
}

void UILiveAvatar::Show(const Ref<User>& user) {
  if (std::exchange(_user, user) == user) return;
  Leave();
  if (IsDisplayed()) Enter();
}

void UILiveAvatar::Play(const Pose& pose) {
  if (std::exchange(_pose, pose) != pose) Move();
}

void UILiveAvatar::Hold(std::optional<float> moment) {
  if (std::exchange(_held, moment) != moment) Move();
}

void UILiveAvatar::Move() {
  if (!_avatar) return;
  _movement.Cancel();
  _avatar->Look(_pose.FaceDirection);
  const bool isIdle = _pose.AnimationId == "idle" || _pose.AnimationId.empty();
  if (isIdle && !_held) return _avatar->SetUsualBehaviour(VirtualWorld::IdleWithBreaks());
  _avatar->SetUsualBehaviour(VirtualWorld::StandStill());
  _movement.Run([this, name = isIdle ? "idle" : _pose.AnimationId](Newest::Turn turn) -> Task<> {
    const auto skeleton = Module::Get<ICharacterManager>().HumanoidSkeleton();
    const auto movement = co_await CharacterAnimation::LoadAsync(skeleton, name);
    if (!turn.IsNewest() || !_avatar) co_return;
    // What loops already isn't begun anew.
    _avatar->PlayAnimation(
        movement, {.loop = !_held, .timeScale = _held ? 0.0f : 1.0f, .normalizedTime = _held.value_or(0)});
  });
}

void UILiveAvatar::ShowPet(const Ref<const PetEntity>& pet, bool isOnTheRight) {
  const bool hasMoved = std::exchange(_isPetOnTheRight, isOnTheRight) != isOnTheRight;
  if (std::exchange(_pet, pet) != pet || hasMoved) PlacePet();
}

void UILiveAvatar::PlacePet() {
  if (!_avatar) return;
  _avatar->SetPet(_pet, true);
  auto* pet = _avatar->Pet();
  if (!pet) return;
  pet->Owner().SetPosition(_scene->Owner().ToWorld(Vector3{_isPetOnTheRight ? 80.0f : -80.0f, -8, 0} * UnitsPerPixel()));
  pet->Rig().SetRenderShadow(false);
}

float UILiveAvatar::Moment() const { return _avatar ? _avatar->Rig().AnimationNormalizedTime() : 0; }

void UILiveAvatar::Enter() {
  const auto* scenes = Scenes::Instance();
  const auto stage = scenes && CharacterManager::Instance() ? Scenes::Find(scenes->avatar) : nullptr;
  if (_scene || !_user || !stage) return;
  _scene = &VirtualScene::Instantiate<VirtualWorld::AvatarRoom>(*stage);
  _avatar = &_scene->AddCharacter({OutfitWithBody(_user->Outfit)}, {}, SeenQuality());
  _avatar->Rig().SetRenderShadow(false);
  _avatar->Rig().SetForceFrontDuringFrontOnlyAnimations(true);
  PlaceCamera();
  _scene->MarkLoaded();
  _scene->SetRenderTarget(_picture);
  Move();
  PlacePet();
}

void UILiveAvatar::PlayOnce(std::string animationId) {
  if (!_avatar) return;
  _avatar->Execute(std::make_unique<VirtualWorld::Animate>(std::move(animationId), VirtualWorld::Animate::Options{}));
}

bool UILiveAvatar::IsDressing() const { return _avatar && _avatar->Rig().IsOutfitLoading(); }

void UILiveAvatar::Frame(const Framing& framing) {
  if (std::exchange(_framing, framing) != framing && _scene) PlaceCamera();
}

// In ordinary windows a quarter of the pixels do. They are there sooner, and still there when one comes back to the page.
ImageQuality UILiveAvatar::SeenQuality() const {
  const float pixels = _picture->Layout().height * Screen::DisplayScale() / _framing.Height;  // for each of the skeleton's
  return pixels > float(ImageQuality::Low) ? ImageQuality::High : ImageQuality::Low;
}

void UILiveAvatar::ComeNear() {
  if (_avatar && SeenQuality() == ImageQuality::High) _avatar->Rig().SetQuality(ImageQuality::High);
}

void UILiveAvatar::PlaceCamera() {
  ComeNear();
  const auto [height, ground, center] = _framing;
  for (auto shot : {AvatarShot::Default, AvatarShot::Landscape}) {
    auto& camera = _scene->CameraOf(shot);
    auto state = camera.SaveState();
    state.Zoom = height * UnitsPerPixel();
    state.Offset = Vector3{center, height / 2 - ground, 0} * UnitsPerPixel();
    camera.BlendTo(state, 0);
  }
}

void UILiveAvatar::Leave() {
  _movement.Cancel();
  if (_scene) _scene->Dispose();
  _scene = {};
  _avatar = {};
}

// --- Places

StagePlacement StagePlacement::WholeFigure(Vector2 size, float top) {
  constexpr float below = 86;  // the tile, and what laps over the stage
  const float ground = std::max(size.y - below, top + 1);
  return {{size.x / 2, ground}, (ground - top) / FigureHeight};
}

StagePlacement StagePlacement::BesidePet(float width, bool isOnTheRight) const {
  constexpr float buttons = 64, reach = 138;  // of the pet, to the tip of its tail, in pixels of the skeleton
  const float room = std::max(buttons + reach * Scale, width / 2);
  return {{isOnTheRight ? width - room : room, Feet.y}, Scale};
}

StagePlacement StagePlacement::Near(float top, Vector2 face) const {
  constexpr float nearer = 2.6f, air = 28;
  const float scale = Scale * nearer;
  return {{Feet.x - scale * face.x, top + air + scale * (FigureHeight + face.y)}, scale};
}

StagePlacement StagePlacement::ZoomedAt(Vector2 point, float factor) const {
  return {point + (Feet - point) * factor, Scale * factor};
}

StagePlacement StagePlacement::Within(const StagePlacement& whole, Vector2 size, Vector2 point) const {
  constexpr float nearest = 4;
  const float factor = std::clamp(Scale / whole.Scale, 1.0f, nearest);
  const Vector2 feet = ZoomedAt(point, whole.Scale * factor / Scale).Feet;
  // The corner of what is behind them lies here, and its other corner so much further.
  const Vector2 corner = feet - whole.Feet * factor, room = size * (1 - factor);
  return {{feet.x + std::clamp(corner.x, room.x, 0.0f) - corner.x, feet.y + std::clamp(corner.y, room.y, 0.0f) - corner.y},
          whole.Scale * factor};
}

StagePlacement StagePlacement::From(const StagePlacement& whole) const {
  return {(Feet - whole.Feet) / whole.Scale, Scale / whole.Scale};
}

StagePlacement StagePlacement::On(const StagePlacement& whole) const {
  return {whole.Feet + Feet * whole.Scale, whole.Scale * Scale};
}

// --- The stage

void UIStage::Bind() { _background->SetScaling(Engine::ScaleMode::ScaleAndCrop); }

void UIStage::LetZoom() {
  _canZoom = true;
  RegisterGesture(*this, std::make_shared<DragPinchGesture>(5.0f));
  const auto move = [this](const PinchFields& pinch) {
    auto moved = _now;
    moved.Feet += pinch.DeltaPosition;
    if (pinch.Scale > 0) {
      const float before = std::exchange(_pinchScale, pinch.Scale);  // which is 1 again once a finger is lifted
      if (pinch.IsPinching) moved = moved.ZoomedAt(WorldToLocal(pinch.Position), pinch.Scale / before);
    }
    Move(moved, 0);
  };
  RegisterCallback<PinchGestureBegan>([this, move](auto& pinch) {
    _pinchScale = 1;
    _now = _shown.now;  // whatever is on its way stays below the finger
    if (!pinch.IsPinching) move(pinch);  // in a slow frame, a finger goes far before it is known to drag
  }).Keep();
  RegisterCallback<PinchGestureChanged>([move](auto& pinch) { move(pinch); }).Keep();
  RegisterCallback<PinchGestureEnded>([this](auto& pinch) {
    Move(_now.Within(_whole, _size, WorldToLocal(pinch.Position)), 0.1f);
  }).Keep();
  RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& wheel) {
    constexpr float step = 1.1f;
    wheel.StopPropagation();  // the list beside it stays where it is
    Zoom(wheel.mousePosition, wheel.delta.y < 0 ? step : 1 / step, 0.1f);
  }).Keep();
  RegisterPressCallback(*this, [this](PressEvent& press) { OnTap(press.Position); }, PressEffect::NONE);
}

void UIStage::OnTap(Vector2 panelPosition) {
  const double now = Engine::FrameLoop::Current().Time().now;
  constexpr double doubleTap = 0.5;
  const bool isSecond = now - std::exchange(_lastTap, now) < doubleTap;
  if (!isSecond) return;
  _lastTap = 0;  // a third one begins anew
  if (!IsNearer()) return Zoom(panelPosition, 2, 0.2f);
  _isZoomed = false;
  Rest(0.2f);
}

bool UIStage::IsNearer() const { return _isZoomed && _nearer.Scale > 1.001f; }

void UIStage::Zoom(Vector2 panelPosition, float factor, float seconds) {
  const Vector2 point = WorldToLocal(panelPosition);
  Move(_now.ZoomedAt(point, factor).Within(_whole, _size, point), seconds);
}

void UIStage::Move(const StagePlacement& placement, float seconds) {
  _isZoomed = true;
  _nearer = placement.From(_whole);
  Place(placement, seconds);
}

void UIStage::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const auto size = Layout().Size();
  if (!IsBound() || !(size.x > 0 && size.y > 0) || size == _size) return;
  const bool isFirst = _size == Vector2();
  _size = size;
  if (!isFirst) Place(_now, 0);  // as it was, on the larger stage
  Rest(isFirst ? 0 : 0.4f);
}

void UIStage::Place(const StagePlacement& placement, float seconds) {
  _now = placement;
  _gliding.Stop();
  _from = _shown;
  const bool isFirst = _shown.whole == StagePlacement();
  if (isFirst || !_canZoom || !(seconds > 0)) return SetProgress(1);
  const auto self = std::static_pointer_cast<UIStage>(Share());
  _gliding = UIAnimation::Interactive(TweenOf<&UIStage::Progress, &UIStage::SetProgress>(self, 0, 1))
                 .Duration(seconds)
                 .EaseInOutCubic()
                 .AutoStop()
                 .Play();
}

void UIStage::Arrive() {
  _gliding.Stop();
  SetProgress(1);
}

// What is behind them, and the tile, are drawn for the whole figure, and moved with it.
void UIStage::SetProgress(float progress) {
  _progress = progress;
  const auto between = [&](const StagePlacement& from, const StagePlacement& to) {
    return StagePlacement{Lerp(from.Feet, to.Feet, progress), std::lerp(from.Scale, to.Scale, progress)};
  };
  _shown = {between(_from.whole, _whole), between(_from.now, _now)};
  const auto& [feet, scale] = _shown.now;
  _avatar->Frame(
      {.Height = _size.y / scale, .Ground = (_size.y - feet.y) / scale, .Center = (_size.x / 2 - feet.x) / scale});
  const float factor = scale / _shown.whole.Scale;
  const Vector2 corner = feet - _shown.whole.Feet * factor;
  _backdrop->Style().SetScale(Engine::Scale(Vector2{factor, factor}));
  _backdrop->Style().SetTranslate(Engine::Translate{corner.x, corner.y});
  PlaceTile(_shown.whole);
}

void UIStage::PlaceTile(const StagePlacement& whole) {
  _tile->Style().SetTranslate(Engine::Translate{whole.Feet.x, whole.Feet.y});
}

void UIStage::ShowBackground(Ref<const ProfileBackground> background) {
  if (!background) background = DefaultLookBackgrounds::Default();
  if (const auto color = ProfileBackground::FindColor(background->Id)) {
    _background->Unload();
    _background->Style().SetBackgroundColor(*color);
  } else {
    _background->Load(background->GetImageUrl(Screen::DisplayResolutionTier()), {.resizeMode = ImageResizeMode::ScaleToFill});
  }
}

}  // namespace Vaziza::UI
