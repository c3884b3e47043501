/*
 * Drops, pushes and queries colliders in a real PhysicsWorld and checks where they end up. The
 * fixture holds a frame loop, a scene on that loop and a reference to the scene's world. Tests add
 * nodes, let time go by with Pass, then read positions, velocities, query results or the letters a
 * Listener has gathered. A changed collider may need a Pass before queries see the change.
 * Expected numbers come from simple mechanics, with tolerances for steps of 0.02 seconds.
 */
#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

// Gathers touches as letters, with the phase as index into "bce", so the letters depend on the
// order of the enum's values. A test can hook into onTouched, which runs after the letter is
// noted.
struct Listener final : Component {
  Listener() { HearTouches(); }
  std::string news;
  std::function<void(const Touch&)> onTouched;
  void OnTouched(const Touch& touch) override {
    const char letter = "bce"[int(touch.phase)];
    // A repeated phase is written once, so a long rest still reads "bc" and tests needn't know how
    // many steps it took.
    if (news.empty() || news.back() != letter) news += letter;
    if (onTouched) onTouched(touch);
  }
};

class Physics : public testing::Test {
 protected:
  template <class C = BoxCollider>
  C& Add(Vector3 place, std::string name = "thing") {
    auto& node = scene.AddNode(std::move(name));
    node.SetLocalPosition(place);
    return node.Add<C>();
  }
  BoxCollider& AddFloor() {
    auto& floor = Add({0, -0.5f, 0}, "floor");
    // The second vector holds half extents: centred at y -0.5 and reaching 0.5 up, the floor has
    // its top at y 0, from which the resting heights in the tests are counted.
    floor.SetBox({{}, {20, 0.5f, 20}});
    return floor;
  }
  Rigidbody& AddBall(Vector3 place) { return Add<SphereCollider>(place, "ball").Owner().Add<Rigidbody>(); }
  // Runs whole frames, rounded down: 0.5 seconds are 25 frames, 0.04 are 2, and less than 0.02
  // would be none.
  void Pass(double seconds) { frames.Run(int(seconds * 50), 0.02); }

  // These are built from top to bottom and destroyed in reverse: the scene needs the loop of
  // frames, and world refers into the scene, so their order must stay.
  Frames frames;
  Scene scene{"Physics", frames.loop, std::make_unique<PhysicsWorld>()};
  PhysicsWorld& world = *scene.Physics();
};

// A pyramid of two triangles' sides, open below.
Ref<const Mesh> Tent() {
  // The ridge runs along z at x 0 and y 1, and both sides slope down to y 0 at x -1 and 1. At x
  // 0.5 the roof is therefore 0.5 high, which the queries below rely on.
  const MeshVertex corners[] = {{{-1, 0, -1}, {0, 0}}, {{-1, 0, 1}, {0, 1}}, {{0, 1, -1}, {1, 0}},
                                {{0, 1, 1}, {1, 1}},   {{1, 0, -1}, {0, 0}}, {{1, 0, 1}, {0, 1}}};
  return Mesh::Create(corners, {{0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5}}, CpuCopy::Keep);
}

}  // namespace

