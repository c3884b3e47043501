/*
 * Moves drawers by gestures, calls and changes of size, and checks the state and height in which
 * they come to rest. Translation is counted downwards: 0 is fully up, and for a drawer 800 high
 * 400 is half open and 800 out of sight. The fixture's Release sends gesture events straight to
 * the drawer, whereas Drag and the finger input start from touches and so also meet a list or a
 * button inside. Frames have to run in between, for layout and for the movement itself.
 */
#include "device/Screen.h"
#include "device/gestures/DragGesture.h"
#include "ui/TouchTest.h"
#include "ui/UIView.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

namespace {

class BottomDrawerTest : public TouchTest {
 protected:
  Ref<UIBottomDrawer> MakeDrawer(BottomSheetConfig config, DrawerCollapseBehaviour behaviour = {}) {
    auto drawer = Engine::Make<UIBottomDrawer>();
    drawer->Style().SetHeight(800);
    config.ShouldSnapToHalfExpanded = true;
    drawer->SetUp(config, behaviour);
    root.Add(drawer);
    frames.Run(2);
    return drawer;
  }
  // A drawer with nothing but a list.
  std::pair<Ref<UIBottomDrawer>, Ref<UIScrollView>> MakeSheet(BottomSheetConfig config, float height = 800) {
    // A static that outlives the test, so the tests that call this put it back to None at their
    // end.
    UIScrollView::TouchBehaviour = TouchScrollBehavior::Elastic;
    auto drawer = Engine::Make<UIBottomDrawer>();
    auto list = Engine::Make<UIScrollView>();
    list->Style().SetHeight(height);
    auto content = Engine::Make<Engine::VisualElement>();
    content->Style().SetHeight(3000);
    list->Add(content);
    drawer->Add(list);
    drawer->SetUp(config);
    drawer->Style().SetHeight(800);
    root.Add(drawer);
    frames.Run(2);
    return {drawer, list};
  }
  // As if a finger had brought it to that place and let go there, half of the way in the last frame.
  void Release(UIBottomDrawer& drawer, float position, float velocity) {
    auto send = [&](auto event, float y, float speed) {
      event->SetTarget(drawer.Share());
      event->StartPosition = {100, 0};
      event->Position = {100, y};
      event->Velocity = {0, speed};
      drawer.SendEvent(*event);
    };
    // Gestures count from where the finger went down, so the way is taken from the present
    // translation: from 400 to a position of 650 the change is sent at 125 and the end at 250.
    const float start = drawer.Translation();
    send(DragGestureBegan::GetPooled(), 0, 0);
    send(DragGestureChanged::GetPooled(), (position - start) / 2, velocity);
    send(DragGestureEnded::GetPooled(), position - start, velocity);
  }
};

}  // namespace

