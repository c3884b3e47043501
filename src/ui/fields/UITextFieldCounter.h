#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UITextField;

// How many characters are left before the limit of a text field.
class UITextFieldCounter : public UIView {
  VIEW(UITextFieldCounter)

 public:
  void BindTextField(const Ref<UITextField>& field);
  void ForceUpdate();  // the limit has changed

 protected:
  void OnDispose() override;

 private:
  BIND(UILabel, _label);
  Ref<UITextField> _textField;
  Connection _changes;
};

}  // namespace Vaziza::UI
