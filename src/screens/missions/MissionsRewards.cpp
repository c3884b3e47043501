/*
 * Draws the reward levels of a campaign and how far the user has come through them.
 * UIMissionsProgress sets the width of the bar by MissionProgress and puts a UIMissionsLevel on it
 * as a notch for each level, and pressing a level shows what it gives.
 */
#include "screens/missions/MissionsRewards.h"

#include "commands/PopupCommands.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/NumberText.h"
#include "screens/items/UIItemPreview.h"
#include "screens/season/Percent.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMissionsLevel, UIView)
VIEW_CLASS(UIMissionsProgress, UIView)

using Engine::Length;

namespace {

void ShowItem(const Ref<const GameItem>& item, const Ref<Engine::VisualElement>& origin) {
  ShowItemInfo({.Mode = ItemInfoMode::Missions, .Item = item}, origin);
}

void ShowLevel(const IntervalRewards& level, const Ref<Engine::VisualElement>& origin) {
  if (level.Rewards.empty()) return;
  // A single reward goes straight to its details; several are laid out in a row first, where each
  // card opens its own.
  if (level.Rewards.size() == 1) return ShowItem(level.Rewards.front(), origin);
  auto row = Engine::Make<UIView>();
  // The row is created outside the origin's tree, so it has to be given the styles its classes
  // need.
  InheritStyleSheets(*row, *origin);
  row->AddToClassList("missions-level-contents");
  for (auto& item : level.Rewards) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*item, UITinyItemCardOptions::Missions);
    // The plain pointer keeps the card from holding itself through its own handler.
    BindPress(*card, [item, card = card.get()] { ShowItem(item, card->Share()); });
    row->Add(card);
  }
  ScheduleCommand(OpenPopover{.View = row, .Origin = origin, .Config = PopupConfig::ActionSheet()});
}

}  // namespace

Ref<UIMissionsLevel> UIMissionsLevel::Instantiate(const IntervalRewards& level, bool isCollected) {
  auto view = UIView::Instantiate<UIMissionsLevel>();
  const auto rarest = std::ranges::max_element(level.Rewards, {}, &GameItem::Rarity);
  // Without rewards max_element returns the end, which must not be read, so the rarity is None.
  SetRarityClass(*view, rarest == level.Rewards.end() ? fbs::item::ItemRarity::None : (*rarest)->Rarity);
  // The level's own picture goes first. Otherwise the first reward is shown, which need not be the
  // rarest that gave the colour.
  if (!level.ImageUrl.empty()) view->_image->Load(level.ImageUrl);
  else if (!level.Rewards.empty()) LoadItemImage(*view->_image, *level.Rewards.front());
  view->_collectedMark->SetDisplay(isCollected);
  view->EnableInClassList("missions-level--collected", isCollected);
  BindPress(*view, [level, view = view.get()] { ShowLevel(level, view->Share()); });
  return view;
}

Task<Ref<User>> UserInOutfit(Ref<const CampaignRewards> outfit) {
  std::vector<Ref<const GameItem>> items;
  for (auto& level : outfit->Rewards) items.insert(items.end(), level.Rewards.begin(), level.Rewards.end());
  co_return items.empty() ? nullptr : co_await UserWearing(std::move(items));
}

float MissionProgress(int32_t collected, std::span<const CampaignRewardInterval> levels) {
  double reached = 0;
  int32_t begin = 0;
  for (auto& level : levels) {
    if (collected >= level.ExpThreshold) {
      ++reached;
    } else {
      reached += Percent(collected - begin, level.ExpThreshold - begin) / 100;
      break;
    }
    begin = level.ExpThreshold;
  }
  return Percent(reached, static_cast<double>(levels.size()));
}

void UIMissionsProgress::Show(const CampaignV2& campaign) {
  _progress->Style().SetWidth(Length::Percent(MissionProgress(campaign.ExpCollected, campaign.RewardIntervals)));
  // Show may be called again, so the former notches go first.
  ClearAndDisposeChildren(*_notches);
  const auto& levels = campaign.Rewards->Rewards;
  // Rewards and thresholds belong together by index, and the shorter list sets the end: 3 rewards
  // with 2 thresholds give 2 notches.
  for (size_t i = 0; i < std::min(levels.size(), campaign.RewardIntervals.size()); ++i) {
    auto level = UIMissionsLevel::Instantiate(levels[i], false);
    level->AddToClassList("missions-notch");
    level->EnableInClassList("missions-notch--reached", campaign.ExpCollected >= campaign.RewardIntervals[i].ExpThreshold);
    auto threshold = Engine::Make<UILabel>();
    threshold->AddToClassList("missions-notch__threshold");
    threshold->SetPrelocalizedText(Abbreviate(campaign.RewardIntervals[i].ExpThreshold));
    level->Add(threshold);
    _notches->Add(level);
  }
}

}  // namespace Vaziza::UI
