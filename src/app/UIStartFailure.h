#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;

// Says why the program could not start, and lets the user try again. Strings may not have been loaded: then it speaks
// English.
class UIStartFailure : public UIView {
  VIEW(UIStartFailure)

 public:
  void Initialize(const std::exception_ptr& error, std::function<void()> retry);
  int SortOrder() const override { return std::numeric_limits<int>::max(); }

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _message);
  BIND(UIButton, _retry);
};

}  // namespace Vaziza::UI