TEST_F(Physics, ThingsFallAndComeToRest) {
  AddFloor();
  auto& ball = AddBall({0, 3, 0});
  auto& floating = AddBall({5, 3, 0});
  floating.useGravity = false;
  auto& listener = ball.Owner().Add<Listener>();
  float hardest = 0, fastest = 0;
  listener.onTouched = [&](const Touch& touch) {
    EXPECT_EQ(&touch.own->Owner(), &ball.Owner());
    // The last touch is only noted as a letter; points and speeds are checked while the two still
    // meet.
    if (touch.phase == Touch::Phase::End) return;
    ASSERT_FALSE(touch.points.empty());
    EXPECT_GT(touch.points.front().normal.y, 0.99f);
    hardest = std::max(hardest, touch.impulse.y);
    fastest = std::max(fastest, touch.relativeVelocity.y);
  };
  Pass(0.5);
  // Half a second of free fall is 9.81 * 0.5 * 0.5 / 2, or about 1.23. The tolerance leaves room
  // for the error of adding up single steps.
  EXPECT_NEAR(ball.Owner().Position().y, 3 - 9.81f * 0.125f, 0.15f);
  EXPECT_NEAR(ball.LinearVelocity().y, -4.9f, 0.2f);
  Pass(5);
  EXPECT_NEAR(ball.Owner().Position().y, 0.5f, 0.02f);
  EXPECT_TRUE(ball.IsSleeping());
  EXPECT_NEAR(floating.Owner().Position().y, 3, 1e-4f);
  EXPECT_GT(hardest, 5);
  // From y 3 to 0.5 the ball falls 2.5, which gives the square root of 2 * 9.81 * 2.5, about 7.
  // The speed after the impact would be near 0.
  EXPECT_NEAR(fastest, 7, 0.3f) << "as it came, not as it went on";
  // Falling asleep on the floor must not end the touch, so there is no "e" yet.
  EXPECT_EQ(listener.news, "bc");
  // The push has to wake the sleeping ball. After 0.1 seconds it has risen by about 0.45, to some
  // 0.95.
  ball.AddForce({0, 5, 0}, ForceMode::VelocityChange);
  Pass(0.1);
  EXPECT_EQ(listener.news, "bce");
  EXPECT_GT(ball.Owner().Position().y, 0.8f);
}

TEST_F(Physics, ForcesWorkByTheirMode) {
  const struct {
    ForceMode mode;
    float speed;
  } cases[] = {{ForceMode::Force, 0.02f / 4}, {ForceMode::Impulse, 0.25f}, {ForceMode::VelocityChange, 1},
               {ForceMode::Acceleration, 0.02f}};
  world.settings.Gravity = {};
  for (auto& [mode, speed] : cases) {
    // Each mode gets its own height, 100 apart, so the balls don't meet.
    auto& ball = AddBall({0, 100 * float(mode), 0});
    ball.mass = 4;
    ball.AddForce({1, 0, 0}, mode);
    // Two frames pass, but the push may count for one step only; if it stayed on, Force and
    // Acceleration would give twice the speed.
    Pass(0.04);
    EXPECT_NEAR(ball.LinearVelocity().x, speed, speed * 0.01f) << int(mode);
  }
  auto& turned = AddBall({50, 0, 0});
  turned.AddForceAtPosition({0, 0, 1}, turned.Owner().Position() + Vector3{1, 0, 0}, ForceMode::Impulse);
  Pass(0.04);
  EXPECT_LT(turned.AngularVelocity().y, -1);  // z goes away, x turns to it
  // Neither a force, a velocity nor a mass that isn't finite may find its way into the pose.
  turned.AddForce({std::nanf(""), 0, 0});
  turned.SetLinearVelocity({std::numeric_limits<float>::infinity(), 0, 0});
  turned.mass = std::nanf("");
  Pass(0.04);
  EXPECT_TRUE(turned.GetPose().IsFinite());
}

TEST_F(Physics, TriggersTellAndDontPush) {
  AddFloor();
  auto& ring = Add({0, 1, 0}, "ring");
  ring.isTrigger = true;
  auto& listener = ring.Owner().Add<Listener>();
  auto& ball = AddBall({0, 4, 0});
  Pass(0.2);
  // The ring reaches up to y 1.5 and the ball's lower end starts at 3.5. In 0.2 seconds it falls
  // only about 0.2, so they can't have met.
  EXPECT_EQ(listener.news, "");
  Pass(3);
  EXPECT_EQ(listener.news, "bc");  // it lies in there, asleep
  EXPECT_NEAR(ball.Owner().Position().y, 0.5f, 0.02f);
  ball.Owner().SetPosition({10, 1, 0});
  Pass(0.1);
  EXPECT_EQ(listener.news, "bce");

  // Whoever comes in may take all of it away.
  listener.onTouched = [&](const Touch& touch) {
    // Both sides of the touch are destroyed while it is still being told, so the world must not
    // rely on either of them after the call.
    touch.other->Owner().Destroy();
    ring.Owner().Destroy();
  };
  ball.Owner().SetPosition({0, 1, 0});
  Pass(0.1);
  EXPECT_EQ(scene.Root().Find("ball"), nullptr);
  EXPECT_EQ(scene.Root().Find("ring"), nullptr);
}

