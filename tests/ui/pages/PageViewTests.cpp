/*
 * Exercises UIPageView with fingers, keys and direct calls, and the row of dots that stands for
 * its pages. The fixture is itself the provider: the view asks it for a page by index, and the
 * indices asked for collect in created, which shows how lazily pages are made. Events go to the
 * log, "0>1 " for a change of page, "did " for a finished movement and "reset1 " for a page set
 * again, while Seen() tells where pages are. The screen is 400 wide.
 */
#include "ui/pages/UIPageView.h"

#include "engine/ui/StyleSheet.h"
#include "ui/KeyboardFocus.h"
#include "ui/ListTest.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

namespace {

class PageView : public ListTest, public UIPageViewProvider {
 protected:
  PageView() {
    view = Engine::Make<UIPageView>();
    view->Style().SetHeight(800);
    view->RegisterCallback<PageChanged>([this](PageChanged& event) {
      log += fmt::format("{}>{} ", event.OldPage, event.NewPage);
    }).Keep();
    view->RegisterCallback<PageReset>([this](PageReset& e) { log += fmt::format("reset{} ", e.Page); }).Keep();
    view->RegisterCallback<PageDidChange>([this] { log += "did "; }).Keep();
    screen->Add(view);
    frames.Run();
  }
  Ref<UIView> ViewForPage(int index) override {
    auto page = Engine::Make<UIView>();
    page->SetName(fmt::to_string(index));
    UIView::BindHierarchy(page.get());
    created += page->Name();
    return page;
  }
  void AddPages(int count) {
    // The provider must be known before pages are added, because adding them already asks for a
    // view.
    view->SetProvider(this);
    view->PerformUpdates([&] { view->AddPages(count); });
    frames.Run();
  }
  std::string TakeLog() { return std::exchange(log, {}); }
  // "1@0": page 1 at the left edge
  std::string Seen() {
    std::vector<std::pair<int, std::string>> pages;
    for (auto& wrapper : view->PhysicalChildren()[0]->Children()) {
      const Rect place = wrapper->WorldBound();
      // Skips pages outside the screen. Pages are 402 wide but 400 apart, so the one just left of
      // the current page reaches from -400 to 2; the limit of 3 keeps that sliver out.
      if (!wrapper->IsDisplayed() || place.x >= 400 || place.x + place.width <= 3) continue;
      pages.emplace_back(static_cast<int>(std::lround(place.x)), wrapper->ElementAt(0)->Name());
    }
    std::ranges::sort(pages);
    std::string text;
    for (auto& [x, name] : pages) text += fmt::format("{}@{} ", name, x);
    return text;
  }

  Ref<UIPageView> view;
  std::string log, created;
};

}  // namespace

TEST_F(PageView, KeysReachNoPageThatIsOnlyPrepared) {
  InstallKeyboardFocus(*panel);
  const auto list = Engine::Make<UIScrollView>();
  list->Style().SetHeight(800);
  screen->Add(list);
  list->Add(view);
  // Page 1 must exist beforehand, or Q("1") below would find nothing to put the hidden button on.
  view->IsNextPagePreloadEnabled = true;
  AddPages(2);
  const auto button = Engine::Make<UIButton>(), hidden = Engine::Make<UIButton>();
  view->Q("0")->Add(button);
  view->Q("1")->Add(hidden);
  frames.Run(2);
  Press(Engine::Key::Tab);
  // If the prepared page could be reached, the second Tab would move on to its button.
  Press(Engine::Key::Tab);
  EXPECT_TRUE(button->HasFocus());
}

TEST_F(PageView, FollowsTheFingerToTheNextPage) {
  AddPages(3);
  // The first page counts as a change from -1, which stands for no page, and brings no "did".
  EXPECT_EQ(TakeLog(), "-1>0 ");
  EXPECT_EQ(created, "0");
  Down({300, 400});
  Pull({300, 400}, {200, 400}, 0.3);
  EXPECT_EQ(Seen(), "0@-100 1@300 ");
  Up({200, 400});
  // The change is reported when the finger lifts, before the page has arrived.
  EXPECT_EQ(TakeLog(), "0>1 ");
  Run(0.1);
  Down({200, 400});  // caught on its way, and thrown back
  Pull({200, 400}, {300, 400}, 0.1);
  Up({300, 400});
  Run(0.4);
  // Just one "did" for two movements: the one that was caught never finished.
  EXPECT_EQ(TakeLog(), "1>0 did ");
  EXPECT_EQ(Seen(), "0@0 ");

  Down({300, 400});
  Pull({300, 400}, {200, 400}, 0.1);
  // The finger rests before it lifts. The same 100 pixels turned the page above, when it was still
  // moving; now the page falls back, and "did " comes without a change.
  Run(0.2);
  Up({200, 400});
  Run(0.4);
  EXPECT_EQ(TakeLog(), "did ");
  view->SetPage(2, false);
  Swipe({300, 400}, {200, 400}, 0.1);  // there is no further page
  Run(0.4);
  EXPECT_EQ(view->PageIndex(), 2);
  view->SetInteractable(false);
  Swipe({200, 400}, {300, 400}, 0.1);
  EXPECT_EQ(view->PageIndex(), 2);
}

