/*
 * Keeps a pet near its owner with a small state machine that each Think moves on by one step. A
 * spawned pet is teleported to its owner and becomes idle. After that Follows comes first: it
 * teleports the pet, sends it after the owner or declines, and an idle pet with nothing to follow
 * may look around. Without an owner nothing happens and the state stays as it is.
 */
#include "world2d/characters/PetAI.h"

#include "engine/FrameLoop.h"
#include "engine/Random.h"

namespace Vaziza::VirtualWorld {

static double Now() { return Engine::FrameLoop::Current().Time().now; }

void PetAI::Think() {
  auto* owner = _pet.PetOwner();
  if (!owner) return;
  switch (_state) {
    case State::Spawned:
      _pet.TryTeleportTo(SomewhereNear(*owner));
      return Enter(State::Idle);
    case State::Idle:
      if (!Follows(*owner)) LookAround(*owner);
      return;
    case State::Follow:
      if (Follows(*owner) || _pet.IsMoving()) return;
      // A target kept from this walk could match the owner's next destination and make Follows
      // decline to set out.
      _followTarget.reset();
      return Enter(State::Idle);
    case State::Wander:
      if (!Follows(*owner) && !_pet.IsMoving()) Enter(State::Idle);
  }
}

void PetAI::Enter(State state) {
  // Entering the present state again is no change, so the time of the next wander is drawn once
  // per arrival in Idle. With a minimum of 0 or less it is infinity, which Now() doesn't reach.
  if (std::exchange(_state, state) == state || state != State::Idle) return;
  _nextWander = _wanderRateMin > 0 ? Now() + Engine::RandomBetween(_wanderRateMin, _wanderRateMax)
                                   : std::numeric_limits<double>::infinity();
}

bool PetAI::MoveTo(Vector3 target, float distance, State state) {
  if (!_pet.TryMoveTo(target, distance)) return false;
  Enter(state);
  return true;
}

Vector3 PetAI::SomewhereNear(ICharacter& owner) const {
  // With the defaults 1 and 3 reach is 2, so places lie 1 to 2 from the owner, inside the 3 beyond
  // which an idle pet sets out.
  const float reach = _followDistanceMin + (_followDistanceMax - _followDistanceMin) / 2;
  const float radius = Engine::RandomBetween(_followDistanceMin, reach);
  const float angle = Engine::RandomBetween(0, 360) * DegreesToRadians;
  return owner.CharacterNode().Position() + Vector3{std::cos(angle), 0, std::sin(angle)} * radius;
}

bool PetAI::Teleports(ICharacter& owner) {
  if (_teleportDistance <= 0 || Length(_pet.Position() - owner.CharacterNode().Position()) < _teleportDistance) return false;
  _pet.TryTeleportTo(SomewhereNear(owner));
  Enter(State::Idle);
  return true;
}

// Whoever walks on is followed anew, until they stay where the pet is heading.
bool PetAI::Follows(ICharacter& owner) {
  if (Teleports(owner)) return true;
  const Vector3 place = owner.CharacterNode().Position();
  if (_state != State::Follow && Length(place - _pet.Position()) <= _followDistanceMax) return false;
  if (_followTarget && Length(*_followTarget - owner.Destination()) <= _followDistanceMin) return false;
  if (!MoveTo(place, std::max(_followDistanceMin, 0.0f), State::Follow)) return false;
  _followTarget = place;
  return true;
}

void PetAI::LookAround(ICharacter& owner) {
  constexpr float shortestWay = 0.5f;
  if (Now() < _nextWander || !_pet.CanWander()) return;
  const Vector3 place = SomewhereNear(owner);
  // A place too near, or a failed move, leaves _nextWander as it was, so the next Think tries
  // another.
  if (Length(place - _pet.Position()) >= shortestWay) MoveTo(place, 0, State::Wander);
}

void PetAI::UpdateAttributes(std::span<const CharacterAttribute> attributes) {
  using enum CharacterAttributeType;
  for (auto& [type, value] : attributes) {
    if (type == PetFollowDistanceMin) _followDistanceMin = value;
    if (type == PetFollowDistanceMax) _followDistanceMax = value;
    if (type == PetWanderRateMin) _wanderRateMin = value;
    if (type == PetWanderRateMax) _wanderRateMax = value;
    if (type == PetTeleportDistance) _teleportDistance = value;
  }
}

}  // namespace Vaziza::VirtualWorld
