/*
 * Exercises the scene tree from outside: when behaviours are called, how nodes are moved, copied,
 * ordered and destroyed, how components are made by name, and what cameras, rays and triggers make
 * of it. The first tests build bare scenes and let small components record the calls they get. The
 * later ones share a fixture that draws into a texture of 4 by 4 pixels and reads single pixels
 * back. Changes to nodes are made between calls to frames.Run, which drives updates and drawing;
 * queries such as raycasts and visibility are asked without a frame in between.
 */
#include "engine/scene/Scene.h"

#include <nlohmann/json.hpp>

#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

constexpr Color32 Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255}, Black{0, 0, 0, 255};

// Writes down the calls it gets. The list of scenes takes "+name" when enabled and "-name" when
// disabled, so that a move shows which scene the node belonged to at each call.
struct Counter final : Behaviour {
  int updates = 0, lateUpdates = 0, starts = 0;
  std::vector<std::string> scenes;

  void OnStart() override { ++starts; }
  void OnUpdate() override { ++updates; }
  void OnLateUpdate() override { ++lateUpdates; }
  void OnEnabled() override { scenes.push_back("+" + Owner().GetScene().Name()); }
  void OnDisabled() override { scenes.push_back("-" + Owner().GetScene().Name()); }
};

// Destroys its node from inside the callback, which takes a child out of the tree while the tree
// is still telling the siblings.
struct Ephemeral final : Component {  // gone once it is out of sight
  void OnDisabled() override { Owner().Destroy(); }
};

struct Follower final : Behaviour {  // what a file can describe
  Handle<Node> target;
  std::vector<Handle<Component>> friends;
  std::string word;
  // Set from target in OnCreated, so it is true only if the fields were filled in before that
  // call.
  bool knewTarget = false;
  int steps = 0;

  void ReadFields(ComponentFields& fields) override {
    Behaviour::ReadFields(fields);
    FIELDS(target, word);
    // The friends are handed over by Keep and not by FIELDS. The copying test relies on this call
    // too: handles in the list must come out pointing into the copy.
    fields.Keep(friends);
  }
  void OnCreated() override { knewTarget = bool(target); }
  void OnFixedUpdate() override { ++steps; }
};
// Lets ComponentClass::Find look the type up by the text "Follower", as the tests below do.
COMPONENT_CLASS(Follower);

// Without a default constructor nothing but a caller with a number at hand can make one. The
// copying test uses this: a node that holds a Figure is left out of the copy.
struct Figure : Component {  // whoever wants one makes it
  explicit Figure(int) {}
};
COMPONENT_CLASS(Figure);

// The camera looks along +z and sees from -2 to 2 on both axes, spread over 4 pixels, so one unit
// is one pixel. The middle of pixel n lies at n - 1.5: a square at (-1.5, 1.5) fills pixel (0, 3),
// with row 0 at the bottom. The near plane at -10 keeps things at the camera's own depth in the
// picture.
class DrawnScene : public testing::Test {
 protected:
  DrawnScene() {
    camera.settings = {.orthographic = true,
                       .orthographicSize = 2,
                       .near = -10,
                       .far = 10,
                       .clear = CameraClear::Color,
                       .target = RenderTexture::Create(4, 4, true)};
  }

  // A square of one unit around the node.
  MeshRenderer& AddSquare(Node& node, Color32 color) {
    // Each square gets a material of its own, so colouring one leaves the others as they are.
    auto& renderer = node.Add<MeshRenderer>();
    renderer.SetMesh(Sprite{.texture = device.White(), .region = {0, 0, 1, 1}, .pixelsPerUnit = 1}.CreateMesh());
    renderer.SetMaterial(std::make_shared<Material>("Surface"));
    renderer.GetMaterial()->SetMainColor(ToColor(color));
    return renderer;
  }
  Color32 See(int x, int y) {  // squares around whole numbers and a half fill a pixel
    // Reading goes to the bound target, so the camera's texture is bound for as long as the scope
    // lives.
    TargetScope scope(camera.settings.target);
    return device.ReadPixels().At(x, y);
  }

