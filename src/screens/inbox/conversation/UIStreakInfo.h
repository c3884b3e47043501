#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UILabel;

// A streak with its beginning, as a line among the settings of a conversation.
class UIStreakInfo : public UIView {
  VIEW(UIStreakInfo)

 public:
  void Setup(const Ref<Inbox::Conversation>& conversation);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _duration);
  BIND(UILabel, _startDate);
  BIND(VisualElement, _riskIcon);
  BIND(UILabel, _restoreIt);
  Ref<Inbox::Conversation> _conversation;
};

}  // namespace Vaziza::UI
