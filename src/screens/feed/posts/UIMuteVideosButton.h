#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Whether films are heard, everywhere in the program.
class UIMuteVideosButton : public UIView {
  VIEW(UIMuteVideosButton)

 public:
  std::function<void()> OnToggled;
  static std::string_view Icon();
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowIcon();

  BIND(Engine::VisualElement, _muteIcon);
};

}  // namespace Vaziza::UI
