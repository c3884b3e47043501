/*
 * Asks whether the chosen items shall be recycled, shows what comes back for them, and sells them.
 * Open drops what can't be recycled and lets one dialog stand at a time; SetUp fills it, with a
 * stepper if there is a single stack to choose from. Totals are always made from _items, which the
 * stepper replaces. Holding the button leads through AskAgain, which wants a second yes for dear
 * items, to Recycle. The rewards are shown by a task of their own, which doesn't need the view.
 */
#include "screens/inventory/UIMyItemsRecycleConfirmation.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "engine/ui/Panel.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/RarityColors.h"
#include "items/Recycling.h"
#include "l10n/strings/screens/inventory.h"
#include "shop/IShopManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/items/UIItemCardQuantityPicker.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/PopupKeys.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsRecycleConfirmation, UIView)

namespace {

Ref<UICurrency> MakeCurrency(const RecyclingEarnings& earnings) {
  auto view = Engine::Make<UICurrency>();
  view->SetCurrency(earnings.ToCost());
  return view;
}

// Nobody reads a thousand names.
std::string JoinNames(const std::vector<std::string>& names) {
  // 30 names become 24 and an ellipsis; exactly 24 stay as they are.
  constexpr size_t limit = 24;
  auto text = fmt::format("{}", fmt::join(std::span(names).first(std::min(names.size(), limit)), ", "));
  return names.size() > limit ? text + "…" : text;
}

Ref<Engine::VisualElement> MakeRow(const RecyclingRow& row) {
  auto line = Engine::Make<Engine::VisualElement>();
  line->AddToClassList("recycle__row");
  line->AddToClassList("row");
  auto words = Engine::Make<Engine::VisualElement>();
  words->AddToClassList("grow");
  auto rarity = UILabel::PreLocalized(fmt::format("x{} {}", LocalizedValue::Numeric(row.Count).Value, std::string(ToLocalizedString(row.Rarity))));
  rarity->AddToClassList("recycle__rarity");
  words->Add(rarity);
  auto names = UILabel::EmojiPrelocalized(JoinNames(row.Names));
  names->AddToClassList("recycle__names");
  words->Add(names);
  line->Add(words);
  // At most two earnings fit the row; without any, the row says so in words.
  for (auto& earnings : std::span(row.Earnings).first(std::min<size_t>(row.Earnings.size(), 2))) line->Add(MakeCurrency(earnings));
  if (row.Earnings.empty()) line->Add(Engine::Make<UILabel>(Strings::no_rewards));
  return line;
}

// Sums amounts, not entries: stacks of 3 and 2 count as 5. The sum is 64 bits wide, so that many
// large stacks don't overflow it.
int64_t CountOf(const std::vector<Ref<const GameItem>>& items) {
  int64_t count = 0;
  for (auto& item : items) count += item->Amount;
  return count;
}

}  // namespace

void UIMyItemsRecycleConfirmation::Open(Items items, std::function<void()> onRecycled) {
  std::erase_if(items, [](auto& item) { return item->Amount < 1 || !IsRecyclable(*item); });
  static Weak<UIView> latest;  // a second click may come before it does, and must not offer the same things again
  // A dialog that has no panel yet is still on its way and counts as there. Once it has one, it
  // counts only while it is within the topmost dialog; otherwise a new one may open.
  const auto isThere = [open = latest.lock()] {
    if (!open || open->IsDisposed()) return false;
    const auto topmost = TopmostDialog(*Screen::Root());
    return !open->GetPanel() || (topmost && topmost->Contains(open.get()));  // one may have gone on to other pages
  };
  if (items.empty() || isThere()) return;
  auto view = UIView::Instantiate<UIMyItemsRecycleConfirmation>();
  // Noted before the command is scheduled, so that a click in between finds it.
  latest = view;
  view->SetUp(std::move(items), std::move(onRecycled));
  auto config = PopupConfig::ExpandedBottomSheet();
  config.BottomSheetConfig->HasHandle = false;
  ScheduleCommand(OpenAlert{.View = view, .Config = std::move(config)});
}

void UIMyItemsRecycleConfirmation::Bind() {
  BindPress(*_backButton, [this] { ClosePopupOrNavigateBack(*this); });
  _recycleButton->SetStyle(UIGenericMenu::ButtonType::Primary);
  _recycleButton->SetText(Strings::recycle);
  _recycleButton->ShowCaption(true);
  _recycleButton->OnTouchAndHold.Add([this] { AskAgain(); }).Keep();
}

void UIMyItemsRecycleConfirmation::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _what.Get()}));
}

