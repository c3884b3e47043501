/*
 * Registers both views with their base classes and adds no behaviour.
 */
#include "ui/fields/UINumberWheel.h"

namespace Vaziza::UI {

VIEW_CLASS(UINumberWheel, UINavigationView)
VIEW_CLASS(UINumberWheelCell, UIView)

}  // namespace Vaziza::UI
