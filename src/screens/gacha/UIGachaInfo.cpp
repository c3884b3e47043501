/*
 * Shows what a machine can give, how likely that is, and what swapping yields in exchange.
 * UIGachaInfo is a page of tabs and provides their contents itself: UIGachaProbabilities for the
 * spin rates and, if the machine allows swaps, UIGachaSwapRates. Both of these load when first
 * displayed, show skeletons while they wait and a cell for trying again on failure, and use
 * UIGachaProbabilityCell for their rows. The swap rates can also stand alone, as a page from
 * MakePage.
 */
#include "screens/gacha/UIGachaInfo.h"

#include "device/AppearanceManager.h"
#include "items/Container.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RarityColors.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SwappableRewards.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "social/StringExtensions.h"
#include "ui/LoadWhileThere.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaProbabilityCell, UIRecyclableCell)
VIEW_CLASS(UIGachaProbabilities, UIView)
VIEW_CLASS(UIGachaSwapRates, UIView)
VIEW_CLASS(UIGachaInfo, UINavigationView)

namespace {

Ref<UILabel> MakeLabel(std::string text, const char* style) {
  auto label = UILabel::PreLocalized(std::move(text), {.isTrusted = true});
  label->AddToClassList(style);
  return label;
}

std::string BoostText(float boost) {  // "2.0x", "1.25x"
  // Rounds to two decimals and then drops at most one zero: 1.5 becomes "1.50" and then "1.5x",
  // while 2 keeps one zero.
  auto text = fmt::format("{:.2f}", boost);
  if (text.ends_with('0')) text.pop_back();
  return text + "x";
}

LocalizedString SwapTitle(ItemRarity rarity) {
  switch (rarity) {
    case ItemRarity::Common: return Strings::swap_common_item;
    case ItemRarity::Uncommon: return Strings::swap_uncommon_item;
    case ItemRarity::Rare: return Strings::swap_rare_item;
    case ItemRarity::Epic: return Strings::swap_epic_item;
    case ItemRarity::Legendary: return Strings::swap_legendary_item;
    case ItemRarity::Mythical: return Strings::swap_mythical_item;
    default: return Strings::swap_regular_item;
  }
}

}  // namespace

// --- One thing

void UIGachaProbabilityCell::Show(const GameItemProbability& odds, const Ref<const Shop::Gacha>& gacha) {
  using Info = ItemInfoConfiguration::GachaItemInfo;
  const auto& item = odds.Item;
  Info about;
  if (gacha) {
    // Secret rewards are matched by key, because the odds and the machine may hold different
    // objects for the same item. The two numbers stored are how many have been won, 0 or 1, and
    // how many there are. Without a machine nothing is looked up, and the item is shown openly.
    const auto secret = std::ranges::find_if(gacha->SecretRewards, [&](auto& one) { return one.Item->Key() == item->Key(); });
    if (secret != gacha->SecretRewards.end()) about = {Info::BonusType::SecretReward, secret->IsWon ? 1 : 0, 1};
  }
  const bool isSecret = about.IsActiveSecret();
  // Cells are reused, so the parts that another kind of row hides have to be switched on again
  // here.
  _rewardImage->SetDisplay(true);
  _rewardImage->BindItem(*item, isSecret ? UITinyItemCardOptions::Secret : UITinyItemCardOptions::None);
  _amount->SetDisplay(item->Amount > 1);
  _amount->SetText(Strings::x_amount, item->Amount);
  if (isSecret) _title->SetText(Strings::secret_item_name);
  else _title->SetPrelocalizedText(item->DisplayName());
  _probability->SetText(Strings::percentage, odds.Formatted());
  // The handler takes copies, since it runs long after the odds passed in may have gone.
  BindPress(*this, [item, about] { ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = item, .Details = about}); });
}

void UIGachaProbabilityCell::ShowSecret(const GameItem& item, std::function<void()> onPress) {
  _rewardImage->SetDisplay(true);
  _rewardImage->BindItem(item, UITinyItemCardOptions::Secret | UITinyItemCardOptions::NoRarityStars);
  _amount->SetDisplay(false);
  _title->SetText(Strings::secret_item_name);
  // The odds are withheld as well: the same text stands in for the name and the percentage.
  _probability->SetText(Strings::secret_item_name);
  BindPress(*this, std::move(onPress));
}

void UIGachaProbabilityCell::Show(const Shop::RarityProbability& odds) {
  _rewardImage->SetDisplay(false);
  _amount->SetDisplay(false);
  _title->SetPrelocalizedText(WithRarityColor(std::string(ToLocalizedString(odds.Rarity)), odds.Rarity));
  _probability->SetText(Strings::percentage, odds.Formatted());
  // A rarity has no item to open, and a reused cell may still carry the handler of an earlier
  // item.
  BindPress(*this, nullptr);
}

void UIGachaProbabilityCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _rewardImage->PrepareForReuse();
}

// --- What comes out

