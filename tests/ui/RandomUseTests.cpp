/*
 * Plays 1500 steps of random touches, wheel turns, page changes, popups and item changes on a
 * navigation controller, then lifts the fingers, closes the popups and lets time pass before it
 * checks the outcome. The choices come from one generator that is seeded by the test's parameter.
 * Lists and popups are held weakly, so the checks can also tell whether closed ones have been
 * freed.
 */
#include <random>

#include "device/Screen.h"
#include "ui/ListTest.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIPopup.h"

// Fingers go anywhere while pages, popups and items come and go. Whatever happens, everything comes to rest where it
// belongs, and the address checks have nothing to say.
namespace Vaziza::UI {

namespace {

using Engine::Make;

// Shared by the whole test, so one more or one less draw anywhere changes the choices after it.
std::minstd_rand s_random;
// Gives 0 to count - 1. The count must be above zero, since it is the divisor.
int Random(int count) { return static_cast<int>(s_random() % static_cast<unsigned>(count)); }
bool Chance(int in) { return Random(in) == 0; }

class RandomCell : public UIRecyclableCell, public IResizeableCell {
  ELEMENT(RandomCell)

 public:
  void UpdateResizeableCell() override {}
  void Load(int item) {
    // Spreads the heights over 30 to 119: item 5 gives 185 % 90 = 5, so 35 units. After the delay
    // the cell becomes 60 high, like one whose content arrives late, and has to announce that
    // itself.
    Style().SetHeight(30.0f + static_cast<float>(item * 37 % 90));
    auto load = [this](Ref<AsyncContext>) -> Task<> {
      co_await Async::Delay(50);
      Style().SetHeight(60);
      NotifyCellSizeUpdated();
    };
    RunAsync(load, {.modal = false, .disable = false});
  }
};
ELEMENT_CLASS(RandomCell, UIRecyclableCell)

class RandomProvider final : public UICollectionSkeletonAsyncProvider<int> {
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The page may arrive after a refresh, after items were changed by hand, or when its list is
    // on the way out.
    co_await Async::Delay(Random(300));
    // From 0 to 29 items, so empty pages occur too.
    std::vector<int> items(Random(30));
    std::ranges::generate(items, [&] { return page.Index + Random(100); });
    co_return PrefetchResult(std::move(items), !Chance(10));
  }
  Ref<UIView> AsyncCellForIndex(int) override { return Make<RandomCell>(); }
  // The cast holds because both the real and the skeleton cells are made as RandomCell.
  void Bind(UIView& cell, int index) override { static_cast<RandomCell&>(cell).Load(Items().at(index)); }
  Ref<UIView> SkeletonCell() override { return Make<RandomCell>(); }
  int NumberOfSkeletonCells() override { return 8; }
  using UICollectionSkeletonAsyncProvider::Bind;
};

// Handed to the page views as a bare pointer, so it is static and outlives them.
struct EmptyPages final : UIPageViewProvider {
  Ref<UIView> ViewForPage(int) override { return Make<UIView>(); }
} s_emptyPages;

class RandomUse : public ListTest, public testing::WithParamInterface<int> {
 protected:
  RandomUse() {
    // The standard generator turns a seed of 0 into 1, so without the addition parameters 0 and 1
    // would play the same run.
    s_random.seed(GetParam() + 1);
    // Arabic is written from right to left; odd parameters use it.
    if (GetParam() % 2 == 1) strings->Load("ar");
    Screen::SetRoot(root.Share());
    controller->Style().SetFlexGrow(1);
    screen->Add(controller);
    controller->Push(MakePage());
  }

