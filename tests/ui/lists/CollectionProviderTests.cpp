/*
 * Checks how list providers load pages, refresh, fail and search, with the test playing the
 * server. The fake providers record each fetch and wait on a task source that the test finishes or
 * fails later, so the test decides the order of the answers. A test shows a provider in a list,
 * answers, runs frames so that provider and list can react, and then compares the log, the items
 * and the cells. A request stays in its queue until the test takes it out, even when the provider
 * has given up waiting for it.
 */
#include "core/Async.h"
#include "l10n/strings/ui/lists.h"
#include "net/NetworkExceptions.h"
#include "ui/ListTest.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

using Engine::Make;

using Page = std::optional<PrefetchResult<int>>;

// Its pages come when the test says so.
template <class Base>
class Paged : public Base {
 public:
  using Base::Base;
  // The entry names the page index, then the last item and the cursor of the page before. So
  // fetch1(20x) is page 1, to go on after item 20 with cursor x, and a first page reads fetch0(0).
  Task<Page> FetchPageAsync(Base::PageRequest page) override {
    log += fmt::format("fetch{}({}{}) ", page.Index, page.Last, page.Cursor);
    requests.emplace_back();
    // The wait belongs to the current context: when a refresh cancels that, the fetch ends though
    // its source is still open. The source stays in the queue, which is how tests send answers
    // that come too late.
    return AsyncContext::Current().Wait(requests.back().GetTask());
  }
  Ref<UIView> EmptyCell() override { return MakeCell(); }
  Ref<UIView> AsyncCellForIndex(int) override { return MakeCell(); }
  static Ref<UIView> MakeCell() {
    auto cell = Make<UIRecyclableCell>();
    cell->Style().SetHeight(100);
    return cell;
  }
  void OnLoadingStarted() override {
    Base::OnLoadingStarted();
    log += "started ";
  }
  void OnLoadingFinished(bool success) override {
    Base::OnLoadingFinished(success);
    log += success ? "finished " : "failed ";
  }
  void OnRefreshEnd() override { log += "refreshed "; }
  std::string TakeLog() { return std::exchange(log, {}); }

  std::deque<TaskSource<Page>> requests;
  std::string log;
};

struct Numbers : Paged<UICollectionAsyncProvider<int>> {
  using Paged::Paged;
};

// Its placeholders hold shapes whose opacity the tests can read, and it notes which indexes are
// bound, to tell placeholders from real cells. It has no empty cell, unlike Numbers.
struct SkeletonNumbers : Paged<UICollectionSkeletonAsyncProvider<int>> {
  Ref<UIView> SkeletonCell() override {
    auto cell = Make<UIView>();
    cell->Style().SetHeight(100);
    auto shape = MakeShape();
    cell->Add(shape);
    shapes.push_back(shape);
    return cell;
  }
  static Ref<Engine::VisualElement> MakeShape() {
    auto shape = Make<Engine::VisualElement>();
    shape->AddToClassList("skeleton-animatable");
    return shape;
  }
  int NumberOfSkeletonCells() override { return 20; }
  Ref<UIView> EmptyCell() override { return nullptr; }
  using UICollectionSkeletonAsyncProvider::Bind;
  void Bind(UIView&, int index) override { bound.push_back(index); }
  std::vector<Ref<Engine::VisualElement>> shapes;
  std::vector<int> bound;
};

class CollectionProviders : public ListTest {
 protected:
  // The list is 400 high and the cells are 100, so four fill it. A page with fewer leaves the end
  // in sight, and the next page is asked for without scrolling.
  Ref<UICollectionCells> AddList() {
    auto list = Make<UICollection>();
    list->Style().SetHeight(400);
    auto cells = Make<UICollectionCells>();
    list->Add(Make<UICollectionSection>(cells));
    UIView::BindHierarchy(list.get());
    screen->Add(list);
    frames.Run();
    return cells;
  }
  // Points cells at the new list, so a test that shows two must keep the first one's cells itself.
  // The frames after SetProvider let a paging provider bind and send its first request.
  template <class P>
  Ref<P> Show(Ref<P> provider = std::make_shared<P>()) {
    cells = AddList();
    cells->SetProvider(provider);
    frames.Run(2);
    return provider;
  }
  static std::vector<int> Count(int from, int to) {
    std::vector<int> items;
    for (; from < to; ++from) items.push_back(from);
    return items;
  }
  // Finishes one waiting request, by default the oldest, and drops it, so that the next call finds
  // its successor at the front. Throws when there is no such request. The 20 frames let the
  // provider take the page and, if the end of the list is in sight, ask for the next.
  template <class P>
  void Answer(P& provider, Page page, size_t request = 0) {
    provider.requests.at(request).Finish(std::move(page));
    provider.requests.erase(provider.requests.begin() + static_cast<ptrdiff_t>(request));
    frames.Run(20);
  }
  Ref<UICollectionCells> cells;
};

}  // namespace

