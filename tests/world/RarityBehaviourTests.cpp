/*
 * Checks how a rarity set on a parent node reaches the behaviours below it, which tint a sprite,
 * tint a mesh through its property block, or switch a node on and off by a mask.
 */
#include "world/RarityBehaviours.h"

#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "items/RarityColors.h"
#include "support/Frames.h"

namespace Vaziza {

TEST(RarityBehaviours, DressASceneForWhatIsRare) {
  Frames frames;
  Engine::Scene scene{"Stage"};
  auto& stage = scene.AddNode("stage");
  auto& sprite = stage.AddChild("sprite").Add<Engine::SpriteRenderer>();
  sprite.Owner().Add<RarityColor>();
  auto& quad = stage.AddChild("quad").Add<Engine::MeshRenderer>();
  quad.Owner().Add<RarityColor>();
  auto& stars = stage.AddChild("stars");
  auto& enabling = stars.Add<RarityEnable>(ItemRarityMask::Legendary | ItemRarityMask::Mythical);

  RarityBehaviour::SetRarityInChildren(stage, ItemRarity::None);  // as all of them are
  EXPECT_EQ(sprite.GetColor(), Color::White());
  // The mask doesn't contain None, yet the node stays active: setting the rarity that a behaviour
  // already has applies nothing.
  EXPECT_TRUE(stars.IsActive());

  RarityBehaviour::SetRarityInChildren(stage, ItemRarity::Epic);
  EXPECT_EQ(sprite.GetColor(), ToColor(ItemRarity::Epic));
  EXPECT_EQ(quad.Properties().GetColor(Engine::Material::MainColorId()), ToColor(ItemRarity::Epic));
  EXPECT_FALSE(stars.IsActive());

  RarityBehaviour::SetRarityInChildren(stage, ItemRarity::Mythical);
  EXPECT_FALSE(stars.IsActive()) << "what is inactive doesn't hear of it";
  // Only a direct call wakes a node that its own mask has switched off, so callers must keep a
  // reference to such behaviours.
  enabling.SetRarity(ItemRarity::Mythical);
  EXPECT_TRUE(stars.IsActive());
}

}  // namespace Vaziza
