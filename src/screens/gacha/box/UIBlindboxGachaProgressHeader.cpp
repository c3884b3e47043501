/*
 * Draws the bar of a box with a marker at each count that brings rewards. Setup() stores the
 * items, and LayOut() places them once a width is known, which OnGeometryChanged() supplies;
 * ShowProgress() then fills the bar to match the markers. IncrementProgress() moves the bar first
 * and updates the markers when it has arrived. A marker with several rewards stacks their cards
 * and cycles through them while displayed.
 */
#include "screens/gacha/box/UIBlindboxGachaProgressHeader.h"

#include "core/tween/TweenStyle.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/RightToLeft.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaProgressRewardCard, UIView)
VIEW_CLASS(UIBlindboxGachaProgressItem, UIView)
VIEW_CLASS(UIBlindboxGachaProgressHeader, UIView)

// Units
constexpr float MarkerDistance = 64, LeftPadding = 32, SingleWidth = 129;
constexpr Vector2 StackOffset{7, -5};

// Depth 0 is the front card; at depth 2 a card is moved by 14 and -10.
static Vector3 PlaceInStack(int depth) { return {StackOffset.x * float(depth), StackOffset.y * float(depth), 0}; }

// --- One reward

Ref<UIBlindboxGachaProgressRewardCard> UIBlindboxGachaProgressRewardCard::Instantiate(const ProgressRewardDisplayItem& reward) {
  auto card = UIView::Instantiate<UIBlindboxGachaProgressRewardCard>();
  card->_reward = reward;
  card->_card->BindItem(*reward.RewardItem, UITinyItemCardOptions::NoRarityStars);
  card->SetCheckedPseudoState(reward.IsWon());
  card->ShowTimer(true);
  BindPress(*card, [reward] {
    ShowItemInfo({.Mode = ItemInfoMode::Gacha,
                  .Item = reward.RewardItem,
                  .Details = ItemInfoConfiguration::GachaItemInfo{reward.RewardType, reward.ProgressAt, reward.ProgressMax,
                                                                  reward.ExpirationTime}});
  });
  return card;
}

void UIBlindboxGachaProgressRewardCard::ShowTimer(bool show) {
  // A timer needs an end and a reward still to be won. The stack passes false for cards that lie
  // behind.
  const bool hasTimer = show && _reward.ExpirationTime && !_reward.IsWon();
  _cardTimer->SetDisplay(hasTimer);
  if (!hasTimer) return _countdown.Stop();
  _countdown.Start(*_timerLabel, {.End = _reward.ExpirationTime,
                                  .Text = [](int seconds) { return LocalizedValue::TimeLeft(seconds).Value; }});
}

// --- All that come at once

Ref<UIBlindboxGachaProgressItem> UIBlindboxGachaProgressItem::Instantiate(const ProgressDisplayItem& item) {
  auto marker = UIView::Instantiate<UIBlindboxGachaProgressItem>();
  marker->SetUp(item);
  return marker;
}

void UIBlindboxGachaProgressItem::SetUp(const ProgressDisplayItem& item) {
  _tween.Stop(false);
  // Set before UpdateWith(), which would otherwise celebrate a marker that was won long ago.
  _isWon = item.IsWon;
  EnableInClassList("blindbox-gacha-progress-item--big", item.IsBig);
  ClearAndDisposeChildren(*_container);
  // Inserting at 0 turns the order round, so the first reward becomes the last child and lies in
  // front.
  for (auto& reward : item.Rewards) _container->Insert(0, UIBlindboxGachaProgressRewardCard::Instantiate(reward));
  Stack();
  UpdateWith(item);
  // If not displayed yet, OnDisplayBegin() starts the cycle instead.
  if (IsDisplayed()) Cycle();
}

void UIBlindboxGachaProgressItem::UpdateWith(const ProgressDisplayItem& item) {
  _indicatorLabel->SetPrelocalizedText(fmt::to_string(item.AwardedAt));
  EnableInClassList("blindbox-gacha-progress-item--won", item.IsWon);
  _glow->SetDisplay(item.IsWon);
  // Goes on just when the marker turns from not won to won. The exchange comes first, so the new
  // state is stored in any case.
  if (std::exchange(_isWon, item.IsWon) || !item.IsWon) return;
  _winningTween.Stop(false);
  _winningTween = Tween::Group(Share())
                      .Element(TweenScale(*_glow, 0.5f, 1).Duration(0.3f))
                      .Element(TweenScale(*_rewardItem, 1, 1.2f).Duration(0.6f).PingPong())
                      .Play();
}

