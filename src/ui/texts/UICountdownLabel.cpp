/*
 * Defines the element class of a label with its own countdown.
 */
#include "ui/texts/UICountdownLabel.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UICountdownLabel, UILabel)

}  // namespace Vaziza::UI
