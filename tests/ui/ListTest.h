/*
 * Sets up a scrolling area and plays touches on it frame by frame, so that speeds come out as a
 * view would measure them. A gesture is Down, then Pull, then Up.
 */
#pragma once
#include "ui/TouchTest.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

// 400 x 800 units for things that scroll, and fingers that take their time.
class ListTest : public TouchTest {
 protected:
  ListTest() {
    UIScrollView::TouchBehaviour = TouchScrollBehavior::Elastic;
    screen = Engine::Make<Engine::VisualElement>();
    screen->Style().SetPosition(Engine::Position::Absolute);
    screen->Style().SetWidth(400);
    screen->Style().SetHeight(800);
    root.Add(screen);
    frames.Run();
  }
  // The behaviour is static and would carry over into other tests.
  ~ListTest() override { UIScrollView::TouchBehaviour = TouchScrollBehavior::None; }

  static Ref<Engine::VisualElement> MakeBox(float width, float height) {
    auto box = Engine::Make<Engine::VisualElement>();
    box->Style().SetWidth(width);
    box->Style().SetHeight(height);
    // Keeps its size when the boxes together outgrow the parent; otherwise there would be nothing
    // to scroll.
    box->Style().SetFlexShrink(0);
    return box;
  }
  // Rounds up, so 0.51 seconds are 31 frames, but a tiny rounding error above a whole number adds
  // none.
  void Run(double seconds) { frames.Run(static_cast<int>(std::ceil(seconds * 60 - 1e-6))); }

  // Each takes one frame.
  void Down(Vector2 place, int finger = 0) {
    input.FingerDown(finger, At(place));
    frames.Run();
  }
  void Move(Vector2 place, int finger = 0) {
    input.FingerMove(finger, At(place));
    frames.Run();
  }
  void Up(Vector2 place, int finger = 0) {
    input.FingerUp(finger, At(place));
    frames.Run();
  }
  // Moves the finger that is down, at an even speed.
  void Pull(Vector2 from, Vector2 to, double seconds) {
    // 0.1 seconds give six moves, the last exactly at the end point; even the shortest pull makes
    // one.
    const int count = std::max(1, static_cast<int>(std::lround(seconds * 60)));
    for (int i = 1; i <= count; ++i) Move(Lerp(from, to, static_cast<float>(i) / static_cast<float>(count)));
  }
  void Swipe(Vector2 from, Vector2 to, double seconds) {
    Down(from);
    Pull(from, to, seconds);
    Up(to);
  }

  Ref<Engine::VisualElement> screen;
};

}  // namespace Vaziza::UI
