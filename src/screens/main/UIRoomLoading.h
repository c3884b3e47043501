#pragma once
#include "rooms/LoadingInfo.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// On the way into a room: what it looks like, as far as that is known, and the way back.
class UIRoomLoading : public UIView {
  VIEW(UIRoomLoading)

 public:
  static Ref<UIRoomLoading> Instantiate(const std::optional<LoadingInfo>& info);
  std::function<void()> OnCancel;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _background);
  BIND(Engine::VisualElement, _cancelButton);
  BIND(UIUserThumbnail, _person);
  BIND(Engine::VisualElement, _place);
  BIND(UIImage, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _createdBy);
};

}  // namespace Vaziza::UI
