#include "engine/EngineLog.h"
#include "engine/scene/SceneCamera.h"
#include "world/Scenes.h"
#include "world2d/RoomFixture.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/AvatarRoom.h"
#include "world2d/scenes/CharacterBackground.h"

namespace Vaziza::VirtualWorld {

namespace {

class FigureScenes : public RoomFixture {
 protected:
  FigureScenes() {
    Await([this] { return _figures->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  ~FigureScenes() override {
    Await([this] { return _figures->UnloadModulesAsync(); });
  }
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
  room.Show(AvatarShot::Face);
  EXPECT_EQ(room.PriorityCamera(), &room.CameraOf(AvatarShot::Face));
  frames.Run(60);
  EXPECT_NEAR(room.Zoom(), room.CameraOf(AvatarShot::Face).Zoom(), 1e-3f);

  EXPECT_FALSE(room.GetPlace(-1, false));
  EXPECT_TRUE(room.GetPlace(1, false));
  EXPECT_FALSE(room.GetPlace(2, true));
  room.Dispose();
}

// Also where furniture comes or goes under their feet.
TEST_F(FigureScenes, StandOnTheGround) {
  const Placed low{"riser", Vector3{1, 0, 1}};
  auto& room = Furnish({low});
  const Vector3 place = room.Owner().Position() + Vector3{1.5f, 0, 1.5f};
  auto& somebody = Avatar2D::Instantiate(room, CharacterOutfit(), place, ImageQuality::Low);
  auto height = [&] { return somebody.Owner().Position().y - room.Owner().Position().y; };
  Change(room, {});
  const float top = Find(room, low)->LocalBounds.Max().y;
  EXPECT_NEAR(height(), top, 0.05f);
  auto gone = low;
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
  usual->Add(std::make_unique<Animate>("no-such-emote", Animate::Options{.loop = true})).Add(IdleWithBreaks());
  avatar.SetUsualBehaviour(std::move(usual));
  int count = 0;
  const auto log = Engine::ListenToLog([&](Engine::LogKind, std::string_view line) { count += line.contains("no-such-emote"); });
  ASSERT_TRUE(frames.RunUntil([&] { return count > 0; }, 1000));
  frames.Run(200);
  EXPECT_EQ(count, 1);
  EXPECT_EQ(avatar.Rig().AnimationName(), "idle");
  room.Dispose();
}

// As those do who were voted on.
TEST_F(FigureScenes, MayTakeThemselvesAway) {
  auto& room = VirtualScene::Instantiate<AvatarRoom>(*Read("Avatar"));
  room.MarkLoaded();
  const Engine::Handle avatar(&Avatar2D::Instantiate(room, {Outfit::Default()}, {}, ImageQuality::Low));
  auto leaving = std::make_unique<Sequence>();
  leaving->Add(std::make_unique<Act>([=] { avatar->Dispose(); }));
  avatar->Execute(std::move(leaving));
  EXPECT_TRUE(frames.RunUntil([&] { return !avatar; }, 1000));
  room.Dispose();
}

TEST_F(FigureScenes, KeepTheLastBackgroundUntilThereIsAnother) {
  auto& room = VirtualScene::Instantiate<CharacterRoom>(*Read("MiniProfile"));
  room.SetRenderSize(390, 700);
  const auto red = Colour({1, 0, 0, 1}), glass = Colour({0, 0, 0, 0});
  auto& seen = room.Camera()->settings;
  room.SetBackground(red);
  EXPECT_EQ(seen.clear, Engine::CameraClear::Nothing);  // nothing of it could be seen
  EXPECT_NEAR(room.PriorityCamera()->Zoom(), room.GetBackgroundZoom(), 1e-3f);
  room.SetBackground(glass, Color{0, 0, 1, 1}, 0.5f);
  EXPECT_EQ(seen.clear, Engine::CameraClear::Color);
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  room.SetBackground(glass, Color{0, 1, 0, 1});  // it is there already
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  room.SetBackground(nullptr);
  EXPECT_EQ(room.Background(), nullptr);
  EXPECT_EQ(seen.background, (Color{0, 0, 1, 1}));
  room.Dispose();
}

}  // namespace

}  // namespace Vaziza::VirtualWorld
