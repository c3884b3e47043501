/*
 * Tests how sheets that stand before the room tell each other and the room about it. MakeRoomFor
 * gives back a handle for an element; while handles are open, the elements that are covered carry
 * a class and a signal says whether the room is covered. The tests open and close handles in
 * different orders and watch both.
 */
#include <gtest/gtest.h>

#include "core/Signal.h"
#include "device/Screen.h"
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
  // Opened anew for the same element, so that this time the lower one can be closed first. The
  // room stays covered as long as either is open.
  above = MakeRoomFor(*second);
  below.Close();
  EXPECT_TRUE(isCovered && !isBehind(first) && !isBehind(second));
  second.reset();  // it may be gone before its place is given up
  above.Close();
  EXPECT_FALSE(isCovered);
}

// A page that is shown again has what stood on it before.
TEST(Sheets, WhatComesBackStaysBelow) {
  Views views;
  auto below = Engine::Make<Engine::VisualElement>(), above = Engine::Make<Engine::VisualElement>();
  views.Root().Add(below);
  views.Root().Add(above);
  // The handles are made in the opposite order to that of the elements in the hierarchy. The
  // hierarchy decides: the earlier sibling goes behind though it came last.
  const auto first = MakeRoomFor(*above), second = MakeRoomFor(*below);
  EXPECT_TRUE(below->ClassListContains("sheet-behind") && !above->ClassListContains("sheet-behind"));
}

// Lying, both may be there at once.
TEST(Sheets, AChatAtTheStartOfTheLineIsNone) {
  Views views;
  Screen::SetLandscape(true);
  // Turns the screen back at the end of the scope, also when the test stops early, since the
  // orientation is shared.
  const Connection upright([] { Screen::SetLandscape(false); });
  bool isCovered = false;
  const auto listening = Signal::AddListener<RoomCovered>([&](auto& signal) { isCovered = signal.IsCovered; });
  auto add = [&](float left) {
    auto element = Engine::Make<Engine::VisualElement>();
    element->Style().SetPosition(Engine::Position::Absolute);
    element->Style().SetLeft(left);
    element->Style().SetWidth(100);
    views.Root().Add(element);
    return element;
  };
  auto chat = add(20), sheet = add(280);
  // The elements need a layout first, as their position decides what they cover.
  views.frames.Run();
  auto besideChat = MakeRoomFor(*chat);
  EXPECT_FALSE(isCovered);
  auto besideSheet = MakeRoomFor(*sheet);
  besideChat.Close();
  // Opened again after the sheet, the chat at the left edge neither goes behind nor puts the sheet
  // there.
  besideChat = MakeRoomFor(*chat);
  EXPECT_TRUE(isCovered && !sheet->ClassListContains("sheet-behind") && !chat->ClassListContains("sheet-behind"));
}

}  // namespace Vaziza::UI