TEST_F(BottomDrawerTest, SettlesWhereItIsThrown) {
  using enum DrawerState;
  const BottomSheetConfig half{.HalfExpandedRatio = 0.5f, .IsHalfExpanded = true, .IsHalfExpandable = true};
  const BottomSheetConfig whole{.IsExpanded = true};
  // Gives no ratio, so the content decides how high half open is: with the child of 300 added
  // below, 800 - 300 = 500.
  const BottomSheetConfig fitting{.IsHalfExpanded = true, .IsHalfExpandable = true};
  // A negative velocity is upward. At rest 150 goes to 0 and 650 to 800, but speed outweighs the
  // nearer stop: 300 with -40 goes to 0, and 450 with 35 goes past 400 to 800. Where the behaviour
  // rules collapsing out, 650 returns to 400.
  struct {
    BottomSheetConfig config;
    float position, velocity;
    DrawerState state;
    float translation;
    DrawerCollapseBehaviour behaviour = {};
  } cases[] = {
      {half, 150, 0, Expanded, 0},
      {half, 300, -40, Expanded, 0},
      {half, 500, 0, HalfExpanded, 400},
      {half, 650, 0, Collapsed, 800},
      {half, 450, 35, Collapsed, 800},
      {half, 620, -40, HalfExpanded, 400},
      {half, 650, 0, HalfExpanded, 400, DrawerCollapseBehaviour::SpringBack},
      {half, 650, 0, HalfExpanded, 400, DrawerCollapseBehaviour::NotCollapsable},
      {whole, 500, 0, Expanded, 0},
      {whole, 700, 0, Collapsed, 800},
      {whole, 100, 40, Collapsed, 800},
      {fitting, 100, 0, HalfExpanded, 500},  // no higher than its content
  };
  for (auto& tried : cases) {
    SCOPED_TRACE(fmt::format("at {} with {}", tried.position, tried.velocity));
    auto drawer = MakeDrawer(tried.config, tried.behaviour);
    // Picks the drawer that is sized by its content. The child needs a layout before its height is
    // known, and the drawer must then take its place anew, without animation.
    if (tried.config.HalfExpandedRatio < 0 && tried.config.IsHalfExpandable) {
      auto child = Engine::Make<Engine::VisualElement>();
      child->Style().SetHeight(300);
      drawer->Add(child);
      frames.Run(2);
      drawer->HalfExpand(false);
    }
    int collapsed = 0;
    auto counting = drawer->OnCollapse.Add([&] { ++collapsed; });
    Release(*drawer, tried.position, tried.velocity);
    frames.Run(30);
    EXPECT_EQ(drawer->State(), tried.state);
    EXPECT_FLOAT_EQ(drawer->Translation(), tried.translation);
    EXPECT_EQ(collapsed, tried.state == Collapsed);
    EXPECT_EQ(drawer->IsDisplayed(), tried.state != Collapsed);
    root.Clear();
  }
}

TEST_F(BottomDrawerTest, IsWhereItWasOnceTheWindowIsUprightAgain) {
  for (bool isExpanded : {false, true}) {
    auto drawer = MakeDrawer({.ExpandedPosition = 60,
                              .HalfExpandedRatio = 0.5f,
                              .IsExpanded = isExpanded,
                              .IsHalfExpanded = !isExpanded,
                              .IsHalfExpandable = true});
    auto view = Engine::Make<UIView>();
    for (bool isLying : {true, true, false}) {  // once more when a page that lay over it has gone
      Screen::SetLandscape(isLying);
      // The drawer is at 0 while the window is wide. Were that 0 remembered as its place in the
      // second wide round, it could not return to 60 or 400 once upright.
      UseDrawer(*view, {.OwnDrawer = drawer}).Close();
      EXPECT_EQ(drawer->Translation(), isLying ? 0 : isExpanded ? 60 : 400);
    }
    root.Clear();
  }
}

TEST_F(BottomDrawerTest, ComesUpInAWindowThatTakesAnotherSizeMeanwhile) {
  auto drawer = MakeDrawer({.HalfExpandedHeight = 180, .IsHalfExpanded = true, .IsHalfExpandable = true});
  drawer->HalfExpandedRatio = 0;
  drawer->Collapse(false);
  frames.Run(2);
  drawer->Style().SetHeight(600);
  frames.Run(2);
  drawer->HalfExpand(true);
  frames.Run(2);
  EXPECT_EQ(drawer->State(), DrawerState::Settling);
  // The goal has to be worked out anew on the way: 700 - 180 = 520, where the height at the start
  // would have given 600 - 180 = 420.
  drawer->Style().SetHeight(700);  // and on its way
  frames.Run(30);
  EXPECT_EQ(drawer->State(), DrawerState::HalfExpanded);
  EXPECT_FLOAT_EQ(drawer->Translation(), 700 - 180);
}

