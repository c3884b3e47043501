/*
 * Checks pulling a list down to refresh it, with simulated fingers and frames. A long enough pull
 * calls OnRefresh, which answers with SetRefreshing(true); that holds the list at -80 until
 * SetRefreshing(false) lets it return. Other cases start the refresh from code, touch the list
 * while it finishes, or take the view off the screen.
 */
#include "ui/ListTest.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

namespace {

using enum UIPullToRefresh::RefreshState;

class PullToRefresh : public ListTest {
 protected:
  PullToRefresh() {
    refresh = Engine::Make<UIPullToRefresh>();
    list = Engine::Make<UIScrollView>();
    list->Add(MakeBox(400, 3000));
    refresh->Add(list);
    screen->Add(refresh);
    refresh->OnRefresh = [this] {
      ++refreshes;
      if (answers) refresh->SetRefreshing(true);
    };
    frames.Run();
  }
  // So far that the list gives way by this length.
  void PullBy(float length) {
    // Solves the list's damping, 800 * log10(way / 800 + 1), for the finger's way: to give way by
    // 100 the list needs about 267 units of travel.
    const float way = 800 * (std::pow(10.0f, length / 800) - 1);
    Down({200, 100});
    Pull({200, 100}, {200, 100 + way}, 0.3);
    Run(0.15);
    EXPECT_NEAR(list->Value(), -length, 0.1);
  }
  void LetGo() {
    Up({200, 400});
    Run(0.5);
  }

  Ref<UIPullToRefresh> refresh;
  Ref<UIScrollView> list;
  int refreshes = 0;
  bool answers = true;
};

}  // namespace

TEST_F(PullToRefresh, StartsWhenTheListIsPulledFarEnough) {
  PullBy(30);
  EXPECT_EQ(refresh->State(), Idle);
  Up({200, 135});
  Run(0.5);
  // 75 is enough to leave Idle but not to refresh, so letting go just sends the list back.
  PullBy(75);
  EXPECT_EQ(refresh->State(), Pulling);
  Up({200, 291});
  Run(0.5);
  EXPECT_EQ(refreshes, 0);
  EXPECT_EQ(list->Value(), 0);

  PullBy(100);
  Up({200, 367});
  Run(0.5);
  EXPECT_EQ(refreshes, 1);
  EXPECT_EQ(refresh->State(), Refreshing);
  EXPECT_EQ(list->Value(), -80);
  Swipe({200, 500}, {200, 200}, 0.2);  // one may read on meanwhile
  Run(2);
  EXPECT_GT(list->Value(), 200);
  list->ScrollToBeginning();
  bool finished = false;
  refresh->SetRefreshing(false, [&] { finished = true; });
  frames.Run();
  EXPECT_TRUE(finished);
  EXPECT_EQ(refresh->State(), Idle);
  EXPECT_EQ(list->Value(), 0);
}

TEST_F(PullToRefresh, AScreenMayRefreshByItself) {
  refresh->SetRefreshing(true);
  EXPECT_EQ(list->Value(), -80);
  Swipe({200, 500}, {200, 200}, 0.2);
  EXPECT_EQ(list->Value(), -80);
  bool finished = false;
  refresh->SetRefreshing(false, [&] { finished = refresh->State() == Idle; });
  // The second call has no callback and must neither drop the first one nor cut Finishing short.
  refresh->SetRefreshing(false);
  EXPECT_EQ(refresh->State(), Finishing);
  Run(0.3);
  EXPECT_EQ(list->Value(), -80);
  Run(0.5);
  EXPECT_TRUE(finished);
  EXPECT_EQ(list->Value(), 0);

  list->SetValue(100);
  refresh->SetRefreshing(true);
  EXPECT_EQ(refresh->State(), Idle);  // nobody would see it
}

TEST_F(PullToRefresh, AFingerMayComeBetween) {
  refresh->SetRefreshing(true);
  refresh->SetRefreshing(false);
  Run(0.2);
  // The finger lands during Finishing and stays past its end; its pull of 10 must not block the
  // way to Idle.
  Down({200, 300});
  Pull({200, 300}, {200, 310}, 0.1);
  Run(1);
  Up({200, 310});
  Run(0.5);
  EXPECT_EQ(refresh->State(), Idle);
  EXPECT_EQ(list->Value(), 0);
  EXPECT_EQ(refreshes, 0);

  answers = false;  // nobody has anything to refresh
  PullBy(100);
  Up({200, 367});
  Run(0.5);
  EXPECT_EQ(refreshes, 1);
  EXPECT_EQ(list->Value(), 0);
}

TEST_F(PullToRefresh, LeavesTheListFreeWhenItGoes) {
  refresh->SetRefreshing(true);
  // Removal ends the refresh without a frame and must release the list, or the swipe below would
  // not move it.
  refresh->RemoveFromHierarchy();
  EXPECT_EQ(refresh->State(), Idle);
  screen->Add(refresh);
  frames.Run();
  EXPECT_EQ(list->Value(), 0);
  Swipe({200, 500}, {200, 200}, 0.2);
  EXPECT_GT(list->Value(), 100);
}

}  // namespace Vaziza::UI
