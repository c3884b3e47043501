#pragma once
#include "items/ClosetCategory.h"
#include "items/Spending.h"
#include "shop/ClosetItem.h"
#include "social/FilterTypes.h"

// What is sold in the closet, and a cart for it.
namespace Vaziza::Shop {

struct ClosetShopQuery {
  using SortOption = fbs::networking::socket::shop::closet::SortOption;
  using CurrencyFilter = fbs::networking::socket::shop::closet::ClosetCurrencyFilter;

  std::string CategoryId{}, SubcategoryId{}, Text{};
  std::string PageId{};  // where the page before has ended; empty for the first one
  SortOption SortBy = SortOption::NewestFirst;
  std::vector<ItemRarity> Rarities{};
  CurrencyFilter Currency = CurrencyFilter::All;
  std::vector<FilterTypes::ColorType> Colors{};
  fbs::user::Gender Gender{};
  std::optional<CurrencyCost> MinPrice{}, MaxPrice{};
};
struct ClosetShopItemsResponse {
  std::vector<ClosetItem> Items;
  std::string NextPageId{};
};
struct BuyClosetCartResponse {
  using BuyClosetCartResult = fbs::networking::socket::shop::closet::BuyClosetCartResult;

  BuyClosetCartResult Result{};
  std::vector<ClosetItem> Cart;  // what was bought, or how it is now that it can't be bought like that
};

class ClosetShop final : public ModuleOf<ClosetShop> {
 public:
  Task<std::vector<Ref<const ClosetCategory>>> GetClosetShopCategoriesAsync();
  Task<ClosetShopItemsResponse> GetClosetShopItemsAsync(ClosetShopQuery query);
  Task<std::vector<ClosetItem>> GetCartPricesAsync(std::vector<Ref<const GameItem>> items);
  Task<BuyClosetCartResponse> PurchaseCartAsync(std::vector<ClosetItem> cart);  // without what isn't sold

 private:
  Spending _spending;
};

}  // namespace Vaziza::Shop
