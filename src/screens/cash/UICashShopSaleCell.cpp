/*
 * Shows a sale or a gold pack as a card with picture, rewards, time left and purchase buttons, and
 * lets the user page through a group of them. The group cell provides the pages: the page view
 * asks it for an index and gets a new single view for that entry. A single view fills itself once,
 * by sale or by pack. For a sale, a timer then keeps the countdown and the footer up to date while
 * it is displayed.
 */
#include "screens/cash/UICashShopSaleCell.h"

#include "base/Text.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "core/RichText.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/cash.h"
#include "screens/cash/UICashShopSalePurchaseButton.h"
#include "shop/IAPSaleV2.h"
#include "shop/IShopManager.h"
#include "shop/IapItem.h"
#include "social/StringExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopSingleSale, UIView)
VIEW_CLASS(UICashShopSaleCell, UIView)

// --- One card

// Words don't break, and letters get no smaller: a card is as wide as its longest word, and the strip scrolls.
static void GrowWithWords(UIItemCard& card) {
  constexpr float SmallestLetters = 9;
  const auto name = card.Q<UILabel>("_nameLabel");
  // The width of a word and the resolved font size are known only after layout, so the measuring
  // waits for a change of geometry.
  name->RegisterCallback<Engine::GeometryChangedEvent>([&card, name = name.get()] {
    const auto text = RichTextUtils::RemoveAllTags(name->Text());
    float longest = 0;
    for (auto word : Split(text, ' ')) longest = std::max(longest, name->MeasureText(word).x);
    // Scales the width to what it would be at the smallest size: a word 80 wide at size 16 needs
    // 80 * 9 / 16 = 45. At size 12 the same word is about 60 wide and again gives 45, so the
    // result settles even if the letters change size.
    card.Style().SetMinWidth(longest * SmallestLetters / name->ResolvedStyle().Text().fontSize.Value());
  }).Keep();
}

Ref<UICashShopSingleSale> UICashShopSingleSale::Instantiate(const Shop::CashShopSaleEntry& entry,
                                                            std::optional<ShopTracking::IapSaleSource> source,
                                                            Drop drop) {
  auto view = UIView::Instantiate<UICashShopSingleSale>();
  view->_sale = entry.Sale;
  view->_source = source;
  // The sale goes first if an entry has both. _sale must be set by now, since PresentSale reads
  // it.
  if (entry.Sale) view->PresentSale(std::move(drop));
  else if (entry.GoldPack) view->PresentGoldPack(*entry.GoldPack->Item);
  return view;
}

void UICashShopSingleSale::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // A pack has no end to count down to and no sale to report, so it needs neither of the two
  // below.
  if (!_sale) return;
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
  // Logged anew each time the view comes on display, not once in its life.
  WhileDisplayed(Schedule([this] { LogSaleImpression(); }));
}

void UICashShopSingleSale::PresentSale(Drop drop) {
  AddToClassList("background-v2");
  _backgroundImage->Load(_sale->BgImageUrlV2, {.resizeMode = ImageResizeMode::ScaleToFill});
  PresentRewards(_sale->AllRewards(), [sale = _sale](auto& reward) { return sale->IsPremiumReward(reward); }, nullptr);
  // Has to come before Tick, whose UpdateTime expects the footer to have been given this sale.
  _footer->BindSale(*_sale, std::move(drop));
  // Called at once, or the time would stay blank until the timer first fires.
  Tick();
}

