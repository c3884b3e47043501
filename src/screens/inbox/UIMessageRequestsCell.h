#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UILabel;

// Above the conversations: how many others want to talk with the user.
class UIMessageRequestsCell : public UIRecyclableCell {
  VIEW(UIMessageRequestsCell)

 public:
  void Show(int requests, int unreadRequests);

 private:
  BIND(UILabel, _messageCount);
  BIND(VisualElement, _badge);
};

}  // namespace Vaziza::UI
