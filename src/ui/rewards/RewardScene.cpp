/*
 * Animates a reward card and the glow behind it from a single clock. Each update advances the
 * time, plays the sounds whose moment has passed and calls Pose, which computes position,
 * rotation, scale and light afresh from the time and the start of a spin. Nothing is accumulated
 * in the nodes, so a slow frame doesn't distort the movement. RewardScene puts the parts together.
 */
#include "ui/rewards/RewardScene.h"

#include <numbers>

#include "core/tween/Easing.h"
#include "device/Palettes.h"
#include "engine/FrameLoop.h"

namespace Vaziza::UI {

using Engine::Node;

namespace {

constexpr float GlowSize = 8;

// Seconds
constexpr float FlipBegin = 0.3f, RevealBegin = 0.55f, FlipEnd = 1, LoopBegin = 1.1f;

// Rare and Mythical take their colours from the dark palette. A rarity that isn't listed shines
// like a common one.
Color LightOf(fbs::item::ItemRarity rarity) {
  using enum fbs::item::ItemRarity;
  switch (rarity) {
    case Uncommon: return Rarities::Uncommon;
    case Rare: return DarkRarities::Rare;
    case Epic: return Rarities::Epic;
    case Legendary: return Rarities::Legendary;
    case Mythical: return DarkRarities::Mythical;
    default: return Rarities::Common;
  }
}

// How far a part of the movement has come, from 0 to 1.
float Part(float time, float begin, float end) { return std::clamp((time - begin) / (end - begin), 0.0f, 1.0f); }
// Reads the curve from its end: a curve that starts slowly becomes a movement that finishes
// slowly.
float Arrive(float part) { return 1 - Easing::Cubic(1 - part); }
float ArriveBeyond(float part, float amplitude) { return 1 - Easing::Back(1 - part, amplitude); }

}  // namespace

// --- The movement

RewardAnimator::RewardAnimator(Node& card, Engine::Renderer& glow, ItemRevealSFX& sounds)
    : _card(card), _glow(glow), _sounds(sounds) {
  // Takes the pose of time 0 at once, so that the card isn't seen in another one before the first
  // update.
  Pose();
}

std::string_view RewardAnimator::CurrentState() const { return _time < LoopBegin ? Reveal : Loop; }

void RewardAnimator::SetSpinning(bool isSpinning) {
  // Remembers when the spin began. Calling it again with true starts the spin over from angle 0,
  // and false drops the added angle at once.
  _spinsSince = isSpinning ? std::optional(_time) : std::nullopt;
}

void RewardAnimator::OnUpdate() {
  const float before = std::exchange(_time, _time + Engine::FrameLoop::Current().Time().delta);
  // True in the one update that crosses the moment, however long the frame is. A step from 0.2 to
  // 0.6 crosses both 0.3 and 0.55 and plays both sounds.
  auto isNow = [&](float moment) { return before < moment && _time >= moment; };
  if (isNow(FlipBegin)) _sounds.FlipSound();
  if (isNow(RevealBegin)) _sounds.RevealSound();
  Pose();
}

void RewardAnimator::Pose() {
  const float flipping = Part(_time, FlipBegin, FlipEnd), coming = Arrive(Part(_time, 0, 0.6f));
  // The polynomial goes from 0 to 1 with a slow start: halfway through the flip, at 0.65 seconds,
  // it is 0.25 * 1.5 = 0.375.
  const float turning = ArriveBeyond(flipping * flipping * (2 - flipping), 0.25f);
  // Half a sine wave: nothing at 0.3 and 1.1 seconds, and the most at 0.7, when the card is lifted
  // by the full 0.8.
  const float lifting = std::sin(Part(_time, FlipBegin, LoopBegin) * std::numbers::pi_v<float>);
  // Degrees. The angle grows with the square of the time for one second and evenly after that: 225
  // after half a second, 900 after one, 1800 after two. Both formulas meet at one second, so there
  // is no jump.
  const float spun = _spinsSince ? _time - *_spinsSince : 0, spinning = 900 * spun * std::min(spun, 1.0f);
  // Scales every floating term below, so that the floating fades in over the two seconds after the
  // flip.
  const float floating = _time - FlipEnd, sway = Arrive(Part(floating, 0, 2));
  _card.SetLocalPosition({0, std::lerp(-2.0f, 0.0f, coming) + sway * 0.05f * std::sin(floating * 1.6f),
                          std::lerp(9.0f, 0.0f, coming) - 0.8f * lifting});
  _card.SetLocalRotation(Quaternion::Euler({sway * 2.5f * std::sin(floating * 1.1f),
                                            180 * (1 - turning) + spinning + sway * 6 * std::sin(floating * 0.8f),
                                            std::lerp(-25.0f, 0.0f, coming)}));
  _card.SetLocalScale(Vector3{1, 1, 1} * Arrive(Part(_time, 0, 0.25f)));

  static const Engine::PropertyId turn("_Turn");
  const float shining = Arrive(Part(_time, RevealBegin, LoopBegin)), settling = Part(_time, LoopBegin, LoopBegin + 1);
  // Once revealed, the light sinks smoothly to three quarters between 1.1 and 2.1 seconds.
  // Halfway, at 1.6, it is 1 - 0.25 * 0.5 = 0.875.
  const float light = shining * (1 - 0.25f * settling * settling * (3 - 2 * settling));
  _glow.Owner().SetLocalScale(Vector3{1, 1, 1} * std::lerp(0.4f, 1.0f, shining));
  // The rarity is read again for every pose, so a change of it in the sounds recolours the glow as
  // well.
  _glow.Properties().SetColor(Engine::Material::MainColorId(), LightOf(_sounds.Rarity).WithAlpha(light));
  _glow.Properties().SetFloat(turn, _time * 0.12f);
}

// --- The scene

DATA_CLASS(RewardSceneTemplate)

void RewardScene::OnCreated() {
  ItemCardScene::OnCreated();
  auto& glow = AddQuad(Owner(), "Glow", {GlowSize, GlowSize}, "Glow");
  glow.Owner().SetLocalPosition({0, 0, 2});
  _sounds = &Owner().Add<ItemRevealSFX>(Engine::DataAsset::Load<ItemRevealSoundSet>("sounds/ItemReveal"));
  // Comes last, because the animator keeps references to the glow and the sounds.
  _animator = &Owner().Add<RewardAnimator>(Card().Owner(), glow, *_sounds);
}

}  // namespace Vaziza::UI
