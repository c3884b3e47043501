/*
 * Declares the component that connects a scene node with an animator it doesn't own. The animators
 * live in the RenderManager, and _row says which one belongs to this component. Both Animator()
 * methods therefore need a row, which there is between OnCreated and OnDestroyed.
 */
#pragma once
#include "avatar/RenderManager.h"
#include "engine/scene/Renderer.h"

namespace Vaziza {

// Draws a character at its node, as the animator moves it.
class CharacterRenderer final : public Engine::Component {
 public:
  explicit CharacterRenderer(Ref<RenderManager> manager) : _manager(std::move(manager)) {}

  Event<const std::string&> OnAnimationEvent;
  Event<> OnUpdated;  // its pose is a new one

  void Initialize(Ref<const CharacterAsset> front, Ref<const CharacterAsset> back, CharacterSide side);
  CharacterAnimator& Animator() { return (*_manager)[*_row]; }
  const CharacterAnimator& Animator() const { return (*_manager)[*_row]; }
  Engine::PropertyBlock& Properties() { return _renderer->Properties(); }
  bool IsVisible() const { return _renderer->IsVisible(); }

  // As it was set, without the offset of the asset.
  Vector3 RenderPosition() const { return _position; }
  void SetRenderPosition(Vector3 position);

 protected:
  void OnCreated() override;
  void OnDestroyed() override;

 private:
  friend class RenderManager;
  void ShowMesh();

  const Ref<RenderManager> _manager;
  IndexPool::Index _row;
  Engine::MeshRenderer* _renderer = nullptr;
  Vector3 _position;
};

}  // namespace Vaziza
