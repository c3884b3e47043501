/*
 * Checks which cells a UICollection keeps for a scroll position, and that what the user sees stays
 * put while cells, lengths, widths or layouts change. The usual provider gives each cell a number
 * and a height that follows from it, so a test can work out where a cell must stand. A test shows
 * a provider on a screen 400 wide and 800 high, scrolls or changes something, runs frames and
 * reads items and positions. When the provider's items change, the list has to be told separately,
 * and the two must agree before cells are bound.
 */
#include "ui/lists/UICollection.h"

#include "engine/EngineLog.h"
#include "engine/ui/Markup.h"
#include "engine/ui/PanelWork.h"
#include "ui/KeyboardFocus.h"
#include "ui/ListTest.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/IPreloadedCell.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

namespace {

using Engine::Make;
using Engine::VisualElement;

// Counts the living cells, those kept for reuse too, so that tests can see whether scrolling makes
// new ones and whether a list leaves some behind.
int s_cells = 0;

class TestCell : public UIRecyclableCell, public IResizeableCell, public IPreloadedCell {
  ELEMENT(TestCell)

 public:
  TestCell() { ++s_cells; }
  ~TestCell() override { --s_cells; }
  CellRecycleStrategy RecycleStrategy() const override { return strategy; }
  void WillDisplay() override { isShown = true; }
  void WillEndDisplaying() override { isShown = false; }
  void UpdateResizeableCell() override {}

  // Shared by all test cells, so a test that changes it has to put it back.
  static inline CellRecycleStrategy strategy = CellRecycleStrategy::RemoveFromHierarchy;
  int item = -1;
  bool isShown = false;
};
ELEMENT_CLASS(TestCell, UIRecyclableCell)

// Items are numbers; the height of a cell follows from its number.
class NumbersProvider : public UICollectionProvider {
 public:
  // The height is asked for by item and not by index, so a cell keeps its height when something is
  // inserted above it.
  explicit NumbersProvider(int count, std::function<float(int)> size = [](int) { return 40.0f; })
      : size(std::move(size)) {
    for (int i = 0; i < count; ++i) items.push_back(i);
  }
  void Bind() override {
    log += "bind ";
    AddCells(static_cast<int>(items.size()));
  }
  void Unbind() override { log += "unbind "; }
  void Dispose() override { log += "dispose "; }
  Ref<UIView> CellForIndex(int) override { return Make<TestCell>(); }
  // Sets the height at each binding, as a reused cell still has that of its last item. Throws when
  // the list counts more cells than there are items and one of the surplus is bound.
  void BindCell(UIView& cell, int index) override {
    ++bound;
    auto& test = static_cast<TestCell&>(cell);
    test.item = items.at(index);
    cell.Style().SetHeight(size(test.item));
  }
  Ref<UIView> LoadingCell() override { return MakePlaceholder(30); }
  Ref<UIView> EmptyCell() override {
    if (!hasEmptyCell) return nullptr;
    auto view = Make<UIView>();  // as long as what it holds, or as there is room
    view->Add(MakePlaceholder(emptyHeight));
    return view;
  }
  static Ref<UIView> MakePlaceholder(float height) {
    auto view = Make<UIView>();
    view->Style().SetHeight(height);
    return view;
  }

  std::vector<int> items;
  std::function<float(int)> size;
  int bound = 0;
  bool hasEmptyCell = false;
  float emptyHeight = 120;
  std::string log;
};

class Collection : public ListTest {
 protected:
  // Fills the screen, with a header of that height above the cells.
  void Show(Ref<UICollectionProvider> provider, float header = 0,
            std::unique_ptr<UICollectionLayout> layout = nullptr, bool reversed = false) {
    if (list) list->Dispose();
    list = Make<UICollection>();
    list->Style().SetFlexGrow(1);
    list->SetReversed(reversed);
    cells = Make<UICollectionCells>(std::move(layout));
    section = Make<UICollectionSection>(cells);
    if (header > 0) section->Insert(0, MakeBox(400, header));
    list->Add(section);
    UIView::BindHierarchy(list.get());
    screen->Add(list);
    frames.Run();
    cells->SetProvider(std::move(provider));
    frames.Run(2);
  }
  // Gives items, not indexes, and sorts them, as the visible cells come in no order to rely on.
  std::vector<int> Visible() const {
    std::vector<int> items;
    for (auto& [cell, index] : cells->VisibleCells()) items.push_back(static_cast<TestCell&>(*cell).item);
    std::ranges::sort(items);
    return items;
  }
  // Measured from the top of the screen, and only for a cell that is visible now.
  float Top(int index) const { return cells->GetVisibleCell(index)->WorldBound().y; }

  Ref<UICollection> list;
  Ref<UICollectionCells> cells;
  Ref<UICollectionSection> section;
};

std::vector<int> Range(int from, int to) {
  std::vector<int> range;
  for (int i = from; i <= to; ++i) range.push_back(i);
  return range;
}

}  // namespace

