/*
 * Sets up a pet beside its owner and lets its mind steer it. The tree supplies idling, while the
 * mind calls back through the controller methods to walk or teleport it. The pointer to the idle
 * breaks doubles as the sign that the pet has a will of its own: a pet that stands still has none,
 * and its mind never gets to think.
 */
#include "world2d/characters/Pet2D.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "items/IDescriptors.h"
#include "net/InBackground.h"
#include "world/INavManager.h"
#include "world/Room.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr float MinDistance = 0.5f, MaxDistance = 1.5f;  // from its owner, at first

}  // namespace

Pet2D& Pet2D::Instantiate(VirtualWorld::Room& room, Character2D& owner, Ref<const PetEntity> entity,
                          std::optional<Vector3> worldPosition, bool standsStill) {
  auto& pet = Entity::Instantiate<Pet2D>(room.CharacterTransform(), GenerateId(), owner.OwnerId(), "Pet");
  // The entity is already in the room by now, so a failure further down must dispose it before the
  // error goes on.
  try {
    pet._owner = &owner;
    pet._pet = std::move(entity);
    if (!worldPosition) {
      const Vector3 place = owner.Owner().Position();
      // If no such place is found, it starts right where its owner is.
      worldPosition = room.NavManager()->TryFindRandomPosition(place, MinDistance, MaxDistance).value_or(place);
    }
    const auto kind = FindDescriptor<CharacterDescriptor>(pet._pet->DescriptorId);
    // A kind with a parent uses the parent's skeleton; without a parent, or without a descriptor
    // at hand, the pet's own id serves.
    const auto& skeletonId = kind && !kind->ParentId.empty() ? kind->ParentId : pet._pet->DescriptorId;
    pet.SetUp(room, *worldPosition, {pet._pet->Outfit, skeletonId}, owner.Rig().Quality(),
              standsStill ? std::make_unique<Animate>("idle", Animate::Options{.loop = true}) : pet.UsualBehaviour());
    pet.Look(IsoDirection::FrontRight);
    // It appears with what is known and gets its look later. The pet may be gone before or after
    // the load, hence a handle that is checked both times.
    if (!kind || pet._pet->Outfit.Clothing().empty()) {
      Async::Run([self = Engine::Handle(&pet), entity = pet._pet] {
        return KeepAsking("Pet2D.LoadUsualLook", [=]() -> Task<> {
          if (!self) co_return;
          auto usual = co_await LoadOutfitAsync(entity);
          if (self) self->SetOutfit(std::move(usual));
        });
      });
    }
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
  auto lookAround = std::make_unique<Cooldown>(5, 15, std::make_unique<Animate>(any, Animate::Options{}));
  // The tree owns this node; the plain pointer is kept so that UpdateAttributes can change its
  // limits later.
  _idleBreaks = lookAround.get();
  auto usual = std::make_unique<Selector>();
  // The break is added ahead of the endless idle, as the selector's first choice.
  usual->Add(std::move(lookAround));
  usual->Add(std::make_unique<Animate>("idle", Animate::Options{.loop = true}));
  return usual;
}

void Pet2D::OnThink() {
  constexpr double period = 0.1;
  const double now = Engine::FrameLoop::Current().Time().now;
  if (now < _nextThought || !_idleBreaks) return;
  _nextThought = now + period;
  _mind.Think();
}

void Pet2D::UpdateAttributes(std::span<const CharacterAttribute> attributes) {
  Character2D::UpdateAttributes(attributes);
  _mind.UpdateAttributes(attributes);
  // For a pet that stands still the rates below are not even stored; speeds and the mind have been
  // updated by then.
  if (!_idleBreaks) return;
  using enum CharacterAttributeType;
  for (auto& [type, value] : attributes) {
    if (type == IdleBreakRateMin) _idleBreaks->Minimum = value;
    if (type == IdleBreakRateMax) _idleBreaks->Maximum = value;
    if (type == RunBreakRateMin) _runBreakRateMin = value;
    if (type == RunBreakRateMax) _runBreakRateMax = value;
  }
}

// Until attributes arrive both limits are 0, which means that no break is due.
float Pet2D::RandomRunBreakTime() const { return Engine::RandomBetween(_runBreakRateMin, _runBreakRateMax); }

bool Pet2D::TryMoveTo(Vector3 target, float distance) {
  // Beside its owner, not where they stand.
  if (distance > 0) {
    // A distance of 1 picks a place 0.5 to 1 away from the target; if there is none, the target
    // itself is tried.
    target = Room()->NavManager()->TryFindRandomPosition(target, distance / 2, distance).value_or(target);
  }
  const auto path = FindPath(target);
  // False also when it is there already, so the mind learns that no walk has begun.
  if (!path || path->TravelDistance() <= 0) return false;
  Execute(std::make_unique<Move>(path));
  return true;
}

bool Pet2D::TryTeleportTo(Vector3 target) {
  constexpr float reach = 8;
  const auto place = Room()->NavManager()->TryFindClosestPosition(target, reach);
  // Goes to the closest place within reach, not to the target itself, and drops the present path.
  // Without one it stays and reports false.
  if (place) Agent().Warp(*place);
  return place.has_value();
}

}  // namespace Vaziza::VirtualWorld
