/*
 * Passes a haptic on to Vibrator if the user and the device allow it, and logs whatever that
 * throws.
 */
#include "device/Taptic.h"

#include "engine/EngineLog.h"

namespace Vaziza {

void Taptic::PlayHapticFeedback(HapticFeedbackType type) {
  if (!TapticsOn || !Vibrator || type == HapticFeedbackType::None) return;
  try {
    Vibrator(type);
  } catch (...) {
    Engine::LogWarning("Taptic failed to execute: " + Describe(std::current_exception()));
  }
}

}  // namespace Vaziza