TEST_F(BottomDrawerTest, GlidesAndIsCaughtAgain) {
  auto drawer = MakeDrawer(
      {.HalfExpandedRatio = 0.5f, .IsExpanded = true, .IsHalfExpandable = true, .HasInertia = true});
  Release(*drawer, 100, 300);
  frames.Run(5);
  EXPECT_GT(drawer->Translation(), 110);
  frames.Run(300);
  EXPECT_EQ(drawer->State(), DrawerState::HalfExpanded);

  drawer->Collapse(true);
  drawer->Collapse(true);
  frames.Run(4);
  const float place = drawer->Translation();
  int collapsed = 0;
  auto counting = drawer->OnCollapse.Add([&] { ++collapsed; });
  // Caught on its way down and lifted by 100, it goes back to the half stop, and the collapse that
  // was under way must not be reported.
  Release(*drawer, place - 100, 0);
  frames.Run(30);
  EXPECT_EQ(drawer->State(), DrawerState::HalfExpanded);
  EXPECT_EQ(collapsed, 0);

  drawer->IsDraggable = false;  // no finger holds it up then
  // The counter is still 0 here, so the 1 at the end comes from this collapse, which the gesture
  // did not stop.
  drawer->Collapse(true);
  frames.Run(4);
  Release(*drawer, drawer->Translation(), 0);
  frames.Run(30);
  EXPECT_EQ(collapsed, 1);
}

TEST_F(BottomDrawerTest, ItsListScrollsWhileItIsUp) {
  const auto [drawer, list] =
      MakeSheet({.HalfExpandedRatio = 0.5f, .IsExpanded = true, .IsHalfExpandable = true, .ShouldSnapToTop = true});

  Drag({200, 600}, {200, 400});  // up: there is more to see
  frames.Run(120);
  EXPECT_GT(list->Value(), 150);
  EXPECT_EQ(drawer->Translation(), 0);

  list->SetValue(0);
  // The last argument keeps the finger down, so that the drawer is measured before it can settle.
  Drag({200, 200}, {200, 300}, 10, false);  // down from the beginning: the drawer comes along
  EXPECT_NEAR(drawer->Translation(), 100, 10);
  EXPECT_EQ(list->Value(), 0);
  // The fixture's own Release hides the inherited one, hence the class name.
  TouchTest::Release({200, 300});
  frames.Run(60);

  drawer->HalfExpand(false);
  Drag({200, 700}, {200, 300});  // the drawer comes up; then its list is free for the wheel, too
  frames.Run(60);
  EXPECT_EQ(drawer->State(), DrawerState::Expanded);
  list->SetValue(50);
  EXPECT_EQ(list->Value(), 50);

  Release(*drawer, 100, 0);  // by what stands beside the list
  frames.Run(30);
  EXPECT_EQ(drawer->State(), DrawerState::Expanded);
  EXPECT_EQ(drawer->Translation(), 0);
  UIScrollView::TouchBehaviour = TouchScrollBehavior::None;
}

TEST_F(BottomDrawerTest, ItsListGlidesOnAndIsStoppedByATouch) {
  const auto [drawer, list] =
      MakeSheet({.HalfExpandedRatio = 0.5f, .IsHalfExpanded = true, .IsHalfExpandable = true, .HasInertia = true});
  int pressed = 0;
  BindPress(*list->ContentContainer().Children().front(), [&] { ++pressed; });
  drawer->HalfExpand(false);
  Drag({200, 700}, {200, 500}, 5);
  // The finger went up by 200 while the drawer had 400 to go; its speed carries it the rest of the
  // way and then passes to the list.
  frames.Run(15);
  EXPECT_EQ(drawer->Translation(), 0);
  const float value = list->Value();
  EXPECT_GT(value, 0);
  frames.Run();
  EXPECT_GT(list->Value(), value);
  // The touch that stops the glide must not count as a press on the content below it.
  Tap({200, 400});
  const float stopped = list->Value();
  frames.Run(30);
  EXPECT_EQ(list->Value(), stopped);
  EXPECT_EQ(pressed, 0);
  UIScrollView::TouchBehaviour = TouchScrollBehavior::None;
}

TEST_F(BottomDrawerTest, GlidesOnWhenItsListIsBackAtTheBeginning) {
  const auto [drawer, list] =
      MakeSheet({.HalfExpandedRatio = 0.5f, .IsExpanded = true, .IsHalfExpandable = true, .HasInertia = true});
  // Of the 200 units that the finger goes down, 50 bring the list back to its beginning and the
  // rest pull the drawer, which glides on to 400.
  list->SetValue(50);
  Drag({200, 200}, {200, 400}, 5);
  frames.Run(300);
  EXPECT_EQ(drawer->State(), DrawerState::HalfExpanded);
  EXPECT_EQ(drawer->Translation(), 400);
  UIScrollView::TouchBehaviour = TouchScrollBehavior::None;
}

