#pragma once
#include "core/tween/Tween.h"

namespace Vaziza {

// Plays the movement of something that has just come onto the screen. The frame in which that is styled and laid out
// for the first time may be long, and a tween would skip what it missed: this one begins in the frame after it.
Tween PlayAfterLayout(Tween tween);

}  // namespace Vaziza
