/*
 * Passes a rarity to components of a scene, which tint their node or switch it on and off.
 * SetRarity stores the value and calls the virtual hook only when it differs from the last one.
 */
#include "world/RarityBehaviours.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Renderer.h"
#include "items/RarityColors.h"

namespace Vaziza {

COMPONENT_CLASS(RarityBehaviour);
COMPONENT_CLASS(RarityColor);
COMPONENT_CLASS(RarityEnable);

void RarityBehaviour::SetRarity(ItemRarity rarity) {
  // The stored value starts as None, so setting None on a fresh component calls nothing, and the
  // node stays as the scene has it.
  if (std::exchange(_rarity, rarity) != rarity) OnRarityChanged(rarity);
}

void RarityBehaviour::SetRarityInChildren(const Engine::Node& node, ItemRarity rarity) {
  std::vector<Engine::Handle<RarityBehaviour>> found;  // they may switch each other off
  node.ForEachBelow<RarityBehaviour>([&](auto& one) { found.emplace_back(&one); });
  for (auto& one : found) {
    if (one) one->SetRarity(rarity);
  }
}

void RarityColor::OnRarityChanged(ItemRarity rarity) {
  const Color color = ToColor(rarity);
  if (auto* sprite = Owner().Get<Engine::SpriteRenderer>()) sprite->SetColor(color);
  else if (auto* renderer = Owner().Get<Engine::Renderer>()) {
    renderer->Properties().SetColor(Engine::Material::MainColorId(), color);
  }
}

void RarityEnable::OnRarityChanged(ItemRarity rarity) {
  // The mask may hold several rarities; the node is active if this one is among them.
  Owner().SetActive(Contains(ItemRarityMask(_rarityMask), rarity));
}

void RarityEnable::ReadFields(Engine::ComponentFields& fields) {
  RarityBehaviour::ReadFields(fields);
  FIELDS(_rarityMask);
}

}  // namespace Vaziza
