#pragma once
#include "engine/window/InputQueue.h"

namespace Vaziza {

// The back key of a phone, Escape on a keyboard. Views that want it are asked first, the latest of them before the
// others; for all others it closes what lies on top, or leads to the page before. Where there is none the user may want
// to leave.
class BackPressHandler {
 public:
  BackPressHandler();
  void OnBackPressed();  // in the next frame

 private:
  void OnBackPressedInternal();

  Engine::InputAction _key;
  double _lastPress = std::numeric_limits<double>::lowest();
  Ref<bool> _alive = std::make_shared<bool>(true);
};

}  // namespace Vaziza