TEST_F(Collection, OnlyWhatCanBeSeenExists) {
  auto provider = std::make_shared<NumbersProvider>(10000);
  Show(provider);
  // Twenty cells of 40 fill the 800; the list keeps one more, which begins just at the edge.
  EXPECT_EQ(Visible(), Range(0, 20));
  EXPECT_EQ(list->ScrollView()->ScrollableSize(), 10000 * 40 - 800);
  const int cellsAtFirst = s_cells;
  Swipe({200, 700}, {200, 100}, 0.1);
  Run(4);
  EXPECT_GT(list->ScrollView()->Value(), 1000);
  Swipe({200, 100}, {200, 700}, 0.1);
  Run(4);
  // However far the list is swiped, two more cells are the most it may need, since those that
  // leave are used again.
  EXPECT_LE(s_cells, cellsAtFirst + 2);
  list->ScrollToEnd();
  EXPECT_EQ(Visible().back(), 9999);
  EXPECT_LE(s_cells, cellsAtFirst + 2);
  const auto last = cells->GetVisibleCell(9999);
  EXPECT_TRUE(static_cast<TestCell&>(*last).isShown);
  EXPECT_EQ(last->WorldBound().Max().y, 800);
}

TEST_F(Collection, TheTabKeyGoesFromItemToItem) {
  struct Buttons : NumbersProvider {
    using NumbersProvider::NumbersProvider;
    void BindCell(UIView& cell, int index) override {
      NumbersProvider::BindCell(cell, index);
      BindPress(cell, [] {});
    }
  };
  InstallKeyboardFocus(*panel);
  const auto provider = std::make_shared<Buttons>(100);
  Show(provider);
  cells->ScrollTo(50);
  frames.Run(3);
  cells->ScrollTo(45);  // those above have come last
  frames.Run(3);
  std::vector<int> reached;
  // The order of the children no longer follows the items here, so Tab has to go by index. After
  // 20 presses with pauses come 20 without, when the next cell may not be there yet.
  for (int i = 0; i < 40; ++i) {
    Press(Engine::Key::Tab);
    if (i < 20) Run(0.25);  // then faster than the list scrolls
    const auto focused = std::dynamic_pointer_cast<TestCell>(panel->Focus().FocusedElement());
    reached.push_back(focused ? focused->item : -1);
  }
  EXPECT_EQ(reached, Range(reached.front(), reached.front() + 39));

  const int taken = reached.back();
  // The last item reached goes, and the focus with it. The one behind moves to its index, so the
  // next Tab finds item taken + 1 there.
  provider->items.erase(provider->items.begin() + taken);
  list->PerformUpdates([&] { cells->RemoveCells(taken, 1); });
  Run(0.25);
  EXPECT_EQ(panel->Focus().FocusedElement(), nullptr);
  Press(Engine::Key::Tab);
  const auto next = std::dynamic_pointer_cast<TestCell>(panel->Focus().FocusedElement());
  ASSERT_TRUE(next);
  EXPECT_EQ(next->item, taken + 1) << "what has come into its place";

  const auto items = std::exchange(provider->items, {});
  list->PerformUpdates([&] { cells->RemoveCells(0, 99); });
  frames.Run(3);
  provider->items = items;
  list->PerformUpdates([&] { cells->InsertCells(0, 99); });
  frames.Run(3);
  EXPECT_EQ(panel->Focus().FocusedElement(), nullptr) << "Return would press another item";

  for (int i = 0; i < 3; ++i) Press(Engine::Key::Tab);
  // Here the cells go and come in one batch, so the place is remembered: the next Tab lands on
  // item 2 and not on the first.
  list->PerformUpdates([&] {  // as when it is renewed
    cells->RemoveAllCells();
    cells->InsertCells(0, 99);
  });
  frames.Run(3);
  Press(Engine::Key::Tab);
  const auto focused = std::dynamic_pointer_cast<TestCell>(panel->Focus().FocusedElement());
  EXPECT_EQ(focused ? focused->item : -1, 2);
}

TEST_F(Collection, TheTabKeyFindsWhatOnlySomeItemsHave) {
  struct FewButtons : NumbersProvider {
    using NumbersProvider::NumbersProvider;
    void BindCell(UIView& cell, int index) override {
      NumbersProvider::BindCell(cell, index);
      // Reused cells would otherwise keep the button of their last item.
      UIView::ClearAndDisposeChildren(cell);
      if (index % 9 == 4) cell.Add(Make<UIButton>(std::string("press")));
    }
  };
  InstallKeyboardFocus(*panel);
  Show(std::make_shared<FewButtons>(100));
  std::vector<int> reached;
  // The buttons are at 4, 13 and so on to 94, 360 apart, so the next may lie where no cell exists
  // yet. Eleven presses go down to 94, and ten with shift go back to 4.
  for (int i = 0; i < 21; ++i) {
    input.Push(Engine::KeyInput{.key = Engine::Key::Tab, .modifiers = {.shift = i > 10}});
    input.Push(Engine::KeyInput{.key = Engine::Key::Tab, .down = false});
    Run(0.25);
    const auto focused = panel->Focus().FocusedElement();
    const auto* cell = focused ? focused->GetFirstAncestor<TestCell>() : nullptr;
    reached.push_back(cell ? cell->item : -1);
  }
  EXPECT_EQ(reached, (std::vector{4,  13, 22, 31, 40, 49, 58, 67, 76, 85, 94,  // and back
                                  85, 76, 67, 58, 49, 40, 31, 22, 13, 4}));
}

