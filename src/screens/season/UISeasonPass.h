#pragma once
#include "screens/season/ISeasonPhone.h"
#include "screens/season/UISeasonTierReward.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UIImage;

// The season's rewards lie along a way of tiles, and one stands where one has come to.
class UISeasonPass : public UIView, public ISeasonPhonePage {
  VIEW(UISeasonPass)

 public:
  std::string_view SeasonPhoneClass() const override { return "season-phone-rewards"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  class TiersProvider;

  void Show(bool isAnew);
  void ShowChase();  // the last tier stays in sight until one comes to where it is
  void ScrollToCurrentTier();
  void Press(const SeasonTierDisplayItem& item, bool isPremium);
  void Claim(const SeasonTierDisplayItem& item);

  BIND(UIImage, _sectionBackground);
  BIND(UICollectionCells, _tiers);
  BIND(UISeasonPassTierCell, _chaseCell);
  BIND(UIButton, _claimAllButton);
  BIND(UILabel, _claimAllLabel);
  std::string _seasonId;
  std::vector<SeasonTierDisplayItem> _rows;
  Ref<TiersProvider> _provider;
};

}  // namespace Vaziza::UI
