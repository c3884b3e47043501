#pragma once
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterRig.h"

namespace Vaziza::VirtualWorld {

// A pet as that which steers it sees it, in isometric rooms and in worlds.
class IPetController {
 public:
  virtual ~IPetController() = default;
  virtual ICharacter* PetOwner() const = 0;  // none: nobody steers it
  virtual Vector3 Position() const = 0;
  virtual bool IsMoving() const = 0;
  virtual bool CanWander() const = 0;  // it has nothing better to do
  virtual bool TryMoveTo(Vector3 target, float distance) = 0;  // so near to it will do
  virtual bool TryTeleportTo(Vector3 target) = 0;
};

// Keeps a pet near its owner: it follows when they leave, and looks around when they stay.
class PetAI {
 public:
  explicit PetAI(IPetController& pet) : _pet(pet) {}
  void Think();  // some times a second
  void UpdateAttributes(std::span<const CharacterAttribute> attributes);
  void ComeToOwner() { _state = State::Spawned; }  // at once, however far away they are

 private:
  enum class State { Spawned, Idle, Follow, Wander };

  void Enter(State state);
  bool MoveTo(Vector3 target, float distance, State state);
  Vector3 SomewhereNear(ICharacter& owner) const;
  bool Teleports(ICharacter& owner);
  bool Follows(ICharacter& owner);
  void LookAround(ICharacter& owner);

  IPetController& _pet;
  float _followDistanceMin = 1, _followDistanceMax = 3;
  float _wanderRateMin = 8, _wanderRateMax = 15;  // seconds; 0: it never does
  float _teleportDistance = 20;                   // 0: the same
  double _nextWander = 0;
  State _state = State::Spawned;
  std::optional<Vector3> _followTarget;  // where the owner was when it last set out
};

}  // namespace Vaziza::VirtualWorld