TEST_F(Collection, WhatIsVisibleStaysInPlaceWhileLengthsBecomeKnown) {
  auto size = [](int i) { return 50.0f + static_cast<float>(i * 37 % 100); };
  Show(std::make_shared<NumbersProvider>(1000, size), 48);
  cells->ScrollTo(500);
  frames.Run(3);
  EXPECT_NEAR(Top(500), 0, 0.5);
  for (int i = 0; i < 30; ++i) {  // upwards, where all lengths are guesses
    const float before = Top(cells->IndexOf(*cells->VisibleCells()[5].Cell));
    const int watched = cells->VisibleCells()[5].Index;
    Down({200, 300});
    Pull({200, 300}, {200, 350}, 0.2);
    // A cell above that turns out longer or shorter than guessed has to be made up for in the
    // offset; otherwise the watched one would move by something other than the 50 of the finger.
    if (cells->GetVisibleCell(watched)) EXPECT_NEAR(Top(watched), before + 50, 0.5);
    Run(0.2);
    Up({200, 350});
  }
}

// Such as one with a text that is cut: it learns how wide that is from its first layout.
class LearningProvider final : public NumbersProvider {
 public:
  using NumbersProvider::NumbersProvider;
  // A cell without a layout starts at 100, and its first layout brings it to 40 and reports that.
  // One that had a layout keeps the 40 from the base.
  void BindCell(UIView& cell, int index) override {
    NumbersProvider::BindCell(cell, index);
    if (cell.Layout().height > 0) return;
    cell.Style().SetHeight(100);
    cell.RegisterCallback<Engine::GeometryChangedEvent>([&cell] {
      cell.Style().SetHeight(40);
      static_cast<TestCell&>(cell).NotifyCellSizeUpdated();
    }).Keep();
  }
};

TEST_F(Collection, WhatGoesBeforeItsFirstLayoutIsMeasuredAnew) {
  Show(std::make_shared<NumbersProvider>(0));
  cells->SetProvider(std::make_shared<LearningProvider>(1000));
  // No frame runs between setting the provider and scrolling, so the first cells leave before they
  // are laid out. If their 100 were kept as a measured length, cell 1 would later stand 100 below
  // cell 0.
  cells->ScrollTo(500, 0);
  frames.Run(2);
  cells->ScrollTo(0, 0);
  frames.Run(2);
  EXPECT_EQ(Top(1) - Top(0), 40);
}

TEST_F(Collection, WhatStandsAboveMayComeAndGo) {
  Show(std::make_shared<NumbersProvider>(100), 10);
  const auto header = section->Children().front();
  header->Style().SetHeight(200);
  frames.Run(2);
  // The cells begin at 200 - 190 = 10. Without the header, the same offset shows 190 to 990 of the
  // cells, so 24 is the last in sight, and 25 is kept behind it.
  list->ScrollView()->SetValue(190);
  frames.Run();
  EXPECT_EQ(Visible(), Range(0, 20));
  header->SetDisplay(false);
  frames.Run(2);
  EXPECT_EQ(Visible().back(), 25);
  EXPECT_EQ(list->ScrollView()->ScrollableSize(), 100 * 40 - 800);
}

TEST_F(Collection, WhatComesAboveAShortListMovesIt) {
  Show(std::make_shared<NumbersProvider>(1), 10);
  const auto header = section->Children().front();
  // Taking back the fixed height lets the header grow with its child, from 10 to 200.
  header->Style().SetHeight(Engine::StyleKeyword::Null);
  header->Style().SetFlexShrink(Engine::StyleKeyword::Null);
  header->Add(MakeBox(400, 200));
  frames.Run(2);
  EXPECT_EQ(Top(0), 200);
}

TEST_F(Collection, CellsThatCannotBeBoundAreLeftOut) {
  struct FaultyProvider : NumbersProvider {
    using NumbersProvider::NumbersProvider;
    void BindCell(UIView& cell, int index) override {
      if (items.at(index) == faulty) throw Error("faulty item");
      NumbersProvider::BindCell(cell, index);
    }
    int faulty = 0;
  };
  for (bool isGrid : {false, true}) {
    auto provider = std::make_shared<FaultyProvider>(1000);
    Show(provider, 0,
         isGrid ? std::make_unique<UICollectionGridLayout>(
                      UICollectionGridLayout::Options{.columns = 1, .fixedHeight = true})
                : nullptr);
    EXPECT_EQ(Visible().front(), 1);
    EXPECT_GE(Visible().back(), 20);
    // The faulty item leaves a gap of one cell; the others do not move up.
    EXPECT_EQ(Top(1), isGrid ? 32 : 40);  // grids give cells their height
    list->ScrollView()->SetValue(10);
    frames.Run(2);
    EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: faulty item"});  // not in every pass
    // After going far away and back, item 0 is bound again and now succeeds; one failure does not
    // shut it out for good.
    provider->faulty = -1;
    list->ScrollView()->SetValue(4000);
    frames.Run(2);
    list->ScrollToBeginning(0);
    frames.Run(2);
    EXPECT_EQ(Visible().front(), 0);
  }
}

