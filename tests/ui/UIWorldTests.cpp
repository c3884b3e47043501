/*
 * Hangs elements on nodes of a small scene and checks where they land in the panel. A node at (x,
 * y) appears at (195 + x, 422 - y), so expected places can be worked out by hand. Bubbles get out
 * of each other's way by age, and also avoid signs, sheets, hints and the edges of the screen. Two
 * or three frames run before places are read, because sizes must be known before elements can be
 * arranged. The ellipse mesh at the end is tested without a scene.
 */
#include "ui/UIWorld.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "ui/TouchTest.h"
#include "ui/images/EllipseMesh.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

namespace {

// A room with a camera and nothing else: no players, no info, no boosts.
struct TestRoom final : VirtualWorld::IRoom {
  explicit TestRoom(Engine::SceneCamera& camera) : camera(&camera) {}
  Engine::SceneCamera* Camera() const override { return camera.Get(); }
  VirtualWorld::IPlayer* LocalPlayer() const override { return nullptr; }
  Ref<RoomInfo> Info() const override { return nullptr; }
  Ref<EmoteItem> LoopingEmote() const override { return nullptr; }
  std::vector<Ref<const RoomBoost>> Boosts() const override { return {}; }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return {}; }
  const std::string& OwnedRoomId() const override { return id; }
  float IndicatorOpacity() const override { return 1; }
  bool SendChat(const Ref<User>&, const Ref<User>&, std::string) override { return false; }
  void PlayEmote(const Ref<EmoteItem>&, bool, bool) override {}
  void StopEmote(bool) override {}
  void SidebarPlayerTapped(VirtualWorld::IPlayer&) override {}
  Engine::Handle<Engine::SceneCamera> camera;
  std::string id;
};

// A camera that sees 844 units of a scene from bottom to top, so that these are units of the panel too. The middle of
// the scene is at (195, 422).
class Worlds : public TouchTest {
 protected:
  Worlds() {
    camera.settings.orthographic = true;
    camera.settings.orthographicSize = 422;
    camera.settings.near = -1000;
    root.Add(world);
    world->SetRoom(&room);
  }
  // Makes a box of 100 x 40 on a node of its own. The usual pivot puts the middle of its bottom
  // edge on the node, so at (0, 0) it reaches from 145 to 245 across and from 382 to 422 down. The
  // time passed in replaces any in the options and ranks the bubbles by age.
  Ref<UIWorldElement> AddBubble(int64_t time, Vector2 at = {}, UIWorld::ElementOptions options = {.Pivot = {0.5f, 1}}) {
    auto content = Engine::Make<Engine::VisualElement>();
    content->Style().SetWidth(100);
    content->Style().SetHeight(40);
    auto& node = scene.AddNode("anchor");
    node.SetPosition({at.x, at.y, 10});
    options.CreationTime = time;
    return world->AddElement(content, &node, options);
  }
  static float BottomOf(const Ref<UIWorldElement>& element) { return element->WorldBound().Max().y; }

  Engine::GraphicsDevice device{window};
  Engine::Scene scene{"room", frames.loop};
  // The order counts: the camera is made in the scene, and the room takes the camera.
  Engine::SceneCamera& camera = scene.AddNode("camera").Add<Engine::SceneCamera>();
  TestRoom room{camera};
  Ref<UIWorld> world = UIWorld::Instantiate(false, false, false);
};

}  // namespace

TEST_F(Worlds, NothingIsSeenBeforeItHasAPlace) {
  Ref<UIWorldElement> sign;
  // Adds the sign from within a frame. For the rest of that frame it has no place yet, and must
  // lie outside the left edge instead of flashing up in a corner.
  world->Schedule([&] { sign = AddBubble(0); }).Keep();
  for (int i = 0; i < 3 && !sign; ++i) frames.Run();
  ASSERT_TRUE(sign);
  EXPECT_LE(sign->WorldBound().Max().x, 0);
  frames.Run();
  EXPECT_FLOAT_EQ(BottomOf(sign), 422);
}

