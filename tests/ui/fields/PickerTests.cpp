#include "commands/PopupCommands.h"
#include "social/FilterTypes.h"
#include "ui/TouchTest.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UIPopupPickerView.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIPopover.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

// Puts what pickers open straight into the panel.
struct Opener final : ModuleOf<Opener, IAppCommandScheduler> {
  // Must be given an OpenPopover, as its View is read directly. A newer view replaces the one
  // before.
  void Schedule(AppCommand command) override { opened = command.As<OpenPopover>()->View; }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }
  Ref<UIView> opened;
};

class Pickers : public TouchTest {
 protected:
  // The opener has to be loaded before the first tap, since it takes the place of the scheduler
  // that pickers send their commands to.
  Pickers() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Opener>());
    commands = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return commands->LoadModulesAsync(context); }));
  }
  ~Pickers() override {
    Finish(Async::Run([this] { return commands->UnloadModulesAsync(); }));
  }
  template <class T>
  Ref<T> Show(Ref<T> view) {
    root.Add(view);
    frames.Run(2);
    return view;
  }
  template <class T>
  Ref<T> Open(const Engine::VisualElement& field) {  // by a tap on it
    Tap(field);
    // Emptied on reading, so that a later tap can't be answered with an older view.
    return Show(std::dynamic_pointer_cast<T>(std::exchange(Opener::Instance()->opened, nullptr)));
  }

  std::unique_ptr<ModuleLoader> commands;
};

}  // namespace

TEST_F(Pickers, AFieldShowsWhatIsChosen) {
  auto picker = Show(UIView::Instantiate<UIPopupPicker>());
  picker->SetTitle("Title");
  picker->SetChoiceKeys({"Any", "settings", "Two", "Three"});
  auto label = picker->Q<UILabel>("_label");
  // Index 0 counts as no choice: the title stays and the field is unchecked, just as with an empty
  // value. One choice shows its text, several show their number, as in "Title: 3". Index 4 is past
  // the four choices, so the title remains, yet the field is checked.
  for (auto& [value, text, isChecked] : {std::tuple(std::vector{0}, "Title", false),
                                         {{1}, "Settings", true},
                                         {{2}, "Two", true},
                                         {{1, 2, 3}, "Title: 3", true},
                                         {{4}, "Title", true},
                                         {{}, "Title", false}}) {
    picker->SetValue(value);
    EXPECT_EQ(label->Text(), text);
    EXPECT_EQ(picker->HasPseudoState(Engine::PseudoState::Checked), isChecked) << text;
  }
  int changes = 0;
  picker->RegisterCallback<Engine::IntListChangeEvent>([&] { ++changes; }).Keep();
  // Setting the same index again is no change and isn't told.
  picker->SetIndex(2);
  picker->SetIndex(2);
  EXPECT_EQ(changes, 1);
}

TEST_F(Pickers, ChoicesReplaceEachOther) {
  auto picker = Show(UIView::Instantiate<UIPopupPicker>());
  picker->SetChoiceKeys({"Any", "One", "Two", "Three"});
  // Plays one visit to the picker: sets limit and start value, opens the view by a tap, taps the
  // choices in order and applies. What the view had selected must then be the picker's value. The
  // view is disposed of at the end, so each visit opens a new one.
  auto choose = [&](int most, bool hasFallback, std::vector<int> start, std::vector<int> indices) {
    picker->MaxSelectionCount = most;
    picker->HasFallback = hasFallback;
    picker->SetValueWithoutNotify(std::move(start));
    auto view = Open<UIPopupPickerView>(*picker);
    for (int index : indices) Tap(*view->Q("_pickerChoices")->ElementAt(index));
    auto selected = view->SelectedIndices();
    Tap(*view->Q("_applyButton"));
    EXPECT_EQ(picker->Value(), selected);
    view->Dispose();
    return selected;
  };
  using Indices = std::vector<int>;
  // With a limit of one, 3 takes the place of 2. A tap on the chosen 3 leaves it alone if
  // HasFallback is set, and otherwise returns to the default 0.
  EXPECT_EQ(choose(1, false, {0}, {2, 3}), Indices{3});
  EXPECT_EQ(choose(1, true, {3}, {3}), Indices{3});
  EXPECT_EQ(choose(1, false, {3}, {3}), Indices{0});
  // The default and the other choices exclude each other: 0 clears 1 and 2, and either of them
  // clears 0.
  EXPECT_EQ(choose(3, false, {1, 2}, {0}), Indices{0});
  EXPECT_EQ(choose(3, false, {0}, {1, 2}), (Indices{1, 2}));
  // Without a default, 0 is a choice like the others. As the first one chosen it has to go when 2
  // exceeds the limit of two.
  picker->HasDefault = false;
  EXPECT_EQ(choose(2, false, {}, {0, 1, 2}), (Indices{1, 2}));
}

TEST_F(Pickers, ColorsAreChosenByThree) {
  using enum FilterTypes::ColorType;
  auto picker = Show(UIView::Instantiate<UIMultiColorPicker>());
  auto page = Open<UIMultiColorPickerSetColors>(*picker->Q("_button"));
  ColorSelection selected;
  // The page's own handler is captured before it is replaced and still gets each selection, so the
  // picker goes on working while the test keeps a copy.
  page->OnSelectionChange = [&, apply = page->OnSelectionChange](const ColorSelection& selection) {
    apply(selected = selection);
  };
  auto choose = [&](std::initializer_list<FilterTypes::ColorType> colors) {
    // The value of a color is used as the index of its element, so both must have the same order.
    // The page stays open after applying, and the next call goes on from the current selection.
    for (auto color : colors) Tap(*page->Q("_container")->ElementAt(static_cast<int>(color)));
    Tap(*page->Q("_applyButton"));
    return selected;
  };
  EXPECT_EQ(choose({Red, Blue, Green}), (ColorSelection{Red, Blue, Green}));
  // A fourth color pushes out Red, the oldest of the three.
  EXPECT_EQ(choose({Pink}), (ColorSelection{Blue, Green, Pink}));
  EXPECT_EQ(picker->Q("_container")->ChildCount(), 3);
  EXPECT_FALSE(picker->Q("_label")->IsDisplayed());
  // All replaces the colors and stays when tapped again. The first tap on Red replaces All, the
  // second takes Red away, and the empty selection becomes All.
  EXPECT_EQ(choose({All}), ColorSelection{All});
  EXPECT_EQ(choose({All}), ColorSelection{All});
  EXPECT_EQ(choose({Red, Red}), ColorSelection{All});
  EXPECT_TRUE(picker->Q("_label")->IsDisplayed());
}

// What does not fit scrolls: the button and the last choice can be reached.
TEST_F(Pickers, LongListsOfChoicesFitTheScreen) {
  std::vector<std::string> choices;
  for (int i = 0; i < 60; ++i) choices.push_back(fmt::to_string(i));
  auto picker = Show(UIView::Instantiate<UIPopupPicker>());
  picker->Grid = false;
  picker->SetChoiceKeys(choices);
  auto view = UIView::Instantiate<UIPopupPickerView>();
  view->BindPicker(picker);
  UIPopover::Open(view, root, picker);
  // Bounds and scrollable size come from the layout, which needs frames after opening.
  frames.Run(3);
  EXPECT_LE(view->Q("_applyButton")->WorldBound().Max().y, 844);
  EXPECT_GT(view->Q<UIScrollView>()->ScrollableSize(), 1000);
}

}  // namespace Vaziza::UI
