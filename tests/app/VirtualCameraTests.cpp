/*
 * Checks how VirtualCamera::Manager mixes the states of several cameras into one and puts that
 * pose on a scene camera. FixedCamera hands back a state that the test can change, and counts how
 * often it is asked. Add registers one with a set weight, after which a test either asks the
 * manager at once or lets Frames move time on so that weights fade.
 */
#include "app/VirtualCamera.h"

#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "support/Frames.h"

namespace Vaziza {

namespace {

using State = VirtualCamera::State;

struct FixedCamera final : VirtualCamera {
  FixedCamera(int priority, State state) : priority(priority), state(state) {}
  int priority;
  State state;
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
    camera.Weight = weight;
    return camera;
  }

  Frames frames;
  Engine::Scene scene{"Scene"};
  VirtualCamera::Manager manager;
};

}  // namespace

TEST(VirtualCameraState, TurnsTheShorterWay) {
  // From 350 to 10 is 20 degrees upwards, and half of that gives 360, not wrapped to 0. Rotate
  // takes no shorter way and gives the plain mean, 180.
  EXPECT_FLOAT_EQ(State::Lerp({.Yaw = 350}, {.Yaw = 10}, 0.5f).Yaw, 360);
  EXPECT_FLOAT_EQ(State::Lerp({.Yaw = 10}, {.Yaw = 350}, 0.5f).Yaw, 0);
  EXPECT_FLOAT_EQ(State::Lerp({.Rotate = {0, 350, 0}}, {.Rotate = {0, 10, 0}}, 0.5f).Rotate.y, 180);
  EXPECT_FLOAT_EQ(State::Lerp({.Zoom = 1}, {.Zoom = 2}, 7).Zoom, 2);
}

TEST_F(Blending, MixesByPriorityAndWeight) {
  auto& low = Add(0, 20, 1);
  auto& high = Add(1, 10, 0.6f);
  auto& hidden = Add(-1, 99, 1);
  // high takes 0.6 and low the remaining 0.4: 10 * 0.6 + 20 * 0.4 = 14. Nothing is left for
  // hidden, so its state is not asked for.
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 14);
  EXPECT_EQ(hidden.asked, 0);
  EXPECT_EQ(manager.PriorityCamera(), &high);
  low.Weight = hidden.Weight = 0;
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 6);  // the rest is zeros
  manager.SetBlendWithZeroState(false);
  // Without the zeros the weights are scaled to a sum of 1, so high counts in full.
  EXPECT_FLOAT_EQ(manager.UpdateState().Zoom, 10);
  EXPECT_EQ(manager.PriorityCamera(), &high);
  EXPECT_EQ(&Add(1, 5, 1), manager.PriorityCamera());  // the latest of equals
}

TEST_F(Blending, MovesWeightsInTime) {
  auto &first = Add(0, 1, 1), &second = Add(0, 1, 0.2f);
  manager.UseCamera(second, 0.5f);
  frames.Run(3, 0.1);
  // At 1 / 0.5 = 2 per second, 0.2 grows to 0.8 in 0.3 seconds and needs 0.4 to reach 1.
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
  // Half of Zoom over the tangent of half of Fov is 5 / tan 30 = 8.660254. Yaw 90 looks along x,
  // so the camera stands that far short of the target's x of 1.
  EXPECT_NEAR(place.x, 1 - 8.660254f, 1e-4f);
  EXPECT_NEAR(place.z, 0, 1e-4f);
  EXPECT_NEAR((camera.Owner().Rotation() * Vector3{0, 0, 1}).x, 1, 1e-5f);

  pose.state.Rotate.z = 30;
  pose.state.Offset = {0, 0, 2};
  manager.UpdateCamera(camera);
  EXPECT_NEAR(camera.Owner().Rotation().EulerAngles().z, 30, 1e-3f);
  // Offset turns with the yaw: 2 along its z becomes 2 along the world's x.
  EXPECT_NEAR(camera.Owner().Position().x, place.x + 2, 1e-4f);

  camera.settings.orthographic = true;
  pose.state.Offset = {};
  manager.UpdateCamera(camera);
  // Half of Zoom, 10 / 2. The camera now stands only one unit from the target's x of 1.
  EXPECT_FLOAT_EQ(camera.settings.orthographicSize, 5);
  EXPECT_NEAR(camera.Owner().Position().x, 0, 1e-5f);

  // Without any weight there is no pose: the camera stays where it is.
  pose.Weight = 0;
  manager.UpdateCamera(camera);
  EXPECT_FLOAT_EQ(camera.settings.orthographicSize, 5);
  EXPECT_FLOAT_EQ(manager.Zoom(), 10);
}

}  // namespace Vaziza
