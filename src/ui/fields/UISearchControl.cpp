/*
 * Switches between a folded button and a search field, and passes on what is typed. The buttons
 * and the field's blur lead to SetExpanded, which sets display and focus; changes of the text lead
 * to UpdateQuery, which trims it and updates the label.
 */
#include "ui/fields/UISearchControl.h"

#include "base/Pattern.h"
#include "base/Text.h"
#include "engine/ui/Panel.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISearchControl, UIView)

bool IsSearchable(std::string_view text) {
  // Two such characters must stand side by side; otherwise "ab" is too short and "abc" will do.
  static const Pattern syllables(R"([\p{Han}\p{Hangul}\p{Hiragana}\p{Katakana}]{2})");
  return Utf16Length(text) >= 3 || syllables.Matches(text);
}

void UISearchControl::Bind() {
  auto toggle = [this] { SetExpanded(!IsExpanded()); };
  BindPress(*_collapsed, toggle);
  BindPress(*_backButton, toggle);
  _backButton->SetFocusable(false);  // or the touch folds the control, and the press unfolds it again
  _search->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    UpdateQuery(change.newValue, true);
  }).Keep();
  _search->RegisterCallback<Engine::BlurEvent>([this] {
    // Folding blurs the field, which leads here again. By then _expanded is hidden, so the circle
    // ends.
    if (IsExpanded()) SetExpanded(false);
  }).Keep();
  _search->BlurOnReturn();
  _expanded->SetDisplay(false);
  _queryLabel->SetDisplay(false);
}

void UISearchControl::SetExpanded(bool expanded) {
  // Keeps the control alive if a listener removes it on the way.
  const auto self = Share();
  if (expanded && GetWidthToExpandTo) _expanded->Style().SetWidth(GetWidthToExpandTo());
  _expanded->SetDisplay(expanded);
  _collapsed->SetDisplay(!expanded);
  if (!expanded) _search->Blur();
  if (OnExpandedChange) OnExpandedChange(expanded);
  if (const auto panel = GetPanel(); panel && expanded) {
    panel->ValidateLayout();  // what is not displayed yet cannot have the focus
    _search->Focus();
  }
}

void UISearchControl::ResetQuery() {
  // OnQueryChange isn't called for a reset, but OnExpandedChange is.
  _search->SetValueWithoutNotify({});
  UpdateQuery({}, false);
  SetExpanded(false);
}

void UISearchControl::UpdateQuery(std::string_view text, bool notify) {
  const std::string query(Trim(text));
  _queryLabel->SetDisplay(!query.empty());
  _queryLabel->SetPrelocalizedText(query);
  if (notify && OnQueryChange) OnQueryChange(query);
  SetCheckedPseudoState(!query.empty());
}

}  // namespace Vaziza::UI
