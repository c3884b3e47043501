/*
 * Plays fingers, clicks and keys into an input queue and checks which gesture events reach which
 * elements. The fixture loads the touch, gesture and input modules into a simulated frame loop,
 * where input pushed by a test is handled when frames are next run, with a length that the test
 * chooses. Recognizers on the elements turn it into events, whose names are collected in one
 * string that TakeLog() returns and empties. Many tests are about clicks in quick succession,
 * where something else has appeared under the pointer since the first one. Their results depend on
 * the simulated time between clicks, so the lengths of frames are part of each case.
 */
#include "core/ModuleLoader.h"
#include "device/Taptic.h"
#include "device/gestures/DoubleClickable.h"
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureManager.h"
#include "device/gestures/Gestures.h"
#include "device/gestures/ScrollViewHaptics.h"
#include "device/input/InputManager.h"
#include "device/input/InputSignals.h"
#include "engine/EngineLog.h"
#include "engine/ui/EditOverlay.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

// Claims the touches once they have moved, or at once.
struct PullGesture : Gesture {
  explicit PullGesture(float distance) : distance(distance) {}
  GesturePriority Priority() const override { return GesturePriority::AlmostHighest; }
  GestureState Update(GestureUpdatePhase, const Touch* primary, Touches) override {
    if (!primary) return GestureState::Ignore;
    // With a distance of 0 the length is never below it, so the touch is claimed at once. Until
    // then the state stays as it was.
    return Length(primary->Position() - primary->InitialPosition()) < distance ? State() : GestureState::Tracking;
  }
  void Cancel() override { ++cancelled; }
  float distance;
  int cancelled = 0;
};

// Throws on each update, to show that the other gestures still get their turn.
struct BrokenGesture : Gesture {
  GestureState Update(GestureUpdatePhase, const Touch*, Touches) override { throw Error("broken"); }
};

// A screen of 400 x 300 units, two pixels each.
class Gestures : public testing::Test {
 protected:
  Gestures() {
    frames.loop.DrawEvery(INT_MAX);  // there is nothing to draw on
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<TouchManager>());
    all.push_back(std::make_unique<GestureManager>());
    all.push_back(std::make_unique<InputManager>());
    modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Run([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); });
    element = AddBox(*panel->VisualTree(), {100, 100, 100, 100});
    // Moves the queue on by one frame in each input phase, so what a test has pushed is seen in
    // the next frame it runs.
    frames.loop.InsertBefore(Engine::Phase::Input, "Interface", "Input", [this] { input.NextFrame(); }).Keep();
    frames.Run(2);
  }
  // Unloading is a task that needs frames, so it happens here while the loop, the window and the
  // panel still exist.
  ~Gestures() override {
    Run([this](Ref<AsyncContext>) { return modules->UnloadModulesAsync(); });
  }
  // Starts the work and runs frames until it is completed, as the work can't go on while the test
  // itself blocks. It fails the test if the frames run out first.
  void Run(std::function<Task<>(Ref<AsyncContext>)> work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  // The place is relative to the parent: {20, 20, 50, 50} in the element at 100, 100 covers 120 to
  // 170 on the screen. A box added later lies above its earlier siblings.
  static Ref<Engine::VisualElement> AddBox(Engine::VisualElement& parent, const Rect& place) {
    auto box = Engine::Make<Engine::VisualElement>();
    box->Style().SetPosition(Engine::Position::Absolute);
    box->Style().SetLeft(place.x);
    box->Style().SetTop(place.y);
    box->Style().SetWidth(place.width);
    box->Style().SetHeight(place.height);
    parent.Add(box);
    return box;
  }
  // Each gesture gets a recognizer of its own, so gestures added by separate calls compete across
  // recognizers. The local reference ends here, which leaves the recognizer to the element it is
  // attached to.
  template <class G, class... A>
  Ref<G> Add(Engine::VisualElement& to, A... arguments) {
    auto gesture = std::make_shared<G>(arguments...);
    auto recognizer = std::make_shared<GestureRecognizer>();
    recognizer->Add(gesture);
    recognizer->AttachTo(to);
    return gesture;
  }
  // Events that have a Cancelled member get "cancelled" or "done" after the name, which is decided
  // at compile time. An empty name therefore logs just "done " or "cancelled ".
  template <class E>
  void Log(Engine::VisualElement& from, std::string name) {
    from.RegisterCallback<E>([this, name = std::move(name)](E& event) {
      log += name;
      if constexpr (requires { event.Cancelled; }) log += event.Cancelled ? "cancelled" : "done";
      log += " ";
    }).Keep();
  }
  std::string TakeLog() { return std::exchange(log, {}); }
  // From units with the origin at the top to pixels with the origin at the bottom: (10, 20)
  // becomes (20, 560).
  static Engine::DisplayPoint At(float x, float y) { return {x * 2, 600 - y * 2}; }
  void Down(float x, float y, int finger = 0) { input.FingerDown(finger, At(x, y)); }
  void Move(float x, float y, int finger = 0) { input.FingerMove(finger, At(x, y)); }
  void Up(float x, float y, int finger = 0) { input.FingerUp(finger, At(x, y)); }

  // One of several in quick succession, and what it did.
  std::string Click(int number, float y = 150, double secondsEach = 1 / 60.0) {
    // The first click of a series waits until it can't belong to the one before. The other numbers
    // change nothing here and only tell the reader which click it is.
    if (number == 1) frames.Run(1, Engine::DoubleClickTime);
    for (auto kind : {Engine::PointerInput::Down, Engine::PointerInput::Up}) {
      // The time at which the next frame will read the event, since that frame moves the clock on
      // by the same amount. Down and up take one frame each.
      const double readAt = Clock::Current().Seconds() + secondsEach;
      input.Push(Engine::PointerInput{.kind = kind, .position = At(150, y), .time = readAt});
      frames.Run(1, secondsEach);
    }
    return TakeLog();
  }

  AsyncFrames frames;
  Engine::ManualWindow window{{800, 600}, 2};
  Engine::InputQueue input;
  // Takes references to the loop, the window and the queue, so it has to be declared after them.
  Engine::Interface interface{frames.loop, window, input};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  std::unique_ptr<ModuleLoader> modules;
  Ref<Engine::VisualElement> element;
  std::string log;
};

}  // namespace

