/*
 * Shows how far the user's tickets are boosted and sells further lucky token steps. The outer view
 * makes one page for individual events, or one each for judging and modelling, and replaces them
 * when the theme changes. A page adds the lucky token boost to that of the items, offers the steps
 * that FindBoostSteps works out from the wallet, and lists the active items. Its signals and a
 * finished purchase all lead to Refresh, which rebuilds the page from current data.
 */
#include "screens/events/UIEventBoost.h"

#include <numeric>

#include "device/Palettes.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "events/EventWallet.h"
#include "items/IInventoryManager.h"
#include "l10n/Culture.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLook.h"
#include "screens/events/UIEventShop.h"
#include "shop/ShopPageLink.h"
#include "shop/ShopSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIProgressBar.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventBoostProgress, UIView)
VIEW_CLASS(UIEventBoostItemCell, UIView)
VIEW_CLASS(UIEventBoostPage, UIView)
VIEW_CLASS(UIEventBoost, UIView)

static std::string Times(float boost) { return Localization::Culture::Current().FormatNumber(boost, 1) + "x"; }

void UIEventBoostProgress::SetProgress(LocalizedString title, float current, float max, bool showBar) {
  _title->SetText(title);
  _progressLabel->SetPrelocalizedText(Events::FormatBoostProgress(current, max, Granite::Whitefish()));
  _progressBar->SetDisplay(showBar);
  // A maximum of 0 would divide by zero, so the bar stays empty then.
  _progressBar->SetProgress(max > 0 ? current / max : 0);
}

Ref<UIEventBoostItemCell> UIEventBoostItemCell::Instantiate(const BackpackManager::BoostItem& boosted) {
  auto cell = UIView::Instantiate<UIEventBoostItemCell>();
  const Ref<const GameItem> item = boosted.Item->ToGameItem();
  ShowOnPlinth(*cell, *cell->_image, item.get());
  cell->_boostLabel->SetPrelocalizedText(Times(boosted.Boost));
  cell->_effectsIcon->SetDisplay(item->HasEffects());
  // The cell is held as a plain pointer, since a reference to itself in its own handler would keep
  // it alive. It is shared only when pressed.
  BindPress(*cell, [item, self = cell.get()] {
    ShowItemInfo({.Mode = ItemInfoMode::EventProgressReward, .Item = item}, self->Share());
  });
  return cell;
}

// --- Steps

std::array<BoostStep, 2> FindBoostSteps(const Events::LuckyTokenBoost& boost, int64_t tokens) {
  constexpr int64_t most = 10;
  // The larger step is limited by the increments left, by what the tokens pay for and by ten. With
  // 15 left, a cost of 100 and 730 tokens it is 7. A cost of 0 skips the division, and CanBuy then
  // stays false.
  int64_t many = int64_t(boost.MaxIncrements) - boost.NumIncrements;
  if (boost.IncrementCost > 0) many = std::min(many, tokens / boost.IncrementCost);
  many = std::min(many, most);
  const auto step = [&](int64_t count) {
    BoostStep step{.Count = int(count), .Cost = count * boost.IncrementCost};
    double amount = 0;
    for (int64_t i = boost.NumIncrements; i < boost.NumIncrements + count && !boost.Increments.empty(); ++i) {
      // Past the end of the list the last increment repeats. With 3 entries and 2 already bought,
      // three more steps all add the third entry. An empty list adds nothing, which makes the step
      // unbuyable.
      amount += boost.Increments[std::min(size_t(std::max<int64_t>(i, 0)), boost.Increments.size() - 1)];
    }
    step.Amount = float(amount);
    step.CanBuy = amount > 0 && boost.IncrementCost > 0 && tokens >= step.Cost && boost.CanUpgrade(step.Amount);
    return step;
  };
  // If no more than one step can be had, the second offer is for the full ten instead of repeating
  // the first.
  return {step(1), step(many > 1 ? many : most)};
}

// --- A way to take part

Ref<UIEventBoostPage> UIEventBoostPage::Instantiate(EventBoostPage page, Ref<const Events::EventTheme> theme) {
  auto view = UIView::Instantiate<UIEventBoostPage>();
  view->_page = page;
  view->_theme = std::move(theme);
  // Page and theme have to be set first: Refresh does nothing without a theme and picks the boost
  // by page.
  view->Refresh();
  return view;
}

void UIEventBoostPage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::ActiveBoostItemsUpdated>([this](auto&) { Refresh(); });
  ListenWhileDisplayed<Signals::EventWalletUpdated>([this](auto&) { Refresh(); });
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) { Refresh(); });
  ListenWhileDisplayed<Events::EventInfoUpdated>([this](auto&) { Refresh(); });
}

// What the user's things bring, and the most that they can. What was won at a lucky grab comes on top.
static std::pair<float, float> ItemBoosts() {
  const auto* backpack = Module::TryGet<BackpackManager>();
  if (!backpack) return {};
  const auto sum = [](float all, auto& item) { return all + item.Boost; };
  const auto &regular = backpack->ActiveRegularBoostItems(), &won = backpack->ActiveLuckyGachaBoostItems();
  const float lucky = std::accumulate(won.begin(), won.end(), 0.f, sum);
  // The lucky part is in both the sum and the limit, so the cap in effect holds back only the
  // regular items. With 0.5 lucky, 3 regular and a maximum of 2, the result is 2.5 out of 2.5.
  const float most = lucky + Module::Get<Events::EventManager>().MaxItemBoost();
  return {std::min(std::accumulate(regular.begin(), regular.end(), lucky, sum), most), most};
}

