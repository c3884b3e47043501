/*
 * Lists gifts and redeems them singly or all together. The first Refresh creates the provider, and
 * later ones reload it. Claim and ClaimAll wait for the redemption, schedule a popup with the
 * rewards and refresh the list, whose OnChanged decides whether the button for claiming all is
 * shown.
 */
#include "screens/inbox/UIGifts.h"

#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "items/GameItem.h"
#include "items/WhenInventoryIsLoaded.h"
#include "screens/inbox/GiftsProvider.h"
#include "social/inbox/InboxSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

using Inbox::IGifts;

VIEW_CLASS(UIGifts, UIView)

namespace {

using Rewards = std::vector<Ref<const GameItem>>;

// One of each kind, the rarest first, and money at the end of those that are as rare.
Rewards Merge(const Inbox::RedeemAllGiftsResult& result) {
  std::vector<Ref<GameItem>> merged;
  for (auto& gift : result.RedeemedGifts) {
    for (auto& item : gift.Rewards) {
      const auto same = std::ranges::find(merged, item->Key(), [](auto& each) { return each->Key(); });
      // The first of a kind is copied, so that adding amounts leaves the result's own items
      // unchanged. Two gifts with 50 and 30 of one key end as a single entry of 80.
      if (same == merged.end()) merged.push_back(std::make_shared<GameItem>(*item));
      else (*same)->Amount += item->Amount;
    }
  }
  // Pairs sort from the greatest down: (3, true) for an item precedes (3, false) for money, which
  // still precedes (2, true). Equal pairs keep the order of the gifts.
  std::ranges::stable_sort(merged, std::greater(), [](auto& item) {
    return std::pair(int(item->Rarity), !item->IsCurrency());
  });
  return {merged.begin(), merged.end()};
}

}  // namespace

void UIGifts::Bind() {
  _claimAllButton->SetDisplay(false);
  BindPress(*_claimAllButton, [this] { ClaimAll(); });
}

void UIGifts::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::NewGift>([this](auto&) { Refresh(); });
  WhileDisplayed(WhenInventoryIsLoaded([this] { Refresh(); }));
  if (!_provider || IsStale()) Refresh();
}

void UIGifts::Reset() {
  _collection->ScrollToBeginning();
  Refresh(true);
}

void UIGifts::Refresh(bool isAwaited) {
  if (_provider) return _provider->Refresh(isAwaited);
  _provider = std::make_shared<GiftsProvider>([this](auto& gift) { Claim(gift.Id, gift.IsGiftable()); });
  _provider->OnChanged = [this] { _claimAllButton->SetDisplay(_provider->HasUnopenedGifts()); };
  _gifts->SetProvider(_provider);
  _pullToRefresh->RefreshWith(_provider);
}

void UIGifts::Claim(const std::string& giftId, bool isGiftable) {
  // The id is copied, because the work goes on after the caller's reference may have ended.
  RunAsync([this, giftId, isGiftable](Ref<AsyncContext>) -> Task<> {
    const auto items = co_await Module::Get<IGifts>().RedeemGiftAsync(giftId);
    OpenRewardPopup popup{.Rewards = Rewards(items.begin(), items.end()), .AllowOpenAll = true};
    if (isGiftable) popup.ClaimedGiftables[giftId] = popup.Rewards;
    ScheduleCommand(std::move(popup));
    // The popup appears even if the page is gone by now; only the refresh needs the page.
    if (!IsDisposed()) _provider->Refresh();
  });
}

void UIGifts::ClaimAll() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto result = co_await Module::Get<IGifts>().RedeemAllGiftsAsync();
    OpenRewardPopup popup{.Rewards = Merge(result), .AllowOpenAll = true};
    for (auto& [id, items] : result.GiftablesMap) popup.ClaimedGiftables[id] = Rewards(items.begin(), items.end());
    if (!popup.Rewards.empty()) ScheduleCommand(std::move(popup));
    if (!IsDisposed()) _provider->Refresh();
  });
}

}  // namespace Vaziza::UI
