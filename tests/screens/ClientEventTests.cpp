#include "ClientTest.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "events/EventManager.h"
#include "events/EventWallet.h"
#include "l10n/strings/screens.h"
#include "screens/events/Settings.h"
#include "screens/events/UIEventAction.h"
#include "screens/events/UIEventInfo.h"
#include "screens/room/events/UIBubbleIndicator.h"
#include "screens/safety/Settings.h"
#include "world/Room.h"

namespace Vaziza {

// An event begins around somebody: whom one can prank has a bubble, and what comes of it stands in the ranking.
TEST_F(ClientTest, EventsArePlayed) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownPrankHint.Set(true);
  });
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  server->Exclusively([&] { town->BeginEvent("prank"); });
  Until("somebody to prank", [] { return Find<UI::UIBubbleIndicator>() != nullptr; });
  const auto& manager = *Events::EventManager::Instance();
  const auto countEnergy = [&] { return manager.Wallet()->Energy.Amount(); };

  Tap(Find<UI::UIBubbleIndicator>()->WorldBound().Center());
  Until("what one can do", [] { return Find<UI::UIEventItemCell>() != nullptr; });
  int energy = 0;  // in the frame before: it also grows, with time
  Tap("a cake", [&] {  // twice the tickets
    energy = countEnergy();
    return Find<UI::UIEventItemCell>();
  });
  int spent = 0;
  Until("what came of it", [&] {
    const int before = std::exchange(energy, countEnergy());
    spent += std::max(before - energy, 0);
    return Find("_resultTitle") != nullptr;
  });
  EXPECT_EQ(spent, 1);
  Until("the room", [&] {  // not by the second of two taps on the cake
    if (Find("_resultTitle")) Tap(Find("_resultTitle")->WorldBound().Center());
    return !Find<UI::UIPrankEvent>();
  });

  ScheduleCommand(OpenEventInfo());
  Until("how one stands", [] { return Find("_rankTitle") && Find("_goToEventRoomButton"); });
  TapText(Strings::how_to_play_question);
  Tap("_captions");  // once they lie still
  for (const auto& [way, step] : {std::pair(-80.0f, 1), std::pair(80.0f, 0)}) {
    Drag(Find("_captions")->WorldBound().Center(), {way, 0});
    Until("another step", [&] { return Find("_captions")->ElementAt(step)->IsVisible(); });
  }
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the event again", [] { return !Find("_captions"); });
  const auto way = Find("_goToEventRoomButton")->WorldBound();
  Tap(Vector2{way.Center().x, way.Max().y + 12});  // leads nowhere, also not out of it
  Tap("_rankTitle");
  Tap("_tab0");  // not that of one's crew
  Until("the ranking", [] { return Find("_rewardsGrid") != nullptr; });
  TapText(Strings::tier_rewards_no_range.Format(1));
  Until("who is first", [] { return FindText("1.") != nullptr; });

  server->Exclusively([&] { town->BeginEvent(""); });
  Until("the end of it", [] { return !Find<UI::UIEventInfo>(); });
}

// The room goes then, and with it what is open because of the event.
TEST_F(ClientTest, WindowsCloseInTheMiddleOfEvents) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::ShownPrankHint.Set(true);
  });
  LogIn();
  Until("the home", [] { return VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  server->Exclusively([&] { town->BeginEvent("prank"); });
  Until("somebody to prank", [] { return Find<UI::UIBubbleIndicator>() != nullptr; });
  Tap(Find<UI::UIBubbleIndicator>()->WorldBound().Center());
  Until("what one can do", [] { return Find<UI::UIPrankEvent>() != nullptr; });
}

}  // namespace Vaziza