void UIBlindboxGachaProgressItem::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // A cycle broken off by OnDisplayEnd() may have left cards faded or between places, so they are
  // put back before it starts again.
  Stack();
  Cycle();
}
void UIBlindboxGachaProgressItem::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  // The cycle keeps itself going through its OnStop callbacks, so it relies on Stop(false) not
  // calling them.
  _tween.Stop(false);
}
void UIBlindboxGachaProgressItem::OnDispose() {
  _tween.Stop(false);
  _winningTween.Stop(false);
}

// The last child lies in front.
void UIBlindboxGachaProgressItem::Stack() {
  const int count = _container->ChildCount();
  for (int i = 0; i < count; ++i) {
    auto& card = static_cast<UIBlindboxGachaProgressRewardCard&>(*_container->ElementAt(i));
    // With three cards, child 2 has depth 0 and child 0 has depth 2.
    card.Style().SetTranslate(Engine::Translate{StackOffset.x * float(count - 1 - i), StackOffset.y * float(count - 1 - i)});
    card.Style().SetOpacity(1);
    card.ShowTimer(i == count - 1);
  }
}

// The front one fades, and comes up again behind the others.
void UIBlindboxGachaProgressItem::Cycle() {
  _tween.Stop(false);
  const int count = _container->ChildCount();
  // A single card has nothing to change places with.
  if (count < 2) return;
  auto& front = *_container->ElementAt(count - 1);
  _tween = Tween::Sequence(_container->Share())
               .Element(Tween::Wait(front.Share(), 2))
               .Element(TweenOpacity(front, 1, 0).Duration(0.5f))
               .OnStop([this, count] {
                 // The faded card becomes child 0 and the others each move up one index, so the
                 // loop below sees the new order.
                 _container->ElementAt(count - 1)->SendToBack();
                 auto sliding = Tween::Group(_container->Share());
                 for (int i = 0; i < count; ++i) {
                   auto& card = static_cast<UIBlindboxGachaProgressRewardCard&>(*_container->ElementAt(i));
                   card.Style().SetOpacity(1);
                   card.ShowTimer(i == count - 1);
                   // Each card slides one step forward. With three, the one sent back comes from
                   // depth 3 to 2, the others from 2 to 1 and from 1 to 0.
                   sliding.Element(TweenTranslate(card, PlaceInStack(count - i), PlaceInStack(count - 1 - i)).Duration(0.5f));
                 }
                 _tween = sliding.OnStop([this] { Cycle(); }).Play();
               })
               .Play();
}

// --- The way from one to the next

void UIBlindboxGachaProgressHeader::Bind() {
  BindPress(*_scrollIndicator, [this] { _scrollView->ScrollToEnd(0.3f); });
  _scrolling = _scrollView->RegisterValueChangedCallback([this](auto&) { OnScrolled(); });
}

void UIBlindboxGachaProgressHeader::Setup(const Shop::Gacha& gacha) {
  _currentProgress = gacha.CompletionRewardProgress();
  _displayItems = CreateProgressDisplayItems(gacha);
  SetDisplay(!_displayItems.empty());
  UpdateCollectedLabel(gacha);
  // Before the first layout there is no width to place markers by; OnGeometryChanged() does it
  // then.
  if (_width > 0) LayOut();
}

void UIBlindboxGachaProgressHeader::UpdateCollectedLabel(const Shop::Gacha& gacha) {
  _collectedCount->SetPrelocalizedText(CollectedText(gacha));
}

void UIBlindboxGachaProgressHeader::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_width > 0) LayOut();
}

void UIBlindboxGachaProgressHeader::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const float width = _mainContainer->Layout().width - MarkerDistance / 2;  // the last marker is as wide as the others
  // Skips a width that is zero, negative or not a number, and one that hasn't changed, so laying
  // out doesn't set off another round.
  if (!(width > 0) || std::exchange(_width, width) == width) return;
  Schedule([this] { LayOut(); }).Keep();  // nothing changes while it is laid out
}

void UIBlindboxGachaProgressHeader::OnDispose() {
  _tween.Stop(false);
  _scrolling.Close();
}

