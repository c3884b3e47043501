#pragma once
#include "device/Platform.h"
#include "device/Screen.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza::UI {

// Whether pages on which one mostly writes may take the keyboard when they open: none comes onto the screen for it and
// covers them. Whoever writes elsewhere already goes on there, unless a popup has come over it; whoever came by the keys
// doesn't.
inline bool IsKeyboardAtHand() {
  if (!Screen::Panel() || Platform::Current().SupportsSoftwareKeyboards) return false;
  const auto* field = UITextField::FocusedTextField();
  return !field || DialogOver(*field);
}

}  // namespace Vaziza::UI
