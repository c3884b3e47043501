/*
 * Builds walkable ground from colliders and checks what can be found on it, which ways lead across
 * it and how agents walk there. A test places nodes, calls BuildNavMesh on a surface and then asks
 * the NavigationWorld with Sample, Trace or FindPath, or gives agents a destination and lets
 * frames pass. The fixture has already built two islands, so colliders added later count only
 * after another build, whereas links and carving obstacles work without one. A build that would
 * cost too much returns false and leaves the former ground as it was.
 */
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshLink.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

// Two islands of 10 x 10 m, with 4 m of nothing between them.
class Navigation : public testing::Test {
 protected:
  Navigation() {
    // The ground ends one radius before the edge, since agents are placed by their middle: 5 -
    // 0.25 = 4.75, which is where the 4.7 in many tests comes from.
    navigation.agentTypes[0] = {.radius = 0.25f, .height = 1.7f, .stepHeight = 0.3f, .maxSlope = 40};
    AddIsland({0, 0, 0});
    AddIsland({14, 0, 0});
    surface.useGeometry = NavMeshSurface::Geometry::Colliders;
    EXPECT_TRUE(surface.BuildNavMesh());
  }
  void AddIsland(Vector3 middle) {
    auto& node = scene.AddNode("island");
    node.SetLocalPosition(middle);
    // The box is 1 m thick and its upper side lies at y = 0. The islands reach from -5 to 5 and
    // from 9 to 19.
    node.Add<BoxCollider>().SetBox({{0, -0.5f, 0}, {5, 0.5f, 5}});
  }
  NavMeshAgent& AddAgent(Vector3 place) {
    auto& node = scene.AddNode("agent");
    // Placed before the agent is added, so that it begins on the ground of this place and not at
    // the origin.
    node.SetLocalPosition(place);
    return node.Add<NavMeshAgent>();
  }
  NavLink& AddBridge() {
    auto& link = scene.AddNode("bridge").Add<NavMeshLink>();
    // Both ends lie on walkable ground, 6 m apart, with the gap between them. Changed points take
    // effect with UpdateLink.
    link.startPoint = {4, 0, 0};
    link.endPoint = {10, 0, 0};
    link.UpdateLink();
    return link;
  }

  Frames frames;
  Scene scene{"Islands"};
  // The scene has to be declared before the two references, which are taken from it.
  NavigationWorld& navigation = scene.Navigation();
  NavMeshSurface& surface = scene.AddNode("surface").Add<NavMeshSurface>();
};

}  // namespace

TEST_F(Navigation, KnowsTheGround) {
  // The first place is 1 m above the ground, which a radius of 2 reaches and one of 0.5 does not.
  // The second is in the middle of the gap, 2.25 m from walkable ground. Places that are not
  // numbers or immensely far away find nothing instead of failing.
  const struct {
    Vector3 near;
    float radius;
    std::optional<Vector3> found;
  } cases[] = {
      {{1, 1, 1}, 2, Vector3{1, 0, 1}},    {{1, 1, 1}, 0.5f, std::nullopt},          {{7, 0, 0}, 1, std::nullopt},
      {{7, 0, 0}, 3, Vector3{4.7f, 0, 0}}, {{std::nanf(""), 0, 0}, 5, std::nullopt}, {{1e30f, 0, 0}, 5, std::nullopt}};
  for (auto& [near, radius, found] : cases) {
    const auto hit = navigation.Sample(near, radius);
    ASSERT_EQ(hit.has_value(), found.has_value()) << near.x << " " << radius;
    // The height is left out of the comparison.
    if (hit) EXPECT_LT(Length(Vector3{hit->position.x - found->x, 0, hit->position.z - found->z}), 0.2f) << near.x;
    if (hit) EXPECT_EQ(hit->mask, 1);
  }
  EXPECT_FALSE(navigation.Sample({1, 0, 1}, 2, 1 << 5));  // another kind of ground
  const auto edge = navigation.FindClosestEdge({4, 0, 0});
  ASSERT_TRUE(edge);
  // From 4 to the end of the ground at 4.75.
  EXPECT_NEAR(edge->distance, 0.7f, 0.15f);
  EXPECT_FALSE(navigation.Trace({0, 0, 0}, {3, 0, 3}).hit);
  // Nothing stands in the way. The trace follows the ground and is stopped where that ends.
  const auto wall = navigation.Trace({0, 0, 0}, {9, 0, 0});
  EXPECT_TRUE(wall.hit);
  EXPECT_NEAR(wall.position.x, 4.7f, 0.15f);

  // The built ground can be taken out and put back without another build.
  surface.RemoveData();
  EXPECT_FALSE(navigation.Sample({1, 0, 1}, 2));
  surface.AddData();
  EXPECT_TRUE(navigation.Sample({1, 0, 1}, 2));
  surface.Owner().SetActive(false);
  EXPECT_FALSE(navigation.Sample({1, 0, 1}, 2));
  // Building also works while the node is inactive, but the result appears only once it is active
  // again.
  EXPECT_TRUE(surface.BuildNavMesh());  // kept for later
  EXPECT_FALSE(navigation.Sample({1, 0, 1}, 2));
  surface.Owner().SetActive(true);
  EXPECT_TRUE(navigation.Sample({1, 0, 1}, 2));
}

