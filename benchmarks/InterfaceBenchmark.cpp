/*
 * Measures the interface from style sheets to pixels: building a tree, resolving styles, changing
 * one label, doing nothing and scrolling a very long content. Screen holds a window, a device and
 * a panel, and its Frame updates the panel and draws when something has changed. Most benchmarks
 * take an argument that chooses between updating alone and a whole frame, so the difference is the
 * cost of drawing. InterfaceStyles uses its argument for the kind of change instead.
 */
#include <benchmark/benchmark.h>

#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "engine/ui/TextElement.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

struct Screen {
  Screen() { panel->SetDisplay({1080, 1920}, 326); }

  // As a frame does it.
  void Frame() {
    panel->Update();
    // A clean panel ends the frame here, without clearing, drawing or waiting for the device.
    // InterfaceIdle depends on this.
    if (!panel->IsDirty()) return;
    device.Clear(Color::Black());
    panel->Draw();
    device.ReadPixels();  // waits until it is drawn
  }

  // The order of the members matters: the device is made from the window and must go before it,
  // and the panel goes before both.
  ManualWindow window{{1080, 1920}};
  GraphicsDevice device{window};
  Ref<Panel> panel = Panel::Create(std::make_shared<PanelSettings>());
};

// Cards of five elements each, as a screen full of items has them.
void AddCards(VisualElement& parent, int count) {
  for (int i = 0; i < count; ++i) {
    auto card = Make<VisualElement>(), picture = Make<VisualElement>(), texts = Make<VisualElement>();
    card->Style().SetFlexDirection(FlexDirection::Row);
    card->Style().SetWidth(100);
    card->Style().SetHeight(22);
    card->Style().SetMarginLeft(4);
    card->Style().SetMarginTop(2);
    card->Style().SetBackgroundColor(Color{0.9f, 0.9f, 1, 1});
    picture->Style().SetWidth(18);
    picture->Style().SetHeight(18);
    picture->Style().SetBackgroundColor(Color{0.4f, 0.5f, 1, 1});
    picture->Style().SetBorderTopLeftRadius(9);
    texts->Style().SetFlexGrow(1);
    auto title = Make<Label>(fmt::format("Title {}", i)), detail = Make<Label>("Some detail");
    title->Style().SetFontSize(8);
    detail->Style().SetFontSize(6);
    card->Add(picture);
    card->Add(texts);
    texts->Add(title);
    texts->Add(detail);
    parent.Add(card);
  }
}

}  // namespace

// 2,000 elements: from nothing to their first picture.
static void InterfaceFirstPass(benchmark::State& state) {
  Screen screen;
  const bool draws = state.range(0);
  for (auto _ : state) {
    auto root = screen.panel->VisualTree();
    // Drops the cards of the iteration before, so the tree stays at 400 cards. This removal is
    // part of the measured time.
    root->Clear();
    root->Style().SetFlexWrap(Wrap::Wrap);
    AddCards(*root, 400);
    if (draws) screen.Frame();
    else screen.panel->Update();
  }
}
BENCHMARK(InterfaceFirstPass)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Rows whose looks come from sheets alone, below several that have nothing to say about them.
static void AddStyledRows(VisualElement& parent, int count) {
  for (int i = 0; i < count; ++i) {
    auto row = Make<VisualElement>(), texts = Make<VisualElement>();
    auto title = Make<Label>("Title"), detail = Make<Label>("Some detail");
    row->AddToClassList("row");
    texts->AddToClassList("row__texts");
    title->AddToClassList("title");
    detail->AddToClassList("detail");
    // Of 500 rows 167 are selected, from 0 to 498. The rules for a selected row and for a title
    // below one therefore apply to a third of the tree.
    if (i % 3 == 0) row->AddToClassList("selected");
    texts->Add(title);
    texts->Add(detail);
    row->Add(texts);
    parent.Add(row);
  }
}