TEST_F(Collection, ItemsComeAndGo) {
  auto provider = std::make_shared<NumbersProvider>(12);
  Show(provider);
  std::string log;
  cells->CellSelectionChanged = [&](UIView&, int index, bool selected) {
    log += fmt::format("{}{} ", selected ? "+" : "-", index);
  };
  cells->Select(4);
  cells->Select(11, true);
  cells->Select(11, true);
  // Two cells come in at 5, so the selected 11 moves to 13 and 4 stays. The shift alone reports no
  // change of selection.
  provider->items.insert(provider->items.begin() + 5, {100, 101});
  list->PerformUpdates([&] { cells->InsertCells(5, 2); });
  EXPECT_EQ(cells->Selection(), (std::vector{4, 13}));
  EXPECT_EQ(static_cast<TestCell&>(*cells->GetVisibleCell(6)).item, 101);
  EXPECT_EQ(static_cast<TestCell&>(*cells->GetVisibleCell(13)).item, 11);
  // Indexes 3 to 5 hold 3, 4 and 100. With 4 a selected one goes, which is reported, and the
  // selected 13 becomes 10.
  provider->items.erase(provider->items.begin() + 3, provider->items.begin() + 6);
  list->PerformUpdates([&] { cells->RemoveCells(3, 3); });
  EXPECT_EQ(cells->Selection(), std::vector{10});
  EXPECT_EQ(log, "+4 +11 -4 ");
  EXPECT_TRUE(cells->GetVisibleCell(10)->HasPseudoState(Engine::PseudoState::Checked));
  list->PerformUpdates([&] { cells->RemoveAllCells(); });
  EXPECT_EQ(log, "+4 +11 -4 -10 ");
  // 12 + 2 - 3 = 11 items are left. Cells may be reused here, and none may come back with the
  // checked state of its last item.
  list->PerformUpdates([&] { cells->AddCells(11); });
  frames.Run();
  EXPECT_FALSE(cells->GetVisibleCell(10)->HasPseudoState(Engine::PseudoState::Checked));

  // Changes are only allowed within PerformUpdates. An error in there has to close the batch, or
  // the call after it would go through.
  EXPECT_THROW(cells->InsertCells(0, 1), Error);
  EXPECT_THROW(list->PerformUpdates([] { throw Error("broken"); }), Error);
  EXPECT_THROW(cells->InsertCells(0, 1), Error);  // the batch is over all the same
  EXPECT_THROW(cells->Select(11), Error);
}

TEST_F(Collection, CellsThatGrowAreTheirPresentItem) {
  auto provider = std::make_shared<NumbersProvider>(100);
  Show(provider);
  auto cell = std::static_pointer_cast<TestCell>(cells->GetVisibleCell(5));
  provider->items.insert(provider->items.begin(), 500);
  // The cell held here goes from index 5 to 6, and its report has to count for 6: six cells of 40
  // and one of 100 put cell 7 at 340.
  provider->InsertCell(0);
  cell->Style().SetHeight(100);
  cell->NotifyCellSizeUpdated();
  frames.Run();
  EXPECT_EQ(Top(7), 5 * 40 + 40 + 100);
  list->ScrollToEnd();
  cell->NotifyCellSizeUpdated();  // it shows something else now, or nothing

  // Above what can be seen, a cell grows without moving the rest
  list->ScrollView()->SetValue(1000);
  frames.Run();
  cell = std::static_pointer_cast<TestCell>(cells->VisibleCells().front().Cell);
  // Looks for the lowest index, as the first entry need not be the topmost cell.
  for (auto& info : cells->VisibleCells()) {
    if (info.Index < cells->IndexOf(*cell)) cell = std::static_pointer_cast<TestCell>(info.Cell);
  }
  const int next = cells->IndexOf(*cell) + 3;
  const float before = Top(next);
  cell->Style().SetHeight(90);
  cell->NotifyCellSizeUpdated();
  frames.Run();
  EXPECT_EQ(Top(next), before);

  // So does one that ends where the list begins
  list->ScrollTo(*cells, next);
  frames.Run();
  cell = std::static_pointer_cast<TestCell>(cells->GetVisibleCell(next - 1));
  cell->Style().SetHeight(70);
  cell->NotifyCellSizeUpdated();
  frames.Run();
  EXPECT_EQ(Top(next), 0);

  list->PerformUpdates([&] {
    cell->NotifyCellSizeUpdated();
    cells->RemoveCells(cells->IndexOf(*cell), 1);
  });
  EXPECT_FALSE(cell->CellSizeUpdateInProgress);  // or its next item could not grow
}

TEST_F(Collection, ProvidersTakeTheirCellsWithThem) {
  auto first = std::make_shared<NumbersProvider>(100), second = std::make_shared<NumbersProvider>(3);
  Show(first);
  cells->SetLoading(true);
  cells->SetProvider(second);
  frames.Run();
  // Replacing a provider unbinds it but does not dispose of it; disposing of the list does both,
  // Dispose first.
  EXPECT_EQ(first->log, "bind unbind ");
  EXPECT_EQ(first->Cells(), nullptr);
  EXPECT_FALSE(cells->Loading());
  // The cells of the first provider are gone, also any kept for reuse: just the three of the
  // second live.
  EXPECT_EQ(s_cells, 3);
  list->Dispose();
  EXPECT_EQ(second->log, "bind dispose unbind ");
  list.reset();
  cells.reset();
  section.reset();
  frames.Run();
  EXPECT_EQ(s_cells, 0);
}

