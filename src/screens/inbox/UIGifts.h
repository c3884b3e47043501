#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class GiftsProvider;
class UIButton;
class UICollection;
class UICollectionCells;
class UIPullToRefresh;

// What the user was given. Presents that are still closed come first.
class UIGifts : public UIView {
  VIEW(UIGifts)

 public:
  void Reset() override;  // its tab was chosen again

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Refresh(bool isAwaited = false);
  void Claim(const std::string& giftId, bool isGiftable);
  void ClaimAll();

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _gifts);
  BIND(UIButton, _claimAllButton);
  Ref<GiftsProvider> _provider;
};

}  // namespace Vaziza::UI