static void InterfaceStyles(benchmark::State& state) {
  Screen screen;
  auto root = screen.panel->VisualTree();
  // Ten sheets of 100 rules whose classes no element here has: they cost matching and change no
  // look. Their variables are needed, though, as the rows take their padding from --space-4 and
  // --space-8, which are 4px and 8px.
  for (int i = 0; i < 10; ++i) {
    std::string text = fmt::format(":root {{ --space-{}: {}px }} ", i, i);
    for (int rule = 0; rule < 100; ++rule) text += fmt::format(".page-{} .part-{} {{ width: {}px }} ", i, rule, rule);
    root->AddStyleSheet(StyleSheet::Read(text, "other.css"));
  }
  root->AddStyleSheet(StyleSheet::Read(R"(
    :root { --ink: #222; --paper: #fff } .darkmode { --ink: #eee; --paper: #111 }
    .row { flex-direction: row; height: 40px; padding: var(--space-4) var(--space-8); background-color: var(--paper) }
    .row.selected { border-color: var(--ink); border-width: 1px }
    .row .title { font-size: 16px; color: var(--ink) } .row > .row__texts > .detail { font-size: 12px }
    .selected .title { font-weight: bold })", "rows.css"));
  AddStyledRows(*root, 500);
  // Settles the first tree before the timing starts, so that the two toggling cases measure just
  // what their change causes.
  screen.panel->ValidateLayout();
  for (auto _ : state) {
    if (state.range(0) == 0) {
      root->Clear();
      AddStyledRows(*root, 500);
    } else if (state.range(0) == 1) {
      // Dark mode redefines both variables at the root, so every row and title whose colour comes
      // from them has to be resolved again.
      root->ToggleInClassList("darkmode");
    } else {
      // Row 250 starts unselected, since 250 % 3 is 1. Iterations alternate between adding the
      // class and taking it away.
      root->ElementAt(250)->ToggleInClassList("selected");
    }
    screen.panel->ValidateLayout();
  }
}
BENCHMARK(InterfaceStyles)->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);  // new tree, dark mode, one row

// The same, while one label changes in every frame.
static void InterfaceOneLabel(benchmark::State& state) {
  Screen screen;
  auto root = screen.panel->VisualTree();
  root->Style().SetFlexWrap(Wrap::Wrap);
  AddCards(*root, 400);
  screen.Frame();
  auto label = root->ElementAt(200)->Q<Label>();
  int i = 0;
  for (auto _ : state) {
    // The number differs from the one before in each iteration, also where 99 is followed by 0, so
    // there is no iteration in which the text stays the same.
    label->SetText(fmt::format("Title {}", ++i % 100));
    if (state.range(0)) screen.Frame();
    else screen.panel->Update();
  }
}
BENCHMARK(InterfaceOneLabel)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

static void InterfaceIdle(benchmark::State& state) {
  Screen screen;
  AddCards(*screen.panel->VisualTree(), 400);
  screen.Frame();
  // Nothing is changed between these frames, so what is left to measure is an update that finds no
  // work and the check after it.
  for (auto _ : state) screen.Frame();
}
BENCHMARK(InterfaceIdle)->Unit(benchmark::kNanosecond);

// A list of 10,000 rows that flies past.
static void InterfaceFling(benchmark::State& state) {
  Screen screen;
  auto view = Make<VisualElement>(), content = Make<VisualElement>();
  screen.panel->VisualTree()->Add(view);
  view->Style().SetOverflow(Overflow::Hidden);
  view->Style().SetHeight(Length::Percent(100));
  // Without this, here and on the rows, the layout would squeeze the content into the view instead
  // of leaving it 10,000 * 40 = 400,000 high.
  content->Style().SetFlexShrink(0);
  view->Add(content);
  for (int i = 0; i < 10000; ++i) {
    auto row = Make<Label>(fmt::format("Row {}", i));
    row->Style().SetHeight(40);
    row->Style().SetFlexShrink(0);
    row->Style().SetBackgroundColor(i % 2 ? Color::White() : Color{0.95f, 0.95f, 1, 1});
    content->Add(row);
  }
  screen.Frame();
  float offset = 0;
  for (auto _ : state) {
    // The step of 31 is no multiple of the row height of 40, so rows are cut at changing places.
    // The offset starts over at 390,000, which leaves 10,000 of content below it: 389,980 + 31
    // becomes 11.
    offset = std::fmod(offset + 31, 390000.0f);
    content->Style().SetTranslate(Translate{0, -offset});
    screen.panel->Update();
    if (state.range(0)) screen.Frame();
  }
}
BENCHMARK(InterfaceFling)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace Vaziza::Engine
