#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::VirtualWorld {

class Furniture;

// Shows one side of a dice after the other, ever slower, until the right one lies on top.
class DiceRoller final : public Engine::Component {
 public:
  static void RollDice(Furniture& dice, int roll);  // 1 to 6; any other puts it back as it was

 private:
  Engine::Routine Roll(Furniture& dice, int result);
  Connection _rolling;
};

}  // namespace Vaziza::VirtualWorld
