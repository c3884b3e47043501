/*
 * Drives a scroll view with simulated touches, wheel turns and keys, and compares its offset with
 * what the geometry predicts. Most cases put one box into a 400 x 800 view, so the offset runs
 * from 0 to the content's length less the view's. Input is queued or played over time, and frames
 * must run before layout, flings and animations show in Value(). The cases cover dragging,
 * flinging and bouncing, content that changes meanwhile, mirroring, paging, nested lists, the
 * scroll bar, and views that vanish in motion.
 */
#include "ui/lists/UIScrollView.h"

#include "device/ApplicationSettings.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "ui/ListTest.h"
#include "ui/UIView.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/ScrollKeys.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

namespace {

using Engine::Make;
using Engine::VisualElement;

class ScrollView : public ListTest {
 protected:
  // Fills the screen: 400 x 800
  Ref<UIScrollView> Add(float contentSize, ScrollViewMode mode = ScrollViewMode::Vertical) {
    auto view = Make<UIScrollView>(mode);
    view->Style().SetFlexGrow(1);
    view->Add(mode == ScrollViewMode::Vertical ? MakeBox(400, contentSize) : MakeBox(contentSize, 800));
    screen->Add(view);
    // Layout happens in a frame, so without this one the callers would find no scrollable size
    // yet.
    frames.Run();
    return view;
  }

};

}  // namespace

TEST_F(ScrollView, FollowsTheFingerAndBeyondTheEndsLessAndLess) {
  auto view = Add(2000);
  EXPECT_EQ(view->ScrollableSize(), 1200);
  Down({200, 500});
  Pull({200, 500}, {200, 400}, 0.1);
  EXPECT_FLOAT_EQ(view->Value(), 100);
  EXPECT_TRUE(view->IsScrolling());
  Pull({200, 400}, {200, 700}, 0.1);
  // The finger has gone 300 back from offset 100 and is thus 200 beyond the start; damping shows
  // that as about -77.5.
  EXPECT_NEAR(view->Value(), -800 * std::log10(200 / 800.0 + 1), 0.01);
  // Holding still before lifting takes the speed out of the release, so only the return to 0
  // remains.
  Run(0.2);
  Up({200, 700});
  Run(0.3);
  EXPECT_EQ(view->Value(), 0);
  EXPECT_FALSE(view->IsScrolling());
  EXPECT_TRUE(view->HasPseudoState(Engine::PseudoState::Active));
  Run(1);
  EXPECT_FALSE(view->HasPseudoState(Engine::PseudoState::Active));
}

TEST_F(ScrollView, StaysWithTheFingerThatHoldsIt) {
  auto view = Add(2000);
  Down({200, 500});
  Pull({200, 500}, {200, 400}, 0.1);
  // Neither a second finger nor the wheel may move the list or take over the drag. The first
  // finger ends 110 above where it began, so the offset is exactly 110.
  Down({100, 300}, 1);
  Up({100, 300}, 1);
  input.Push(Engine::WheelInput{At({200, 400}), {0, -1}});
  Run(0.3);
  Move({200, 390});
  EXPECT_FLOAT_EQ(view->Value(), 110);
}

TEST_F(ScrollView, FlingsEndBetweenTheEnds) {
  auto view = Add(20000);
  int ends = 0;
  view->OnScrollEnd = [&] { ++ends; };
  Swipe({200, 500}, {200, 300}, 0.2);  // 1000 units a second
  Run(4);
  EXPECT_NEAR(view->Value(), 200 + 499, 60);  // the finger slows down a little when it lifts
  EXPECT_EQ(ends, 1);

  view->SetValue(18900);
  // The drag itself reaches 19100, which leaves 100 units for a fling at about 2000 a second.
  // Overshooting the end is wanted, but by less than 100.
  Swipe({200, 500}, {200, 300}, 0.1);  // has only the way to 19200, goes a little further and comes back
  float furthest = 0;
  // Looks at the offset after every frame, since the overshoot is over by the time the list rests.
  for (int i = 0; i < 120; ++i) {
    frames.Run();
    furthest = std::max(furthest, view->Value());
  }
  EXPECT_GT(furthest, 19201);
  EXPECT_LT(furthest, 19300);
  EXPECT_EQ(view->Value(), 19200);
}

