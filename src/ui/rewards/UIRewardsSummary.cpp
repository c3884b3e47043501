/*
 * Shows all rewards together as cells, with buttons to claim, swap, exchange gifts, follow a link
 * or spin again. Instantiate fills in rewards and options before RefreshUI, which reads both and
 * builds the cells; signals about swapping and hatching change _rewards and call it again. The
 * ways out meet in ClaimAllRewards and go on to CloseAfter, which tells OnFinished and then closes
 * the page. _canSwap is cleared once a swap has succeeded or failed.
 */
#include "ui/rewards/UIRewardsSummary.h"

#include "core/Async.h"
#include "device/Screen.h"
#include "items/GameItemExtensions.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "l10n/strings/ui/rewards.h"
#include "ui/Settings.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCard.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRewardsSummaryCell, UIView)
VIEW_CLASS(UIRewardsSummary, UINavigationView)

Ref<UIRewardsSummaryCell> UIRewardsSummaryCell::Instantiate(const Ref<const GameItem>& item, bool isNewlyAcquired) {
  auto cell = UIView::Instantiate<UIRewardsSummaryCell>();
  cell->_itemCard->SetOptions(UIItemCardOptions::RewardSummary);
  cell->_itemCard->BindItem(item);
  cell->_newItemBadge->SetDisplay(isNewlyAcquired);
  return cell;
}

Ref<UIRewardsSummary> UIRewardsSummary::Instantiate(Rewards rewards, RewardsSummaryOptions options) {
  auto page = UIView::Instantiate<UIRewardsSummary>();
  page->_rewards = std::move(rewards);
  page->_options = std::move(options);
  page->RefreshUI();
  return page;
}

void UIRewardsSummary::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UIRewardsSummary::Bind() {
  BindPress(*_gotItButton, [this] { ClaimAllRewards(); });
  BindPress(*_swapItemsButton, [this] { SwapItems(); });
  BindPress(*_repeatSpinButton, [this] { RepeatSpin(); });
  BindPress(*_exchangeGiftsButton, [this] { ScheduleCommand(OpenGiftExchange{_options.Giftables}); });
  BindPress(*_openDeeplinkButton, [this] {
    ScheduleCommand(_options.DeeplinkCommand);
    ClaimAllRewards();
  });
  // S is deduced from the function pointer, so each lambda needs the plus sign that turns it into
  // one. The listeners hold the bare page, which is why OnDispose clears them.
  auto listen = [this]<class S>(void (*answer)(UIRewardsSummary&, const S&)) {
    _listening.push_back(Signal::AddListener<S>([this, answer](const S& signal) { answer(*this, signal); }));
  };
  listen(+[](UIRewardsSummary& self, const Signals::ItemsSwapped& signal) { self.OnItemsSwapped(signal.Rewards); });
  listen(+[](UIRewardsSummary& self, const Signals::ItemSwapDismissed&) { self.ShowSwapping(false); });
  listen(+[](UIRewardsSummary& self, const Signals::ItemSwapFailed&) {
    // Keeps a later RefreshUI, after a hatching for example, from bringing the button back.
    self._canSwap = false;
    self._swapItemsButton->SetDisplay(false);
    self.ShowSwapping(false);
  });
  listen(+[](UIRewardsSummary& self, const Signals::GiftExchanged&) { self.ClaimAllRewards(); });
  listen(+[](UIRewardsSummary& self, const Signals::ContainerHatched& signal) {
    self.OnContainerHatched(*signal.Container, signal.HatchedItem);
  });
}

void UIRewardsSummary::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  RegisterBackCallback([this] {
    ClaimAllRewards();
    return true;
  });
  UIAnimation::FadeIn(*_title, 0.3f).Play();
}

void UIRewardsSummary::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
  if (_waitContext) _waitContext->Cancel();
}

void UIRewardsSummary::RefreshUI() {
  // One reward is enough, but it must both allow swapping and pass the test for the machine's
  // rarities.
  const bool hasSwappable = std::ranges::any_of(_rewards, [this](auto& reward) {
    return reward.IncludeInSwapping && IsSwappableInGacha(*reward.Item, _options.SwappableRarities);
  });
  _swapItemsButton->SetDisplay(_canSwap && !_options.SwapRewardsId.empty() && hasSwappable);
  _giftExchangeContainer->SetDisplay(!_options.Giftables.empty());
  _openDeeplinkButton->SetDisplay(bool(_options.DeeplinkCommand));

  const auto spin = _options.RepeatHandler ? _options.RepeatHandler->GetRepeatableSpin() : std::nullopt;
  _repeatSpinButton->SetDisplay(spin.has_value());
  _repeatSpinLabel->SetText(Strings::get_again, spin ? spin->Count : 0);
  const bool hasCost = spin && spin->Cost;
  // The cost is for one spin: 50 with a count of 10 shows 500.
  _repeatSpinCurrency->SetCurrency(hasCost ? spin->Cost->MultipliedBy(spin->Count) : CurrencyCost::MinusOneGold);

  ClearAndDisposeChildren(*_cells);
  for (int i = 0; i < std::ssize(_rewards); ++i) {
    const auto& item = _rewards[i].Item;
    const bool isNew = _options.IsNewlyAcquired ? _options.IsNewlyAcquired(*item) : IsNewlyAcquired(*item);
    auto cell = UIRewardsSummaryCell::Instantiate(item, isNew);
    // The index stays right because each change of _rewards in here is followed by RefreshUI,
    // which builds new cells. The cell is captured as a plain pointer, as a Ref in its own handler
    // would keep it alive.
    BindPress(*cell, [this, i, pressed = cell.get()] { OpenReward(i, pressed->Share()); });
    _cells->Add(std::move(cell));
  }
}