UIBlindboxGachaProgressHeader::DisplayMode UIBlindboxGachaProgressHeader::GetMode(float width) const {
  using enum DisplayMode;
  const auto count = _displayItems.size();
  // With two, the markers stand at half and full width. From three on, it depends on the room: at
  // a width of 352, six items are 320 / 5 = 64 apart and still fit, while seven would be about 53
  // apart and scroll.
  if (count == 1) return SingleItem;
  if (count < 3) return Proportional;
  return (width - LeftPadding) / float(count - 1) < MarkerDistance ? Scrollable : EvenlySpaced;
}

void UIBlindboxGachaProgressHeader::LayOut() {
  using enum DisplayMode;
  // Done before the test for empty, so that old markers go when no items are left.
  ClearAndDisposeChildren(*_itemsContainer);
  if (_displayItems.empty()) return;
  _mode = GetMode(_width);
  const int count = int(_displayItems.size());
  EnableInClassList("blindbox-gacha-progress-header--single-item", _mode == SingleItem);
  EnableInClassList("blindbox-gacha-progress-header--scrollable", _mode == Scrollable);
  // When scrolling, the content gets the width it needs: seven items take 32 + 6 * 64 = 416.
  const float width = _mode == SingleItem ? SingleWidth : _mode == Scrollable ? LeftPadding + float(count - 1) * MarkerDistance : _width;
  const float padding = count > 2 ? LeftPadding : 0;
  const float distance = (width - padding) / float(count > 2 ? count - 1 : count);
  // Must tell where the first marker's centre lies as a share of the width, since FilledShare()
  // reckons from it. With five items at 352 that is 32 / 352, about 0.09.
  _firstMarker = count == 1 ? 1 : count == 2 ? 0.5f : LeftPadding / width;
  _itemsContainer->Style().SetWidth(width);
  const bool isPinned = _mode == Scrollable;  // the last one stays in sight
  for (int i = 0; i < count - (isPinned ? 1 : 0); ++i) {
    auto marker = UIBlindboxGachaProgressItem::Instantiate(_displayItems[size_t(i)]);
    // Half a marker is taken off so that its centre is on the spot. With five items at 352, the
    // distance is 80, and marker 1 starts at 80 with its centre at 112.
    const float place = distance * float(count > 2 ? i : i + 1) + padding - MarkerDistance / 2;
    if (Localization::RightToLeft::IsEnabled()) marker->Style().SetRight(place);
    else marker->Style().SetLeft(place);
    _itemsContainer->Add(marker);
  }
  _lastItemContainer->SetDisplay(isPinned);
  if (isPinned) _lastItem->SetUp(_displayItems.back());
  // Comes after _firstMarker is set, and without animation, as a new layout is no progress.
  ShowProgress(false);
  OnScrolled();
}

void UIBlindboxGachaProgressHeader::ShowProgress(bool isAnimated, std::function<void()> onStop) {
  const auto width = Engine::Length::Percent(100 * FilledShare(_displayItems, _currentProgress, _firstMarker));
  _tween.Stop(false);
  // Without animation, onStop is not called.
  if (!isAnimated) return _progressFill->Style().SetWidth(width);
  _tween = TweenStyle<Engine::StyleProperty::Width>(*_progressFill, width).Duration(0.2f).OnStop(std::move(onStop)).Play();
}

void UIBlindboxGachaProgressHeader::IncrementProgress() {
  ++_currentProgress;
  ShowProgress(true, [this] {
    bool hasChanged = false;
    // The |= has no short circuit, so each item gets the new count even after one has changed. The
    // count is read when the bar arrives, so it takes in steps added meanwhile.
    for (auto& item : _displayItems) hasChanged |= item.UpdateProgress(_currentProgress);
    if (!hasChanged) return;
    for (int i = 0; i < _itemsContainer->ChildCount(); ++i) {
      // Children were added from the first item on, so indices match. The pinned last one isn't
      // among them and is updated below.
      static_cast<UIBlindboxGachaProgressItem&>(*_itemsContainer->ElementAt(i)).UpdateWith(_displayItems[size_t(i)]);
    }
    if (_mode == DisplayMode::Scrollable) _lastItem->UpdateWith(_displayItems.back());
  });
}

void UIBlindboxGachaProgressHeader::OnScrolled() {
  // Where nothing scrolls, this counts as the end, so the indicator stays hidden.
  const bool isAtEnd = _mode != DisplayMode::Scrollable || _scrollView->IsAtEnd();
  EnableInClassList("blindbox-gacha-progress-header__last-item--shown", isAtEnd);
  _scrollIndicator->SetDisplay(!isAtEnd);
}

}  // namespace Vaziza::UI