// Each entry is the id of a touch, the number of its phase, and a star for the primary touch. Ids
// are one above the number of the finger: the second finger is touch 2.
TEST_F(Gestures, TouchesAreFollowedInUnits) {
  auto& touches = *TouchManager::Instance();
  std::vector<std::string> seen;
  auto listening = touches.TouchesUpdated.Add([&](const Touch* primary, Gesture::Touches all) {
    for (auto* touch : all) {
      seen.push_back(fmt::format("{}:{}{}", touch->Id(), int(touch->GetPhase()), touch == primary ? "*" : ""));
    }
  });
  Down(10, 20);
  frames.Run();
  Down(30, 40, 1);
  frames.Run();
  EXPECT_EQ(touches.PrimaryTouch()->Position(), (Vector2{10, 20}));
  EXPECT_EQ(touches.GetTouch(2)->Position(), (Vector2{30, 40}));
  Up(10, 20);
  frames.Run();
  // The primary touch isn't handed on to the finger that is left. The tap count still covers both
  // fingers, and reading it sets it to zero.
  EXPECT_EQ(touches.PrimaryTouch(), nullptr);
  EXPECT_EQ(touches.Count(), 1);
  EXPECT_EQ(touches.GetAndResetTapCount(), 2);
  EXPECT_EQ(touches.GetAndResetTapCount(), 0);
  EXPECT_EQ(seen, (std::vector<std::string>{"1:1*", "1:1*", "2:1", "1:5*", "2:1", "1:3*", "2:1", "1:3*", "2:5"}));
  input.ReleaseAll();
  frames.Run();
  touches.AddPrimaryTouch(Touch::Phase::Began, At(1, 2));  // of which no more is heard
  seen.clear();
  frames.Run();
  EXPECT_EQ(seen, std::vector<std::string>{"1:4*"});
}

TEST_F(Gestures, TouchesKnowTheirVelocityAndOrigin) {
  auto& touches = *TouchManager::Instance();
  Down(10, 50);
  frames.Run(1, 0.01);
  for (int i = 1; i <= 30; ++i) {
    // One unit in 0.01 seconds is 100 a second, then two units are 200. Between the 15th and the
    // 16th step it jumps from 25 to 42, so the expected 200 also shows that older steps no longer
    // count.
    Move(10 + static_cast<float>(i) * (i <= 15 ? 1 : 2), 50);  // then twice as fast
    frames.Run(1, 0.01);
  }
  EXPECT_NEAR(touches.PrimaryTouch()->Velocity().x, 200, 0.1);
  EXPECT_NEAR(touches.PrimaryTouch()->Velocity().y, 0, 0.01);
  EXPECT_EQ(touches.PrimaryTouch()->InitialPosition(), (Vector2{10, 50}));
  frames.Run();
  EXPECT_EQ(touches.PrimaryTouch()->Velocity(), Vector2());  // it stands still
  // From 70 to 120 in 0.2 seconds would be 250 a second, and from 120 to 220 it is 500. Only the
  // last step may count when frames are this slow.
  for (float x : {120, 220}) {
    Move(x, 50);
    frames.Run(1, 0.2);
  }
  EXPECT_NEAR(touches.PrimaryTouch()->Velocity().x, 500, 0.1);
  Up(220, 50);
  frames.Run();
  Down(10, 50);
  Move(60, 50);
  frames.Run(1, 0.1);  // all of it within a slow one
  EXPECT_NEAR(touches.PrimaryTouch()->Velocity().x, 500, 0.1);
}

