/*
 * Turns picker wheels by finger, mouse and keys and compares what they tell with where they come
 * to rest. Items are 40 units high, so a wheel at index n has scrolled n * 40, and a finger going
 * up leads to later indexes. The date picker joins three such wheels, and its OnDateSet is given
 * an optional date that is empty when the wheels show a day that does not exist.
 */
#include "ui/ListTest.h"
#include "ui/fields/UIDatePicker.h"
#include "ui/lists/UICollectionSection.h"

namespace Vaziza::UI {

using namespace std::chrono;
using Date = std::optional<UIDatePicker::Date>;

class Wheels : public ListTest {
 protected:
  // The finger rests for 0.3 before it lifts, so no speed is left to carry the wheel on and the
  // distance alone decides. The run at the end lets the wheel settle.
  void Turn(UIScrollPicker& wheel, float units) {
    const Vector2 middle = wheel.WorldBound().Center(), end = middle + Vector2{0, units};
    Down(middle);
    Pull(middle, end, 1);
    Run(0.3);  // it is let go at rest
    Up(end);
    Run(1);
  }
  template <class T>
  Ref<T> Show() {
    auto view = UIView::Instantiate<T>();
    root.Add(view);
    frames.Run(5);
    return view;
  }
};

TEST_F(Wheels, StopAtAnItem) {
  auto wheel = UIView::Instantiate<UIScrollPicker>();
  std::vector<Ref<const IScrollPickerItem>> items;
  for (int i = 0; i < 50; ++i) items.push_back(std::make_shared<IntPickerItem>(i));
  wheel->BindItems(items);
  std::string told;
  wheel->OnChange = [&](const IScrollPickerItem& item) { told += item.DisplayName() + " "; };
  // Before it is shown the wheel tells nothing. The last valid choice wins: -1 and 77 are not
  // among the items and leave 10 in place.
  wheel->SetIndexSelected(30, false);
  wheel->SetItemSelected(IntPickerItem(10), false);
  wheel->SetIndexSelected(-1, false);
  wheel->SetItemSelected(IntPickerItem(77), false);
  EXPECT_EQ(told, "");

  root.Add(wheel);
  frames.Run(5);
  EXPECT_EQ(std::exchange(told, ""), "10 ");

  // From 400 the pull leads to 495, and 495 / 40 = 12.4 settles at 12, which is 480.
  Turn(*wheel, -95);
  EXPECT_EQ(std::exchange(told, ""), "11 12 ");
  EXPECT_EQ(wheel->ScrollView()->Value(), 12 * 40);

  const Vector2 middle = wheel->WorldBound().Center();
  // 480 - 85 = 395 settles at 10. The wheel jumps over 11 between two frames, so 11 is not told.
  for (auto [way, items] : {std::pair(85, "10 "), {-85, "12 "}}) {  // all of it within one slow frame
    Down(middle);
    Move(middle + Vector2{0, float(way)});
    Run(0.3);
    Up(middle + Vector2{0, float(way)});
    Run(1);
    EXPECT_EQ(std::exchange(told, ""), items);
  }

  wheel->SetIndexSelected(12, true);
  wheel->SetIndexSelected(14, true);
  frames.Run(60);
  EXPECT_EQ(std::exchange(told, ""), "13 14 ");

  // The mouse's wheel turns it by whole items, also while it still moves.
  for (float notches : {-1.0f, -0.5f, -0.5f, -1.0f}) {
    // The two halves add up to one item, so 14 moves on by three.
    input.Push(Engine::WheelInput{At(wheel->WorldBound().Center()), {0, notches}});
    frames.Run(2);
  }
  frames.Run(60);
  EXPECT_EQ(std::exchange(told, ""), "15 16 17 ");
  EXPECT_EQ(wheel->ScrollView()->Value(), 17 * 40);

  for (auto [place, item] : {std::pair(80, "18 19 "), {0, ""}, {-80, "18 17 "}}) {  // a tap brings what it hits there
    Down(middle + Vector2{0, float(place)});
    Up(middle + Vector2{0, float(place)});
    frames.Run(60);
    EXPECT_EQ(std::exchange(told, ""), item);
  }

  wheel->Focus();
  for (auto [key, item] : {std::pair(Engine::Key::Down, "18 "), {Engine::Key::Up, "17 "}}) {
    Press(key);
    frames.Run(60);
    EXPECT_EQ(std::exchange(told, ""), item);
  }

  for (int pause : {7, 16, 60}) {  // frames: each counts, also while it still moves
    Down(middle + Vector2{0, 40});
    Up(middle + Vector2{0, 40});
    frames.Run(pause);
  }
  EXPECT_EQ(std::exchange(told, ""), "18 19 20 ");

  // Far more than the 800 units that lie above item 20, so the wheel has to stop at 0.
  Turn(*wheel, 1000);
  EXPECT_TRUE(told.ends_with(" 0 ")) << told;
  EXPECT_EQ(wheel->ScrollView()->Value(), 0);
}

TEST_F(Wheels, KeepWhatIsChosenInAnotherWindow) {
  auto picker = Show<UIDatePicker>();
  picker->SetDate(2024y / May / 28);
  frames.Run(5);
  Date date;
  picker->OnDateSet = [&](Date set) { date = set; };
  const auto day = picker->Q<UIScrollPicker>("_dayPicker");
  for (float width : {700.0f, 300.0f}) {
    picker->RemoveFromHierarchy();
    frames.Run(2);
    picker->Style().SetWidth(width);
    root.Add(picker);
    frames.Run(10);
    // Coming back in another width must not look like a choice to the listener.
    EXPECT_EQ(date, std::nullopt);
    EXPECT_EQ(day->ScrollView()->Value(), 27 * 40);
    std::string marked;
    day->ForEachInHierarchy([&](Engine::VisualElement& element) {
      const auto* cell = dynamic_cast<UIScrollPickerCell*>(&element);
      if (cell && cell->HasPseudoState(Engine::PseudoState::Checked)) marked += cell->Item()->DisplayName();
    });
    EXPECT_EQ(marked, "28");
  }
}

TEST_F(Wheels, TellOnlyOfDatesThatExist) {
  auto picker = Show<UIDatePicker>();
  picker->SetDate(2024y / March / 31);
  frames.Run(5);
  Date date;
  picker->OnDateSet = [&](Date set) { date = set; };
  auto day = picker->Q<UIScrollPicker>("_dayPicker");
  auto month = picker->Q<UIScrollPicker>("_monthPicker");
  auto year = picker->Q<UIScrollPicker>("_yearPicker");

  Turn(*month, 82);  // past February
  EXPECT_EQ(date, 2024y / January / 31);
  // February 2024 has 29 days, so the day goes from 31 to 29.
  Turn(*month, -42);
  EXPECT_EQ(date, 2024y / February / 29);
  // Later years come first, so the next item is 2023. The day stays at 29 here, which that
  // February does not have, and the listener is given an empty date.
  Turn(*year, -42);
  EXPECT_EQ(date, std::nullopt);
  Turn(*day, 42);
  EXPECT_EQ(date, 2023y / February / 28);
}

TEST_F(Wheels, OfferTheLeapDayAlsoIfTheYearComesLast) {
  auto picker = Show<UIDatePicker>();
  picker->SetDate(2023y / January / 31);
  frames.Run(5);
  Date date;
  picker->OnDateSet = [&](Date set) { date = set; };
  Turn(*picker->Q<UIScrollPicker>("_monthPicker"), -42);
  Turn(*picker->Q<UIScrollPicker>("_yearPicker"), 42);
  EXPECT_EQ(date, 2024y / February / 28);
  // 1600 units are 40 items, more than are left, so the wheel stops at the last day, which is 29
  // now.
  Turn(*picker->Q<UIScrollPicker>("_dayPicker"), -40 * 40);
  EXPECT_EQ(date, 2024y / February / 29);
}

}  // namespace Vaziza::UI
