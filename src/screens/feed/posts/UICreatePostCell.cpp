/*
 * Defines the class of a cell without behaviour of its own.
 */
#include "screens/feed/posts/UICreatePostCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreatePostCell, UIView)

}  // namespace Vaziza::UI