TEST_F(ScrollView, ATouchStopsMovingContentAndPressesNothing) {
  auto view = Add(20000);
  int presses = 0;
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<PressGesture>());
  gestures->AttachTo(*view->ElementAt(0));
  view->ElementAt(0)->RegisterCallback<PressEvent>([&] { ++presses; }).Keep();
  Swipe({200, 500}, {200, 300}, 0.1);
  Run(0.2);
  const float moving = view->Value();
  // This touch only catches the fling. The content may drift a little until the touch takes hold,
  // hence the 40, but must then stay put, and lifting the finger must not count as a press.
  Down({200, 500});
  Run(0.3);
  EXPECT_NEAR(view->Value(), moving, 40);
  const float stopped = view->Value();
  Up({200, 500});
  Run(1);
  EXPECT_EQ(view->Value(), stopped);
  EXPECT_EQ(presses, 0);
  Tap({200, 500});
  EXPECT_EQ(presses, 1);

  // Caught on its way back from beyond the end, it does not jump
  view->SetValue(0);
  Swipe({200, 300}, {200, 700}, 0.2);
  Run(0.05);
  const float bouncing = view->Value();
  // Makes sure that the list is still well beyond its start; otherwise the catch below would prove
  // nothing.
  ASSERT_LT(bouncing, -20);
  Down({200, 500});
  const float caught = view->Value();
  // The offset shown is already damped, so the drag must go on from the finger travel behind it.
  // At -100 that is about 267; damping the 100 once more would make the list jump to about -41.
  Move({200, 501});
  EXPECT_NEAR(view->Value(), caught, 1);
  Up({200, 501});
  Run(0.5);
  EXPECT_EQ(view->Value(), 0);
}

TEST_F(ScrollView, AFlingReachesContentThatComesLater) {
  auto view = Add(1000);
  Down({200, 600});
  Pull({200, 600}, {200, 500}, 0.05);  // 2000 units a second
  // With the first box alone the list would end at 200. Content is added both before and after the
  // finger lifts, so a limit fixed at either moment would be out of date.
  view->Add(MakeBox(400, 3000));
  Up({200, 500});
  view->Add(MakeBox(400, 3000));
  Run(4);
  EXPECT_GT(view->Value(), 600);
}

TEST_F(ScrollView, NeverShowsWhatHasGone) {
  auto view = Add(20000);
  view->SetValue(10000);
  Swipe({200, 500}, {200, 300}, 0.1);
  // The range shrinks to 1000 - 800 = 200. The offset has to come down to it at once, and the rest
  // of the fling must not carry it away again.
  view->ElementAt(0)->Style().SetHeight(1000);  // other items, while it moves
  Run(0.05);
  EXPECT_EQ(view->Value(), 200);
  Run(2);
  EXPECT_EQ(view->Value(), 200);

  view->ElementAt(0)->Style().SetHeight(20000);
  frames.Run();
  view->SetValue(10000);
  Down({200, 500});
  Pull({200, 500}, {200, 400}, 0.1);
  view->ElementAt(0)->Style().SetHeight(1000);  // and under the finger
  frames.Run(2);
  EXPECT_EQ(view->Value(), 200);
  // The drag has to start anew from the clamped 200, so 50 units back give 150. Measured from the
  // old offset of 10100, the finger would first have to make up for thousands of lost units.
  Move({200, 450});
  EXPECT_EQ(view->Value(), 150);
  Up({200, 450});

  Run(2);
  view->SetValue(150);
  view->PreventAutomaticValueUpdates = true;  // but for whoever is about to set another offset
  // Leaves a range of only 100, yet the offset stays at 150 while automatic updates are prevented.
  view->ElementAt(0)->Style().SetHeight(900);
  frames.Run(2);
  EXPECT_EQ(view->Value(), 150);
}

TEST_F(ScrollView, MovesWhatReplacesItsContent) {
  auto view = Add(1000);
  UIView::ClearAndDisposeChildren(*view);
  // The range must come from the new box, which allows 2200, and the swipe must move that box
  // rather than the disposed one.
  view->Add(MakeBox(400, 3000));
  frames.Run();
  Swipe({200, 500}, {200, 300}, 0.1);
  EXPECT_GT(view->Value(), 100);
}

