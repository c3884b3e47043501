/*
 * Drives the scenes that show avatars and checks their cameras, the height at which characters
 * stand, their behaviours, backgrounds and pictures in the interface. The fixture loads the
 * character module on top of what RoomFixture sets up and unloads it when a test ends. A test
 * reads a template, instantiates a scene from it, steps the frame loop and compares what cameras
 * and rigs then report. Scenes that a test instantiates itself it also disposes once it is done
 * with them.
 */
#include "engine/EngineLog.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "ui/images/FigureImages.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/UIImage.h"
#include "world/Scenes.h"
#include "world2d/RoomFixture.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/AvatarRoom.h"
#include "world2d/scenes/CharacterBackground.h"
#include "world2d/scenes/FigureScenes.h"

namespace Vaziza::VirtualWorld {

namespace {

class FigureScenes : public RoomFixture {
 protected:
  FigureScenes() {
    // Members are initialised before this body runs, so _figures is there although it is declared
    // further down.
    Await([this] { return _figures->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  ~FigureScenes() override {
    // This runs before the base class is torn down, so the frame loop is still there while the
    // module unloads.
    Await([this] { return _figures->UnloadModulesAsync(); });
  }
  // Names go without their folder here: "Avatar" becomes "scenes/Avatar". LoadFigureScene further
  // down takes the whole path instead.
  static Ref<const VirtualSceneTemplate> Read(const char* name) {
    return Engine::DataAsset::Load<VirtualSceneTemplate>(fmt::format("scenes/{}", name));
  }
  static Ref<const CharacterBackground> Colour(Color color) {
    return std::make_shared<CharacterBackground>(CharacterBackground{color});
  }

 private:
  const std::unique_ptr<ModuleLoader> _figures = ModuleLoader::FromClasses(std::array<std::string, 1>{"CharacterManager"});
};

TEST_F(FigureScenes, ShowAnAvatarFromAsNearAsAPageWantsIt) {
  auto& room = VirtualScene::Instantiate<AvatarRoom>(*Read("Avatar"));
  room.SetRenderSize(390, 700);
  frames.Run(2);
  EXPECT_EQ(room.PriorityCamera(), &room.CameraOf(AvatarShot::Default));
  // The priority changes at once, with no frame in between, while the zoom takes frames to arrive;
  // hence the 60 before it is compared.
  room.Show(AvatarShot::Face);
  EXPECT_EQ(room.PriorityCamera(), &room.CameraOf(AvatarShot::Face));
  frames.Run(60);
  EXPECT_NEAR(room.Zoom(), room.CameraOf(AvatarShot::Face).Zoom(), 1e-3f);

  // A copy, so that it still holds the old offset after ShowFace has changed the camera. The shift
  // is added to it, and nullopt brings exactly this value back.
  const auto usual = room.CameraOf(AvatarShot::Face).Offset();
  room.ShowFace(AvatarShot::Face, Vector2{0.1f, -0.2f});
  EXPECT_EQ(room.CameraOf(AvatarShot::Face).Offset(), (usual + Vector3{0.1f, -0.2f, 0}));
  room.ShowFace(AvatarShot::Face, std::nullopt);
  EXPECT_EQ(room.CameraOf(AvatarShot::Face).Offset(), usual);

  room.StartPinching(true);
  frames.Run(2);
  EXPECT_EQ(room.PriorityCamera(), &room.CameraOf(AvatarShot::Pinch));
  EXPECT_FALSE(room.GetPlace(-1, false));
  EXPECT_TRUE(room.GetPlace(1, false));
  EXPECT_FALSE(room.GetPlace(2, true));
  EXPECT_EQ(room.GetScaleFor(Outfit::Default()), 1);
  room.Dispose();
}

// Also where furniture comes or goes under their feet.
TEST_F(FigureScenes, StandOnTheGround) {
  const Placed low{"riser", Vector3{1, 0, 1}};
  auto& room = Furnish({low});
  // Half a unit in from the riser's origin on x and z, so the avatar is over the riser from the
  // start.
  const Vector3 place = room.Owner().Position() + Vector3{1.5f, 0, 1.5f};
  auto& somebody = Avatar2D::Instantiate(room, CharacterOutfit(), place, ImageQuality::Low);
  auto height = [&] { return somebody.Owner().Position().y - room.Owner().Position().y; };
  // An empty change takes nothing away: the riser is still found right after it.
  Change(room, {});
  const float top = Find(room, low)->LocalBounds.Max().y;
  EXPECT_NEAR(height(), top, 0.05f);
  auto gone = low;
  // A piece without a place is one to remove; the copy keeps the id by which the room knows it.
  gone.at.reset();
  Change(room, {gone});
  EXPECT_EQ(height(), 0);
}

// Characters try in every tick what they would like to do most.
TEST_F(FigureScenes, AskOnceForAnEmoteThatCannotBeHad) {
  auto& room = VirtualScene::Instantiate<AvatarRoom>(*Read("Avatar"));
  room.MarkLoaded();
  auto& avatar = Avatar2D::Instantiate(room, {Outfit::Default()}, {}, ImageQuality::Low);
  auto usual = std::make_unique<Selector>();
  // The emote stands before the idling, so the idling gets its turn once the emote has failed.
  usual->Add(std::make_unique<Animate>("no-such-emote", Animate::Options{.loop = true})).Add(IdleWithBreaks());
  avatar.SetUsualBehaviour(std::move(usual));
  int count = 0;
  // The listener writes to count, which is declared before it and so outlives it.
  const auto log = Engine::ListenToLog([&](Engine::LogKind, std::string_view line) { count += line.contains("no-such-emote"); });
  ASSERT_TRUE(frames.RunUntil([&] { return count > 0; }, 1000));
  // These frames give the selector many more chances to ask again; the count must stay at one.
  frames.Run(200);
  EXPECT_EQ(count, 1);
  EXPECT_EQ(avatar.Rig().AnimationName(), "idle");
  room.Dispose();
}

// As those do who were voted on.
TEST_F(FigureScenes, MayTakeThemselvesAway) {
  auto& room = VirtualScene::Instantiate<AvatarRoom>(*Read("Avatar"));
  room.MarkLoaded();
  // A handle turns false once the avatar is gone, which the wait below relies on; a plain
  // reference would dangle.
  const Engine::Handle avatar(&Avatar2D::Instantiate(room, {Outfit::Default()}, {}, ImageQuality::Low));
  auto leaving = std::make_unique<Sequence>();
  // The avatar is disposed from within a behaviour that it is itself executing, which is the hard
  // case here.
  leaving->Add(std::make_unique<Act>([=] { avatar->Dispose(); }));
  avatar->Execute(std::move(leaving));
  EXPECT_TRUE(frames.RunUntil([&] { return !avatar; }, 1000));
  room.Dispose();
}

TEST_F(FigureScenes, KeepTheLastBackgroundUntilThereIsAnother) {
  auto& room = VirtualScene::Instantiate<CharacterRoom>(*Read("MiniProfile"));
  room.SetRenderSize(390, 700);
  const auto red = Colour({1, 0, 0, 1}), glass = Colour({0, 0, 0, 0});
  // A reference, so each check below reads the camera's present settings.
  auto& seen = room.Camera()->settings;
  room.SetBackground(red);
  EXPECT_EQ(seen.clear, Engine::CameraClear::Nothing);  // nothing of it could be seen
  EXPECT_NEAR(room.PriorityCamera()->Zoom(), room.GetBackgroundZoom(), 1e-3f);
  room.SetBackground(glass, Color{0, 0, 1, 1}, 0.5f);
  EXPECT_EQ(seen.clear, Engine::CameraClear::Color);
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  // The same background object as in the call before, so the new colour is ignored and blue stays.
  room.SetBackground(glass, Color{0, 1, 0, 1});  // it is there already
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  room.SetBackground(nullptr);
  EXPECT_EQ(room.Background(), nullptr);
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  room.Dispose();
}

TEST_F(FigureScenes, AreReadyWithSomebodyInThem) {
  auto closet = Await([] { return ClosetRoom::InstantiateAsync(Read("PhotoBooth"), Outfit::Default(), ""); });
  EXPECT_TRUE(closet->Character().Rig().AnimationName().starts_with("idle"));  // one of several
  closet->Show(ClosetRoom::Shot::Hair);
  closet->Dispose();
  auto pose = Await([] { return PoseScene::InstantiateAsync(Read("FeedPoser"), Outfit::Default()); });
  // With a time scale of zero the pose stands still halfway through "sit", so it must still be the
  // current animation 30 frames later.
  EXPECT_TRUE(pose->Character().PlayAnimation("sit", {.timeScale = 0, .normalizedTime = 0.5f}));
  frames.Run(30);
  EXPECT_EQ(pose->Character().Rig().AnimationName(), "sit");
  pose->Dispose();
}

TEST_F(FigureScenes, AreShownAsPictures) {
  const auto panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  panel->SetDisplay({200, 360}, 96);
  const auto image = Engine::Make<UI::UIImage>();
  image->Style().SetFlexGrow(1);
  panel->VisualTree()->Add(image);
  // The image loads while frames run, so the panel has to be updated in each of them.
  const auto updating = frames.loop.Add(Engine::Phase::Interface, "Panel", [&] { panel->Update(); });
  // First a still at half of the animation, then no time at all, which asks for a live scene.
  for (auto time : {std::optional(0.5f), std::optional<float>()}) {
    LoadFigureScene(*image, Outfit::Default(), {.Scene = "scenes/FeedPoser", .Animation = "walk", .Time = time});
    ASSERT_TRUE(frames.RunUntil([&] {
      const auto& asset = image->Provider()->Asset();  // the one before stays until then
      // With a time, the asset must have no scene; without one, it must have one. This also tells
      // the new asset from the one before.
      return asset && (asset->Scene() != nullptr) == !time;
    }, 2000));
  }
  image->Unload();
}

}  // namespace

}  // namespace Vaziza::VirtualWorld