TEST_F(PageView, SlidesToAnyPage) {
  AddPages(5);
  TakeLog();
  view->SetPage(4);
  Run(0.1);
  EXPECT_TRUE(Seen().starts_with("0@-"));
  // Pages 1 to 3 are passed over without being made.
  EXPECT_EQ(created, "04");
  view->SetPage(1);  // the first movement is over at once
  // A new target ends the running slide first, so its "did" comes before the next change.
  EXPECT_EQ(TakeLog(), "0>4 did 4>1 ");
  Run(0.4);
  EXPECT_EQ(Seen(), "1@0 ");
  view->SetPage(1);
  // The "did" belongs to the slide before; setting the current page again gives a reset, not a
  // change.
  EXPECT_EQ(TakeLog(), "did reset1 ");
  view->SetPage(99, false);
  // An index past the end is cut to the last page, here 4.
  EXPECT_EQ(TakeLog(), "1>4 ");
  screen->Style().SetWidth(300);
  frames.Run(2);
  EXPECT_EQ(Seen(), "4@0 ");
}

TEST_F(PageView, LoopsInBothDirections) {
  view->IsLoopingEnabled = true;
  AddPages(3);
  Down({100, 400});
  Pull({100, 400}, {200, 400}, 0.1);
  // Page 2 comes in on the left of page 0: dragged by 100, it stands at 100 - 400 = -300.
  EXPECT_EQ(Seen(), "2@-300 0@100 ");
  Up({200, 400});
  Run(0.4);
  EXPECT_EQ(view->PageIndex(), 2);
  EXPECT_EQ(Seen(), "2@0 ");
  // With looping, 3 is not cut to 2 but wraps to page 0, and the view moves on forwards instead of
  // running back over page 1.
  view->SetPage(3);
  Run(0.05);
  EXPECT_TRUE(Seen().starts_with("2@-"));
  Run(0.4);
  EXPECT_EQ(view->PageIndex(), 0);
}

TEST_F(PageView, ShowsAPartOfTheNextPage) {
  for (auto language : {"en", "ar"}) {
    strings->Load(language);
    view->PageEndOffset = 50;
    // Lets go of the pages of the first language, so that the second pass starts at page 0 again.
    view->SetProvider(nullptr);
    AddPages(3);
    const bool isArabic = std::string_view(language) == "ar";
    // With 50 left free, pages are 350 apart and 352 wide. In Arabic page 0 ends at the right
    // edge, so it starts at 400 - 352 = 48, and page 1 at 48 - 350 = -302.
    EXPECT_EQ(Seen(), isArabic ? "1@-302 0@48 " : "0@0 1@350 ");  // pages overlap by 2, towards the next one
    const float to = isArabic ? 300 : 100;
    Swipe({200, 400}, {to, 400}, 0.1);
    Run(0.4);
    EXPECT_EQ(view->PageIndex(), 1);
  }
}

TEST_F(PageView, PagesComeAndGoTogether) {
  AddPages(5);
  view->SetPage(2, false);
  TakeLog();
  Weak<UIView> removed = view->Page();
  // Removing the current page falls back to the one before it, without a slide or an event, and
  // lets the removed view go.
  view->PerformUpdates([&] { view->RemovePage(2); });
  EXPECT_EQ(view->PageIndex(), 1);
  EXPECT_EQ(Seen(), "1@0 ");
  EXPECT_TRUE(removed.expired());
  EXPECT_EQ(TakeLog(), "");
  EXPECT_THROW(view->AddPage(), Error);
  // Four pages are left, so 4 is one too many. The update must end even though it throws, which
  // the next line proves: AddPage() is again refused as being outside an update.
  EXPECT_THROW(view->PerformUpdates([&] { view->RemovePage(4); }), Error);
  EXPECT_THROW(view->AddPage(), Error);
  view->PerformUpdates([&] { view->RemoveAllPages(); });
  EXPECT_EQ(view->PageIndex(), -1);
  view->IsSettingPageDeferred = true;
  view->PerformUpdates([&] { view->AddPages(2); });
  EXPECT_EQ(view->PageIndex(), -1);
  // There are pages but no current one yet; a swipe must cope with that, and only SetPage() picks
  // the first.
  Swipe({300, 400}, {100, 400}, 0.1);
  view->SetPage(1);
  EXPECT_EQ(view->PageIndex(), 1);
}

