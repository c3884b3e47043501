/*
 * Checks the names that an effect config builds and takes apart again, and two components that act
 * on a target bone. The config comes from JSON that a callback returns in place of a file, and the
 * components are made by type name from JSON fields. Frames then runs them, and the test compares
 * the places and sizes of the nodes.
 */
#include <nlohmann/json.hpp>

#include "avatar/AnimationEffectConfig.h"
#include "avatar/BoneComponents.h"
#include "engine/AssetFiles.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza {

TEST(AnimationEffects, AreCalledByTypeAndSet) {
  using enum CharacterAnimationType;
  Engine::AssetFiles files([](auto&) {
    return std::optional<std::string>(R"({"animationTypeSettings": [{"animationType": "Run", "formatString": "fast_{0}"},
      {"animationType": "Idle", "formatString": "{1}.{0}"}], "sets": [{"name": "Skate", "animationTypes": ["Walk", "Run"]}]})");
  });
  const auto own = files.Use();
  const auto config = Engine::DataAsset::Load<AnimationEffectConfig>("effects");
  // Walk has no entry of its own in the JSON, so the usual formats apply.
  EXPECT_EQ(config->GenerateAssetName(Walk, "Skate"), "walk_Skate_effect");
  EXPECT_EQ(config->GenerateAnimationName(Walk, "Skate"), "ao-walk-Skate");
  EXPECT_EQ(config->GetSet("Skate")->animationTypes, (std::vector{Walk, Run}));
  EXPECT_FALSE(config->GetSet("Movement"));

  auto setOf = [&](auto type, std::string_view name) { return config->ExtractSetNameFromAssetName(type, name).value_or("none"); };
  // The set is read from the name alone; it need not be among the config's sets, which hold no
  // Movement.
  EXPECT_EQ(setOf(Walk, "walk_Movement_effect"), "Movement");
  EXPECT_EQ(setOf(Walk, "run_Movement_effect"), "none");
  EXPECT_EQ(setOf(Walk, "walk_effect"), "none");
  EXPECT_EQ(setOf(Idle, "Skate.idle"), "Skate");
  EXPECT_EQ(setOf(Idle, "idle_Skate_effect"), "Skate");  // by the usual format
  EXPECT_EQ(setOf(Run, "fast_run"), "none");             // where no set stands
}

TEST(Bones, AreFollowedAndShaped) {
  Frames frames;
  Engine::Scene scene{"Stage"};
  auto& stage = scene.AddNode("stage");
  stage.AddChild("hand").SetLocalPosition({1, 2, 3});
  auto add = [&](const char* name, const char* type, const char* fields) {
    const auto json = ParseJson(fields);
    Engine::DataReader file(json, type);
    Engine::ComponentClass::Find(type)->Add(stage.AddChild(name), file, {stage});
  };
  add("head", "BoneShaper", R"({"target": "hand", "scale": 1.5, "offset": [0, 1, 0]})");
  add("lamp", "KineticBone", R"({"target": "hand"})");
  const auto& hand = *stage.Find("hand");
  const auto& lamp = *stage.Find("lamp");
  frames.Run(3);
  // Applied in each of the three frames, the scale would be 1.5 * 1.5 * 1.5 = 3.375.
  EXPECT_EQ(hand.LocalScale(), (Vector3{1.5f, 1.5f, 1.5f}));  // once, not in each frame
  EXPECT_EQ(hand.LocalPosition(), (Vector3{1, 3, 3}));
  EXPECT_EQ(lamp.Position(), hand.Position());

  auto& copy = stage.CopyTo(scene.AddNode("elsewhere"));
  frames.Run(2);
  // The hand was copied already scaled, so the copied shaper must not act again, which would give
  // 2.25.
  EXPECT_EQ(copy.Find("hand")->LocalScale(), (Vector3{1.5f, 1.5f, 1.5f}));
  stage.Find("hand")->Destroy();
  frames.Run(2);
  // Written as numbers, since hand no longer refers to a living node.
  EXPECT_EQ(lamp.Position(), (Vector3{1, 3, 3}));  // where it was last
}

}  // namespace Vaziza