TEST_F(ScrollView, MirroredViewsFollowTheFingerToo) {
  struct Case {
    std::string_view language;
    ScrollViewMode mode;
    bool isReversed;
    Vector2 to;  // the finger moves there to see what comes next
  };
  // Arabic runs from right to left and so turns a horizontal list round; reversing it as well
  // turns it back, which is why the last row expects the same finger direction as plain English.
  for (auto& [language, mode, isReversed, to] : std::initializer_list<Case>{
           {"en", ScrollViewMode::Vertical, true, {200, 500}},
           {"en", ScrollViewMode::Horizontal, false, {100, 400}},
           {"en", ScrollViewMode::Horizontal, true, {300, 400}},
           {"ar", ScrollViewMode::Horizontal, false, {300, 400}},
           {"ar", ScrollViewMode::Horizontal, true, {100, 400}},
       }) {
    SCOPED_TRACE(fmt::format("{} {} {}", language, int(mode), isReversed));
    strings->Load(language);
    auto view = Add(5000, mode);
    view->SetReversed(isReversed);
    frames.Run();
    Down({200, 400});
    Pull({200, 400}, to, 0.1);
    EXPECT_NEAR(view->Value(), 100, 0.1);
    // The product of the two axis scales is negative if just one axis is still flipped, which
    // would show the content as in a mirror.
    EXPECT_GT(view->ElementAt(0)->ToPanel().x.x * view->ElementAt(0)->ToPanel().y.y, 0);  // mirrored back
    Up(to);
    Run(0.2);
    EXPECT_GT(view->Value(), 110);
    if (mode == ScrollViewMode::Horizontal) {  // and a touchpad
      view->ScrollToOffset(1000);
      // The sideways delta has the opposite sign to the finger's way: a finger going left matches
      // +2. The slight vertical part must not disturb a horizontal list.
      input.Push(Engine::WheelInput{At({200, 400}), {to.x < 200 ? 2.0f : -2.0f, -0.1f}});
      Run(0.3);
      EXPECT_GT(view->Value(), 1000);
    }
    // The next view grows to fill the screen too and would otherwise have to share it with this
    // one.
    view->RemoveFromHierarchy();
  }
}

TEST_F(ScrollView, PagesSnap) {
  auto view = Add(1600, ScrollViewMode::Horizontal);
  view->IsPagingEnabled = true;
  EXPECT_EQ(view->NumberOfPages(), 4);
  auto release = [&](float to, double seconds, bool hold) {
    Down({300, 400});
    Pull({300, 400}, {to, 400}, seconds);
    if (hold) Run(0.2);
    Up({to, 400});
    Run(0.5);
    return view->Value();
  };
  // Pages are 400 wide. A quick flick of 20 turns the page, while the same 20 after a pause falls
  // back to the current one. A slow drag of 220 passes the middle and turns it, and a flick to the
  // right goes back.
  EXPECT_EQ(release(280, 0.1, false), 400);  // quick, however short
  EXPECT_EQ(release(280, 0.1, true), 400);
  EXPECT_EQ(release(80, 0.1, true), 800);
  EXPECT_EQ(release(320, 0.1, false), 400);

  auto content = view->ElementAt(0);
  // 1030 is two pages and 230 units, or 0.575 of a page: more than a tolerance of 0.5, so it
  // counts as a third page, but less than 1. For 900 the rest is 0.25 and is dropped.
  for (auto [size, tolerance, pages] : {std::tuple{1030.0f, 0.5f, 3}, {1030.0f, 1.0f, 2}, {900.0f, 0.5f, 2}}) {
    content->Style().SetWidth(size);
    view->PageSizeTolerance = tolerance;
    frames.Run();
    EXPECT_EQ(view->NumberOfPages(), pages) << size;
  }
}

