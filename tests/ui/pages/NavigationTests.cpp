/*
 * Drives a UINavigationController through pushes, pops, swipes and keys, frame by frame, and
 * compares the outcome as short texts. The fixture puts page A at the bottom; a test then moves
 * pages about and reads Shown() for where they are now and the log for what has happened, where a
 * push that arrived leaves "+B " and a pop "-B(A) ", with the revealed page in brackets. Reading
 * the log empties it, so the order of TakeLog() calls matters. The numbers rest on a screen 390
 * wide.
 */
#include "device/Screen.h"
#include "ui/KeyboardFocus.h"
#include "ui/TouchTest.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISlider.h"
#include "ui/fields/UITextField.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UINavigator.h"
#include "ui/popups/UIPopup.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

class TestPage : public UINavigationView {
  VIEW(TestPage)

 public:
  // Compares names, not objects: a second Push("A") makes a new page, yet the controller takes it
  // for the one on top.
  bool DuplicatesView(const UINavigationView& other) const override { return other.Name() == Name(); }
};
VIEW_CLASS(TestPage, UINavigationView)

class NavigationTest : public TouchTest {
 protected:
  NavigationTest() {
    Screen::SetRoot(panel->VisualTree());
    // The controller comes from a default member initializer, which runs before this body, so it
    // can be used here already.
    popping = controller->OnPop.Add([this](UIView* gone, UIView* revealed) {
      log += fmt::format("-{}({}) ", gone->Name(), revealed->Name());
    });
    Push("A");
    frames.Run(2);
    // Forgets what the push of A may have written, so that each test starts with an empty log.
    log.clear();
  }

  Ref<TestPage> MakePage(std::string name) {
    auto page = Engine::Make<TestPage>();
    page->SetName(name);
    page->NavigationItem().SetTitle(name);
    UIView::BindHierarchy(page.get());
    return page;
  }
  // The "+" entry is written when the page has arrived, not when Push returns; without animation
  // that is the same moment and needs no frame. The page is returned even if the controller
  // refused it, so only StackCount() or the log tells whether it went on the stack.
  Ref<TestPage> Push(std::string name, bool animated = true) {
    auto page = MakePage(name);
    controller->Push(page, animated, {[this](UIView& view) { log += "+" + view.Name() + " "; }});
    return page;
  }
  // Counts 60 frames to the second and drops fractions: Run(0.2) is 12 frames.
  void Run(double seconds) { frames.Run(static_cast<int>(seconds * 60)); }
  void RunToTheEnd() { Run(1); }

  // The pages that can be seen, with their places: "A-195 B195"
  std::string Shown() {
    std::string text;
    for (auto& page : controller->Children()) {
      if (!page->IsDisplayed()) continue;
      text += fmt::format("{}{}{:.0f}", text.empty() ? "" : " ", page->Name(), page->LocalBound().x);
    }
    return text;
  }
  // Finds the first filled element with the class given as slot. A label there answers with its
  // text, anything else with its first class, so a back button reads as
  // "navigation-controller-back". An empty slot gives "".
  std::string Header(std::string_view slot) {
    for (auto& child : controller->PhysicalChildren()) {
      if (auto found = child->Q({}, slot); found && found->ChildCount() > 0) {
        auto* text = dynamic_cast<UILabel*>(found->ElementAt(0).get());
        return text ? text->Text() : std::string(found->ElementAt(0)->GetClasses()[0]);
      }
    }
    return "";
  }
  std::string TakeLog() { return std::exchange(log, ""); }

  std::string log;
  Ref<UINavigationController> controller = Add<UINavigationController>();
  Connection popping;
};

}  // namespace

TEST_F(NavigationTest, SlidesPagesInAndOut) {
  auto b = Push("B");
  EXPECT_TRUE(controller->IsInputBlocked());
  Run(0.2);
  EXPECT_NE(Shown(), "A0 B390");
  EXPECT_EQ(TakeLog(), "");
  RunToTheEnd();
  EXPECT_EQ(Shown(), "B0");
  EXPECT_EQ(TakeLog(), "+B ");
  EXPECT_FALSE(controller->IsInputBlocked());

  EXPECT_TRUE(controller->Pop());
  // B lives on while it slides out and is disposed once it is gone. The reference held here keeps
  // the object itself, so that it can still be asked.
  EXPECT_FALSE(b->IsDisposed());
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
  EXPECT_EQ(TakeLog(), "-B(A) ");
  EXPECT_TRUE(b->IsDisposed());
  // A is the last page and cannot be popped.
  EXPECT_FALSE(controller->Pop());
}

