/*
 * Sets a dice to random sides at ever longer intervals, one step at a time, until the last step
 * sets the result.
 */
#include "world2d/furniture/DiceRoller.h"

#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

void DiceRoller::RollDice(Furniture& dice, int roll) {
  constexpr int sides = 6;
  auto& roller = dice.Owner().GetOrAdd<DiceRoller>();
  if (roll >= 1 && roll <= sides) {
    roller._rolling = Engine::RunRoutine(roller.Roll(dice, roll));
  } else {
    // Ends a roll that is still going, which would otherwise set another side over the default
    // state.
    roller._rolling.Close();
    dice.SetState(FurnitureState::Default);
  }
}

Engine::Routine DiceRoller::Roll(Furniture& dice, int result) {
  constexpr int steps = 16;
  constexpr double duration = 1.5, sharpness = 2 / duration;
  const double start = Engine::FrameLoop::Current().Time().now;
  for (int shown = 0; shown < steps; co_await Engine::NextFrame()) {
    // A spring that never swings beyond its end.
    const double age = sharpness * (Engine::FrameLoop::Current().Time().now - start);
    // Age 0 gives step 0. Rounding lets the curve arrive: from 15.5 on it counts as 16, after
    // about 4 seconds.
    const int step = SaturateRounded<int>(steps * (1 - (1 + age) * std::exp(-age)));
    if (step == shown) continue;
    shown = step;
    dice.SetState(std::to_string(shown == steps ? result : 1 + int(Engine::RandomIndex(6))));
  }
}

}  // namespace Vaziza::VirtualWorld
