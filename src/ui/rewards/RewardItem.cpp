/*
 * Prepares won items for showing and decides what follows them. Both Prepare functions split
 * stacks of containers with Unstacked, but only PrepareRewards also sorts. The other functions
 * look at the items to decide on the summary and on the menu about gifts.
 */
#include "ui/rewards/RewardItem.h"

#include "items/GameItemExtensions.h"
#include "l10n/strings/ui/rewards.h"
#include "shop/GachaReward.h"
#include "ui/IGame.h"
#include "ui/Settings.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// Containers are opened one by one. Nobody opens more than this in a row, and others say how many there are: the last
// one stands for the rest.
GameItems Unstacked(const Ref<const GameItem>& item) {
  constexpr int most = 200;
  // Whatever is not a container stays one entry with its full amount.
  if (!GetContainer(*item)) return {item};
  auto single = std::make_shared<GameItem>(*item);
  single->Amount = 1;
  // An amount of 3 gives three entries that share one copy with the amount 1. An amount of 0 or
  // less gives no entries at all.
  GameItems all(size_t(std::clamp(item->Amount, 0, most)), single);
  if (item->Amount > most) {
    auto rest = std::make_shared<GameItem>(*item);
    // For 250 containers there are 200 entries: 199 single ones and a last one with 250 - 199 =
    // 51, so the sum stays right.
    rest->Amount -= most - 1;
    all.back() = rest;
  }
  return all;
}

}  // namespace

GameItems PrepareRewards(const GameItems& rewards) {
  GameItems prepared[3];
  for (auto& reward : rewards) {
    // The test for containers comes first: one that also counts as a spin currency still goes to
    // the end.
    auto& place = prepared[GetContainer(*reward) ? 2 : reward->IsBlindBoxSpinCurrency() ? 1 : 0];
    for (auto& item : Unstacked(reward)) place.push_back(item);
  }
  // Appends group 1 and then group 2 to group 0. Within a group the items keep the order they came
  // in.
  for (int i : {1, 2}) prepared[0].insert(prepared[0].end(), prepared[i].begin(), prepared[i].end());
  return std::move(prepared[0]);
}

std::vector<Shop::GachaReward> PrepareBlindboxRewards(const std::vector<Shop::GachaReward>& rewards) {
  std::vector<Shop::GachaReward> prepared;
  // A copy on purpose: its item is replaced below while its other fields are repeated for each
  // single container, and the input stays as it was.
  for (auto reward : rewards) {
    for (auto& item : Unstacked(reward.Item)) {
      reward.Item = item;
      prepared.push_back(reward);
    }
  }
  return prepared;
}

// Several won items always get a summary; none, or a single one that can't be used immediately,
// never do. For a single usable one the opened rewards decide: exactly one usable reward that is
// not from a container means no summary, while 0 or 2 of them mean there is one.
bool ShouldShowSummary(const GameItems& won, const Rewards& opened) {
  if (won.size() > 1) return true;
  if (won.empty() || !IsImmediatelyUsable(*won.front())) return false;
  return std::ranges::count_if(opened, [](auto& reward) {
           return !reward.IsFromContainer && IsImmediatelyUsable(*reward.Item);
         }) != 1;
}

bool ShouldShowYouGotAGiftPopup(const GameItems& rewards) {
  return !Settings::WonGiftPopupShown.Get() && std::ranges::any_of(rewards, [](auto& item) { return IsGift(*item); });
}

void ShowYouGotAGiftPopup(const GameItems& rewards) {
  if (!ShouldShowYouGotAGiftPopup(rewards)) return;
  using Menu = UIGenericMenu;
  // Opening the menu doesn't mark it as shown. Only its two buttons do that, and the first one
  // does so even if there is no game to show the inbox.
  Menu::Open({.Title = Strings::you_got_a_gift_only_item,
              .Icon = Menu::IconType::Gift,
              .Content = Engine::Make<UILabel>(Strings::you_got_a_gift_only_item_description),
              .Buttons = {{.Type = Menu::ButtonType::Primary,
                           .Text = Strings::go_to_inbox,
                           .Callback =
                               [] {
                                 Settings::WonGiftPopupShown.Set(true);
                                 if (IGame::Instance) IGame::Instance->ShowInbox();
                               }},
                          {.Type = Menu::ButtonType::PrimaryTextNoOutline, .Text = Strings::later, .Callback = [] {
                             Settings::WonGiftPopupShown.Set(true);
                           }}}});
}

}  // namespace Vaziza::UI