  // The order of these members matters. The device needs the window, the camera is a reference
  // into the scene, and the constructor's body creates its texture after the device is there.
  // Destruction runs the other way round, so the scene goes before the device.
  Frames frames;
  ManualWindow window{{8, 8}};
  GraphicsDevice device{window};
  Scene scene{"Drawn"};
  SceneCamera& camera = scene.AddNode("camera").Add<SceneCamera>();
};

}  // namespace

TEST(Scene, UpdatesEachBehaviourOnceAFrame) {
  Frames frames;
  Scene first("first"), second("second");
  auto& node = first.AddNode("node");
  auto& counter = node.AddChild("child").Add<Counter>();
  // Compares with the counts from just before the frame, so a behaviour registered twice shows as
  // 2 and a forgotten one as 0, whatever happened earlier.
  auto expectOneEach = [&](std::string_view when) {
    const int updates = counter.updates, lateUpdates = counter.lateUpdates;
    frames.Run();
    EXPECT_EQ(counter.updates - updates, 1) << when;
    EXPECT_EQ(counter.lateUpdates - lateUpdates, 1) << when;
  };
  expectOneEach("at first");
  // Off and on within one frame must not leave two entries behind, or the next frame would update
  // twice.
  counter.SetEnabled(false);
  counter.SetEnabled(true);
  expectOneEach("switched off and on");
  // Moving the parent takes the child along, and the child must be updated by the second scene and
  // no longer by the first.
  node.SetParent(second.Root());
  expectOneEach("in another scene");
  node.SetParent(first.Root());
  expectOneEach("and back");
  expectOneEach("to stay");
  // It was enabled four times by now, yet OnStart belongs to the first time alone.
  EXPECT_EQ(counter.starts, 1);
  // In order: added, switched off and on, moved to the second scene, moved back. Each move
  // disables under the old scene's name before it enables under the new one.
  EXPECT_EQ(counter.scenes, (std::vector<std::string>{"+first", "-first", "+first", "-first", "+second", "-second",
                                                      "+first"}));
}

TEST(Scene, ReachesThoseBehindANodeThatGoes) {
  Frames frames;
  Scene first("first"), second("second");
  // The ephemeral child comes first on purpose: when it removes itself, a walk by index would step
  // over the sibling that moves into its place.
  auto addPair = [](Node& node) -> Counter& {
    node.AddChild("ephemeral").Add<Ephemeral>();
    return node.AddChild("next").Add<Counter>();
  };
  auto& node = first.AddNode("node");
  auto& hidden = addPair(node);
  // Ephemeral destroys its node during this call, and the counter behind it must still hear that
  // it is hidden.
  node.SetActive(false);
  EXPECT_FALSE(hidden.IsActive());
  node.SetActive(true);
  auto& moved = addPair(node);
  // The children are now the first counter, a new ephemeral and a second counter. The move
  // disables them, the ephemeral goes, and the one behind it must still arrive in the second
  // scene.
  node.SetParent(second.Root());
  EXPECT_EQ(&moved.Owner().GetScene(), &second);
  // The two counters are left, and no frame was needed for the ephemeral nodes to go.
  EXPECT_EQ(node.Children().size(), 2u);
}