TEST_F(PageView, FadesPagesBesideTheCurrentOne) {
  view->IsFadeAndScaleEffectEnabled = true;
  AddPages(3);
  Down({300, 400});
  // Drags by 200 of 400, so both pages are half a page from their place.
  Pull({300, 400}, {100, 400}, 0.1);
  auto pages = [&](int index) { return view->PhysicalChildren()[0]->ElementAt(index); };
  EXPECT_NEAR(pages(0)->ResolvedStyle().Transform().opacity, 0.167f, 0.01f);
  EXPECT_NEAR(pages(1)->ResolvedStyle().Transform().scale.value.x, 0.375f, 0.01f);
  Up({100, 400});
  Run(0.4);
  EXPECT_EQ(pages(1)->ResolvedStyle().Transform().opacity, 1);
}

TEST_F(PageView, NarrowsPagesBesideTheCurrentOne) {
  view->SetName("pages");
  root.AddStyleSheet(Engine::StyleSheet::Read("#pages { --neighbour-inset: 20 }", "test.css"));
  AddPages(3);
  auto scale = [&](int index) {
    return view->PhysicalChildren()[0]->ElementAt(index)->ResolvedStyle().Transform().scale.value.x;
  };
  Down({300, 400});
  Pull({300, 400}, {100, 400}, 0.1);
  // Half way between two pages each gets half of the inset: 10 of 400, a scale of 0.975.
  EXPECT_NEAR(scale(0), 1 - 10.0f / 400, 0.001f);
  EXPECT_NEAR(scale(1), 1 - 10.0f / 400, 0.001f);
  Up({100, 400});
  Run(0.4);
  EXPECT_EQ(scale(1), 1);
}

TEST_F(PageView, ComesBackWithPagesOfTheSameSize) {
  AddPages(1);
  std::string widths;
  view->Page()->RegisterCallback<Engine::GeometryChangedEvent>([&](auto& event) {
    widths += fmt::format("{} ", event.newRect.width);
  }).Keep();
  for (bool isShown : {false, true}) {
    view->SetDisplay(isShown);
    frames.Run(2);
  }
  // One event for each change: 0 when hidden, then straight to the full 402, with no other width
  // in between.
  EXPECT_EQ(widths, "0 402 ");
}

TEST_F(PageView, GrowsToTheHeightOfAPageOnce) {
  view->Style().SetHeight(300);
  AddPages(1);
  auto page = view->Page();
  int calls = 0;
  AdjustHeightToPage(*view, *page, [&] { ++calls; });
  page->Add(MakeBox(100, 200));
  frames.Run();
  // 200 is less than the 300 the view has, and it does not shrink.
  EXPECT_EQ(view->Layout().height, 300);
  page->Add(MakeBox(100, 220));
  page->Style().SetMinHeight(301);  // it hears of its new size
  frames.Run(2);
  // 200 + 220 = 420 is more than 300, so the view grows and the callback runs.
  EXPECT_EQ(view->Layout().height, 420);
  page->Add(MakeBox(100, 220));
  frames.Run(2);
  // The content is now 640 high, but the adjustment happens once and is over.
  EXPECT_EQ(view->Layout().height, 420);
  EXPECT_EQ(calls, 1);
}

TEST(PageIndicator, StandsForManyPagesWithFiveDots) {
  auto indicator = Engine::Make<UIPageIndicator>();
  EXPECT_FALSE(indicator->VisualElement::IsDisplayed());
  indicator->IsLimited = true;
  indicator->SetUp(8);
  ASSERT_EQ(indicator->ChildCount(), 5);
  std::string active;
  for (int page = 0; page < 8; ++page) {
    indicator->UpdateIndicators(page);
    for (int i = 0; i < 5; ++i) {
      if (indicator->ElementAt(i)->HasPseudoState(Engine::PseudoState::Checked)) active += fmt::to_string(i);
    }
  }
  // One digit for each page, the dot that is lit: the first two and last two pages have dots of
  // their own, and pages 2 to 5 share the middle one.
  EXPECT_EQ(active, "01222234");
  indicator->SetUp(1);
  // A single page needs no dots.
  EXPECT_EQ(indicator->Style().Display(), Engine::DisplayStyle::None);
}

}  // namespace Vaziza::UI
