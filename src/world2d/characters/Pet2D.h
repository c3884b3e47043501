#pragma once
#include "world2d/characters/Character2D.h"
#include "world2d/characters/PetAI.h"

namespace Vaziza {
class PetEntity;
}

namespace Vaziza::VirtualWorld {

// What somebody has brought along into a room. It stays near them.
class Pet2D final : public Character2D, private IPetController {
 public:
  // Near its owner, unless it has a place. In pictures it stands still.
  static Pet2D& Instantiate(VirtualWorld::Room& room, Character2D& owner, Ref<const PetEntity> pet,
                            std::optional<Vector3> worldPosition = {}, bool standsStill = false);

  const Ref<const PetEntity>& Pet() const { return _pet; }
  float Height() const override { return 0.5f; }
  void UpdateAttributes(std::span<const CharacterAttribute> attributes) override;
  void ComeToOwner() { _mind.ComeToOwner(); }

 private:
  std::unique_ptr<BehaviourNode> UsualBehaviour();
  void OnThink() override;
  float RandomRunBreakTime() const override;

  ICharacter* PetOwner() const override { return _owner.Get(); }
  Vector3 Position() const override { return Owner().Position(); }
  bool IsMoving() const override { return Character2D::IsMoving(); }
  bool CanWander() const override { return !IsMoving(); }
  bool TryMoveTo(Vector3 target, float distance) override;
  bool TryTeleportTo(Vector3 target) override;

  Engine::Handle<Character2D> _owner;
  Ref<const PetEntity> _pet;
  PetAI _mind{*this};
  Cooldown* _idleBreaks = nullptr;  // none: it stands still
  float _runBreakRateMin = 0, _runBreakRateMax = 0;  // seconds
  double _nextThought = 0;
};

}  // namespace Vaziza::VirtualWorld