TEST_F(BottomDrawerTest, WhatLiesBelowTheFingerStaysThere) {
  const auto [drawer, list] = MakeSheet({.ExpandedPosition = 60, .HalfExpandedRatio = 0.5f, .IsHalfExpanded = true,
                                         .IsHalfExpandable = true, .ShouldSnapToTop = true}, 740);
  drawer->HalfExpand(false);
  // Where the content's upper edge stands, whichever of the two moves. It starts at 400; with the
  // finger gone from 700 to 200 it should be near -100, the drawer having stopped at 60 and the
  // list having scrolled by 160.
  const auto place = [&] { return drawer->Translation() - list->Value(); };

  float y = 700;
  const auto move = [&](float to) {
    // Goes 5 units a frame. A target has to lie within 1 of such a step, as the multiples of 100
    // do; for 702 the finger would swing between 700 and 705 without end.
    while (std::abs(to - y) > 1) {
      y += std::copysign(5.0f, to - y);
      input.FingerMove(0, At({200, y}));
      frames.Run();
    }
  };
  const float start = place();
  input.FingerDown(0, At({200, y}));
  for (float to : {500, 200, 300, 600, 200}) {  // the drawer comes up, its list scrolls, and all of it back
    move(to);
    EXPECT_NEAR(place(), start + to - 700, 20) << to;  // it begins after a few units, and turns likewise
  }
  const float before = place();
  TouchTest::Release({200, 200});
  EXPECT_GT(place(), before - 250);  // it glides on from where it was
  frames.Run(200);
  EXPECT_EQ(drawer->State(), DrawerState::Expanded);

  list->SetValue(400);
  Drag({200, 300}, {200, 500});  // down, but not to the beginning
  frames.Run(60);
  EXPECT_EQ(drawer->Translation(), 60);
  EXPECT_LT(list->Value(), 210);

  list->SetValue(0);
  list->ScrollToOffset(0, 1);  // what moves belongs to the finger at once
  input.FingerDown(0, At({200, 300}));
  frames.Run();
  input.FingerMove(0, At({200, 450}));  // all of the way lies in one slow frame
  input.FingerUp(0, At({200, 450}));
  frames.Run(60);
  EXPECT_EQ(drawer->State(), DrawerState::HalfExpanded);
  UIScrollView::TouchBehaviour = TouchScrollBehavior::None;
}

TEST_F(BottomDrawerTest, LeavesAFingerAloneThatHoldsAButton) {
  const auto [drawer, list] = MakeSheet({.HalfExpandedRatio = 0.5f, .IsExpanded = true, .IsHalfExpandable = true});
  auto button = UIView::Instantiate<UITouchAndHoldButton>();
  list->ContentContainer().Children().front()->Add(button);
  int held = 0;
  auto holding = button->OnTouchAndHold.Add([&] { ++held; });
  frames.Run(2);
  const Vector2 place = button->WorldBound().Center();
  // First the finger rests for 30 frames, so the button has it and the drawer stays at 0 though
  // the finger then moves by 40. The second time it moves after one frame: the drawer follows, and
  // the count stays at 1 because the button does not fire again.
  for (bool rests : {true, false}) {
    input.FingerDown(0, At(place));
    frames.Run(rests ? 30 : 1);
    for (int i = 1; i <= 20; ++i) {
      input.FingerMove(0, At(place + Vector2{0, 2.0f * i}));
      frames.Run();
    }
    frames.Run(100);
    EXPECT_EQ(held, 1);
    EXPECT_EQ(drawer->Translation() == 0, rests);
    TouchTest::Release(place + Vector2{0, 40});
    frames.Run(60);
  }
  UIScrollView::TouchBehaviour = TouchScrollBehavior::None;
}

}  // namespace Vaziza::UI
