/*
 * Wraps an engine dropdown that ignores pointer down, and opens it from a press on the whole field
 * instead. The accessors in the header go straight to _dropdown, so OnCreated must have run first.
 */
#include "ui/fields/UIDropdownField.h"

#include "engine/ui/StyleSheet.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDropdownField, UIView)

namespace {

struct PressedDropdownField final : Engine::DropdownField {
  bool OpensOnPointerDown() const override { return false; }
};

}  // namespace

void UIDropdownField::OnCreated() {
  UIView::OnCreated();
  AddToClassList("dropdown-field");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UIDropdownField.css"));
  _dropdown = Engine::Make<PressedDropdownField>();
  Add(_dropdown);
  BindPress(*this, [this] { _dropdown->Open(); });
}

}  // namespace Vaziza::UI
