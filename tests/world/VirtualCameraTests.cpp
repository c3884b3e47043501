/*
 * Checks virtual cameras on two levels: how a manager mixes several of them into one pose, and how
 * a single one moves, zooms, pans and glides. The Blending tests feed the manager cameras with
 * fixed states, so the expected mixture follows from priorities and weights alone. The Poses tests
 * use the real VirtualCamera and advance time by hand through Frames. A duration of 0 takes effect
 * without a frame, while timed changes need frames to run before UpdateState shows them.
 */
#include "world/VirtualCamera.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza {

namespace {

using State = VirtualCamera::State;

struct FixedCamera final : VirtualCamera {
  FixedCamera(int priority, State state) : priority(priority), state(state) {}
  int priority;
  State state;
  // Counts calls of UpdateState, to show that a camera without influence isn't even evaluated.
  int asked = 0;

  int Priority() const override { return priority; }
  float BlendTime() const override { return 0.5f; }
  State UpdateState() override {
    ++asked;
    return state;
  }
};

class Blending : public testing::Test {
 protected:
  Blending() { frames.Run(); }
  FixedCamera& Add(int priority, float zoom, float weight) {
    auto& camera = scene.AddNode("virtual").Add<FixedCamera>(priority, State{.Zoom = zoom, .Fov = 60});
    manager.AddCamera(camera, 0);
    // Set after AddCamera, so that the weight chosen by the test is the last one written.
    camera.Weight = weight;
    return camera;
  }

  Frames frames;
  Engine::Scene scene{"Scene"};
  VirtualCamera::Manager manager;
};

}  // namespace

TEST(VirtualCameraState, TurnsTheShorterWay) {
  // Yaw goes 20 degrees across the zero mark and isn't wrapped, so halfway from 350 is 360, and
  // from 10 it is 0. Rotate is mixed number by number instead: halfway between 350 and 10 is 180.
  EXPECT_FLOAT_EQ(State::Lerp({.Yaw = 350}, {.Yaw = 10}, 0.5f).Yaw, 360);
  EXPECT_FLOAT_EQ(State::Lerp({.Yaw = 10}, {.Yaw = 350}, 0.5f).Yaw, 0);
  EXPECT_FLOAT_EQ(State::Lerp({.Rotate = {0, 350, 0}}, {.Rotate = {0, 10, 0}}, 0.5f).Rotate.y, 180);
  // The amount is clamped to 1, so 7 ends at the target and doesn't overshoot.
  EXPECT_FLOAT_EQ(State::Lerp({.Zoom = 1}, {.Zoom = 2}, 7).Zoom, 2);
}

TEST_F(Blending, MixesByPriorityAndWeight) {
  auto& low = Add(0, 20, 1);
  auto& high = Add(1, 10, 0.6f);
  auto& hidden = Add(-1, 99, 1);
  // The higher priority takes its 0.6 first and the lower one gets the 0.4 left: 10 * 0.6 + 20 *
  // 0.4 = 14. Nothing remains for the third camera, so it isn't asked.
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 14);
  EXPECT_EQ(hidden.asked, 0);
  EXPECT_EQ(manager.PriorityCamera(), &high);
  low.Weight = hidden.Weight = 0;
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 6);  // the rest is zeros
  manager.SetBlendWithZeroState(false);
  // Without the zero state the weights are scaled to fill the whole, so 0.6 alone counts as 1.
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 10);
  EXPECT_EQ(manager.PriorityCamera(), &high);
  EXPECT_EQ(&Add(1, 5, 1), manager.PriorityCamera());  // the latest of equals
}

TEST_F(Blending, MovesWeightsInTime) {
  auto &first = Add(0, 1, 1), &second = Add(0, 1, 0.2f);
  // The duration is for a full way from 0 to 1, so the weight changes by 2 a second. From 0.2 it
  // is at 0.8 after 0.3 seconds and full after 0.4, while the first camera needs the whole 0.5 to
  // reach 0.
  manager.UseCamera(second, 0.5f);
  frames.Run(3, 0.1);
  EXPECT_LT(second.Weight, 1);
  frames.Run(1, 0.11);
  EXPECT_EQ(second.Weight, 1);
  frames.Run(1, 0.1);
  EXPECT_EQ(first.Weight, 0);

  // Gone and back again before it was away: it stays.
  second.SetEnabled(false);
  manager.RemoveCamera(second, 1);
  frames.Run(1, 0.3);
  second.SetEnabled(true);
  // Adding it again must cancel the running removal, which would otherwise have brought the weight
  // to 0 within the two seconds that follow.
  manager.AddCamera(second, 0.1f);
  frames.Run(10, 0.2);
  EXPECT_EQ(second.Weight, 1);

  second.SetEnabled(false);
  manager.RemoveCamera(second, 0);
  manager.UpdateState();
  EXPECT_EQ(manager.PriorityCamera(), &first);
}

