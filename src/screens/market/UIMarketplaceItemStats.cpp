/*
 * Asks for an item's market prices and shows them when a signal brings them, whoever asked.
 * BindItem starts both, and BindMetadata fills the labels.
 */
#include "screens/market/UIMarketplaceItemStats.h"

#include "net/InBackground.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceItemStats, UIView)

void UIMarketplaceItemStats::BindItem(Shop::MarketplaceItem item, std::function<void()> onEnd) {
  // Listens before it asks, so the answer can't slip by. Binding another item replaces this
  // connection, and prices of the former one are no longer taken. The item is copied here because
  // the request below moves it away.
  _listening = Signal::AddListener<Shop::MarketplacePricesLearned>([this, item](auto& learned) {
    if (learned.Item == item) BindMetadata(learned.Prices);
  });
  RunAsync(
      [item = std::move(item)](Ref<AsyncContext>) {
        return KeepAsking("UIMarketplaceItemStats.BindItem", [&]() -> Task<> {
          co_await Module::Get<MarketplaceManager>().GetListingMetadataAsync(item);  // which tells all
        });
      },
      {.modal = false, .disable = false, .callback = std::move(onEnd)});
}

void UIMarketplaceItemStats::BindMetadata(ListingMetadata metadata) {
  _metadata = std::move(metadata);
  const CurrencyCost none{CurrencyCost::CurrencyType::Gold, -1};  // a price of 0 would be one
  _numOfListingsLabel->SetPrelocalizedText(fmt::to_string(_metadata->ListingsCount));
  _floorPrice->SetCurrency(_metadata->FloorPrice.value_or(none));
  _averagePrice->SetCurrency(_metadata->AveragePrice.value_or(none));
}

}  // namespace Vaziza::UI
