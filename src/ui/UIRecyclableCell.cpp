/*
 * Ties the cell class to UIView; UIScrollPickerCell builds on it.
 */
#include "ui/UIRecyclableCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRecyclableCell, UIView)

}  // namespace Vaziza::UI