TEST(Scene, CopiesATreeWithWhatPointsIntoIt) {
  Frames frames;
  Scene scene("scene");
  auto& outside = scene.AddNode("outside");
  auto& tree = scene.AddNode("tree");
  tree.SetTag("oak");
  auto& leaf = tree.AddChild("branch").AddChild("leaf");
  leaf.SetLocalPosition({0, 2, 0});
  auto& onTree = tree.Add<Follower>();
  auto& onLeaf = leaf.Add<Follower>();
  // One target lies inside the tree and one outside it. The first must be turned to the copy's own
  // leaf, the second must stay as it is.
  onTree.target = &leaf;
  onTree.friends = {&onLeaf, &onTree};
  onLeaf.target = &outside;
  onLeaf.SetEnabled(false);

  tree.AddChild("figure").Add<Figure>(1);
  // The copy becomes a child of what is being copied, so the walk must not run into its own
  // result.
  auto& copy = tree.CopyTo(tree, Pose{{5, 0, 0}});  // into itself, even
  EXPECT_FALSE(copy.Find("figure"));
  auto* newLeaf = copy.Find("branch/leaf");
  ASSERT_TRUE(newLeaf);
  auto *first = copy.Get<Follower>(), *second = newLeaf->Get<Follower>();
  EXPECT_EQ(first->target.Get(), newLeaf);
  EXPECT_TRUE(first->knewTarget);
  // The list keeps its order, and a component pointing at itself points at its own copy.
  EXPECT_EQ(first->friends, (std::vector<Handle<Component>>{second, first}));
  EXPECT_EQ(second->target.Get(), &outside);
  EXPECT_FALSE(second->IsActive());
  // The leaf sits 2 up in a tree at the origin, and the pose adds 5 to the right: (5, 2, 0).
  EXPECT_EQ(newLeaf->Position(), (Vector3{5, 2, 0}));
  EXPECT_EQ(scene.FindTagged("oak"), (std::vector<Node*>{&tree, &copy}));
  // Two originals and two copies. Those on the leaves are disabled, so the count of 4 holds only
  // because the last argument lets inactive ones in.
  EXPECT_EQ(scene.FindAll(*ComponentClass::Find("Follower"), true).size(), 4u);

  const auto id = copy.InstanceId();
  EXPECT_EQ(Object::WithInstanceId(id), &copy);
  copy.DestroyAfter(0.05f);
  frames.Run();
  // One frame is shorter than the delay, so the node is still there; ten more go past it.
  EXPECT_TRUE(Object::WithInstanceId(id));
  for (int i = 0; i < 10; ++i) frames.Run();
  EXPECT_FALSE(Object::WithInstanceId(id));
  // Ids are not given out again: a later node has a higher one, so an old id cannot find a
  // stranger.
  EXPECT_GT(scene.AddNode("next").InstanceId(), id);
  EXPECT_GT(onTree.steps, 0);
}

TEST(Scene, MakesComponentsByTheirName) {
  Frames frames;
  Scene scene("scene");
  auto& node = scene.AddNode("node");
  scene.AddNode("gate").AddChild("lamp");
  // Makes a Follower from JSON text. A path such as "gate/lamp" is looked up from the root of the
  // scene, so the nodes named must exist before this is called.
  auto add = [&](std::string_view text) -> Component& {
    const auto json = ParseJson(text);
    DataReader file(json, "file");
    const SceneNames names{scene.Root()};
    return ComponentClass::Find("Follower")->Add(node, file, names);
  };
  auto& made = dynamic_cast<Follower&>(add(R"({"target": "gate/lamp", "word": "hello"})"));
  EXPECT_EQ(made.target.Get(), scene.Root().Find("gate/lamp"));
  EXPECT_EQ(made.word, "hello");
  // A path that leads nowhere throws, and the half-made component must not stay on the node: the
  // count below is still 1.
  EXPECT_THROW(add(R"({"target": "gate/moon"})"), Error);
  EXPECT_EQ(node.Components().size(), 1u);

  auto* collider = ComponentClass::Find("Collider");
  // A class also has the components of classes derived from it, so a box counts as a collider.
  EXPECT_TRUE(collider->has(ComponentClass::Find("BoxCollider")->Add(node)));
  EXPECT_FALSE(collider->has(made));
  // Collider can be looked up and asked about, but not made by itself.
  EXPECT_THROW(collider->Add(node), Error);
  EXPECT_EQ(ComponentClass::Find("Nobody"), nullptr);
}