TEST_F(Physics, MeetsByLayersAndRules) {
  auto& floor = AddFloor();
  floor.Owner().SetLayer(9);
  // Drops a new ball from y 1 and tells whether it got past the floor. The ball is changed before
  // the first step and destroyed at once afterwards, so that the cases don't disturb each other.
  auto falls = [&](auto prepare) {
    auto& ball = AddBall({0, 1, 0});
    ball.Owner().SetLayer(10);
    prepare(ball);
    Pass(2);
    const bool hasFallen = ball.Owner().Position().y < -1;
    ball.Owner().DestroyNow();
    return hasFallen;
  };
  EXPECT_FALSE(falls([](auto&) {}));
  EXPECT_TRUE(falls([](auto& ball) { ball.excludeLayers = 1 << 9; }));
  EXPECT_TRUE(falls([](auto& ball) { ball.detectCollisions = false; }));
  // This ignores one pair of colliders, not their layers, so the balls of later cases are not
  // affected.
  EXPECT_TRUE(falls([&](auto& ball) { world.IgnoreColliders(*ball.Owner().template Get<Collider>(), floor); }));
  world.IgnoreLayers(10, 9);
  EXPECT_TRUE(world.AreLayersIgnored(9, 10));
  EXPECT_TRUE(falls([](auto&) {}));
  // The layers are still ignored by the world here; what a collider includes itself goes before
  // that.
  EXPECT_FALSE(falls([](auto& ball) { ball.includeLayers = 1 << 9; }));
  world.IgnoreLayers(9, 10, false);
  EXPECT_FALSE(falls([](auto&) {}));
  // Layers count from 0 to 31, one for each bit of a mask.
  EXPECT_THROW(world.IgnoreLayers(32, 0), Error);
}

TEST_F(Physics, SleepersFallOnceNothingHoldsThem) {
  const std::pair<const char*, std::function<void(BoxCollider&, Rigidbody&)>> cases[] = {
      {"gone", [](auto& floor, auto&) { floor.Owner().DestroyNow(); }},
      {"open", [](auto& floor, auto&) { floor.isTrigger = true; }},
      {"open to its layer", [](auto& floor, auto&) { floor.excludeLayers = 1; }},
      {"on another layer", [](auto& floor, auto&) { floor.Owner().SetLayer(1); }},
      {"ignored", [&](auto& floor, auto& ball) { world.IgnoreColliders(floor, *ball.Owner().template Get<Collider>()); }},
  };
  for (auto& [how, change] : cases) {
    auto& floor = AddFloor();
    auto& ball = AddBall({0, 0.5f, 0});
    // This has no effect while the floor is on layer 0. It matters only in the case that moves the
    // floor to layer 1.
    ball.excludeLayers = 1 << 1;
    Pass(3);
    EXPECT_TRUE(ball.IsSleeping()) << how;
    // A sleeping body isn't simulated, so each of these changes has to wake the ball, or it would
    // go on hanging in the air.
    change(floor, ball);
    Pass(1);
    EXPECT_LT(ball.Owner().Position().y, -1) << how;
    // The first case has already destroyed its floor, hence the search by name. What is left must
    // go before the next case builds its own.
    for (auto* name : {"ball", "floor"}) {
      if (auto* node = scene.Root().Find(name)) node->DestroyNow();
    }
  }
}

TEST_F(Physics, CollidersOfABodyMayDiffer) {
  for (int pieces : {1, 6}) {  // the library has another way for bodies of many
    auto &floor = scene.AddNode("floor"), &table = scene.AddNode("table");
    table.SetLocalPosition({0, 1.5f, 0});
    auto& leg = table.Add<BoxCollider>();
    leg.SetBox({{0, -0.5f, 0}, {0.1f, 0.5f, 0.1f}});
    for (int i = 0; i < pieces; ++i) {
      auto& slab = floor.Add<BoxCollider>();
      slab.SetBox({{float(i), -0.5f, 0}, {1, 0.5f, 1}});
      table.Add<BoxCollider>().SetBox({{float(i), 0, 0}, {0.5f, 0.1f, 0.5f}});
      // Pairs are ignored here before either node has a body, and must still be ignored once the
      // bodies take over the colliders.
      world.IgnoreColliders(leg, slab);
    }
    floor.Add<Rigidbody>().isKinematic = true;
    table.Add<Rigidbody>();
    Pass(3);
    // The plate is 0.1 thick to either side, so it lies at 0.1. If the leg, which reaches down to
    // -1, met any slab, the table would stand at 1 instead.
    EXPECT_NEAR(table.Position().y, 0.1f, 0.03f) << pieces;

    // The leg changes its kind while its pairs are ignored, and is then destroyed with the table;
    // no collider of it may stay behind in the world.
    leg.isTrigger = true;
    Pass(0.1);
    table.DestroyNow();
    Pass(0.1);
    EXPECT_EQ(world.Overlap(SphereShape{.radius = 50}, {}).size(), size_t(pieces)) << "only the floor is left";
    floor.DestroyNow();
  }
}

