#include "avatar/CharacterOutfit.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"
#include "world2d/characters/PetAI.h"

namespace Vaziza::VirtualWorld {

namespace {

struct Owner final : ICharacter {
  explicit Owner(Engine::Node& node) : node(node) {}
  Engine::Node& CharacterNode() override { return node; }
  Engine::SceneCamera* BillboardCamera() const override { return nullptr; }
  bool IsMoving() const override { return false; }
  bool IsIdle() const override { return true; }
  bool IsAnchored() const override { return false; }
  Vector3 Destination() const override { return node.Position(); }
  void UpdateAnchor(const Engine::SceneCamera&) override {}
  std::vector<CharacterOutfit> Outfits() const override { return {}; }

  Engine::Node& node;
};

struct Pet final : IPetController {
  ICharacter* PetOwner() const override { return owner; }
  Vector3 Position() const override { return position; }
  bool IsMoving() const override { return isMoving; }
  bool CanWander() const override { return !isMoving; }
  // Counts each order, also one given during a walk, so that needless repeats show up.
  bool TryMoveTo(Vector3 target, float) override {
    ++walks;
    destination = target;
    return isMoving = true;
  }
  bool TryTeleportTo(Vector3 target) override {
    position = target;
    return true;
  }
  void Arrive() {
    position = destination;
    isMoving = false;
  }

  ICharacter* owner = nullptr;
  Vector3 position, destination;
  bool isMoving = false;
  int walks = 0;
};

}  // namespace

TEST(PetAI, StaysNearItsOwner) {
  Frames frames;
  Engine::Scene scene("Room");
  Owner owner(scene.AddNode("Owner"));
  Pet pet;
  PetAI mind(pet);
  pet.position = {100, 0, 0};
  mind.Think();
  EXPECT_EQ(pet.position.x, 100);  // without an owner it stays where it is

  pet.owner = &owner;
  auto isNear = [&] { return Length(pet.position - owner.node.Position()) <= 3; };
  mind.Think();
  EXPECT_TRUE(isNear());
  mind.Think();
  // The hundred units were covered by a teleport, which is not counted as a walk.
  EXPECT_EQ(pet.walks, 0);

  owner.node.SetPosition({0, 0, 8});
  mind.Think();
  EXPECT_TRUE(pet.isMoving);
  mind.Think();
  EXPECT_EQ(pet.walks, 1);  // it is on its way already
  // The walk led to where the owner was at z = 8, so a new one is needed although the pet is still
  // moving.
  owner.node.SetPosition({0, 0, 12});
  mind.Think();
  EXPECT_EQ(pet.walks, 2);
  pet.Arrive();
  EXPECT_TRUE(isNear());
  mind.Think();

  owner.node.SetPosition({0, 0, 80});
  mind.Think();
  EXPECT_TRUE(isNear());  // too far to walk
  EXPECT_EQ(pet.walks, 2);
}

}  // namespace Vaziza::VirtualWorld
