#pragma once
#include "base/Usage.h"
#include "native/scripts/Scripts.h"

namespace Vaziza::Lua {

// Says when a world costs the client too much, whoever in it is to blame: scripts, bodies, tweens, texts that wrap.
// So limits of single things need only keep one frame short. Where frames are long, though not too long, scripts take
// turns with whoever uses the client.
class Watchman {
 public:
  explicit Watchman(State* machine) : _machine(machine) {}

  void BeginFrame();  // once its input is there
  bool IsScriptsTurn() const { return _isScriptsTurn; }
  // After each frame. Gives what the world takes too much of, or null.
  const char* Look();

 private:
  State* const _machine;
  double _worked = SecondsWorked();
  double _late = 0;  // seconds that frames took too long, less what later ones left
  bool _wasTooLarge = false;
  bool _isScriptsTurn = true;
  double _turn = 0, _turnEnd = 0;  // how long the last one was, and when it was over
};

}  // namespace Vaziza::Lua
