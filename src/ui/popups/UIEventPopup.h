#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// A view that may have to stay where it is: then a tap beside it does nothing.
class IEventPopup {
 public:
  virtual ~IEventPopup() = default;
  virtual bool CanDismiss() const { return true; }
};

// Shows an event's view over the three-dimensional world. Its parent is seen only meanwhile.
class UIEventPopup : public UIView {
  VIEW(UIEventPopup)

 public:
  static void Open(Ref<UIView> content, Engine::VisualElement& parent, std::function<void()> onClosed = {});
  static void Close(const Engine::VisualElement& element);  // the one around it
  static bool InInEventPopup(const Engine::VisualElement& element) {
    return element.GetFirstAncestor<UIEventPopup>() != nullptr;
  }
  void Close();

  void ForgetCallbacks() override;

 private:
  std::function<void()> _onClosed;
};

}  // namespace Vaziza::UI
