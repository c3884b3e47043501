#include "ui/fields/UISearchControl.h"

#include <unicode/uscript.h>

#include "base/Text.h"
#include "engine/ui/Panel.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISearchControl, UIView)

bool IsSearchable(std::string_view text) {
  constexpr size_t shortest = 3, shortestOfSyllables = 2;
  if (Utf16Length(text) >= shortest) return true;
  size_t syllables = 0;
  while (!text.empty()) {
    auto error = U_ZERO_ERROR;
    const auto script = uscript_getScript(UChar32(TakeCodePoint(text)), &error);
    syllables += script == USCRIPT_HAN || script == USCRIPT_HANGUL || script == USCRIPT_HIRAGANA || script == USCRIPT_KATAKANA;
  }
  return syllables >= shortestOfSyllables;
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
    if (IsExpanded()) SetExpanded(false);
  }).Keep();
  _search->BlurOnReturn();
  _expanded->SetDisplay(false);
  _queryLabel->SetDisplay(false);
}

void UISearchControl::SetExpanded(bool expanded) {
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
