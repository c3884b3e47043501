#pragma once
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Renderer.h"
#include "items/ItemTypes.h"
#include "world/VirtualScene.h"

namespace Vaziza::UI {

// Moves the box that a spin has brought. It breathes; one tap opens it. What is rare holds out for a second one.
class GachaAnimator final : public Engine::Behaviour {
 public:
  static constexpr float OpeningTime = 1.0666667f;  // seconds

  struct Stage {
    Engine::Node& Box;
    Engine::SpriteRenderer &Closed, &Open;
    Engine::Renderer& Light;
    Engine::ParticleSystem& Sparks;
  };
  explicit GachaAnimator(Stage stage) : _stage(stage) {}

  bool ShouldWobble = false;
  bool Tap();  // whether that opens it
  bool IsOpen() const { return _openedAt && _time - *_openedAt >= OpeningTime; }

 protected:
  void OnStart() override { Pose(); }
  void OnUpdate() override;

 private:
  void Pose();

  const Stage _stage;
  int _taps = 0;
  float _time = 0, _tappedAt = -10;
  std::optional<float> _openedAt;
  bool _hasBurst = false;
};

class GachaDrawScene final : public VirtualScene {
 public:
  GachaDrawScene(const VirtualSceneSettings& settings, std::string closed, std::string open)
      : VirtualScene(settings), _closed(std::move(closed)), _open(std::move(open)) {}
  GachaAnimator& Animator() const { return *_animator; }
  void SetRarity(ItemRarity rarity);

 protected:
  void OnCreated() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) override;

 private:
  Engine::SpriteRenderer& AddPicture(Engine::Node& parent, const std::string& name);

  const std::string _closed, _open;  // pictures of the box
  GachaAnimator* _animator = nullptr;
};

}  // namespace Vaziza::UI
