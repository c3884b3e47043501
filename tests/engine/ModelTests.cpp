/*
 * Reads models and scene descriptions, adds their nodes to a scene and checks what whole, damaged
 * and exaggerated input leads to. A Model holds the shapes; a SceneFile says which nodes there
 * are, takes shapes from the model if it was given one, and builds the nodes below another with
 * AddTo. Single wrong entries of a scene are left out, while input that is broken or excessive as
 * a whole is refused with an Error.
 */
#include "engine/models/Model.h"

#include <random>

#include "base/Resources.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

class Models : public testing::Test {
 protected:
  static std::vector<uint8_t> ReadModel(std::string_view name) {
    const auto file = ReadResource(fmt::format("content/worlds/{}.model", name));
    return {file.begin(), file.end()};
  }

  Frames frames;
  ManualWindow window{{8, 8}};
  // Needs the window above it. The scene and the materials come later and are therefore destroyed
  // before the device.
  GraphicsDevice device{window};
  Scene scene{"Models"};
  ModelMaterials materials;
};

}  // namespace

TEST_F(Models, HangOnTheNodesOfTheirPaths) {
  const auto hall = Model::Read(ReadModel("harbour/hall/scene"));
  const SceneFile file(ReadResource("content/worlds/harbour/hall/scene.json"), hall);
  auto& place = scene.AddNode("place");
  // Away from the origin, so that confusing local with world positions shows. The ray below starts
  // at x = 100 for the same reason.
  place.SetLocalPosition({100, 0, 0});
  file.AddTo(place, materials);
  auto* boat = place.Find("Boat");
  ASSERT_TRUE(boat);
  auto* looks = boat->Find("Looks");
  ASSERT_TRUE(looks && looks->Get<MeshRenderer>());
  EXPECT_LT(Length(looks->Position() - boat->Position()), 1e-3f);
  EXPECT_NEAR(looks->LocalToWorld().m[0][0], 1, 1e-4f) << "it was turned when it was built";
  // Find also returns nodes that are not active.
  EXPECT_FALSE(place.Find("Hans")->IsActive());
  auto* ground = place.Find("Collision")->Get<MeshCollider>();
  ASSERT_TRUE(ground && ground->GetMesh());
  // The collider shares the shape of the model instead of having a copy.
  EXPECT_EQ(ground->GetMesh(), hall->FindShape("collision"));
  EXPECT_TRUE(ground->Raycast({{100, 5, 0}, {0, -1, 0}}));
}

TEST_F(Models, ThatAreDamagedAreRefused) {
  const auto whole = ReadModel("models/lantern");
  EXPECT_NO_THROW(Model::Read(whole));
  // A fixed seed damages the same bytes in each run, so a failure can be repeated.
  std::minstd_rand random(7);
  // Only an Error counts as a refusal; any other exception goes through and fails the test.
  auto tryToRead = [](const std::vector<uint8_t>& file) {
    try {
      return Model::Read(file) != nullptr;
    } catch (const Error&) {
      return false;
    }
  };
  int refused = 0;
  for (int i = 0; i < 400; ++i) {
    auto file = whole;
    if (i % 4 == 0) file.resize(random() % file.size());
    // Numbers and references stand at the beginning and at the end.
    const size_t near = i % 2 ? std::min<size_t>(file.size(), 400) : file.size();
    // Odd rounds change bytes among the first 400, even ones anywhere. The file may have been cut
    // to nothing, and then there is nothing to divide by.
    for (int j = 0; j < 4 && near > 0; ++j) file[random() % near] = uint8_t(random());
    refused += !tryToRead(file);
  }
  // Not all 400, because a changed byte within a coordinate can still leave a valid model.
  EXPECT_GT(refused, 150);
  EXPECT_FALSE(tryToRead({}));
}

TEST_F(Models, ScenesLeaveOutWhatIsWrong) {
  auto add = [&](const std::string& text) -> Node& {
    auto& root = scene.AddNode("root");
    SceneFile(text).AddTo(root, materials);
    return root;
  };
  auto& root = add(R"({"nodes": [{"name": "a", "tag": "t", "layer": 99, "scale": 2, "components": [
    {"type": "Nothing"}, {"type": "BoxCollider", "size": "large"}, {"type": "BoxCollider", "size": [1, 2, 3]},
    {"type": "MeshCollider", "mesh": "none"}, 7, null, {"type": "OffMeshLink", "start": "nowhere"}],
    "children": [{"name": "b", "active": false}]}, 5]})");
  auto& node = *root.Find("a");
  // Of seven components only the box with a proper size remains, and the 5 among the nodes is
  // passed over as well.
  ASSERT_EQ(node.Components().size(), 1u);
  // Sizes are whole edges and extents half of them. The layer 99 is cut down to 31, the highest,
  // and a single number scales all three axes.
  EXPECT_EQ(node.Get<BoxCollider>()->Box().extents, (Vector3{0.5f, 1, 1.5f}));
  EXPECT_EQ(node.Layer(), 31);
  EXPECT_EQ(node.LocalScale(), (Vector3{2, 2, 2}));
  EXPECT_FALSE(node.Find("b")->IsActive());

  std::string deep = "{}";
  for (int i = 0; i < 100; ++i) deep = R"({"name": "n", "children": [)" + deep + "]}";
  std::string many = "{}";
  for (int i = 0; i < 20'001; ++i) many += ",{}";
  // In turn: nested too deeply, just over 20,000 nodes, a position that fits into a float but
  // whose square does not, and a text that breaks off.
  for (auto& text : {R"({"nodes": [)" + deep + "]}", R"({"nodes": [)" + many + "]}",
                     std::string(R"({"nodes": [{"position": [1e38, 1e38, 1e38]}]})"), std::string("{")}) {
    EXPECT_THROW(add(text), Error) << text.substr(0, 50);
  }
}

}  // namespace Vaziza::Engine