static LocalizedString TitleOf(EventBoostPage page) {
  if (page == EventBoostPage::Model) return Strings::model_boost;
  return page == EventBoostPage::Judge ? Strings::judge_boost : Strings::boost;
}

void UIEventBoostPage::Refresh() {
  const auto* manager = Events::EventManager::Instance();
  if (!manager || !_theme) return;
  const auto& style = _theme->Style;
  // Only the model page uses the style's own boost, and it has none without a style. The other two
  // use the theme's.
  const auto boost = _page == EventBoostPage::Model ? (style ? style->EntryLtb : nullptr) : _theme->Ltb;
  // Items count for judging only if the style says so; the other pages always count them.
  const bool hasItems = _page != EventBoostPage::Judge || (style && style->ItemBoostsForJudging);
  const auto [items, most] = hasItems ? ItemBoosts() : std::pair(0.f, 0.f);
  // Without a lucky token boost the factor is 1, so items of 0.5 still give 1.5 in total.
  const float current = boost ? boost->Current : 1, max = boost ? boost->MaxBoost() : 1;
  _totalProgress->SetProgress(TitleOf(_page), current + items, max + most);
  _luckyTokens->SetDisplay(boost != nullptr);
  if (boost) ShowSteps(*boost);
  _boostItems->SetDisplay(hasItems);
  if (hasItems) ShowItems();
  ClearAndDisposeChildren(*_grabs);
  const auto links =
      UIEventGrabs::WithLucky(hasItems ? _theme->FeaturedGachas : UIEventGrabs::Links(), manager->Info().get());
  if (!links.empty()) _grabs->Add(UIEventGrabs::Instantiate(links));
}

void UIEventBoostPage::ShowSteps(const Events::LuckyTokenBoost& boost) {
  _luckyTokenProgress->SetProgress(Strings::lucky_tokens, boost.Current, boost.MaxBoost(), false);
  ClearAndDisposeChildren(*_upgradeButtons);
  const auto wallet = Module::Get<Events::EventManager>().Wallet();
  // A missing wallet counts as 0 tokens, so the steps still show their prices but can't be bought.
  for (auto& step : FindBoostSteps(boost, wallet ? wallet->LuckyTokens : 0)) {
    if (!boost.CanUpgrade(step.Amount)) continue;  // it has no price any more
    auto button = Engine::Make<UIButton>();
    button->AddToClassList("event-lucky-tokens__upgrade-button");
    button->Add(UILabel::PreLocalized("+" + Times(step.Amount)));
    auto token = Engine::Make<UIImage>();
    LoadCurrency(*token, CurrencyCost::CurrencyType::LuckyTokens);
    button->Add(std::move(token));
    button->Add(UILabel::PreLocalized(LocalizedValue(step.Cost).Value));
    button->SetEnabled(step.CanBuy && _theme->IsRunning());  // it may be one to come
    // Only the number of steps is passed on. Amount and cost serve the display and aren't part of
    // the purchase.
    BindPress(*button, [this, count = step.Count] { Upgrade(count); });
    _upgradeButtons->Add(std::move(button));
  }
  _upgradeButtons->SetDisplay(_upgradeButtons->ChildCount() > 0);
}

void UIEventBoostPage::ShowItems() {
  const auto* backpack = Module::TryGet<BackpackManager>();
  if (!backpack) return;
  const auto show = [](VisualElement& grid, VisualElement& empty, const std::vector<BackpackManager::BoostItem>& items) {
    ClearAndDisposeChildren(grid);
    for (auto& item : items) grid.Add(UIEventBoostItemCell::Instantiate(item));
    grid.SetDisplay(!items.empty());
    empty.SetDisplay(items.empty());
  };
  show(*_activeBoostItemsGrid, *_emptyState, backpack->ActiveRegularBoostItems());
  show(*_activeLuckyGachaBoostItemsGrid, *_luckyGachaBoostItemsEmptyState, backpack->ActiveLuckyGachaBoostItems());
  // Worked out by the same function as the total in Refresh, so both bars use the same capped
  // value.
  const auto [items, most] = ItemBoosts();
  _itemProgress->SetProgress(Strings::boost_items, items, most, false);
}

// The page buys for its own theme, whichever runs by then.
void UIEventBoostPage::Upgrade(int steps) {
  RunAsync([this, steps](Ref<AsyncContext>) -> Task<> {
    auto& manager = *Events::EventManager::Instance();
    const auto event = manager.ActiveEvent();
    if (!event) co_return;
    co_await manager.BuyBoostAsync(event->EventId, _theme->Index, steps, _page == EventBoostPage::Model);
    // A theme update during the purchase makes UIEventBoost replace its pages, so this one may be
    // gone by now.
    if (!IsDisposed()) Refresh();
  });
}

// --- All of them

void UIEventBoost::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) { Show(); });
  Show();
}

void UIEventBoost::Show() {
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Without a theme the pages already shown are left in place.
  if (!theme) return;
  ClearAndDisposeChildren(*_pagesContainer);
  // Individual events have no separate judge and model, so a single page does and the two below
  // are skipped.
  if (event->IsIndividual()) {
    return _pagesContainer->Add(UIEventBoostPage::Instantiate(EventBoostPage::Individual, theme));
  }
  _pagesContainer->Add(UIEventBoostPage::Instantiate(EventBoostPage::Judge, theme));
  _pagesContainer->Add(UIEventBoostPage::Instantiate(EventBoostPage::Model, theme));
}

}  // namespace Vaziza::UI
