/*
 * Turns the progress of a gacha into a list of bonus rewards and shows them as pages side by side.
 * Update collects three kinds in a fixed order and either refreshes the pages or builds them anew,
 * while ViewForPage makes each page when the page view asks for it. On display, the view moves to
 * the first reward not yet won.
 */
#include "screens/gacha/UIGachaProgressReward.h"

#include "items/GameItem.h"
#include "l10n/strings/screens/gacha.h"
#include "shop/Gacha.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIProgressBar.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaProgressReward, UIView)
VIEW_CLASS(UIGachaProgressRewardCell, UIView)

using BonusType = GachaProgress::Info::BonusType;

// --- What there is to get

void GachaProgress::ShowInfo() const { ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = Item, .Details = About}); }

std::vector<GachaProgress> GetProgress(const Shop::Gacha& gacha, BonusType type) {
  std::vector<GachaProgress> found;
  const auto add = [&](const Ref<GameItem>& item, int progress, int required) {
    // Progress is capped, so 12 won of 10 required shows as 10 of 10 and still counts as won.
    found.push_back({item, {type, std::min(progress, required), required}});
  };
  const int won = gacha.CompletionRewardProgress(), all = gacha.CompletionRewardAwardedAt();
  const auto addFirst = [&](const std::vector<Shop::GachaProgressReward>& rewards, int progress) {
    for (auto& reward : rewards) {
      // Only the first thing of each step is shown, and a step without any is left out.
      if (!reward.Rewards.empty()) add(reward.Rewards.front(), progress, reward.AwardedAtCount);
    }
  };
  switch (type) {
    case BonusType::Kompu:
      for (auto& item : gacha.KompuRewards) add(item, won, all);
      break;
    case BonusType::LimitedTimeKompu:
      // The check comes first because front() needs at least one reward.
      if (!gacha.LimitedTimeKompu || !gacha.LimitedTimeKompu->IsValid()) break;
      add(gacha.LimitedTimeKompu->Rewards.front(), won, all);
      found.back().About.ExpirationTime = gacha.LimitedTimeKompu->ExpirationTime;
      break;
    case BonusType::Progress: addFirst(gacha.ItemProgressRewards(), won); break;
    case BonusType::SpinProgress: addFirst(gacha.SpinProgressRewards(), gacha.SpinRewardProgress()); break;
    default: break;
  }
  return found;
}

// --- One reward

void UIGachaProgressReward::Update(const GachaProgress& reward) {
  const int progress = reward.About.BonusRewardProgress, required = reward.About.BonusRewardRequired;
  const bool countsSpins = reward.About.BonusRewardType == BonusType::SpinProgress;
  SetRarityClass(*this, reward.Item->Rarity);
  _item->BindItem(*reward.Item, UITinyItemCardOptions::Quantity);
  _titleLabel->SetText(countsSpins                                         ? Strings::spin_reward
                       : reward.About.BonusRewardType == BonusType::Kompu ? Strings::completion_reward
                                                                          : Strings::progress_reward);
  _progressLabel->SetText(countsSpins ? Strings::gacha_progress_spins : Strings::gacha_progress_items, progress, required);
  // Nothing required means a full bar, and no division by zero.
  _progressBar->SetValue(required > 0 ? float(progress) / float(required) : 1);
  _won->SetDisplay(reward.IsWon());
  // The press keeps its own copy, as the list this reward came from is cleared on the next Update.
  BindPress(*this, [reward] { reward.ShowInfo(); });
}

// --- All of them

void UIGachaProgressRewardCell::Bind() {
  SetDisplay(false);
  _pageView->SetProvider(this);
  _pageView->RegisterCallback<PageChanged>([this] { _pageIndicator->UpdateIndicators(_pageView->PageIndex()); }).Keep();
}

void UIGachaProgressRewardCell::Update(const Shop::Gacha& gacha) {
  // Taken before the list is cleared, to tell below whether the pages still fit.
  const auto count = _rewards.size();
  _rewards.clear();
  for (auto type : {BonusType::Kompu, BonusType::Progress, BonusType::SpinProgress}) {
    std::ranges::move(GetProgress(gacha, type), std::back_inserter(_rewards));
  }
  SetDisplay(!_rewards.empty());
  // With the same number of rewards the pages are refreshed in place, and the user stays on the
  // current one. A page not made yet is skipped, since ViewForPage will fill it from _rewards.
  if (_rewards.size() == count) {
    for (size_t i = 0; i < count; ++i) {
      if (_pages[i]) _pages[i]->Update(_rewards[i]);
    }
    return;
  }
  // Has to have its new size before pages are added, because ViewForPage writes into it by index.
  _pages.assign(_rewards.size(), nullptr);
  _pageView->PerformUpdates([this] {
    _pageView->RemoveAllPages();
    _pageView->AddPages(int(_rewards.size()));
  });
  _pageIndicator->SetDisplay(_rewards.size() > 1);
  _pageIndicator->SetUp(int(_rewards.size()));
}

Ref<UIView> UIGachaProgressRewardCell::ViewForPage(int index) {
  auto page = _pages[size_t(index)] = UIView::Instantiate<UIGachaProgressReward>();
  page->Update(_rewards[size_t(index)]);
  return page;
}

void UIGachaProgressRewardCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Only the first display waits; later ones move at once.
  if (std::exchange(_hasMoved, true)) return ShowNext();
  _waiting = Tween::Wait(Share(), 0.3f).OnStop([this] { ShowNext(); }).Play();  // one sees that there are others
}

void UIGachaProgressRewardCell::ShowNext() {
  // If the first two of three are won, this goes to index 2. If all are won, or there are none,
  // the page stays.
  const auto next = std::ranges::find(_rewards, false, &GachaProgress::IsWon);
  const int index = int(next - _rewards.begin());
  if (next != _rewards.end() && index != _pageView->PageIndex()) _pageView->SetPage(index, _waiting.IsValid());
}

}  // namespace Vaziza::UI
