/*
 * Offers the season's premium pass and shows what it brings, in short on the offer and in full in
 * a popup. Show() sets the buttons and price from the season and the shop every time, but builds
 * pictures and items only for a pass it hasn't shown yet. Signals about the season, purchases and
 * products lead back to it, except that the offer closes when the season is gone and it isn't in
 * the cash shop. PremiumPassItems() folds the rewards into the few rows of the short form.
 */
#include "screens/season/UISeasonPremiumPass.h"

#include "base/Numbers.h"
#include "commands/PopupCommands.h"
#include "events/season/SeasonRewards.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "shop/IIapManager.h"
#include "shop/IShopManager.h"
#include "shop/PaymentMethod.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonPremiumPassItemCell, UIView)
VIEW_CLASS(UISeasonPremiumPass, UINavigationView)
VIEW_CLASS(UISeasonPremiumPassPerkCell, UIView)
VIEW_CLASS(UISeasonPremiumPassContents, UIView)

// --- What it brings

// Money and what can be opened by itself, all else by how rare it is: gold first, then clothes, money, boxes, furniture.
std::vector<PremiumPassDisplayItem> PremiumPassItems(const PremiumSeasonPass& pass) {
  // Lower ranks come first. Gold is tested before currencies, so it gets 0 even if it counts as
  // one.
  const auto rank = [](const Ref<const GameItem>& item) {
    if (item->Type == GameItemType::Gold) return 0;
    if (item->IsCurrency()) return 2;
    return item->Type == GameItemType::Container ? 3 : item->Type == GameItemType::Furniture ? 4 : 1;
  };
  const auto isAlone = [](const GameItem& item) { return item.IsCurrency() || item.Type == GameItemType::Container; };
  auto rewards = pass.Rewards;
  // The second sort is stable and so keeps the order by rarity within each rank. The other way
  // round, rarity would outweigh the kind. Both work on a copy, the pass stays as it is.
  std::ranges::stable_sort(rewards, std::greater(), &GameItem::Rarity);
  std::ranges::stable_sort(rewards, {}, rank);
  std::vector<PremiumPassDisplayItem> rows;
  for (auto& item : rewards) {
    // The first item speaks for its row. Currencies and containers join only their own key: 500
    // and 200 of one currency become a row of 700. All else joins by rarity whatever its kind, so
    // furniture can land in a row that clothes began.
    const auto same = std::ranges::find_if(rows, [&](auto& row) {
      const auto& first = *row.Items.front();
      if (isAlone(*item)) return first.Key() == item->Key();
      return !isAlone(first) && first.Rarity == item->Rarity;
    });
    if (same == rows.end()) {
      rows.push_back({{item}, item->Amount});
    } else {
      // Quantity counts everything, while Items grows only by what differs from the first. Three
      // single hats of one key and then a coat give a quantity of 4 and two items.
      same->Quantity += item->Amount;
      if (same->Items.front()->Key() != item->Key()) same->Items.push_back(item);
    }
  }
  return rows;
}

Ref<UISeasonPremiumPassItemCell> UISeasonPremiumPassItemCell::Instantiate(const PremiumPassDisplayItem& row) {
  auto cell = UIView::Instantiate<UISeasonPremiumPassItemCell>();
  const auto& item = *row.Items.front();
  SetRarityClass(*cell, item.Rarity);
  LoadItemImage(*cell->_itemIcon, item);
  const bool isSeveral = row.Items.size() > 1;
  cell->EnableInClassList("season-premium-pass__item--several", isSeveral);
  // Two pictures at most, however many items the row has. The label still tells the quantity of
  // them all.
  if (isSeveral) LoadItemImage(*cell->_otherIcon, *row.Items[1]);
  if (item.IsCurrency()) cell->_quantityLabel->SetPrelocalizedText(LocalizedValue(row.Quantity).Value);
  else cell->_quantityLabel->SetText(Strings::x_amount, row.Quantity);
  return cell;
}

Ref<UISeasonPremiumPassItemCell> UISeasonPremiumPassItemCell::Instantiate(const PremiumSeasonPassFeature& feature) {
  auto cell = UIView::Instantiate<UISeasonPremiumPassItemCell>();
  cell->_itemIcon->Load(feature.IconUrl);
  cell->_quantityLabel->SetPrelocalizedText(feature.ShortText);
  return cell;
}

// --- The offer

void UISeasonPremiumPass::Open() {
  const auto season = CurrentSeason();
  // Does nothing without a season or a pass, so callers needn't check first.
  if (!season || !season->PremiumPass) return;
  ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UISeasonPremiumPass>(), .Config = PopupConfig::FullscreenSheet()});
}

// In the cash shop the view is part of something larger: it shows neither of the two dismissing
// buttons below the offer and doesn't close itself after a purchase or at the season's end. Show()
// runs again because the buttons depend on the flag.
void UISeasonPremiumPass::SetInCashShop(bool isInCashShop) {
  _isInCashShop = isInCashShop;
  EnableInClassList("season-premium-pass--offer", isInCashShop);
  Show();
}

