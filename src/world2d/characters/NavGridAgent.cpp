/*
 * Moves a node from point to point along a path, by its own speed or by steps handed to Move.
 * TakeNext chooses each point; a jump halts everything until CompleteJump. A new path is taken up
 * only once the current step is done.
 */
#include "world2d/characters/NavGridAgent.h"

#include "engine/FrameLoop.h"

namespace Vaziza::VirtualWorld {

// Even a carried agent calls Move, with no distance, so that it still takes up new paths and
// jumps.
void NavGridAgent::OnUpdate() { Move(IsCarried ? 0 : Speed * Engine::FrameLoop::Current().Time().delta); }

void NavGridAgent::Move(float way) {
  if (!_path) {  // whoever has stopped between two points doesn't go on to the next one first
    _isUnderWay = false;
    _begun = nullptr;
  }
  while (_path && !_jump) {
    if (_isUnderWay) {
      const Vector3 position = Owner().Position();
      const float left = Length(_next - position);
      // With 0.3 to go and the point 0.1 away, it lands there and spends the other 0.2 on the next
      // one.
      if (left > way) return Owner().SetPosition(position + Normalized(_next - position) * way);
      Owner().SetPosition(_next);
      way -= left;  // the rest of this frame belongs to the next point
      _isUnderWay = false;
    }
    if (IsStopped) return;
    if (!TakeNext()) ClearPath();
  }
}

bool NavGridAgent::TakeNext() {
  constexpr float farthest = 5;  // what is farther away is not walked to
  const auto& nodes = _path->Nodes;
  const Vector3 position = Owner().Position();
  if (_begun == _path) {
    ++_index;
  } else {  // from where it is by now
    const auto nearest = std::ranges::min_element(nodes, {}, [&](auto& node) { return Length(node.Position - position); });
    _index = size_t(nearest - nodes.begin());
    _begun = _path;
    _next = nearest->Position;
    Face(_next);
  }
  if (_index >= nodes.size()) return false;
  // Not before the third node, so a path begun at its first node gets at least one step.
  if (_index >= 2 && Length(_path->Destination() - position) <= StoppingDistance) return false;
  const auto& node = nodes[_index];
  if (Length(node.Position - position) > farthest) {
    Owner().SetPosition(node.Position);
    return true;
  }
  if (node.TravelType == TravelType::JumpUp || node.TravelType == TravelType::JumpDown) {
    _next = node.Position;
    _jump = Jump{position, node.Position};
    return true;
  }
  const Vector3 way = node.Position - position;
  // A point that differs in height alone is passed over; Move asks for the next one.
  if (Length(Vector3{way.x, 0, way.z}) < 1e-5f) return true;
  _next = node.Position;
  _isUnderWay = true;
  Face(_next);
  return true;
}

void NavGridAgent::Face(Vector3 position) {
  const Vector3 way = position - Owner().Position();
  const Vector3 direction = Normalized(Vector3{way.x, 0, way.z});
  if (direction != Vector3()) Owner().SetRotation(Quaternion::LookRotation(direction));
}

void NavGridAgent::Warp(Vector3 position) {
  Owner().SetPosition(position);
  ClearPath();
  _isUnderWay = false;
  _jump.reset();
}

void NavGridAgent::CompleteJump() {
  // The node must already stand where it landed: the end of the way is recognised by position, and
  // any next step starts from there.
  if (_path && Length(_path->Destination() - Owner().Position()) < 1e-5f) ClearPath();
  _jump.reset();
}

}  // namespace Vaziza::VirtualWorld