TEST_F(Gestures, TapsAreShortAndStay) {
  Add<TapGesture>(*element);
  Log<TapEvent>(*element, "tap");
  // Nothing is ever logged by this one, as the event must not go on to the parent.
  Log<TapEvent>(*panel->VisualTree(), "above");
  auto tap = [this](Vector2 to, double seconds, int fingers = 1) {
    for (int i = 0; i < fingers; ++i) Down(150, 150, i);
    if (seconds > 0) frames.Run(1, 0.01);
    Move(to.x, to.y);
    if (seconds > 0) frames.Run(1, seconds);
    for (int i = fingers; i-- > 0;) Up(to.x, to.y, i);
    frames.Run();
    frames.Run();
    return TakeLog();
  };
  // A finger may stray by 4 units but not by 5, and may stay for 0.15 seconds but not for 0.2. A
  // second finger spoils the tap, however short it is.
  EXPECT_EQ(tap({154, 150}, 0.15), "tap ");
  EXPECT_EQ(tap({155, 150}, 0.15), "");
  EXPECT_EQ(tap({150, 150}, 0.2), "");
  EXPECT_EQ(tap({150, 150}, 0.1, 2), "");
  EXPECT_EQ(tap({150, 150}, 0), "tap ");  // all in one frame

  Down(150, 150);
  frames.Run();
  Up(150, 150);
  frames.Run(1, 0.5);  // a slow one, in which it may have gone at once
  EXPECT_EQ(TakeLog(), "tap ");
  // The finger was still there 0.1 seconds after it was first seen. The slow frame in which it
  // goes isn't held against it, although both together exceed the limit.
  Down(150, 150);
  frames.Run(2, 0.1);
  Up(150, 150);
  frames.Run(1, 0.15);
  EXPECT_EQ(TakeLog(), "tap ");
}

TEST_F(Gestures, PressesEndOnTheElement) {
  Add<PressGesture>(*element);
  Log<PressEvent>(*element, "press");
  auto press = [this](float x) {
    Down(150, 150);
    frames.Run(5, 0.1);
    Up(x, 150);
    frames.Run(1, 0.1);
    return TakeLog();
  };
  // The element reaches from 100 to 200, so 190 is still on it and 210 isn't. Half a second of
  // holding doesn't matter to a press.
  EXPECT_EQ(press(190), "press ");
  EXPECT_EQ(press(210), "");

  // It slides away in the very frame in which a finger went down and up.
  auto sliding = frames.loop.Add(Engine::Phase::Update, "Slide", [this] { element->Style().SetTranslate(Engine::Translate{500, 0}); });
  Down(150, 150);
  Up(150, 150);
  frames.Run();
  EXPECT_EQ(TakeLog(), "press ");
  // The callback sets the translation again in each frame, so it has to stop before the element
  // can be put back.
  sliding.Close();
  element->Style().SetTranslate(Engine::Translate{0, 0});
  frames.Run();

  element->SetEnabled(false);
  EXPECT_EQ(press(150), "");
}

// Whatever interrupts a long press, one end follows its beginning: done after the full time,
// cancelled if the finger goes early, another gesture takes over, or the element is removed.
TEST_F(Gestures, LongPressesAlwaysEnd) {
  Add<LongPressGesture>(*element);
  Log<LongPressBeganEvent>(*element, "began");
  Log<LongPressContinueEvent>(*element, ".");
  Log<LongPressEndedEvent>(*element, "");
  Down(150, 150);
  frames.Run(5, 0.11);
  EXPECT_EQ(TakeLog(), "began . . done ");
  // The press was done while the finger was still down, so lifting it logs nothing more.
  Up(150, 150);
  frames.Run();
  Down(150, 150);
  frames.Run(2, 0.1);
  Up(150, 150);
  frames.Run();
  EXPECT_EQ(TakeLog(), "began . cancelled ");

  auto pull = Add<PullGesture>(*panel->VisualTree(), 3.0f);  // of a list that the element lies in
  Down(150, 150);
  frames.Run();
  // Four units are more than the three that the pull needs, so it claims the touch and the long
  // press is cancelled. The pull itself then ends normally, without a call of Cancel().
  Move(154, 150);
  frames.Run(2);
  Up(154, 150);
  frames.Run();
  EXPECT_EQ(TakeLog(), "began . cancelled ");
  EXPECT_EQ(pull->cancelled, 0);

  Down(150, 150);
  frames.Run();
  element->RemoveFromHierarchy();
  frames.Run();
  EXPECT_EQ(TakeLog(), "began cancelled ");
}

