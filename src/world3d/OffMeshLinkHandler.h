#pragma once
#include "base/EnumNames.h"
#include "engine/scene/Node.h"

namespace Vaziza {

enum class OffMeshLinkMoveType { None, Custom, Walk, Jump, Teleport };
ENUM_NAMES(OffMeshLinkMoveType, None, Custom, Walk, Jump, Teleport)

// On a link between two parts of the ground: how avatars cross it.
class OffMeshLinkHandler final : public Engine::Component {
 public:
  OffMeshLinkMoveType MoveType() const { return _moveType; }
  float SpeedMultiplier() const { return _speedMultiplier; }
  float HeightMultiplier() const { return _heightMultiplier; }

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;

 private:
  OffMeshLinkMoveType _moveType = OffMeshLinkMoveType::Jump;
  float _speedMultiplier = 1, _heightMultiplier = 1;
};

}  // namespace Vaziza
