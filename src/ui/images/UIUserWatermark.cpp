/*
 * Registers a view that adds no behaviour to UIView.
 */
#include "ui/images/UIUserWatermark.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserWatermark, UIView)

}  // namespace Vaziza::UI
