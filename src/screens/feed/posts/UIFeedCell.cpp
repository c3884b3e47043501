/*
 * Defines both cell classes and drops OnPress with the base's callbacks.
 */
#include "screens/feed/posts/UIFeedCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedCell, UIRecyclableCell)
VIEW_CLASS(UIFeedSkeletonCell, UIView)

void UIFeedCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnPress = nullptr;
}

}  // namespace Vaziza::UI
