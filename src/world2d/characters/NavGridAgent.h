#pragma once
#include "engine/scene/Node.h"
#include "world2d/NavGrid.h"

namespace Vaziza::VirtualWorld {

// Walks its node along ways through a room. Before a jump it waits: whoever shows the character moves it across, and says
// when it has landed.
class NavGridAgent final : public Engine::Behaviour {
 public:
  struct Jump {
    Vector3 Start, End;
  };

  float Speed = 1;            // units a second
  float StoppingDistance = 0;  // it may stop so far from the end of its way
  bool IsStopped = false;      // it waits at the next point
  bool IsCarried = false;      // it goes by Move alone

  bool HasPath() const { return _path != nullptr; }
  const Ref<const NavGridPath>& Path() const { return _path; }
  void SetPath(const Ref<const INavPath>& path) { _path = std::dynamic_pointer_cast<const NavGridPath>(path); }
  void ClearPath() { _path = nullptr; }
  void Warp(Vector3 position);
  void Move(float way);  // so far along its path
  Vector3 NextPosition() const { return _next; }

  const std::optional<Jump>& PendingJump() const { return _jump; }
  void CompleteJump();

 protected:
  void OnUpdate() override;

 private:
  bool TakeNext();  // false at the end of the way
  void Face(Vector3 position);

  Ref<const NavGridPath> _path, _begun;  // the way, and the one that the index belongs to
  size_t _index = 0;
  Vector3 _next;
  bool _isUnderWay = false;  // to that point
  std::optional<Jump> _jump;
};

}  // namespace Vaziza::VirtualWorld
