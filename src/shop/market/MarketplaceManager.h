#pragma once
#include "items/Spending.h"
#include "shop/market/MarketplaceFilter.h"
#include "shop/market/MarketplaceRecords.h"

namespace Vaziza {

struct ListingMetadata;
namespace Shop {
struct MarketplaceConfiguration;

struct MarketplacePricesLearned {  // whoever asked; lists show them, too
  const MarketplaceItem& Item;
  const ListingMetadata& Prices;
};
}  // namespace Shop

// Where users sell to each other. Two taps buy once, and whoever asked may leave: goods and gold are booked before
// anybody hears of an answer.
class MarketplaceManager final : public ModuleOf<MarketplaceManager> {
 public:
  using MyListingFilter = fbs::shop::MyListingFilter;

  int32_t MinMarketplacePrice() const { return _minMarketplacePrice; }  // that the filter offers, in gold
  int32_t MaxMarketplacePrice() const { return _maxMarketplacePrice; }

  // --- What there is

  Task<Shop::MarketplaceItemsResponse> GetMarketplaceItemsAsync(Shop::MarketplaceFilter filter, uint8_t page,
                                                                std::string searchAfter);
  Task<Shop::MarketplaceListingsResponse> GetListingsAsync(Shop::MarketplaceItem item, uint8_t page);
  Task<ListingMetadata> GetListingMetadataAsync(Shop::MarketplaceItem item);
  Task<Shop::MarketplaceFeatured> GetFeaturedContentAsync();
  Task<Shop::NewlyAvailableItems> GetNewlyAvailableItems(std::string gachaId);
  Task<Shop::MarketplaceItemsResponse> GetHotItemsAsync(uint8_t page);

  // None: somebody else was faster.
  Task<std::optional<Shop::BuyListingResult>> BuyListingAsync(Ref<const Shop::MarketplaceListing> listing);

  // --- What the user sells

  Task<Ref<const Shop::MarketplaceConfiguration>> GetConfigurationAsync();  // none: nobody can sell
  Task<Shop::MyListingsData> GetMyListingsAsync(MyListingFilter filter, std::string query, uint8_t page);
  // In place of an expired one, which has the item already; otherwise it leaves the inventory.
  Task<Ref<const Shop::MyListing>> CreateListingAsync(Ref<const GameItem> item, CurrencyCost price,
                                                      std::string expiredListingId = {});
  Task<Ref<const GameItem>> RemoveListingAsync(std::string listingId);  // what came back; none: it is sold
  Task<std::optional<CurrencyCost>> CollectGoldFromListingAsync(std::string listingId);  // none: nothing was left
  Task<std::optional<CurrencyCost>> CollectAllGoldAsync();
  Task<Shop::RelistItemsResponse> RelistAllItems();

 protected:
  void ReadFields(Engine::DataReader& fields) override;

 private:
  Task<std::optional<CurrencyCost>> Collect(std::vector<std::string> ids);
  void ReportListing(const Shop::MyListing& listing) const;
  Task<> ReportPurchase(Ref<const Shop::MarketplaceListing> listing, Shop::BuyListingResult result) const;
  std::optional<int> KnownFloorPrice(const std::string& itemId) const;

  int32_t _minMarketplacePrice = 1, _maxMarketplacePrice = 1'000'000;
  Spending _spending;
  std::map<std::string, std::optional<CurrencyCost>> _floorPrices;  // by item, as last seen
};

}  // namespace Vaziza
