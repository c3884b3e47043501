/*
 * Drives the gacha box screens in a running client and checks what is left behind: rewards,
 * progress, tickets and dialogs. Tests built on the fixture wait for a filled inventory before
 * anything else, and those that open a box tap their way through to the rewards page. Two of them
 * then ask the gacha manager for the box again, so the progress they check is the manager's and
 * not what the page displays. The last test needs no client, as it calculates the filled share of
 * a progress bar.
 */
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/ClientTest.h"
#include "screens/gacha/UIGachaButtons.h"
#include "screens/gacha/box/BlindboxProgress.h"
#include "screens/gacha/box/UIBlindboxGacha.h"
#include "screens/gacha/box/UIBlindboxGachaRewardsInfo.h"
#include "shop/IGachaManager.h"
#include "world2d/Room2D.h"

namespace Vaziza {

struct BoxTest : ClientTest {
  void StartWithThings() {
    StartAtHome();
    Until("what the user has", [] { return !Module::Get<IInventoryManager>().Items()->empty(); });
  }
  void Unpack() {
    const auto isThere = [] { return Find<UI::UIBlindboxGachaRewardsInfo>() != nullptr; };
    Until("the collection", [&] {
      // The order matters: one pass taps the first name that is enabled and then leaves the loop,
      // so the scene image gets a tap when none of the buttons before it can take one.
      for (auto* name : {"_openBoxSwipePanel", "_continueButton", "_gotItButton", "_openAllButton", "_sceneRenderImage"}) {
        const auto element = Find(name);
        if (!element || !element->EnabledInHierarchy()) continue;
        Tap(element->WorldBound().Center());
        for (int i = 0; i < 10 && !isThere(); ++i) Frame();  // it goes by itself
        break;
      }
      return isThere();
    });
  }
};

// From the button over the box and its cards to the place in the collection, which the servers hear of.
TEST_F(BoxTest, WhatWasInItTakesItsPlace) {
  StartWithThings();
  ScheduleCommand(OpenGachaPopup{"sandwich-tin"});
  // Yields nothing until the box page is there, so a gacha button on another page isn't tapped by
  // mistake.
  Tap("the button", [] { return Find<UI::UIBlindboxGacha>() ? Find<UI::UIGachaButton>() : nullptr; });
  Unpack();
  Until("the box again", [] { return !Find<UI::UIBlindboxGachaRewardsInfo>() && Find<UI::UIBlindboxGacha>(); });
  Ref<Shop::Gacha> box;
  // The coroutine writes to the local box by reference, so the test must wait for it before
  // reading the box or returning.
  Async::Run([&]() -> Task<> { box = co_await Module::Get<IGachaManager>().GetGachaAsync("sandwich-tin"); });
  Until("what the servers know", [&] { return box != nullptr; });
  EXPECT_TRUE(box->UnseenBlindboxRewards().empty());
  EXPECT_EQ(box->CompletionRewardProgress(), 1);
}

// Turning the window begins the page anew, also before the first piece has flown in.
TEST_F(BoxTest, TakesItsPlaceWhileTheWindowTurns) {
  StartWithThings();
  ScheduleCommand(OpenGachaPopup{"sandwich-tin"});
  Tap("the button", [] { return Find<UI::UIBlindboxGacha>() ? Find<UI::UIGachaButton>() : nullptr; });
  Unpack();
  // Unpack returns as soon as the rewards page exists, so the resize hits the page at its very
  // beginning.
  window->Resize({844, 390});
  Until("the box again", [] { return !Find<UI::UIBlindboxGachaRewardsInfo>() && Find<UI::UIBlindboxGacha>(); });
  Ref<Shop::Gacha> box;
  Async::Run([&]() -> Task<> { box = co_await Module::Get<IGachaManager>().GetGachaAsync("sandwich-tin"); });
  Until("what the servers know", [&] { return box != nullptr; });
  EXPECT_EQ(box->CompletionRewardProgress(), 1);
}

TEST_F(BoxTest, OpensForTicketsOfItsOwn) {
  StartWithThings();
  const auto& inventory = Module::Get<IInventoryManager>();
  const auto key = ItemKey::Make(CurrencyCost{CurrencyCost::CurrencyType::CustomCurrency, 1, "trunk-tickets"});
  const auto tickets = inventory.Find(key);
  ASSERT_TRUE(tickets);
  ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = tickets->ToGameItem()});
  Write("_quantityInput", "1");
  Tap("_quantityPositiveButton");
  Unpack();
  EXPECT_EQ(inventory.GetAvailableItemCount(key), 2);
}

// What can be exchanged isn't known before the servers have told it.
TEST_F(BoxTest, OffersToExchangeWhatOneHasTwice) {
  StartWithThings();
  const auto items = Module::Get<IInventoryManager>().Items();
  const auto owned = std::ranges::find_if(*items, [](auto& item) {
    return item->ToGameItemType() == GameItemType::Clothing && item->IsAvailable() && item->ToGameItem(1)->Rarity >= ItemRarity::Uncommon;
  });
  ASSERT_NE(owned, items->end());
  const auto thing = (*owned)->ToGameItem(2);
  // The piece is already owned, so adding it again makes it a duplicate.
  InventoryManager::Instance()->AddItems(UI::GameItems{thing});
  Ref<Shop::Gacha> box;
  Async::Run([&]() -> Task<> { box = co_await Module::Get<IGachaManager>().GetGachaAsync("tiger-library"); });
  Until("the box", [&] { return box != nullptr; });
  // Replaces the box's own rewards, so the page is sure to show the duplicate.
  box->Rewards = {{.Item = thing}};
  ScheduleCommand(OpenModal{.View = UI::UIBlindboxGachaRewardsInfo::Instantiate(box, UI::GachaRewardsInfoMode::Standard)});
  Tap("_closeSwapInfo");
  Until("room for the others", [] { return !Find("_swapInfo"); });
}

TEST(Blindboxes, FillTheBarFromMarkerToMarker) {
  const std::vector<UI::ProgressDisplayItem> items{{.AwardedAt = 5}, {.AwardedAt = 10}, {.AwardedAt = 20}};
  constexpr float first = 0.1f;
  // The first marker stands at 0.1 and the other two share the remaining 0.9, 0.45 for each gap.
  // Progress 7 is 2/5 of the way from 5 to 10, which gives 0.1 + 0.18 = 0.28. Beyond the last
  // marker the bar stays full.
  const std::pair<int, float> shares[] = {{0, 0}, {5, 0.1f}, {7, 0.1f + 0.45f * 2 / 5}, {10, 0.55f}, {20, 1}, {25, 1}};
  for (auto& [progress, share] : shares) EXPECT_NEAR(UI::FilledShare(items, progress, first), share, 1e-5f) << progress;
}

}  // namespace Vaziza