TEST_F(Blending, PlacesTheCamera) {
  auto& camera = scene.AddNode("camera").Add<Engine::SceneCamera>();
  auto& pose = Add(0, 10, 1);
  pose.state.Target = {1, 0, 0};
  pose.state.Yaw = 90;
  manager.UpdateCamera(camera);
  auto place = camera.Owner().Position();
  // Yaw 90 makes the camera look along +x, so it stands on the -x side of the target. The distance
  // equals 5 / tan 30°, from half the zoom and half the field of view.
  EXPECT_NEAR(place.x, 1 - 8.660254f, 1e-4f);
  EXPECT_NEAR(place.z, 0, 1e-4f);
  EXPECT_NEAR((camera.Owner().Rotation() * Vector3{0, 0, 1}).x, 1, 1e-5f);

  pose.state.Rotate.z = 30;
  pose.state.Offset = {0, 0, 2};
  manager.UpdateCamera(camera);
  EXPECT_NEAR(camera.Owner().Rotation().EulerAngles().z, 30, 1e-3f);
  // The offset is in the camera's own axes: 2 forward is 2 along x here, and a roll about the line
  // of sight doesn't alter that.
  EXPECT_NEAR(camera.Owner().Position().x, place.x + 2, 1e-4f);

  camera.settings.orthographic = true;
  pose.state.Offset = {};
  manager.UpdateCamera(camera);
  EXPECT_FLOAT_EQ(camera.settings.orthographicSize, 5);
  // An orthographic picture doesn't depend on distance, so the camera stands just 1 behind the
  // target at x 1, and half the zoom goes into the size.
  EXPECT_NEAR(camera.Owner().Position().x, 0, 1e-5f);

  // Without any weight there is no pose: the camera stays where it is.
  pose.Weight = 0;
  manager.UpdateCamera(camera);
  EXPECT_FLOAT_EQ(camera.settings.orthographicSize, 5);
  EXPECT_FLOAT_EQ(manager.Zoom(), 10);
}

