#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Message;
}

namespace Vaziza::UI {

// Below a message: how many have reacted with what. A long press tells who.
class UIContentReactions : public UIView {
  VIEW(UIContentReactions)

 public:
  std::function<void(const std::string& reactionId)> OnSelect;  // empty: another one
  void Show(const Ref<Inbox::Message>& message);
  void ForgetCallbacks() override;
};

}  // namespace Vaziza::UI