TEST_F(CollectionProviders, TheNextPageComesWithTheLastCell) {
  auto provider = Show<Numbers>();
  EXPECT_TRUE(cells->Loading());
  Answer(*provider, PrefetchResult(Count(0, 10), true));
  EXPECT_EQ(provider->TakeLog(), "started fetch0(0) finished ");
  EXPECT_FALSE(cells->Loading());
  EXPECT_EQ(cells->CellCount(), 10);

  cells->ScrollTo(9);
  frames.Run(4);
  EXPECT_EQ(provider->TakeLog(), "started fetch1(9) ");
  cells->ScrollTo(0);
  cells->ScrollTo(9);
  frames.Run(4);
  EXPECT_EQ(provider->TakeLog(), "");
  // Answer can only finish a request, so failures are sent by hand, and the queue is emptied so
  // that the retry's request will stand at the front.
  provider->requests.front().Fail(std::make_exception_ptr(Error("no network")));
  provider->requests.clear();
  frames.Run(4);
  EXPECT_EQ(provider->TakeLog(), "failed ");
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  Tap(*cells->Q<UIFailedCell>()->Q("_retry"));
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(10, 12), false));
  EXPECT_FALSE(cells->Q<UIFailedCell>());
  EXPECT_EQ(provider->TakeLog(), "started fetch1(9) finished ");
  EXPECT_TRUE(provider->IsDone());
  EXPECT_EQ(cells->CellCount(), 12);
}

TEST_F(CollectionProviders, EmptyPagesAskForTheNext) {
  auto provider = Show<Numbers>();
  // An empty page that promises more leaves no cell to scroll to, so the provider has to go on by
  // itself. The item to go on after is still 0, as none has come.
  Answer(*provider, PrefetchResult(std::vector<int>(), true));
  Answer(*provider, std::nullopt);
  EXPECT_EQ(provider->TakeLog(), "started fetch0(0) finished started fetch1(0) finished ");
  EXPECT_TRUE(provider->IsDone());

  provider->Refresh();  // and now the server says for ever that there is more
  // The provider has to stop by itself at some point; the limit of 100 only keeps the test from
  // running for ever if it does not.
  for (int pages = 0; pages < 100 && !provider->requests.empty(); ++pages) {
    Answer(*provider, PrefetchResult(std::vector<int>(), true));
  }
  EXPECT_TRUE(provider->IsDone());
}

TEST_F(CollectionProviders, ARefreshReplacesEverythingAndLateAnswersNothing) {
  auto provider = Show<Numbers>();
  Answer(*provider, PrefetchResult(Count(0, 10), true));
  cells->ScrollTo(9);
  frames.Run(4);
  provider->TakeLog();
  provider->Refresh();
  frames.Run(4);
  EXPECT_TRUE(cells->Loading());  // the cancelled fetch has ended and left this to its successor
  ASSERT_EQ(provider->requests.size(), 2);
  // The front request is the cancelled one for page 1, the other that of the refresh. Had items 10
  // to 19 been taken, there would be 20 cells.
  Answer(*provider, PrefetchResult(Count(10, 20), true));
  EXPECT_EQ(cells->CellCount(), 10);
  EXPECT_TRUE(provider->IsRefreshing());
  Answer(*provider, PrefetchResult(Count(50, 53), false));
  EXPECT_EQ(provider->Items(), Count(50, 53));
  EXPECT_EQ(cells->CellCount(), 3);
  EXPECT_FALSE(provider->IsRefreshing());
  // There is no started entry, since loading passed from the cancelled fetch to the refresh
  // without a pause, and the late answer has left no trace.
  EXPECT_EQ(provider->TakeLog(), "fetch0(0) finished refreshed ");
}

TEST_F(CollectionProviders, ListsThatGoWhileTheyLoadAreLeftAlone) {
  auto provider = Show<Numbers>();
  auto context = AsyncContext::CurrentOrNone();
  cells->SetProvider(nullptr);
  frames.Run(2);
  Answer(*provider, PrefetchResult(Count(0, 10), true));
  EXPECT_TRUE(provider->Items().empty());

  provider = Show<Numbers>();
  auto other = std::make_shared<Numbers>();
  cells->SetProvider(other);
  frames.Run(2);
  EXPECT_TRUE(cells->Loading());  // for the other one
  Answer(*provider, PrefetchResult(Count(0, 10), true));
  EXPECT_TRUE(cells->Loading());
  cells->Collection()->Dispose();
  cells.reset();
  frames.Run(2);
  Answer(*other, PrefetchResult(Count(0, 10), true));
}

