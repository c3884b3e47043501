/*
 * Draws a gift box that breathes, answers taps and opens in a burst of light and sparks.
 * GachaAnimator keeps its own clock; Tap only notes times on it, and Pose computes the whole
 * picture anew from those times in each frame, so no movement has a state of its own.
 * GachaDrawScene builds the nodes and hands them to the animator, then sets the rarity and fits
 * the camera to the picture. The template at the end makes such a scene from data.
 */
#include "screens/gacha/GachaDrawScene.h"

#include <numbers>

#include "content/ShippedPictures.h"
#include "core/tween/Easing.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "ui/items/WorldItemCard.h"
#include "world/RarityBehaviours.h"

namespace Vaziza::UI {

using Engine::Node;

namespace {

constexpr float BoxHeight = 3, FieldOfView = 30;
constexpr Vector2 Foot{260, 20};  // where a box stands in its pictures, from their bottom left
// 544 pixels of a picture cover the 3 units of the box, about 181 pixels to a unit.
constexpr float PixelsPerUnit = 544 / BoxHeight;
constexpr float BurstAt = 0.5f;  // seconds after the tap

// How far time has come from begin to end, held within 0 and 1: 0.5 between 0.25 and 0.75 gives
// 0.5. The two ends must differ.
float Part(float time, float begin, float end) { return std::clamp((time - begin) / (end - begin), 0.0f, 1.0f); }
// Rises from 0 to 1 at the half and falls back to 0, so a movement made with it starts and ends at
// rest.
float Wave(float part) { return std::sin(part * std::numbers::pi_v<float>); }

}  // namespace

// --- The movement

bool GachaAnimator::Tap() {
  _tappedAt = _time;
  // Compares for equality, so exactly one tap opens the box and later ones can't reset _openedAt.
  // With ShouldWobble the answers are false, true, false. Set ShouldWobble before the first tap,
  // as changing it moves the number that has to match.
  if (++_taps != (ShouldWobble ? 2 : 1)) return false;
  _openedAt = _time;
  return true;
}

void GachaAnimator::OnUpdate() {
  _time += Engine::FrameLoop::Current().Time().delta;
  // The exchange is reached only once the time has come, and it lets the sparks play a single
  // time.
  if (_openedAt && _time - *_openedAt >= BurstAt && !std::exchange(_hasBurst, true)) _stage.Sparks.Play();
  Pose();
}

void GachaAnimator::Pose() {
  // Stays 0 until the box is opened, which leaves duck, jump and light at rest.
  const float opening = _openedAt ? _time - *_openedAt : 0;
  // It ducks, jumps and lands open.
  const float duck = Wave(Part(opening, 0, 0.3f)), jump = Wave(Part(opening, 0.25f, 0.75f));
  const float breath = _openedAt ? 0 : 0.012f * std::sin(_time * 2.4f);
  // _tappedAt starts at -10, so before any tap this part is already over and the box doesn't
  // flinch on its first frame.
  const float tapped = Part(_time, _tappedAt, _tappedAt + 0.35f), answer = _openedAt ? 0 : Wave(tapped) * 0.06f;
  // Something in it wants out, the more so once somebody has knocked.
  const float rest = std::fmod(_time, _taps > 0 ? 0.7f : 1.8f), strength = !ShouldWobble || _openedAt ? 0 : _taps > 0 ? 7 : 3;
  // Each knock starts at 0 and dies away: after 0.7 seconds a strength of 7 is down to about 0.2,
  // so starting over shows no jump.
  const float wobble = strength * std::sin(rest * 38) * std::exp(-rest * 5);
  // Width gains what height loses: a squash of 0.14 makes the box 1.14 wide and 0.86 high.
  const float squash = 0.14f * duck + answer - breath - 0.08f * jump;
  _stage.Box.SetLocalPosition({0, 0.55f * jump, 0});
  _stage.Box.SetLocalRotation(Quaternion::Euler({0, 0, wobble}));
  _stage.Box.SetLocalScale({1 + squash, 1 - squash, 1});

  // At BurstAt the jump is at its top, so the pictures change places in mid-air, together with the
  // sparks.
  const bool isOpen = opening >= BurstAt;
  _stage.Closed.SetEnabled(!isOpen);
  _stage.Open.SetEnabled(isOpen);
  // The glow hints at what is inside before the box opens: 0.12 normally, 0.25 if it wobbles, 0.45
  // once tapped. From 0.1 seconds before the burst it grows to full, which it reaches at
  // OpeningTime, when IsOpen turns true.
  const float hint = ShouldWobble ? (_taps > 0 ? 0.45f : 0.25f) : 0.12f, light = Part(opening, BurstAt - 0.1f, OpeningTime);
  static const Engine::PropertyId turn("_Turn");
  auto& glow = _stage.Light.Owner();
  glow.SetLocalScale(Vector3{1, 1, 1} * std::lerp(0.6f + 0.02f * std::sin(_time * 3), 1.5f, 1 - Easing::Cubic(1 - light)));
  _stage.Light.Properties().SetFloat(turn, _time * 0.3f);
  // The colour is read back and only its alpha changed, so the tint of the light is kept.
  auto color = _stage.Light.Properties().GetColor(Engine::Material::MainColorId());
  _stage.Light.Properties().SetColor(Engine::Material::MainColorId(), color.WithAlpha(std::lerp(hint, 1.0f, light)));
}

// --- The scene

Engine::SpriteRenderer& GachaDrawScene::AddPicture(Node& parent, const std::string& name) {
  auto& renderer = parent.AddChild(name).Add<Engine::SpriteRenderer>();
  // If the picture isn't found, the renderer stays without a sprite, but the reference is still
  // good for the animator.
  if (const auto texture = ShippedPictures::Find(name)) {
    auto sprite = Engine::Sprite::Whole(texture);
    // The pivot is a fraction of the texture: at 520 pixels wide, 260 gives 0.5. Pictures of
    // different sizes thus stand on the same spot, and the box doesn't shift as it opens.
    sprite.pivot = {Foot.x / float(texture->Width()), Foot.y / float(texture->Height())};
    sprite.pixelsPerUnit = PixelsPerUnit;
    renderer.SetSprite(std::move(sprite));
  }
  return renderer;
}

void GachaDrawScene::OnCreated() {
  AddStageCamera(FieldOfView);

  auto& light = AddQuad(Owner(), "Light", {6, 6}, "Glow");
  // The camera looks from negative z, so 1 puts the light behind the box.
  light.Owner().SetLocalPosition({0, 0.2f, 1});
  light.Owner().Add<RarityColor>();
  auto& box = Owner().AddChild("Box");
  auto& stand = box.AddChild("Stand");
  // Lowers the foot by half the height, so the origin of Box is at its middle and it turns and
  // squashes around that.
  stand.SetLocalPosition({0, -BoxHeight / 2, 0});
  auto& closed = AddPicture(stand, _closed);
  auto& open = AddPicture(stand, _open);

  auto& sparks = Owner().AddChild("Sparks").Add<Engine::ParticleSystem>();
  sparks.Owner().SetLocalRotation(Quaternion::Euler({-90, 0, 0}));
  sparks.texture = ShippedPictures::Find("luck/spark");
  sparks.settings = {.duration = 0.2f,
                     .looping = false,
                     .playOnAwake = false,
                     .rate = 0,
                     .burst = 28,
                     .lifetime = {0.6f, 1.2f},
                     .speed = {2, 5},
                     .size = {0.12f, 0.34f},
                     .spin = {-120, 120},
                     .gravity = 0.35f,
                     .angle = 55,
                     .radius = 0.4f,
                     .sizeOverLifetime = AnimationCurve{{{0, 1}, {1, 0}}}};
  sparks.Stop();  // it has begun as it was made
  // The stage holds references to children of this node, and the animator lives on the same node.
  // It comes last because all of them must exist by then.
  _animator = &Owner().Add<GachaAnimator>(GachaAnimator::Stage{box, closed, open, light, sparks});
}

void GachaDrawScene::SetRarity(ItemRarity rarity) {
  // Needs the animator from OnCreated, and belongs before the first tap, as Tap counts by this
  // flag.
  _animator->ShouldWobble = IsHigh(rarity);
  RarityBehaviour::SetRarityInChildren(Owner(), rarity);
}

void GachaDrawScene::OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) {
  const float aspect = float(picture->Width()) / float(picture->Height());
  // The height to be seen at the box. It lets the box fill half of the height, or three quarters
  // of the width if that needs more room, taking it to be as wide as high: an aspect of 1 gives 6,
  // an aspect of 0.5 gives 8.
  const float visible = std::max(BoxHeight / 0.5f, BoxHeight / 0.75f / aspect);
  // Half the visible height over the tangent of half the angle is the distance: for 6 that is 3 /
  // tan 15°, about 11.2.
  Camera()->Owner().SetLocalPosition({0, 0.2f, -visible / 2 / std::tan(FieldOfView / 2 * DegreesToRadians)});
}

namespace {

// Carries the names of the two pictures from data to the scene; each Build passes copies, so one
// template can make several scenes.
class GachaDrawSceneTemplate final : public VirtualSceneTemplate {
  void Build(Node& node) const override { node.Add<GachaDrawScene>(settings, _closed, _open); }
  void ReadFields(Engine::DataReader& fields) override {
    VirtualSceneTemplate::ReadFields(fields);
    FIELDS(_closed, _open);
  }
  std::string _closed = "luck/gift-common", _open = "luck/gift-common-open";
};
DATA_CLASS(GachaDrawSceneTemplate)

}  // namespace

}  // namespace Vaziza::UI
