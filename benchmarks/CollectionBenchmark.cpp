/*
 * Measures a virtual list of 10,000 cells: what a frame costs while it scrolls, and what the check
 * for visible cells costs while it rests. MessageList puts the list into a panel and fills it
 * through a provider that makes cells and shows an index in them. Both benchmarks also guard a
 * promise and report an error if it is broken: scrolling must reuse cells, and an unchanged window
 * must leave the panel clean.
 */
#include <benchmark/benchmark.h>

#include "engine/FrameLoop.h"
#include "engine/ui/PanelWork.h"
#include "engine/ui/TextElement.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

namespace {

constexpr int Items = 10000;

// Counts the cells ever made and is not lowered when one goes, so it shows whether scrolling
// reuses them. CollectionScroll sets it to zero before it builds its list.
int s_cells = 0;

class MessageCell : public UIRecyclableCell {
  ELEMENT(MessageCell)

 public:
  MessageCell() : _text(Engine::Make<Engine::Label>()) {
    ++s_cells;
    AddPhysical(_text);
  }
  void Show(int index) {
    _text->SetText(fmt::format("Message {}", index));
    // Heights run from 40 to 159 and depend on the index alone, so a reused cell gets the right
    // one again: index 3 gives 40 + 111 = 151, index 4 gives 40 + 148 % 120 = 68.
    Style().SetHeight(40.0f + static_cast<float>(index * 37 % 120));
  }

 private:
  const Ref<Engine::Label> _text;
};
ELEMENT_CLASS(MessageCell, UIRecyclableCell)

// A phone with a list of messages of mixed heights.
struct MessageList {
  MessageList() {
    panel->SetDisplay({390, 844}, 163);
    auto cells = Engine::Make<UICollectionCells>();
    list->Add(Engine::Make<UICollectionSection>(cells));
    list->Style().SetFlexGrow(1);
    UIView::BindHierarchy(list.get());
    panel->VisualTree()->Add(list);
    panel->Update();
    auto provider = std::make_shared<UICollectionDelegateProvider>(
        [](int) { return Engine::Make<MessageCell>(); },
        [](UIView& cell, int index) { static_cast<MessageCell&>(cell).Show(index); });
    cells->SetProvider(provider);
    provider->AddCells(Items);
    panel->Update();
  }
  ~MessageList() { list->Dispose(); }

  // Declared before the panel and the list, so it exists before them and outlives them.
  Engine::FrameLoop loop;
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  Ref<UICollection> list = Engine::Make<UICollection>();
};

}  // namespace

// One frame of a quick fling, through the whole list and back.
static void CollectionScroll(benchmark::State& state) {
  s_cells = 0;
  MessageList messages;
  auto& view = *messages.list->ScrollView();
  float step = 60;
  for (auto _ : state) {
    // The direction turns at either end and is kept in between. At the top the step becomes 60, at
    // the end -60; the clamp below stops a step that would overshoot.
    if (view.IsAtEnd() || view.Value() <= 0) step = view.Value() <= 0 ? std::abs(step) : -std::abs(step);
    view.SetValue(std::clamp(view.Value() + step, 0.0f, view.ScrollableSize()));
    messages.panel->Update();
  }
  if (s_cells > 60) state.SkipWithError("the number of cells grows with the way");
  state.counters["cells"] = s_cells;
}
BENCHMARK(CollectionScroll)->Unit(benchmark::kMicrosecond);

// What it costs to look whether anything has to be done, in the middle of the list.
static void CollectionUnchangedWindow(benchmark::State& state) {
  MessageList messages;
  messages.list->ScrollView()->SetValue(messages.list->ScrollView()->ScrollableSize() / 2);
  for (int i = 0; i < 5; ++i) messages.panel->Update();
  // Cleared after the updates have settled the list, so that a panel that is dirty after the loop
  // was made so by UpdateVisibleRange.
  messages.panel->GetWork().needsDrawing = false;
  for (auto _ : state) messages.list->UpdateVisibleRange();
  if (messages.panel->IsDirty()) state.SkipWithError("a style was written");
}
BENCHMARK(CollectionUnchangedWindow)->Unit(benchmark::kMicrosecond);

}  // namespace Vaziza::UI