TEST_F(CollectionProviders, SharedItemsAppearInBothLists) {
  auto first = Show<Numbers>();
  Answer(*first, PrefetchResult(Count(0, 3), true));
  const auto firstCells = cells;
  auto second = Show(std::make_shared<Numbers>(first->Share()));
  EXPECT_EQ(cells->CellCount(), 3);
  // Three cells do not fill the list, so page 1 is asked for at once. Which of the two providers
  // asks is left open; the answer must reach both lists.
  Answer(first->requests.empty() ? *second : *first, PrefetchResult(Count(3, 5), false));
  EXPECT_EQ(firstCells->CellCount(), 5);
  EXPECT_EQ(cells->CellCount(), 5);
  // From 0 1 2 3 4, removing index 0 leaves 1 2 3 4, the 7 goes in at index 4, just behind the
  // last, and then index 0 becomes 10.
  second->RemoveItem(0);
  second->InsertItem(4, 7);
  second->UpdateItem(0, [](int item) { return item * 10; });
  EXPECT_EQ(first->Items(), (std::vector{10, 2, 3, 4, 7}));
  EXPECT_EQ(firstCells->CellCount(), 5);
  EXPECT_THROW(second->InsertItem(9, 1), Error);
  EXPECT_THROW(second->RemoveItem(5), Error);
}

TEST_F(CollectionProviders, CellsShowWhatHasChanged) {
  auto provider = Show<SkeletonNumbers>();
  Answer(*provider, PrefetchResult(Count(0, 3), false));
  frames.Run(2);
  provider->bound.clear();
  provider->UpdateItem(1, [](int item) { return item * 10; });
  frames.Run(2);
  EXPECT_EQ(provider->bound, std::vector{1});
}

TEST_F(CollectionProviders, PlaceholdersGiveWayToTheFirstPage) {
  auto provider = Show<SkeletonNumbers>();
  // Placeholders come only after a delay: none after 0.2 seconds, all 20 after 0.4. They do not go
  // through Bind, which is for items.
  Run(0.2);
  EXPECT_EQ(cells->CellCount(), 0);  // mostly the answer is there at once
  Run(0.2);
  EXPECT_EQ(cells->CellCount(), 20);
  EXPECT_TRUE(provider->bound.empty());
  Run(0.9);
  const auto opacity = [](const Ref<Engine::VisualElement>& element) {
    return element->ResolvedStyle().Transform().opacity;
  };
  EXPECT_LT(opacity(provider->shapes[0]), 0.99f);
  EXPECT_NE(opacity(provider->shapes[0]), opacity(provider->shapes[3]));  // it sweeps
  cells->ScrollTo(15);  // some leave the screen, others come
  frames.Run(2);
  provider->InsertItem(0, 99);  // a new one arrives meanwhile
  Answer(*provider, PrefetchResult(Count(0, 10), true));
  Run(0.5);
  EXPECT_EQ(provider->Items().size(), 11);
  EXPECT_EQ(cells->CellCount(), 11);
  EXPECT_EQ(opacity(cells), 1);
  EXPECT_FALSE(provider->bound.empty());
  EXPECT_EQ(opacity(provider->shapes[0]), 1);

  provider->TakeLog();
  provider->Refresh();
  frames.Run(2);
  EXPECT_EQ(cells->CellCount(), 11);
  // A request for the next page that the refresh has cancelled may still stand in front, so the
  // answer goes to the last one.
  Answer(*provider, PrefetchResult(Count(0, 2), false), provider->requests.size() - 1);
  Run(0.5);
  EXPECT_EQ(cells->CellCount(), 2);
  EXPECT_EQ(opacity(cells), 1);
}

TEST_F(CollectionProviders, NothingStaysHiddenWhenTheProviderGoesDuringAFade) {
  auto provider = Show<SkeletonNumbers>();
  Run(0.4);
  // Finished directly, as the 20 frames of Answer would carry the fade further. After four, the
  // cells are to be in the middle of it when the provider is replaced, and whatever opacity they
  // have then must not stay.
  provider->requests.front().Finish(PrefetchResult(Count(0, 10), true));
  frames.Run(4);
  cells->SetProvider(std::make_shared<UICollectionDelegateProvider>([](int) { return Numbers::MakeCell(); }));
  cells->Provider()->AddCells(3);
  Run(0.5);
  EXPECT_EQ(cells->ResolvedStyle().Transform().opacity, 1);
  cells->Provider()->ReloadAllCellsWithAnimation(5);
  Run(0.15);
  EXPECT_EQ(cells->CellCount(), 5);
  Run(0.2);
  EXPECT_EQ(cells->ResolvedStyle().Transform().opacity, 1);
}