TEST_F(Gestures, SwipesGoOneWay) {
  // The 100 is a speed in units per second. Steps of 1.5 in 0.01 seconds make 150, steps of 0.9
  // only 90. The second swipe is fast enough, but goes further down than to the right.
  Add<SwipeGesture>(*element, SwipeDirection::Right, 100.0f);
  Log<SwipeEvent>(*element, "swipe");
  auto swipe = [this](Vector2 step) {
    Vector2 at{120, 120};
    Down(at.x, at.y);
    frames.Run(1, 0.01);
    for (int i = 0; i < 5; ++i) {
      at += step;
      Move(at.x, at.y);
      frames.Run(1, 0.01);
    }
    Up(at.x, at.y);
    frames.Run(1, 0.01);
    return TakeLog();
  };
  EXPECT_EQ(swipe({1.5f, 0.5f}), "swipe ");
  EXPECT_EQ(swipe({1.5f, 2}), "");
  EXPECT_EQ(swipe({0.9f, 0}), "");
  EXPECT_EQ(swipe({-1.5f, 0}), "");
}

TEST_F(Gestures, FingersAreCounted) {
  Add<FingerCountGesture>(*element, 3);
  Log<FingerCountBegin>(*element, "begin");
  Log<FingerCountEnd>(*element, "end");
  for (int finger = 0; finger < 3; ++finger) Down(150, 150, finger);
  frames.Run(3);
  EXPECT_EQ(TakeLog(), "begin ");
  // One finger fewer ends it, even though two are still down.
  Up(150, 150, 2);
  frames.Run(2);
  EXPECT_EQ(TakeLog(), "end ");
}

TEST_F(Gestures, TellSingleFromDoubleClicks) {
  std::make_shared<DoubleClickable>(0.25)->AttachTo(*element);
  Log<SingleClickEvent>(*element, "single");
  Log<DoubleClickEvent>(*element, "double");
  Log<PostDoubleClickEvent>(*element, "more");
  auto click = [this](double pause) {
    Down(150, 150);
    Up(150, 150);
    frames.Run(1, 0.01);
    frames.Run(1, pause);
  };
  // 0.21 seconds after the click a second one could still come within the 0.25, so nothing is sent
  // yet. Another 0.06 makes it a single click.
  click(0.2);
  EXPECT_EQ(TakeLog(), "");
  frames.Run(1, 0.06);
  EXPECT_EQ(TakeLog(), "single ");
  click(0.1);
  click(0.1);
  click(0.1);
  // The second click makes it double and the third one is reported separately. No single click may
  // follow, however long it waits.
  frames.Run(3, 0.2);
  EXPECT_EQ(TakeLog(), "double more ");
}

TEST_F(Gestures, OnlyOneElementGetsThePress) {
  auto inner = AddBox(*element, {20, 20, 50, 50});
  frames.Run();
  for (auto& [box, name] : {std::pair{element, "outer"}, {inner, "inner"}}) {
    Add<PressGesture>(*box);
    Log<PressEvent>(*box, name);
  }
  // Its exception is logged once, though the press takes several frames, and the press beside it
  // on the same element still works.
  Add<BrokenGesture>(*inner);
  std::vector<std::string> errors;
  auto listening = Engine::ListenToLog([&](Engine::LogKind, std::string_view text) { errors.emplace_back(text); });
  auto press = [this] {
    Down(150, 150);
    frames.Run();
    Up(150, 150);
    frames.Run();
    return TakeLog();
  };
  EXPECT_EQ(press(), "inner ");
  EXPECT_EQ(errors, std::vector<std::string>{"Error: broken"});

  // With true, the recognizer on the root gets the press before those of the elements inside,
  // which otherwise win.
  auto first = std::make_shared<GestureRecognizer>(true);
  auto gesture = std::make_shared<PressGesture>();
  first->Add(gesture).AttachTo(*panel->VisualTree());
  Log<PressEvent>(*panel->VisualTree(), "first");
  EXPECT_EQ(press(), "first ");
  // A gesture belongs to one recognizer, so adding it to another throws.
  EXPECT_THROW(std::make_shared<GestureRecognizer>()->Add(gesture), Error);
  first->Detach();
  EXPECT_EQ(press(), "inner ");
}

