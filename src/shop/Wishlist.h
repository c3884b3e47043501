#pragma once

namespace Vaziza {

class GameItem;

struct WishlistPage {
  std::vector<Ref<GameItem>> Items;
  std::string LastId;  // for the next page
  bool HasMore;
};

// What somebody would like to have, the newest first.
Task<WishlistPage> GetWishlistAsync(std::string userId, std::optional<std::string> lastId);
Task<> ChangeWishlistAsync(Ref<const GameItem> item, bool isWished);  // that of the local user

}  // namespace Vaziza