TEST_F(CollectionProviders, ARefreshDuringAnotherFollowsIt) {
  auto first = Show<Numbers>();
  Answer(*first, PrefetchResult(Count(0, 3), false));
  const auto firstCells = cells;
  auto second = Show(std::make_shared<Numbers>(first->Share()));
  first->TakeLog();
  first->Refresh();
  // Both share the items and the state of the refresh. The second call does not cancel the fetch
  // that runs, which may have read old data, but lets another follow it: two answers are needed,
  // and refreshed is logged once.
  second->Refresh();  // somebody else has changed something meanwhile
  frames.Run(2);
  Answer(*first, PrefetchResult(Count(0, 4), false));
  EXPECT_TRUE(second->IsRefreshing());
  Answer(*first, PrefetchResult(Count(0, 5), false));
  EXPECT_EQ(firstCells->CellCount(), 5);
  EXPECT_EQ(cells->CellCount(), 5);
  EXPECT_FALSE(first->IsRefreshing());
  EXPECT_FALSE(firstCells->Loading());
  EXPECT_EQ(first->TakeLog(), "started fetch0(0) finished started fetch0(0) finished refreshed ");

  first->Refresh();
  frames.Run(2);
  first->requests.front().Fail(std::make_exception_ptr(Error("no network")));
  first->requests.clear();
  frames.Run(4);
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  EXPECT_EQ(cells->CellCount(), 5);  // what was there stays
  EXPECT_FALSE(second->IsRefreshing());
}

TEST_F(CollectionProviders, AnotherChoiceReplacesTheOneThatIsLoading) {
  auto provider = Show<Numbers>();
  Answer(*provider, PrefetchResult(Count(0, 3), false));
  provider->Refresh();
  frames.Run(2);
  // Unlike Refresh, this drops the running fetch instead of waiting behind it, so the front
  // request is the outdated one and the back one counts.
  provider->RefreshNow();
  frames.Run(2);
  Answer(*provider, PrefetchResult(Count(10, 13), false));  // too late
  EXPECT_EQ(provider->Items(), Count(0, 3));
  provider->requests.back().Fail(std::make_exception_ptr(Error("no network")));
  provider->requests.clear();
  frames.Run(4);
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  EXPECT_TRUE(provider->Items().empty());  // they belonged to the choice before
  Tap(*cells->Q<UIFailedCell>()->Q("_retry"));
  frames.Run(2);
  Answer(*provider, PrefetchResult(Count(20, 40), false));
  EXPECT_EQ(provider->Items(), Count(20, 40));
  EXPECT_EQ(cells->CellCount(), 20);

  cells->ScrollTo(12);
  provider->RefreshNow();
  frames.Run(2);
  Answer(*provider, PrefetchResult(Count(40, 60), false));
  EXPECT_EQ(cells->Collection()->ScrollView()->Value(), 0);
}

TEST_F(CollectionProviders, OnlyAnAnswerSaysThatAListIsEmpty) {
  auto provider = Show<Numbers>();
  EXPECT_TRUE(cells->IsEmpty());
  provider->requests.front().Fail(std::make_exception_ptr(Error("no network")));
  provider->requests.clear();
  frames.Run(4);
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  // The one child is the failed cell: an error does not prove that there is nothing, so the empty
  // cell must not appear.
  EXPECT_EQ(cells->ChildCount(), 1);
  EXPECT_TRUE(cells->Q<UIFailedCell>());
  provider->Fetch();
  frames.Run(2);
  Answer(*provider, std::nullopt);
  EXPECT_EQ(cells->ChildCount(), 1);
  EXPECT_TRUE(cells->Q<UIRecyclableCell>());
}

namespace {

// Items have an identity here, so that pages which overlap add nothing twice, and multiples of ten
// are left out of the list though the server sends them.
struct Posts final : Paged<UICollectionAsyncProvider<int>> {
  std::string IdOf(const int& item) const override { return fmt::to_string(item); }
  bool IsListed(const int& item) const override { return item % 10 != 0; }
};

// Each search adds one text and one answer, and neither is removed, so the same index in both
// belongs to the same search.
struct Results final : UICollectionSearchProvider<int> {
  Task<Result> SearchPageAsync(std::string text, PageRequest) override {
    asked.push_back(text);
    return AsyncContext::Current().Wait(answers.emplace_back().GetTask());
  }
  Ref<UIView> AsyncCellForIndex(int) override { return Numbers::MakeCell(); }
  Ref<UIView> EmptyCell() override { return Numbers::MakeCell(); }
  std::vector<std::string> asked;
  std::deque<TaskSource<Result>> answers;
};

}  // namespace

