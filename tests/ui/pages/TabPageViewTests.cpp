/*
 * Tests the views built on top of paging: tabs that follow pages, a carousel of pictures and the
 * button that leads back to the start of a list. The fixtures act as provider or data source and
 * write what they are told into a log, so that the order and number of calls can be compared.
 * Movements are given time with Run() before places are read.
 */
#include "ui/pages/UITabPageView.h"

#include "ui/ListTest.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollBackControl.h"
#include "ui/pages/UICarousel.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

class TabPageView : public ListTest, public UITabPageViewProvider {
 protected:
  TabPageView() {
    view = UIView::Instantiate<UITabPageView>();
    view->RegisterCallback<PageChanged>([this](PageChanged& event) {
      log += fmt::format("{}>{} ", event.OldPage, event.NewPage);
    }).Keep();
    screen->Add(view);
    view->SetProvider(this);
    // Already calls the provider methods below; the members they use are initialized before this
    // body runs.
    view->PerformUpdates([&] { view->AddPages(8); });
    Run(0.4);
  }
  Ref<UIView> ViewForPage(int) override { return Engine::Make<UIView>(); }
  Ref<Engine::VisualElement> TabForPage(int index) override {
    using enum UITabPageTitleView::UnseenIndicatorMode;
    // Made once and kept, so that the view gets the same tab each time it asks. For the other
    // pages null is returned, and the view makes a tab from the title.
    if (!title) title = UITabPageTitleView::Instantiate("Second", Count);
    return index == 1 ? title : nullptr;
  }
  std::string TabTitleForPage(int index) override { return fmt::format("Page number {}", index); }
  Engine::VisualElement& Tab(int index) const { return *view->Q("_tabs")->ElementAt(index); }
  // Lists the checked tabs by index, so "1" also proves that no other is checked. Needs at least
  // eight tabs.
  std::string Checked() const {
    std::string checked;
    for (int i = 0; i < 8; ++i) {
      if (Tab(i).HasPseudoState(Engine::PseudoState::Checked)) checked += fmt::to_string(i);
    }
    return checked;
  }

  Ref<UITabPageView> view;
  Ref<UITabPageTitleView> title;
  std::string log;
};

}  // namespace

TEST_F(TabPageView, TabsThatTheProviderKeepsAreUsedAgain) {
  const auto made = Weak<Engine::VisualElement>(Tab(0).Share());
  // Adding a page builds the tabs anew: the one the view made itself is gone, while the provider's
  // survives and still answers a tap.
  view->PerformUpdates([&] { view->AddPages(1); });
  frames.Run(2);
  EXPECT_TRUE(title->IsDisplayed());
  EXPECT_TRUE(made.expired());
  Tap(Tab(1));
  EXPECT_EQ(view->PageIndex(), 1);
}

TEST_F(TabPageView, TabsFollowPagesAndPagesTabs) {
  EXPECT_EQ(std::exchange(log, ""), "-1>0 ");
  EXPECT_EQ(Checked(), "0");
  Tap(Tab(1));
  Run(0.4);
  EXPECT_EQ(view->PageIndex(), 1);
  EXPECT_EQ(Checked(), "1");
  for (int i = 0; i < 5; ++i) {
    Swipe({300, 500}, {100, 500}, 0.1);
    Run(0.4);
  }
  EXPECT_EQ(Checked(), "6");
  // Tab 6 must end within the screen, 400 wide, with one pixel to spare.
  EXPECT_LE(Tab(6).WorldBound().Max().x, 401);  // the strip has moved
  EXPECT_EQ(log, "0>1 1>2 2>3 3>4 4>5 5>6 ");
  view->PerformUpdates([&] { view->RemoveAllPages(); });
  EXPECT_EQ(view->Q("_tabs")->ChildCount(), 0);
}

TEST_F(TabPageView, TitlesTellWhatIsNew) {
  // Reads the style set on the element itself, so no frame is needed after an update.
  auto shown = [&](std::string_view name) { return title->Q(name)->Style().Display() == Engine::DisplayStyle::Flex; };
  title->UpdateUnseenCount(1500);
  EXPECT_EQ(title->Q<UILabel>("_unseenCountLabel")->PrelocalizedText(), "1.5K");
  EXPECT_TRUE(shown("_unseenCountContainer") && !shown("_unseenDot"));
  title->UpdateUnseenCount(0);
  // Zero hides the container with the count as well as the dot.
  EXPECT_FALSE(shown("_unseenCountContainer") || shown("_unseenDot"));
}

class Carousel : public ListTest, public ICarouselDataSource {
 protected:
  int ImageCount() override { return 3; }
  void LoadImage(int index, UIImage&) override { log += fmt::format("load{} ", index); }
  void OnCarouselPageChanged(int index, std::span<const Ref<UIImage>> pages) override {
    log += fmt::format("{}/{} ", index, pages.size());
  }
  std::string log;
};

TEST_F(Carousel, LoadsEachPictureOnce) {
  auto carousel = UIView::Instantiate<UICarousel>();
  carousel->Style().SetHeight(300);
  screen->Add(carousel);
  frames.Run();
  carousel->SetDataSource(this);
  frames.Run();
  // The page change is told before the picture is loaded, and only the visible picture is loaded.
  EXPECT_EQ(std::exchange(log, ""), "0/3 load0 ");
  for (float to : {100.0f, 390.0f, 100.0f}) {
    Swipe({250, 100}, {to, 100}, 0.1);
    Run(0.4);
  }
  // The swipes go to pictures 1, 0 and 1. Picture 1 is loaded while it is dragged into view, so
  // before its change is told, and going back loads nothing again.
  EXPECT_EQ(std::exchange(log, ""), "load1 1/3 0/3 1/3 ");
  carousel->PerformUpdates([&] { carousel->AddImages(2); });
  // Moves to the first of the added pictures: 0 to 2 were there, 3 and 4 are new.
  EXPECT_EQ(carousel->PageView().PageIndex(), 3);
  carousel->PerformUpdates([&] { carousel->RemoveImage(1); });
  EXPECT_EQ(carousel->PageView().PageCount(), 4);
  // Like the page view, refuses changes outside PerformUpdates().
  EXPECT_THROW(carousel->RemoveAllImages(), Error);
  carousel->Dispose();
}

using ScrollBackControl = ListTest;

TEST_F(ScrollBackControl, ComesWhenTheListIsFarFromItsStart) {
  auto list = Engine::Make<UIScrollView>();
  list->Style().SetFlexGrow(1);
  list->Add(MakeBox(400, 3000));
  screen->Add(list);
  auto button = UIScrollBackControl::Instantiate();
  screen->Add(button);
  button->BindScrollView(*list, [&] { list->ScrollToBeginning(); });
  frames.Run();
  auto image = button->Q("_image");
  // The limit is exact: at 150 the button stays below the screen, which is 800 high, and at 151 it
  // comes in.
  list->SetValue(150);
  Run(0.5);
  EXPECT_GT(image->WorldBound().y, 800);
  list->SetValue(151);
  Run(0.5);
  EXPECT_LT(image->WorldBound().Max().y, 800);
  Tap(*image);
  // The list is at its start at once; the button needs time to slide out.
  EXPECT_EQ(list->Value(), 0);
  Run(0.5);
  EXPECT_GT(image->WorldBound().y, 800);
}

}  // namespace Vaziza::UI
