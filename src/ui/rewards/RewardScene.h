#pragma once
#include "device/audio/ItemRevealSFX.h"
#include "ui/items/WorldItemCard.h"

namespace Vaziza::UI {

// Moves the card of a reward: it comes with its back to us, turns over, lands, and floats from then on.
class RewardAnimator final : public Engine::Behaviour {
 public:
  static constexpr std::string_view Reveal = "Reveal", Loop = "Loop";

  RewardAnimator(Engine::Node& card, Engine::Renderer& glow, ItemRevealSFX& sounds);
  std::string_view CurrentState() const;
  void SetSpinning(bool isSpinning);  // while it becomes another one

 protected:
  void OnUpdate() override;

 private:
  void Pose();

  Engine::Node& _card;
  Engine::Renderer& _glow;
  ItemRevealSFX& _sounds;
  float _time = 0;
  std::optional<float> _spinsSince;
};

// A card in front of a light in the colour of its rarity, as large as the picture has room for. The reveal begins with
// the scene.
class RewardScene final : public ItemCardScene {
 public:
  using ItemCardScene::ItemCardScene;

  ItemRevealSFX& Sounds() const { return *_sounds; }  // they know the rarity
  RewardAnimator& Animator() const { return *_animator; }

 protected:
  void OnCreated() override;
  Vector2 CardShare() const override { return {0.72f, 0.7f}; }

 private:
  ItemRevealSFX* _sounds = nullptr;
  RewardAnimator* _animator = nullptr;
};

class RewardSceneTemplate final : public VirtualSceneTemplate {
 protected:
  void Build(Engine::Node& node) const override { node.Add<RewardScene>(settings); }
};

}  // namespace Vaziza::UI
