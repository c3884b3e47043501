#pragma once
#include "core/tween/Tween.h"
#include "engine/Handle.h"
#include "world/Room.h"

namespace Vaziza::VirtualWorld {

class Character2D;

// A finger that stays on somebody, or their pet, lifts them a little, and opens them once it has stayed long enough.
// Those who only stand there to offer something do that instead.
class LongPress {
 public:
  explicit LongPress(std::function<void(Entity&)> act) : _act(std::move(act)) {}  // on what an indicator offers
  ~LongPress() { Settle(); }
  LongPress(const LongPress&) = delete;

  void Begin(const std::vector<RoomRaycastHit>& hits);
  void Continue();
  void End(bool successful);

 private:
  void Release(float part);
  void Settle();  // back on the floor, at once

  const std::function<void(Entity&)> _act;
  Engine::Handle<Character2D> _character, _lifted;  // under the finger; whom the tweens move
  Tween _rising, _falling;
  double _lastSound = 0;
};

}  // namespace Vaziza::VirtualWorld
