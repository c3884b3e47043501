#pragma once

namespace Vaziza {

class GameItem;

// Asks whether a pet shall go for good, and sells it. Whoever shows it closes when it has gone.
void RecyclePet(Ref<const GameItem> pet, std::function<void()> onGone);

}  // namespace Vaziza