TEST(Scene, KeepsTheOrderOfSiblings) {
  Frames frames;
  Scene scene("scene");
  for (auto name : {"a", "b", "c", "d"}) scene.AddNode(name);
  const auto order = [&] {
    std::string names;
    for (auto& child : scene.Root().Children()) names += child->Name();
    return names;
  };
  auto& b = *scene.Root().Find("b");
  // Each step starts from the order the last one left. From "abcd", index 2 gives "acbd", the
  // place b has afterwards; 99 and -1 are held to the last and first place, and the repeated 0
  // changes nothing.
  for (auto& [index, expected] : {std::pair(2, "acbd"), {0, "bacd"}, {99, "acdb"}, {-1, "bacd"}, {0, "bacd"}}) {
    b.SetSiblingIndex(index);
    EXPECT_EQ(order(), expected) << index;
    EXPECT_EQ(b.SiblingIndex(), int(std::string_view(expected).find('b')));
  }
}

TEST_F(DrawnScene, ShowsWhatIsActiveWhereItIs) {
  auto& node = scene.AddNode("red");
  node.SetLocalPosition({-1.5f, 1.5f, 0});  // top left
  AddSquare(node, Red);
  auto& other = scene.AddNode("green");
  other.SetLocalPosition({1.5f, -0.5f, 0});
  AddSquare(other, Green);
  frames.Run();
  EXPECT_EQ(See(0, 3), Red);
  EXPECT_EQ(See(3, 1), Green);
  EXPECT_EQ(See(0, 0), Black);

  node.Destroy();
  // By the fixture's measure, x 0.5 and y -1.5 are pixel (2, 0), and the blue square at -0.5 fills
  // the one to its left.
  other.SetLocalPosition({0.5f, -1.5f, 0});
  AddSquare(scene.AddNode("blue"), Blue).Owner().SetLocalPosition({-0.5f, -1.5f, 0});
  frames.Run();
  EXPECT_EQ(See(0, 3), Black);
  EXPECT_EQ(See(2, 0), Green);
  EXPECT_EQ(See(1, 0), Blue);

  other.SetLayer(3);
  // The mask has one bit for each layer; clearing bit 3 hides the green square while the node
  // stays active.
  camera.settings.layers = ~(1u << 3);
  frames.Run();
  EXPECT_EQ(See(2, 0), Black);
}

TEST_F(DrawnScene, KnowsWhatIsVisibleBeforeItIsDrawn) {
  auto& renderer = scene.AddNode("character").Add<MeshRenderer>();
  renderer.SetLocalBounds({{}, {0.5f, 0.5f, 0}});
  EXPECT_TRUE(renderer.IsVisible());
  // The view ends at 2, and even half a unit to the left of 2.6 is 2.1. With the camera moved to 1
  // it reaches from -1 to 3, which takes the bounds in again. No frame is run, so the answer must
  // follow the nodes at once.
  renderer.Owner().SetLocalPosition({2.6f, 0, 0});
  EXPECT_FALSE(renderer.IsVisible());
  camera.Owner().SetLocalPosition({1, 0, 0});
  EXPECT_TRUE(renderer.IsVisible());
  // With no enabled camera nothing is visible.
  camera.SetEnabled(false);
  EXPECT_FALSE(renderer.IsVisible());
}

TEST_F(DrawnScene, TurnsSpritesToTheCamera) {
  auto pixels = std::vector{Red, Green, Blue, Black};  // red at the bottom left, green beside it
  auto texture = Texture2D::Create(2, 2);
  // Four colours of four bytes make the 16, and the first row is the bottom one. At one pixel to
  // the unit the sprite covers the middle four pixels of the target.
  texture->Upload({reinterpret_cast<const uint8_t*>(pixels.data()), 16});
  texture->SetFilter(TextureFilter::Point);
  auto sprite = Sprite::Whole(texture);
  sprite.pixelsPerUnit = 1;
  auto& node = scene.AddNode("sprite");
  node.SetLocalRotation(Quaternion::Euler({0, 90, 0}));
  auto& renderer = node.Add<SpriteRenderer>();
  renderer.SetSprite(sprite);
  camera.Owner().SetLocalRotation(Quaternion::Euler({30, 45, 0}));
  // The node's own turn of 90 degrees must give way to the camera's, so the picture stands as if
  // neither were turned.
  renderer.SetFacesCamera(true);
  frames.Run();
  EXPECT_EQ(See(1, 1), Red);
  EXPECT_EQ(See(2, 1), Green);
  EXPECT_EQ(See(1, 2), Blue);
  // The colour is multiplied in: red (1, 0, 0) times (0, 1, 1) is black, while green stays green.
  renderer.SetColor({0, 1, 1, 1});
  frames.Run();
  EXPECT_EQ(See(1, 1), Black);
  EXPECT_EQ(See(2, 1), Green);
}

