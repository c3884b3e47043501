#pragma once
#include "device/Platform.h"
#include "device/Screen.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

// Whether pages on which one mostly writes may take the keyboard when they open: none comes onto the screen for it and
// covers them. Whoever writes elsewhere already goes on there; whoever came by the keys doesn't.
inline bool IsKeyboardAtHand() {
  return Screen::Panel() && !UITextField::FocusedTextField() && !Platform::Current().SupportsSoftwareKeyboards;
}

}  // namespace Vaziza::UI
