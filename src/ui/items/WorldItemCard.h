#pragma once
#include "engine/scene/Renderer.h"
#include "ui/items/UIItemCard.h"
#include "world/GameObjectPool.h"
#include "world/VirtualScene.h"

namespace Vaziza::UI {

class UIWorldDocumentInternal;

// An item card as a thing in a scene: its front is the ordinary card, its back is the same for all, unless designers
// have given rarities backs of their own. What is rare glitters.
//
//   auto& card = node.Add<WorldItemCard>();
//   card.Init(item, UIItemCardOptions::BoxCard3D);
class WorldItemCard : public Engine::Component, public IPooledObject {
 public:
  static constexpr Vector2 Size{2.2f, 3.08f};  // of the world, around the node
  enum class CardRevealType : int32_t { Standard, Secret, Wish };

  void Init(const Ref<const GameItem>& item, UIItemCardOptions options,
            CardRevealType revealType = CardRevealType::Standard);
  void Show(Ref<UIItemCard> card, fbs::item::ItemRarity rarity);
  const Ref<UIItemCard>& ItemCard() const { return _card; }
  CardRevealType RevealType() const { return _revealType; }
  void SetSharpness(float pixelsPerUnit);  // of its faces

  void SetCardAsMystery(bool isMystery);  // shows nothing of what it is, or all
  void SetCardWhite(bool white);          // slowly, and back
  float Opacity() const { return _opacity; }
  void SetOpacity(float opacity);
  void PlayGachaIdleAnim();  // sways until it is used again
  void PrepareForReuse() override;

 protected:
  void OnCreated() override;
  void OnDestroyed() override;

 private:
  UIWorldDocumentInternal& AddFace(Engine::Node& parent, std::string name);
  float Whiteness() const { return _whiteness; }
  void SetWhiteness(float whiteness);
  void SetProperty(std::string_view name, float value);  // of both faces

  std::array<UIWorldDocumentInternal*, 2> _faces{};
  Ref<UIItemCard> _card;
  Ref<const GameItem> _item;
  CardRevealType _revealType = CardRevealType::Standard;
  float _opacity = 1, _whiteness = 0;
};

// A card and a camera that sees all of it.
class ItemCardScene : public VirtualScene {
 public:
  using VirtualScene::VirtualScene;
  WorldItemCard& Card() const { return *_card; }

 protected:
  void OnCreated() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) override;
  virtual Vector2 CardShare() const { return {0.9f, 0.9f}; }  // of the picture, at most

 private:
  WorldItemCard* _card = nullptr;
};

Engine::MeshRenderer& AddQuad(Engine::Node& parent, std::string name, Vector2 size, std::string_view shader);

}  // namespace Vaziza::UI
