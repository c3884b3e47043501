/*
 * Drives gestures with simulated fingers on a 400 by 400 element and checks what they report.
 * Callbacks registered on the element append the events to one text log, and the tests take that
 * log out and compare it, so an assertion covers what happened since the last one. Drags, pinches
 * and swipes are judged by the log, while presses and highlights are judged by the element's style
 * after some time has run. A callback or gesture has to be added before the fingers it should
 * notice come down.
 */
#include "core/Signal.h"
#include "core/signals/AppSignals.h"
#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/SwipeDistanceGesture.h"
#include "ui/ListTest.h"
#include "ui/PressFeedback.h"

namespace Vaziza::UI {

namespace {

class UIGestures : public ListTest {
 protected:
  UIGestures() {
    element = Engine::Make<Engine::VisualElement>();
    element->Style().SetWidth(400);
    element->Style().SetHeight(400);
    screen->Add(element);
    // Lets the new size take effect before a finger touches the element.
    frames.Run();
  }
  // Each gesture gets a recognizer of its own, so calling this twice puts two independent ones on
  // the same element. The gesture is handed back so that a test can disable it in the middle of a
  // touch.
  template <class G>
  Ref<G> Add(Ref<G> gesture) {
    auto recognizer = std::make_shared<GestureRecognizer>();
    recognizer->Add(gesture);
    recognizer->AttachTo(*element);
    return gesture;
  }
  // The callback keeps the name as a view, so it has to outlive the element; the literals passed
  // here do.
  template <class E>
  void Log(std::string_view name) {
    element->RegisterCallback<E>([this, name](E& event) {
      log += name;
      // Scale is asked for first because such events have a DeltaPosition as well and would
      // otherwise lose their scale in the text. A pinch reads "began(10,0 x1.0) ", a drag
      // "began(10,0) ", and an event with neither field just its name.
      if constexpr (requires { event.Scale; }) {
        log += fmt::format("({:.0f},{:.0f} x{:.1f})", event.DeltaPosition.x, event.DeltaPosition.y, event.Scale);
      } else if constexpr (requires { event.DeltaPosition; }) {
        log += fmt::format("({:.0f},{:.0f})", event.DeltaPosition.x, event.DeltaPosition.y);
      }
      if constexpr (requires { event.Cancelled; }) log += event.Cancelled ? "!" : "";
      log += " ";
    }).Keep();
  }
  void LogDrags() {
    Log<DragGestureBegan>("began");
    Log<DragGestureChanged>("changed");
    Log<DragGestureEnded>("ended");
  }
  // Leaves the log empty, so the next comparison starts afresh.
  std::string TakeLog() { return std::exchange(log, {}); }