TEST_F(NavigationTest, GoesOnFromWhereThePagesAre) {
  Push("B");
  Run(0.2);
  const auto halfWay = Shown();
  EXPECT_TRUE(controller->Pop());  // before it was there
  frames.Run(1);
  EXPECT_EQ(Shown(), halfWay);
  EXPECT_FALSE(controller->Pop());  // it is going already
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
  // There is no "+B": a push that is turned back midway never reports its arrival.
  EXPECT_EQ(TakeLog(), "-B(A) ");

  Push("B");
  Run(0.2);
  Push("C");
  frames.Run(1);
  // A and B stay where they were when C joins them, so the old text is the beginning of the new
  // one. Unlike a push that is popped, B's push still reports, before C's.
  EXPECT_TRUE(Shown().starts_with(halfWay));
  RunToTheEnd();
  EXPECT_EQ(Shown(), "C0");
  EXPECT_EQ(TakeLog(), "+B +C ");

  controller->Pop();
  Run(0.2);
  const auto back = Shown();
  Push("D");  // takes the place of C
  frames.Run(1);
  // Swaps the letter and keeps the places: "B-98 C292" has its C at index 5, so substr(1, 4) gives
  // "-98 " and the result is "B-98 D292".
  EXPECT_EQ(Shown(), "B" + back.substr(1, back.find('C') - 1) + "D" + back.substr(back.find('C') + 1));
  RunToTheEnd();
  EXPECT_EQ(Shown(), "D0");
  EXPECT_EQ(TakeLog(), "-C(B) +D ");
  // A, B and D: C had left the stack, although it was still on the screen when D came.
  EXPECT_EQ(controller->StackCount(), 3);
}

TEST_F(NavigationTest, TakesAPageByItselfOrWithTheViewAroundIt) {
  auto navigator = Engine::Make<UINavigator>();
  navigator->Add(Engine::Make<UINavigatorPage>());
  panel->VisualTree()->Add(navigator);
  UIView::BindHierarchy(navigator.get());
  auto* stack = navigator->Q<UINavigationController>().get();
  ASSERT_TRUE(stack);

  auto alone = Engine::Make<UINavigatorPage>();
  EXPECT_TRUE(navigator->Push(alone));
  auto around = Engine::Make<UIView>();
  auto inside = Engine::Make<UINavigatorPage>();
  around->Add(inside);
  EXPECT_TRUE(navigator->Push(around));
  // The page added at the start, the lone one and the one inside the wrapper. The wrapper is not
  // what the stack holds, as TopView() shows.
  EXPECT_EQ(stack->StackCount(), 3);
  EXPECT_EQ(stack->TopView(), inside);
}

TEST_F(NavigationTest, TakesBackAPageThatHasNotMovedYet) {
  Push("B");
  // No frame runs between the two calls, so the push is taken back before its first step. Input
  // must be freed again all the same.
  EXPECT_TRUE(controller->Pop());
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
  EXPECT_FALSE(controller->IsInputBlocked());
}

TEST_F(NavigationTest, RefusesWhatItShould) {
  Push("A");
  EXPECT_EQ(controller->StackCount(), 1);  // the same page again
  EXPECT_EQ(TakeLog(), "");
  Push("B", false);
  Push("C", false);
  // Read without running a frame: pushes without animation report before they return.
  EXPECT_EQ(TakeLog(), "+B +C ");
  controller->IsPopLocked = true;
  EXPECT_FALSE(controller->Pop(false));
  // Reset() obeys the lock as Pop() does, and leaves all three pages.
  controller->Reset();
  EXPECT_EQ(controller->StackCount(), 3);
  controller->IsPopLocked = false;
  controller->Reset();
  // Reset() pops from the top down, and each page is reported with the one directly below it.
  EXPECT_EQ(TakeLog(), "-C(B) -B(A) ");
  EXPECT_EQ(Shown(), "A0");
}

TEST_F(NavigationTest, GoesBackOnceThoughAskedTwice) {
  auto b = Push("B");
  RunToTheEnd();
  EXPECT_TRUE(ClosePopupOrNavigateBack(*b));
  Run(0.1);
  EXPECT_TRUE(ClosePopupOrNavigateBack(*b));  // else it would close the popup around the pages
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
}

