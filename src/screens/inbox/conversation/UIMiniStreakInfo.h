#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UILabel;

// On how many days in a row. A tap tells more.
class UIMiniStreakInfo : public UIView {
  VIEW(UIMiniStreakInfo)

 public:
  void Setup(const Ref<Inbox::Conversation>& conversation);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _label);
  BIND(Engine::VisualElement, _riskIcon);
  Ref<Inbox::Conversation> _conversation;
};

}  // namespace Vaziza::UI