TEST_F(Collection, PlaceholdersTakeTheirRoom) {
  auto provider = std::make_shared<NumbersProvider>(0);
  provider->hasEmptyCell = true;
  Show(provider, 48);
  // 48 for the header and 120 for the empty cell. While loading, the loading cell of 30 takes its
  // place, and once there are items it stands below them.
  EXPECT_EQ(section->Layout().height, 168);
  cells->SetLoading(true);
  frames.Run(2);
  EXPECT_EQ(section->Layout().height, 78);
  provider->items = {1, 2};
  provider->AddCells(2);
  frames.Run(2);
  EXPECT_EQ(section->Layout().height, 48 + 80 + 30);
  cells->SetLoading(false);
  provider->PerformUpdates([&] { cells->RemoveAllCells(); });
  provider->hasEmptyCell = false;
  section->HideWhenEmpty = true;
  Show(std::make_shared<NumbersProvider>(0), 48);
  section->HideWhenEmpty = true;
  list->UpdateVisibleRange();
  frames.Run();
  EXPECT_EQ(section->Layout().height, 0);
}

TEST_F(Collection, AnEmptyListDoesNotScroll) {
  auto provider = std::make_shared<NumbersProvider>(0);
  provider->hasEmptyCell = true;
  provider->emptyHeight = 5000;
  Show(provider, 48);
  EXPECT_EQ(section->Layout().height, list->ScrollView()->ViewportSize());
  EXPECT_EQ(list->ScrollView()->ScrollableSize(), 0);
}

TEST_F(Collection, ScrollRequestsWaitForWhatIsMissing) {
  auto provider = std::make_shared<NumbersProvider>(30);
  Show(provider, 48);
  cells->ScrollTo(10, 20);
  frames.Run();
  EXPECT_EQ(Top(10), 20);
  // Cell 29 at 20 needs an offset of 48 + 1160 - 20 = 1188, but 30 cells allow only 48 + 1200 -
  // 800 = 448. The list goes to its end and keeps the wish until 100 cells allow it.
  cells->ScrollTo(29, 20);  // too near to the end
  frames.Run();
  EXPECT_TRUE(list->ScrollView()->IsAtEnd());
  provider->items.resize(100);
  provider->AddCells(70);
  frames.Run(2);
  EXPECT_EQ(Top(29), 20);

  cells->SetLoading(true);
  cells->ScrollTo(0);  // it is there
  frames.Run();
  EXPECT_EQ(Top(0), 0);
  // With 100 cells there is no 110 yet. That is no error: the list stays where it is and goes
  // there when the cell has come.
  cells->ScrollTo(110);
  frames.Run();
  EXPECT_EQ(Top(0), 0);
  provider->items.resize(200);
  provider->AddCells(100);
  cells->SetLoading(false);
  frames.Run(2);
  EXPECT_EQ(Top(110), 0);
  EXPECT_THROW(cells->ScrollTo(0, -1), Error);
}

TEST_F(Collection, MirroredListsReadUpright) {
  Show(std::make_shared<NumbersProvider>(100), 48, nullptr, true);
  // The list grows upwards: the header takes the lowest 48 and cell 0 stands on it. The y axis of
  // header and cells must still point down, or their content would be upside down.
  EXPECT_EQ(Top(0), 800 - 48 - 40);
  EXPECT_EQ(Top(1), 800 - 48 - 80);
  EXPECT_GT(cells->GetVisibleCell(0)->ToPanel().y.y, 0);
  EXPECT_GT(section->ElementAt(0)->ToPanel().y.y, 0);
  Down({200, 300});
  Pull({200, 300}, {200, 500}, 0.2);
  // Cell 10 is the eleventh, so its top is 440 above the header, and the finger brings it down by
  // 200.
  EXPECT_NEAR(Top(10), 800 - 48 - 440 + 200, 0.5);
  Up({200, 500});
}

