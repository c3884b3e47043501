#pragma once
#include "world/VirtualScene.h"

namespace Vaziza {

namespace Engine {
class Material;
}

// The catalogue of the client's scenes: names of templates, as designers have set them.
class Scenes final : public ModuleOf<Scenes> {
 public:
  std::string avatar = "scenes/Avatar", miniProfile = "scenes/MiniProfile", feedPoser = "scenes/FeedPoser",
              itemPreview = "scenes/ItemPreview", photoBooth = "scenes/PhotoBooth",
              petItemPreview = "scenes/PetItemPreview", savedOutfit = "scenes/SavedOutfit";
  std::string feedTextPost = "scenes/FeedTextPost", feedTextPostInverted = "scenes/FeedTextPostInverted";
  std::string cardScene = "scenes/Card", cardRevealScene = "scenes/CardReveal",
              cardKompuRevealScene = "scenes/CardKompuReveal", rewardAnimation = "scenes/RewardAnimation",
              cardSwapAnimation = "scenes/CardSwapAnimation",
              singleCardSwapAnimation = "scenes/SingleCardSwapAnimation", grabBoxAnimation = "scenes/GrabBoxAnimation",
              gachaBoxCardAnimation = "scenes/GachaBoxCardAnimation", gachaCardSettings = "scenes/GachaCardSettings";
  std::string gachaAnimation = "scenes/GachaAnimation";  // of a rarity: with its name behind it
  std::vector<std::string> rarityCardBacks;  // shaders, from the lowest rarity on
  Color defaultSkyboxColor = Color::White();
  Vector2 backdropParallaxModCameraRange{1, 10};

  const std::string& FeedTextPost(bool rightToLeft) const { return rightToLeft ? feedTextPostInverted : feedTextPost; }
  std::string GetGachaAnimation(fbs::item::ItemRarity rarity) const;
  Ref<Engine::Material> GetCardRarity(fbs::item::ItemRarity rarity) const;  // of a card's back; none: that of all cards

  // None, with a line in the log, if there is no such template.
  static Ref<const VirtualSceneTemplate> Find(const std::string& name);

  void ReadFields(Engine::DataReader& fields) override;
  std::string_view Category() const override { return "Assets"; }
};

}  // namespace Vaziza
