#include <nlohmann/json.hpp>

#include "avatar/BoneComponents.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza {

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
  EXPECT_EQ(hand.LocalScale(), (Vector3{1.5f, 1.5f, 1.5f}));  // once, not in each frame
  EXPECT_EQ(hand.LocalPosition(), (Vector3{1, 3, 3}));
  EXPECT_EQ(lamp.Position(), hand.Position());

  auto& copy = stage.CopyTo(scene.AddNode("elsewhere"));
  frames.Run(2);
  EXPECT_EQ(copy.Find("hand")->LocalScale(), (Vector3{1.5f, 1.5f, 1.5f}));
  stage.Find("hand")->Destroy();
  frames.Run(2);
  EXPECT_EQ(lamp.Position(), (Vector3{1, 3, 3}));  // where it was last
}

}  // namespace Vaziza