  // A list under a row of pages, which can be pulled to be refreshed.
  Ref<UINavigationView> MakePage() {
    auto pages = Make<UIPageView>();
    pages->Style().SetHeight(120);
    pages->SetProvider(&s_emptyPages);
    pages->PerformUpdates([&] { pages->AddPages(5); });
    auto cells = Make<UICollectionCells>();
    auto section = Make<UICollectionSection>(cells);
    section->Insert(0, pages);
    auto list = Make<UICollection>();
    list->Style().SetFlexGrow(1);
    list->SetReversed(Chance(4));
    list->Add(section);
    auto pull = Make<UIPullToRefresh>();
    pull->Style().SetFlexGrow(1);
    pull->Add(list);
    auto page = Make<UINavigationView>();
    page->Add(pull);
    UIView::BindHierarchy(page.get());
    auto provider = std::make_shared<RandomProvider>();
    // Captures the bare pointer, so the callback does not keep the provider alive by itself.
    pull->OnRefresh = [provider = provider.get()] { provider->Refresh(); };
    cells->SetProvider(provider);
    lists.push_back(list);
    return page;
  }
  void OpenPopup() {
    Ref<UIView> content = MakePage();
    if (Chance(2)) {
      content->Style().SetHeight(500);
      content = UIBottomSheet::From(content, {.HalfExpandedRatio = Chance(2) ? 0.5f : -1,
                                              .IsExpanded = Chance(2),
                                              .IsHalfExpandable = true,
                                              .HasInertia = true});
    }
    popups.push_back(UIPopup::Open(content, {.Animation = static_cast<UIPopup::Animation>(Random(6)),
                                             .NavControllerStyle = PopupNavControllerStyle::WithCloseButton}));
  }
  void ChangeItems(RandomProvider& provider) {
    const int count = static_cast<int>(provider.Items().size());
    // Refreshing, inserting and removing get a third each. An insertion may go behind the last
    // item, hence count + 1; a removal needs an item to be there.
    if (Chance(3)) provider.Refresh();
    else if (Chance(2)) provider.InsertItem(Random(count + 1), Random(100));
    else if (count > 0) provider.RemoveItem(Random(count));
  }
  void MoveFinger(int finger) {
    auto& place = fingers[finger];
    // The first finger comes down about once in 12 steps and the second once in 60, so most
    // touches are made with one.
    if (!place && Chance(finger == 0 ? 12 : 60)) {
      place = {static_cast<float>(Random(400)), static_cast<float>(Random(800))};
      input.FingerDown(finger, At(*place));
    } else if (place && Chance(15)) {
      input.FingerUp(finger, At(*place));
      place.reset();
    } else if (place) {
      // A finger keeps its way until a new one is drawn, about every sixth step, which makes
      // strokes instead of jitter. Nothing holds it inside the screen.
      if (Chance(6)) ways[finger] = {static_cast<float>(Random(80) - 40), static_cast<float>(Random(120) - 60)};
      input.FingerMove(finger, At(*place += ways[finger]));
    }
  }

  Ref<UINavigationController> controller = Make<UINavigationController>();
  std::vector<Weak<UICollection>> lists;
  std::vector<Weak<UIPopup>> popups;
  // Empty while the finger is up; otherwise the place where it was last reported, which is also
  // where it is lifted.
  std::array<std::optional<Vector2>, 2> fingers;
  std::array<Vector2, 2> ways;
};

}  // namespace

TEST_P(RandomUse, ComesToRest) {
  for (int step = 0; step < 1500; ++step) {
    MoveFinger(0);
    MoveFinger(1);
    if (Chance(80)) input.Push(Engine::WheelInput{At({200, 400}), {0, static_cast<float>(Random(7) - 3)}});
    if (Chance(200)) controller->Push(MakePage(), !Chance(4));
    if (Chance(120)) controller->Pop(!Chance(4));
    if (Chance(120)) OpenPopup();
    // Closed popups stay in the vector, so the draw may hit one that is gone and give null.
    const auto popup = popups.empty() ? nullptr : popups[Random(static_cast<int>(popups.size()))].lock();
    if (popup && Chance(60)) popup->Close(!Chance(3));
    const auto list = lists[Random(static_cast<int>(lists.size()))].lock();
    if (list && Chance(60)) ChangeItems(static_cast<RandomProvider&>(*list->Q<UICollectionCells>()->Provider()));
    if (Chance(250)) screen->Style().SetHeight(500.0f + static_cast<float>(Random(300)));
    // About one frame in ten lasts 0.1 seconds, like a stutter.
    frames.Run(1, Chance(10) ? 0.1 : 1 / 60.0);
  }
  // A finger still down would hold on to what it touches, so all are lifted before things are
  // given time to settle.
  for (int finger : {0, 1}) {
    if (fingers[finger]) Up(*fingers[finger], finger);
  }
  Run(1);
  for (auto& each : popups) {
    if (const auto popup = each.lock()) popup->Close(true);
  }
  Run(5);

  EXPECT_TRUE(std::ranges::all_of(popups, [](auto& popup) { return popup.expired(); }));
  EXPECT_FALSE(controller->IsInputBlocked());
  EXPECT_EQ(std::ranges::count_if(controller->Children(), [](auto& page) { return page->IsDisplayed(); }), 1);
  EXPECT_EQ(controller->Children().back()->LocalBound().x, 0);
  // Pages in popups add their lists here as well, so the count matches the stack just when closed
  // popups and popped pages have let go of theirs.
  EXPECT_EQ(std::ranges::count_if(lists, [](auto& list) { return !list.expired(); }), controller->StackCount());
  for (auto& each : lists) {
    const auto list = each.lock();
    if (!list || !list->IsDisplayed()) continue;
    const auto& view = *list->ScrollView();
    EXPECT_FALSE(view.IsScrolling());
    EXPECT_GE(view.Value(), 0);
    EXPECT_LE(view.Value(), view.ScrollableSize());
    // Loaded cells are at least 30 high, so about 27 fill 800 units. A much higher number would
    // mean that cells out of view are not taken back.
    EXPECT_LT(list->Q<UICollectionCells>()->VisibleCells().size(), 40);
  }
}
// The range excludes its end: parameters 0 to 3, two of them in Arabic.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomUse, testing::Range(0, 4));

}  // namespace Vaziza::UI