Ref<UIGachaProbabilities> UIGachaProbabilities::Instantiate(Ref<const Shop::Gacha> gacha) {
  auto view = UIView::Instantiate<UIGachaProbabilities>();
  view->_gacha = std::move(gacha);
  return view;
}

std::string UIGachaProbabilities::DescribeGuarantees(const Shop::Gacha& gacha) {
  // A copy, because sorting works in place and the machine is const. Lower rarities come first.
  auto rewards = gacha.PityRewards;
  std::ranges::stable_sort(rewards, {}, &Shop::GachaPityReward::Rarity);
  std::string text;
  const auto add = [&](std::string paragraph) { text += std::move(paragraph) + "\n\n"; };
  for (auto& reward : rewards) {
    const auto sentence =
        reward.Rarity <= ItemRarity::Epic ? Strings::epic_spin_guarantee : Strings::legendary_spin_guarantee;
    const auto what = Strings::amount_name.Format(1, ToLocalizedString(reward.Rarity));
    // The sentence gets the spin that brings the reward and the number of spins before it: 10 and
    // 9 for a guarantee at 10. The lower bound keeps a guarantee at 0 from giving -1.
    add(sentence.Format(reward.AwardedAtSpins, std::max<int64_t>(reward.AwardedAtSpins - 1, 0),
                        Boldened(WithRarityColor(what, reward.Rarity))));
  }
  if (rewards.size() > 1) add(Strings::if_eligible_for_both_guarantees);
  if (!rewards.empty()) add(Strings::spins_for_guarantees_are_tracked);
  return text + std::string(Strings::gacha_probabilities_description);
}

void UIGachaProbabilities::Bind() {
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
  _subtitle->SetDisplay(false);
  _eventBoostDescription->SetDisplay(false);
}

void UIGachaProbabilities::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Coming back to a loaded view does not load again, but coming back after a failure does.
  if (_gacha && !_isLoaded) Load();
}

void UIGachaProbabilities::Load() {
  _failed->SetDisplay(false);
  _skeletons->SetDisplay(true);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    const auto odds = co_await Module::Get<IGachaManager>().GetGachaProbabilitiesAsync(_gacha);
    // The view may have been disposed during the wait, and its elements must not be filled then.
    if (IsDisposed()) co_return;
    // The callback below reads this flag to choose whether the cell for trying again appears.
    _isLoaded = true;
    Show(odds);
  }), {.modal = false, .disable = false, .callback = [this] {
    _skeletons->SetDisplay(false);
    _failed->SetDisplay(!_isLoaded);
  }});
}

void UIGachaProbabilities::Show(const Shop::GachaProbabilitiesResponse& odds) {
  _subtitle->SetDisplay(true);
  // A title from the response wins; without one the text is put together from the machine's own
  // guarantees.
  _subtitle->SetPrelocalizedText(odds.Title.empty() ? DescribeGuarantees(*_gacha) : LightMode::FixColorTags(odds.Title));
  _eventBoostDescription->SetDisplay(!odds.EventRarityBoosts.empty());
  _eventBoostDescription->SetPrelocalizedText(odds.EventTitle);
  ClearAndDisposeChildren(*_eventBoostItems);
  for (auto& boost : odds.EventRarityBoosts) {
    const auto rarity = WithRarityColor(std::string(ToLocalizedString(boost.Rarity)), boost.Rarity);
    _eventBoostItems->Add(MakeLabel(rarity + " " + BoostText(boost.Boost), "odds__note"));
  }
  // Boxes tell how rare the next thing will be; who looks for one of them finds it on the stage.
  const bool isByRarity = _gacha->IsBlindbox() && !odds.RarityProbabilities.empty();
  // Cells are bound when the list asks for them, possibly after the response passed in has gone,
  // so the binder shares ownership of a copy. It captures the machine as well and does not touch
  // this view.
  const auto all = std::make_shared<const Shop::GachaProbabilitiesResponse>(odds);
  _items->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIGachaProbabilityCell>(); },
      [=, gacha = _gacha](UIView& view, int index) {
        auto& cell = static_cast<UIGachaProbabilityCell&>(view);
        if (isByRarity) cell.Show(all->RarityProbabilities[size_t(index)]);
        else cell.Show(all->Probabilities[size_t(index)], gacha);
      }));
  // Must count the same list that the binder indexes. With 5 rarities and 40 items, counting the
  // items while showing rarities would read past the end from index 5 on.
  const int count = int(isByRarity ? odds.RarityProbabilities.size() : odds.Probabilities.size());
  if (count > 0) _items->Provider()->PerformUpdates([&] { _items->Provider()->AddCells(count); });
}

// --- What one gets in exchange

