#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// What the local user can change of the avatar.
class UIAvatarMenu : public UIView {
  VIEW(UIAvatarMenu)

 public:
  std::function<void()> OnClosetPress, OnPosePress, OnCameraPress;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(Engine::VisualElement, _closetButton);
  BIND(Engine::VisualElement, _poseButton);
  BIND(Engine::VisualElement, _cameraButton);
};

}  // namespace Vaziza::UI