void UISeasonPremiumPass::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_buyButton, [this] { Buy(); });
  BindPress(*_seeAllButton, [this] {
    if (!_pass) return;
    ScheduleCommand(OpenPopup{.View = UISeasonPremiumPassContents::Instantiate(*_pass), .Config = PopupConfig::ExpandedBottomSheet()});
  });
  // The casts give the list a single element type, which the loop needs.
  for (VisualElement* button : {&*_closeButton, static_cast<VisualElement*>(&*_laterButton), static_cast<VisualElement*>(&*_gotItButton)}) {
    BindPress(*button, [this] { ClosePopupOrNavigateBack(*this); });
  }
  Show();
}

void UISeasonPremiumPass::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) {
    // In the cash shop the view stays when the season goes, and Show() hides its contents instead.
    if (CurrentSeason() || _isInCashShop) Show();
    else ClosePopupOrNavigateBack(*this);
  });
  ListenWhileDisplayed<Shop::PurchaseInProgress>([this](auto&) { Show(); });
  ListenWhileDisplayed<Shop::StoreProductsChanged>([this](auto&) { Show(); });
  Show();
}

void UISeasonPremiumPass::Show() {
  const auto season = CurrentSeason();
  const auto pass = season ? season->PremiumPass : nullptr;
  _artImage->SetDisplay(pass != nullptr);
  _mainContainer->SetDisplay(pass != nullptr);
  if (!pass) return;
  auto* seasons = SeasonPassManager::Instance();
  const bool isActive = season->HasPremium;
  EnableInClassList("season-premium-pass--activated", isActive);
  _subtitleLabel->SetText(isActive ? Strings::pass_activated : Strings::best_deal_in_vaziza);

  // Whoever has paid waits for the season, and doesn't pay again.
  const auto price = pass->Iap ? Shop::GetDisplayPrice(*pass->Iap) : "N/A";
  const auto* shop = Module::TryGet<IShopManager>();
  _buyButton->SetDisplay(!isActive && price != "N/A");
  _buyButton->SetEnabled(shop && !shop->PurchaseInProgress() && !seasons->IsPremiumOnTheWay());
  _priceLabel->SetPrelocalizedText(price);
  _gotItButton->SetDisplay(isActive && !_isInCashShop);
  _laterButton->SetDisplay(!isActive && !_isInCashShop);

  // What comes before depends on state that can change at any time, what follows on the pass
  // alone. Passes are compared by pointer, so an equal one in a new object is built again.
  if (std::exchange(_pass, pass) == pass) return;
  _artImage->Load(pass->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Top});
  _valueLabel->SetDisplay(!pass->ValueBonus.empty());
  // "3.5" becomes "3.5x", while words are shown as they are.
  const bool isNumber = Parse<double>(pass->ValueBonus).has_value();
  _valueLabel->SetPrelocalizedText(isNumber ? pass->ValueBonus + "x" : pass->ValueBonus);
  ClearAndDisposeChildren(*_smallItems);
  for (auto& item : PremiumPassItems(*pass)) _smallItems->Add(UISeasonPremiumPassItemCell::Instantiate(item));
  for (auto& feature : pass->Features) _smallItems->Add(UISeasonPremiumPassItemCell::Instantiate(feature));
}

// The shop tells what came of it.
void UISeasonPremiumPass::Buy() {
  auto& shop = Module::Get<IShopManager>();
  shop.ReportPurchaseButtonTap(*_pass->Iap);
  // The task takes the shop and the payment method but not the page, which may close in the next
  // statement while the purchase goes on.
  Async::Run([&shop, method = _pass->Iap] {
    return shop.MakePurchase(method, "", nullptr, Strings::premium_pass);
  });
  if (!_isInCashShop) ClosePopupOrNavigateBack(*this);
}

// --- All of it

Ref<UISeasonPremiumPassPerkCell> UISeasonPremiumPassPerkCell::Instantiate(const PremiumSeasonPassFeature& feature) {
  auto cell = UIView::Instantiate<UISeasonPremiumPassPerkCell>();
  cell->_perkIcon->Load(feature.IconUrl);
  cell->_perkDescription->SetPrelocalizedText(feature.Text);
  return cell;
}

Ref<UISeasonPremiumPassContents> UISeasonPremiumPassContents::Instantiate(const PremiumSeasonPass& pass) {
  auto contents = UIView::Instantiate<UISeasonPremiumPassContents>();
  for (auto& reward : GroupedRewards(pass.Rewards)) {
    auto card = UIItemCard::Instantiate(reward, UIItemCardOptions::Rarity | UIItemCardOptions::NoBadges);
    // The handler belongs to the card, so it holds a plain pointer. A Ref would make the card keep
    // itself alive.
    BindPress(*card, [reward, card = card.get()] {
      ShowItemInfo({.Mode = ItemInfoMode::Missions, .Item = reward}, card->Share());
    });
    contents->_rewardsSection->Add(card);
  }
  contents->_perksSection->SetDisplay(!pass.Features.empty());
  for (auto& feature : pass.Features) contents->_perksSection->Add(UISeasonPremiumPassPerkCell::Instantiate(feature));
  return contents;
}

void UISeasonPremiumPassContents::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get()}));
}

}  // namespace Vaziza::UI
