/*
 * Defines a view with no behaviour of its own beyond UIView.
 */
#include "ui/items/UIMythicalBackground.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMythicalBackground, UIView)

}  // namespace Vaziza::UI
