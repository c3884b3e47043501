#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

enum class HapticFeedbackType : int32_t {
  None, Default, Selection, ImpactLight, ImpactMedium, ImpactHeavy, NotificationSuccess, NotificationWarning,
  NotificationError, Vibrate,
};
ENUM_NAMES(HapticFeedbackType, None, Default, Selection, ImpactLight, ImpactMedium, ImpactHeavy, NotificationSuccess,
           NotificationWarning, NotificationError, Vibrate)

// Short vibrations under the user's finger. Their failures are logged and concern nobody else.
class Taptic {
 public:
  static inline bool TapticsOn = true;  // as the user has set it
  static inline std::function<void(HapticFeedbackType)> Vibrator;  // none: the device cannot, as desktops cannot

  static void PlayHapticFeedback(HapticFeedbackType type);
};

}  // namespace Vaziza
