#include "screens/closet/UIClosetStage.h"

#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/Pet.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "device/gestures/DragPinchGesture.h"
#include "engine/FrameLoop.h"
#include "items/ProfileBackground.h"
#include "l10n/RightToLeft.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "screens/people/UILiveAvatar.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImageProviders.h"

namespace Vaziza::UI {

VIEW_CLASS(UIClosetStage, UIView)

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

// --- The stage

void UIClosetStage::Bind() {
  _background->SetScaling(Engine::ScaleMode::ScaleAndCrop);
  RegisterGesture(*this, std::make_shared<DragPinchGesture>(5.0f));
  const auto move = [this](const PinchFields& pinch) {
    auto moved = _now;
    moved.Feet += pinch.DeltaPosition;
    if (pinch.Scale > 0) {
      const float before = std::exchange(_pinchScale, pinch.Scale);  // which is 1 again once a finger is lifted
      if (pinch.IsPinching) moved = moved.ZoomedAt(WorldToLocal(pinch.Position), pinch.Scale / before);
    }
    _isZoomed = true;
    Place(moved, 0);
  };
  RegisterCallback<PinchGestureBegan>([this, move](auto& pinch) {
    _pinchScale = 1;
    if (!pinch.IsPinching) move(pinch);  // in a slow frame, a finger goes far before it is known to drag
  }).Keep();
  RegisterCallback<PinchGestureChanged>([move](auto& pinch) { move(pinch); }).Keep();
  RegisterCallback<PinchGestureEnded>([this](auto& pinch) {
    Place(_now.Within(_whole, _size, WorldToLocal(pinch.Position)), 0.1f);
  }).Keep();
  RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& wheel) {
    constexpr float step = 1.1f;
    wheel.StopPropagation();  // the list beside it stays where it is
    Zoom(wheel.mousePosition, wheel.delta.y < 0 ? step : 1 / step, 0.1f);
  }).Keep();
  RegisterPressCallback(*this, [this](PressEvent& press) { OnTap(press.Position); }, PressEffect::NONE);
}

void UIClosetStage::OnTap(Vector2 panelPosition) {
  const double now = Engine::FrameLoop::Current().Time().now;
  constexpr double doubleTap = 0.5;
  const bool isSecond = now - std::exchange(_lastTap, now) < doubleTap;
  if (!isSecond) return;
  _lastTap = 0;  // a third one begins anew
  if (_isZoomed) Rest(0.2f);
  else Zoom(panelPosition, 2, 0.2f);
}

void UIClosetStage::Zoom(Vector2 panelPosition, float factor, float seconds) {
  _isZoomed = true;
  const Vector2 point = WorldToLocal(panelPosition);
  Place(_now.ZoomedAt(point, factor).Within(_whole, _size, point), seconds);
}

void UIClosetStage::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const auto size = Layout().Size();
  if (!IsBound() || !(size.x > 0 && size.y > 0) || size == _size) return;
  const bool isFirst = _size == Vector2();
  _size = size;
  if (!isFirst) Place(_now, 0);  // as it was, on the larger stage
  Rest(isFirst ? 0 : 0.4f);
}

void UIClosetStage::Rest(float seconds) {
  _isZoomed = false;
  if (_size == Vector2()) return;
  constexpr float air = 40;  // heads are clear of the buttons, which meet in the middle of a narrow window
  const float top = Screen::SafeArea().Top + air;
  _whole = StagePlacement::WholeFigure(_size, top);
  if (_hasPet && !_isPetAlone) _whole = _whole.BesidePet(_size.x, Localization::RightToLeft::IsEnabled());
  Place(_isNear ? _whole.Near(top, _face).Within(_whole, _size) : _whole, seconds);
}

// What is behind them, and the tile, are drawn for the whole figure, and moved with it.
void UIClosetStage::Place(const StagePlacement& placement, float seconds) {
  _now = placement;
  const auto& [feet, scale] = placement;
  _avatar->Frame({.Height = _size.y / scale, .Ground = (_size.y - feet.y) / scale, .Center = (_size.x / 2 - feet.x) / scale},
                 seconds);
  const float factor = scale / _whole.Scale;
  const Vector2 corner = feet - _whole.Feet * factor;
  _backdrop->EnableInClassList("closet-stage__backdrop--moving", seconds > 0);
  _backdrop->Style().SetScale(Engine::Scale(Vector2{factor, factor}));
  _backdrop->Style().SetTranslate(Engine::Translate{corner.x, corner.y});
  _tile->Style().SetLeft(_whole.Feet.x);
  _tile->Style().SetTop(_whole.Feet.y);
}

void UIClosetStage::SetNear(bool isNear) {
  if (std::exchange(_isNear, isNear) != isNear || _isZoomed) Rest(0.5f);
}

void UIClosetStage::FindFace(const Outfit& outfit) {
  _findingFace.Run([this, outfit](Newest::Turn turn) -> Task<> {
    const float pixelsPerUnit = 1 / Module::Get<ICharacterManager>().HumanoidSkeleton()->Scale();
    const auto face = co_await LoadFaceOffset(outfit) * pixelsPerUnit;
    if (!turn.IsNewest() || std::exchange(_face, face) == face) co_return;
    if (_isNear && !_isZoomed) Rest(0.5f);
  });
}

void UIClosetStage::Show(const Outfit& outfit) {
  FindFace(outfit);
  const auto clothing = [&] { return std::make_shared<const Outfit>(outfit.WithPet(nullptr)); };
  if (!_model) {
    _model = std::make_shared<User>("", "");
    _model->Outfit = clothing();
    _avatar->Show(_model);
  } else if (outfit.Clothing() != _model->Outfit->Clothing()) {
    _model->UpdateOutfit(clothing());
    _avatar->PlayOnce("dress-up-turn");  // they look at what is new
    PlayOnceDressed();
  }
  _avatar->ShowPet(outfit.Pet(), Localization::RightToLeft::IsEnabled());
  const bool hasPet = outfit.Pet() != nullptr;
  if (std::exchange(_hasPet, hasPet) != hasPet && !_isZoomed) Rest(0.4f);
}

// Whoever taps quickly hears the last piece alone.
void UIClosetStage::PlayOnceDressed() {
  _dressing = Schedule([this] {
    if (_avatar->IsDressing()) return;
    PlaySound("shop/Dress");
    _dressing.Close();
  }, {.delay = 0.1, .every = 0.05});
}

void UIClosetStage::ShowPetAlone(const Ref<const PetEntity>& pet) {
  _isPetAlone = pet != nullptr;
  _avatar->SetDisplay(!pet);
  _pet->SetDisplay(pet != nullptr);
  if (!_isZoomed) Rest(0.4f);
  if (pet) _pet->Load(std::make_shared<PetImageProvider>(pet, ItemImageOptions{.quality = ImageQuality::Ultra}));
  else _pet->Unload();
}

void UIClosetStage::Look(IsoDirection direction) { _avatar->Play({.AnimationId = "idle", .FaceDirection = direction}); }

void UIClosetStage::ShowBackground(Ref<const ProfileBackground> background) {
  if (!background) background = DefaultLookBackgrounds::Default();
  if (const auto color = ProfileBackground::FindColor(background->Id)) {
    _background->Unload();
    _background->Style().SetBackgroundColor(*color);
  } else {
    _background->Load(background->GetImageUrl(Screen::DisplayResolutionTier()), {.resizeMode = ImageResizeMode::ScaleToFill});
  }
}

}  // namespace Vaziza::UI