TEST_F(Collection, GridsFitTheirCellsToTheWidth) {
  struct Case {
    std::string_view language;
    UICollectionGridLayout::Options options;
    float maxWidth;
    Rect first, fifth;
  };
  // The list is 400 wide. Three cells of at least 100 fit with gaps of 10: (400 - 20) / 3 =
  // 126.67. With a greatest width of 100, the 80 left over go to both sides, or without centring
  // into the gaps, which become 50. Arabic runs from the right, so its first cell starts at 400 -
  // 92.5 = 307.5. With a fixed height, cells keep their 50.
  for (auto& [language, options, maxWidth, first, fifth] : std::initializer_list<Case>{
           {"en", {.spacing = 10, .autoSpacing = true}, 0, {0, 0, 126.67f, 63.33f}, {136.67f, 73.33f, 126.67f, 63.33f}},
           {"en", {.spacing = 10, .autoSpacing = true}, 100, {40, 0, 100, 50}, {150, 60, 100, 50}},
           {"en", {.spacing = 10, .autoSpacing = true, .centerContent = false}, 100, {0, 0, 100, 50},
            {150, 100, 100, 50}},
           {"ar", {.spacing = 10, .columns = 4}, 0, {307.5f, 0, 92.5f, 46.25f}, {307.5f, 56.25f, 92.5f, 46.25f}},
           {"en", {.spacing = 10, .columns = 4, .cellAspectRatio = 0.5f}, 0, {0, 0, 92.5f, 185}, {0, 195, 92.5f, 185}},
           {"en", {.columns = 2, .fixedHeight = true}, 0, {0, 0, 200, 50}, {0, 100, 200, 50}},
       }) {
    SCOPED_TRACE(fmt::format("{} {}", language, options.columns));
    strings->Load(language);
    struct Cards : NumbersProvider {
      using NumbersProvider::NumbersProvider;
      Ref<UIView> CellForIndex(int) override {
        auto cell = Make<TestCell>();
        cell->Add(MakeBox(100, 50));
        if (maxWidth > 0) cell->Style().SetMaxWidth(maxWidth);
        return cell;
      }
      // Leaves the height alone, which the base would set from the item; here it follows from the
      // box of 100 by 50.
      void BindCell(UIView&, int) override {}
      float maxWidth = 0;
    };
    auto provider = std::make_shared<Cards>(1000);
    provider->maxWidth = maxWidth;
    Show(provider, 0, std::make_unique<UICollectionGridLayout>(options));
    auto expectAt = [&](int index, const Rect& place) {
      const Rect bound = cells->GetVisibleCell(index)->WorldBound();
      EXPECT_NEAR(bound.x, place.x, 0.01);
      EXPECT_NEAR(bound.y, place.y, 0.01);
      EXPECT_NEAR(bound.width, place.width, 0.01);
      EXPECT_NEAR(bound.height, place.height, 0.01);
    };
    expectAt(0, first);
    expectAt(4, fifth);
    list->ScrollToEnd();
    EXPECT_TRUE(cells->GetVisibleCell(999));
    EXPECT_FALSE(cells->GetVisibleCell(0));
  }
}

TEST_F(Collection, GridsThatTurnFitTheirCellsToTheHeight) {
  Show(std::make_shared<NumbersProvider>(100), 0,
       std::make_unique<UICollectionGridLayout>(UICollectionGridLayout::Options{.columns = 2, .cellAspectRatio = 1}));
  list->SetMode(ScrollViewMode::Horizontal);
  list->PerformUpdates([&] { cells->AddCells(1); });  // before it is laid out anew
  frames.Run(2);
  // Turned, two cells share the height of 800, and with a ratio of 1 they are 400 wide too; cell 1
  // stands below cell 0.
  EXPECT_EQ(cells->GetVisibleCell(1)->WorldBound(), Rect(0, 400, 400, 400));

  strings->Load("ar");  // here, what lies across is mirrored as a whole, and each cell once more
  for (auto mode : {ScrollViewMode::Vertical, ScrollViewMode::Horizontal, ScrollViewMode::Vertical}) {
    list->SetMode(mode);
    frames.Run(2);
    const auto& cell = *cells->GetVisibleCell(0);
    EXPECT_LT(cell.LocalToWorld(Vector2{0, 0}).x, cell.LocalToWorld(Vector2{10, 0}).x) << "it is mirrored";
  }
}

TEST_F(Collection, CellsForgetWhatTheyWereLoading) {
  struct Loading : NumbersProvider {
    using NumbersProvider::NumbersProvider;
    void BindCell(UIView& cell, int index) override {
      NumbersProvider::BindCell(cell, index);
      auto& test = static_cast<TestCell&>(cell);
      test.SetName("");
      test.RunAsync(
          [&test, index](Ref<AsyncContext> context) -> Task<> {
            co_await context->Delay(1000);
            test.SetName(fmt::to_string(index));
          },
          {.modal = false, .disable = false});
    }
  };
  auto provider = std::make_shared<Loading>(1000);
  Show(provider);
  Run(0.5);
  list->ScrollView()->SetValue(4000);  // the cells go on to other items
  // The first names would come after 1 second. This is at 1.2, and the tasks of the new items
  // began at 0.5, so the names must still be empty. At 1.7 the new ones are done.
  Run(0.7);
  for (auto& info : cells->VisibleCells()) EXPECT_EQ(info.Cell->Name(), "");
  Run(0.5);
  for (auto& info : cells->VisibleCells()) EXPECT_EQ(info.Cell->Name(), fmt::to_string(info.Index));
  list->ScrollView()->SetValue(0);
  frames.Run();
  // The list goes while tasks still run. The 1.5 seconds after it are longer than their delay, so
  // a task that outlived its cell would still get its turn.
  list->Dispose();
  Run(1.5);
}

TEST_F(Collection, AnUnchangedWindowWritesNoStyle) {
  Show(std::make_shared<NumbersProvider>(1000, [](int i) { return 40.0f + static_cast<float>(i % 7); }), 48);
  list->ScrollView()->SetValue(1234);
  frames.Run(2);
  // Reset by hand, so that the check below sees only what UpdateVisibleRange causes.
  panel->GetWork().needsDrawing = false;
  ASSERT_FALSE(panel->IsDirty());
  list->UpdateVisibleRange();
  EXPECT_FALSE(panel->IsDirty());
}

