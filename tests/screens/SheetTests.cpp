#include <gtest/gtest.h>

#include "core/Signal.h"
#include "screens/room/WhereTheyStand.h"
#include "support/Views.h"

namespace Vaziza::UI {

// Whichever of them goes first.
TEST(Sheets, OnlyTheLastStandsBeforeTheRoom) {
  Views views;
  bool isCovered = false;
  const auto listening = Signal::AddListener<RoomCovered>([&](auto& signal) { isCovered = signal.IsCovered; });
  auto first = Engine::Make<Engine::VisualElement>(), second = Engine::Make<Engine::VisualElement>();
  auto isBehind = [](auto& sheet) { return sheet->ClassListContains("sheet-behind"); };
  auto below = MakeRoomFor(*first), above = MakeRoomFor(*second);
  EXPECT_TRUE(isBehind(first) && !isBehind(second));
  above.Close();
  EXPECT_TRUE(isCovered && !isBehind(first));
  above = MakeRoomFor(*second);
  below.Close();
  EXPECT_TRUE(isCovered && !isBehind(first) && !isBehind(second));
  second.reset();  // it may be gone before its place is given up
  above.Close();
  EXPECT_FALSE(isCovered);
}

}  // namespace Vaziza::UI
