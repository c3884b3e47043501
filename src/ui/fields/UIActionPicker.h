#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Actions that float over the screen. Whoever covers the screen closes them.
class UIActionPicker : public UIView {
  VIEW(UIActionPicker)

 public:
  static Ref<UIActionPicker> Instance() { return s_instance.lock(); }  // the latest, if any
  VisualElement& Actions() const { return *_actions; }
  void Reset() override;  // without actions
  void Close();

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  inline static std::weak_ptr<UIActionPicker> s_instance;
  BIND(VisualElement, _actions);
};

}  // namespace Vaziza::UI
