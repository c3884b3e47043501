#pragma once
#include "base/Usage.h"
#include "native/scripts/Scripts.h"

namespace Vaziza::Lua {

// Says when a world costs the client too much, whoever in it is to blame: scripts, bodies, tweens, texts that wrap.
// So limits of single things need only keep one frame short.
class Watchman {
 public:
  explicit Watchman(State* machine) : _machine(machine) {}

  // After each frame. Gives what the world takes too much of, or null.
  const char* Look();

 private:
  State* const _machine;
  double _worked = SecondsWorked();
  double _late = 0;  // seconds that frames took too long, less what later ones left
  bool _wasTooLarge = false;
};

}  // namespace Vaziza::Lua
