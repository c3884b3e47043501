/*
 * Builds a box from textured quads, drops it into view, lets it be swung and torn open, and then
 * leaves the scene to the deck of cards that it derives from. Drop starts the fall and the loading
 * of pictures; until Fall sets _isThere, neither a drag nor SetSwipe moves the box. The input
 * methods store values such as _swipe, _torn, _angle and _shake, and OnUpdate makes the pose from
 * them in each frame. Open clears _isThere and runs GoAway, which hides the box before it tells
 * its caller.
 */
#include "screens/gacha/cards/GachaBox.h"

#include <numbers>

#include "base/ColorExtensions.h"
#include "content/ImageAsset.h"
#include "core/Async.h"
#include "core/tween/Easing.h"
#include "device/audio/PlaySound.h"
#include "engine/device/Plugins.h"
#include "items/RarityColors.h"

namespace Vaziza::UI {

using Engine::Material;
using Engine::NextFrame;
using Engine::Routine;

namespace {

constexpr Vector2 Size{2.1f, 2.8f};
constexpr float Thickness = 0.7f, StripHeight = 0.3f, StripAt = 0.72f;  // above the middle
constexpr float HoverTime = 1, FallTime = 0.9f;
constexpr float TearTime = 0.6f;
constexpr float HangsBelow = 3, MostSwing = 10, SwingPerHeight = 60, UnitsPerHeight = 2.5f;  // while it is held
constexpr float Patience = 4;  // seconds between two invitations

}  // namespace

// --- What it is made of

Engine::Renderer& GachaBox::AddPatch(Engine::Node& parent, Vector2 at, Vector2 size, float depth, Rect part) {
  // part is in texture coordinates, so that several patches can share one picture: the second of
  // four tabs has x 0.25 and width 0.25, which gives left 0.25 and right 0.5.
  const float x = size.x / 2, y = size.y / 2, left = part.x, right = part.x + part.width, bottom = part.y, top = part.y + part.height;
  const Engine::MeshVertex corners[] = {
      {{-x, -y, 0}, {left, bottom}}, {{x, -y, 0}, {right, bottom}}, {{x, y, 0}, {right, top}}, {{-x, y, 0}, {left, top}}};
  auto& renderer = parent.AddChild("Patch").Add<Engine::MeshRenderer>();
  renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}));
  renderer.SetMaterial(std::make_shared<Material>("Sprite"));
  renderer.Owner().SetLocalPosition({at.x, at.y, depth});
  return renderer;
}

void GachaBox::OnCreated() {
  CardDeck::OnCreated();
  _box = &Owner().AddChild("Box");
  // Whether this node is active decides who is in charge: the drag methods pass everything on to
  // CardDeck while it is not.
  _box->SetActive(false);
  const auto addSide = [this](Vector3 at, Vector3 angles, Vector2 size) {
    auto& side = AddPatch(*_box, {}, size, 0);
    side.Owner().SetLocalPosition(at);
    side.Owner().SetLocalRotation(Quaternion::Euler(angles));
    _sides.push_back(&side);
  };
  // The sides are centred at z 0.35 and turned by 90 degrees, so they reach from the front at 0 to
  // the full thickness of 0.7.
  const float half = Thickness / 2;
  addSide({-Size.x / 2, 0, half}, {0, 90, 0}, {Thickness, Size.y});
  addSide({Size.x / 2, 0, half}, {0, -90, 0}, {Thickness, Size.y});
  addSide({0, Size.y / 2, half}, {90, 0, 0}, {Size.x, Thickness});
  addSide({0, -Size.y / 2, half}, {-90, 0, 0}, {Size.x, Thickness});
  _front = &AddPatch(*_box, {}, Size, 0);
  _shine = &AddPatch(*_box, {}, Size, -0.005f);
  _shine->SetMaterial(std::make_shared<Material>("Gleam"));
  _shine->Owner().SetActive(false);
  _slit = &AddPatch(*_box, {0, StripAt}, {Size.x, StripHeight * 0.6f}, -0.01f);
  for (int i = 0; i < std::ssize(_tabs); ++i) {
    // Four tabs of 0.525 share the width of 2.1, with their centres at -0.7875, -0.2625, 0.2625
    // and 0.7875. OnUpdate computes the same places again.
    const float width = Size.x / float(_tabs.size());
    const Rect part{float(i) / float(_tabs.size()), 0, 1 / float(_tabs.size()), 1};
    _tabs[size_t(i)].Node = &AddPatch(*_box, {(float(i) + 0.5f) * width - Size.x / 2, StripAt}, {width, StripHeight}, -0.03f, part).Owner();
  }
  _flap = &_box->AddChild("Flap");
  // The node lies on the top edge and its patch hangs down from it, so turning the node swings the
  // patch about that edge like a hinge.
  _flap->SetLocalPosition({0, Size.y / 2, -0.02f});
  AddPatch(*_flap, {0, -0.25f}, {Size.x, 0.5f}, 0);
  _light = &AddQuad(*_box, "Light", {7, 7}, "Glow");
  _light->Owner().SetLocalPosition({0, StripAt, 1});
}