void UIRewardsSummary::OpenReward(int index, const Ref<VisualElement>& cell) {
  const auto& item = _rewards.at(index).Item;
  const bool isHatchable = IsHatchable(*item);
  ShowItemInfo({.Mode = isHatchable ? ItemInfoMode::Browse : ItemInfoMode::RewardsSummary,
                .Item = item,
                .Container = isHatchable ? item : nullptr},
               cell);
}

// --- The end

void UIRewardsSummary::ClaimAllRewards(bool repeatSpin) {
  Settings::ForceSummaryMultiSpinConfirmation.Set(false);
  if (!repeatSpin) {
    // The handler hears of the end just when no other spin follows.
    if (_options.RepeatHandler) _options.RepeatHandler->SpinSequenceFinished();
    return CloseAfter(0);
  }
  // Keeps the buttons from being pressed again while the handler spins; CloseAfter enables them
  // once more.
  _buttonContainer->SetEnabled(false);
  if (!_options.RepeatHandler) return;
  _options.RepeatHandler->RepeatSpin([weak = Weak<VisualElement>(Share())] {
    if (auto self = weak.lock()) static_cast<UIRewardsSummary&>(*self).CloseAfter(200);
  });
}

void UIRewardsSummary::CloseAfter(int milliseconds) {
  const auto self = std::static_pointer_cast<UIRewardsSummary>(Share());
  // Taken out before the call, so that a second way out, such as a gift exchanged during the wait,
  // doesn't report again.
  if (auto finished = std::exchange(_options.OnFinished, nullptr)) finished();
  // A second call replaces the wait of the first, so that the page isn't closed twice.
  if (_waitContext) _waitContext->Cancel();
  // OnFinished may have disposed this page already; self keeps the object valid for the check.
  if (IsDisposed()) return;
  _waitContext = Async::Run([self, milliseconds]() -> Task<> {
    if (milliseconds > 0) co_await Async::Delay(milliseconds);
    if (self->IsDisposed()) co_return;
    ClosePopupOrNavigateBack(*self);
    self->_buttonContainer->SetEnabled(true);
  });
}

void UIRewardsSummary::RepeatSpin() {
  // The spin may be gone since RefreshUI showed the button, so it is asked for again.
  if (!_options.RepeatHandler || !_options.RepeatHandler->GetRepeatableSpin()) return;
  _options.RepeatHandler->ConfirmRepeat(*this, Settings::ForceSummaryMultiSpinConfirmation.Get(),
                                        [weak = Weak<VisualElement>(Share())] {
                                          auto self = weak.lock();
                                          if (self) static_cast<UIRewardsSummary&>(*self).ClaimAllRewards(true);
                                        });
}

// --- Other rewards in place of these

// The title and the buttons make room for the swapping, and come back.
void UIRewardsSummary::ShowSwapping(bool isSwapping) {
  const auto style = _buttonContainer->ResolvedStyle();
  // Height, margin and safe area add up: 120, 16 and 34 move the buttons by 170.
  const Vector3 outside{0, style.Height() + style.Margin().bottom + Screen::SafeArea().Bottom, 0};
  // The last slide out ended by hiding the buttons, so they have to be displayed before they can
  // slide back. OnStop hides them again after the next way out.
  _buttonContainer->SetDisplay(true);
  Tween::Stop(StyleOf(*_buttonContainer), 0, false);  // it turns round where it is
  UIAnimation::Interactive(TweenTranslate(*_buttonContainer, isSwapping ? outside : Vector3()))
      .Duration(0.2f)
      .OnStop([this, isSwapping] { _buttonContainer->SetDisplay(!isSwapping); })
      .Play();
  if (isSwapping) UIAnimation::FadeOut(*_title, 0.3f).Play();
  else UIAnimation::FadeIn(*_title, 0.3f).Play();
}

void UIRewardsSummary::SwapItems() {
  ShowSwapping(true);
  auto* scheduler = Module::TryGet<IAppCommandScheduler>();
  const auto screen = scheduler ? scheduler->Execute(OpenItemSwapping{_rewards, _options.Gacha, _options.SwapRewardsId,
                                                                      _options.SwappableRarities})
                                : nullptr;
  // Without a screen nobody would end the swapping, so the title and the buttons come back at
  // once.
  if (!screen) ShowSwapping(false);
}

void UIRewardsSummary::OnItemsSwapped(const GameItems& items) {
  // After one swap the button stays away, even if the new rewards could be swapped too.
  _canSwap = false;
  _rewards.clear();
  for (auto& item : items) _rewards.push_back({item});
  RefreshUI();
}

void UIRewardsSummary::OnContainerHatched(const GameItem& container, const Ref<const GameItem>& hatched) {
  // A container that isn't in this summary is ignored. What has hatched goes to the front and not
  // to the old place: A, egg, B becomes X, A, B. It is kept out of swapping.
  const auto found =
      std::ranges::find_if(_rewards, [&](auto& reward) { return reward.Item->Key() == container.Key(); });
  if (found == _rewards.end()) return;
  _rewards.erase(found);
  _rewards.insert(_rewards.begin(), {.Item = hatched, .IncludeInSwapping = false});
  RefreshUI();
}

}  // namespace Vaziza::UI