TEST_F(Gestures, ADoubleClickIsForWhatWasThereAtFirst) {
  Add<PressGesture>(*element);
  Log<PressEvent>(*element, "button");
  EXPECT_EQ(Click(1) + Click(2), "button button ");
  Click(1);
  // The page is a child of the element and covers the point. A click that the page refuses might
  // fall to the button around it, so neither of them may log anything.
  const auto page = AddBox(*element, {0, 0, 400, 300});
  Add<PressGesture>(*page);
  Log<PressEvent>(*page, "page");
  frames.Run();
  EXPECT_EQ(Click(2), "") << "nor what is around it";
  EXPECT_EQ(Click(3), "") << "nor by the third of three";
  frames.Run(1, 0.45);
  EXPECT_EQ(Click(4), "page ") << "who goes on means it";
}

// Whoever clears a list quickly means each row, but a double click lets nobody in who hasn't been seen. Whoever plays in
// a world whose scripts make all of their page anew means each click. A question that looks like the one before is another.
TEST_F(Gestures, ADoubleClickIsForWhatHasTakenThePlaceOfTheFirst) {
  // Only the address matters, as a mark for the rows that belong to a world.
  const int world = 0;
  using Case = std::tuple<float, const void*, double, std::string>;
  for (auto& [height, owner, pause, presses] :
       {Case(50, nullptr, 0.22, "one two three "), Case(50, nullptr, 0.15, "one two "),
        Case(300, &world, 0.15, "one two three "), Case(300, nullptr, 0.22, "one two ")}) {
    std::vector<Ref<Engine::VisualElement>> rows;
    // The row added last lies on top, so "one" is hit first. Each press removes its row and
    // uncovers the next, so the names tell how many of the three clicks counted.
    for (std::string name : {"three", "two", "one"}) {
      // Refers to the element and not to its slot in the vector, so the callbacks can keep using
      // it when the vector grows.
      auto& row = *rows.emplace_back(AddBox(*panel->VisualTree(), {0, 0, 400, height}));
      row.SetMark(owner);
      if (owner) row.SetName(name);  // something else
      const auto button = AddBox(row, {0, 0, 400, height});
      Add<PressGesture>(*button);
      Log<PressEvent>(*button, name);
      button->RegisterCallback<PressEvent>([&row] { row.RemoveFromHierarchy(); }).Keep();
    }
    std::string pressed;
    for (int number : {1, 2, 3}) {
      frames.Run(1, pause);
      pressed += Click(number, 20, pause);  // in frames as slow: it may have come at the beginning of one
    }
    EXPECT_EQ(pressed, presses);
    for (auto& row : rows) row->RemoveFromHierarchy();
  }
}

// Whoever misses a button there taps the place, and tries again at once. What the client asks then isn't answered.
TEST_F(Gestures, ADoubleClickOnAWorldsPlaceIsForWhatItsScriptsShowThere) {
  const int world = 0;
  Add<TapGesture>(*element);
  const auto layer = AddBox(*element, {0, 50, 100, 50});
  layer->SetMark(&world);
  const auto button = AddBox(*layer, {0, 0, 100, 50});
  Add<PressGesture>(*button);
  Log<PressEvent>(*button, "pressed");
  frames.Run();
  // The layer begins at 150. The click at 148 hits only the element around it, the one at 152 the
  // button, which is another target but within the place of the same world.
  EXPECT_EQ(Click(1, 148) + Click(2, 152), "pressed ");
  Click(1, 148);
  // With a mark of its own the button no longer counts as the world's, so the same two clicks
  // press nothing.
  button->SetMark(button.get());
  EXPECT_EQ(Click(2, 152), "");
}

TEST_F(Gestures, ASecondClickCountsIfTheFirstOneDidNothing) {
  Add<PressGesture>(*element);
  Log<PressEvent>(*element, "button");
  Click(1);
  const auto cover = AddBox(*panel->VisualTree(), {0, 0, 400, 300});  // while something loads
  const auto next = AddBox(*panel->VisualTree(), {0, 0, 400, 300});
  next->SetDisplay(false);
  Add<PressGesture>(*next);
  Log<PressEvent>(*next, "next");
  frames.Run();
  // This one starts a new series and hits the cover, which does nothing. The press of the button
  // before it is too long ago to matter.
  EXPECT_EQ(Click(1), "");
  next->SetDisplay(true);
  frames.Run();
  EXPECT_EQ(Click(2), "next ");
}

