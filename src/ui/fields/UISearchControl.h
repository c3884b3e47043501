#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UITextField;

// Whether it is long enough to be looked for: three letters, or two where one is a syllable or a word, as in Chinese,
// Japanese and Korean.
bool IsSearchable(std::string_view text);

// A button that unfolds into a search field, and shows what was searched for when it is folded again.
class UISearchControl : public UIView {
  VIEW(UISearchControl)

 public:
  std::function<void(const std::string& query)> OnQueryChange;  // without blanks around it, as it is typed
  std::function<void(bool expanded)> OnExpandedChange;
  std::function<float()> GetWidthToExpandTo;  // without, the style sheet decides

  bool IsExpanded() const { return _expanded->IsDisplayed(); }
  void SetExpanded(bool expanded);
  void ResetQuery();

 protected:
  void Bind() override;

 private:
  void UpdateQuery(std::string_view text, bool notify);

  BIND(Engine::VisualElement, _collapsed);
  BIND(Engine::VisualElement, _expanded);
  BIND(UIButton, _backButton);
  BIND(UILabel, _queryLabel);
  BIND(UITextField, _search);
};

}  // namespace Vaziza::UI