Ref<UIGachaSwapRates> UIGachaSwapRates::Instantiate(std::string swapRewardsId, Ref<const Shop::Gacha> gacha) {
  auto view = UIView::Instantiate<UIGachaSwapRates>();
  view->_swapRewardsId = std::move(swapRewardsId);
  // The machine may be null, in which case there are no banners and the header is hidden below.
  for (auto& link : gacha ? gacha->LinkedShopPages : std::vector<Ref<Shop::ShopPageLink>>()) {
    auto banner = UIShopBannerCell::Instantiate();
    banner->BindShopPageLink(link);
    view->_headerContainer->Add(banner);
  }
  view->_headerContainer->SetDisplay(view->_headerContainer->ChildCount() > 0);
  return view;
}

// Wraps the rates in a page with its own title, for callers that open them outside the tabs. The
// machine matters just for the banners; the rates are fetched by the id.
Ref<UINavigationView> UIGachaSwapRates::MakePage(std::string swapRewardsId, Ref<const Shop::Gacha> gacha) {
  auto page = Engine::Make<UINavigationView>();
  page->AddToClassList("page");
  page->NavigationItem().SetTitle(Strings::swap_rates);
  page->Add(Instantiate(std::move(swapRewardsId), std::move(gacha)));
  return page;
}

void UIGachaSwapRates::Bind() {
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
}

void UIGachaSwapRates::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The id is set after the view is instantiated, so loading waits for the first display instead
  // of starting in Bind.
  if (!_swapRewardsId.empty() && !_isLoaded) Load();
}

void UIGachaSwapRates::Load() {
  _failed->SetDisplay(false);
  _skeletons->SetDisplay(true);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    const auto table = co_await Module::Get<IGachaManager>().GetGachaSwapRewardsAsync(_swapRewardsId);
    if (IsDisposed()) co_return;
    _isLoaded = true;
    const auto add = [this](LocalizedString title, const std::vector<GameItemProbability>& rewards) {
      // A group without rewards is skipped along with its title, so no heading stands over an
      // empty list.
      if (rewards.empty()) return;
      _rates->Add(MakeLabel(title, "odds__title"));
      for (auto& reward : rewards) {
        auto cell = UIView::Instantiate<UIGachaProbabilityCell>();
        cell->Show(reward, nullptr);
        _rates->Add(cell);
      }
    };
    // Account-bound items come first, then the rarities in the order of the response.
    add(Strings::swap_account_bound_item, table.AccountBoundRewards);
    for (auto& rarity : table.RarityRewards) add(SwapTitle(rarity.Rarity), rarity.Rewards);
  }), {.modal = false, .disable = false, .callback = [this] {
    _skeletons->SetDisplay(false);
    _failed->SetDisplay(!_isLoaded);
  }});
}

// --- Both

Ref<UIGachaInfo> UIGachaInfo::Instantiate(Ref<const Shop::Gacha> gacha) {
  auto page = UIView::Instantiate<UIGachaInfo>();
  // Has to come before the pages are added, because the tabs get their views from ViewForPage,
  // which reads the machine.
  page->_gacha = std::move(gacha);
  page->_gachaInfoTabs->SetProvider(page.get());
  page->_gachaInfoTabs->PerformUpdates([&] { page->_gachaInfoTabs->AddPages(page->_gacha->IsSwappable() ? 2 : 1); });
  return page;
}

void UIGachaInfo::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::grab_info);
}

void UIGachaInfo::Bind() {
  // Stays hidden until UpdateSwapButton finds the swap tab open and something to swap.
  _swapItemsContainer->SetDisplay(false);
  _gachaInfoTabs->RegisterCallback<PageChanged>([this] { UpdateSwapButton(); }).Keep();
  BindPress(*_swapItems, [this] { OpenSwapping(_gacha); });
}

void UIGachaInfo::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::ItemsSwapped>([this](auto&) { UpdateSwapButton(); });
  if (!_gacha || !_gacha->IsSwappable()) return;
  LoadWhileThere(*this, "UIGachaInfo.LoadSwappable", [this]() -> Task<> {
    // The result itself is not used here; the button is checked again once the answer has arrived.
    co_await Module::Get<IGachaManager>().GetSwappableRarities(_gacha->SwapRewardsId);
    if (!IsDisposed()) UpdateSwapButton();
  });
}

void UIGachaInfo::UpdateSwapButton() {
  // Listeners are registered in Bind, before Instantiate has set the machine, hence the null
  // check. Index 1 is the swap rates tab. A finished swap can take away the last swappable reward,
  // which is why ItemsSwapped leads here as well.
  _swapItemsContainer->SetDisplay(_gacha && _gachaInfoTabs->PageIndex() == 1 && HasWonAnySwappableRewards(*_gacha));
}

std::string UIGachaInfo::TabTitleForPage(int index) { return index == 0 ? Strings::spin_rates : Strings::swap_rates; }

Ref<UIView> UIGachaInfo::ViewForPage(int index) {
  if (index == 0) return UIGachaProbabilities::Instantiate(_gacha);
  // Index 1 exists just for swappable machines, since Instantiate adds a single page for the
  // others.
  return UIGachaSwapRates::Instantiate(_gacha->SwapRewardsId, _gacha);
}

}  // namespace Vaziza::UI