void UICashShopSingleSale::PresentGoldPack(const Shop::IapItem& pack) {
  EnableInClassList("sale--pile", pack.BgImageUrl.empty());
  // The icon serves as the picture if the pack has no background of its own; it is then not
  // stretched to fill.
  if (pack.BgImageUrl.empty()) _backgroundImage->Load(pack.IconUrl);
  else _backgroundImage->Load(pack.BgImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  PresentRewards(pack.AllRewards(), [&](auto& reward) { return pack.IsPremiumReward(reward); },
                 [&](auto& reward) { return pack.IsWebPaymentMethodBonusReward(reward); });
  auto methods = pack.PaymentMethods;
  std::erase_if(methods, [](auto& method) { return !method->IsWeb() && !method->ProductId; });  // all else is for sales
  // There is always something to bind: if the filter leaves nothing, the store's own method takes
  // its place.
  if (methods.empty()) methods.push_back(pack.StoreMethod);
  _footer->BindMethods(methods);
  _timeLeft->SetDisplay(false);
}

void UICashShopSingleSale::PresentRewards(const Shop::Rewards& rewards, std::function<bool(const GameItem&)> isPremium,
                                          std::function<bool(const GameItem&)> isForWeb) {
  for (auto& reward : rewards) {
    auto card = UIItemCard::Instantiate(reward, UIItemCardOptions::Name);
    if (isPremium(*reward)) card->DisplayAsPremiumGoldReward();
    else if (isForWeb && isForWeb(*reward)) card->DisplayAsWebPaymentBonusReward();
    BindPress(*card, [reward, card = card.get()] { ShowItemInfo({.Item = reward}, card->Share()); });
    GrowWithWords(*card);
    _rewardsSection->Add(card);
  }
}

void UICashShopSingleSale::Tick() {
  constexpr int Day = 86400;
  const int left = _sale->EndsAt ? SecondsUntil(*_sale->EndsAt) : 0;
  _timeLeft->SetDisplay(_sale->EndsAt.has_value());
  // The last day counts as urgent: with 86399 seconds left it is, with 86400 it isn't yet.
  EnableInClassList("urgent", left < Day);
  if (_sale->HasEnded()) _timeLeftLabel->SetText(Strings::expired);
  else _timeLeftLabel->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(left));
  // Called at every tick, though the footer rebinds its buttons only when the sale starts or ends.
  _footer->UpdateTime(*_sale);
}

void UICashShopSingleSale::LogSaleImpression() {
  Async::Run([data = ShopTracking::SaleAnalyticsData{.SaleId = _sale->SaleId,
                                                     .IAPId = _sale->IAPId(),
                                                     .Rulesets = _sale->Rulesets,
                                                     .RuleNames = _sale->RuleNames,
                                                     .Source = _source.value_or(ShopTracking::IapSaleSource::Other)}] {
    // Works on a copy of the sale's data, not on the view. A sale opened without a source is
    // logged as Other.
    return Module::Get<IShopManager>().LogSaleImpression(data);
  });
}

// --- All of a group

Ref<UICashShopSaleCell> UICashShopSaleCell::Instantiate(Shop::CashShopSaleGroup group,
                                                        std::optional<ShopTracking::IapSaleSource> source,
                                                        UICashShopSingleSale::Drop drop) {
  auto cell = UIView::Instantiate<UICashShopSaleCell>();
  cell->_group = std::move(group);
  cell->_source = source;
  cell->_drop = std::move(drop);
  const int count = int(cell->_group.Entries.size()), chosen = int(cell->_group.DefaultEntryIndex());
  // Pages may be asked for as soon as they are added, so the group, source and drop are stored
  // before this.
  cell->_pageView->PerformUpdates([&] { cell->_pageView->AddPages(count); });
  cell->_pageIndicator->SetUp(count);
  cell->_pageIndicator->SetDisplay(count > 1);
  cell->_pageView->SetPage(chosen, false);
  // Set directly, so the right dot is lit from the start without waiting for a PageChanged event.
  cell->_pageIndicator->UpdateIndicators(chosen);
  return cell;
}

void UICashShopSaleCell::Bind() {
  _pageView->IsSettingPageDeferred = true;
  _pageView->SetProvider(this);
  _pageView->RegisterCallback<PageChanged>([this](PageChanged& event) {
    // Events of other page views further down can arrive here too; only those of the own one move
    // the dots.
    if (event.Target() == _pageView.Get()) _pageIndicator->UpdateIndicators(event.NewPage);
  }).Keep();
}

Ref<UIView> UICashShopSaleCell::ViewForPage(int index) {
  // at() throws if the index is outside the group, so the page count must match the number of
  // entries.
  return UICashShopSingleSale::Instantiate(_group.Entries.at(size_t(index)), _source, _drop);
}

}  // namespace Vaziza::UI