TEST_F(Collection, OtherElementsAreNoSections) {
  std::vector<std::string> warnings;
  auto listening = Engine::ListenToLog([&](Engine::LogKind, std::string_view text) { warnings.emplace_back(text); });
  auto collection = Make<UICollection>();
  collection->Add(Make<UICollectionSection>());
  collection->Add(MakeBox(1, 1));
  UIView::BindHierarchy(collection.get());
  // The box is reported once and taken out; only the section stays a child.
  EXPECT_EQ(warnings.size(), 1);
  EXPECT_EQ(collection->ChildCount(), 1);
}

TEST_F(Collection, MayStandInAnotherTemplate) {
  auto container = Make<VisualElement>();
  Engine::VisualTreeAsset::Read(R"(<Template><UICollection template="UIOptionListPicker" name="x"/></Template>)",
                                "x.xml")
      ->CloneTree(container);
  EXPECT_TRUE(container->Q<UICollection>("x")->Q<UICollectionCells>("_cells"));
}

TEST_F(Collection, HiddenCellsWaitInTheTree) {
  TestCell::strategy = CellRecycleStrategy::Hide;
  Show(std::make_shared<NumbersProvider>(1000));
  // Cells with this strategy stay children while they wait, so the number of children shows
  // whether they are used again.
  const int before = cells->ChildCount();
  list->ScrollView()->SetValue(5000);
  frames.Run();
  EXPECT_LE(cells->ChildCount(), before + 3);
  EXPECT_TRUE(cells->VisibleCells().front().Cell->IsDisplayed());
  TestCell::strategy = CellRecycleStrategy::RemoveFromHierarchy;

  list->RecycleOnHide = true;
  screen->SetDisplay(false);
  frames.Run();
  EXPECT_TRUE(cells->VisibleCells().empty());
  screen->SetDisplay(true);
  frames.Run();
  EXPECT_FALSE(cells->VisibleCells().empty());
}

namespace {

// On only while the cells are scrolled away, as they may also leave the screen when the list goes.
bool s_isFragile = false;

// Fails when it leaves the screen.
struct FragileCell final : TestCell {
  ELEMENT(FragileCell)

 public:
  void OnDisplayEnd() override {
    TestCell::OnDisplayEnd();
    if (s_isFragile) throw Error("broken");
  }
};
ELEMENT_CLASS(FragileCell, TestCell)

struct FragileProvider final : NumbersProvider {
  using NumbersProvider::NumbersProvider;
  Ref<UIView> CellForIndex(int index) override { return index < 3 ? Make<FragileCell>() : Make<TestCell>(); }
};

}  // namespace

TEST_F(Collection, CellsThatFailKeepNoneOfTheOthersFromTheScreen) {
  Show(std::make_shared<FragileProvider>(1000));
  s_isFragile = true;
  // The fragile cells throw as they leave. Each error must be caught by itself, or the cells
  // behind it would stay and the new ones not come.
  cells->ScrollTo(500);
  frames.Run(2);
  s_isFragile = false;
  EXPECT_EQ(Top(500), 0);
  EXPECT_GE(Visible().size(), 20);
  EXPECT_GE(frames.TakeErrors().size(), 3);
}

TEST_F(Collection, ShowsWhatCameWhileItWasAway) {
  auto provider = std::make_shared<NumbersProvider>(3);
  Show(provider);
  list->RemoveFromHierarchy();
  provider->items.push_back(3);
  // The list is in no tree now; the change has to be kept and shown when it is back.
  provider->AddCells(1);
  screen->Add(list);
  frames.Run(2);
  EXPECT_EQ(Visible(), Range(0, 3));
}

TEST_F(Collection, ComesBackWhereItWas) {
  struct Estimating : NumbersProvider {
    using NumbersProvider::NumbersProvider;
    // Far below the real 60 to 120. If hiding made the list forget the measured lengths, 100 * 20
    // - 800 = 1200 would be its end, and the offset of 1500 could not be kept.
    float EstimatedSizeForIndex(int) override { return 20; }
  };
  Show(std::make_shared<Estimating>(100, [](int item) { return 60.0f + 30.0f * float(item % 3); }));
  list->ScrollView()->SetValue(1500);
  frames.Run(2);
  const auto seen = Visible();
  const float offset = list->ScrollView()->Value();
  list->SetDisplay(false);
  frames.Run(2);
  list->SetDisplay(true);
  list->Style().SetWidth(0);  // those around it may need a moment
  frames.Run(2);
  list->Style().SetWidth(400);
  frames.Run(2);
  EXPECT_EQ(list->ScrollView()->Value(), offset);
  EXPECT_EQ(Visible(), seen);
}

