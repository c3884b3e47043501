/*
 * Shows the gifts of the day and the button that leads to the lucky wheel, each only if the shop's
 * features and a video ad service allow it. The outer view asks for those features, shows or hides
 * both parts and lends its button to the gift list. The list loads the rewards, marks the first
 * unclaimed one as next and claims it on a press, after a film if it isn't free. Timers running
 * twice a second keep the countdowns right. The wheel's data is one shared object, which the wheel
 * page changes and this view reads.
 */
#include "screens/cash/UIDailyRewards.h"

#include "commands/PopupCommands.h"
#include "core/Dates.h"
#include "device/audio/PlaySound.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/cash.h"
#include "net/InBackground.h"
#include "notify/UnseenIndicatorsManager.h"
#include "screens/cash/UILuckyWheel.h"
#include "ui/popups/WatchAd.h"
#include "shop/DailyRewards.h"
#include "shop/IDailyRewards.h"
#include "shop/IShopCatalogue.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDailyGiftComponentCell, UIView)
VIEW_CLASS(UIDailyGiftsComponent, UIView)
VIEW_CLASS(UIDailyRewards, UIView)

using Shop::Offerwalls::VideoAdPlacement, Shop::VideoAdSource;

// --- A gift

Ref<UIDailyGiftComponentCell> UIDailyGiftComponentCell::Instantiate(const Shop::DailyVideoReward& reward,
                                                                    bool isSelected) {
  auto cell = UIView::Instantiate<UIDailyGiftComponentCell>();
  cell->EnableInClassList("daily-gift-component-cell-selected", isSelected);
  cell->EnableInClassList("daily-gift-component-cell-claimed", reward.IsClaimed);
  LoadItemImage(*cell->_itemImage, *reward.Item);
  cell->_amountLabel->SetText(Strings::x_amount, reward.Item->Amount);
  // Keeps its own Ref to the item, as the reward is only a reference here and a later load may
  // replace the list it came from.
  BindPress(*cell->_itemImage, [item = reward.Item] { ShowItemInfo({.Mode = ItemInfoMode::Wallet, .Item = item}); });
  return cell;
}

// --- All of today

void UIDailyGiftsComponent::SetButton(UIButton& button, UILabel& label, VisualElement& filmIcon) {
  // The three belong to the parent and are only pointed to. They must be set before this view is
  // displayed, since Show, Tick and Press use them without asking whether they are there. The
  // button stays off until Show finds a gift.
  _getButton = &button;
  _getButtonLabel = &label;
  _getButtonIcon = &filmIcon;
  _getButtonIcon->SetDisplay(false);
  _getButton->SetEnabled(false);
  BindPress(button, [this] { Press(); });
}

void UIDailyGiftsComponent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
  WhileDisplayed(WhenInventoryIsLoaded([this] { Load(); }));
  // Also called directly, so that the gifts don't have to wait for the inventory.
  Load();
}

void UIDailyGiftsComponent::Load() {
  constexpr double Pause = 5;  // seconds, before it asks again for tomorrow's
  // Once the reset time has passed, Tick would otherwise load every half second until a new list
  // comes. After a load at second 100, the next one from Tick comes at 105 at the earliest.
  _nextLoad = Clock::Current().Seconds() + Pause;
  _loading.Run([this] {
    return KeepAsking("UIDailyGiftsComponent.Load", [this]() -> Task<> {
      _rewardList = co_await Async::Wait(Module::Get<IDailyRewards>().GetDailyVideoRewardList());
      Show();
    });
  });
}

Ref<Shop::DailyVideoReward> UIDailyGiftsComponent::NextReward() const {
  if (!_rewardList) return nullptr;
  // The order of the list is the order of claiming: with the first two claimed, the third is next,
  // even if a later one is claimed already.
  const auto next = std::ranges::find(_rewardList->Rewards, false, [](auto& reward) { return reward->IsClaimed; });
  return next == _rewardList->Rewards.end() ? nullptr : *next;
}

void UIDailyGiftsComponent::Show() {
  const auto next = NextReward();
  const UIView* nextCell = nullptr;
  ClearAndDisposeChildren(*_section);
  for (auto& reward : _rewardList->Rewards) {
    const auto cell = UIDailyGiftComponentCell::Instantiate(*reward, reward == next);
    _section->Add(cell);
    if (reward == next) nextCell = cell.get();
  }
  const int place = nextCell ? _section->IndexOf(nextCell) : -1;
  // Scrolls only if the next gift has moved, say from place 2 to 3 after a claim; a reload with
  // the same place leaves the user's scrolling alone. With none left the place becomes -1, so the
  // first gift of a new day is scrolled to again.
  if (std::exchange(_nextPlace, place) != place && nextCell) _strip->ScrollTo(*nextCell);  // otherwise it stays put
  _getButton->SetEnabled(next && !IsRunningAsync());
  _getButtonIcon->SetDisplay(next && !next->IsFree);
  _getButton->EnableInClassList("button-primary", next && next->IsFree);
  if (next) _getButtonLabel->SetText(next->IsFree ? Strings::get_free_daily_gift : Strings::get_daily_gift);
  else Tick();
}

