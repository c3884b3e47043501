/*
 * Checks how entities register with the room above them in the node tree, get disposed, place
 * their indicator, sort under a ray and find their anchors. The fixture keeps two bare rooms in
 * one scene, so an entity can change rooms by having its node reparented. Thing is both subject
 * and probe: its fields decide what the ray code hears from it, and its overrides record room
 * changes and disposals. Results are compared as ordered lists or joined names, so order counts as
 * much as presence.
 */
#include "world/Entity.h"

#include "engine/scene/Collider.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"
#include "world/Room.h"
#include "world2d/Anchor2D.h"
#include "world2d/AnchorTapHandler.h"
#include "world2d/furniture/FurnitureState.h"

namespace Vaziza::VirtualWorld {

namespace {

// Implements only what Room demands, with no players, navigation or bounds, so what the tests see
// comes from Room and Entity themselves.
struct PlainRoom final : Room {
  IPlayer* LocalPlayer() const override { return nullptr; }
  std::vector<IPlayer*> Players() const override { return {}; }
  void BuildNavigation() override {}
  void UpdateWorldBounds() override {}
};

struct Thing : Entity {
  std::vector<std::string>* story = nullptr;
  std::optional<int> order;
  // The answer of RaycastMesh: false stands for a ray that meets the box but misses the shape
  // inside it.
  bool isSeen = true;
  int changes = 0;
  bool RaycastMesh(const Ray&, bool) override { return isSeen; }
  std::optional<int> HitOrder() const override { return order; }
  void OnRoomChanged() override { ++changes; }
  void OnDispose() override {
    if (story) story->push_back(Owner().Name());
  }
};
struct TappableThing final : Thing, ITappable {};

class Entities : public testing::Test {
 protected:
  Thing& AddBox(std::string name, float distance) {
    auto& thing = Entity::Instantiate<Thing>(room.Owner(), {}, {}, std::move(name));
    thing.Owner().SetLocalPosition({0, 0, distance});
    thing.Owner().Add<Engine::BoxCollider>();
    return thing;
  }
  // Shoots along z from -10 through the boxes that AddBox lines up and joins the names in the
  // order Raycast returns them. A hit on a collider without an entity adds a dash.
  std::string Tap() {
    std::string names;
    for (auto& hit : room.Raycast(Ray{{0, 0, -10}, {0, 0, 1}})) names += hit.Entity ? hit.Entity->Owner().Name() : "-";
    return names;
  }