TEST_F(Worlds, NewerBubblesStayAndOlderOnesGoUp) {
  auto oldest = AddBubble(1), older = AddBubble(2), newest = AddBubble(3);
  auto beside = AddBubble(1, {101, 0});
  auto above = AddBubble(0, {}, {.Pivot = {0.5f, 1}, .AlwaysOverlap = true});
  world->SetChatBubbleMaxMoveDistance(80);
  frames.Run(2);
  EXPECT_FLOAT_EQ(newest->WorldBound().x, 145);
  EXPECT_FLOAT_EQ(BottomOf(newest), 422);
  // One bubble's height and a gap of 5 above the newest: 422 - 40 - 5.
  EXPECT_FLOAT_EQ(BottomOf(older), 377);
  // It would have to rise by 90, beyond the 80 allowed, and is put far off the screen instead.
  EXPECT_LT(BottomOf(oldest), -9000);
  // Begins at 246, just right of the others, which end at 245, so it needn't move.
  EXPECT_FLOAT_EQ(BottomOf(beside), 422);
  // The oldest of all, but AlwaysOverlap keeps it out of the arrangement.
  EXPECT_FLOAT_EQ(BottomOf(above), 422);
  // Zero means no limit: the oldest may now rise by 45.
  world->SetChatBubbleMaxMoveDistance(0);
  world->RemoveElement(newest);
  frames.Run(2);
  EXPECT_FLOAT_EQ(BottomOf(older), 422);
  EXPECT_FLOAT_EQ(BottomOf(oldest), 377);
}

TEST_F(Worlds, WordsLeaveSignsFree) {
  auto others = Engine::Make<Engine::VisualElement>();
  others->Style().Overlay();
  auto signs = UIWorld::Instantiate(false, true, true);
  signs->SetRoom(&room);
  root.Add(others);
  others->Add(signs);
  auto addSign = [&](Vector2 at) {
    auto sign = Engine::Make<Engine::VisualElement>();
    sign->Style().SetWidth(60);
    sign->Style().SetHeight(90);
    auto& node = scene.AddNode("anchor");
    node.SetPosition({at.x, at.y, 10});
    signs->AddElement(sign, &node, {.Pivot = {0.5f, 1}});
    return sign;
  };
  auto sign = addSign({0, 0});
  addSign({0, 400});
  world->LeaveFree(others);
  auto newer = AddBubble(2), older = AddBubble(1), beside = AddBubble(1, {101, 0}), highest = AddBubble(1, {0, 400});
  frames.Run(3);
  // The sign is 90 high and its top is at 332, so the newer bubble ends 5 above that and the older
  // one another 45 higher.
  EXPECT_FLOAT_EQ(BottomOf(newer), 327);
  EXPECT_FLOAT_EQ(BottomOf(older), 282);
  EXPECT_FLOAT_EQ(BottomOf(beside), 422);
  EXPECT_FLOAT_EQ(highest->WorldBound().y, 4);  // there is no room above that sign,
  // This sign reaches from 165 to 225. The bubble goes to its left with a gap of 5: 165 - 5 - 100.
  EXPECT_FLOAT_EQ(highest->WorldBound().x, 60);  // but beside it
  // A sign that can't be touched needn't be left free, so the bubble returns to its node.
  sign->SetPicking(Engine::PickingMode::Ignore);
  frames.Run(3);
  EXPECT_FLOAT_EQ(BottomOf(newer), 422);
}

TEST_F(Worlds, WordsAreReadWholeOrNotAtAll) {
  auto newest = AddBubble(2, {0, 352}), older = AddBubble(1, {0, 352}), beside = AddBubble(1, {101, 400});
  frames.Run(2);
  // The bottom is at 422 - 352 = 70 and the top at 30. The older bubble would have to begin at
  // -15, so it isn't shown at all.
  EXPECT_NEAR(newest->WorldBound().y, 30, 0.01);
  EXPECT_LT(BottomOf(older), 0);
  // Its own place would begin at -18; nothing is in its way below, so it is pushed down to 4 from
  // the edge.
  EXPECT_FLOAT_EQ(beside->WorldBound().y, 4);
}

TEST_F(Worlds, WordsStandBesideASheetOrAboveIt) {
  const auto sheet = Engine::Make<Engine::VisualElement>();
  sheet->Style().SetPosition(Engine::Position::Absolute);
  sheet->Style().SetLeft(290);
  sheet->Style().SetTop(300);
  sheet->Style().SetWidth(100);
  sheet->Style().SetHeight(544);
  root.Add(sheet);
  world->KeepBeside({sheet});
  const auto beside = AddBubble(1, {100, 0}), above = AddBubble(1, {100, 200});
  frames.Run(3);
  // It would reach from 245 to 345, into the sheet that begins at 290, and is moved to end 4
  // before it.
  EXPECT_FLOAT_EQ(beside->WorldBound().Max().x, 286);
  // Its bottom is at 222, above the sheet's top at 300, so it stays where it is.
  EXPECT_FLOAT_EQ(above->WorldBound().x, 245);
}

