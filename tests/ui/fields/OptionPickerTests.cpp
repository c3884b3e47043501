/*
 * Shows option pickers and dropdowns in a panel, taps their rows and checks both what they display
 * and what they tell their callbacks. Rows turns the visible cells of a list into a short string,
 * so one comparison covers texts, selection and separators. The dropdown tests look for the menu
 * from the root of the panel, as it is opened apart from its field.
 */
#include "ui/ListTest.h"
#include "ui/fields/UIDropdownField.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UIOptionSwitchPicker.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

class OptionPickers : public ListTest {
 protected:
  // The page needs room to grow and some frames before its list has cells to read or tap.
  void Show(const Ref<UIView>& page) {
    page->Style().SetFlexGrow(1);
    screen->Add(page);
    frames.Run(3);
  }
  void TapRow(UIView& page, int index) { Tap(*page.Q<UICollectionCells>()->GetVisibleCell(index)); }
  static std::string Rows(UIView& page) {  // selected ones with a star
    std::string rows;
    const auto cells = page.Q<UICollectionCells>();
    for (auto& cell : cells->VisibleCells()) {
      rows += cell.Cell->Q<UILabel>("_label")->Text();
      rows += cells->IsSelected(cell.Index) ? "*" : "";
      // A "|" stands for a visible separator: "A|B*|C" also says that the last row has none.
      rows += cell.Cell->Q("_separator")->IsDisplayed() ? "|" : "";
    }
    return rows;
  }
  const std::vector<std::string> choices{"A", "B", "C"};
};

TEST_F(OptionPickers, ChooseOne) {
  int told = -1;
  auto page = UIOptionListPicker::Instantiate("Title", "", 1, choices, [&](int index) { told = index; });
  Show(page);
  EXPECT_EQ(Rows(*page), "A|B*|C");
  EXPECT_FALSE(page->Q("_description")->IsDisplayed());

  TapRow(*page, 2);
  EXPECT_EQ(Rows(*page), "A|B|C*");
  // Going back to -1 shows later whether the callback was called again.
  EXPECT_EQ(std::exchange(told, -1), 2);

  // A value set by code moves the mark without calling back, and -1 takes the mark away.
  page->SetValue(0);
  EXPECT_EQ(Rows(*page), "A*|B|C");
  page->SetValue(-1);
  EXPECT_EQ(Rows(*page), "A|B|C");
  EXPECT_EQ(told, -1);
}

TEST_F(OptionPickers, ChooseSeveral) {
  std::vector<int> told;
  // The value keeps the order of choosing, not that of the rows: a tap on 0 leaves {2}, and the
  // next one puts 0 at the end, as {2, 0}.
  auto page = UIMultiOptionListPicker::Instantiate("Title", "Why", {2, 0}, choices, [&](auto& all) { told = all; });
  Show(page);
  EXPECT_EQ(Rows(*page), "A*|B|C*");
  EXPECT_TRUE(page->Q("_description")->IsDisplayed());
  TapRow(*page, 0);
  EXPECT_EQ(told, std::vector{2});
  TapRow(*page, 0);
  EXPECT_EQ(told, (std::vector{2, 0}));
  EXPECT_EQ(page->Value(), told);
}

TEST_F(OptionPickers, SwitchTellsOfEachChange) {
  std::vector<bool> told;
  auto page = UIOptionSwitchPicker::Instantiate("Title", "", "Switch", true, [&](bool on) { told.push_back(on); });
  Show(page);
  // The switch starts on, so the first tap tells false and the second true.
  for (int i = 0; i < 2; ++i) {
    Tap(*page->Q("_optionSwitch"));
    Run(0.5);
  }
  EXPECT_EQ(told, (std::vector{false, true}));
}

TEST_F(OptionPickers, DropdownOpensWhenThePressIsComplete) {
  auto field = Add<UIDropdownField>();
  field->SetChoices(choices);
  field->SetValue("A");
  frames.Run(2);
  // Searched anew at each call, because the menu comes and goes.
  auto menu = [&] { return root.Q({}, Engine::DropdownField::MenuUssClassName); };
  const Vector2 middle = field->WorldBound().Center();
  Down(middle);
  EXPECT_FALSE(menu());
  Up(middle);
  frames.Run(2);
  ASSERT_TRUE(menu());
  // A tap beside the menu closes it without a choice.
  Tap(Vector2{200, 800});
  EXPECT_FALSE(menu());

  Tap(middle);
  ASSERT_TRUE(menu());
  // The menu's first child holds the items, and its child 1 is "B".
  Tap(*menu()->ElementAt(0)->ElementAt(1));
  EXPECT_EQ(field->Value(), "B");
  EXPECT_FALSE(menu());
}

TEST_F(OptionPickers, DropdownsAreAsDarkAsTheirScreen) {
  // Hides the fixture's member of the same name. The dark class sits on this element, above the
  // field, and the menu has to follow it.
  auto screen = Add<Engine::VisualElement>();
  screen->Style().Overlay();
  screen->AddToClassList("darkmode");
  screen->AddStyleSheet(Engine::StyleSheet::Load("src/ui/Root.css"));  // as the application's root has them
  auto field = Engine::Make<UIDropdownField>();
  field->SetChoices(choices);
  screen->Add(field);
  frames.Run(2);
  Tap(*field);
  frames.Run(2);
  const auto items = root.Q({}, Engine::DropdownField::MenuUssClassName)->ElementAt(0);
  // A low red part stands for a dark background.
  EXPECT_LT(items->ResolvedStyle().Box().backgroundColor.r, 0.2f);
  Tap(Vector2{200, 800});
}

}  // namespace Vaziza::UI