  Frames frames;
  Engine::Scene scene{"Scene"};
  PlainRoom& room = scene.AddNode("room").Add<PlainRoom>();
  PlainRoom& other = scene.AddNode("other").Add<PlainRoom>();
};

}  // namespace

TEST_F(Entities, FindTheirRoomByThemselves) {
  const auto id = Entity::GenerateId();
  auto& parent = Entity::Instantiate<Thing>(room.Owner(), id);
  auto& child = Entity::Instantiate<Thing>(parent.Owner());
  auto& second = Entity::Instantiate<Thing>(room.Owner());
  EXPECT_EQ(room.Entities().TryGet(id), &parent);
  EXPECT_EQ(room.Entities().OfType<Thing>(), (std::vector{&parent, &child, &second}));
  EXPECT_EQ(room.Entities().TryGet({}), nullptr);
  EXPECT_EQ(child.Parent(), &parent);
  EXPECT_THROW(Entity::Instantiate<Thing>(room.Owner(), id), Error);
  EXPECT_EQ(room.Entities().Count(), 3u);

  // Joining a room may already have counted as a change, so both start from zero and only the
  // moves below are seen.
  child.changes = parent.changes = 0;
  child.Owner().SetParent(second.Owner());
  EXPECT_EQ(child.Parent(), &second);
  EXPECT_EQ(child.changes, 0) << "still the same room";
  child.Owner().SetParent(parent.Owner());
  parent.Owner().SetParent(other.Owner());
  EXPECT_EQ(parent.changes, 1);
  EXPECT_EQ(child.changes, 1);
  EXPECT_EQ(room.Entities().OfType<Thing>(), std::vector{&second});
  EXPECT_EQ(other.Entities().OfType<Thing>(), (std::vector{&parent, &child}));
  EXPECT_THROW(room.RemoveEntity(parent), Error);
}

TEST_F(Entities, LeaveWithAllBelowThem) {
  // The things keep a pointer to this local, so all that were given it are disposed before the
  // test ends.
  std::vector<std::string> story;
  auto& parent = Entity::Instantiate<Thing>(room.Owner(), {}, {}, "parent");
  auto& child = Entity::Instantiate<Thing>(parent.Owner(), {}, {}, "child");
  auto& last = Entity::Instantiate<Thing>(room.Owner(), {}, {}, "last");
  for (auto* thing : {&parent, &child, &last}) thing->story = &story;
  // Two calls before a frame has run must tell the story once, with the child before its parent.
  parent.Dispose();
  parent.Dispose();
  EXPECT_EQ(story, (std::vector<std::string>{"child", "parent"}));
  EXPECT_EQ(room.Entities().Count(), 1u);
  frames.Run();

  Entity::Instantiate<Thing>(room.Owner(), {}, {}, "newest").story = &story;
  story.clear();
  room.Dispose();
  EXPECT_EQ(story, (std::vector<std::string>{"newest", "last"}));
  frames.Run();
}

TEST_F(Entities, HaveTheirSignsOverTheirBox) {
  auto& thing = Entity::Instantiate<Thing>(room.Owner());
  EXPECT_EQ(thing.IndicatorTransform().LocalPosition(), (Vector3{0, 1.5f, 0}));
  auto& box = thing.Owner().Add<Engine::BoxCollider>();
  // The centre's height of 1 plus half the box's height of 1 gives 1.5, while x and z are those of
  // the centre.
  box.SetBox({{0.5f, 1, 2}, {1, 1, 1}});
  EXPECT_EQ(thing.IndicatorTransform().LocalPosition(), (Vector3{0.5f, 1.5f, 2}));
  thing.AnimateIndicatorHeight(2, 0.1f);
  frames.Run(20);
  EXPECT_EQ(thing.IndicatorTransform().LocalPosition().y, 2);
}

TEST_F(Entities, AreHitInTheOrderThatATapMeans) {
  AddBox("a", 0);
  auto& hole = AddBox("b", 2);
  AddBox("c", 4);
  scene.AddNode("wall").Add<Engine::BoxCollider>();
  EXPECT_EQ(Tap(), "abc-");
  // A box whose mesh is missed isn't dropped: it falls behind all the others, even the wall
  // without an entity.
  hole.isSeen = false;
  EXPECT_EQ(Tap(), "ac-b");

  // Of those with an order of their own the first counts, however far it is. Others keep their places among them.
  hole.isSeen = true;
  // By distance the row is floor, a, b, c, chair. The two with an order hold the first and fifth
  // places, so chair with 0 takes the first and floor with 3 the fifth.
  AddBox("floor", -2).order = 3;
  AddBox("chair", 6).order = 0;
  EXPECT_EQ(Tap(), "chairabcfloor-");
  const auto hits = room.Raycast(Ray{{0, 0, -10}, {0, 0, 1}}, {.Ignored = &hole});
  EXPECT_EQ(hits.size(), 5u);
}

TEST_F(Entities, ShowTheirAnchorsToWhoeverIsTapped) {
  auto& sofa = Entity::Instantiate<TappableThing>(room.Owner(), Entity::GenerateId());
  auto add = [&](int index, float x, std::string state) -> Anchor2D& {
    auto& anchor = Entity::Instantiate<Anchor2D>(sofa.Owner());
    anchor.Owner().SetLocalPosition({x, 0, 0});
    anchor.Bind({.Index = index, .AvatarState = std::move(state)});
    return anchor;
  };
  // Index 1 is left out, so a lookup that merely counted anchors would fail.
  auto &left = add(0, 0, "sit"), &right = add(2, 2, "Sit");
  EXPECT_TRUE(left.IsSitAnimation());
  EXPECT_FALSE(right.IsSitAnimation());
  EXPECT_EQ(TryGetAnchor(room.Entities(), sofa.Id(), 2), &right);
  EXPECT_EQ(TryGetAnchor(room.Entities(), sofa.Id(), 1), nullptr);
  EXPECT_EQ(TryGetAnchor(room.Entities(), Entity::GenerateId(), 0), nullptr);
  auto& handler = *sofa.Owner().Get<AnchorTapHandler>();
  // At x 1.5 the ray passes 0.5 from the right anchor and 1.5 from the left, which wins only once
  // the right one is inactive.
  const Ray sight{{1.5f, 0, -9}, {0, 0, 1}};
  EXPECT_EQ(handler.TryGetAnchor(sight), &right);
  right.Owner().SetActive(false);
  EXPECT_EQ(handler.TryGetAnchor(sight), &left);
}

}  // namespace Vaziza::VirtualWorld
