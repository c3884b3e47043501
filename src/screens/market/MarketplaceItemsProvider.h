#pragma once
#include "shop/market/MarketplaceRecords.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

// Items that users sell, as cards with their lowest price. A press opens the one's page, from which one swipes to the
// others of the list.
class MarketplaceItemsProvider final : public UICollectionSkeletonAsyncProvider<Shop::MarketplaceItem> {
 public:
  using Fetcher = std::function<Task<Shop::MarketplaceItemsResponse>(uint8_t page, std::string cursor)>;
  explicit MarketplaceItemsProvider(Fetcher fetch);
  explicit MarketplaceItemsProvider(std::vector<Shop::MarketplaceItem> items);  // all that there are

  Event<> Loaded;  // a page has come, or has not
  std::function<Ref<UIView>()> MakeEmptyCell{};
  void LeaveOutSoldOut();  // what nobody sells any more since it was listed

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 20; }
  void Bind(UIView& cell, int index) override;
  Ref<UIView> EmptyCell() override { return MakeEmptyCell ? MakeEmptyCell() : nullptr; }
  void OnLoadingFinished(bool success) override;

  const Fetcher _fetch;
  std::set<std::string> _soldOut;
  Connection _listening;
};

}  // namespace Vaziza::UI
