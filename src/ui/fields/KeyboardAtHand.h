#pragma once
#include "device/Platform.h"
#include "device/Screen.h"

namespace Vaziza::UI {

// Whether pages on which one mostly writes may take the keyboard when they open: none comes onto the screen for it and
// covers them. Whoever writes elsewhere already goes on there.
inline bool IsKeyboardAtHand() {
  const auto panel = Screen::Panel();
  return panel && !panel->Focus().FocusedElement() && !Platform::Current().SupportsSoftwareKeyboards;
}

}  // namespace Vaziza::UI
