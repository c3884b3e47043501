/*
 * Chooses animation names and card back materials by rarity, and loads scene templates by name. A
 * rarity without an entry gets a fallback or null, and a template that fails to load gives null.
 */
#include "world/Scenes.h"

#include "core/Log.h"
#include "engine/graphics/Material.h"

namespace Vaziza {

MODULE_CLASS(Scenes)

std::string Scenes::GetGachaAnimation(fbs::item::ItemRarity rarity) const {
  using enum fbs::item::ItemRarity;
  // With the default prefix, Mythical gives "scenes/GachaAnimationMythical"; a value outside the
  // range gives the bare prefix.
  return rarity >= Common && rarity <= Mythical ? gachaAnimation + fbs::item::EnumNameItemRarity(rarity)
                                                : gachaAnimation;
}

Ref<Engine::Material> Scenes::GetCardRarity(fbs::item::ItemRarity rarity) const {
  // Value 1 takes index 0. Zero wraps round to the largest size_t, so the single comparison below
  // rejects both ends.
  const auto index = static_cast<size_t>(rarity) - 1;  // beyond all of them for None
  // Each call makes a new material, so changing one doesn't affect another card.
  return index < rarityCardBacks.size() ? std::make_shared<Engine::Material>(rarityCardBacks[index]) : nullptr;
}

Ref<const VirtualSceneTemplate> Scenes::Find(const std::string& name) {
  try {
    return Engine::DataAsset::Load<VirtualSceneTemplate>(name);
  } catch (const Error& error) {
    Log::Error("Scenes.Find: {}", error.Message());
    return nullptr;
  }
}

void Scenes::ReadFields(Engine::DataReader& fields) {
  FIELDS(avatar, miniProfile, feedPoser, itemPreview, photoBooth, petItemPreview, savedOutfit, feedTextPost,
         feedTextPostInverted, cardScene, cardRevealScene, cardKompuRevealScene, rewardAnimation, cardSwapAnimation,
         singleCardSwapAnimation, grabBoxAnimation, gachaBoxCardAnimation, gachaCardSettings, gachaAnimation,
         rarityCardBacks, defaultSkyboxColor, backdropParallaxModCameraRange);
}

}  // namespace Vaziza
