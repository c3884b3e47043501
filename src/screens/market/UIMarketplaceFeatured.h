#pragma once
#include "shop/market/MarketplaceRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIImage;
class UILabel;
class UIPullToRefresh;

// What is wanted most, and machines whose prizes have reached the marketplace.
class UIMarketplaceFeatured : public UIView {
  VIEW(UIMarketplaceFeatured)

 public:
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void LoadData(bool isAwaited);
  Task<> LoadFeatured();

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(VisualElement, _hotSection);
  BIND(VisualElement, _seeAllButton);
  BIND(UICollectionCells, _hotItems);
  BIND(VisualElement, _newSection);
  BIND(VisualElement, _newCollections);
  BIND(VisualElement, _nothing);
  bool _isKnown = false;
};

// A list of items that has the page for itself: all that are wanted, or what came out of one machine.
class UIMarketplaceItemList : public UINavigationView {
  VIEW(UIMarketplaceItemList)

 public:
  static Ref<UIMarketplaceItemList> HotItems();
  static Ref<UIMarketplaceItemList> OfGacha(const std::string& gachaId);

 private:
  BIND(VisualElement, _banner);
  BIND(UIImage, _bannerImage);
  BIND(UIImage, _image);
  BIND(UILabel, _titleLabel);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
