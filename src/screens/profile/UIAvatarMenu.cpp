/*
 * Passes presses on the closet, pose and camera buttons to callbacks, which are looked up at press
 * time, so they may be set after Bind or left empty.
 */
#include "screens/profile/UIAvatarMenu.h"

#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAvatarMenu, UIView)

void UIAvatarMenu::Bind() {
  auto bind = [](VisualElement& button, std::function<void()>& action) {
    BindPress(button, [&action] {
      if (action) action();
    });
  };
  bind(*_closetButton, OnClosetPress);
  bind(*_poseButton, OnPosePress);
  bind(*_cameraButton, OnCameraPress);
}

void UIAvatarMenu::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnClosetPress = OnPosePress = OnCameraPress = nullptr;
}

}  // namespace Vaziza::UI
