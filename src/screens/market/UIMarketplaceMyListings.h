#pragma once
#include "core/Timers.h"
#include "shop/market/MarketplaceRecords.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UICurrency;
class UILabel;
class UIPullToRefresh;
class UITextField;
class UITinyItemCard;

// What the user sells, and what it has brought.
class UIMarketplaceMyListings : public UIView {
  VIEW(UIMarketplaceMyListings)

 public:
  void Reset() override;

 protected:
  void Bind() override;
  void OnDispose() override { _listening.clear(); }

 private:
  using Listing = Ref<const Shop::MyListing>;
  using Filter = fbs::shop::MyListingFilter;
  class Provider;
  friend class UIMarketplaceMyListingCell;

  void Select(Filter filter);
  void Load();
  void OnPage(const Shop::MyListingsData& page);
  void ShowClaim();

  bool IsUnderWay(const Listing& listing) const { return _underWay.contains(listing->Id); }
  Connection Begin(const Listing& listing);  // what is done to it, until that closes; none if something is already
  void Claim(const Listing& listing);
  void AskToClaimAll();
  void ClaimAll();
  void AskToRemove(const Listing& listing);
  void Remove(const Listing& listing);
  void AskToRelistAll();
  void RelistAll();

  BIND(VisualElement, _allButton);
  BIND(VisualElement, _activeButton);
  BIND(VisualElement, _soldButton);
  BIND(VisualElement, _expiredButton);
  BIND(UITextField, _searchTextField);
  BIND(VisualElement, _claim);
  BIND(UICurrency, _claimButtonCost);
  BIND(UILabel, _claimCount);
  BIND(UIButton, _claimButton);
  BIND(UIButton, _relistAllButton);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollectionCells, _cells);
  BIND(UIButton, _addButton);
  Ref<Provider> _provider;
  Filter _filter = Filter::All;
  std::string _query;
  Shop::MyListingsClaimingInfo _claimingInfo;
  std::set<std::string> _underWay;
  int _claims = 0;  // so far; a page that was asked for before the last one tells of older gold
  CallsDebouncer _debouncer;
  std::vector<Connection> _listening;
};

// One of them. What can be done depends on how far it is.
class UIMarketplaceMyListingCell : public UIView {
  VIEW(UIMarketplaceMyListingCell)

 public:
  void BindListing(const Ref<const Shop::MyListing>& listing, UIMarketplaceMyListings& page);

 private:
  BIND(UITinyItemCard, _itemCard);
  BIND(UILabel, _itemNameLabel);
  BIND(UICurrency, _price);
  BIND(UILabel, _statusLabel);
  BIND(UIButton, _claimButton);
  BIND(UIButton, _relistButton);
  BIND(VisualElement, _removeButton);
  BIND(UILabel, _claimedLabel);
};

}  // namespace Vaziza::UI
