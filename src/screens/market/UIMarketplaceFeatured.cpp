/*
 * Fills a marketplace page from a single answer and builds the item lists that open from it. Bind
 * hides the sections, OnDisplayBegin asks when the page is stale, and LoadFeatured decides which
 * sections the answer deserves. Presses schedule a push of a page made by HotItems or OfGacha. The
 * first lets its provider ask page by page, while the second loads one answer and hands over the
 * finished items.
 */
#include "screens/market/UIMarketplaceFeatured.h"

#include "commands/Main.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/market.h"
#include "net/InBackground.h"
#include "screens/market/MarketplaceItemsProvider.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceFeatured, UIView)
VIEW_CLASS(UIMarketplaceItemList, UINavigationView)

void UIMarketplaceFeatured::Bind() {
  // Which section has content is known only after an answer, so until then neither a heading nor
  // the message about nothing may show.
  _hotSection->SetDisplay(false);
  _newSection->SetDisplay(false);
  _nothing->SetDisplay(false);
  BindPress(*_seeAllButton,
            [] { ScheduleCommand(PushToCurrentNavigationStack{UIMarketplaceItemList::HotItems()}); });
  _pullToRefresh->OnRefresh = [this] { LoadData(true); };
  AddStaleListener<Signals::InventoryUpdated>();  // what was bought is somewhere else now, and what is left has another price
}

void UIMarketplaceFeatured::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The spinner shows until a first answer has come. Later reloads leave the old content standing
  // and replace it quietly.
  if (IsStale()) LoadData(!_isKnown);
}

void UIMarketplaceFeatured::Reset() {
  ScrollToBeginning(*this);
  LoadData(true);
}

void UIMarketplaceFeatured::LoadData(bool isAwaited) {
  if (isAwaited) _pullToRefresh->SetRefreshing(true);
  RunAsync([this](Ref<AsyncContext>) { return KeepAsking("UIMarketplaceFeatured", [this] { return LoadFeatured(); }); },
           {.modal = false, .disable = false, .callback = [this] {
              if (!IsDisposed()) _pullToRefresh->SetRefreshing(false);
            }});
}

Task<> UIMarketplaceFeatured::LoadFeatured() {
  const auto featured = co_await Module::Get<MarketplaceManager>().GetFeaturedContentAsync();
  // The view may have been disposed during the wait, so this comes before anything of it is
  // touched.
  if (IsDisposed()) co_return;
  EndLoading();
  _isKnown = true;
  constexpr size_t fewest = 24;  // fewer look as if nobody came
  // With 23 hot items and no gachas only the empty message shows; with 23 and one gacha only the
  // new section; with 24 the hot section appears.
  const bool isFull = featured.HotItems.size() >= fewest;
  _hotSection->SetDisplay(isFull);
  if (isFull) _hotItems->SetProvider(std::make_shared<MarketplaceItemsProvider>(featured.HotItems));
  _newSection->SetDisplay(!featured.Gachas.empty());
  _nothing->SetDisplay(!isFull && featured.Gachas.empty());
  // A reload comes through here again, and without this its banners would be added below the
  // earlier ones.
  ClearAndDisposeChildren(*_newCollections);
  for (auto& gacha : featured.Gachas) {
    auto banner = UIShopBannerCell::Instantiate();
    const auto image = gacha.BannerImageUrl.empty() ? gacha.PrimaryImageUrl : gacha.BannerImageUrl;
    // The id is copied because the answer is gone by the time somebody presses.
    banner->BindBanner(image, gacha.BackgroundColor, gacha.Title, [id = gacha.Id] {
      ScheduleCommand(PushToCurrentNavigationStack{UIMarketplaceItemList::OfGacha(id)});
    });
    _newCollections->Add(banner);
  }
}

// --- Lists of their own

Ref<UIMarketplaceItemList> UIMarketplaceItemList::HotItems() {
  auto page = UIView::Instantiate<UIMarketplaceItemList>();
  page->NavigationItem().SetTitle(Strings::hot_items);
  page->_banner->SetDisplay(false);
  page->_cells->SetCellLayout(UIItemGrid::MakeLayout());
  // The provider gets a function instead of items and calls it with the index of the page it
  // needs.
  page->_cells->SetProvider(std::make_shared<MarketplaceItemsProvider>(
      [](uint8_t index, auto) { return Module::Get<MarketplaceManager>().GetHotItemsAsync(index); }));
  return page;
}

Ref<UIMarketplaceItemList> UIMarketplaceItemList::OfGacha(const std::string& gachaId) {
  auto page = UIView::Instantiate<UIMarketplaceItemList>();
  page->NavigationItem().SetTitle(Strings::newly_available);
  page->_banner->SetDisplay(false);
  page->_cells->SetCellLayout(UIItemGrid::MakeLayout());
  page->RunAsync(
      [self = page.get(), gachaId](Ref<AsyncContext>) {
        // The id came in as a reference, so the work carries its own copy past the end of this
        // call.
        return KeepAsking("UIMarketplaceItemList.OfGacha", [self, gachaId]() -> Task<> {
          auto found = co_await Module::Get<MarketplaceManager>().GetNewlyAvailableItems(gachaId);
          if (self->IsDisposed()) co_return;
          const auto& gacha = found.Gacha;
          // Hidden since the page was made, so that no empty banner stands there while the answer
          // is on its way.
          self->_banner->SetDisplay(true);
          self->_banner->Style().SetBackgroundColor(gacha.BackgroundColor);
          self->_bannerImage->Load(gacha.BannerImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Top});
          self->_image->Load(gacha.PrimaryImageUrl);
          self->_titleLabel->SetPrelocalizedText(gacha.Title);
          self->_cells->SetProvider(std::make_shared<MarketplaceItemsProvider>(std::move(found.Items)));
        });
      },
      {.modal = false, .disable = false});
  return page;
}

}  // namespace Vaziza::UI
