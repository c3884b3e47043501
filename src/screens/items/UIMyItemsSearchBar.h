#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UITextField;

// A search field over a list, with the way out of it.
class UIMyItemsSearchBar : public UIView {
  VIEW(UIMyItemsSearchBar)

 public:
  std::function<void(const std::string& query)> OnQueryChange;  // without blanks around it, as it is typed
  std::function<void()> OnCancelPress;
  void SetQuery(std::string_view query);
  void ResetQuery();  // tells nobody
  void FocusOnSearchField();

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void UpdateQuery(std::string_view query, bool notify);

  BIND(UITextField, _search);
  BIND(VisualElement, _cancelButton);
};

}  // namespace Vaziza::UI
