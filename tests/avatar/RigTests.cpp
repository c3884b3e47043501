/*
 * Puts one figure before a tilted camera and checks how its rig plays animations, changes clothes,
 * picks the side to show and follows a measured face. Outfits load while frames run, so tests wait
 * with Dress; the first one asks for animations before that on purpose. Turning or moving the
 * figure shows its effect after a frame has run, which is why frames.Run stands between a change
 * and its check.
 */
#include "avatar/AvatarFixture.h"
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/FaceTracking.h"
#include "core/HashBuilder.h"
#include "engine/net/Server.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza {

namespace {

// Somebody in a scene that is seen as rooms are.
class Rigs : public AvatarFixture {
 protected:
  Rigs() {
    camera.Owner().SetLocalRotation(Quaternion::Euler({28.29f, 45, 0}));
    camera.settings.orthographic = true;
    // The camera is turned but not moved away from the figure; a negative near plane lets an
    // orthographic view take in what lies behind its own position.
    camera.settings.near = -50;
    camera.settings.target = Engine::RenderTexture::Create(220, 330, true);
  }
  void Dress() {
    ASSERT_TRUE(RunUntil([&] { return !rig.IsOutfitLoading(); }));
  }
  // The 45 is the camera's own turn, so degrees count from its line of sight.
  Quaternion Facing(float degrees) const { return Quaternion::Euler({0, 45 + degrees, 0}); }  // 0: away from us

  // The order of these members matters: the nodes live in the scene, the figure is given the
  // camera, and the rig comes from the figure.
  Engine::Scene scene{"Rigs"};
  Engine::SceneCamera& camera = scene.AddNode("Camera").Add<Engine::SceneCamera>();
  UI::GalleryFigure& figure = scene.AddNode("Figure").Add<UI::GalleryFigure>(camera, UI::ReadLook("mila"));
  CharacterRig& rig = figure.Rig();
};

}  // namespace

TEST_F(Rigs, DoWhatWasAskedBeforeTheyHadLoaded) {
  std::string heard;
  rig.PlayAnimation("bow", {.onCompleted = [&] { heard += "bow "; }});
  // This takes the place of the bow that was still waiting, and the bow's callback runs at once,
  // without a frame.
  EXPECT_TRUE(rig.PlayAnimation("walk", {.loop = true}));
  EXPECT_EQ(heard, "bow ");  // nobody waits for what will not come
  EXPECT_FALSE(rig.PlayAnimation("talking", {.layer = CharacterLayer::Talking}));
  Dress();
  EXPECT_EQ(rig.AnimationName(), "walk");
  EXPECT_TRUE(rig.IsAnimationLooping());
  // An unknown name is refused and leaves the walk as it is.
  EXPECT_FALSE(rig.PlayAnimation("no such thing"));
  EXPECT_EQ(rig.AnimationName(), "walk");
}

TEST_F(Rigs, GoOnWhenTheyDress) {
  Dress();
  rig.PlayAnimation("sit-idle", {.loop = true});
  frames.Run(10);
  const float before = rig.AnimationTime();
  int loaded = 0;
  const auto counting = rig.OnOutfitLoaded.Add([&](auto&) { ++loaded; });
  // Kept for comparing addresses and never read through, since the old asset may be gone by then.
  const auto* old = &rig.Renderer().Animator().Asset();
  figure.Wear(UI::ReadLook("mila"));  // the same clothes
  frames.Run(5);
  EXPECT_EQ(loaded, 0);
  figure.Wear(UI::ReadLook("theo"));
  Dress();
  EXPECT_EQ(loaded, 1);
  EXPECT_NE(&rig.Renderer().Animator().Asset(), old);
  EXPECT_EQ(rig.AnimationName(), "sit-idle");
  // The new asset takes over the animation together with its time, instead of starting from 0.
  EXPECT_GT(rig.AnimationTime(), before);
}

