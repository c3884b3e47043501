/*
 * Orders won rewards for display and decides whether a summary or a gift popup follows. The
 * functions pass no state to each other; only the gift popup leaves a trace, a flag in Settings
 * that stops it from opening again.
 */
#include "ui/RewardItem.h"

#include "app/IGame.h"
#include "app/Settings.h"
#include "l10n/Strings.h"
#include "ui/UIGenericMenu.h"
#include "ui/UILabel.h"

namespace Vaziza::UI {

GameItems PrepareRewards(const GameItems& rewards) {
  // Groups that keep the incoming order inside: 0 plain items, 1 spin currency, 2 containers. They
  // are joined in that order at the end.
  GameItems prepared[3];
  for (auto& reward : rewards) {
    if (!GetContainer(*reward)) {
      prepared[reward->IsBlindBoxSpinCurrency() ? 1 : 0].push_back(reward);
      continue;
    }
    auto single = std::make_shared<GameItem>(*reward);
    single->Amount = 1;
    // A container with Amount 3 becomes three entries of Amount 1 that share one copy, while the
    // original reward keeps its amount. A negative Amount counts as 0, because insert would turn
    // it into a huge unsigned count.
    prepared[2].insert(prepared[2].end(), std::max(reward->Amount, 0), single);
  }
  for (int i : {1, 2}) prepared[0].insert(prepared[0].end(), prepared[i].begin(), prepared[i].end());
  return std::move(prepared[0]);
}

bool ShouldShowSummary(const GameItems& won, const Rewards& opened) {
  if (won.size() > 1) return true;
  if (won.empty() || !IsImmediatelyUsable(*won.front())) return false;
  // For a single usable win, exactly one usable reward opened outside a container means no
  // summary; none, or two and more, means there is one.
  return std::ranges::count_if(opened, [](auto& reward) {
           return !reward.IsFromContainer && IsImmediatelyUsable(*reward.Item);
         }) != 1;
}

void ShowYouGotAGiftPopup(const GameItems& rewards) {
  if (Settings::WonGiftPopupShown.Get() || std::ranges::none_of(rewards, [](auto& item) { return IsGift(*item); })) {
    return;
  }
  using Menu = UIGenericMenu;
  Menu::Open({.Title = Strings::you_got_a_gift_only_item,
              .Icon = Menu::IconType::Gift,
              .Content = Engine::Make<UILabel>(Strings::you_got_a_gift_only_item_description),
              .Buttons = {{.Type = Menu::ButtonType::Primary,
                           .Text = Strings::go_to_inbox,
                           .Callback =
                               [] {
                                 // Set by the buttons and not on opening, so a popup that goes
                                 // away without either answer can come again.
                                 Settings::WonGiftPopupShown.Set(true);
                                 if (IGame::Instance) IGame::Instance->ShowInbox();
                               }},
                          {.Type = Menu::ButtonType::PrimaryTextNoOutline, .Text = Strings::later, .Callback = [] {
                             Settings::WonGiftPopupShown.Set(true);
                           }}}});
}

}  // namespace Vaziza::UI