TEST_F(NavigationTest, GoesBackToAPage) {
  auto b = Push("B", false);
  Push("C", false);
  Push("D");
  Run(0.1);
  // The search starts with the top page itself, so a type that D already has pops nothing, even
  // while D is still sliding in.
  controller->PopTo<UINavigationView>();  // D is one
  EXPECT_EQ(controller->StackCount(), 4);
  controller->PopTo<UIPopup>();  // there is none: to the bottom
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
  EXPECT_EQ(controller->StackCount(), 1);
  // B was neither on top nor the target; pages in between are disposed too.
  EXPECT_TRUE(b->IsDisposed());
}

TEST_F(NavigationTest, SurvivesWhatCallbacksDo) {
  // Whoever hears that a page has gone pushes another, or throws the whole stack away.
  Push("B", false);
  Connection pushing;
  pushing = controller->OnPop.Add([&](UIView*, UIView*) {
    // Closes itself first, so that the later pop of D does not push C again. The connection is
    // declared on its own line above so that the lambda can refer to it.
    pushing.Close();
    Push("C");
  });
  controller->Pop();
  RunToTheEnd();
  EXPECT_EQ(Shown(), "C0");

  Push("D");
  Run(0.1);
  auto weak = Weak<UINavigationController>(controller);
  auto disposing = controller->OnPop.Add([&](UIView*, UIView*) {
    // Drops the references the tree and the fixture hold while the controller is still calling
    // out. From here on controller is null, so the test may only use frames and the weak
    // reference, not Shown() or Push().
    UIView::ClearAndDisposeChildren(root);
    controller = nullptr;
  });
  controller->Pop();
  RunToTheEnd();
  EXPECT_TRUE(weak.expired());
}

TEST_F(NavigationTest, HeaderFollowsThePage) {
  EXPECT_EQ(Header("navigation-controller__title"), "A");
  EXPECT_EQ(Header("navigation-controller__left"), "");
  auto b = MakePage("B");
  // Set before the push, so that the page comes in with its header already hidden.
  b->NavigationItem().Style = UINavigationBarStyle::Hidden;
  controller->Push(b);
  RunToTheEnd();
  auto* header = controller->PhysicalChildren()[2]->Q({}, "navigation-controller__header").get();
  EXPECT_FALSE(header->IsDisplayed());
  // Without a header the content fills the whole page; for C below it starts at HeaderHeight
  // instead.
  EXPECT_EQ(b->Layout().height, b->ContentRect().height);

  auto c = Push("C");
  RunToTheEnd();
  // The same header element as before is asked: it is hidden for B and comes back for C.
  EXPECT_EQ(header->Layout().height, UINavigationController::HeaderHeight);
  EXPECT_EQ(c->ContentRect().y, UINavigationController::HeaderHeight);
  EXPECT_EQ(Header("navigation-controller__left"), "navigation-controller-back");
  c->NavigationItem().SetTitle("What the server calls it");
  // A title changed on a page already shown reaches the header at once, without another push or
  // frame.
  EXPECT_EQ(Header("navigation-controller__title"), "What the server calls it");
  // Hits the back button in the left slot.
  Tap({22, 22});
  RunToTheEnd();
  EXPECT_EQ(Shown(), "B0");
}

TEST_F(NavigationTest, FollowsTheFingerFromTheEdge) {
  Push("B", false);
  frames.Run(2);
  auto swipe = [&](float to, bool release = true) { Drag({10, 400}, {to, 400}, 20, release); };
  swipe(60);  // not far enough
  EXPECT_EQ(Shown().substr(0, 1), "A");
  RunToTheEnd();
  EXPECT_EQ(Shown(), "B0");
  // Only B's own push is in the log: a swipe that falls back reports no pop.
  EXPECT_EQ(TakeLog(), "+B ");

  swipe(300);
  EXPECT_FALSE(controller->Pop());  // the finger was first
  EXPECT_EQ(TakeLog(), "-B(A) ");
  frames.Run();
  EXPECT_EQ(Shown(), "A0");

  Push("C", false);
  frames.Run(2);
  controller->IsPopLocked = true;
  swipe(300);
  EXPECT_EQ(Shown(), "C0");
  controller->IsPopLocked = false;
  int calls = 0;
  // With this handler set, the swipe no longer moves or pops the page. C stays at 0 with the
  // finger at 300, and the handler has been called once after the release.
  dynamic_cast<TestPage&>(*controller->TopView()).NavigationItem().OnSwipeBack = [&] { ++calls; };
  swipe(300, false);
  EXPECT_EQ(Shown(), "C0");
  Release({300, 400});
  EXPECT_EQ(calls, 1);
}