void GachaBox::Drop(const Shop::GachaBlindBox& look, std::function<void()> onReady) {
  const auto paint = [](Engine::Renderer& renderer, Color color) { renderer.Properties().SetColor(Material::MainColorId(), color); };
  const Color color = look.BoxColor.WithAlpha(1);
  for (auto* side : _sides) paint(*side, color);
  const auto paintPlain = [&](Engine::Renderer& renderer, const std::string& picture, float light) {
    // A part that has a picture keeps its colour property, or the texture that arrives later would
    // be tinted.
    if (picture.empty()) paint(renderer, ComposeWith(color, Color::White().WithAlpha(light)));
  };
  paintPlain(*_front, look.BoxImageUrl, 0.15f);
  paintPlain(*_flap->Children().front()->Get<Engine::Renderer>(), look.BoxFlapUrl, 0.3f);
  for (auto& one : _tabs) paintPlain(*one.Node->Get<Engine::Renderer>(), look.BoxTopTabUrl, 0.6f);
  paint(*_slit, look.InsideBoxColor.WithAlpha(1));
  paint(*_light, Color::White().WithAlpha(0));
  // look is only a reference here, so the task takes a copy: it goes on after Drop has returned.
  _loading = Async::Run([self = Engine::Handle(this), look]() -> Task<> {
    if (self) co_await self->LoadPictures(look);
  });
  auto& motion = *Engine::Plugins::Current().motion;
  motion.SetEnabled(true);
  // The motion sensor stays on until this connection is closed, which GoAway does once the box is
  // out of sight.
  _feeling = Connection([&motion] { motion.SetEnabled(false); });
  Run(Fall(std::move(onReady)));
}

// Boxes without pictures have their colours.
Task<> GachaBox::LoadPictures(Shop::GachaBlindBox look) {
  // The box may be gone after any co_await, so self is tested before its members are used again.
  const auto self = Engine::Handle(this);
  const auto load = [self](std::string url) -> Task<Ref<Engine::Texture>> {
    if (url.empty()) co_return nullptr;
    const auto picture = co_await ImageAsset::LoadAsync(url);
    if (!self || !picture) co_return nullptr;
    // The renderer is given only the texture, so the asset itself is held here.
    self->_pictures.push_back(picture);
    co_return picture->Texture();
  };
  const auto show = [](Engine::Renderer& renderer, const Ref<Engine::Texture>& texture) {
    if (texture) renderer.Properties().SetTexture(Material::MainTextureId(), texture);
  };
  // The pictures load one after the other, and none is shown before all four attempts are over. An
  // empty address or a load without a result gives null, and show then leaves the part as it is.
  const auto front = co_await load(look.BoxImageUrl), tab = co_await load(look.BoxTopTabUrl), flap = co_await load(look.BoxFlapUrl);
  const auto shine = co_await load(look.BoxReflectionMaskUrl);
  if (!self) co_return;
  show(*_front, front);
  show(*_shine, shine);
  _shine->Owner().SetActive(shine != nullptr);
  for (auto& one : _tabs) show(*one.Node->Get<Engine::Renderer>(), tab);
  show(*_flap->Children().front()->Get<Engine::Renderer>(), flap);
}

// --- How it moves

Routine GachaBox::Fall(std::function<void()> onReady) {
  _box->SetActive(true);
  co_await Wait(0.25f);
  PlaySound("luck/Lid");
  // part goes from 0 to 1, so the height comes down from 5 to 0.
  co_await Over(FallTime, [this](float part) { _height = 5 * Easing::Back(1 - part, 0.4f); });
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
  // This is set before onReady is called, so that a swipe which the callback makes possible
  // already counts.
  _isThere = true;
  if (onReady) onReady();
}

