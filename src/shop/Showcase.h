#pragma once

namespace Vaziza {

class GameItem;

namespace Signals {
struct ShowcaseChanged {};  // that of the local user has another item, or one less
}

Task<std::vector<Ref<GameItem>>> GetShowcaseAsync(std::string userId);  // what that user displays on the profile
Task<> ChangeShowcaseAsync(Ref<const GameItem> item, bool isShown);  // that of the local user

}  // namespace Vaziza
