#pragma once
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {

struct GameItemProbability;
namespace Shop {
class Gacha;
struct RarityProbability;
struct GachaProbabilitiesResponse;
}  // namespace Shop

namespace UI {

class UIButton;
class UICollectionCells;
class UILabel;
class UITinyItemCard;

// One thing, and how likely it is.
class UIGachaProbabilityCell : public UIRecyclableCell {
  VIEW(UIGachaProbabilityCell)

 public:
  void Show(const GameItemProbability& odds, const Ref<const Shop::Gacha>& gacha);  // none: nothing is secret
  void Show(const Shop::RarityProbability& odds);                                   // of all that is as rare
  void ShowSecret(const GameItem& item, std::function<void()> onPress);             // nobody can tell what it is
  void PrepareForReuse() override;

 private:
  BIND(UITinyItemCard, _rewardImage);
  BIND(UILabel, _amount);
  BIND(UILabel, _title);
  BIND(UILabel, _probability);
};

// What the servers say of the chances of a machine.
class UIGachaProbabilities : public UIView {
  VIEW(UIGachaProbabilities)

 public:
  static Ref<UIGachaProbabilities> Instantiate(Ref<const Shop::Gacha> gacha);
  static std::string DescribeGuarantees(const Shop::Gacha& gacha);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void Show(const Shop::GachaProbabilitiesResponse& odds);

  BIND(VisualElement, _skeletons);
  BIND(VisualElement, _failed);
  BIND(UILabel, _subtitle);
  BIND(UILabel, _eventBoostDescription);
  BIND(VisualElement, _eventBoostItems);
  BIND(UICollectionCells, _items);
  Ref<const Shop::Gacha> _gacha;
  bool _isLoaded = false;
};

// The same for what one gets for things that one gives back.
class UIGachaSwapRates : public UIView {
  VIEW(UIGachaSwapRates)

 public:
  static Ref<UIGachaSwapRates> Instantiate(std::string swapRewardsId, Ref<const Shop::Gacha> gacha);  // may be none
  static Ref<UINavigationView> MakePage(std::string swapRewardsId, Ref<const Shop::Gacha> gacha);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();

  BIND(VisualElement, _skeletons);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _headerContainer);  // where else there is something to win
  BIND(VisualElement, _rates);
  std::string _swapRewardsId;
  bool _isLoaded = false;
};

class UIGachaInfo : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIGachaInfo)

 public:
  static Ref<UIGachaInfo> Instantiate(Ref<const Shop::Gacha> gacha);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  std::string TabTitleForPage(int index) override;
  Ref<UIView> ViewForPage(int index) override;
  void UpdateSwapButton();

  BIND(UITabPageView, _gachaInfoTabs);
  BIND(VisualElement, _swapItemsContainer);
  BIND(UIButton, _swapItems);
  Ref<const Shop::Gacha> _gacha;
};

}  // namespace UI

}  // namespace Vaziza