TEST_F(CollectionProviders, PagesContinueWhereTheServerStopped) {
  auto provider = Show<Posts>();
  provider->InsertItem(0, 3);  // a new one, which the page has too
  // 3 stands there already and 20 is not listed, so 1, 2 and 4 are added behind 3. The next fetch
  // still goes on after 20, with cursor x, because the server counts what is hidden too.
  Answer(*provider, PrefetchResult(std::vector{1, 2, 3, 4, 20}, true, "x"));
  EXPECT_EQ(provider->Items(), (std::vector{3, 1, 2, 4}));
  cells->ScrollTo(3);
  frames.Run(4);
  Answer(*provider, PrefetchResult(std::vector{4, 30}, true));  // 4 has moved on, 30 is hidden: the next page
  EXPECT_EQ(provider->IndexOf("4"), 3);
  EXPECT_EQ(provider->TakeLog(), "started fetch0(0) finished started fetch1(20x) finished started fetch2(30) ");
  // The same page again brings nothing new and ends at the same item, so the provider stops
  // although the page promises more.
  Answer(*provider, PrefetchResult(std::vector{4, 30}, true));  // the server has no more
  EXPECT_TRUE(provider->IsDone());
  EXPECT_FALSE(cells->Loading());
}

TEST(SearchTexts, NeedThreeLettersOrTwoSyllables) {
  // What counts is characters, not bytes: two accented letters take four bytes in UTF-8 and are
  // still too short.
  for (auto text : {"caf\u00E9", "cat", "\u738B\u82B3", "\u3042\u3044", "\uAE40\uAD6C"}) EXPECT_TRUE(IsSearchable(text)) << text;
  for (auto text : {"", "ca", "\u738B", "\u738Ba", "\U0001F600", "\u00E9\u00E9"}) EXPECT_FALSE(IsSearchable(text)) << text;
}

TEST_F(CollectionProviders, ResultsAreThoseOfTheTextThatStandsThere) {
  auto provider = Show<Results>();
  auto type = [&](std::string text, double pause) {
    provider->Search(std::move(text));
    Run(pause);
  };
  EXPECT_EQ(cells->ChildCount(), 0);
  // Each text replaces the one before after 0.1 seconds, sooner than a search is sent, so only the
  // last of these is asked for. Loading shows already while the provider waits.
  for (auto text : {"c", "ca", "caf", "caf\u00E9"}) type(text, 0.1);
  EXPECT_TRUE(cells->Loading());
  Run(0.5);
  type("cafes", 0.6);
  EXPECT_EQ(provider->asked, (std::vector<std::string>{"caf\u00E9", "cafes"}));
  provider->answers[0].Finish(PrefetchResult(Count(0, 3)));
  frames.Run(4);
  EXPECT_TRUE(provider->Items().empty());
  provider->answers[1].Finish(PrefetchResult(Count(0, 2), false));
  frames.Run(4);
  EXPECT_EQ(cells->CellCount(), 2);
  type("ca", 0.6);
  EXPECT_EQ(cells->ChildCount(), 0);  // no results, and no word about it
  // Since ca was too short to be asked for, cats is the third search and its answer has index 2.
  // The empty text then gives it up.
  type("cats", 0.6);
  type("", 0.1);
  provider->answers[2].Finish(PrefetchResult(Count(0, 2)));
  frames.Run(4);
  EXPECT_EQ(cells->ChildCount(), 0);
  EXPECT_FALSE(cells->Loading());
}

