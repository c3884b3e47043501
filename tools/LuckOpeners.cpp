/*
 * Opens the pages around a gacha machine, with rewards of that machine or items of the inventory
 * in them. WithMachine fetches the machine and its swappable rarities and only then calls the
 * function it was given. The functions that take a machine pick what to show and schedule the
 * command for one view; those that ask for the known rarities count on that earlier fetch.
 */
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "screens/gacha/UIBlindboxGachaInfo.h"
#include "screens/gacha/UIGachaAnimation.h"
#include "screens/gacha/UIGachaWish.h"
#include "screens/gacha/cards/UIBlindboxGachaAnimation.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "tools/PageOpeners.h"
#include "ui/rewards/RewardItem.h"
#include "ui/rewards/UIRewardsSummary.h"

namespace Vaziza::UI::Tools {

// The first rewards in the machine's order; fewer than asked for when it has fewer.
static GameItems SomeRewards(const Shop::Gacha& machine, size_t count) {
  GameItems items;
  for (auto& reward : machine.Rewards) {
    if (items.size() < count) items.push_back(reward.Item);
  }
  return items;
}

// The id is kept as a view, so its text must outlive the opener, as a literal does.
Opener WithMachine(std::string_view id, std::function<void(Ref<const Shop::Gacha>)> open) {
  return [id, open] {
    Async::Run([id, open]() -> Task<> {
      auto& machines = Module::Get<IGachaManager>();
      const auto machine = co_await machines.GetGachaAsync(std::string(id));
      // The result isn't used here: it is awaited because SwapRewards and ShowSwappableBox later
      // ask for the known rarities without waiting.
      co_await machines.GetSwappableRarities(machine->SwapRewardsId);
      open(machine);
    });
  };
}

void SwapRewards(const Ref<const Shop::Gacha>& machine) {
  const auto& id = machine->SwapRewardsId;
  OpenItemSwapping command{{}, machine, id, Module::Get<IGachaManager>().KnownSwappableRarities(id)};
  for (auto& item : SomeRewards(*machine, 8)) command.Rewards.push_back({item});
  ScheduleCommand(command);
}

void MakeWish(const Ref<const Shop::Gacha>& machine) {
  ScheduleCommand(OpenPopup{.View = UIGachaSelectWish::Instantiate(machine), .Config = PopupConfig::ExpandedBottomSheet()});
}

void ShowBoxInfo(const Ref<const Shop::Gacha>& machine) {
  ScheduleCommand(OpenFullscreen{.View = UIBlindboxGachaInfo::Instantiate(machine)});
}

void OpenBlindBox(const Ref<const Shop::Gacha>& machine) {
  ScheduleCommand(OpenModal{.View = UIBlindboxGachaAnimation::Instantiate(SomeRewards(*machine, 5), machine, nullptr)});
}

void ShowBonusCards(const Ref<const Shop::Gacha>& machine) {
  ScheduleCommand(OpenModal{.View = UICardRewardReveal::Instantiate(
                                SomeRewards(*machine, 2),
                                {.Gacha = machine, .BonusRewardType = UICardRewardReveal::BonusType::Progress})});
}

void ShowSpecialCards(const Ref<const Shop::Gacha>& machine) {
  // A copy, so that the wish mark doesn't reach the machine that others share. Both reward lists
  // need at least one entry.
  const auto told = std::make_shared<Shop::Gacha>(*machine);
  told->Rewards.front().IsWished = true;
  ScheduleCommand(OpenModal{.View = UICardRewardReveal::Instantiate(
                                {machine->SecretRewards.front().Item, told->Rewards.front().Item}, {.Gacha = told})});
}

void ShowBonusBox(const Ref<const Shop::Gacha>& machine) {
  const RewardAnimationOptions options{.Gacha = machine, .BonusRewardType = UICardRewardReveal::BonusType::Kompu};
  ScheduleCommand(OpenModal{.View = UIGachaAnimation::Instantiate(SomeRewards(*machine, 1), options)});
}

void ShowSwappableBox(const Ref<const Shop::Gacha>& machine) {
  const auto rarities = Module::Get<IGachaManager>().KnownSwappableRarities(machine->SwapRewardsId);
  // Opens the first item that passes the checks, and nothing when there is none.
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    // Null for whatever isn't available clothing, so the swap check below only gets a real item.
    const auto thing = item->ToGameItemType() == GameItemType::Clothing && item->IsAvailable() ? item->ToGameItem(1) : nullptr;
    if (!thing || !IsSwappableInGacha(*thing, rarities)) continue;
    return (void)ScheduleCommand(OpenModal{.View = UIGachaAnimation::Instantiate({thing}, {.Gacha = machine})});
  }
}

}  // namespace Vaziza::UI::Tools
