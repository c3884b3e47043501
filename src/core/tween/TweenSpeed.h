#pragma once
#include <memory>

namespace Vaziza {

class Tween;

// Of all tweens: developers look at them slowly.
void SetTweenSpeed(float speed);
// Of one, with the collection that it becomes a part of: none while that is so.
void StandStillWhile(Tween tween, std::shared_ptr<const bool> isStill);

}  // namespace Vaziza
