#include "commands/Shop.h"
#include "core/Async.h"
#include "device/Settings.h"
#include "items/InventoryManager.h"
#include "screens/ClientTest.h"
#include "screens/gacha/SpinFlow.h"
#include "screens/gacha/UIGacha.h"
#include "screens/gacha/UIGachaButtons.h"
#include "shop/Gacha.h"
#include "screens/gacha/UIGachaAnimation.h"
#include "world2d/Room2D.h"

namespace Vaziza {

namespace {

int CountClothes() {
  int count = 0;
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->ToGameItemType() == GameItemType::Clothing) count += item->Count();
  }
  return count;
}

class GachaTest : public ClientTest {
 protected:
  void OpenBox() {
    Until("the thing in it", [this] {
      if (const auto box = Find("_drawAnimation")) Tap(box->WorldBound().Center());  // what is rare wants to be asked twice
      return Find("_gotItButton") != nullptr;
    });
    Tap("_gotItButton");
  }
};

}  // namespace

// Whatever was won is there before it is shown, and is shown whether somebody waits for it or not.
TEST_F(GachaTest, WhatWasWonIsOwnedAndThenShown) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  Until("what the user has", [] { return CountClothes() > 0; });
  for (const bool leaves : {false, true}) {
    SCOPED_TRACE(leaves);
    const int before = CountClothes();
    ScheduleCommand(OpenGachaPopup{"cloakroom"});
    Until("the machine", [] { return Find<UI::UIGachaButton>() != nullptr; });
    server->SetLateness([=] { return leaves ? 1.0 : 0.0; });
    TapText(Strings::draw_amount.Format(1));
    if (leaves) Tap("_closeButton");
    Until("what came out", [] { return Find<UI::UIGachaAnimation>() != nullptr; });
    server->SetLateness(nullptr);
    EXPECT_EQ(CountClothes(), before + 1);
    OpenBox();
    Until("its end", [] { return !Find<UI::UIGachaAnimation>(); });
    if (leaves) {
      EXPECT_FALSE(Find<UI::UIGacha>());
    } else {
      Until("the machine again", [] { return Find<UI::UIGacha>() && !Find<UI::UIGacha>()->ClassListContains("gacha__animating"); });
      Tap("_closeButton");
      Until("the room", [] { return !Find<UI::UIGacha>(); });
    }
  }

  bool hasOpened = false;  // a box that is free has no page
  Async::Run([&]() -> Task<> {
    const auto box = co_await Module::Get<IGachaManager>().GetGachaAsync("coral-box");
    ScheduleCommand(OpenFreeBlindBox{box, [&](bool opened) { hasOpened = opened; }});
  });
  OpenBox();
  Until("its end, too", [&] { return hasOpened; });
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
  EXPECT_EQ(order, "a b / third sixth / all / ");
}

}  // namespace Vaziza