TEST_F(ScrollView, TheWheelGoesOnFromWhereItIsHeaded) {
  UIScrollView::ScrollWheelRate = Engine::DataAsset::Load<ApplicationSettings>("Application")->scrollWheelRate;
  auto view = Add(5000);
  auto notch = [&](float notches) { input.Push(Engine::WheelInput{At({200, 400}), {0, notches}}); };
  notch(-1);
  Run(0.03);
  EXPECT_LT(view->Value(), 90);
  // Comes while the first notch is still being animated. It must add its 90 to the target, not to
  // the offset reached so far, or the sum would fall short of 180.
  notch(-1);
  Run(0.3);
  EXPECT_FLOAT_EQ(view->Value(), 180);
  notch(5);
  Run(0.3);
  EXPECT_EQ(view->Value(), 0);
  auto whole = Make<UIScrollView>();  // but for a rounding
  whole->Style().SetHeight(600);
  // Its range of 0.4 must count as nothing to scroll, so that the notch over it passes to the
  // outer list.
  whole->Add(MakeBox(400, 600.4f));
  view->Insert(0, whole);
  frames.Run();
  notch(-1);
  Run(0.3);
  EXPECT_FLOAT_EQ(view->Value(), 90);
  // The rate is static and outlives this test, so it is set again for the tests that follow.
  UIScrollView::ScrollWheelRate = 12;
}

TEST_F(ScrollView, TheWheelMeansTheListBesideWhichItIsTurned) {
  InstallScrollKeys(*panel);
  auto page = Make<UINavigationView>();
  page->Style().SetFlexGrow(1);
  auto view = Make<UIScrollView>();
  view->Style().SetWidth(200);
  view->Style().SetHeight(600);
  view->Add(MakeBox(200, 3000));
  page->Add(view);
  screen->Add(page);
  frames.Run();
  auto turnAt = [&](Vector2 place) {
    input.Push(Engine::WheelInput{At(place), {0, -1}});
    Run(0.3);
    return view->Value();
  };
  const float inside = turnAt({100, 300});
  EXPECT_GT(inside, 0);
  EXPECT_FLOAT_EQ(turnAt({300, 300}), 2 * inside);
  EXPECT_FLOAT_EQ(turnAt({300, 700}), 2 * inside);  // below it
}

TEST_F(ScrollView, KeysScrollWhatOneLooksAt) {
  using Engine::Key;
  InstallScrollKeys(*panel);
  auto view = Add(3000);
  auto small = Make<UIScrollView>();
  small->Style().SetHeight(200);
  small->Add(MakeBox(400, 1000));
  view->Insert(0, small);
  frames.Run();
  const auto press = [&](Key key, int times = 1) {
    for (int i = 0; i < times; ++i) Press(key);
    Run(0.3);
  };
  // An arrow key moves by 60 and a page key by 760, which keeps 40 of the 800 visible units in
  // sight. The end is at 200 + 3000 - 800 = 2400.
  press(Key::Down, 3);
  EXPECT_FLOAT_EQ(view->Value(), 180);
  press(Key::PageDown);
  EXPECT_FLOAT_EQ(view->Value(), 180 + 760);
  press(Key::End);
  EXPECT_EQ(view->Value(), 2400);
  press(Key::PageUp, 2);
  EXPECT_FLOAT_EQ(view->Value(), 2400 - 2 * 760);
  press(Key::Home);
  EXPECT_EQ(view->Value(), 0);
  EXPECT_EQ(small->Value(), 0);
  // Keys go to the list under the pointer, so End now moves the small one to 1000 - 200 = 800 and
  // leaves the outer one alone.
  input.Push(Engine::PointerInput{.kind = Engine::PointerInput::Move, .position = At({200, 100})});
  press(Key::End);
  EXPECT_EQ(small->Value(), 800);
  EXPECT_EQ(view->Value(), 0);

  input.Push(Engine::PointerInput{.kind = Engine::PointerInput::Move, .position = At({200, 500})});
  view->SetReversed(true);
  press(Key::Up);
  EXPECT_FLOAT_EQ(view->Value(), 60);
  view->SetReversed(false);

  const auto field = Make<UITextField>();
  screen->Add(field);
  frames.Run();
  field->Focus();
  frames.Run(2);
  const float before = view->Value();
  // A focused text field keeps Home for itself but lets PageDown through to the list.
  press(Key::Home);
  EXPECT_EQ(view->Value(), before);
  press(Key::PageDown);
  EXPECT_GT(view->Value(), before);
}