TEST_F(Navigation, EndsWhereTheVolumeOfASurfaceDoes) {
  surface.collectObjects = NavMeshSurface::Objects::Volume;
  surface.center = {3, 0, 0};
  // The sign of a size does not matter. Turned with its node, the volume has its middle at (0, 0,
  // 3) and covers x from -2 to 2 and z from 1 to 5, so (0, 0, 0) and (3, 0, 3) lie outside.
  surface.size = {-4, 2, 4};
  surface.Owner().SetRotation(Quaternion::Euler({0, -90, 0}));  // 3 m to the far side from the middle
  ASSERT_TRUE(surface.BuildNavMesh());
  EXPECT_TRUE(navigation.Sample({0, 0, 3}, 0.5f));
  EXPECT_TRUE(navigation.Sample({1.5f, 0, 1.5f}, 0.5f));
  EXPECT_FALSE(navigation.Sample({0, 0, 0}, 0.5f));
  EXPECT_FALSE(navigation.Sample({3, 0, 3}, 0.5f));
}

TEST_F(Navigation, KeepsItsGroundWhereAnotherWouldTakeForEver) {
  auto& far = scene.AddNode("far").Add<BoxCollider>();
  surface.overrideVoxelSize = surface.overrideTileSize = true;
  const struct {
    float size, voxelSize, radius;
    int tileSize;
  } cases[] = {{1e9f, 0, 0.25f, 0}, {190'000, 1, 0.25f, 0}, {1000, 1e-30f, 0.25f, 16}, {100, 0.01f, 50, 1024}};
  // Each is too much in another way: immense ground, very large ground with voxels of 1 m, voxels
  // of next to no size, and a radius of 50 / 0.01 = 5000 voxels. The ground from the fixture has
  // to survive each of them.
  for (auto& [size, voxelSize, radius, tileSize] : cases) {
    far.SetBox({{0, -50, 0}, {size / 2, 1, size / 2}});
    surface.voxelSize = voxelSize;
    surface.tileSize = tileSize;
    navigation.agentTypes[0].radius = radius;
    EXPECT_FALSE(surface.BuildNavMesh()) << size;
    EXPECT_TRUE(navigation.Sample({1, 0, 1}, 1)) << size;
  }
}

TEST_F(Navigation, LeavesOutFieldsOfPostsAndTowers) {
  auto& field = scene.AddNode("field");
  field.SetLocalPosition({300, 0, 100});
  field.Add<BoxCollider>().SetBox({{40, -0.5f, 40}, {40, 0.5f, 40}});
  for (int i = 0; i < 400; ++i) {
    // A grid of 20 x 20 posts, 4 m apart and 4 cm thick: number 21 stands at x = 4.5 and z = 4.5.
    // They are much thinner than the voxels of 1 m below.
    const Vector3 place{float(i % 20) * 4 + 0.5f, 1, float(i / 20) * 4 + 0.5f};
    field.AddChild("post").Add<BoxCollider>().SetBox({place, {0.02f, 1, 0.02f}});
  }
  surface.overrideVoxelSize = true;
  surface.voxelSize = 1;
  EXPECT_TRUE(surface.BuildNavMesh());
  EXPECT_TRUE(navigation.Sample({1, 0, 1}, 1));  // all other ground is there
  // Taken away, so that the next build is judged by the tower alone.
  field.SetActive(false);

  auto& tower = scene.AddNode("tower");
  for (int i = 0; i < 100; ++i) {
    // A hundred floors of 40 x 40 m above each other, almost 300 m high. Here the build is refused
    // as a whole.
    tower.AddChild("floor").Add<BoxCollider>().SetBox({{40, float(i) * 3, 0}, {20, 0.1f, 20}});
  }
  surface.overrideVoxelSize = false;
  EXPECT_FALSE(surface.BuildNavMesh());
  tower.SetActive(false);

  auto& fence = scene.AddNode("fence");  // high, and next to nothing seen from above
  for (int i = 0; i < 2000; ++i) {
    // Wires of 200 m, 20 cm apart and 400 m high in all. Its area on the plan is tiny, so only a
    // count of what lies above each other shows the work.
    fence.AddChild("wire").Add<BoxCollider>().SetBox({{140, float(i) * 0.2f, 0}, {100, 0.01f, 0.01f}});
  }
  surface.overrideVoxelSize = true;
  surface.voxelSize = 0.1f;
  EXPECT_FALSE(surface.BuildNavMesh());
  EXPECT_TRUE(navigation.Sample({1, 0, 1}, 1));
}

TEST_F(Navigation, LeavesOutNothingButFieldsOfPosts) {
  std::vector<MeshVertex> corners;
  std::vector<uint32_t> triangles;
  // 12,070 posts of one upright triangle each, 1.8 m apart. They stand within the field, which
  // reaches from 102 to 358 in x and from 0 to 154 in z.
  for (int i = 0; i < 142 * 85; ++i) {
    const Vector3 place{float(i % 142) * 1.8f + 103, 0, float(i / 142) * 1.8f};
    for (auto corner : {place, place + Vector3{0, 1, 0}, place + Vector3{0.01f, 0, 0.01f}}) {
      // The number of the corner that is added in the next line. No corner is shared between
      // triangles.
      triangles.push_back(uint32_t(corners.size()));
      corners.push_back({corner, {}});
    }
  }
  scene.AddNode("posts").Add<MeshCollider>().SetMesh(Mesh::CreateLarge(corners, triangles, CpuCopy::Keep));
  scene.AddNode("field").Add<BoxCollider>().SetBox({{230, -0.5f, 77}, {128, 0.5f, 77}});
  // Lies beyond the field but is built together with it, and has to be there whatever becomes of
  // the posts.
  AddIsland({480, 0, 150});
  surface.overrideVoxelSize = surface.overrideTileSize = true;
  surface.voxelSize = 0.2f;
  surface.tileSize = 1024;
  EXPECT_TRUE(surface.BuildNavMesh());
  EXPECT_TRUE(navigation.Sample({480, 0, 150}, 1));
}

TEST_F(Navigation, LeadsThroughWoods) {
  auto& wood = scene.AddNode("wood");
  wood.SetLocalPosition({85, 0, 85});
  wood.Add<BoxCollider>().SetBox({{24, -0.5f, 24}, {25, 0.5f, 25}});
  for (int i = 0; i < 24 * 24; ++i) {
    // The trees are 20 cm thick and stand every 2 m. With the radius of 0.5 set below, 2 - 0.2 - 1
    // = 0.8 m remain to walk between them.
    wood.AddChild("tree").Add<BoxCollider>().SetBox({{float(i % 24) * 2, 1, float(i / 24) * 2}, {0.1f, 1, 0.1f}});
  }
  // Set before the build, because the radius is worked into the ground.
  navigation.agentTypes[0].radius = 0.5f;
  EXPECT_TRUE(surface.BuildNavMesh());
  // Both ends lie between trees: the wood begins at 85, and its trees stand at odd numbers from
  // there.
  EXPECT_EQ(navigation.FindPath({86, 0, 86}, {130, 0, 130}).status, NavMeshPathStatus::PathComplete);
}

TEST_F(Navigation, LeadsThroughDoorsOfTowers) {
  auto& tower = scene.AddNode("tower");
  tower.SetLocalPosition({60, 0, 0});
  for (int i = 0; i < 20; ++i) {
    // The lowest floor has its upper side at y = 0, where the way is looked for; the other 19 only
    // add to the work.
    tower.AddChild("floor").Add<BoxCollider>().SetBox({{0, float(i) * 3 - 0.1f, 0}, {10, 0.1f, 10}});
  }
  for (float side : {-1.0f, 1.0f}) {  // with a door between them
    // Each half begins 5.4 - 5 = 0.4 m from the middle, so the door is 0.8 m wide and an agent's
    // middle has 0.3 m of it. Voxels that are too coarse would close it.
    tower.AddChild("wall").Add<BoxCollider>().SetBox({{side * 5.4f, 1, 0}, {5, 1, 0.1f}});
  }
  EXPECT_TRUE(surface.BuildNavMesh());
  EXPECT_EQ(navigation.FindPath({60, 0, -5}, {60, 0, 5}).status, NavMeshPathStatus::PathComplete);
}

TEST_F(Navigation, ReachesFarInLessDetail) {
  // Whether there is other ground or not, and in whatever order they come.
  auto& large = scene.AddNode("large");
  // The road runs from -50 to 650 along x, and the street crosses its far end and runs just as far
  // along z. The way below needs both, more than a kilometre in all.
  large.AddChild("road").Add<BoxCollider>().SetBox({{300, -0.5f, 0}, {350, 0.5f, 5}});
  large.AddChild("street").Add<BoxCollider>().SetBox({{640, -0.5f, 300}, {5, 0.5f, 350}});
  auto& far = large.Add<NavMeshSurface>();
  far.useGeometry = NavMeshSurface::Geometry::Colliders;
  // Only what hangs below this node, so the islands are not built twice.
  far.collectObjects = NavMeshSurface::Objects::Children;
  const auto isThere = [&] {
    return navigation.FindPath({-40, 0, 0}, {640, 0, 600}).status == NavMeshPathStatus::PathComplete;
  };
  // First beside the ground of the islands, then alone.
  for (const bool isAlone : {false, true}) {
    surface.Owner().SetActive(!isAlone);
    EXPECT_TRUE(far.BuildNavMesh());
    EXPECT_TRUE(isThere());
  }
  // Taken away and brought back after the islands, so the order in which ground is added changes.
  large.SetActive(false);
  surface.Owner().SetActive(true);
  EXPECT_TRUE(navigation.Sample({1, 0, 1}, 1));
  large.SetActive(true);
  EXPECT_TRUE(isThere());
  // Sizes set by hand, first of the voxels and later of the tiles, must not shorten what can be
  // reached.
  far.overrideVoxelSize = true;
  far.voxelSize = 0.3f;
  EXPECT_TRUE(far.BuildNavMesh());
  EXPECT_TRUE(isThere());

  surface.Owner().SetActive(false);
  far.overrideVoxelSize = false;
  far.overrideTileSize = true;
  far.tileSize = 64;
  EXPECT_TRUE(far.BuildNavMesh());
  EXPECT_TRUE(isThere());
}

TEST_F(Navigation, IsThereWhateverTilesOtherGroundHas) {
  auto& large = scene.AddNode("large");
  large.Add<BoxCollider>().SetBox({{0, -0.5f, 70}, {50, 0.5f, 50}});
  auto& far = large.Add<NavMeshSurface>();
  far.useGeometry = NavMeshSurface::Geometry::Colliders;
  far.collectObjects = NavMeshSurface::Objects::Children;
  surface.collectObjects = NavMeshSurface::Objects::Volume;
  surface.overrideTileSize = true;
  surface.tileSize = 16;
  const auto areThere = [&] { return navigation.Sample({1, 0, 1}, 1) && navigation.Sample({45, 0, 110}, 1); };
  EXPECT_TRUE(surface.BuildNavMesh());
  // The large ground is built while the small one is absent, and the small one returns with its
  // own tile size. Neither may push the other out.
  surface.Owner().SetActive(false);
  EXPECT_TRUE(far.BuildNavMesh());
  surface.Owner().SetActive(true);
  EXPECT_TRUE(areThere());
}

TEST_F(Navigation, IsThereHoweverDeepOtherThingsLie) {
  AddIsland({40, -9000, 0});
  for (int i = 0; i < 400; ++i) {  // paved with stones smaller than what falls there
    const Vector3 place{float(i % 20) * 0.5f + 80, -0.5f, float(i / 20) * 0.5f};
    scene.AddNode("stone").Add<BoxCollider>().SetBox({place, {0.25f, 0.5f, 0.25f}});
  }
  auto& balls = scene.AddNode("balls");
  // One ball below the island and one below the paving. Each is 1 m across and thus wider than a
  // stone.
  for (float x : {2.0f, 85.0f}) balls.AddChild("ball").Add<SphereCollider>().SetSphere({{x, 0, 2}, 0.5f});
  auto& kicked = scene.AddNode("kicked ball");
  kicked.Add<SphereCollider>().SetSphere({{1500, -9000, 1500}, 0.5f});
  kicked.Add<Rigidbody>().SetLinearVelocity({0, -5, 0});  // it has damping
  for (float depth : {9e3f, 2e5f}) {  // they have fallen for a minute, or for four
    // No frame runs in this test: the balls are simply put where a long fall would have brought
    // them.
    balls.SetLocalPosition({0, -depth, 0});
    EXPECT_TRUE(surface.BuildNavMesh());
    // The island, the one far below it and the paving. None of them may be lost to the depth that
    // the balls add.
    for (auto place : {Vector3{1, 0, 1}, Vector3{40, -9000, 0}, Vector3{86, 0, 5}}) {
      EXPECT_TRUE(navigation.Sample(place, 0.5f)) << depth << " " << place.x;
    }
  }
}

TEST_F(Navigation, IsAsHighWhateverLiesBelow) {
  // Its top is at 0.3, exactly the step height, so even a small error in the heights would close
  // the way onto it.
  scene.AddNode("kerb").Add<BoxCollider>().SetBox({{3, 0.15f, -3}, {2, 0.15f, 2}});  // as high as people can climb
  auto& stone = scene.AddNode("stone");
  stone.Add<BoxCollider>().SetBox({{}, {0.25f, 0.25f, 0.25f}});
  std::optional<float> height;
  // The lowest point of the build changes with each depth, to 1, 5.3, 7.55, 9.5 and 14.3 m below.
  // Heights that were counted in voxels from there would be rounded differently each time.
  for (float depth : {0.75f, 5.05f, 7.3f, 9.25f, 14.05f}) {
    stone.SetLocalPosition({3, -depth, 3});
    EXPECT_TRUE(surface.BuildNavMesh());
    for (float x : {-1.0f, 1.0f}) {  // in two tiles
      const auto hit = navigation.Sample({x, 0, 1}, 1);
      ASSERT_TRUE(hit);
      // The first hit is compared with itself and sets the height; the later ones have to agree
      // within a millimetre.
      EXPECT_NEAR(hit->position.y, height.value_or(hit->position.y), 0.001f) << depth << " " << x;
      height = hit->position.y;
    }
    EXPECT_EQ(navigation.FindPath({-1, 0, 1}, {3, 0.3f, -3}).status, NavMeshPathStatus::PathComplete) << depth;
  }
}

TEST_F(Navigation, CollectsWhatIsBelowItOrMarked) {
  auto& child = surface.Owner().AddChild("child");
  child.SetLocalPosition({30, 0, 0});
  child.Add<BoxCollider>().SetBox({{0, -0.5f, 0}, {5, 0.5f, 5}});
  // The mark that Objects::Marked looks for. The first island has it and the child of the surface
  // does not, so each of the two is missing in one of the cases.
  scene.Root().Find("island")->Add<NavMeshModifier>();
  const struct {
    NavMeshSurface::Objects objects;
    bool island, child;
  } cases[] = {{NavMeshSurface::Objects::All, true, true},
               {NavMeshSurface::Objects::Children, false, true},
               {NavMeshSurface::Objects::Marked, true, false}};
  for (auto& [objects, island, isChild] : cases) {
    surface.collectObjects = objects;
    EXPECT_TRUE(surface.BuildNavMesh());
    EXPECT_EQ(navigation.Sample({0, 0, 0}, 1).has_value(), island) << int(objects);
    EXPECT_EQ(navigation.Sample({30, 0, 0}, 1).has_value(), isChild) << int(objects);
  }
}

TEST_F(Navigation, FindsWaysOverLinks) {
  auto path = navigation.FindPath({0, 0, 0}, {14, 0, 0});
  // Without a bridge the way leads as near as possible, to the edge of the first island, and says
  // that it is incomplete.
  EXPECT_EQ(path.status, NavMeshPathStatus::PathPartial);
  EXPECT_NEAR(path.corners.back().x, 4.7f, 0.2f);
  auto& bridge = AddBridge();
  path = navigation.FindPath({0, 0, 0}, {14, 0, 0});
  EXPECT_EQ(path.status, NavMeshPathStatus::PathComplete);
  EXPECT_EQ(path.links.size(), 1u);
  EXPECT_NEAR(path.Length(), 14, 0.5f);
  // Now it leads from the start to the end only, so the way back is partial again.
  bridge.bidirectional = false;
  bridge.UpdateLink();
  EXPECT_EQ(navigation.FindPath({14, 0, 0}, {0, 0, 0}).status, NavMeshPathStatus::PathPartial);
  auto& other = AddBridge();
  // The way over the second bridge is 5.7 + 6 + 5.7 = 17.3 m long, so the straight one of 14 m is
  // still preferred.
  other.startPoint.z = other.endPoint.z = 4;
  other.UpdateLink();
  EXPECT_NEAR(navigation.FindPath({0, 0, 0}, {14, 0, 0}).Length(), 14, 0.5f);
  bridge.costModifier = 5;
  // Passes on the new cost. The first bridge has become dearer than the detour, which shows in the
  // length.
  bridge.Refresh();
  EXPECT_GT(navigation.FindPath({0, 0, 0}, {14, 0, 0}).Length(), 15);
  other.Owner().Destroy();
  bridge.Owner().Destroy();
  EXPECT_EQ(navigation.FindPath({0, 0, 0}, {14, 0, 0}).status, NavMeshPathStatus::PathPartial);
  // Nothing to stand on near the start, so there is not even a part of a way.
  EXPECT_EQ(navigation.FindPath({0, 50, 0}, {14, 0, 0}).status, NavMeshPathStatus::PathInvalid);
}

TEST_F(Navigation, AgentsWalkThere) {
  auto& agent = AddAgent({-3, 0.3f, 0});
  EXPECT_TRUE(agent.IsOnNavMesh());
  EXPECT_TRUE(agent.SetDestination({3, 0, 3}));
  // Straight across, the root of 6 x 6 + 3 x 3.
  EXPECT_NEAR(agent.RemainingDistance(), 6.7f, 0.2f);
  frames.Run(60);
  EXPECT_GT(agent.Velocity().x, 2);
  // Where the agent looks: its forward axis has turned towards x.
  EXPECT_GT((agent.Owner().Rotation() * Vector3{0, 0, 1}).x, 0.7f);
  frames.Run(240);
  EXPECT_LT(Length(agent.Owner().Position() - Vector3{3, 0, 3}), 0.3f);
  EXPECT_FALSE(agent.HasPath());
  EXPECT_EQ(agent.Velocity(), Vector3());
  // There is no ground at 50, so the agent is not taken there.
  EXPECT_FALSE(agent.Warp({50, 0, 0}));

  agent.Warp({0, 0, 0});
  agent.stoppingDistance = 2;
  agent.SetDestination({4, 0, 0});
  frames.Run(240);
  // It stops 2 m before its destination at 4.
  EXPECT_NEAR(agent.Owner().Position().x, 2, 0.4f);
  agent.Move({100, 0, 0});
  EXPECT_NEAR(agent.Owner().Position().x, 4.7f, 0.2f) << "the ground ends there";
}

TEST_F(Navigation, AgentsMeet) {
  std::vector<NavMeshAgent*> agents;
  // All four want the same spot, which only one can have. The others have to be content with
  // standing near it and give up their paths.
  for (Vector3 from : {Vector3{3, 0, 0}, {-3, 0, 1}, {0, 0, 3}, {1, 0, -3}}) agents.push_back(&AddAgent(from));
  for (auto* agent : agents) agent->SetDestination({0, 0, 0});
  frames.Run(600);
  for (auto* agent : agents) EXPECT_FALSE(agent->HasPath()) << "it circles around the others";
}

TEST_F(Navigation, AgentsRunPastCorners) {
  auto& low = scene.AddNode("low");
  // Two boxes, both turned by 30 degrees, stand between the start and the destination. An agent
  // that cuts their corners too closely could get stuck there.
  low.SetLocalPosition({1, 0, -1.75f});
  low.SetLocalRotation(Quaternion::Euler({0, 30, 0}));
  low.Add<BoxCollider>().SetBox({{0, 1, 0}, {0.5f, 1, 0.75f}});
  auto& wide = scene.AddNode("wide");
  wide.SetLocalPosition({0.75f, 0, -0.5f});
  wide.SetLocalRotation(Quaternion::Euler({0, 30, 0}));
  wide.Add<BoxCollider>().SetBox({{0, 1, 0}, {1.25f, 1, 0.5f}});
  EXPECT_TRUE(surface.BuildNavMesh());
  auto& agent = AddAgent({0, 0, -2.5f});
  agent.SetDestination({1.5f, 0, 0});
  frames.Run(600);
  EXPECT_LT(Length(agent.Owner().Position() - Vector3{1.5f, 0, 0}), 0.5f);
}

TEST_F(Navigation, AgentsGoWhereTheyAreSteered) {
  auto& wall = scene.AddNode("wall");
  wall.SetLocalRotation(Quaternion::Euler({0, 30, 0}));
  wall.Add<BoxCollider>().SetBox({{0, 1, 0}, {2, 1, 0.25f}});
  EXPECT_TRUE(surface.BuildNavMesh());
  // From the directions of the wall to those of the world. Turning is enough because the wall
  // stands at the origin.
  const auto at = [&](Vector3 place) { return wall.Rotation() * place; };
  auto& agent = AddAgent(at({1.25f, 0, -1}));
  agent.SetDestination(at({0, 0, 2}));
  // The path behind the wall remains but is not followed, so only the velocity set in each frame
  // moves the agent.
  agent.isStopped = true;
  for (int i = 0; i < 120; ++i) {
    agent.SetVelocity(at({0, 0, 3}));
    frames.Run(1);
  }
  // It stays in front of the wall, whose face is at -0.25, by its radius of 0.25. Following the
  // path would have brought it to the other side.
  EXPECT_LT(Length(agent.Owner().Position() - at({1.25f, 0, -0.6f})), 0.5f) << "it went around the wall by itself";
}

TEST_F(Navigation, AgentsStandWhereTheirNodeIs) {
  auto& agent = AddAgent({0, 0, 0});
  // Moved from outside, past the gap. The next way has to begin at the new place, since none leads
  // over from the old one.
  agent.Owner().SetPosition({14, 0, 0});
  agent.SetDestination({16, 0, 0});
  frames.Run(200);
  EXPECT_NEAR(agent.Owner().Position().x, 16, 0.3f);

  // Other ground has other polygons, of the same numbers.
  auto& neighbour = AddAgent({3, 0, 3});
  for (float x : {-30.0f, -60.0f, 40.0f}) {
    AddIsland({x, 0, 0});
    EXPECT_TRUE(surface.BuildNavMesh());
    for (auto* one : {&agent, &neighbour}) {
      const auto before = one->Owner().Position();
      // A step of 1 cm right after each build. An agent that took its old polygon for a new one of
      // the same number would jump to somewhere else.
      one->Move({0.01f, 0, 0});
      EXPECT_LT(Length(one->Owner().Position() - before), 0.1f) << x;
    }
  }
  surface.RemoveData();
  // Gives the agent frames in which to notice that its ground is gone, and below that it is back.
  frames.Run(2);
  EXPECT_FALSE(agent.IsOnNavMesh());
  surface.AddData();
  frames.Run(2);
  EXPECT_TRUE(agent.SetDestination({12, 0, 0}));
  agent.SetVelocity({0, 0, 60});
  frames.Run(1);
  // A frame is a sixtieth of a second, so 60 m/s make 1 m. The set velocity counts although a
  // destination has just been given.
  EXPECT_NEAR(agent.Owner().Position().z, 1, 0.1f);
}

TEST_F(Navigation, AgentsCrossLinks) {
  auto& bridge = AddBridge();
  auto& agent = AddAgent({0, 0, 0});
  ASSERT_TRUE(agent.SetDestination({14, 0, 0}));
  frames.Run(600);
  EXPECT_NEAR(agent.Owner().Position().x, 14, 0.3f);
  agent.autoTraverseOffMeshLink = false;  // somebody else jumps
  agent.SetDestination({0, 0, 0});
  frames.Run(600);
  // On the way back it waits at the bridge until CompleteOffMeshLink says that the crossing is
  // over. Until then the bridge is occupied.
  ASSERT_TRUE(agent.IsOnOffMeshLink());
  EXPECT_TRUE(bridge.IsOccupied());
  // Walked in reverse, the link leads to its start point.
  EXPECT_NEAR(agent.CurrentOffMeshLink()->to.x, 4, 0.2f);
  agent.CompleteOffMeshLink();
  EXPECT_FALSE(bridge.IsOccupied());
  frames.Run(600);
  EXPECT_NEAR(agent.Owner().Position().x, 0, 0.3f);
}

TEST_F(Navigation, ObstaclesCutHoles) {
  auto& node = scene.AddNode("wall");
  node.SetLocalPosition({0, 0.5f, 0});
  auto& wall = node.Add<NavMeshObstacle>();
  // Closes the island from -4 to 4. At each end 4.75 - 4 = 0.75 m of ground remain, less the
  // radius of 0.25, just enough to get round.
  wall.size = {1, 1, 8};
  wall.carving = true;
  auto& agent = AddAgent({-3, 0, 0});
  agent.SetDestination({3, 0, 0});
  // The hole is not cut yet, so the path still goes straight through, 6 m.
  EXPECT_NEAR(agent.RemainingDistance(), 6, 0.1f);
  frames.Run(2);
  // The path that the agent already has is replaced once the hole is there.
  EXPECT_GT(agent.RemainingDistance(), 8);  // round it
  frames.Run(400);
  EXPECT_NEAR(agent.Owner().Position().x, 3, 0.3f);
  node.Destroy();
  // The ground is whole again at once, without a frame or a build.
  EXPECT_FALSE(navigation.Trace({-3, 0, 0}, {3, 0, 0}).hit);
}

}  // namespace Vaziza::Engine
