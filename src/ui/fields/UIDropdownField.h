#pragma once
#include "engine/ui/DropdownField.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// One text out of several. Its menu opens when a press is complete, so that scrolling over the field doesn't open it.
class UIDropdownField : public UIView {
  VIEW(UIDropdownField)

 public:
  std::span<const std::string> Choices() const { return _dropdown->Choices(); }
  void SetChoices(std::vector<std::string> choices) { _dropdown->SetChoices(std::move(choices)); }
  const std::string& Value() const { return _dropdown->Value(); }
  void SetValue(const std::string& value) { _dropdown->SetValue(value); }  // sends a StringChangeEvent

 protected:
  void OnCreated() override;

 private:
  Ref<Engine::DropdownField> _dropdown;
};

}  // namespace Vaziza::UI