  Ref<Engine::VisualElement> element;
  std::string log;
};

}  // namespace

TEST_F(UIGestures, DragsCountWhatLiesAlongTheirAxis) {
  DragGesture drag(5.0f);
  drag.Horizontal();
  // Both are 10 long. At 60 degrees 5 of it lies along the x axis and is kept without the y part;
  // at 80 degrees it is about 1.7, and the result is no movement at all.
  const Vector2 at60{std::cos(60 * DegreesToRadians) * 10, 8.66f}, at80{std::cos(80 * DegreesToRadians) * 10, 9.85f};
  EXPECT_NEAR(drag.GetDelta(at60, {}).x, 5, 0.01);
  EXPECT_EQ(drag.GetDelta(at60, {}).y, 0);
  EXPECT_EQ(drag.GetDelta(at80, {}), Vector2());
  EXPECT_LT(drag.GetDelta(-at60, {}).x, 0);
}

TEST_F(UIGestures, EveryDragThatBeginsEndsOnce) {
  LogDrags();
  const auto drag = Add(std::make_shared<DragGesture>(5.0f));
  Down({100, 100});
  // 4 is still below the 5 the gesture was made with, so nothing is reported yet.
  Move({104, 100});
  EXPECT_EQ(TakeLog(), "");
  Move({110, 100});
  Move({130, 100});
  Up({130, 100});
  // The beginning carries the whole way since the touch, 110 - 100 = 10, the change what came
  // after it, 130 - 110 = 20. The end adds no way of its own.
  EXPECT_EQ(TakeLog(), "began(10,0) changed(20,0) ended(0,0) ");

  // Within one slow frame
  Down({100, 100});
  Up({150, 100});
  EXPECT_EQ(TakeLog(), "began(50,0) ended(0,0) ");
  // The finger comes, moves and lifts before a frame runs, and still the drag has both a beginning
  // with all 50 and an end.
  input.FingerDown(0, At({100, 100}));
  input.FingerMove(0, At({150, 100}));
  input.FingerUp(0, At({150, 100}));
  frames.Run();
  EXPECT_EQ(TakeLog(), "began(50,0) ended(0,0) ");

  // A second finger makes it wait
  Down({100, 100});
  Move({110, 100});
  Down({200, 200}, 1);
  Move({150, 100});
  EXPECT_EQ(TakeLog(), "began(10,0) ");
  Up({200, 200}, 1);
  // The move to 150 went unreported while two fingers were down. It isn't lost: the next change
  // counts from the last reported place, 151 - 110 = 41.
  Move({151, 100});
  Up({151, 100});
  EXPECT_EQ(TakeLog(), "changed(41,0) ended(0,0) ");

  // Something else takes the touch, or the element goes
  Down({100, 100});
  Move({110, 100});
  // Ends the running drag as cancelled, shown by the "!", and lifting the finger adds no second
  // end. The next touch drags again without being enabled here.
  drag->SetEnabled(false);
  Up({110, 100});
  EXPECT_EQ(TakeLog(), "began(10,0) ended(0,0)! ");
  Down({100, 100});
  Move({110, 100});
  // Removing the element cancels the drag too, and the later moves of the finger leave no trace in
  // the log.
  element->RemoveFromHierarchy();
  Move({120, 100});
  Up({120, 100});
  EXPECT_EQ(TakeLog(), "began(10,0) ended(0,0)! ");
}

TEST_F(UIGestures, PinchesFollowFingersThatComeAndGo) {
  Log<PinchGestureBegan>("began");
  Log<PinchGestureChanged>("changed");
  Log<PinchGestureEnded>("ended");
  Add(std::make_shared<DragPinchGesture>(5.0f));
  Down({100, 100});
  Move({110, 100});
  EXPECT_EQ(TakeLog(), "began(10,0 x1.0) ");
  // The middle of the fingers jumps from 110 to 160, but a finger that joins only sets a new
  // starting point: no way, and scale 1.
  Down({210, 100}, 1);
  EXPECT_EQ(TakeLog(), "changed(0,0 x1.0) ");
  // The middle goes from 160 to 210, which is 50, and the distance grows from 100 to 200, which is
  // a scale of 2.
  Move({310, 100}, 1);
  EXPECT_EQ(TakeLog(), "changed(50,0 x2.0) ");
  Up({310, 100}, 1);
  frames.Run();
  Move({120, 100});
  Up({120, 100});
  EXPECT_EQ(TakeLog(), "changed(0,0 x1.0) changed(10,0 x1.0) ended(0,0 x1.0) ");

  // The first finger lifts, the other one goes on, until a third one comes
  Down({100, 100});
  // Here the second finger comes before anything has begun, so the beginning carries the 50 from
  // the first touch at 100 to the middle at 150.
  Down({200, 100}, 1);
  Up({100, 100});
  frames.Run();
  Move({220, 100}, 1);
  EXPECT_EQ(TakeLog(), "began(50,0 x1.0) changed(0,0 x1.0) changed(20,0 x1.0) ");
  Down({120, 100});
  // With the other finger at 220 the middle goes from 170 to 120 and the distance from 100 to 200,
  // hence -50 and 2.0.
  Move({20, 100});
  Up({20, 100});
  frames.Run();
  // It lifts 10 away from its last place, and that way is reported as a change before the end.
  Up({230, 100}, 1);
  EXPECT_EQ(TakeLog(), "changed(0,0 x1.0) changed(-50,0 x2.0) changed(0,0 x1.0) changed(10,0 x1.0) ended(0,0 x1.0) ");

  Down({100, 100});
  Move({110, 100});
  input.FingerMove(0, At({150, 100}));  // and lifts, within one slow frame
  Up({150, 100});
  EXPECT_EQ(TakeLog(), "began(10,0 x1.0) changed(40,0 x1.0) ended(0,0 x1.0) ");
}

TEST_F(UIGestures, WhoeverFollowsAFingerGoesAllOfItsWay) {
  // Way and End are deduced from the function that is passed, so one helper serves both FollowDrag
  // and FollowPinch.
  const auto follow = [this]<class Way, class End>(void (*follow)(Engine::VisualElement&, DragSteps<Way, End>)) {
    follow(*element, {.begin = [this](auto&) { log += "begins "; },
                      .move = [this](auto& drag) { log += fmt::format("{:.0f} ", drag.DeltaPosition.x); },
                      .end = [this](auto&) { log += "ends "; }});
  };
  const auto drag = Add(std::make_shared<DragGesture>(5.0f));
  follow(&FollowDrag);
  Down({100, 100});
  Move({110, 100});
  input.FingerMove(0, At({150, 100}));
  Up({150, 100});
  EXPECT_EQ(TakeLog(), "begins 10 40 ends ");
  Down({100, 100});
  Move({110, 100});
  drag->SetEnabled(false);  // what something else takes has no last way
  EXPECT_EQ(TakeLog(), "begins 10 ends ");
  Up({110, 100});

  // A fresh element, so that the followers and the recognizer of the old one don't write into the
  // log.
  screen->Clear();
  screen->Add(element = MakeBox(400, 400));
  frames.Run();
  Add(std::make_shared<DragPinchGesture>(5.0f));
  follow(&FollowPinch);
  // Without any move between, the way from touch to lift still arrives as one step of 50.
  Down({100, 100});
  Up({150, 100});
  EXPECT_EQ(TakeLog(), "begins 50 ends ");
  Down({100, 100});
  // The log of a pinch shows 50 when a second finger joins like this, but a follower is told 0, as
  // no finger has moved.
  Down({200, 100}, 1);  // between them is no way
  Up({200, 100}, 1);
  Up({100, 100});
  EXPECT_EQ(TakeLog(), "begins 0 ends ");
}

TEST_F(UIGestures, SwipesCountFromTheEdgeOn) {
  Log<SwipeDistanceBegan>("began");
  Log<SwipeDistanceEnded>("ended");
  Log<SwipeDistanceCanceled>("cancelled");
  Add(std::make_shared<SwipeDistanceGesture>(200.0f, *element, SwipeDirection::Right));
  // 205 from the touch reaches the 200 asked for, the 195 of the next swipe doesn't. The third is
  // 310 long but starts 80 from the left edge, so it doesn't even begin.
  Swipe({10, 100}, {215, 100}, 0.3);
  EXPECT_EQ(TakeLog(), "began ended ");
  Swipe({10, 100}, {205, 100}, 0.3);
  EXPECT_EQ(TakeLog(), "began cancelled ");
  Swipe({80, 100}, {390, 100}, 0.3);
  EXPECT_EQ(TakeLog(), "");
}

TEST_F(UIGestures, PressedElementsShrinkAndSpringBack) {
  auto scale = [&] { return element->ResolvedStyle().Transform().scale.value; };
  // The expected -0.95 shows that pressing multiplies the element's own scale instead of replacing
  // it.
  element->Style().SetScale(Engine::Scale(Vector2{-1, 1}));  // mirrored, as in lists from the right
  Add(std::make_shared<AnimatedPressAndReleaseGesture>());
  Down({100, 100});
  EXPECT_EQ(scale().y, 1);
  Run(0.3);
  EXPECT_FLOAT_EQ(scale().x, -0.95f);
  EXPECT_FLOAT_EQ(scale().y, 0.95f);
  // 500 is below the element's 400, so it springs back although the finger is still down, and
  // shrinks again once the finger returns.
  Move({100, 500});  // beside it
  Run(0.5);
  EXPECT_FLOAT_EQ(scale().x, -1);
  Move({100, 100});
  Run(0.3);
  EXPECT_FLOAT_EQ(scale().y, 0.95f);
  Down({200, 200}, 1);  // two fingers press nothing
  Run(0.5);
  EXPECT_FLOAT_EQ(scale().y, 1);
  Up({200, 200}, 1);
  Up({100, 100});

  Tap({100, 100});  // too short to be seen: shown afterwards
  float smallest = 1;
  // The dip happens at some point after the finger has gone, so the smallest scale of 30 frames is
  // kept rather than that of one moment.
  for (int i = 0; i < 30; ++i) {
    frames.Run();
    smallest = std::min(smallest, scale().y);
  }
  EXPECT_NEAR(smallest, 0.95f, 0.01f);
  EXPECT_FLOAT_EQ(scale().y, 1);
}

TEST_F(UIGestures, ElementsMayShrinkAndLightUpAtOnce) {
  Add(std::make_shared<AnimatedPressAndReleaseGesture>());
  Add(std::make_shared<AnimatedHighlightGesture>());
  Down({100, 100});
  Run(0.5);
  EXPECT_FLOAT_EQ(element->ResolvedStyle().Transform().scale.value.x, 0.95f);
  Up({100, 100});
  Run(0.5);
  EXPECT_FLOAT_EQ(element->ResolvedStyle().Transform().scale.value.x, 1);
  // Null means that no background is set on the element itself any more, so its style sheets
  // decide again.
  EXPECT_EQ(element->Style().BackgroundColor(), Engine::StyleKeyword::Null);
}

TEST_F(UIGestures, HighlightsGiveTheBackgroundBack) {
  element->Style().SetColor(Color::White());
  Add(std::make_shared<AnimatedHighlightGesture>());
  Down({100, 100});
  Run(0.2);
  EXPECT_GT(element->ResolvedStyle().Box().backgroundColor.a, 0.04f);
  Up({100, 100});
  Run(0.3);
  EXPECT_EQ(element->Style().BackgroundColor(), Engine::StyleKeyword::Null);

  // The appearance changes once under a resting finger and once while the highlight fades after
  // the lift. Both times the background has to be given up at the signal and stay so, or the old
  // colour would cover the new one.
  for (const bool isReleased : {false, true}) {  // its sheets say another colour from now on
    Down({100, 100});
    Run(0.2);
    if (isReleased) Up({100, 100});
    Signal::Dispatch(Signals::AppearanceChanged{.IsDark = true});
    EXPECT_EQ(element->Style().BackgroundColor(), Engine::StyleKeyword::Null);
    if (!isReleased) Up({100, 100});
    Run(0.1);
    EXPECT_EQ(element->Style().BackgroundColor(), Engine::StyleKeyword::Null);
  }
}

}  // namespace Vaziza::UI
