#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// The emojis that the user takes most often, and a way to all others. For the top of action sheets.
class UIQuickReactionPicker : public UIView {
  VIEW(UIQuickReactionPicker)

 public:
  static Ref<UIQuickReactionPicker> Instantiate(std::function<void(const std::string& reactionId)> onSelected);
};

}  // namespace Vaziza::UI