void UIMyItemsRecycleConfirmation::SetUp(Items items, std::function<void()> onRecycled) {
  // Highest rarity first, so the three cards shown below are the rarest. Equal ones keep the order
  // they were chosen in.
  std::ranges::stable_sort(items, std::greater(), [](auto& item) { return item->Rarity; });
  _items = std::move(items);
  _onRecycled = std::move(onRecycled);
  constexpr size_t shown = 3;
  for (auto& item : std::span(_items).first(std::min(_items.size(), shown))) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*item);
    _things->Add(std::move(card));
  }
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // With several stacks this stays 0 and the stepper is hidden, as it is when only 1 is available.
  // With a single stack of which 5 are available, it can be changed.
  const int32_t available = _items.size() == 1 && inventory ? inventory->GetAvailableItemCount(_items[0]->Key()) : 0;
  _stepper->SetDisplay(available > 1);
  if (available > 1) {
    _youOwnLabel->SetPrelocalizedText(Strings::to_recycle.Format(available));
    _quantity->SetUp(_items[0]->WithAmount(available), _items[0]->Amount);
    _quantity->OnQuantityChanged = [this](auto& item, int32_t quantity) {
      // Replaces the whole list, which is right only because the stepper exists for a single
      // stack. A quantity of 0 is taken as 1, so the list never becomes empty.
      _items = {item->WithAmount(std::max(quantity, 1))};
      PresentTotals();
    };
  }
  PresentTotals();
}

void UIMyItemsRecycleConfirmation::PresentTotals() {
  _titleLabel->SetPrelocalizedText(Strings::recycle_num_items.FormatPlural(double(CountOf(_items))));
  // The stepper brings us here again and again, so the old rows must go first.
  ClearAndDisposeChildren(*_summaryRows);
  for (auto& row : GroupByRarity(_items)) _summaryRows->Add(MakeRow(row));
  ClearAndDisposeChildren(*_totalContainer);
  const auto totals = EarningsFrom(_items);
  constexpr int others = 2;  // besides bubbles
  int count = 0;
  for (auto& total : totals) {
    // Bubbles are shown without being counted. Of A, bubbles, B and C, the first three appear: A
    // and B use up the two places and C is left out.
    if (total.IsBubbles() || count++ < others) _totalContainer->Add(MakeCurrency(total));
  }
  _totalContainer->SetDisplay(!totals.empty());
}

// The question names only the dear items, but its button counts everything, since a yes recycles
// the whole list.
void UIMyItemsRecycleConfirmation::AskAgain() {
  Items dear;
  std::ranges::copy_if(_items, std::back_inserter(dear), [](auto& item) { return IsDear(*item); });
  if (dear.empty()) return Recycle();
  std::vector<std::string> names;
  for (auto& item : dear) names.push_back(item->RichTextDisplayName(true));
  // The hold has run its course by now; the button must be ready for another if the question is
  // answered with cancel.
  _recycleButton->ResetProgress();
  UIGenericMenu::Open({.Title = Strings::are_you_sure,
                       .Content = UILabel::EmojiPrelocalized(JoinNames(names), {.isTrusted = true}),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                                    .Text = Strings::recycle_num_items.FormatPlural(double(CountOf(_items))),
                                    .Callback = WhileThere(*this, [this] { Recycle(); })},
                                   UIGenericMenu::Button::Cancel()}});
}

void UIMyItemsRecycleConfirmation::Recycle() {
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        // A copy, because the stepper may replace _items while the sale is under way. Signals and
        // rewards must speak of what was really sold.
        const auto items = _items;
        auto link = co_await Module::Get<IShopManager>().SellItems(items);
        // They have gone: whatever happens now, nobody shall sell them again.
        for (auto& item : items) Signal::Announce(Signals::ItemDeleted{item});
        PlaySound("shop/Recycled");
        // Takes copies and not the view, so the rewards appear even if the dialog has been closed
        // meanwhile.
        Async::Run([items, link = std::move(link)] { return ShowRewards(items, link); });
        // From here on the view itself is needed, and it may have been disposed during the wait.
        if (IsDisposed()) co_return;
        // Taken out before the call, so that it can't be called twice.
        if (const auto onRecycled = std::exchange(_onRecycled, nullptr)) onRecycled();
        ClosePopupOrNavigateBack(*this);
      },
      {.callback = [this] {
        if (!IsDisposed()) _recycleButton->ResetProgress();
      }});
}

// Takes its arguments by value: the coroutine outlives the lambda that starts it, and references
// into that would dangle.
Task<> UIMyItemsRecycleConfirmation::ShowRewards(Items recycled, std::string link) {
  Items rewards;
  for (auto& total : EarningsFrom(recycled)) {
    // Caught for each currency, so that one which fails to load doesn't hide the others. The sale
    // is done by then, and only the showing suffers.
    try {
      rewards.push_back(GameItem::Of(co_await LoadCurrency(total.ToCost())));
    } catch (const Error& error) {
      Log::Warning("a currency that came back can't be shown: {}", error.what());
    }
  }
  // If nothing came back, or nothing could be loaded, no popup opens.
  if (!rewards.empty()) ScheduleCommand(OpenRewardPopup{.Rewards = std::move(rewards), .AllowOpenAll = true, .DeeplinkUrl = std::move(link)});
}

}  // namespace Vaziza::UI
