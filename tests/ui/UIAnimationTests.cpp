/*
 * Plays the ready-made animations on two boxes, and the inertia on a plain object, and compares
 * place, scale and opacity at chosen moments. Values read before any time has passed show that an
 * animation puts its element at the start at once. Values read after its end show where it comes
 * to rest.
 */
#include "ui/UIAnimation.h"

#include "ui/ListTest.h"

namespace Vaziza::UI {

namespace {

struct Body {
  float Place() const { return place; }
  void SetPlace(float value) {
    place = value;
    // Keeps the peak, so that going beyond a limit is still seen after the body has come back.
    furthest = std::max(furthest, value);
  }
  float place = 0, furthest = 0;
};

class Animations : public ListTest {
 protected:
  Animations() {
    screen->Add(first);
    screen->Add(second);
    frames.Run();
  }
  static float Left(const Ref<Engine::VisualElement>& element) { return element->ResolvedStyle().Translate().x; }
  static Vector3 ScaleOf(const Ref<Engine::VisualElement>& element) {
    return element->ResolvedStyle().Transform().scale.value;
  }
  Ref<Engine::VisualElement> first = MakeBox(400, 100), second = MakeBox(400, 100);
};

}  // namespace

TEST_F(Animations, BeginAtOnceAndArrive) {
  auto fade = UIAnimation::FadeIn(*first);
  // Not played yet: making the animation is enough to hide the element, so it can't flash up
  // before.
  EXPECT_EQ(first->ResolvedStyle().Transform().opacity, 0);
  fade.Play();
  Run(0.3);
  EXPECT_EQ(first->ResolvedStyle().Transform().opacity, 1);

  UIAnimation::SlideInLeft(*first).Play();
  EXPECT_EQ(Left(first), -390);
  // Arabic runs from right to left, so the same slide has to begin on the other side, at 390
  // instead of -390.
  strings->Load("ar");
  UIAnimation::SlideInLeft(*second).Play();
  EXPECT_EQ(Left(second), 390);
  strings->Load("en");
  Run(0.3);
  EXPECT_EQ(Left(first), 0);

  UIAnimation::PushLeft(first, *first, *second, 0.3f).Play();
  Run(0.1);
  EXPECT_NEAR(Left(first) + 400, Left(second), 0.01f);  // side by side
  Run(0.3);
  EXPECT_EQ(Left(second), 0);
  // The box that was pushed out ends up hidden, not merely out of sight.
  EXPECT_EQ(first->Style().Display(), Engine::DisplayStyle::None);

  UIAnimation::AnimatePopIn(*second).Play();
  EXPECT_FLOAT_EQ(ScaleOf(second).x, 0.01f);
  Run(0.6);
  EXPECT_FLOAT_EQ(ScaleOf(second).x, 1);
  UIAnimation::ClaimIndicatorBounce(*second).Play();
  Run(10);
  EXPECT_TRUE(Tween::IsAnyTweenAnimating());
  // The bounce is still going after ten seconds, so it has to be stopped by hand.
  Tween::Stop(second);
}

TEST_F(Animations, ThingsThatWereLetGoGlideOn) {
  auto body = std::make_shared<Body>();
  UIAnimation::Inertia<&Body::Place, &Body::SetPlace>(body, 0, 1000, 0.998f).Play();
  Run(0.5);
  // The speed falls to 0.998 of itself each millisecond. From 1 unit per millisecond the whole way
  // is 1 / -ln 0.998, about 499.5, of which some 316 are done after half a second.
  EXPECT_NEAR(body->place, 499.5f * (1 - std::pow(0.998f, 500.0f)), 10);
  Run(3);
  EXPECT_NEAR(body->place, 499, 0.1f);
  auto glide = [&](float start, float velocity) {
    body->furthest = 0;
    auto tween = UIAnimation::ClampedInertia<&Body::Place, &Body::SetPlace>(body, start, velocity, 0.998f, {0, 200});
    // There may be nothing to play: a start beyond the limits, or a speed of 0.5 or 0, gives no
    // tween, and the id stays 0.
    if (tween.IsValid()) tween.Play();
    Run(4);
    return tween.InstanceId() != 0;
  };
  EXPECT_TRUE(glide(0, 1000));  // a little beyond the limit
  EXPECT_GT(body->furthest, 205);
  EXPECT_LT(body->furthest, 230);
  EXPECT_FALSE(glide(250, 1000));  // it is beyond already
  EXPECT_FALSE(glide(0, 0.5f));
  EXPECT_FALSE(glide(0, 0));
}

}  // namespace Vaziza::UI
