/*
 * Works out which of a machine's rewards the user can give back, and opens the page that fits. The
 * counts rest on the inventory and on the rarities known so far, so LoadOwnedSwappableRewards
 * fetches both before it uses the same list as the other functions.
 */
#include "screens/gacha/SwappableRewards.h"

#include "commands/PopupCommands.h"
#include "items/GameItemExtensions.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "screens/gacha/UIGachaInfo.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"

namespace Vaziza::UI {

GameItems GetOwnedSwappableRewards(const Shop::Gacha& gacha) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory || !gacha.IsSwappable()) return {};
  const auto rarities = Module::Get<IGachaManager>().KnownSwappableRarities(gacha.SwapRewardsId);
  GameItems owned;
  std::unordered_set<ItemKey> seen;
  for (auto& reward : gacha.Rewards) {
    const int count = inventory->GetAvailableItemCount(reward.Item->Key());
    // The key is noted last, after the other tests have passed; a reward listed twice is counted
    // once.
    if (count < 1 || !IsSwappableInGacha(*reward.Item, rarities) || !seen.insert(reward.Item->Key()).second) continue;
    owned.push_back(reward.Item->WithAmount(count));
  }
  // Equal amounts keep the machine's order.
  std::ranges::stable_sort(owned, std::greater(), &GameItem::Amount);
  return owned;
}

Task<Rewards> LoadOwnedSwappableRewards(Ref<const Shop::Gacha> gacha) {
  // Must come first: the list below reads only rarities that are already known.
  co_await Module::Get<IGachaManager>().GetSwappableRarities(gacha->SwapRewardsId);
  if (auto* inventory = InventoryManager::Instance()) {
    GameItems containers;
    for (auto& container : co_await inventory->FetchContainerItemsAsync()) {
      containers.push_back(container->ToGameItem(container->Count()));
    }
    inventory->AddItems(containers);
  }
  constexpr int most = 1'000;  // others say how many there are
  Rewards copies;
  for (auto& item : GetOwnedSwappableRewards(*gacha)) {
    // The limit holds for one item, not for the list: 1,500 of one and 3 of another make 1,003
    // entries.
    copies.resize(copies.size() + size_t(std::min(item->Amount, most)), {item->WithAmount(1)});
  }
  co_return copies;
}

int GetDuplicatesCount(const Shop::Gacha& gacha) {
  // Counts kinds, not copies: amounts of 3, 2 and 1 give 2.
  return int(std::ranges::count_if(GetOwnedSwappableRewards(gacha), [](auto& item) { return item->Amount > 1; }));
}

bool HasWonAnySwappableRewards(const Shop::Gacha& gacha) { return !GetOwnedSwappableRewards(gacha).empty(); }

void OpenSwapping(const Ref<const Shop::Gacha>& gacha) {
  // Until the rarities are known the list is empty, and this leads to the rates.
  if (HasWonAnySwappableRewards(*gacha)) {
    ScheduleCommand(OpenItemSwapping{.Gacha = gacha, .SwapRewardsId = gacha->SwapRewardsId});
  } else {
    ScheduleCommand(OpenModal{.View = UIGachaSwapRates::MakePage(gacha->SwapRewardsId, gacha), .CreateNavController = true});
  }
}

}  // namespace Vaziza::UI