// Whoever is impatient while a button waits for something.
TEST_F(Gestures, AThirdClickCountsIfOnlyAnOlderOneDidSomething) {
  Add<PressGesture>(*element);
  Click(1);
  element->RemoveFromHierarchy();
  frames.Run(1, 2);
  const auto next = AddBox(*panel->VisualTree(), {0, 0, 400, 300});
  Add<PressGesture>(*next);
  Log<PressEvent>(*next, "next");
  next->SetEnabled(false);
  frames.Run();
  // Both clicks of the new series hit a disabled button. The click that did something came more
  // than two seconds earlier, so the third one is free to press.
  EXPECT_EQ(Click(1) + Click(2), "");
  next->SetEnabled(true);
  EXPECT_EQ(Click(3), "next ");
}

// A button that goes when it is pressed may lie on a row that does something else.
TEST_F(Gestures, ADoubleClickIsNotForWhatLayBelowTheFirst) {
  const auto row = AddBox(*panel->VisualTree(), {0, 100, 400, 100});
  const auto button = AddBox(*row, {0, 0, 400, 100});
  for (auto& [box, name] : {std::pair{row, "row"}, {button, "button"}}) {
    Add<PressGesture>(*box);
    Log<PressEvent>(*box, name);
  }
  frames.Run();
  EXPECT_EQ(Click(1), "button ");
  button->RemoveFromHierarchy();
  frames.Run();
  // The row was there from the beginning, but it lay below the button that took the first click. A
  // new series reaches it.
  EXPECT_EQ(Click(2), "");
  EXPECT_EQ(Click(1), "row ");
}

TEST_F(Gestures, AThirdClickIsNotForWhatTheFirstHasUncovered) {
  Add<PressGesture>(*element);
  Log<PressEvent>(*element, "button");
  const auto dialog = AddBox(*panel->VisualTree(), {0, 0, 400, 300});
  Add<PressGesture>(*dialog);
  Log<PressEvent>(*dialog, "dialog");
  frames.Run();
  EXPECT_EQ(Click(1), "dialog ");
  dialog->RemoveFromHierarchy();
  const auto leaving = AddBox(*panel->VisualTree(), {0, 0, 400, 300});  // nothing there can be pressed any more
  frames.Run();
  EXPECT_EQ(Click(2), "");
  leaving->RemoveFromHierarchy();
  frames.Run();
  // The second click did nothing, but that doesn't free the third: the first click of the same
  // series closed the dialog and uncovered the button.
  EXPECT_EQ(Click(3), "");
  frames.Run(1, 0.45);
  EXPECT_EQ(Click(4), "button ");
}

// Two taps are a double click if they are quick, and in one place for a finger. Drags may begin anywhere at once.
TEST_F(Gestures, TapsCountAsClicks) {
  Add<PressGesture>(*element);
  const auto page = AddBox(*panel->VisualTree(), {0, 0, 400, 300});
  Add<PressGesture>(*page);
  Add<DragGesture>(*page, 5.0f);
  Log<PressEvent>(*page, "press");
  Log<DragGestureEnded>(*page, "drag ");
  struct Case {
    float x, way;  // of the second one
    double pause;
    std::string does;
  };
  // The first tap is at 150. A second one 10 units away after 0.3 seconds is a double click, and
  // the page, which wasn't there at first, gets nothing. At 30 units, or after 0.6 seconds, it is
  // a tap of its own. A drag of 50 units counts in any case.
  for (auto& [x, way, pause, does] : {Case(160, 0, 0.3, ""), Case(180, 0, 0.3, "press "), Case(160, 0, 0.6, "press "),
                                      Case(160, 50, 0.3, "drag done ")}) {
    // Hidden for the first tap, which therefore presses the element. The page appears before the
    // second one.
    page->SetDisplay(false);
    frames.Run(1, 1);
    for (float at : {150.0f, x}) {
      Down(at, 150);
      frames.Run();
      if (at == x && way > 0) Move(at + way, 150);
      frames.Run();
      Up(at == x ? at + way : at, 150);
      frames.Run();
      page->SetDisplay(true);
      frames.Run(10, pause / 10);
    }
    EXPECT_EQ(TakeLog(), does) << x << " " << pause;
  }
}

TEST_F(Gestures, ASecondClickMayTakeAwayWhatItHits) {
  Add<PressGesture>(*element);
  Click(1);
  const auto hint = AddBox(*panel->VisualTree(), {0, 0, 400, 300});
  Add<PressGesture>(*hint);
  Log<PressEvent>(*hint, "hint");
  // On its way down the event passes the root before its target, so the hint is gone before its
  // own recognizer could use the click.
  panel->VisualTree()->RegisterCallback<Engine::PointerDownEvent>([&] { hint->RemoveFromHierarchy(); },
                                                                  Engine::TrickleDown::TrickleDown).Keep();
  frames.Run();
  EXPECT_EQ(Click(2), "");
}