TEST_F(NavigationTest, LeavesSlidersAtTheEdgeToTheFinger) {
  auto slider = UIView::Instantiate<UISlider>();
  Push("B", false)->Add(slider);
  frames.Run(2);
  // Bounds exist only after layout, hence the frames before this.
  const float y = slider->WorldBound().Center().y;
  Drag({20, y}, {300, y}, 20);
  RunToTheEnd();
  EXPECT_GT(slider->Value(), 0);
  EXPECT_EQ(Shown(), "B0");
}

TEST_F(NavigationTest, OnlyThePageOnTopTakesTheBackKey) {
  std::string asked;
  auto ask = [&] {
    BackPressDispatcher::Press();
    frames.Run(2);
    return std::exchange(asked, "");
  };
  for (std::string name : {"B", "C"}) {
    // Each callback pops its own page, so the next press must reach the page below. The name is
    // captured by copy because the loop variable is gone when the key is pressed.
    Push(name, false)->RegisterBackCallback([&, name] {
      asked += name;
      return controller->Pop(false);
    });
  }
  frames.Run(2);
  EXPECT_EQ(ask(), "C");
  EXPECT_EQ(ask(), "B");
  EXPECT_EQ(ask(), "");
  EXPECT_EQ(Shown(), "A0");
}

TEST_F(NavigationTest, IsMirroredForArabic) {
  strings->Load("ar");
  // Made anew after the language is loaded, and empty, so A is pushed again. The fixture's pop
  // handler stays with the earlier controller; this test therefore reads places, not pops in the
  // log.
  controller = Add<UINavigationController>();
  Push("A");
  frames.Run(2);
  Push("B");
  Run(0.2);
  const std::string shown = Shown();
  // Cuts out the number after "A": in "A98 B-292" the space is at index 3, so substr(1, 2) is
  // "98". B must then be one screen to the left, 98 - 390 = -292.
  const float a = *Parse<float>(shown.substr(1, shown.find(' ') - 1));
  EXPECT_GT(a, 0);  // it leaves to the right
  EXPECT_EQ(shown, fmt::format("A{:.0f} B{:.0f}", a, a - 390));
  RunToTheEnd();
  EXPECT_EQ(Shown(), "B0");
  EXPECT_EQ(Header("navigation-controller__right"), "navigation-controller-back");

  const float y = controller->WorldBound().Center().y;
  Drag({10, y}, {300, y}, 20);
  EXPECT_EQ(Shown(), "B0");
  Drag({380, y}, {90, y}, 20, false);
  // The finger went from 380 to 90, and the page follows it by the same 290.
  EXPECT_TRUE(Shown().ends_with(" B-290")) << Shown();
  Release({90, y});
  RunToTheEnd();
  EXPECT_EQ(Shown(), "A0");
}

// The page that goes would take with it what is typed there.
TEST_F(NavigationTest, TheTabKeyFindsThePageThatComes) {
  InstallKeyboardFocus(*panel);
  auto addField = [](UIView& page) {
    auto field = Engine::Make<UITextField>();
    page.Add(field);
    return field;
  };
  const auto below = addField(*controller->TopView());
  frames.Run(2);
  const auto above = addField(*Push("B"));
  Run(0.1);
  // Touches are blocked during the slide, but Tab still works, and must choose the field on the
  // arriving page: B while pushing, A while popping.
  ASSERT_TRUE(controller->IsInputBlocked());
  Press(Engine::Key::Tab);
  EXPECT_TRUE(above->HasFocus());
  RunToTheEnd();
  EXPECT_TRUE(above->HasFocus());
  controller->Pop();
  Run(0.1);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(below->HasFocus());
}

TEST_F(NavigationTest, WhoComesBackByKeysIsWhereTheyWere) {
  InstallKeyboardFocus(*panel);
  const auto button = Engine::Make<UIButton>(std::string("on"));
  BindPress(*button, [this] { Push("B"); });
  // Comes before the button in the page, so that focusing merely the first element on return would
  // not pass.
  controller->TopView()->Add(Engine::Make<UIButton>(std::string("other")));
  controller->TopView()->Add(button);
  frames.Run(2);
  // Stops after five presses, so a button that cannot be reached fails the test instead of hanging
  // it.
  for (int i = 0; i < 5 && !button->HasFocus(); ++i) Press(Engine::Key::Tab);
  Press(Engine::Key::Enter);
  RunToTheEnd();
  // B has nothing to focus, and the button that was pressed must not keep the focus from beneath
  // it.
  EXPECT_FALSE(panel->Focus().FocusedElement());
  controller->Pop();
  RunToTheEnd();
  frames.Run(2);
  EXPECT_TRUE(button->HasFocus());
}

}  // namespace Vaziza::UI
