#pragma once
#include "engine/scene/Renderer.h"
#include "engine/ui/VisualElement.h"
#include "world/GameObjectPool.h"

namespace Vaziza::UI {

// Shows elements on a thing in a scene: the face of a card, say. They are drawn into a texture that the renderer beside
// this component shows. While the node is inactive nothing is drawn, and the elements wait.
//
//   auto& document = card.GetOrAdd<UIWorldDocumentInternal>();
//   document.Root()->AddToClassList(AppearanceManager::RootUssClass());
//   document.Root()->Add(UIView::Instantiate<UICardFace>());
class UIWorldDocumentInternal final : public Engine::Component, public IPooledObject {
 public:
  explicit UIWorldDocumentInternal(Vector2Int size = {256, 256}, bool useSetMaterial = false)
      : _size(size), _useSetMaterial(useSetMaterial) {}

  Vector2Int Size() const { return _size; }  // of the texture, and of the elements' screen
  void SetSize(Vector2Int size) { _size = size; }  // before the root is first asked for
  bool HasRoot() const { return _panel != nullptr; }
  const Ref<Engine::VisualElement>& Root();  // none on a node that has no renderer

  // These hold for whatever comes later, too.
  void SetNewMaterial(Ref<Engine::Material> material);
  // What lies behind the elements. Without clearing they are drawn over what the texture holds.
  void SetClearColor(bool clear, Color color = Color::Clear());
  void SetRenderTexture(Ref<Engine::RenderTexture> texture);  // one of the caller's own

  void PrepareForReuse() override;  // lets go of the elements without disposing them

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  Engine::Renderer* FindRenderer() const;
  void Show();
  void ShowTexture();

  Vector2Int _size;
  const bool _useSetMaterial;
  bool _clears = true;
  Color _background = Color::Clear();
  Ref<Engine::RenderTexture> _texture;
  Ref<Engine::Panel> _panel;
  Ref<Engine::VisualElement> _root;
};

}  // namespace Vaziza::UI