TEST_F(ScrollView, ListsInEachOtherShareTouches) {
  auto outer = Add(3000);
  auto inner = Make<UIScrollView>(ScrollViewMode::Horizontal);
  inner->Style().SetHeight(300);
  inner->Add(MakeBox(3000, 300));
  outer->Insert(0, inner);
  frames.Run();
  Swipe({300, 100}, {200, 130}, 0.05);  // quick, and rather across
  Run(0.1);
  EXPECT_GT(inner->Value(), 50);
  EXPECT_EQ(outer->Value(), 0);
  // Lets the inner fling run out, so that any later change of its offset could only come from the
  // second swipe.
  Run(4);
  const float at = inner->Value();
  Swipe({200, 200}, {190, 100}, 0.05);
  Run(0.1);
  EXPECT_EQ(inner->Value(), at);
  EXPECT_GT(outer->Value(), 50);
}

TEST_F(ScrollView, ShowsElementsOnDemand) {
  auto view = Add(1000);
  view->Clear();
  for (int i = 0; i < 20; ++i) view->Add(MakeBox(400, 100));
  // ScrollTo moves no further than it must: element 3 is visible already, element 9 ends at 1000
  // and needs 200, and element 1 starts at 100. ScrollToElement brings element 5 to the top
  // although it is in view.
  view->ScrollTo(*view->ElementAt(3));
  EXPECT_EQ(view->Value(), 0);
  view->ScrollTo(*view->ElementAt(9));
  EXPECT_FLOAT_EQ(view->Value(), 200);
  view->ScrollTo(*view->ElementAt(1));
  EXPECT_FLOAT_EQ(view->Value(), 100);
  view->ScrollToElement(*view->ElementAt(5), 0.5f);
  Run(0.6);
  EXPECT_FLOAT_EQ(view->Value(), 500);
  view->ScrollToEnd();
  EXPECT_FLOAT_EQ(view->Value(), 1200);
  EXPECT_TRUE(view->IsAtEnd());
  EXPECT_THROW(view->ScrollTo(*view), Error);
  EXPECT_THROW(view->SetScrollViewMode(ScrollViewMode::VerticalAndHorizontal), Error);
  view->IsScrollOffsetLocked = true;
  Swipe({200, 500}, {200, 600}, 0.1);
  view->ScrollToBeginning();
  EXPECT_FLOAT_EQ(view->Value(), 1200);
}

TEST_F(ScrollView, ItsBarMovesIt) {
  auto view = Add(1600);
  Swipe({200, 500}, {200, 499}, 0.1);
  Down({200, 500});
  Pull({200, 500}, {200, 480}, 0.1);
  Run(0.2);
  Up({200, 480});  // now the bar shows: half as long as the view
  frames.Run();
  const float before = view->Value();
  Down({395, 100});
  Pull({395, 100}, {395, 200}, 0.1);
  Up({395, 200});
  // A bar of 400 has 400 units of way for a range of 800, so each unit dragged scrolls two.
  EXPECT_NEAR(view->Value(), before + 200, 3);
}

TEST_F(ScrollView, BarsMayLoseTheirRangeWhileTheyAreDragged) {
  auto bar = Make<UIScrollBar>();
  bar->Style().SetWidth(20);
  bar->Style().SetHeight(800);
  bar->SetMax(800);
  screen->Add(bar);
  frames.Run(2);
  Down({10, 100});
  Pull({10, 100}, {10, 200}, 0.1);
  const float value = bar->Value();
  EXPECT_GT(value, 0);
  // Takes the range away under the finger; further dragging then has nothing to map to and must
  // leave the value as it is.
  bar->SetMax(-1);
  Pull({10, 200}, {10, 300}, 0.1);
  EXPECT_EQ(bar->Value(), value);
  Up({10, 300});
}

TEST_F(ScrollView, MayGoWhileItMoves) {
  auto view = Add(5000);
  Swipe({200, 500}, {200, 300}, 0.1);
  Run(0.1);
  view->OnScrollEnd = [] { ADD_FAILURE(); };
  view->Dispose();
  view->RemoveFromHierarchy();
  // Expires only if neither the running fling nor a pending callback still holds the view.
  Weak<UIScrollView> weak = view;
  view.reset();
  Run(0.1);
  EXPECT_TRUE(weak.expired());

  view = Add(5000);
  Down({200, 500});
  Move({200, 400});
  view->RemoveFromHierarchy();
  view.reset();
  // The finger outlives the view it was dragging; the rest of its input must arrive without
  // reaching for that view.
  Move({200, 300});
  Up({200, 300});
}

}  // namespace Vaziza::UI