TEST_F(DrawnScene, FindsWhereRaysMeetColliders) {
  auto& box = scene.AddNode("box").Add<BoxCollider>();
  box.SetBox({{0, 0, 0}, {1, 1, 1}});
  box.Owner().SetLocalPosition({0, 0, 5});
  // A quarter turn maps the cube onto itself: its front stays at z = 4, but the ray and the normal
  // still have to go through the rotation.
  box.Owner().SetLocalRotation(Quaternion::Euler({0, 90, 0}));
  auto& quad = scene.AddNode("quad").Add<MeshCollider>();
  // One pixel at 0.5 pixels to the unit is a square of 2 units, from -1 to 1.
  quad.SetMesh(Sprite{.texture = device.White(), .region = {0, 0, 1, 1}, .pixelsPerUnit = 0.5f}.CreateMesh());
  quad.Owner().SetLocalPosition({0, 0, 2});
  quad.Owner().SetLayer(1);

  const Ray ray{{-0.5f, 0.25f, -10}, {0, 0, 1}};
  std::array<RayHit, 4> hits;
  auto& world = scene.Collisions();
  ASSERT_EQ(world.Raycast(ray, hits), 2u);
  EXPECT_EQ(hits[0].collider, &quad);
  // From z = -10 to the quad at 2 is 12. On the square the ray meets (-0.5, 0.25), so u = (-0.5 +
  // 1) / 2 = 0.25 and v = (0.25 + 1) / 2 = 0.625.
  EXPECT_NEAR(hits[0].distance, 12, 1e-4f);
  EXPECT_NEAR(hits[0].uv.x, 0.25f, 1e-5f);
  EXPECT_NEAR(hits[0].uv.y, 0.625f, 1e-5f);
  EXPECT_EQ(hits[1].collider, &box);
  EXPECT_NEAR(hits[1].point.z, 4, 1e-4f);
  for (auto& hit : std::span(hits).first(2)) EXPECT_NEAR(hit.normal.z, -1, 1e-5f);

  EXPECT_EQ(world.Raycast(ray, std::span(hits).first(1)), 1u);  // the nearest
  EXPECT_EQ(hits[0].collider, &quad);
  EXPECT_EQ(world.Raycast(ray, hits, 1), 1u);  // the first layer alone
  EXPECT_EQ(hits[0].collider, &box);
  // The reach of 11 ends just short of the quad at 12.
  EXPECT_EQ(world.Raycast(ray, hits, ~0u, 11), 0u);
  EXPECT_EQ(world.Raycast({{0, 0, 5}, {0, 0, 1}}, hits), 0u);  // from inside the box
  EXPECT_TRUE(box.Raycast(ray));

  quad.Owner().SetLocalPosition({5, 0, 2});
  box.SetEnabled(false);
  EXPECT_EQ(world.Raycast(ray, hits), 0u);
}

