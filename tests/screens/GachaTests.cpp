/*
 * Plays with the machines as a user does: opens them by command, draws, swaps and turns over
 * cards, and compares the inventory before and after. Many tests delay the server's answers or cut
 * the line, to see that a thing won or swapped is neither lost nor paid for twice. They follow one
 * pattern: wait for the inventory, note a count, throw away old requests, act, then wait for the
 * page or the signal. The last two tests need no client and check plain functions that work out
 * progress and order.
 */
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "items/GameItemExtensions.h"
#include "items/InventoryManager.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens.h"
#include "screens/ClientTest.h"
#include "screens/gacha/SpinFlow.h"
#include "screens/gacha/SwappableRewards.h"
#include "screens/gacha/UIGacha.h"
#include "screens/gacha/UIGachaButtons.h"
#include "screens/gacha/UIGachaItemSwapping.h"
#include "screens/gacha/UIGachaLimitedTimeKompuBanner.h"
#include "screens/gacha/UIGachaProgressReward.h"
#include "screens/gacha/cards/UICardRewardReveal.h"
#include "shop/Gacha.h"
#include "screens/gacha/UIGachaAnimation.h"
#include "world2d/Room2D.h"

namespace Vaziza {

namespace {

// Adds up the copies and not the kinds, so winning something that one already has also raises it
// by one.
int CountClothes() {
  int count = 0;
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->ToGameItemType() == GameItemType::Clothing) count += item->Count();
  }
  return count;
}

class GachaTest : public ClientTest {
 protected:
  // Taps the box until the button called next appears, then that button until it has gone. Both
  // taps are repeated because single ones may fall into an animation and be ignored. Passing
  // another button, such as _swapItemsButton, leaves the box by a different way.
  void OpenBox(std::string_view next = "_gotItButton") {
    Until("the thing in it", [=, this] {
      if (const auto box = Find("_drawAnimation")) Tap(box->WorldBound().Center());  // what is rare wants to be asked twice
      return Find(next) != nullptr;
    });
    Until("it comes to rest", [=, this] {  // before that buttons do nothing
      if (const auto button = Find(next)) Tap(button->WorldBound().Center());
      return Find(next) == nullptr;
    });
  }
  // Keeps finger 0 down until the condition holds, however long the button wants to be held. The
  // place is read once, so the finger goes up at the same point even if the button is gone by
  // then.
  void HoldUntil(std::string_view name, const std::function<bool()>& isSo) {
    Until(name, [=] { return Find(name) != nullptr; });
    // Tap waits until an element lies still, but here nothing checks that, so the page gets time
    // to settle.
    for (int i = 0; i < 30; ++i) Frame();
    const auto at = At(Find(name)->WorldBound().Center());
    Engine::InputQueue::Current().FingerDown(0, at);
    Until("what comes of it", isSo);
    Engine::InputQueue::Current().FingerUp(0, at);
  }
};

}  // namespace

// Whatever was won is there before it is shown, and is shown whether somebody waits for it or not.
TEST_F(GachaTest, WhatWasWonIsOwnedAndThenShown) {
  StartAtHome();
  // Without this the count could be taken from an inventory that has not arrived, and would later
  // rise by far more than one.
  Until("what the user has", [] { return CountClothes() > 0; });
  // First the user stays at the machine, then they close it before the answer is there.
  for (const bool leaves : {false, true}) {
    SCOPED_TRACE(leaves);
    const int before = CountClothes();
    ScheduleCommand(OpenGachaPopup{"cloakroom"});
    Until("the machine", [] { return Find<UI::UIGachaButton>() != nullptr; });
    server->TakeReceived();
    server->SetLateness([=] { return leaves ? 5.0 : 0.0; });
    TapText(Strings::draw_amount.Format(1));
    if (leaves) {
      // Leaving only tests something once the server has the request. The lateness is then lifted
      // for what follows, while the answer to the spin is still on its way.
      Until("the question", [this] { return WasAsked("SpinGachaRequestV2"); });
      server->SetLateness(nullptr);
      Tap("_closeButton");
      Until("the room", [] { return !Find<UI::UIGacha>(); });
      ScheduleCommand(OpenGachaPopup{"cloakroom"});
      Until("the machine, still at work", [] {
        const auto button = Find<UI::UIGachaButton>();
        // A machine that is opened again must know of the spin that is under way and refuse
        // another one.
        return button && !button->EnabledInHierarchy();
      });
      // Closed once more, so that the animation has to come up over the bare room.
      Tap("_closeButton");
    }
    Until("what came out", [] { return Find<UI::UIGachaAnimation>() != nullptr; });
    server->SetLateness(nullptr);
    // Checked as soon as the animation appears and before the box is opened: the thing is owned
    // first and shown afterwards.
    EXPECT_EQ(CountClothes(), before + 1);
    OpenBox();
    Until("its end", [] { return !Find<UI::UIGachaAnimation>(); });
    if (leaves) {
      EXPECT_FALSE(Find<UI::UIGacha>());
    } else {
      // The page is there before it is ready; it can be used once the class is gone.
      Until("the machine again", [] { return Find<UI::UIGacha>() && !Find<UI::UIGacha>()->ClassListContains("gacha__animating"); });
      Tap("_closeButton");
      Until("the room", [] { return !Find<UI::UIGacha>(); });
    }
  }

  bool hasOpened = false;  // a box that is free has no page
  Async::Run([&]() -> Task<> {
    const auto box = co_await Module::Get<IGachaManager>().GetGachaAsync("coral-box");
    // The callback writes to a local variable of the test, which is why the test waits for it
    // below.
    ScheduleCommand(OpenFreeBlindBox{box, [&](bool opened) { hasOpened = opened; }});
  });
  OpenBox();
  Until("its end, too", [&] { return hasOpened; });
}

