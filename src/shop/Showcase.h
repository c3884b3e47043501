#pragma once

namespace Vaziza {

class GameItem;

namespace Signals {
struct ShowcaseChanged {  // that of the local user has another item, or one less
  Ref<const GameItem> Item;
  bool Added = false;
};
}  // namespace Signals

Task<std::vector<Ref<GameItem>>> GetShowcaseAsync(std::string userId);  // what that user displays on the profile
// That of the local user. Of opposite wishes the last one counts.
Task<> ChangeShowcaseAsync(Ref<const GameItem> item, bool isShown);
bool IsInShowcase(const GameItem& item);  // that of the local user, as last heard

}  // namespace Vaziza
