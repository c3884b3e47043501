#pragma once
#include "items/CurrencyCost.h"
#include "items/GameItem.h"

namespace Vaziza {

namespace Shop {

// What somebody would like to have.
struct WishlistItem {
  std::string Id{};  // of the wish
  Ref<const GameItem> Item{};  // one of it
  Clock::Utc AddedAt{};
  std::optional<CurrencyCost> MinPrice{};  // for which somebody sells it; -1: nobody does
  std::string AvailableInGrabId{};

  static Ref<const WishlistItem> Read(const fbs::shop::WishListItem& table);
  bool IsNfi() const { return Item->IsNFI() || Item->IsNFITemplate(); }
};

struct WishlistQuery {
  using SortOption = fbs::networking::socket::shop::SortOption;

  std::string UserId{};  // whose
  std::string Text{};
  SortOption SortBy = SortOption::NewestFirst;
  std::vector<ItemRarity> Rarities{};
  bool ShowClothes = false, ShowFurniture = false, ShowPets = false, ShowEmotes = false;  // none of them: all
  std::optional<CurrencyCost> MinPrice{}, MaxPrice{};
  std::string LastKnownItemId{};  // with the wish of this id ends what is known
};

struct WishlistResponse {
  std::vector<Ref<const WishlistItem>> Items{};
  bool HasMore = false;
};

struct WishlistUpdate {  // the local user's
  Ref<const GameItem> Item;
  Ref<const Shop::WishlistItem> WishlistItem{};  // none: it has been removed
  bool IsAdded() const { return WishlistItem != nullptr; }
};

}  // namespace Shop

class IWishlist {
 public:
  virtual ~IWishlist() = default;
  // Two taps wish once; of opposite wishes, the last one counts. A toast tells the user.
  virtual Task<> AddToWishlist(Ref<const GameItem> item) = 0;
  virtual Task<> RemoveFromWishlist(Ref<const GameItem> item) = 0;
  virtual Task<bool> CheckIfItemIsOnWishlist(Ref<const GameItem> item) = 0;  // asks the servers once in a session
  virtual bool IsItemOnWishlist(const GameItem& item) const = 0;             // as far as is known
  virtual Task<Shop::WishlistResponse> GetWishlist(Shop::WishlistQuery query) = 0;  // a page of anybody's
};

}  // namespace Vaziza
