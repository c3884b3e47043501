#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UILabel;

// In the header of a conversation: begins its call, or leads to the one that is running. Those who may not call have
// none.
class UIVoiceCallJoinButton : public UIView {
  VIEW(UIVoiceCallJoinButton)

 public:
  void Show(const Ref<Inbox::Conversation>& conversation);  // none: it begins with the call
  std::function<void()> OnPress;                            // after the rules of calls have been read

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Update();

  BIND(UILabel, _titleLabel);
  Ref<Inbox::Conversation> _conversation;
  Connection _listening;
};

}  // namespace Vaziza::UI
