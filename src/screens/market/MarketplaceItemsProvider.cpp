/*
 * Feeds a list of cards with marketplace items, page by page from a fetcher, and keeps their
 * prices current. A price signal changes the item in place and notes it in _soldOut if it lost its
 * price; LeaveOutSoldOut later removes such items. A pressed card hands this same provider to the
 * item's page, so both work on one list.
 */
#include "screens/market/MarketplaceItemsProvider.h"

#include "commands/Main.h"
#include "items/ShopAttributes.h"
#include "screens/market/UIMarketplacePagedItem.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/items/UIItemCardRecyclable.h"

namespace Vaziza::UI {

using Shop::MarketplaceItem;

// What is bought or taken back on a page above has another price here. If nobody sells it any more it keeps its place
// as long as one is swiping through them.
MarketplaceItemsProvider::MarketplaceItemsProvider(Fetcher fetch) : _fetch(std::move(fetch)) {
  _listening = Signal::AddListener<Shop::MarketplacePricesLearned>([this](auto& learned) {
    const auto found = std::ranges::find(Items(), learned.Item);
    // An unchanged price stops here too, so an item that was listed without a price is not noted
    // as sold out.
    if (found == Items().end() || found->FloorPrice == learned.Prices.FloorPrice) return;
    if (!learned.Prices.FloorPrice) _soldOut.insert(found->Item->Id);
    UpdateItem(static_cast<int>(found - Items().begin()), [&](MarketplaceItem item) {
      item.FloorPrice = learned.Prices.FloorPrice;
      return item;
    });
  });
}

MarketplaceItemsProvider::MarketplaceItemsProvider(std::vector<MarketplaceItem> items)
    : MarketplaceItemsProvider([items = std::move(items)](uint8_t, std::string) -> Task<Shop::MarketplaceItemsResponse> {
        // The items are copied and not moved, so that a later fetch finds them again.
        co_return Shop::MarketplaceItemsResponse{.Items = items};
      }) {}

void MarketplaceItemsProvider::LeaveOutSoldOut() {
  // Both conditions are needed: what has been offered again has a price and stays, and so does
  // what had none from the start.
  RemoveItems([this](auto& item) { return !item.FloorPrice && _soldOut.contains(item.Item->Id); });
  _soldOut.clear();
}

Task<MarketplaceItemsProvider::Result> MarketplaceItemsProvider::FetchPageAsync(PageRequest page) {
  constexpr int lastPage = std::numeric_limits<uint8_t>::max();  // that can be asked for
  auto answer = co_await _fetch(static_cast<uint8_t>(page.Index), page.Cursor);
  // The index is sent as one byte. After page 255 the next would wrap to 0 and bring the first
  // page again, so the list ends there whatever the answer says.
  co_return PrefetchResult(std::move(answer.Items), answer.HasMore && page.Index < lastPage,
                           std::move(answer.LastElasticSearchIndex));
}

Ref<UIView> MarketplaceItemsProvider::AsyncCellForIndex(int) {
  return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::Cost |
                                           UIItemCardOptions::HighImageQuality);
}

Ref<UIView> MarketplaceItemsProvider::SkeletonCell() {
  auto cell = Engine::Make<UIView>();
  cell->AddToClassList("marketplace-item-skeleton");
  cell->AddToClassList("skeleton-animatable");
  return cell;
}

void MarketplaceItemsProvider::Bind(UIView& cell, int index) {
  auto& card = static_cast<UIItemCardRecyclable&>(cell);
  const auto& item = Items().at(static_cast<size_t>(index));
  card.BindMarketplaceItem(item.Item, item.FloorPrice, item.IsNFI);
  card.OnPress = [this, &card] {
    // The place is looked up at the press, since removed items may have moved the card from the
    // index it was bound to. It is -1 without a list, and the press then does nothing.
    const int place = Cells() ? Cells()->IndexOf(card) : -1;
    const auto self = std::static_pointer_cast<MarketplaceItemsProvider>(shared_from_this());
    if (place >= 0) ScheduleCommand(PushToCurrentNavigationStack{UIMarketplacePagedItem::Instantiate(place, self)});
  };
}

void MarketplaceItemsProvider::OnLoadingFinished(bool success) {
  UICollectionSkeletonAsyncProvider::OnLoadingFinished(success);
  // Sent after the base class has finished, and after a failure as well.
  Loaded.Send();
}

}  // namespace Vaziza::UI