TEST_F(CollectionProviders, PullingAListDownRefreshesIt) {
  auto provider = Show<Numbers>();
  Answer(*provider, PrefetchResult(Count(0, 3), false));
  auto pull = Make<UIPullToRefresh>();
  pull->Style().SetHeight(400);
  const auto list = cells->Collection()->Share();
  pull->Add(list);
  screen->Add(pull);
  pull->RefreshWith(provider);
  frames.Run(2);
  pull->OnRefresh();
  frames.Run(4);
  EXPECT_TRUE(pull->IsRefreshing());
  provider->requests.front().Fail(std::make_exception_ptr(Error("no network")));
  provider->requests.clear();
  Run(2);
  EXPECT_EQ(frames.TakeErrors().size(), 1);
  EXPECT_FALSE(pull->IsRefreshing());

  provider->Refresh();  // by itself: who is about to tap something hits it
  frames.Run(4);
  EXPECT_FALSE(pull->IsRefreshing() || cells->Loading());
  // It lines up behind the silent refresh instead of cancelling it. The first answer ends that
  // one, so the sign has to stay until the second.
  pull->OnRefresh();  // now somebody waits for it
  EXPECT_TRUE(pull->IsRefreshing());
  Answer(*provider, PrefetchResult(Count(0, 3), false));
  EXPECT_TRUE(pull->IsRefreshing());
  Answer(*provider, PrefetchResult(Count(0, 3), false));
  Run(2);
  EXPECT_FALSE(pull->IsRefreshing());
}

TEST_F(CollectionProviders, AListThatIsRenewedByItselfStaysWhereItWas) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 10), true, "a"));
  cells->ScrollTo(8);
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(11, 20), true, "b"));
  // Cells 0 to 8 hold 1 to 9 and cells 9 to 17 hold 11 to 19, so cell 12 is 14. It goes 30 below
  // the top, which leaves 13 beginning at 30 - 100 = -70.
  cells->ScrollTo(12, 30);
  frames.Run(4);
  const auto read = [&] {
    const auto place = cells->Collection()->CurrentPlace();
    return place ? fmt::format("{} {}", provider->Items()[size_t(place->Cell)], place->Padding) : "the beginning";
  };
  ASSERT_EQ(read(), "13 -70");
  provider->TakeLog();

  provider->Refresh();
  frames.Run(4);
  Answer(*provider, PrefetchResult(std::vector{99, 1, 2, 3, 4, 5, 6, 7, 8, 9}, true, "a"));
  EXPECT_EQ(provider->Items().size(), 18);  // until all is there that was seen
  // Only now do the fresh pages reach as far as the list was seen: 10 and 9 items replace the 18,
  // and 13 moves from cell 11 to 12.
  Answer(*provider, PrefetchResult(Count(11, 20), true, "b"));
  EXPECT_TRUE(provider->TakeLog().starts_with("started fetch0(0) fetch1(9a) finished refreshed "));
  EXPECT_EQ(provider->Items().size(), 19);  // something new stands at the top
  EXPECT_EQ(read(), "13 -70");

  screen->SetDisplay(false);  // behind another page
  provider->Refresh();
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(1, 10), true, "a"));
  Answer(*provider, PrefetchResult(Count(11, 20), true, "b"));
  screen->SetDisplay(true);
  frames.Run(4);
  EXPECT_EQ(read(), "13 -70");

  provider->Refresh();
  for (int attempt = 0; provider->IsRefreshing() && attempt < 10; ++attempt) {
    frames.Run(4);
    // Failing a request may bring a new one; taking the queue out first keeps that one out of the
    // loop over the old. The 61 seconds then let a pause before the next attempt pass.
    for (auto& request : std::exchange(provider->requests, {})) {
      request.Fail(std::make_exception_ptr(UnansweredQuestionException()));
    }
    Run(61);
  }
  EXPECT_FALSE(provider->IsRefreshing());
  EXPECT_EQ(read(), "13 -70");  // and nobody hears of what nobody has asked for
}

TEST_F(CollectionProviders, ARenewalWaitsForTheFinger) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 30), true));
  cells->ScrollTo(8);
  frames.Run(4);
  const auto& view = *cells->Collection()->ScrollView();
  provider->Refresh();
  frames.Run(4);
  Down({200, 300});
  Pull({200, 300}, {200, 250}, 0.2);
  const float before = view.Value();
  // The answer comes while the finger is down. New items could move the list under it now, so the
  // drag must go on by exactly 50, and the refresh may end only after the finger is lifted.
  Answer(*provider, PrefetchResult(Count(1, 30), true));
  Pull({200, 250}, {200, 200}, 0.2);
  EXPECT_FLOAT_EQ(view.Value(), before + 50);
  EXPECT_TRUE(provider->IsRefreshing());
  Run(0.2);
  Up({200, 200});
  frames.Run(4);
  EXPECT_FALSE(provider->IsRefreshing());
}

