#include "screens/market/UIItemsSearch.h"

#include "base/Text.h"
#include "l10n/strings/screens/market.h"
#include "screens/market/MarketplaceItemsProvider.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemsSearch, UIView)

void UIItemsSearch::Bind() { _results->SetCellLayout(UIItemGrid::MakeLayout()); }

// Shorter texts find nothing: what is new stays there.
void UIItemsSearch::UpdateQuery(const std::string& text) {
  const std::string query = Utf16Length(text) < 3 ? "" : text;
  if (query == _query) return _debouncer.Stop();
  if (!_query) return Search(query);
  _debouncer.OnReady = [this, query] { Search(query); };
  _debouncer.Start();
}

void UIItemsSearch::Search(std::string query) {
  _query = query;
  // The page of an item goes on with the list from which it was opened.
  auto found = std::make_shared<MarketplaceItemsProvider>([query](uint8_t page, std::string cursor) {
    return Module::Get<MarketplaceManager>().GetMarketplaceItemsAsync({.Query = query}, page, std::move(cursor));
  });
  found->MakeEmptyCell = [isAll = query.empty()] {
    return UIEmptyState::Instantiate(isAll ? Strings::nothing_here_yet : Strings::no_matching_results);
  };
  _results->SetProvider(std::move(found));
}

}  // namespace Vaziza::UI
