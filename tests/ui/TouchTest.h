/*
 * Gives tests a phone's panel with the program's style sheets and its touch, gesture and
 * localization modules, all driven by a frame loop that the test moves by hand. Fingers and keys
 * put events into a queue and then run frames, since nothing reacts until the loop has taken them.
 * The constructor loads the modules before a test begins, and the destructor empties the panel
 * before it unloads them.
 */
#pragma once
#include "core/ModuleLoader.h"
#include "device/ApplicationSettings.h"
#include "device/Screen.h"
#include "device/SettingsStore.h"
#include "device/gestures/GestureManager.h"
#include "device/gestures/TouchManager.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "engine/window/Window.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::UI {

// The screen of a phone, 390 x 844 units, with fingers and a keyboard.
class TouchTest : public testing::Test {
 protected:
  TouchTest() {
    frames.loop.DrawEvery(INT_MAX);  // there is nothing to draw on
    // Set before loading, because the localization manager is among the modules. The pointer is
    // shared by the whole program and leads to a member of this fixture, so the destructor has to
    // clear it.
    Localization::LocalizationManager::SetDatabase(strings.get());
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<TouchManager>());
    all.push_back(std::make_unique<GestureManager>());
    all.push_back(std::make_unique<Localization::LocalizationManager>());
    modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); }));
    const auto styles = ApplicationSettings().styles;
    for (auto& sheet : styles) root.AddStyleSheet(Engine::StyleSheet::Load(sheet));
    Screen::SetScreenSize(*Engine::StyleSheet::Load(styles.front()), 390, 844);  // other tests have left theirs
    root.AddToClassList("lightmode");
    frames.loop.InsertBefore(Engine::Phase::Input, "Interface", "Input", [this] { input.NextFrame(); }).Keep();
  }
  ~TouchTest() override {
    // Elements go first, while the modules that they may be using are still loaded.
    root.Clear();
    Finish(Async::Run([this] { return modules->UnloadModulesAsync(); }));
    Localization::LocalizationManager::SetDatabase(nullptr);
  }
  void Finish(const Ref<AsyncContext>& context) {
    // The work advances as frames run, so this runs them until it is done. If that never happens
    // the test fails here but goes on.
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }

  // Makes an element that is as wide as the screen.
  template <class T, class... A>
  Ref<T> Add(A&&... arguments) {
    auto element = Engine::Make<T>(std::forward<A>(arguments)...);
    root.Add(element);
    frames.Run(2);
    return element;
  }

  // Panel places count from the top and display places from the bottom: (10, 44) becomes (10,
  // 800).
  static Engine::DisplayPoint At(Vector2 point) { return {point.x, 844 - point.y}; }
  void Tap(Vector2 point) {
    input.FingerDown(0, At(point));
    // Finger down and finger up fall into different frames, so that the press is seen before its
    // end.
    frames.Run();
    input.FingerUp(0, At(point));
    frames.Run(2);
  }
  // Uses the bounds of the last layout; run a frame first if the element was just added, shown or
  // moved.
  void Tap(const Engine::VisualElement& element) { Tap(element.WorldBound().Center()); }
  void Drag(Vector2 from, Vector2 to, int steps = 10, bool release = true) {
    input.FingerDown(0, At(from));
    frames.Run();
    // Begins at 1 because the finger is already at the start. Ten steps from 0 to 100 stop at 10,
    // 20 and so on, the last exactly at 100. Without the release the finger stays down, and the
    // test ends the drag with Release.
    for (int i = 1; i <= steps; ++i) {
      input.FingerMove(0, At(from + (to - from) * (static_cast<float>(i) / static_cast<float>(steps))));
      frames.Run();
    }
    if (release) Release(to);
  }
  void Release(Vector2 at) {
    input.FingerUp(0, At(at));
    frames.Run(2);
  }
  void Type(std::string text) {
    input.Push(Engine::TextInput{std::move(text)});
    frames.Run();
  }
  void Press(Engine::Key key, Engine::Modifiers modifiers = {}) {
    input.Press(key, modifiers);
    frames.Run();
  }

  // Members are built in this order and destroyed in reverse: the settings need the folder's path,
  // the interface needs the loop, window and queue above it, and the root is a reference into the
  // panel.
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  AsyncFrames frames;
  Engine::ManualWindow window{{390, 844}};
  Engine::InputQueue input;
  Engine::Interface interface{frames.loop, window, input};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  std::unique_ptr<Localization::LocalizationDatabase> strings = Localization::LocalizationDatabase::CreateForProgram();
  std::unique_ptr<ModuleLoader> modules;
  Engine::VisualElement& root = *panel->VisualTree();
};

}  // namespace Vaziza::UI