TEST_F(Collection, EndsWithItsLastItemWhenItComesBack) {
  struct Wrapping : NumbersProvider {  // texts are long while they are narrow
    using NumbersProvider::NumbersProvider;
    void BindCell(UIView& cell, int index) override {
      NumbersProvider::BindCell(cell, index);
      cell.RegisterCallback<Engine::GeometryChangedEvent>([&cell](auto& event) {
        // At width 0 a cell is 5000 high. Such a length must not outlast the moment, or the end
        // would lie far beyond 30 * 60 - 800 = 1000.
        cell.Style().SetHeight(event.newRect.width > 0 ? 60 : 5000);
      }).Keep();
    }
  };
  Show(std::make_shared<Wrapping>(30, [](int) { return 60.0f; }));
  list->ScrollToEnd();
  frames.Run(2);
  const float end = list->ScrollView()->Value();
  list->SetDisplay(false);
  frames.Run(2);
  list->SetDisplay(true);
  list->Style().SetWidth(0);
  frames.Run(2);
  list->Style().SetWidth(400);
  frames.Run(2);
  Swipe({200, 700}, {200, 100}, 0.2);
  Run(3);
  EXPECT_EQ(list->ScrollView()->Value(), end);
}

TEST_F(Collection, StaysInPlaceWhenTheWidthChanges) {
  Show(std::make_shared<NumbersProvider>(100, [](int) { return 60.0f; }));
  list->ScrollView()->SetValue(1500);
  frames.Run();
  // The first cell may lie wholly above the edge, so the one behind it is watched.
  const int first = Visible().front() + 1;
  const float top = Top(first);
  for (int turns = 0; turns < 3; ++turns) {
    list->Style().SetWidth(200);
    frames.Run();
    for (auto& [cell, index] : cells->VisibleCells()) cell->Style().SetHeight(100);  // texts need more lines
    list->PerformUpdates([&] { cells->UpdateCells(0, 100); });
    frames.Run();
    list->Style().SetWidth(400);
    frames.Run(2);
    ASSERT_TRUE(cells->GetVisibleCell(first));
    // Compared with the place at the start, not with the last turn, so small shifts cannot add up
    // unseen.
    EXPECT_NEAR(Top(first), top, 1) << turns;
  }
}

// First the window has another shape, then what is in it.
TEST_F(Collection, IsWhereItWasWhenTheWindowIsTurnedThereAndBack) {
  Show(std::make_shared<NumbersProvider>(100, [](int) { return 60.0f; }), 300);
  list->ScrollToEnd();
  const auto resize = [&](const Ref<VisualElement>& element, float height) {
    element->Style().SetHeight(height);
    frames.Run(3);
  };
  const auto header = section->ElementAt(0);
  // The furthest offset is 300 + 6000 - 800 = 5500 at first, 5100 with a screen of 1200, and 5000
  // with the lower header. So the list is pushed back on the way and has to find 5500 again.
  resize(screen, 1200);
  resize(header, 200);
  resize(header, 300);
  resize(screen, 800);
  ASSERT_TRUE(cells->GetVisibleCell(99));
  EXPECT_EQ(cells->GetVisibleCell(99)->WorldBound().Max().y, 800);
}

TEST_F(Collection, TilesAreWhereTheyWereWhenTheWindowIsTurnedThereAndBack) {
  auto layout = std::make_unique<UICollectionGridLayout>();
  layout->CellSizeProvider = [](float) { return Vector2{100, 100}; };
  Show(std::make_shared<NumbersProvider>(1000), 0, std::move(layout));
  // Without gaps, 1550 lies in the row of tile 60 at four across. At seven across, that row begins
  // with 56, and a list that went on from 56 would end at 1400. It has to remember the tile it
  // started from.
  for (float offset : {1550.0f, 2130.0f}) {
    list->ScrollView()->SetValue(offset);
    for (float width : {700.0f, 500.0f, 400.0f}) {
      list->Style().SetWidth(width);
      frames.Run(2);
    }
    EXPECT_EQ(list->ScrollView()->Value(), offset);
  }
}

TEST_F(Collection, AnotherLayoutBeginsWithFreshCells) {
  Show(std::make_shared<NumbersProvider>(6));
  cells->SetCellLayout(std::make_shared<UICollectionGridLayout>(UICollectionGridLayout::Options{.columns = 2}));
  cells->Provider()->AddCells(6);
  frames.Run(2);
  EXPECT_EQ(Visible(), Range(0, 5));
  for (auto& [cell, index] : cells->VisibleCells()) EXPECT_EQ(cell->ResolvedStyle().Transform().opacity, 1) << index;
}

TEST_F(Collection, AListThatIsOnlyLetGoOfUnbindsItsProvider) {
  auto provider = std::make_shared<NumbersProvider>(3);
  Show(provider);
  // No Dispose here: dropping the last references has to unbind the provider, which must not be
  // left pointing at cells that are gone.
  list->RemoveFromHierarchy();
  list.reset();
  section.reset();
  cells.reset();
  EXPECT_EQ(provider->log, "bind unbind ");
  EXPECT_FALSE(provider->Cells());
}

TEST_F(Collection, ASingleCellIsBoundAgainOrMadeAnew) {
  int made = 0, bound = 0;
  auto provider = std::make_shared<UISingleCellProvider>([&] { return ++made, Make<TestCell>(); },
                                                         [&](UIView& cell) {
                                                           ++bound;
                                                           cell.Style().SetHeight(50);
                                                         });
  Show(provider);
  EXPECT_EQ(cells->CellCount(), 1);
  // The cell is there, so it is bound a second time rather than made again.
  provider->UpdateSingleCell();
  EXPECT_EQ(made, 1);
  EXPECT_EQ(bound, 2);
}

}  // namespace Vaziza::UI
