#pragma once
#include "world/Entity.h"

namespace Vaziza::VirtualWorld {

class AnchorTapHandler;
struct FurnitureAnchor;

// A place in a room that one character can take, to sit, lie or stand there.
class Anchor2D final : public Entity {
 public:
  void Bind(const FurnitureAnchor& anchor);  // makes it one of furniture

  const std::string& AvatarAnimation() const { return _avatarAnimation; }
  bool IsSitAnimation() const { return _isSit; }
  bool IsLegacy() const { return _isLegacy; }  // of furniture: servers know it by that and its index
  int Index() const { return _index; }
  bool IsThere() const { return Owner().IsActive(); }  // furniture may have fewer places once it is turned
  Vector3 EnterPosition() const { return Owner().ToWorld(LocalEnterPosition); }  // from where a character steps on it
  Vector3 LocalEnterPosition{0, 0, 1};

 protected:
  void OnStart() override { UpdateHandler(); }
  void OnRoomChanged() override { UpdateHandler(); }

 private:
  void UpdateHandler();

  Engine::Handle<AnchorTapHandler> _tapHandler;
  std::string _avatarAnimation = "sit";
  bool _isSit = false, _isLegacy = false;
  int _index = 0;
};

// The place of that number on an entity, as servers name it; none if there is none.
Anchor2D* TryGetAnchor(const EntityCollection& entities, ObjectId id, int index);

}  // namespace Vaziza::VirtualWorld
