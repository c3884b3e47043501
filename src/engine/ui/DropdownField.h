#pragma once
#include "engine/ui/TextElement.h"

namespace Vaziza::Engine {

// One text out of several. Its menu opens over all that the interface has on the panel, and closes when it is taken away.
class DropdownField : public BindableElement {
  ELEMENT(DropdownField)

 public:
  static constexpr std::string_view UssClassName = "dropdown-element";
  static constexpr std::string_view InputUssClassName = "dropdown-element__input";
  static constexpr std::string_view TextUssClassName = "dropdown-element__text";
  static constexpr std::string_view ArrowUssClassName = "dropdown-element__arrow";
  static constexpr std::string_view MenuUssClassName = "dropdown-menu";  // of the open menu
  static constexpr std::string_view MenuContainerUssClassName = "dropdown-menu__container";
  static constexpr std::string_view MenuItemUssClassName = "dropdown-menu__item";

  DropdownField();

  std::span<const std::string> Choices() const { return _choices; }
  void SetChoices(std::vector<std::string> choices) { _choices = std::move(choices); }
  const std::string& Value() const { return _text->Text(); }
  void SetValue(const std::string& value);  // sends a StringChangeEvent
  void SetValueWithoutNotify(const std::string& value) { _text->SetText(value); }
  int Index() const;  // -1 if the value is none of the choices
  void SetIndex(int index);

  void Open();  // by itself it opens on pointer-down
  void Close();
  static DropdownField* Current() {  // whose menu is open; mostly none
    const auto current = s_current.lock();  // its panel holds it
    return current && current->IsOpen() ? current.get() : nullptr;
  }
  bool IsOpen() const { return _menu && _menu->PhysicalParent(); }

 protected:
  // Whether a pointer that goes down opens the menu.
  virtual bool OpensOnPointerDown() const { return true; }

 private:
  class Items;
  static inline Weak<DropdownField> s_current;
  std::vector<std::string> _choices;
  Ref<Label> _text;
  Ref<VisualElement> _menu;
};

}  // namespace Vaziza::Engine
