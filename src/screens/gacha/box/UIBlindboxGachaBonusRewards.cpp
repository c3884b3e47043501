/*
 * Shows what a box gives beside its items, as small cards grouped by kind, with a row of pages for
 * each kind. Setup() builds the list of rewards, sorts it into kinds and compares their sizes with
 * those shown last. If they match, the new values are passed down into the existing pages and
 * cards; if not, the pages are built anew. Cards are made when their page is first asked for.
 */
#include "screens/gacha/box/UIBlindboxGachaBonusRewards.h"

#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/gacha/box.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaBonusReward, UIView)
VIEW_CLASS(UIBlindboxGachaPagedBonusRewards, UIView)
VIEW_CLASS(UIBlindboxGachaBonusRewards, UIView)
VIEW_CLASS(UIBlindboxGachaCompactBonusRewards, UIBlindboxGachaBonusRewards)

using enum GachaBonusRewardType;

// --- One

Ref<UIBlindboxGachaBonusReward> UIBlindboxGachaBonusReward::Instantiate(const CompletionRewardDisplayItem& item) {
  auto card = UIView::Instantiate<UIBlindboxGachaBonusReward>();
  card->Refresh(item);
  return card;
}

void UIBlindboxGachaBonusReward::Refresh(const CompletionRewardDisplayItem& item) {
  const bool isSecret = item.RewardType == SecretReward, isComplete = item.IsProgressComplete();
  const bool hasTime = item.RewardType == LimitedTimeKompu && item.ExpirationTime;
  // Limited ones have a look of their own, so a rarity class from an earlier refresh has to go.
  if (item.RewardType == LimitedTimeKompu) RemoveRarityClasses(*this);
  else SetRarityClass(*this, item.Reward->Rarity);
  EnableInClassList("bonus-reward--limited", item.RewardType == LimitedTimeKompu);
  // A secret keeps its item hidden until it is won.
  _rewardImage->BindItem(*item.Reward, isSecret && !isComplete ? UITinyItemCardOptions::Secret : UITinyItemCardOptions::NoRarityStars);
  _title->SetPrelocalizedText(item.Title);
  _progressContainer->SetDisplay(!isComplete);
  _progressBar->Style().SetWidth(Engine::Length::Percent(100 * item.Share()));
  _timeIcon->SetDisplay(hasTime);
  // The countdown writes to the same label as the texts below, so it is stopped before one of them
  // is set.
  _countdown.Stop();
  // Time comes first: a limited reward with an end shows its countdown even when complete. For the
  // others, being complete goes before being secret.
  if (hasTime) {
    _countdown.Start(*_timeLabel, {.End = item.ExpirationTime,
                                   .Period = 0.5,
                                   .Text = [](int seconds) { return LocalizedValue::TimeLeft(seconds).Value; }});
  } else if (isComplete) {
    _timeLabel->SetText(Strings::claimed);
  } else if (isSecret) {
    _timeLabel->SetPrelocalizedText("???");
  } else {
    _timeLabel->SetPrelocalizedText(fmt::format("{} / {}", item.CurrentProgress(), item.ProgressMax));
  }
  // The callback takes a copy, as the reference need not outlive this call.
  BindPress(*this, [item] {
    ShowItemInfo({.Mode = ItemInfoMode::Gacha,
                  .Item = item.Reward,
                  .Details = ItemInfoConfiguration::GachaItemInfo{item.RewardType, item.ProgressAt, item.ProgressMax,
                                                                  item.ExpirationTime}});
  });
}

// --- Those of one kind