// Until they stop, taps fall on whatever comes where it says "Tap".
TEST_F(GachaTest, WhoeverKeepsTappingPaysOnce) {
  StartAtHome();
  ScheduleCommand(OpenGachaPopup{"cloakroom"});
  TapText(Strings::draw_amount.Format(1));
  Until("a box", [] { return Find("_tapHint") != nullptr; });
  for (int i = 0; i < 20; ++i) Frame();
  // Removes the request of the first draw, so that any found at the end would be a second one.
  server->TakeReceived();
  // The place stays the same even after the hint is gone, so the taps also fall on the machine
  // that comes back.
  const Vector2 hint = Find("_tapHint")->WorldBound().Center();
  int after = 0;
  Until("what lies behind it, for a while", [&] {
    Tap(hint);
    for (int i = 0; i < 10; ++i) Frame();
    // Counts only the tries after the animation has gone and ends at the eleventh. A try with its
    // tap takes 13 frames, so the tapping goes on for about 130 frames at the machine.
    return !Find<UI::UIGachaAnimation>() && ++after > 10;
  });
  EXPECT_FALSE(WasAsked("SpinGachaRequestV2"));
}

// The servers have acted, but the connection breaks before they can say so.
TEST_F(GachaTest, WhatAnAnswerWouldHaveToldIsShownLater) {
  StartAtHome();
  Until("what the user has", [] { return CountClothes() > 0; });
  const int before = CountClothes();
  ScheduleCommand(OpenGachaPopup{"cloakroom"});
  Until("the machine", [] { return Find<UI::UIGachaButton>() != nullptr; });
  server->TakeReceived();
  // Long enough that the answer cannot arrive before the line is cut. The request itself must
  // reach the server, or there would be nothing to win.
  server->SetLateness([] { return 60.0; });
  TapText(Strings::draw_amount.Format(1));
  Until("the question", [this] { return WasAsked("SpinGachaRequestV2"); });
  server->SetLateness(nullptr);
  server->ForgetSessions();  // or the answer would come with the next connection
  relay.HangUp();
  TapText(Strings::no_thanks);  // the way back to the room
  TapText(Strings::okay);       // nobody knows yet whether it worked
  // Without an answer the client does not know which spin the thing belongs to, so it comes as a
  // plain reward and not in the machine's own animation.
  Until("what came out", [] { return Find<UI::UIRewardAnimation>() != nullptr; });
  EXPECT_FALSE(Find<UI::UIGachaAnimation>());
  EXPECT_EQ(CountClothes(), before + 1);
}

