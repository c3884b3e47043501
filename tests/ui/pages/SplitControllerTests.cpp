/*
 * Checks where a UISplitController puts a detail page and who disposes the views it is given.
 * SetDetailView() and ClearDetailView() swap the detail with an empty state, while
 * OpenDetailView() picks a place: over the split on the surrounding stack, or beside the main page
 * in landscape.
 */
#include "device/Screen.h"
#include "ui/TouchTest.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UISplitController.h"

namespace Vaziza::UI {

namespace {

class SplitControllers : public TouchTest {
 protected:
  // The orientation is static and would otherwise carry over into later tests.
  ~SplitControllers() override { Screen::SetLandscape(false); }
  static Ref<UIView> MakePage() {
    auto page = Engine::Make<UINavigationView>();
    UIView::BindHierarchy(page.get());
    return page;
  }
  Ref<UIView> main = MakePage(), detail = MakePage();
  // Needs main, so it has to be declared after it.
  Ref<UISplitController> split = UISplitController::Instantiate(main);
};

}  // namespace

TEST_F(SplitControllers, TheEmptyStateComesBack) {
  auto empty = MakePage();
  split->SetEmptyStateView(empty);
  EXPECT_TRUE(empty->PhysicalParent());
  EXPECT_FALSE(split->IsShowingDetail());
  split->SetDetailView(detail);
  EXPECT_TRUE(split->IsShowingDetail());
  // The empty state is only taken out, not disposed, since it must come back; a cleared detail is
  // disposed for good.
  EXPECT_FALSE(empty->PhysicalParent());
  split->ClearDetailView();
  EXPECT_TRUE(detail->IsDisposed());
  EXPECT_TRUE(empty->PhysicalParent() && !empty->IsDisposed());
  split->Dispose();
  EXPECT_TRUE(empty->IsDisposed());
}

TEST_F(SplitControllers, DetailsOpenBesideOrOverThePage) {
  // Leaves the detail untouched, so the same page can be opened again below.
  split->OpenDetailView(detail, *main, false);  // no stack to push it on
  EXPECT_FALSE(detail->PhysicalParent());
  auto stack = Engine::Make<UINavigationController>();
  root.Add(stack);
  stack->Push(split);
  frames.Run(2);
  split->OpenDetailView(detail, *main, false);
  EXPECT_EQ(stack->TopView(), detail);
  Screen::SetLandscape(true);
  auto other = MakePage();
  split->OpenDetailView(other, *main, true);
  EXPECT_TRUE(split->IsShowingDetail());
  // The page sits in the split, so the stack around it is not the one it belongs to.
  EXPECT_NE(UINavigationController::Get(other.get()), stack.get());
}

}  // namespace Vaziza::UI