void GachaBox::BeginDrag() {
  if (!_box->IsActive()) return CardDeck::BeginDrag();
  // A drag that begins during the fall takes no hold, and has no effect even if the box lands
  // before the finger is lifted.
  _isHeld = _isThere;
  if (_isHeld) Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
}

void GachaBox::Drag(Vector2 way) {
  if (!_box->IsActive()) return CardDeck::Drag(way);
  if (!_isHeld) return;
  // way is a share of the view's height: a tenth of it turns the box by 6 degrees, and a sixth
  // reaches the limit of 10.
  _angle = std::clamp(_angle + way.x * SwingPerHeight, -MostSwing, MostSwing);
  _lift = std::clamp(_lift + way.y * UnitsPerHeight, -1.0f, 1.0f);
}

void GachaBox::EndDrag(Vector2 velocity) {
  if (!_box->IsActive()) return CardDeck::EndDrag(velocity);
  if (!std::exchange(_isHeld, false)) return;
  _shake = 0.6f;
  PlaySound("grab/Shake");
}

// Whoever lets go of it sees it swing back. What lies behind it follows the hand, and the device.
void GachaBox::Swing(float seconds) {
  if (!_isHeld) {
    // The factor depends on the elapsed time, so the way back looks the same at any frame rate:
    // after 0.1 seconds about 30 percent of the angle is left. The thresholds end what an
    // exponential would never bring to 0.
    const float left = std::exp(-12 * seconds);
    _angle = std::abs(_angle) < 0.01f ? 0 : _angle * left;
    _lift = std::abs(_lift) < 0.001f ? 0 : _lift * left;
  }
  if (const auto felt = Engine::Plugins::Current().motion->GetAcceleration()) {
    constexpr float Rate = 5, DeadZone = 0.05f;
    // The limit of 1 keeps a long frame, from 0.2 seconds on, from overshooting the felt value.
    const float part = std::min(seconds * Rate, 1.0f);
    const auto follow = [part](float from, float to) {
      const float now = from + (to - from) * part;
      return std::abs(now) < DeadZone ? 0 : now;
    };
    const Vector2 tilt{follow(_tilt.x, felt->x), follow(_tilt.y, felt->y)};
    if (tilt.x != 0 || tilt.y != 0) _tilt = tilt;
  }
  constexpr float Hand = 0.035f, Device = 0.01f;  // of the size of what lies behind
  // Full swing and full tilt together give 0.035 + 0.01, so what lies behind moves by at most 4.5
  // percent of its size.
  const Vector2 way{Hand * _angle / MostSwing + Device * std::clamp(_tilt.x, -1.0f, 1.0f),
                    Hand * _lift + Device * std::clamp(_tilt.y, -1.0f, 1.0f)};
  if (std::exchange(_swung, way) != way && OnSwing) OnSwing(way);
}

void GachaBox::SetSwipe(float progress) {
  if (!_isThere) return;
  _waited = 0;
  _swipe = std::clamp(progress, 0.0f, 1.0f);
  // A tab tears as soon as the swipe enters it: 0.3 of four tabs is 1.2, which becomes 2. The
  // small subtraction keeps an exact border from tearing the next one: 0.25 gives 0.999 and thus
  // 1.
  const int torn = int(std::ceil(_swipe * float(_tabs.size()) - 0.001f));
  if (torn == std::exchange(_torn, torn)) return;
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactLight);
  PlaySound("grab/Crack");
}

// Only targets change here. OnUpdate lets the shown swipe glide back and returns the torn tabs to
// their places.
void GachaBox::CancelSwipe() {
  _swipe = 0;
  _torn = 0;
  _shake = 0.6f;
  PlaySound("grab/Shake");
}

void GachaBox::Open(ItemRarity highest, std::function<void()> onGone) {
  // A second call, or one during the fall, returns here, and its onGone is never called.
  if (!std::exchange(_isThere, false)) return;
  _isHeld = false;
  // A press or half a swipe opens the box too, so the rest of the strip is torn off now.
  _swipe = 1;
  _torn = int(_tabs.size());
  Run(GoAway(highest, std::move(onGone)));
}