// The page is a sheet, and its list takes it along.
TEST_F(GachaTest, MachinesCanBePulledDown) {
  StartAtHome();
  ScheduleCommand(OpenGachaPopup{"tiger-library"});
  Until("the machine", [] { return Find<UI::UIGachaButton>() != nullptr; });
  for (int i = 0; i < 30; ++i) Frame();
  Drag({200, 500}, {0, -100});
  // This pull begins while the list is scrolled, so it may bring the list back but must not close
  // the page.
  Drag({200, 250}, {0, 300});  // back to the beginning
  // Time in which the page would disappear if the pull had closed it. Only the next pull, which
  // begins at the top of the list, may do that.
  for (int i = 0; i < 60; ++i) Frame();
  ASSERT_TRUE(Find<UI::UIGacha>());
  Drag({200, 250}, {0, 400});
  Until("the room", [] { return !Find<UI::UIGacha>(); });
}

TEST_F(GachaTest, ThingsBecomeOthers) {
  StartAtHome();
  Until("what the user has", [] { return CountClothes() > 0; });
  const auto& inventory = Module::Get<IInventoryManager>();
  OpenItemSwapping command;
  Async::Run([&]() -> Task<> {
    auto& machines = Module::Get<IGachaManager>();
    const auto machine = co_await machines.GetGachaAsync("tiger-library");
    // Assigned in one go after both answers are there, so rarities that are not empty tell that
    // the machine is set as well.
    command = {{}, machine, machine->SwapRewardsId, co_await machines.GetSwappableRarities(machine->SwapRewardsId)};
  });
  Until("what can be swapped", [&] { return !command.SwappableRarities.empty(); });
  for (auto& item : *inventory.Items()) {
    const auto thing = item->ToGameItemType() == GameItemType::Clothing && item->IsAvailable() ? item->ToGameItem(1) : nullptr;
    if (thing && IsSwappableInGacha(*thing, command.SwappableRarities) && command.Rewards.size() < 2) command.Rewards.push_back({thing});
  }
  // Stops here if there are fewer, as the lines below use both by index.
  ASSERT_EQ(command.Rewards.size(), 2u);
  std::vector<int> before;
  // Counted before the swap, to compare with afterwards.
  for (auto& one : command.Rewards) before.push_back(inventory.GetItemCount(one.Item->Key()));
  UI::GameItems received;
  // The signal tells when the swap is done and what came of it, without regard to what the page
  // shows.
  const auto listening = Signal::AddListener<Signals::ItemsSwapped>([&](auto& swapped) { received = swapped.Rewards; });

  ScheduleCommand(command);
  Tap("_selectAll");
  auto& input = Engine::InputQueue::Current();
  // A second finger pulls the page down by 60 and stays there, while HoldUntil presses the button
  // with finger 0. The swap has to work on a page that is half-way down.
  input.FingerDown(1, At({200, 250}));
  for (float y : {270.0f, 290.0f, 310.0f}) {
    Frame();
    input.FingerMove(1, At({200, y}));
  }
  const auto top = [] { return Find<UI::UIGachaItemSwapping>()->WorldBound().y; };
  Until("the page held half-way down", [&] { return top() > 0; });
  HoldUntil("_swap", [&] { return received.size() == 2; });
  input.FingerUp(1, At({200, 310}));
  // A pull of 60 is too short to close the page, so it goes back when the finger is lifted.
  Until("the page up again", [&] { return top() == 0; });
  for (auto size : {Vector2Int{844, 390}, Vector2Int{390, 844}}) {
    window->Resize(size);
    for (int i = 0; i < 30; ++i) Frame();
  }
  // Elsewhere a pull this long closes the page. Here it must not, because the new things have not
  // been seen yet.
  Drag({200, 250}, {0, 400});
  EXPECT_TRUE(Find("_openAll")) << "the page stays until one has seen them";
  Until("all of them turned over", [this] {
    if (const auto tap = Find("_tap")) Tap(tap->WorldBound().Center());
    return Find("_done") != nullptr;
  });
  for (size_t i = 0; i < 2; ++i) {
    const auto& given = *command.Rewards[i].Item;
    // A swap may return the very thing that was given. Of three copies two are left if something
    // else came, but three if the same one came back, so the count alone would not do.
    const bool isBack = std::ranges::any_of(received, [&](auto& one) { return one->Id == given.Id; });
    EXPECT_TRUE(isBack || inventory.GetItemCount(given.Key()) == before[i] - 1) << given.Id;
  }
  Tap("_done");
  Until("the room", [] { return !Find("_done"); });

  // The same with one that has just come out of a box
  const auto findOne = [&] {
    // Searches again at each call, since the swaps change what is there. It relies on at least one
    // suitable thing being left.
    const auto found = std::ranges::find_if(*inventory.Items(), [&](auto& item) {
      return item->ToGameItemType() == GameItemType::Clothing && item->IsAvailable() && IsSwappableInGacha(*item->ToGameItem(1), command.SwappableRarities);
    });
    return (*found)->ToGameItem(1);
  };
  const auto thing = findOne();
  const int count = inventory.GetItemCount(thing->Key());
  // Shows a thing that is already owned as if the machine had just given it, so no spin is needed
  // and the count above includes it.
  const auto show = UI::UIGachaAnimation::Instantiate({thing}, {.Gacha = command.Gacha});
  ScheduleCommand(OpenModal{.View = show});
  OpenBox("_swapItemsButton");
  HoldUntil("_swap", [] { return Find("_tap") != nullptr; });
  Until("the other one", [&, this] {
    if (const auto tap = Find("_tap")) Tap(tap->WorldBound().Center());
    return Find("_gotItButton") != nullptr;
  });
  EXPECT_TRUE(show->ClaimedReward()->Id == thing->Id || inventory.GetItemCount(thing->Key()) == count - 1);
  EXPECT_FALSE(Find("_swapItemsButton")) << "only once";

  // Beside the page lies what closes it. Whoever goes meanwhile hears of it, too.
  window->Resize({844, 390});
  received.clear();
  // Machine and rarities stay as they were filled in above; only the things to give are new.
  command.Rewards = {{findOne()}};
  ScheduleCommand(command);
  Tap("_selectAll");
  server->TakeReceived();
  server->SetLateness([] { return 3.0; });
  HoldUntil("_swap", [this] { return WasAsked("SwapGachaRewardsRequest"); });
  server->SetLateness(nullptr);
  // In landscape the page does not reach the left edge, so this point lies beside it.
  Tap(Vector2{5, 200});
  Until("the page is gone", [] { return !Find("_openAll"); });
  // The page has gone before the answer came. The signal must still follow, with exactly one
  // thing.
  EXPECT_TRUE(received.empty());
  Until("what came", [&] { return received.size() == 1; });

  // A server may say that one has any number of them.
  const auto machine = std::make_shared<Shop::Gacha>(*command.Gacha);
  machine->Rewards = {{.Item = thing}};
  // 2,147,483,647 copies. With one entry for each the list would never be finished, so the number
  // of entries has to be limited, while more than 100 must still be offered.
  InventoryManager::Instance()->AddItems(UI::GameItems{thing->WithAmount(std::numeric_limits<int32_t>::max())});
  size_t copies = 0;
  Async::Run([&]() -> Task<> { copies = (co_await UI::LoadOwnedSwappableRewards(machine)).size(); });
  Until("what there is to swap", [&] { return copies > 0; });
  EXPECT_GT(copies, 100u);
  EXPECT_LT(copies, 100'000u);
}

// Whoever turns cards over, takes them or leaves them all, has each of them once.
TEST_F(GachaTest, CardsAreTakenOnce) {
  StartAtHome();
  // The ids are single letters, so that the finished string spells the order in which the cards
  // were taken.
  const auto thing = [](std::string id, ItemRarity rarity) {
    return std::make_shared<GameItem>(GameItem{.Id = id, .Type = GameItemType::Furniture, .Text = id, .Rarity = rarity});
  };
  const UI::GameItems items{thing("a", ItemRarity::Common), thing("b", ItemRarity::Epic), thing("c", ItemRarity::Rare), thing("d", ItemRarity::Common)};
  const auto secret = std::make_shared<Shop::Gacha>();
  secret->SecretRewards = {{.Item = items[1]}};
  struct Case {
    const char* name;
    Ref<const Shop::Gacha> gacha;
    bool opensAll;
    // The ids in the order expected at the end. If it is empty, the page is given no cards at all.
    std::string taken;
    bool isHeld = false;
  };
  for (auto& [name, gacha, opensAll, taken, isHeld] : {Case{"each", nullptr, false, "abcd"}, Case{"all at once", nullptr, true, "abcd"},
                                                       Case{"all but a secret", secret, true, "acdb"},
                                                       Case{"with one press", nullptr, false, "abcd", true},
                                                       Case{"none", nullptr, false, ""}}) {
    SCOPED_TRACE(name);
    std::string finished;
    int ends = 0;
    const auto shown = taken.empty() ? UI::GameItems() : items;
    ScheduleCommand(OpenModal{.View = UI::UICardRewardReveal::Instantiate(shown, {.Gacha = gacha, .OnFinishedWithItems = [&](auto& rewards) {
      ++ends;
      for (auto& reward : rewards) finished += reward.Item->Id;
    }})});
    if (opensAll) Tap("_openAllButton");
    // A secret card is not opened with the others but comes alone after them. That is why b moves
    // to the end and abcd becomes acdb.
    if (gacha) Until("the secret by itself", [] { return Find("_spinCardTooltip") != nullptr; });
    if (isHeld) {
      Until("the first one", [this] {
        if (const auto deck = Find("_sceneRenderImage")) Tap(deck->WorldBound().Center());
        return Find("_fastForwardButton") != nullptr;
      });
      // One long press takes all cards that are left, so the loop below finds the end already
      // reached.
      HoldUntil("_fastForwardButton", [&] { return ends > 0; });
    }
    Until("the end", [&, this] {
      // Asked before tapping, for the cases that are over without a tap, and again afterwards,
      // because the tap runs frames in which the end may come.
      if (ends > 0) return true;
      // The button lies over the deck and goes first where both are there.
      const auto next = Find("_continueButton") ? Find("_continueButton") : Find("_sceneRenderImage");
      if (next) Tap(next->WorldBound().Center());
      return ends > 0;
    });
    EXPECT_EQ(finished, taken);
    Until("its page has gone", [] { return !Find<UI::UICardRewardReveal>(); });
    // Asked only after the page has gone, so that a second call while it closes would be noticed.
    // Even with no cards the callback comes once.
    EXPECT_EQ(ends, 1);
  }
}

TEST(Gachas, TellHowFarSomebodyIs) {
  using enum fbs::networking::socket::shop::GachaBonusRewardType;
  const auto reward = [](int count, bool isForSpins) {
    using enum fbs::shop::GachaProgressRewardType;
    return Shop::GachaProgressReward{{std::make_shared<GameItem>()}, isForSpins ? SpinCount : ItemCount, count};
  };
  Shop::Gacha gacha;
  gacha.ProgressRewards = {reward(5, false), reward(10, false), reward(20, false), reward(10, true), reward(30, true)};
  gacha.ItemsWon.resize(7);
  // Of 47 spins 17 count in the present round, since 47 - 30 = 17.
  gacha.TotalSpinCount = 47;  // they begin anew after 30
  std::string told;
  // The machine has no rewards of the two Kompu kinds, so these add nothing to the text.
  for (auto type : {Progress, SpinProgress, Kompu, LimitedTimeKompu}) {
    for (auto& one : UI::GetProgress(gacha, type)) {
      told += fmt::format("{}/{}{} ", one.About.BonusRewardProgress, one.About.BonusRewardRequired, one.IsWon() ? "!" : "");
    }
  }
  // Progress stops at what is required: 7 things won show as 5/5 for the first reward. The
  // exclamation mark stands for one that is won.
  EXPECT_EQ(told, "5/5! 7/10 7/20 10/10! 17/30 ");
  // Hours go on beyond 24 and are not turned into days.
  EXPECT_EQ(UI::UIGachaLimitedTimeKompuBanner::TimerText(std::chrono::seconds(49 * 3600 + 5 * 60 + 9)), "49:05:09");
}

TEST(Gachas, ShowWhatWasWonInTurn) {
  using enum fbs::networking::socket::shop::GachaBonusRewardType;
  const auto thing = [](std::string id) { return std::make_shared<GameItem>(GameItem{.Id = std::move(id)}); };
  const Shop::GachaSpinResult result{.Gacha = nullptr,
                                     .Rewards = {thing("a"), thing("b")},
                                     .BonusRewards = {{{thing("all")}, Kompu}, {{}, Progress}, {{thing("third")}, SpinProgress},
                                                      {{thing("hidden")}, SecretReward}, {{thing("sixth")}, SpinProgress}}};
  std::string order;
  for (auto& group : UI::RewardsInTurn(result)) {
    for (auto& item : group.Items) order += item->Id + " ";
    order += "/ ";
  }
  // What was drawn comes first, then both spin rewards as one group, and Kompu last, although it
  // is first in the list. The empty group and the secret reward do not appear.
  EXPECT_EQ(order, "a b / third sixth / all / ");
}

}  // namespace Vaziza