namespace {

class Poses : public testing::Test {
 protected:
  VirtualCamera& Add(VirtualCameraSettings settings) {
    auto& camera = scene.AddNode("virtual").Add<VirtualCamera>(std::move(settings));
    // Pan limits are measured from this node, so moving the floor moves them.
    camera.ClampTargetTransform = &floor;
    return camera;
  }
  void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT(Length(a - b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

  Frames frames;
  Engine::ManualWindow window{{100, 100}};
  Engine::GraphicsDevice device{window};
  Engine::Scene scene{"Scene"};
  Engine::Node& floor = scene.AddNode("floor");
};

}  // namespace

TEST_F(Poses, AreReachedInTheirTime) {
  auto& camera = Add({.zoom = 2});
  auto there = camera.SaveState();
  there.Zoom = 4;
  camera.BlendTo(there, 0);
  EXPECT_FLOAT_EQ(camera.UpdateState().Zoom, 4);
  there.Zoom = 8;
  camera.BlendTo(there, 1);
  EXPECT_FLOAT_EQ(camera.UpdateState().Zoom, 4);
  frames.Run(1, 0);  // it begins with the next frame
  frames.Run(1, 0.25);
  // After a quarter of the time the eased progress is 0.0625 rather than 0.25, which gives 4.25.
  EXPECT_NEAR(camera.UpdateState().Zoom, 4 + 4 * 0.0625f, 1e-3);  // slowly at first
  there.Zoom = 16;
  camera.BlendTo(there, 1);
  EXPECT_FLOAT_EQ(camera.UpdateState().Zoom, 8);  // from where the last one would have ended
  frames.Run(5, 0.26);
  EXPECT_FLOAT_EQ(camera.UpdateState().Zoom, 16);
  // A pose with a NaN must not reach the camera, because each later blend would start from it.
  there.Target.x = std::numeric_limits<float>::quiet_NaN();
  camera.BlendTo(there, 0);
  EXPECT_EQ(camera.Target().x, 0);
}

TEST_F(Poses, StayInTheirLimits) {
  auto& camera = Add({.zoom = 0.6f, .zoomMin = 0.5f, .zoomMax = 10, .zoomRate = 2, .zoomScaledRate = 0.5f});
  camera.ZoomIn(0);
  EXPECT_FLOAT_EQ(camera.Zoom(), 0.5f);
  camera.ZoomScaled(2, 2, 0);
  EXPECT_FLOAT_EQ(camera.Zoom(), 1.5f);
  camera.ZoomScaled(2, 0, 0);
  EXPECT_FLOAT_EQ(camera.Zoom(), 1.5f);

  auto pose = camera.SaveState();
  pose.Rotate = {0, 355, 0};
  camera.BlendTo(pose, 0);
  // The first number turns about y: 355 + 10 = 365, which comes back as 5. The second turns about
  // x, where 20 is held at 15.
  camera.Rotate({10, 20}, 0);
  ExpectNear(camera.SaveState().Rotate, {15, 5, 0});

  // The zoom becomes 2, the larger of the first two sizes. The depth of 5 doesn't count.
  camera.Frame({{1, 2, 3}, {2, 1, 5}}, 0, 1);
  EXPECT_FLOAT_EQ(camera.Zoom(), 2);
  ExpectNear(camera.Target(), {1, 2, 3});
}

TEST_F(Poses, PanWithinTheirBox) {
  floor.SetLocalPosition({10, 0, 0});
  auto& camera = Add({.clampTargetSize = {4, 4, 4}});
  // The box of 4 around the floor at x 10 ends at 12, so 10 + 5 is cut there, while y 1 lies
  // within its 2.
  camera.Pan({10, 0, 0}, {5, 1, 0}, 0);
  ExpectNear(camera.Target(), {12, 1, 0});
  camera.ClampTargetTransform = nullptr;
  camera.Pan({10, 0, 0}, {5, 1, 0}, 0);
  ExpectNear(camera.Target(), {15, 1, 0});

  auto& free = Add({.clampTargetSize = {4, 4, 4}, .useResistanceNearEdge = true, .resistanceDistance = 1,
                    .resistanceFactor = 0.9f});
  // The numbers fit an edge at 2, measured from zero although the floor stands at 10. Starting at
  // 2.5 is 0.5 past it, so 0.9 * 0.5 of the step is lost and 0.55 remains. From 1.5, still inside,
  // the step counts in full.
  free.Pan({2.5f, 0, 0}, {1, 0, 0}, 0);
  ExpectNear(free.Target(), {3.05f, 0, 0});
  free.Pan({1.5f, 0, 0}, {1, 0, 0}, 0);
  ExpectNear(free.Target(), {2.5f, 0, 0});
}

TEST_F(Poses, GlideOnForAWhile) {
  auto& camera = Add({.inertiaMultiplier = 1});
  camera.ClampTargetTransform = nullptr;
  // Counts the frames in which the target really moved. UpdateState has to follow each frame,
  // since the target is read after it.
  auto countMoves = [&](float speed) {
    camera.ApplyInertia({speed, 0, 0});
    int moves = 0;
    for (int i = 0; i < 20; ++i) {
      const auto before = camera.Target();
      frames.Run(1, 1 / 60.0);
      camera.UpdateState();
      moves += camera.Target() != before;
    }
    return moves;
  };
  EXPECT_EQ(countMoves(0.4f), 0);
  EXPECT_EQ(countMoves(1), 4);
}

TEST_F(Poses, KnowWhereAPixelMeetsTheFloor) {
  auto& camera = Add({});
  auto& eye = scene.AddNode("eye").Add<Engine::SceneCamera>();
  eye.settings = {.orthographic = true, .orthographicSize = 5, .near = -100};
  eye.Owner().SetPosition({0, 10, 0});
  eye.Owner().SetRotation(Quaternion::Euler({45, 0, 0}));
  // Looking down at 45 degrees from a height of 10, the middle of the window meets the floor 10
  // ahead. Pixel 75 lies 2.5 units further up in the view, which puts its point at about 13.5.
  ExpectNear(camera.ScreenPositionToWorldPoint(eye, {50, 50}), {0, 0, 10});
  const auto higher = camera.ScreenPositionToWorldPoint(eye, {50, 75});
  EXPECT_GT(higher.z, 12);
  eye.Owner().SetRotation({});
  EXPECT_NEAR(camera.ScreenPositionToWorldPoint(eye, {50, 50}).y, 10, 1e-3);  // it looks along the floor
}

}  // namespace Vaziza