TEST_F(Physics, MeshesOfBodiesAreHullsOnceTheyFall) {
  AddFloor();
  auto& tent = Add<MeshCollider>({0, 0, 0}, "tent");
  tent.SetMesh(Tent());
  auto& body = tent.Owner().Add<Rigidbody>();
  body.isKinematic = true;
  auto& ball = AddBall({0.5f, 2, 0});
  Pass(1);
  EXPECT_GT(ball.Owner().Position().x, 0.6f) << "it rolls off the roof";
  // From here on the body moves by itself, and the tent has to land on its lower edges at local y
  // 0 although the mesh has no underside.
  body.isKinematic = false;
  tent.Owner().SetPosition({0, 3, 0});
  Pass(3);
  EXPECT_NEAR(tent.Owner().Position().y, 0, 0.1f);
}

TEST_F(Physics, FindsShapesOfAnyKind) {
  Add({0, 0, 0}, "box");
  Add<SphereCollider>({3, 0, 0}, "sphere");
  Add<CapsuleCollider>({6, 0, 0}, "capsule");
  Add<MeshCollider>({9, 0, 0}, "mesh").SetMesh(Tent());
  auto& convex = Add<MeshCollider>({12, 0, 0}, "hull");
  convex.SetMesh(Tent());
  convex.SetConvex(true);
  const struct {
    float x, top;
    // The tents are hit 0.5 beside their ridge, where the slope is 0.5 high.
    const char* name;
  } cases[] = {{0, 0.5f, "box"}, {3, 0.5f, "sphere"}, {6, 1, "capsule"}, {9.5f, 0.5f, "mesh"}, {12.5f, 0.5f, "hull"}};
  for (auto& [x, top, name] : cases) {
    auto expectHit = [&](const std::optional<RayHit>& hit, float distance, std::string_view how) {
      ASSERT_TRUE(hit) << name << " " << how;
      EXPECT_EQ(hit->collider->Owner().Name(), name) << how;
      EXPECT_NEAR(hit->distance, distance, 0.03f) << name << " " << how;
      EXPECT_GT(hit->normal.y, 0.5f) << name << " " << how;
    };
    expectHit(world.RaycastFirst({{x, 5, 0}, {0, -1, 0}}), 5 - top, "by a ray");
    // The ray ends 0.1 above the surface.
    EXPECT_FALSE(world.RaycastFirst({{x, 5, 0}, {0, -1, 0}}, 5 - top - 0.1f)) << name;
    EXPECT_FALSE(world.RaycastFirst({{x, 5, 0}, {0, 1, 0}})) << name;
    auto first = [](const std::vector<RayHit>& hits) { return hits.empty() ? std::nullopt : std::optional(hits[0]); };
    // The direction has a length of 2, yet the distance is in units of the world. On flat ground
    // the ball stops 0.05 early, on the tent's slope 0.05 * 1.41 = 0.07; 4.93 fits both within the
    // tolerance.
    expectHit(first(world.Cast(SphereShape{.radius = 0.05f}, {{x, 5, 0}}, {0, -2, 0})), 4.93f - top, "by a ball");
    expectHit(first(world.Cast(BoxShape{{{}, {0.02f, 0.05f, 0.02f}}}, {{x, 5, 0}}, {0, -1, 0})), 4.94f - top,
              "by a box");
    expectHit(first(world.Cast(CapsuleShape{.radius = 0.05f, .height = 0.2f}, {{x, 5, 0}}, {0, -1, 0})), 4.88f - top,
              "by a capsule");
    const auto found = world.Overlap(SphereShape{.radius = 0.2f}, {{x, top, 0}});
    ASSERT_EQ(found.size(), 1u) << name;
    EXPECT_EQ(found[0]->Owner().Name(), name);
    EXPECT_TRUE(world.Check(BoxShape{}, {{x, top, 0}})) << name;
    EXPECT_FALSE(world.Check(SphereShape{.radius = 0.2f}, {{x, top + 1, 0}})) << name;
    const auto& node = found[0]->Owner();
    const auto closest = world.ClosestPoint(*found[0], {node.Position()}, {x, 5, 0});
    // The bounds are wide because above a tent the nearest point is the ridge at y 1, not the
    // slope straight below at 0.5.
    EXPECT_GT(closest.y, top - 0.3f) << name;
    EXPECT_LT(closest.y, 1.1f) << name;
  }
  const auto hit = world.RaycastFirst({{9.5f, 5, 0.5f}, {0, -1, 0}});
  ASSERT_TRUE(hit);
  EXPECT_LT(hit->triangle, 4u);
  // At 0.5 beside the ridge, u is halfway between 1 at the ridge and 0 at the edge. With z running
  // from -1 to 1, z 0.5 gives v = 1.5 / 2 = 0.75.
  EXPECT_NEAR(hit->uv.x, 0.5f, 0.01f);
  EXPECT_NEAR(hit->uv.y, 0.75f, 0.01f);
  EXPECT_FALSE(world.RaycastFirst({{9.5f, -5, 0}, {0, 1, 0}}));  // from behind
  world.settings.QueriesHitBackfaces = true;
  EXPECT_TRUE(world.RaycastFirst({{9.5f, -5, 0}, {0, 1, 0}}));
  // Each collider counts once, even though the ray goes through both sides of the tents.
  EXPECT_EQ(world.RaycastAll({{-5, 0.2f, 0}, {1, 0, 0}}).size(), 5u);
  EXPECT_TRUE(world.Cast(SphereShape{}, {{std::nanf(""), 0, 0}}, {0, -1, 0}).empty());

  auto& box = *scene.Root().Find("box")->Get<Collider>();
  auto& sphere = *scene.Root().Find("sphere")->Get<Collider>();
  // The poses given here count, not those of the nodes. Half a box and a radius make 1, so at 0.8
  // they overlap by 0.2, and the direction is the way out for the first collider.
  const auto apart = world.FindPenetration(box, {}, sphere, {{0.8f, 0, 0}});
  ASSERT_TRUE(apart);
  EXPECT_NEAR(apart->distance, 0.2f, 0.01f);
  EXPECT_NEAR(apart->direction.x, -1, 0.01f);
  EXPECT_FALSE(world.FindPenetration(box, {}, sphere, {{1.2f, 0, 0}}));
}

