#pragma once
#include "core/Signal.h"
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
class Message;
struct VoiceCall;
}  // namespace Vaziza::Inbox

namespace Vaziza::UI {

class UIMessageCard;

// A call of a conversation: who is in it, how long the user has been talking, how long it was.
class UIVoiceCallCellContent : public UIView {
  VIEW(UIVoiceCallCellContent)

 public:
  void Show(const Inbox::Message& message, Ref<Inbox::Conversation> conversation);

 protected:
  void OnDisplayBegin() override;

 private:
  void Update();
  bool HasEnded() const;
  std::string About() const;

  BIND(UIMessageCard, _card);
  std::string _callId;
  Ref<Inbox::Conversation> _conversation;
  Ref<const Inbox::VoiceCall> _call;  // none: not loaded
  Connection _following;
};

}  // namespace Vaziza::UI