TEST_F(CollectionProviders, AFingerGoesOnFromWhereTheListWasPut) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 30), true));
  cells->ScrollTo(8);
  frames.Run(4);
  Down({200, 300});
  Pull({200, 300}, {200, 250}, 0.2);
  // The drag has to take the new offset as its start. Counted from where the finger went down, the
  // next 50 would undo the jump.
  cells->ScrollTo(10);  // two have come in above
  const float place = cells->Collection()->ScrollView()->Value();
  Pull({200, 250}, {200, 200}, 0.2);
  EXPECT_FLOAT_EQ(cells->Collection()->ScrollView()->Value(), place + 50);
}

TEST_F(CollectionProviders, ARenewalKnowsWhatHappensMeanwhile) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 10), true));
  cells->ScrollTo(8);
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(11, 20), true));
  cells->ScrollTo(0);
  frames.Run(4);
  provider->Refresh();
  frames.Run(4);
  cells->ScrollTo(12, 30);
  frames.Run(4);
  const auto place = cells->Collection()->CurrentPlace();
  // The answers come in rounds: 1 to 9 alone, then 1 to 9 with 11 to 19, then 1 to 9 with 11 to
  // 17. The first falls short of cell 12, which was scrolled to after the refresh began, and the
  // second still has the removed 18.
  Answer(*provider, PrefetchResult(Count(1, 10), true));  // less than is seen by now
  Answer(*provider, PrefetchResult(Count(1, 10), true));
  provider->RemoveItem("18");
  Answer(*provider, PrefetchResult(Count(11, 20), true));  // as if it were still there
  EXPECT_EQ(provider->IndexOf("18"), -1);
  Answer(*provider, PrefetchResult(Count(1, 10), true));
  Answer(*provider, PrefetchResult(Count(11, 18), false));
  EXPECT_FALSE(provider->IsRefreshing());
  EXPECT_EQ(provider->IndexOf("18"), -1);
  const auto now = cells->Collection()->CurrentPlace();
  ASSERT_TRUE(place && now);
  EXPECT_EQ(std::pair(now->Cell, now->Padding), std::pair(place->Cell, place->Padding));
}

TEST_F(CollectionProviders, WhoeverIsAtTheEndGetsTheNextPageAlsoAfterARenewalInVain) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 10), true, "a"));
  provider->Refresh();
  frames.Run(4);
  cells->ScrollTo(8);
  frames.Run(4);
  // Page 1 has to wait while the refresh tries, though the end is in sight. Nobody scrolls when
  // the refresh gives up, so the provider must ask by itself then. The loop stops before it would
  // fail that request.
  for (int attempt = 0; provider->IsRefreshing() && attempt < 10; ++attempt) {
    for (auto& request : std::exchange(provider->requests, {})) {
      request.Fail(std::make_exception_ptr(UnansweredQuestionException()));
    }
    Run(61);
  }
  EXPECT_TRUE(provider->TakeLog().ends_with("failed refreshed started fetch1(9a) "));
}

TEST_F(CollectionProviders, WhatMovesFarAwayTakesNobodyAlong) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 30), true));
  const auto renewWith = [&](std::vector<int> items) {
    provider->Refresh();
    frames.Run(4);
    Answer(*provider, PrefetchResult(std::move(items), true));
    frames.Run(4);
  };
  const auto placeOf = [&](int item) {
    const auto cell = cells->GetVisibleCell(provider->IndexOf(fmt::to_string(item)));
    return cell ? cell->WorldBound().y : -1;
  };
  cells->ScrollTo(12, 30);  // 14, below the end of 13
  frames.Run(4);
  const float place = placeOf(14);
  ASSERT_GT(place, 0);
  auto items = Count(1, 30);
  // Index 12 is 13, as this vector still has the 10. It goes to the front and those before it move
  // down by one. 13 is the topmost row in sight, so a list that held on to it would jump to the
  // beginning.
  std::rotate(items.begin(), items.begin() + 12, items.begin() + 13);
  ASSERT_EQ(items.front(), 13);
  renewWith(items);
  EXPECT_EQ(placeOf(14), place);
  std::erase(items, 12);  // which stands where 13 was
  items.insert(items.begin(), {98, 99});
  renewWith(items);
  EXPECT_EQ(placeOf(14), place);
}

