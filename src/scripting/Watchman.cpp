#include "scripting/Watchman.h"

#include <malloc.h>

#include "base/Clock.h"
#include "device/PerformanceManager.h"
#include "engine/window/InputQueue.h"

namespace Vaziza::Lua {

namespace {

bool IsSomebodyWaiting() {  // for the interface: they have just touched it, or something on it moves
  const auto* performance = PerformanceManager::Instance();  // none where there is no interface
  return performance && (performance->CheckPerformanceLevel(PerformanceLevel::Interaction) ||
                         !Engine::InputQueue::Current().Events().empty());
}

}  // namespace

// What a tap leads to takes several frames. They come at once while scripts, and what they set going, leave as much time
// as they took.
void Watchman::BeginFrame() {
  constexpr double longTurn = 0.25;
  const bool isRested = _turn < longTurn || Clock::Current().Seconds() >= _turnEnd + _turn;
  _isScriptsTurn = isRested || !IsSomebodyWaiting();
}

const char* Watchman::Look() {
  // Seconds of work. Frames of the sample worlds take 0.02, the first three or four up to 0.35: together these are four
  // seconds too long on a busy device that is ten times as slow. No single frame, however long, is enough: it may be the
  // client's own.
  constexpr double frame = 1, longest = 3, patience = 8;
  const double worked = SecondsWorked(), took = worked - std::exchange(_worked, worked);
  if (_isScriptsTurn) {
    _turn = took;
    _turnEnd = Clock::Current().Seconds();
  }
  _late = std::max(0.0, _late + std::min(took, longest) - frame);
  if (_late > patience) return "time";
  bool isTooLarge = lm_Lua_IsTooLarge(_machine);
  if (isTooLarge) {  // much may only wait for the collector; the client drops what that finds in the next frame
    lm_Lua_Collect(_machine);
    malloc_trim(0);
    isTooLarge = lm_Lua_IsTooLarge(_machine);
  }
  return std::exchange(_wasTooLarge, isTooLarge) && isTooLarge ? "memory" : nullptr;
}

}  // namespace Vaziza::Lua
