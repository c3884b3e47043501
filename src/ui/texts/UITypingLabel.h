#pragma once
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// Who is writing just now: "Ann is typing…". It is there only while somebody does.
class UITypingLabel : public UILabel {
  ELEMENT(UITypingLabel)

 public:
  UITypingLabel() { Clear(); }
  void SetTyping(const std::string& name, bool isTyping);
  void Clear();

 private:
  void Show();

  std::vector<std::string> _names;  // in the order in which they began
};

}  // namespace Vaziza::UI