TEST_F(Worlds, WordsGoRoundHintsThatAreSeen) {
  const auto hint = Engine::Make<Engine::VisualElement>();
  hint->Style().SetPosition(Engine::Position::Absolute);
  hint->Style().SetLeft(150);
  hint->Style().SetTop(400);
  hint->Style().SetWidth(90);
  hint->Style().SetHeight(30);
  root.Add(hint);
  world->KeepOff({}, {hint});
  const auto words = AddBubble(1);
  frames.Run(3);
  // The hint lies across the bubble's place, so the bubble ends 5 above the hint's top at 400.
  EXPECT_FLOAT_EQ(BottomOf(words), 395);
  // Still in the panel, but not to be seen: the hint no longer pushes anything away.
  hint->Style().SetOpacity(0);
  frames.Run(3);
  EXPECT_FLOAT_EQ(BottomOf(words), 422);
}

TEST_F(Worlds, ElementsHideBehindTheCameraAndGoWithTheirAnchor) {
  // Depth counts with a perspective camera, which the hiding depends on.
  camera.settings.orthographic = false;
  int late = 0;
  auto bubble = AddBubble(1, {}, {.OnLateUpdate = [&] { ++late; }});
  frames.Run(2);
  EXPECT_FLOAT_EQ(bubble->WorldBound().x, 195);
  EXPECT_EQ(late, 2);
  // The node is at depth 10, so the camera has now passed it and has it at its back.
  camera.Owner().SetPosition({0, 0, 20});
  frames.Run(2);
  EXPECT_FALSE(bubble->IsDisplayed());
  camera.Owner().SetPosition({0, 0, 0});
  frames.Run(2);
  EXPECT_TRUE(bubble->IsDisplayed());
  bubble->Transform->Destroy();
  frames.Run();
  // With its node destroyed, the element leaves the panel within a frame. Taking the room away
  // below empties the world at once.
  EXPECT_EQ(bubble->PhysicalParent(), nullptr);
  AddBubble(1);
  world->SetRoom(nullptr);
  EXPECT_EQ(world->ChildCount(), 0);
}

TEST_F(Worlds, ContentGrowsWithTheCamera) {
  camera.settings.orthographic = false;
  camera.settings.fieldOfView = 60;
  world->SetScaleWithCamera(true);
  auto bubble = AddBubble(1);
  frames.Run(2);
  // Half of 60 degrees is 0.5235988 radians. 844 / (2 tan) is about 730.9, 0.002 of that is 1.462,
  // and one divided by it gives a scale of about 0.684.
  const double expected = 1 / (0.002 * 844 / (2 * std::tan(0.5235988)));
  EXPECT_NEAR(bubble->Content->Style().Scale().Value().value.x, expected, 1e-4);
}

TEST(EllipseMesh, BuildsOnlyWhatChanged) {
  EllipseMesh mesh(4);
  mesh.SetWidth(100);
  mesh.SetHeight(100);
  mesh.UpdateMesh();
  // Each of the 4 steps has two vertices and a quad of two triangles, so 8 vertices and 4 x 6
  // indices.
  EXPECT_EQ(mesh.Vertices().size(), 8u);
  EXPECT_EQ(mesh.Indices().size(), 24u);
  const Vector2 right = mesh.Vertices()[0].position, last = mesh.Vertices()[mesh.Indices()[0]].position;
  // The corners lie 100 times the square root of 2, or 141.42, from the centre at (100, 100), so
  // that the four straight edges enclose a circle of radius 100.
  EXPECT_NEAR(right.x, 241.42f, 0.01);
  EXPECT_NEAR(right.y, 100, 0.01);
  EXPECT_NEAR(last.x, 100, 0.01);  // the first wedge begins at the top
  EXPECT_NEAR(last.y, -41.42f, 0.01);
  // Half a unit is too little to build the mesh anew; two units are enough.
  mesh.SetWidth(100.5f);
  EXPECT_FALSE(mesh.IsDirty());
  mesh.SetWidth(102);
  EXPECT_TRUE(mesh.IsDirty());
}

}  // namespace Vaziza::UI