TEST_F(CollectionProviders, ChangesAmongTheFirstRowsMoveNothingElse) {
  auto provider = Show<Posts>();
  Answer(*provider, PrefetchResult(Count(1, 30), true));
  auto moved = Count(1, 30), longer = moved;
  std::rotate(moved.begin(), moved.begin() + 2, moved.begin() + 3);
  ASSERT_EQ(moved.front(), 3);
  longer.insert(longer.begin() + 3, {98, 99});  // below the first row that is seen
  // In the first case 5 is watched, because 3 itself moves to the front. In the second, 98 and 99
  // push 4 down by 200, and 3, the topmost row in sight, has to stay.
  for (auto& [items, item] : {std::pair(moved, "5"), std::pair(longer, "3")}) {
    provider->Refresh();
    frames.Run(4);
    Answer(*provider, PrefetchResult(Count(1, 30), true));
    cells->ScrollTo(3, 30);  // 4, below the end of 3
    frames.Run(4);
    const auto place = [&] { return cells->GetVisibleCell(provider->IndexOf(item))->WorldBound().y; };
    const float before = place();
    provider->Refresh();
    frames.Run(4);
    Answer(*provider, PrefetchResult(items, true));
    frames.Run(4);
    EXPECT_EQ(place(), before) << item;
  }
}

TEST_F(CollectionProviders, AllThatIsSeenStaysAlsoAtTheBeginning) {
  auto provider = Show<Posts>();
  // Three cells leave the end in sight, so the second page follows at once. Four are seen then,
  // more than the first page of the refresh holds, so the six old ones stay until its second has
  // come.
  Answer(*provider, PrefetchResult(Count(1, 4), true));
  Answer(*provider, PrefetchResult(Count(4, 7), true));
  ASSERT_EQ(cells->CellCount(), 6);
  provider->Refresh();
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(1, 4), true));
  EXPECT_EQ(cells->CellCount(), 6);
  Answer(*provider, PrefetchResult(Count(4, 7), true));
  EXPECT_EQ(cells->CellCount(), 6);
  EXPECT_FALSE(provider->IsRefreshing());
}

TEST_F(CollectionProviders, WhatAnEmptyListOffersStaysWhileItIsRenewed) {
  auto provider = Show<Numbers>();
  Answer(*provider, std::nullopt);
  const auto empty = cells->Q<UIRecyclableCell>();
  provider->Refresh();
  frames.Run(4);
  EXPECT_EQ(cells->Q<UIRecyclableCell>(), empty);
  Answer(*provider, std::nullopt);
  EXPECT_EQ(cells->Q<UIRecyclableCell>(), empty);
  provider->Refresh();
  frames.Run(4);
  Answer(*provider, PrefetchResult(Count(0, 2), false));
  EXPECT_EQ(cells->CellCount(), 2);
}

TEST_F(CollectionProviders, AListThatIsRefusedSaysWhyAtItsEnd) {
  auto provider = Show<Numbers>();
  provider->requests.front().Fail(std::make_exception_ptr(ServerErrorException("", "Closed")));
  provider->requests.clear();
  frames.Run(4);
  EXPECT_EQ(cells->Q<UIFailedCell>()->Q<UILabel>("_reason")->Text(), "Closed");
  EXPECT_TRUE(frames.TakeErrors().empty());  // no popup says it again
}

TEST_F(CollectionProviders, APageThatIsRefusedSaysWhyInTheEmptyPlace) {
  const auto page = Add<UIView>();
  const auto place = Make<Engine::VisualElement>();
  page->Add(place);
  place->Add(UIFailedCell::Instantiate([] {}));
  UIView::BindHierarchy(page.get());
  const auto reason = place->Q<UILabel>("_reason");
  const auto refusal = std::make_exception_ptr(ServerErrorException("", "<b>Closed</b> today"));
  const auto silence = std::make_exception_ptr(NoAnswerException());
  const auto fault = std::make_exception_ptr(Error("fault"));
  const std::string unknown = Strings::error;
  struct Case {
    std::exception_ptr error;
    bool isEmpty;  // nothing has come before either
    std::string reason;
    size_t reported;
  };
  // A refusal or a missing answer is reported only if the place stays hidden, as otherwise the
  // reason stands there already. The plain fault is reported even when the place is shown. The
  // markup of the refusal is taken out of its text.
  for (auto& [error, isEmpty, text, reported] :
       {Case{refusal, true, "Closed today", 0}, {refusal, false, "Closed today", 1}, {silence, true, unknown, 0},
        {silence, false, unknown, 1}, {fault, true, unknown, 1}}) {
    // Hidden at the start of each round. Only the callback shows it, so whether to report can be
    // decided only after that has run.
    place->SetDisplay(false);
    page->RunAsync(UIFailedCell::Explaining(*place, [error](Ref<AsyncContext>) -> Task<> {
      co_await Async::Yield();
      std::rethrow_exception(error);
    }), {.callback = [&, isEmpty] { place->SetDisplay(isEmpty); }});
    frames.Run(5);
    EXPECT_EQ(reason->Text(), text);
    EXPECT_EQ(frames.TakeErrors().size(), reported);
  }
}

}  // namespace Vaziza::UI