// Two sticks and a button over a place that turns, and a thumb that rests where nobody listens: each finger does what
// it would do alone.
TEST_F(Gestures, FingersElsewhereChangeNothing) {
  // Each letter is a place for a finger: the sticks, the button, the area that turns, and a point
  // above that area where nothing listens.
  const std::map<char, Vector2> places{
      {'l', {50, 250}}, {'r', {350, 250}}, {'b', {200, 250}}, {'p', {200, 150}}, {'-', {200, 20}}};
  element->RemoveFromHierarchy();
  const auto place = AddBox(*panel->VisualTree(), {0, 50, 400, 250});
  Add<DragPinchGesture>(*place, 5.0f);
  Log<PinchGestureBegan>(*place, "p+");
  Log<PinchGestureChanged>(*place, "p");
  Log<PinchGestureEnded>(*place, "p-");
  for (auto& [name, x] : {std::pair("l", 0.0f), {"r", 300.0f}}) {
    const auto stick = AddBox(*panel->VisualTree(), {x, 200, 100, 100});
    Add<DragGesture>(*stick, 0.0f);
    Log<DragGestureBegan>(*stick, fmt::format("{}+", name));
    Log<DragGestureChanged>(*stick, name);
    Log<DragGestureEnded>(*stick, fmt::format("{}-", name));
  }
  const auto button = AddBox(*panel->VisualTree(), {150, 200, 100, 100});
  Add<PressGesture>(*button);
  Log<PressEvent>(*button, "b");
  frames.Run();

  using Act = void (Engine::InputQueue::*)(int, Engine::DisplayPoint);
  constexpr Act down = &Engine::InputQueue::FingerDown, move = &Engine::InputQueue::FingerMove,
                up = &Engine::InputQueue::FingerUp;
  using Case = std::pair<std::string, std::string>;  // to which place each finger comes, and what that does
  // Each bar ends one of the seven steps below. In "lp" the stick begins on touch, as its distance
  // is 0, while the area waits for the finger to move by 10. In "pp" the second finger begins the
  // pinch at once, and it goes on with one finger until that is lifted too. In "ll" the stick
  // stays with the first finger.
  for (auto& [fingers, expected] :
       {Case("lr", "l+ | r+ | l | r | l-done | r | r-done | "),
        {"lp", "l+ | | l | p+ | l-done | p | p- | "},
        {"pl", "| l+ | p+ | l | p- | l | l-done | "},
        {"-r", "| r+ | | r | | r | r-done | "},
        {"r-", "r+ | | r | | r-done | | | "},
        {"-p", "| | | p+ | | p | p- | "},
        {"lb", "l+ | | l | | l-done | | b | "},
        {"bl", "| l+ | | l | b | l | l-done | "},
        {"pp", "| p+ | p | p | | p | p- | "},
        {"ll", "l+ | | | | l-done | | | "}}) {
    for (const int number : {0, 1}) {  // of the first finger: it says nothing
      std::string seen;
      // Finger, action and how far it is from its place: both go down, both move, the first is
      // lifted, the second moves on and is lifted. No finger is left for the next case.
      for (auto [finger, act, way] : {std::tuple(0, down, 0), {1, down, 0}, {0, move, 10}, {1, move, 10}, {0, up, 10},
                                      {1, move, 20}, {1, up, 20}}) {
        const Vector2 at = places.at(fingers[size_t(finger)]);
        (input.*act)(finger == 0 ? number : 1 - number, At(at.x + float(way), at.y));
        frames.Run();
        seen += TakeLog() + "| ";
      }
      EXPECT_EQ(seen, expected) << fingers << number;
    }
  }
}