// Once all are taken, the button tells when there are new ones. A new day also brings back what nobody has taken.
void UIDailyGiftsComponent::Tick() {
  // Stays out of the way during a claim, so that no load from here swaps the list under it.
  if (!_rewardList || IsRunningAsync()) return;
  const int left = SecondsUntil(_rewardList->ResetsAt);
  if (!NextReward()) _getButtonLabel->SetPrelocalizedText(LocalizedValue::TimeLeft(left).Value);
  if (left == 0 && Clock::Current().Seconds() >= _nextLoad) Load();
}

void UIDailyGiftsComponent::Press() {
  // Opening the gifts counts as seen even if there is nothing to take, hence before the checks.
  if (auto* indicators = Indicators::UnseenIndicatorsManager::Instance()) indicators->DailyGiftsViewed();
  if (IsRunningAsync() || !NextReward()) return;
  RunAsync([this](Ref<AsyncContext>) { return ClaimAsync(); },
           {.modal = false, .disable = false, .callback = [this] { Show(); }});
  // The run itself disables nothing, so the button is switched off here; Show in the callback
  // turns it on again if another gift is left.
  _getButton->SetEnabled(false);
}

Task<> UIDailyGiftsComponent::ClaimAsync() {
  // Held through the film and the claim, so both concern the same gift even if the list is loaded
  // anew meanwhile. Press has made sure that there is one.
  const auto reward = NextReward();
  // A film that isn't seen through ends it here: nothing is claimed and the same gift stays next.
  if (!reward->IsFree && !co_await WatchAd(VideoAdPlacement::RewardedVideo(), VideoAdSource::DailyVideoReward)) co_return;
  if (!co_await Module::Get<IDailyRewards>().ClaimDailyVideoReward(reward)) co_return;
  PlaySound("shop/Plinth");
  ScheduleCommand(OpenRewardPopup{.Rewards = {reward->Item}});
}

// --- With the wheel

void UIDailyRewards::Bind() {
  _dailyGifts->SetButton(*_getButton, *_getButtonLabel, *_getButtonIcon);
  BindPress(*_spinButton, [this] { OpenWheel(); });
  // Both parts stay hidden until Load knows what is offered.
  Show(false, false);
}

void UIDailyRewards::Show(bool hasGifts, bool hasWheel) {
  EnableInClassList("daily-rewards--none", !hasGifts && !hasWheel);
  _dailyGifts->SetDisplay(hasGifts);
  _getButton->SetDisplay(hasGifts);
  _spinButton->SetDisplay(hasWheel);
}

void UIDailyRewards::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { UpdateWheel(); }, {.every = 0.5}));
  WhileDisplayed(Indicators::Follow([this](auto& unseen) {
    _newGifts->SetDisplay(unseen.NewDailyGifts);
    _newWheel->SetDisplay(unseen.NewLuckyWheel);
  }));
  WhileDisplayed(WhenInventoryIsLoaded([this] { Load(); }));
  // A wheel already known isn't asked for again on each display; without one, the features are
  // looked up every time.
  if (!_luckyWheel) Load();
}

void UIDailyRewards::Load() {
  RunAsync([this](Ref<AsyncContext>) {
    return KeepAsking("UIDailyRewards.Load", [this]() -> Task<> {
      const auto features = co_await Module::Get<IShopCatalogue>().GetShopFeaturesAsync();
      auto* offerwalls = Module::TryGet<IOfferwallManager>();
      // Without a video ad service both parts are left out, the free gifts too.
      const bool hasFilms = offerwalls && offerwalls->GetVideoAdService();
      if (IsDisposed()) co_return;
      const bool hasWheel = hasFilms && features->LuckyWheelEnabled;
      Show(hasFilms && features->DailyVideosEnabled, hasWheel);
      if (!hasWheel) co_return;
      const auto wheel = co_await Module::Get<IDailyRewards>().GetLuckyWheel();
      // An open wheel page holds this very object, so only the time of the next spin is written
      // into it. A new object would leave that page with the old one.
      if (_luckyWheel) _luckyWheel->NextSpin = wheel->NextSpin;  // it may stand open
      else _luckyWheel = wheel;
      if (!IsDisposed()) UpdateWheel();
    });
  }, {.modal = false, .disable = false});
}

void UIDailyRewards::UpdateWheel() {
  // Three cases: open and free, open for a film, or waiting with a countdown. Before the wheel is
  // known the button is off and its text is left alone.
  const bool isOpen = _luckyWheel && _luckyWheel->NextSpin.IsOpen(), isFree = isOpen && _luckyWheel->NextSpin.IsFree();
  _spinButton->SetEnabled(isOpen);
  _spinAdIcon->SetDisplay(isOpen && !isFree);
  if (isOpen) _spinLabel->SetText(isFree ? Strings::free : Strings::spin);
  else if (_luckyWheel) {
    _spinLabel->SetPrelocalizedText(LocalizedValue::TimeLeft(SecondsUntil(_luckyWheel->NextSpin.Time)).Value);
  }
}

void UIDailyRewards::OpenWheel() {
  if (!_luckyWheel) return;
  // Hands over the shared object, so the result of a spin is seen here at the next UpdateWheel
  // without another load.
  ScheduleCommand(OpenModal{.View = UILuckyWheel::Instantiate(_luckyWheel), .Animation = PopupAnimation::FadeIn});
}

}  // namespace Vaziza::UI
