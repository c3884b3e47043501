#pragma once

namespace Vaziza {

// Of all tweens: developers look at them slowly.
void SetTweenSpeed(float speed);

}  // namespace Vaziza
