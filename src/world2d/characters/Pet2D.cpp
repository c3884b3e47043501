#include "world2d/characters/Pet2D.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/Pet.h"
#include "engine/FrameLoop.h"
#include "world2d/Room2D.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr float MinDistance = 0.5f, MaxDistance = 1.5f;  // from its owner, at first

}  // namespace

Pet2D& Pet2D::Instantiate(Room2D& room, Character2D& owner, Ref<const PetEntity> entity) {
  auto& pet = Entity::Instantiate<Pet2D>(room.CharacterTransform(), GenerateId(), owner.OwnerId(), "Pet");
  try {
    pet._owner = &owner;
    pet._pet = std::move(entity);
    const Vector3 place = owner.Owner().Position();
    pet.SetUp(room, room.NavGrid().TryFindRandomPosition(place, MinDistance, MaxDistance).value_or(place),
              {pet._pet->Outfit, pet._pet->DescriptorId}, Avatar2D::WorldRenderQuality, UsualBehaviour());
  } catch (...) {
    pet.Dispose();
    throw;
  }
  return pet;
}

std::unique_ptr<BehaviourNode> Pet2D::UsualBehaviour() {
  const Animate::Choice any = [](Character2D& self) {
    const auto animation = self.Rig().GetRandomAnimation(CharacterAnimationType::IdleBreak);
    return animation ? animation->Name() : std::string();
  };
  auto lookAround = std::make_unique<Animate>(any, Animate::Options{});
  auto usual = std::make_unique<Selector>();
  usual->Add(std::make_unique<Cooldown>(5, 15, std::move(lookAround)));
  usual->Add(std::make_unique<Animate>("idle", Animate::Options{.loop = true}));
  return usual;
}

void Pet2D::OnThink() {
  constexpr double period = 0.1;
  const double now = Engine::FrameLoop::Current().Time().now;
  if (now < _nextThought) return;
  _nextThought = now + period;
  _mind.Think();
}

void Pet2D::UpdateAttributes(std::span<const CharacterAttribute> attributes) {
  Character2D::UpdateAttributes(attributes);
  _mind.UpdateAttributes(attributes);
}

bool Pet2D::TryMoveTo(Vector3 target, float distance) {
  auto& grid = static_cast<Room2D*>(Room())->NavGrid();
  // Beside its owner, not where they stand.
  if (distance > 0) target = grid.TryFindRandomPosition(target, distance / 2, distance).value_or(target);
  const auto path = FindPath(target);
  if (!path || path->TravelDistance() <= 0) return false;
  Execute(std::make_unique<Move>(path));
  return true;
}

bool Pet2D::TryTeleportTo(Vector3 target) {
  constexpr float reach = 8;
  const auto place = static_cast<Room2D*>(Room())->NavGrid().TryFindClosestPosition(target, reach);
  if (place) Agent().Warp(*place);
  return place.has_value();
}

}  // namespace Vaziza::VirtualWorld