TEST_F(Gestures, AFingerThatHasRestedPinchesWithAnotherAndLetsItTapAndPress) {
  auto gestures = std::make_shared<GestureRecognizer>();  // as rooms have it
  gestures->Add(std::make_shared<TapGesture>()).Add(std::make_shared<LongPressGesture>());
  gestures->Add(std::make_shared<DragPinchGesture>(5.0f)).AttachTo(*element);
  Log<TapEvent>(*element, "tap");
  const auto pressing = element->RegisterCallback<LongPressEndedEvent>([this](auto& press) {
    if (!press.Cancelled) log += "press ";
  });
  const auto pinching = element->RegisterCallback<PinchGestureChanged>([this](auto& pinch) {
    // Changes made with one finger alone are left out, so only real pinches show their scale.
    if (pinch.IsPinching) log += fmt::format("{} ", pinch.Scale);
  });
  Down(110, 150);
  frames.Run(5, 0.1);
  EXPECT_EQ(TakeLog(), "press ");
  // Five frames of 0.01 seconds are short enough for a tap, and five of 0.1 make a long press,
  // while the first finger keeps resting at 110.
  for (auto& [seconds, does] : {std::pair(0.01, "tap "), {0.01, "tap "}, {0.1, "press "}}) {
    Down(150, 150, 1);
    frames.Run(5, seconds);
    Up(150, 150, 1);
    frames.Run();
    EXPECT_EQ(TakeLog(), does);
  }
  Down(150, 150, 1);
  frames.Run();
  // The fingers were 40 units apart, from 110 to 150, and are now 80 apart, which is a scale of 2.
  Move(190, 150, 1);
  frames.Run();
  EXPECT_EQ(TakeLog(), "2 ");
}

TEST_F(Gestures, ATrackingElementHoldsThePointer) {
  auto pull = Add<PullGesture>(*panel->VisualTree(), 3.0f);
  Add<PressGesture>(*element);
  Log<PressEvent>(*element, "press");
  Down(150, 150);
  frames.Run();
  // The element holds the pointer from the touch on. When the pull claims it after 5 units, the
  // root takes the pointer over and the press is lost, and lifting the finger has to release it.
  EXPECT_TRUE(element->HasPointerCapture(Engine::FirstTouchPointer));
  Move(155, 150);
  frames.Run();
  EXPECT_TRUE(panel->VisualTree()->HasPointerCapture(Engine::FirstTouchPointer));
  Up(155, 150);
  frames.Run();
  EXPECT_EQ(panel->CapturingElement(Engine::FirstTouchPointer), nullptr);
  EXPECT_EQ(TakeLog(), "");
  EXPECT_EQ(pull->State(), GestureState::Ignore);
}

TEST_F(Gestures, ScrollingTicks) {
  int ticks = 0;
  Taptic::Vibrator = [&](HapticFeedbackType type) { ticks += type == HapticFeedbackType::Selection; };
  // The vibrator is shared by the process and refers to a local variable, so it is reset when the
  // test ends, before that variable goes.
  Connection restore([] { Taptic::Vibrator = nullptr; });
  float viewport = 400;
  std::make_shared<ScrollViewHaptics>([&] { return viewport; }, [] { return 10.0f; })->AttachTo(*element);
  auto scroll = [&](float to) { element->SendEvent(*Engine::FloatChangeEvent::GetPooled(0.0f, to)); };
  element->Style().SetHeight(80);
  frames.Run();
  // The offsets lie just around 70 and 130, on the way there and back. Six changes make three
  // ticks, so not each change gives one.
  for (float offset : {69.0f, 70.0f, 129.0f, 130.0f, 71.0f, 70.0f}) scroll(offset);
  EXPECT_EQ(ticks, 3);
  // The content is now exactly as high as the viewport, so there is nothing to scroll and even a
  // large offset must not tick.
  viewport = 49;
  element->Style().SetHeight(49);
  frames.Run();
  scroll(300);
  EXPECT_EQ(ticks, 3);
}

TEST_F(Gestures, KeysBecomeSignalsWhileTheyAreWanted) {
  int deleted = 0;
  auto listening = Signal::AddListener<Signals::EditorDelete>([&](auto&) { ++deleted; });
  auto press = [&] {
    input.Press(Engine::Key::Delete);
    frames.Run();
    return std::exchange(deleted, 0);
  };
  auto& keys = *InputManager::Instance();
  EXPECT_EQ(press(), 0);
  keys.EnableEditorInput();
  EXPECT_EQ(press(), 1);
  Engine::EditOverlay::Current().Show(element->GetPanel(), "", {}, {}, {});
  EXPECT_EQ(press(), 0) << "somebody is writing";
  Engine::EditOverlay::Current().Hide();
  // The same modules are unloaded and loaded again, so the reference to the input manager stays
  // valid. One signal per key afterwards shows that nothing is listening twice.
  Run([this](Ref<AsyncContext>) { return modules->UnloadModulesAsync(); });
  Run([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); });
  keys.EnableEditorInput();
  EXPECT_EQ(press(), 1);
  keys.DisableEditorInput();
  EXPECT_EQ(press(), 0);

  EXPECT_FALSE(keys.IsAltPressed());
  // No frame runs before the check, so the state of the key has to be known as soon as it is
  // pushed.
  input.Push(Engine::KeyInput{Engine::Key::Alt});
  EXPECT_TRUE(keys.IsAltPressed());
}

}  // namespace Vaziza
