/*
 * Offers a simulated phone screen as an object that a test can own, with the touch and gesture
 * modules loaded and no style sheets or texts. Each basic finger call queues one event and runs
 * one frame, and the longer gestures are made up of these calls. Durations are turned into frames
 * at sixty a second, so a gesture's speed follows from its length and its seconds.
 */
#pragma once
#include "app/input/GestureManager.h"
#include "app/input/TouchManager.h"
#include "core/ModuleLoader.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "support/AsyncFrames.h"

namespace Vaziza::UI {

// A phone's screen of 400 x 800 units with fingers on it. Nothing is drawn.
class TouchedViews {
 public:
  TouchedViews() {
    frames.loop.DrawEvery(std::numeric_limits<int>::max());
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<TouchManager>());
    all.push_back(std::make_unique<GestureManager>());
    _modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Await([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); });
    frames.loop.InsertBefore(Engine::Phase::Input, "Interface", "Input", [this] { input.NextFrame(); }).Keep();
    frames.Run(2);
  }
  ~TouchedViews() {
    // The panel is emptied while the modules are still there for its elements.
    panel->VisualTree()->Clear();
    Await([this](Ref<AsyncContext>) { return _modules->UnloadModulesAsync(); });
  }
  Engine::VisualElement& Root() { return *panel->VisualTree(); }
  // Rounds up, so 0.5 seconds are 30 frames and 0.51 seconds are 31. The tiny amount taken off
  // keeps a product that lies a hair above a whole number from costing another frame.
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
  void Tap(Vector2 place) {
    Down(place);
    Up(place);
  }
  // Moves the finger that is down, at an even speed.
  void Drag(Vector2 from, Vector2 to, double seconds) {
    // At least one move, so that even a drag of no time arrives. For 0.1 seconds there are 6
    // moves, the last exactly at the end; they are all made by finger 0.
    const int count = std::max(1, static_cast<int>(std::lround(seconds * 60)));
    for (int i = 1; i <= count; ++i) Move(Lerp(from, to, static_cast<float>(i) / static_cast<float>(count)));
  }
  void Hold(double seconds) {  // without moving
    Run(seconds);
  }
  // Down and up take a frame each besides the drag, so 0.1 seconds come to 8 frames.
  void Swipe(Vector2 from, Vector2 to, double seconds) {
    Down(from);
    Drag(from, to, seconds);
    Up(to);
  }
  // Places count from the top, display points from the bottom: (10, 50) becomes (10, 750).
  static Engine::DisplayPoint At(Vector2 place) { return {place.x, 800 - place.y}; }

  AsyncFrames frames;
  Engine::InputQueue input;

 private:
  void Await(std::function<Task<>(Ref<AsyncContext>)> work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  Engine::ManualWindow _window{{400, 800}, 1};
  // Takes the loop, the window and the queue, which therefore have to be declared above it.
  Engine::Interface _interface{frames.loop, _window, input};

 public:
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());

 private:
  std::unique_ptr<ModuleLoader> _modules;
};

}  // namespace Vaziza::UI