Ref<UIBlindboxGachaPagedBonusRewards> UIBlindboxGachaPagedBonusRewards::Instantiate(Rewards rewards) {
  auto pages = UIView::Instantiate<UIBlindboxGachaPagedBonusRewards>();
  // Both are worked out before the rewards are moved away.
  const int count = int(rewards.size()), first = FarthestUncompletedPage(rewards);
  pages->_rewards = std::move(rewards);
  pages->_views.resize(size_t(count));
  pages->_pageIndicator->SetDisplay(count > 1);
  pages->_pageIndicator->SetUp(count);
  // ViewForPage() reads _rewards and _views, so both are filled before the provider is set and
  // pages are added.
  pages->_pageView->SetProvider(pages.get());
  pages->_pageView->PerformUpdates([&] {
    pages->_pageView->AddPages(count);
    pages->_pageView->SetPage(first, false);
  });
  // The indicator is set by hand for the first page, so it doesn't hang on a PageChanged for a
  // jump without animation.
  pages->_pageIndicator->UpdateIndicators(first);
  return pages;
}

void UIBlindboxGachaPagedBonusRewards::Bind() {
  _pageView->IsFadeAndScaleEffectEnabled = true;
  _pageView->RegisterCallback<PageChanged>([this] { _pageIndicator->UpdateIndicators(_pageView->PageIndex()); }).Keep();
}

// Finds the first that isn't complete, despite the name: with 4 of 3, 4 of 5 and 4 of 8 it is page
// 1. If all are complete, or there are none, it is page 0.
int UIBlindboxGachaPagedBonusRewards::FarthestUncompletedPage(const Rewards& rewards) {
  const auto next = std::ranges::find_if(rewards, [](auto& reward) { return !reward.IsProgressComplete(); });
  return next == rewards.end() ? 0 : int(next - rewards.begin());
}

// Needs as many rewards as there are views, in the same order; Setup() sees to the number by
// comparing groups. Pages not seen yet have no view and read the new values when they are made.
void UIBlindboxGachaPagedBonusRewards::Refresh(Rewards rewards) {
  _rewards = std::move(rewards);
  for (size_t i = 0; i < _views.size(); ++i) {
    if (_views[i]) _views[i]->Refresh(_rewards[i]);
  }
}

Ref<UIView> UIBlindboxGachaPagedBonusRewards::ViewForPage(int pageIndex) {
  // A reference into the list, so that a new card is kept and the same one is given back next
  // time.
  auto& view = _views[size_t(pageIndex)];
  if (!view) view = UIBlindboxGachaBonusReward::Instantiate(_rewards[size_t(pageIndex)]);
  return view;
}

// --- All

void UIBlindboxGachaCompactBonusRewards::Setup(const Shop::Gacha& gacha) {
  // Spins and items count for the same kind.
  const auto kindOf = [](const CompletionRewardDisplayItem& item) {
    switch (item.RewardType) {
      case LimitedTimeKompu: return 0;
      case Kompu: return 1;
      case SecretReward: return 3;
      default: return 2;
    }
  };
  // The keys set the order on the page: limited, completion, progress, secret. Within a kind, the
  // order of the list is kept.
  std::map<int, UIBlindboxGachaPagedBonusRewards::Rewards> kinds;
  _allProgressItems = CreateCompletionRewardDisplayItems(gacha);
  for (auto& item : _allProgressItems) kinds[kindOf(item)].push_back(item);
  if (const auto limited = kinds.find(0); limited != kinds.end()) limited->second.resize(1);
  std::vector<std::pair<int, size_t>> groups;
  for (auto& [kind, rewards] : kinds) groups.emplace_back(kind, rewards.size());
  SetDisplay(!groups.empty());
  // With the same kinds and sizes, the pages stay and the user keeps the one he is looking at.
  // Children were added in the order of the map, so the index fits.
  if (groups == _groups) {
    int index = 0;
    for (auto& [kind, rewards] : kinds) {
      static_cast<UIBlindboxGachaPagedBonusRewards&>(*ElementAt(index++)).Refresh(std::move(rewards));
    }
    return;
  }
  _groups = std::move(groups);  // one has run out, or was added
  ClearAndDisposeChildren(*this);
  for (auto& [kind, rewards] : kinds) Add(UIBlindboxGachaPagedBonusRewards::Instantiate(std::move(rewards)));
}

}  // namespace Vaziza::UI
