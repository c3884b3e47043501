#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// In a list of one's own posts: the place of the next one.
class UICreatePostCell final : public UIView {
  VIEW(UICreatePostCell)
};

}  // namespace Vaziza::UI
