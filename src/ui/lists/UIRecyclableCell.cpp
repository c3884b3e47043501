/*
 * Registers the base view class of cells that lists use again.
 */
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRecyclableCell, UIView)

}  // namespace Vaziza::UI