Routine GachaBox::GoAway(ItemRarity highest, std::function<void()> onGone) {
  const Color color = ToColor(highest);
  PlaySound("grab/Open");
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactHeavy);
  if (IsHigh(highest)) _shake = HoverTime;
  _slit->Properties().SetColor(Material::MainColorId(), color);
  // OnUpdate turns the flap by _opened, and has it fully open after a quarter of this time; the
  // light is at its full strength after a third.
  co_await Over(HoverTime, [this, color](float part) {
    _opened = part;
    _light->Properties().SetColor(Material::MainColorId(), color.WithAlpha(std::min(part * 3, 1.0f)));
  });
  co_await Over(0.5f, [this](float part) { _height = -VisibleHeight() * Easing::Back(part, 0.3f); });
  // The box is inactive before onGone runs, so cards dealt there get the drags at once.
  _box->SetActive(false);
  _feeling.Close();
  if (onGone) onGone();
}

void GachaBox::OnUpdate() {
  if (_box->IsActive()) {
    const float seconds = Delta();
    _time += seconds;
    _shake = std::max(_shake - seconds, 0.0f);
    // Each frame closes a part of the gap, about a fifth at 60 frames a second, so jumps of the
    // finger are smoothed.
    _shownSwipe += (_swipe - _shownSwipe) * (1 - std::exp(-14 * seconds));
    Swing(seconds);
    // Only a box that rests untouched grows impatient; a hold or a begun swipe starts the count
    // anew.
    _waited = _isThere && !_isHeld && _swipe == 0 ? _waited + seconds : 0;
    if (_waited > Patience) {
      _waited = 0;
      if (OnInvitation) OnInvitation();
    }
    // The idle movement fades as the strip is torn. The shaking has its full 4 degrees until a
    // third of a second is left, and then dies down.
    const float idle = _isThere ? 1 - _shownSwipe : 0, shaking = 4 * std::min(_shake * 3, 1.0f) * std::sin(_time * 45);
    const float angle = _angle * DegreesToRadians;  // it hangs on a hand far below
    // The box moves on a circle of radius 3 around a point below it: at 10 degrees it goes about
    // 0.52 to the side and 0.05 down. The roll below takes off the same angle, so it leans as it
    // moves.
    _box->SetLocalPosition({0.15f * _shownSwipe + HangsBelow * std::sin(angle),
                            _height + _lift + HangsBelow * (std::cos(angle) - 1) + 0.07f * idle * std::sin(_time * 1.5f), 0});
    _box->SetLocalRotation(Quaternion::Euler({-6 + 2 * idle * std::sin(_time) + 5 * _lift,
                                              14 - 20 * _shownSwipe + 4 * idle * std::sin(_time * 0.7f) - 0.7f * _angle,
                                              -7 * _shownSwipe + shaking - _angle}));
    _box->SetLocalScale(Vector3{1, 1, 1} * (1 + 0.12f * _shownSwipe - (_isHeld ? 0.05f : 0)));
    _flap->SetLocalRotation(Quaternion::Euler({150 * std::min(_opened * 4, 1.0f), 0, 0}));
    for (int i = 0; i < std::ssize(_tabs); ++i) {  // what is torn off flies up and away
      auto& tab = _tabs[size_t(i)];
      // A tab needs 0.6 seconds to fly off, but comes back three times as fast, in 0.2.
      tab.Torn = i < _torn ? std::min(tab.Torn + seconds, TearTime) : std::max(tab.Torn - 3 * seconds, 0.0f);
      const float part = tab.Torn / TearTime, width = Size.x / float(_tabs.size());
      tab.Node->SetActive(part < 1);
      // The height is a parabola: it rises by 0.53 at two thirds of the flight and ends 0.4 above
      // the strip.
      tab.Node->SetLocalPosition({(float(i) + 0.5f) * width - Size.x / 2 + part * 1.2f, StripAt + 1.6f * part - 1.2f * part * part, -0.03f - part});
      // In the last 0.6 seconds before an invitation the first tab lifts by up to 40 degrees and
      // is flat again when _waited returns to 0.
      const float lifted = i == 0 && _waited > Patience - 0.6f ? std::sin((Patience - _waited) / 0.6f * std::numbers::pi_v<float>) : 0;
      tab.Node->SetLocalRotation(Quaternion::Euler({0, 160 * part + 40 * lifted, -70 * part}));
    }
  }
  CardDeck::OnUpdate();  // this may be gone afterwards
}

namespace {

class GachaBoxTemplate final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<GachaBox>(settings); }
};
DATA_CLASS(GachaBoxTemplate)

}  // namespace

}  // namespace Vaziza::UI
