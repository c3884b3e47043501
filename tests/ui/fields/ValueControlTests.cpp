/*
 * Checks controls that hold a value by acting on them as a finger would and comparing value, place
 * and change events. Elements go into the root, frames run so that they have a place, and taps,
 * drags or raw finger input follow. The thumbstick's directions are the finger's offset from the
 * container's centre divided by 50, half the container's width.
 */
#include "ui/TouchTest.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UITimedDelayButton.h"
#include "ui/fields/UISlider.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/fields/UIThumbstick.h"
#include "ui/images/UIProgressBar.h"

namespace Vaziza::UI {

namespace {

class ValueControls : public TouchTest {
 protected:
  static void Resize(Engine::VisualElement& element, float width, float height) {
    element.Style().SetWidth(width);
    element.Style().SetHeight(height);
  }
};

void ExpectNear(Vector2 a, Vector2 b, float tolerance = 0.001f) {
  EXPECT_LT(Length(a - b), tolerance) << fmt::format("({}, {}) is not ({}, {})", a.x, a.y, b.x, b.y);
}

}  // namespace

TEST_F(ValueControls, ASwitchTellsOfChangesOnly) {
  auto toggle = Add<UISwitchToggle>();
  std::string log;
  toggle->RegisterCallback<Engine::BoolChangeEvent>([&](Engine::BoolChangeEvent& change) {
    log += change.newValue ? "on " : "off ";
  }).Keep();
  toggle->SetValue(false);
  Tap(*toggle);
  EXPECT_TRUE(toggle->Value() && toggle->HasPseudoState(Engine::PseudoState::Checked));
  // Already on, so nothing is told. The silent step to off after it makes the next on a change
  // again, which gives the second entry of the log.
  toggle->SetValue(true);
  toggle->SetValueWithoutNotify(false);
  toggle->SetValue(true);
  EXPECT_EQ(log, "on on ");
  const Rect seen = toggle->WorldBound();
  Tap({seen.Center().x, seen.y + seen.height + 4});  // fingers are not exact
  EXPECT_FALSE(toggle->Value());
}

TEST_F(ValueControls, AProgressBarStaysWithinItsEnds) {
  auto bar = Add<UIProgressBar>();
  // NaN equals nothing, not even itself, so it has to be turned into 0 to pass the comparison.
  for (auto [given, kept] : {std::pair(1.4f, 1.0f), {-0.2f, 0.0f}, {NAN, 0.0f}, {0.25f, 0.25f}}) {
    bar->SetValue(given);
    EXPECT_EQ(bar->Value(), kept);
  }
}

TEST_F(ValueControls, ASliderHasADotForEachValueAndFollowsTheFinger) {
  auto slider = UIView::Instantiate<UISlider>();
  slider->SetLowValue(1);
  slider->SetHighValue(5);
  root.Add(slider);
  frames.Run(2);
  EXPECT_EQ(slider->Q("_dotContainer")->ChildCount(), 5);
  auto knob = [&] { return slider->Q("_knob")->WorldBound(); };
  std::string log;
  slider->RegisterCallback<Engine::IntChangeEvent>([&](Engine::IntChangeEvent& change) {
    EXPECT_EQ(change.Target(), slider);
    log += fmt::format("{} ", change.newValue);
  }).Keep();
  slider->SetValueWithoutNotify(9);
  frames.Run();
  EXPECT_EQ(slider->Value(), 5);
  EXPECT_FLOAT_EQ(knob().Max().x, 390);
  // With values from 1 to 5 the middle of the 390 units is 3, and the finger crosses 4 on its way.
  Drag(knob().Center(), {195, knob().Center().y}, 4);
  EXPECT_EQ(slider->Value(), 3);
  EXPECT_FLOAT_EQ(knob().Center().x, 195);
  EXPECT_EQ(log, "4 3 ");
  // Low and high are both 5 now, a range of zero that no position can be divided by, so the knob
  // has to stand at the left end.
  slider->SetLowValue(5);  // nothing to choose
  frames.Run();
  EXPECT_FLOAT_EQ(knob().x, 0);
}

TEST_F(ValueControls, AThumbstickComesToTheFingerAndGoesBack) {
  auto stick = Engine::Make<UIThumbstick>();
  UIView::BindHierarchy(stick.get());
  Resize(*stick, 300, 300);
  Resize(*stick->Container(), 100, 100);
  stick->Container()->Style().SetLeft(20);
  stick->Container()->Style().SetBottom(20);
  root.Add(stick);
  frames.Run(2);
  // Heights are given from the bottom, as ContainerCenter reports them, while input counts from
  // the top: at(30, 40) is the point (30, 260).
  auto at = [](float x, float y) { return Vector2{x, 300 - y}; };

  input.FingerDown(0, At(at(30, 40)));
  frames.Run();
  // The container stays inside the area, so its centre comes no closer than 50 to a side. The
  // finger is then off by (-20, -10), which gives (-0.4, -0.2).
  ExpectNear(stick->ContainerCenter(), {50, 50});
  ExpectNear(stick->MovementDirection(), {-0.4f, -0.2f});
  Release(at(30, 40));
  ExpectNear(stick->ContainerCenter(), {70, 70});
  ExpectNear(stick->MovementDirection(), {});

  Drag(at(10, 10), at(10, 10), 1, false);
  // The offset (-40, -40) gives (-0.8, -0.8), which is longer than 1 and is cut to length 1.
  ExpectNear(stick->MovementDirection(), {-0.707f, -0.707f});
  input.FingerMove(0, At(at(200, 50)));
  frames.Run();
  ExpectNear(stick->MovementDirection(), {1, 0});
  ExpectNear(stick->ContainerCenter(), {50, 50});
  stick->PreventDragging = false;
  input.FingerMove(0, At(at(290, 50)));
  frames.Run();
  // With dragging allowed, the container follows until the finger is 50 from its centre: 290 - 50
  // = 240.
  ExpectNear(stick->ContainerCenter(), {240, 50});
  ExpectNear(stick->MovementDirection(), {1, 0});
  input.FingerDown(1, At({350, 400}));  // the other hand
  frames.Run();
  input.FingerMove(0, At(at(240, 90)));
  input.FingerMove(1, At({300, 400}));
  frames.Run();
  ExpectNear(stick->MovementDirection(), {0, 0.8f});
  input.ReleaseAll();
  frames.Run(2);
  ExpectNear(stick->MovementDirection(), {});

  input.FingerDown(0, At({350, 400}));  // it was there before, and goes first
  frames.Run();
  // The container centres on this touch at 100, so the move to 80 gives -20 / 50 = -0.4.
  input.FingerDown(1, At(at(100, 50)));
  input.FingerMove(1, At(at(80, 50)));
  frames.Run();
  ExpectNear(stick->MovementDirection(), {-0.4f, 0});
  input.FingerUp(0, At({350, 400}));
  frames.Run(2);
  ExpectNear(stick->MovementDirection(), {-0.4f, 0});
  input.FingerUp(1, At(at(80, 50)));
  frames.Run();
  ExpectNear(stick->MovementDirection(), {});
}

TEST_F(ValueControls, ADelayedButtonIgnoresTheFirstSeconds) {
  auto button = Add<UITimedDelayButton>();
  Resize(*button, 200, 50);
  int presses = 0;
  BindPress(*button, [&] { ++presses; });
  frames.Run(100);
  Tap(*button);
  EXPECT_EQ(presses, 0);
  frames.Run(30);
  Tap(*button);
  EXPECT_EQ(presses, 1);
}

}  // namespace Vaziza::UI
