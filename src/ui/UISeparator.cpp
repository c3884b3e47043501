/*
 * Makes a separator view that is bound as soon as it is created and styled from its own sheet,
 * which SetHeight can override.
 */
#include "ui/UISeparator.h"

#include "engine/ui/StyleSheet.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeparator, UIView, {"height", &UISeparator::SetHeight})

Ref<UISeparator> UISeparator::Instantiate() {
  auto separator = Engine::Make<UISeparator>();
  BindHierarchy(separator.get());
  return separator;
}

void UISeparator::OnCreated() {
  UIView::OnCreated();
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/UISeparator.css"));
}

}  // namespace Vaziza::UI
