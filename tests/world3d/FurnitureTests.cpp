/*
 * Checks that furniture is loaded in one go for the scripts of a world, that its pictures are
 * packed into atlases on request, and that a load under way ends quietly with its world. The
 * handler reports through the callbacks Loaded and AtlasesBuilt, so the tests run frames until
 * these have come. The last test is apart from this and checks how a tree of diagnostics is
 * written as text.
 */
#include "engine/graphics/Texture.h"
#include "engine/scene/Scene.h"
#include "world2d/RoomFixture.h"
#include "world2d/furniture/FurnitureRenderer.h"
#include "world3d/ManagedRoomHandler.h"

namespace Vaziza {

namespace {

struct WorldFurniture : VirtualWorld::RoomFixture {
  bool Reaches(const std::function<bool()>& condition) { return frames.RunUntil(condition, 10'000); }

  Engine::Scene scene{"World"};
  ManagedRoomHandler& handler = scene.Root().AddChild("Furniture").Add<ManagedRoomHandler>();
};

}  // namespace

TEST_F(WorldFurniture, IsLoadedTogetherAndPackedAsScriptsWant) {
  Furnish({{.piece = "sofa", .at = Vector3{1, 0, 1}}, {.piece = "lamp", .at = Vector3{3, 0, 3}}});  // known from now on
  std::vector<size_t> loads;
  int builds = 0;
  handler.Loaded = [&](auto& kinds) { loads.push_back(kinds.size()); };
  handler.AtlasesBuilt = [&] { ++builds; };
  handler.LoadFurnitures({"sofa"});
  // Both calls end in a single Loaded with two kinds: the sofa counts once, and the unknown name
  // isn't counted.
  handler.LoadFurnitures({"lamp", "sofa", "nothing"});
  const auto before = handler.GetFurniture("sofa");
  EXPECT_TRUE(Reaches([&] { return !loads.empty(); }));
  EXPECT_EQ(loads, std::vector<size_t>{2});
  EXPECT_FALSE(handler.GetFurniture("nothing")) << "one may ask again";
  // What was handed out before the load stays empty; one has to ask again to get the states.
  EXPECT_TRUE(before->States.empty());
  const auto sofa = handler.GetFurniture("sofa"), lamp = handler.GetFurniture("lamp");
  ASSERT_TRUE(sofa && lamp);
  EXPECT_EQ(sofa->Directions, (std::vector{0, 1, 2, 3}));

  const auto& ofSofa = sofa->States.front()->Parts;
  const auto& ofLamp = lamp->States.front()->Parts;
  const auto has = [&](const Ref<FurniturePart2D>& part) { return handler.Pictures()->GetTexture(*part->Part) != nullptr; };
  struct {
    std::vector<Ref<FurniturePart2D>> parts;
    // The steps build on each other. The lamp joins the sofa while others are kept, an empty list
    // then changes nothing, the lamp without the others drives out the sofa, and an empty list
    // without the others clears everything.
    bool keepsOthers, hasSofa, hasLamp;
  } steps[] = {{ofSofa, false, true, false}, {ofLamp, true, true, true}, {{}, true, true, true},
                 {ofLamp, false, false, true}, {{}, false, false, false}};
  for (auto& [parts, keepsOthers, hasSofa, hasLamp] : steps) {
    // Taken before the call, so that a build that ends at once is noticed as well.
    const int earlier = builds;
    handler.RebuildAtlases(parts, keepsOthers);
    EXPECT_TRUE(Reaches([&] { return builds > earlier; }));
    EXPECT_EQ(has(ofSofa.front()), hasSofa) << builds;
    EXPECT_EQ(has(ofLamp.front()), hasLamp) << builds;
  }
  ofSofa.front()->DescriptorId = "nothing";
  EXPECT_THROW(handler.RebuildAtlases(ofSofa, false), Error);
}

TEST_F(WorldFurniture, GoesWithItsWorldWhateverIsUnderWay) {
  Furnish({{.piece = "sofa", .at = Vector3{1, 0, 1}}});
  handler.Loaded = [](auto&) { ADD_FAILURE() << "nobody is there any more"; };
  handler.LoadFurnitures({"sofa"});
  // The handler goes with its owner and must not be touched from here on. The frames that follow
  // give the load time to end.
  handler.Owner().DestroyNow();
  frames.Run(100);
}

TEST(EntityDiagnosticsText, HasTheWholeTree) {
  EntityDiagnostics root("root");
  EXPECT_EQ(root.ToString(), "{}");
  root.Push("name", std::string("a"));
  const auto child = root.PushChild("pos");
  child->Push("flag", true);
  child->Push("none", {});
  EXPECT_EQ(child->Path, "root/pos");
  EXPECT_EQ(root.ToString(), "{name: a, pos: {flag: True, none: }}");
  // Ids are given in the order of pushing, for plain values and children alike.
  EXPECT_EQ(root.Children[1].Id, root.Children[0].Id + 1);
}

}  // namespace Vaziza