TEST_F(Physics, QueriesHeedMasksAndTriggers) {
  auto& hidden = Add({0, 0, 0}, "hidden");
  hidden.Owner().SetLayer(2);
  auto& trigger = Add({0, 3, 0}, "trigger");
  trigger.isTrigger = true;
  const Ray down{{0, 5, 0}, {0, -1, 0}};
  // Without a mask the hidden box on layer 2 is left out and the trigger is found.
  EXPECT_EQ(world.RaycastAll(down).size(), 1u);
  EXPECT_EQ(world.RaycastAll(down, 100, {~0u}).size(), 2u);
  EXPECT_EQ(world.RaycastAll(down, 100, {~0u, false}).size(), 1u);
  world.settings.QueriesHitTriggers = false;
  // Now the layer hides one and the setting the other.
  EXPECT_TRUE(world.RaycastAll(down).empty());
  trigger.isTrigger = false;  // seen from the next step on
  Pass(0.04);
  EXPECT_EQ(world.RaycastAll(down).size(), 1u);
}

TEST_F(Physics, ThingsMayBeFlatOrNothingAtAll) {
  AddFloor();
  auto& empty = scene.AddNode("empty").Add<Rigidbody>();  // falls through everything
  const MeshVertex corners[] = {{{-1, 0, -1}, {}}, {{-1, 0, 1}, {}}, {{1, 0, 1}, {}}, {{1, 0, -1}, {}}};
  auto& sheet = Add<MeshCollider>({0, 2, 0}, "sheet");
  sheet.SetMesh(Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}, CpuCopy::Keep));
  sheet.Owner().Add<Rigidbody>();
  auto& point = AddBall({5, 2, 0});
  // A scale of zero leaves the sphere no size at all, and its pose must stay finite all the same.
  point.Owner().SetLocalScale({});
  auto& none = Add<MeshCollider>({0, 1, 0}, "none");
  none.Owner().Add<Rigidbody>();
  none.SetMesh(Mesh::Create(corners, {{0, 1, 4'000}}, CpuCopy::Keep));  // a corner that isn't there
  Pass(2);
  EXPECT_LT(empty.Owner().Position().y, -5);
  EXPECT_NEAR(sheet.Owner().Position().y, 0, 0.1f);
  EXPECT_TRUE(point.GetPose().IsFinite());
}

TEST_F(Physics, BodiesFollowTheirNodesAndColliders) {
  AddFloor();
  auto& table = scene.AddNode("table");
  table.SetLocalPosition({0, 2, 0});
  auto& body = table.Add<Rigidbody>();
  for (float x : {-1.0f, 1.0f}) {  // a plate on two legs
    auto& leg = table.AddChild("leg");
    leg.SetLocalPosition({x, -0.5f, 0});
    leg.Add<BoxCollider>().SetBox({{}, {0.1f, 0.5f, 0.5f}});
  }
  table.Add<BoxCollider>().SetBox({{0, 0.05f, 0}, {1.2f, 0.05f, 0.6f}});
  Pass(3);
  // The legs reach from the table's origin down to -1, so it stands at 1. The colliders of child
  // nodes have to belong to the body above them.
  EXPECT_NEAR(table.Position().y, 1, 0.03f);
  // The centre is relative to the body and must lie between those of the legs and of the plate; by
  // volume it would be about -0.27.
  EXPECT_GT(body.CenterOfMass().y, -0.5f);
  EXPECT_LT(body.CenterOfMass().y, 0.05f);
  EXPECT_EQ(world.Sweep(body, {0, -1, 0}, 0.5f).size(), 0u) << "it stands on the floor";
  table.SetLocalScale({2, 2, 2});
  // At twice the size the legs reach 2 down, so the table is lifted first, or they would start
  // inside the floor.
  table.SetPosition({0, 3, 0});
  Pass(3);
  EXPECT_NEAR(table.Position().y, 2, 0.06f);

  auto& ram = Add({-6, 1, 0}, "ram").Owner().Add<Rigidbody>();
  ram.isKinematic = true;
  const float before = table.Position().x;
  for (int i = 0; i < 100; ++i) {
    // The ram goes 0.05 a frame up to x -1.05. Its front then is at -0.55, well past the leg's
    // outer side at -2.2, so the table must have been pushed along.
    ram.MovePosition({-6 + 0.05f * float(i), 1, 0});
    Pass(0.02);
  }
  EXPECT_NEAR(ram.Owner().Position().x, -1.05f, 0.1f);
  EXPECT_GT(table.Position().x, before + 0.5f);
}

TEST_F(Physics, CollidersGoFromBodyToBody) {
  AddFloor();
  auto& first = scene.AddNode("first");
  first.SetLocalPosition({0, 5, 0});
  first.Add<Rigidbody>().useGravity = false;
  auto& second = scene.AddNode("second");
  second.SetLocalPosition({0, 5, 0});
  auto& collider = Add({0, 5, 0});
  collider.Owner().SetParent(first);
  Pass(0.1);
  collider.Owner().SetParent(second);
  auto& body = second.Add<Rigidbody>();  // and what stood still goes with a new one
  Pass(0.1);
  // The collider has left this node, so it must not go with it or its body.
  first.Destroy();
  Pass(3);
  EXPECT_NEAR(collider.Owner().Position().y, 0.5f, 0.03f);

  body.Destroy();
  auto& ball = AddBall({0, 4, 0});
  Pass(3);
  // The box without a body keeps its top at y 1, and the ball's radius adds 0.5.
  EXPECT_NEAR(ball.Owner().Position().y, 1.5f, 0.03f) << "it stands there without a body, too";
}

}  // namespace Vaziza::Engine
