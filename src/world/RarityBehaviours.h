#pragma once
#include "engine/scene/Node.h"
#include "items/ItemTypes.h"

// Parts of a scene that dress it for how rare something is.
namespace Vaziza {

class RarityBehaviour : public Engine::Component {
 public:
  ItemRarity Rarity() const { return _rarity; }
  void SetRarity(ItemRarity rarity);
  static void SetRarityInChildren(const Engine::Node& node, ItemRarity rarity);  // inactive ones don't hear of it

 protected:
  virtual void OnRarityChanged(ItemRarity) {}

 private:
  ItemRarity _rarity = ItemRarity::None;
};

// Gives what is seen of its node the rarity's colour.
class RarityColor final : public RarityBehaviour {
  void OnRarityChanged(ItemRarity rarity) override;
};

// Its node is there for some rarities only.
class RarityEnable final : public RarityBehaviour {
 public:
  explicit RarityEnable(ItemRarityMask mask = ItemRarityMask::None) : _rarityMask(int32_t(mask)) {}

 private:
  void OnRarityChanged(ItemRarity rarity) override;
  void ReadFields(Engine::ComponentFields& fields) override;
  int32_t _rarityMask;
};

}  // namespace Vaziza
