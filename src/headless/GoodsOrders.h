#pragma once
#include "headless/Orders.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "social/inbox/Gift.h"

namespace Vaziza {

namespace Shop {
struct MarketplaceListing;
}

void MustPay(const CurrencyCost& cost);   // throws if the user can't

Task<IInventoryManager::ItemList> ReadBelongings();  // with boxes
// So many that are not in use; pets by their own id, too. None, or throws, if the user has none.
Task<Ref<Item>> FindOwnedItem(std::string id, int32_t count, std::function<bool(const Item&)> condition);
Task<Ref<Item>> OwnedItem(std::string id, int32_t count = 1, std::function<bool(const Item&)> condition = {});
inline bool CanBeGivenAway(const Item& item) { return item.IsTradable() && !item.IsLocked(); }

// What one buys, wins, sells, opens and claims.
class GoodsOrders final : public OrdersInTurn {
 public:
  explicit GoodsOrders(Changes& turns);

 private:
  using Listing = Ref<const Shop::MarketplaceListing>;

  void AddShop();
  void AddLuck();
  void AddMarket();
  void AddGifts();

  Task<std::string> KnowMarket(std::string itemId);
  static Task<std::string> KnowListings();
  Task<> ClaimGift(std::string giftId);
  Task<> Exchange(std::string giftId, std::string itemId);

  std::map<std::string, Listing> _market;  // as it was seen last
  Inbox::Giftables _opened;                // out of wrapped gifts
  Connection _listening;
};

}  // namespace Vaziza
