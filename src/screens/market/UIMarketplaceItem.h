/*
 * Declares the page of one marketplace item and the cell for each of its listings. The page owns
 * the provider, which makes the cells and calls back into the page when a buy button is pressed.
 * Its signal connections live as long as the page and are closed in OnDispose.
 */
#pragma once
#include "shop/market/MarketplaceRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UICurrency;
class UIImage;
class UIItemRarityStars;
class UILabel;
class UIMarketplaceItemStats;
class UIUserThumbnail;

// One item: what it usually costs, and who sells it.
class UIMarketplaceItem : public UINavigationView {
  VIEW(UIMarketplaceItem)

 public:
  static Ref<UIMarketplaceItem> Instantiate(Shop::MarketplaceItem item);
  static void Open(const Shop::MarketplaceItem& item, bool modal = true);  // or on top of the current page

  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  class ListingsProvider;
  void SetUp(Shop::MarketplaceItem item);
  void OfferToBuy(const Ref<const Shop::MarketplaceListing>& listing);
  // Runs on after the page is disposed, so anything added here must check for that before it
  // touches the view.
  void Buy(const Ref<const Shop::MarketplaceListing>& listing);
  void ToggleWish();
  void ShowWish(bool isWished);
  void Refresh();

  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(UIItemRarityStars, _starsContainer);
  BIND(VisualElement, _tryItOnSmallButton);
  BIND(VisualElement, _tryItOnSmallIcon);
  BIND(VisualElement, _wishlistButtonSmall);
  BIND(VisualElement, _wishlistButtonSmallIcon);
  BIND(VisualElement, _seeMoreIcon);
  BIND(UIMarketplaceItemStats, _stats);
  BIND(UICollectionCells, _listings);
  // Holds no item until SetUp has run, which DuplicatesView allows for.
  Shop::MarketplaceItem _item;
  // Kept beside the list so that the page can refresh it after a purchase or a signal.
  Ref<ListingsProvider> _provider;
  Connection _listening, _listed;
};

// One who sells it.
class UIMarketplaceListingCell : public UIView {
  VIEW(UIMarketplaceListingCell)

 public:
  // The callback is dropped if the local user is the seller.
  void BindListing(const Ref<const Shop::MarketplaceListing>& listing, std::function<void()> onBuy);

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _usernameLabel);
  BIND(UILabel, _nfiLabel);
  BIND(UILabel, _expirationLabel);
  BIND(UIButton, _buyButton);
  BIND(UICurrency, _price);
};

}  // namespace Vaziza::UI