TEST_F(DrawnScene, TellsTriggersOncePerVisit) {
  auto& trigger = scene.AddNode("trigger").Add<BoxCollider>();
  auto& body = scene.AddNode("body").Add<BoxCollider>();
  int visits = 0;
  // Two colliders in the same place are not enough: the trigger hears nothing until one of them is
  // a body.
  trigger.onEntered = [&](Collider& other) {
    EXPECT_EQ(&other, &body);
    ++visits;
  };
  frames.Run(2, 0.02);
  EXPECT_EQ(visits, 0);
  body.isBody = true;
  frames.Run(3, 0.02);
  EXPECT_EQ(visits, 1);
  body.Owner().SetLocalPosition({5, 0, 0});
  // These frames must run while the body is away, or its leaving would go unnoticed and the return
  // would not count as a second visit.
  frames.Run(2, 0.02);
  body.Owner().SetLocalPosition({0.5f, 0, 0});
  frames.Run(2, 0.02);
  EXPECT_EQ(visits, 2);
}

// Pictures of one material are drawn together: nothing of that may be seen.
TEST_F(DrawnScene, DrawsPicturesInTheirOrder) {
  const std::vector pixels{Red, Green, Blue, Black};
  auto texture = Texture2D::Create(4, 1);
  texture->Upload({reinterpret_cast<const uint8_t*>(pixels.data()), 16});
  texture->SetFilter(TextureFilter::Point);
  std::array<Ref<Material>, 2> materials;
  for (auto& material : materials) {
    material = std::make_shared<Material>("Furniture");
    material->SetMainTexture(texture);
  }
  auto add = [&](int color, float z, size_t material) -> MeshRenderer& {
    // The middle of one texel: colour 1 gives 1.5 / 4 = 0.375. With the same coordinate at each
    // corner the whole picture has one colour, and it covers the whole view.
    const float u = (float(color) + 0.5f) / 4;
    const std::array corners{MeshVertex{{-2, -2, 0}, {u, 0.5f}}, MeshVertex{{-2, 2, 0}, {u, 0.5f}},
                             MeshVertex{{2, 2, 0}, {u, 0.5f}}, MeshVertex{{2, -2, 0}, {u, 0.5f}}};
    auto& renderer = scene.AddNode("picture").Add<MeshRenderer>();
    renderer.Owner().SetLocalPosition({0, 0, z});
    renderer.SetMesh(Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}, CpuCopy::Keep));
    renderer.SetMaterial(materials[material]);
    return renderer;
  };
  auto see = [&](int x = 1) {
    frames.Run();
    return See(x, 1);
  };
  // A smaller z is nearer. Red and green share a material and blue has the other, so drawing by
  // material must not upset the depth order.
  auto &red = add(0, 3, 0), &green = add(1, 2, 0), &blue = add(2, 4, 1);
  EXPECT_EQ(see(), Green);
  red.Owner().SetLocalPosition({0, 0, 1});
  EXPECT_EQ(see(), Red);
  blue.Owner().SetLocalPosition({2, 0, 0});  // over the right half
  EXPECT_EQ(see(1), Red);
  EXPECT_EQ(see(2), Blue);
  // The sort order goes before depth: green lies behind the others and still comes out on top.
  green.SetSortOrder(1);
  EXPECT_EQ(see(2), Green);
  green.Owner().SetActive(false);
  EXPECT_EQ(see(1), Red);
  EXPECT_EQ(see(2), Blue);
  // Now blue and red share a material, while the texture set on red's own properties must not
  // spill over to blue.
  blue.SetMaterial(materials[0]);
  red.Properties().SetTexture(Material::MainTextureId(), device.White());  // it alone
  EXPECT_EQ(see(1), (Color32{255, 255, 255, 255}));
  EXPECT_EQ(see(2), Blue);
  // Green's node is inactive, so the green seen here is blue's renderer with the new mesh.
  blue.SetMesh(green.GetMesh());
  EXPECT_EQ(see(2), Green);
  // The remaining picture covers the right half alone, so pixel 1 falls back to the clear colour.
  red.Owner().SetLayer(3);
  camera.settings.layers = ~(1u << 3);
  EXPECT_EQ(see(1), Black);
  EXPECT_EQ(see(2), Green);
}

}  // namespace Vaziza::Engine