TEST_F(Rigs, ShowTheSideThatIsSeen) {
  using enum fbs::geometry::IsoDirection;
  Dress();
  rig.StopAllAnimations();
  // Each angle lies in the middle of its quarter, 45 degrees from the nearest line between two
  // sides.
  for (auto [degrees, direction] : {std::pair(45.0f, BackRight), {135.0f, FrontRight}, {225.0f, FrontLeft},
                                    {315.0f, BackLeft}}) {
    figure.Owner().SetLocalRotation(Facing(degrees));
    frames.Run();
    EXPECT_EQ(rig.BillboardDirection(), direction) << degrees;
    EXPECT_EQ(rig.Renderer().Animator().Side(), ToSide(direction)) << degrees;
  }
  // On the very line between two sides nobody flickers.
  figure.Owner().SetLocalRotation(Facing(135));
  frames.Run();
  // The line between BackRight and FrontRight is at 90 degrees. Coming from 135, the figure keeps
  // FrontRight even at 89.8; it takes a clear turn, such as to 45, to change it.
  for (float degrees : {90.2f, 89.9f, 90.1f, 89.8f}) {
    figure.Owner().SetLocalRotation(Facing(degrees));
    frames.Run();
    EXPECT_EQ(rig.BillboardDirection(), FrontRight) << degrees;
  }
  figure.Owner().SetLocalRotation(Facing(45));
  frames.Run();
  EXPECT_EQ(rig.BillboardDirection(), BackRight);
  rig.PlayAnimation("reaction-wave");  // people turn to us for it
  // Checked without running a frame: the turn towards us comes with the call itself. The walk does
  // not ask for it, so the true direction returns.
  EXPECT_EQ(rig.BillboardDirection(), FrontRight);
  rig.PlayAnimation("walk");
  frames.Run();
  EXPECT_EQ(rig.BillboardDirection(), BackRight);
}

TEST_F(Rigs, GoOnWhileNobodyLooks) {
  Dress();
  bool hasEnded = false;
  rig.PlayAnimation("jump", {.onCompleted = [&] { hasEnded = true; }});
  // Far out of the camera's view, yet the jump must reach its end and call back.
  figure.Owner().SetLocalPosition({1000, 0, 0});
  EXPECT_TRUE(RunUntil([&] { return hasEnded; }));
  EXPECT_FALSE(rig.Renderer().IsVisible());
}

TEST_F(Rigs, StayHiddenAsScriptsWantThem) {
  Dress();
  auto& body = *rig.Renderer().Owner().Get<Engine::MeshRenderer>();
  body.SetHidden(true);
  // The rig updates during these frames and must not show the body again.
  frames.Run(3);
  EXPECT_TRUE(body.IsHidden());
}

TEST_F(Rigs, LookAsSomebodyDoesWhoseFaceIsMeasured) {
  Dress();
  // Time stands still for the idle animation, so that only face tracking can move the head
  // afterwards.
  rig.PlayAnimation("idle", {.timeScale = 0});
  frames.Run(20);
  const auto& animator = rig.Renderer().Animator();
  const int head = animator.Asset().FindBone(rig.Skeleton()->ToRuntimeId(HashBuilder::Hash32("head")));
  const auto before = animator.BoneMatrix(head);

  Engine::Server server;
  server.RouteSocket("/", [](Engine::WebSocketStream peer, Engine::ServerRequest) -> Task<> {
    FaceSample sample{};
    sample[size_t(FaceMeasure::HeadYaw)] = 30;
    const std::string message(reinterpret_cast<const char*>(sample.data()), sizeof sample);
    // A message longer than a sample still counts, while the next one, a byte too short, must do
    // no harm. Receive then keeps the connection open without sending more.
    co_await peer.Send(message + "and more");
    co_await peer.Send(message.substr(1));
    co_await peer.Receive();
  });
  figure.Owner().Add<WebSocketFaceTrackingSource>(server.Address("/", "ws"));
  auto isTracked = [&] { return animator.Current(CharacterLayer::FaceTracking) != nullptr; };
  ASSERT_TRUE(RunUntil(isTracked));
  frames.Run(20);
  // The dot product of two unit axes is the cosine of the angle between them: the 30 that was sent
  // shows as 6 degrees, a fifth of it.
  EXPECT_NEAR(Dot(before.y, animator.BoneMatrix(head).y), std::cos(6 * DegreesToRadians), 1e-4f);
  ASSERT_TRUE(RunUntil([&] { return !isTracked(); }));  // no more samples have come
  frames.Run(20);
  EXPECT_NEAR(Dot(before.y, animator.BoneMatrix(head).y), 1, 1e-4f);
}

}  // namespace Vaziza
