/*
 * Passes on what is typed in a search field, without the spaces around it, and is checked while
 * something is left of it. Typing, SetQuery and ResetQuery all meet in UpdateQuery, but a reset
 * tells no listener.
 */
#include "screens/items/UIMyItemsSearchBar.h"

#include "base/Text.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsSearchBar, UIView)

void UIMyItemsSearchBar::Bind() {
  _search->BlurOnReturn();
  _search->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) { UpdateQuery(change.newValue, true); }).Keep();
  BindPress(*_cancelButton, [this] {
    if (OnCancelPress) OnCancelPress();
  });
}

void UIMyItemsSearchBar::SetQuery(std::string_view query) {
  // Set without notifying, so that the query is reported once, by the call below.
  _search->SetValueWithoutNotify(std::string(Trim(query)));
  UpdateQuery(query, true);
}

void UIMyItemsSearchBar::ResetQuery() {
  _search->SetValueWithoutNotify("");
  UpdateQuery("", false);
}

void UIMyItemsSearchBar::UpdateQuery(std::string_view query, bool notify) {
  const std::string trimmed(Trim(query));
  // Judged after trimming: a query of spaces only counts as empty.
  SetCheckedPseudoState(!trimmed.empty());
  if (notify && OnQueryChange) OnQueryChange(trimmed);
}

void UIMyItemsSearchBar::FocusOnSearchField() { _search->Focus(); }

void UIMyItemsSearchBar::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnQueryChange = nullptr;
  OnCancelPress = nullptr;
}

}  // namespace Vaziza::UI
