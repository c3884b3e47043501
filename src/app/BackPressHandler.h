#pragma once
#include "engine/window/InputQueue.h"
#include "ui/UIView.h"

namespace Vaziza {

// The back key of a phone, Escape on a keyboard. Whoever is on the screen is asked, the latest first: views, then the
// main screen below them. When nobody has use for it the user may want to leave.
class BackPressHandler {
 public:
  BackPressHandler();
  void OnBackPressed();  // in the next frame

 private:
  void OnBackPressedInternal();

  Engine::InputAction _key;
  Weak<UI::UIView> _quitConfirmationPopup;
  Ref<bool> _alive = std::make_shared<bool>(true);
};

}  // namespace Vaziza
