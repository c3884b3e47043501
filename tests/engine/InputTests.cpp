/*
 * Pushes touches, pointer, key and text input into an InputQueue, takes frames from it and checks
 * the touches and events that each frame lists. The first tests push by hand under a manual clock;
 * the later ones put SDL events into SDL's own queue and have a window on the offscreen driver
 * poll them, so that the translation is tested too. Touches and events show up with NextFrame,
 * whereas IsDown already follows the push. In between, two tests stand apart: one converts between
 * display and panel coordinates, the other opens addresses.
 */
#include <SDL2/SDL.h>

#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/InputQueue.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

class Input : public testing::Test {
 protected:
  // The body runs once the members exist and the destructor's body before they go, so the current
  // clock is a living object for as long as it is set.
  Input() { Clock::SetCurrent(&clock); }
  ~Input() override { Clock::SetCurrent(nullptr); }

  // The frame's touches as "finger phase x", in order.
  std::string Frame() {
    // Time passes before the queue moves on, so what was pushed since the last call lies in the
    // past of the new frame.
    clock.Advance(0.01);
    input.NextFrame();
    std::vector<std::string> touches;
    for (auto& touch : input.Touches()) {
      // Indexed by the number of the phase, so the names have to stay in the order of that enum.
      constexpr const char* names[] = {"none", "began", "moved", "ended", "canceled", "stationary"};
      touches.push_back(fmt::format("{} {} {}", touch.finger, names[static_cast<int>(touch.phase)], touch.position.x));
    }
    return fmt::format("{}", fmt::join(touches, ", "));
  }

  ManualClock clock;
  InputQueue input;
};

}  // namespace

TEST_F(Input, ListsEveryFingerInEveryFrame) {
  input.FingerDown(0, {1, 0});
  EXPECT_EQ(Frame(), "0 began 1");
  EXPECT_EQ(Frame(), "0 stationary 1");
  input.FingerDown(1, {5, 0});
  // The two moves of finger 0 become one entry, which stands where the first came and has the
  // position of the last, 3. Finger 1 is listed twice, because its move must not swallow its
  // beginning.
  input.FingerMove(0, {2, 0});
  input.FingerMove(1, {6, 0});
  input.FingerMove(0, {3, 0});
  EXPECT_EQ(Frame(), "1 began 5, 0 moved 3, 1 moved 6");
  // A move to where the finger already is does not count as one: finger 0 stays stationary at 3
  // and is listed after the finger that had something to tell.
  input.FingerMove(0, {3, 0});
  input.FingerUp(1, {6, 0});
  EXPECT_EQ(Frame(), "1 ended 6, 0 stationary 3");
  input.FingerUp(0, {3, 0});
  EXPECT_EQ(Frame(), "0 ended 3");
  EXPECT_EQ(Frame(), "");
}

TEST_F(Input, KeepsTapsWithinOneFrameApart) {
  // The same finger taps twice before any frame is taken. One frame cannot show it beginning
  // twice, so the second tap has to wait for the next.
  for (float x : {1.0f, 2.0f}) {
    input.FingerDown(0, {x, 0});
    clock.Advance(0.001);
    input.FingerUp(0, {x, 0});
  }
  // Pressed after both taps, so it must not overtake the second. It comes in the third frame, as
  // two events and without a touch.
  input.Press(Key::Enter);
  EXPECT_EQ(Frame(), "0 began 1, 0 ended 1");
  EXPECT_EQ(input.Events().size(), 2u);
  EXPECT_EQ(Frame(), "0 began 2, 0 ended 2");
  EXPECT_EQ(input.Events().size(), 2u);
  // The clock stood at 2 x 0.001 when the second tap ended, and stands at 0.022 after the two
  // frames.
  EXPECT_NEAR(input.Touches()[1].time, 0.002, 1e-9);  // when it happened, not when it was read
  EXPECT_EQ(Frame(), "");
  EXPECT_EQ(input.Events().size(), 2u);  // the key finds what the tap has opened
}

TEST_F(Input, TreatsTheMouseAsAFingerWhileItsLeftButtonIsHeld) {
  auto push = [&](PointerInput::Kind kind, float x, int button = 0) {
    input.Push(PointerInput{.kind = kind, .position = {x, 0}, .button = button});
  };
  // Neither a move with nothing held nor a button other than the left one makes a touch, but both
  // still arrive as events.
  push(PointerInput::Move, 1);
  push(PointerInput::Down, 1, 1);
  EXPECT_EQ(Frame(), "");
  EXPECT_EQ(input.Events().size(), 2u);
  push(PointerInput::Down, 1);
  // Another button that comes up must not end the touch of the left one. The mouse has the finger
  // number -1, which no real finger here uses.
  push(PointerInput::Up, 1, 1);
  EXPECT_EQ(Frame(), "-1 began 1");
  EXPECT_EQ(Frame(), "-1 stationary 1");
  push(PointerInput::Up, 1);
  EXPECT_EQ(Frame(), "-1 ended 1");
}

TEST_F(Input, CancelsWhatIsHeldWhenTheUserLeaves) {
  input.FingerDown(0, {1, 0});
  EXPECT_EQ(Frame(), "0 began 1");
  // This finger has not been in a frame yet when everything is released. It is still listed as
  // begun and then as canceled, so whoever listens gets a complete pair.
  input.FingerDown(1, {2, 0});
  input.Push(KeyInput{Key::Alt, true});
  EXPECT_TRUE(input.IsDown(Key::Alt));
  input.ReleaseAll();
  // Keys are up at once, without waiting for the next frame.
  EXPECT_FALSE(input.IsDown(Key::Alt));
  EXPECT_EQ(Frame(), "1 began 2, 0 canceled 1, 1 canceled 2");
  EXPECT_EQ(Frame(), "");
}

TEST_F(Input, PerformsEnabledActionsOncePerKeyPress) {
  int performed = 0;
  InputAction action(input, {{Key('r')}, {Key::Left, {.control = true}}});
  action.performed = [&] { ++performed; };
  auto press = [&](Key key, Modifiers modifiers = {}) {
    performed = 0;
    input.Push(KeyInput{key, true, false, modifiers});
    // Says again that the key is down while it is held, as a repeating key does. Counting it would
    // give 2 below.
    input.Push(KeyInput{key, true, true, modifiers});
    Frame();
    input.Push(KeyInput{key, false, false, modifiers});
    Frame();
    return performed;
  };
  // Actions begin disabled, so the same press counts only after SetEnabled.
  EXPECT_EQ(press(Key('r')), 0);
  action.SetEnabled(true);
  EXPECT_EQ(press(Key('r')), 1);
  EXPECT_EQ(press(Key::Left), 0);
  // The modifiers of a binding have to be held, and further ones do no harm: Shift with Control
  // performs it, while Left alone did not.
  EXPECT_EQ(press(Key::Left, {.shift = true, .control = true}), 1);
}

// In a slow frame somebody moves an avatar with the letters, then begins to write.
TEST_F(Input, SendsWhatWasTypedBeforeTheKeyOfAnActionWithoutWaitingForIt) {
  std::string sent;
  InputAction action(input, {{Key::Enter}});
  action.performed = [&] { sent += "!"; };
  action.SetEnabled(true);
  for (auto text : {"w", "h"}) {
    input.Push(KeyInput{Key(text[0])});
    input.Push(TextInput{text});
    if (*text == 'w') input.Press(Key::Enter);
  }
  // Actions are performed within NextFrame, before this loop reads the texts. If w and Enter
  // shared a frame, the result would begin with "!". So the first frame gives "w" and the second
  // gives "!" and then "h".
  for (int frame = 0; frame < 2; ++frame) {
    Frame();
    for (auto& event : input.Events()) {
      if (auto* text = std::get_if<TextInput>(&event)) sent += text->text;
    }
  }
  EXPECT_EQ(sent, "w!h");
}

TEST(InputScreenSpace, CountsFromItsThreeCorners) {
  constexpr ScreenSpace space{.displayHeight = 300, .scale = 3};
  // Displays count y from the bottom and panels from the top, in units of 3 pixels: x is 30 / 3 =
  // 10 and y is (300 - 0) / 3 = 100.
  EXPECT_EQ(space.ToPanel(DisplayPoint{30, 0}), (PanelPoint{10, 100}));
  EXPECT_EQ(space.ToDisplay(PanelPoint{10, 100}), (DisplayPoint{30, 0}));
  // Of a rectangle the other corner counts: its upper edge is at 30 + 90 = 120 on the display,
  // which makes (300 - 120) / 3 = 60 in the panel.
  EXPECT_EQ(space.ToPanel(DisplayRect{0, 30, 60, 90}), (PanelRect{0, 60, 20, 30}));
  EXPECT_EQ(space.ToDisplay(PanelRect{0, 60, 20, 30}), (DisplayRect{0, 30, 60, 90}));
  // Plain division by the size, 1 / 4 and 4 / 8. Here y is not turned over, which would give 0.
  EXPECT_EQ(ToUv({1, 4, 3, 4}, {4, 8}), (Rect{0.25f, 0.5f, 0.75f, 0.5f}));
}

TEST(InputWindow, OpensOnlyAddressesOfPagesMailAndTelephones) {
  ManualWindow window;
  // Capitals in the scheme and signs that a shell would interpret are no obstacle.
  EXPECT_TRUE(window.OpenAddress("HTTPS://example.org/?a=b&c=$(d)"));
  for (auto address : {"", "example.org", "file:///etc/passwd", "--help", "javascript:alert(1)", "https://a b"}) {
    EXPECT_FALSE(window.OpenAddress(address)) << address;
  }
  // The refused addresses have left no trace; only the first was recorded.
  EXPECT_EQ(window.opened.size(), 1u);
}

TEST(InputWindow, OpensAndIsDrawnInto) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);  // the real window, on no screen
  auto window = Window::Open("Test", {40, 30});
  InputQueue input;
  window->Poll(input);
  GraphicsDevice device(*window);
  device.Clear(Color{0, 1, 0, 1});
  auto picture = device.ReadPixels();
  device.Present();
  // A unit may be several pixels wide, so only the proportion of 4 to 3 is sure: 80 x 60 pixels
  // would do as well.
  EXPECT_EQ(picture.width * 3, picture.height * 4);
  EXPECT_EQ(window->Now().sizeInUnits, (Vector2Int{40, 30})) << "it would open like this again";
  EXPECT_EQ(picture.At(1, 2), (Color32{0, 255, 0, 255}));
}

// What has been typed since the last time, with a | for each key that the client hears of.
static std::string TakeTyped(Window& window) {
  // A new queue for each call, so nothing is left over from the last one. What the window itself
  // remembers of a composition does last from call to call.
  InputQueue input;
  window.Poll(input);
  input.NextFrame();
  std::string typed;
  for (auto& event : input.Events()) {
    if (auto* text = std::get_if<TextInput>(&event)) typed += text->text;
    if (std::holds_alternative<KeyInput>(event)) typed += "|";
  }
  return typed;
}

TEST(InputWindow, ShortcutsWriteNothingWithOtherAlphabetsEither) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto window = Window::Open("Test", {40, 30});
  window->StartTextInput({});
  for (auto held : {KMOD_LCTRL, KMOD_NONE}) {  // a shortcut, then the letter alone
    // The symbol is a Cyrillic letter and only the scancode tells that it is the C key. With
    // Control its text has to be dropped, although the letter is not a Latin one.
    SDL_Event key{.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_C, U'с', Uint16(held), 0}}};
    SDL_Event text{.text = {.type = SDL_TEXTINPUT, .text = "с"}};
    SDL_PushEvent(&key);
    SDL_PushEvent(&text);
  }
  EXPECT_EQ(TakeTyped(*window), "||с");
}

// With some input methods a key that ends a composition is heard of before the text.
TEST(InputWindow, ComposedTextsComeBeforeTheKeysThatEndThem) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto window = Window::Open("Test", {40, 30});
  window->StartTextInput({});
  // The last of the three is what the key itself writes, which is nothing for Enter.
  for (auto [code, key, own] : {std::tuple(SDL_SCANCODE_SPACE, Key::Space, " "), {SDL_SCANCODE_RETURN, Key::Enter, ""},
                               {SDL_SCANCODE_KP_5, Key(SDLK_KP_5), "5"}}) {
    SDL_Event composed{.edit = {.type = SDL_TEXTEDITING, .text = "안"}}, over{.edit = {.type = SDL_TEXTEDITING}};
    SDL_Event down{.key = {.type = SDL_KEYDOWN, .keysym = {code, SDL_Keycode(key), KMOD_NONE, 0}}};
    SDL_Event text{.text = {.type = SDL_TEXTINPUT, .text = "안"}}, character{.text = {.type = SDL_TEXTINPUT}};
    SDL_strlcpy(character.text.text, own, sizeof(character.text.text));
    SDL_PushEvent(&composed);
    SDL_PushEvent(&down);
    if (*own) SDL_PushEvent(&character);
    SDL_PushEvent(&over);
    SDL_PushEvent(&text);
    // The composed text moves ahead of the key and of the key's own character: "안| " for the space
    // bar, "안|" for Enter. The digit of the keypad arrives only as its text, "안5", without a key.
    EXPECT_EQ(TakeTyped(*window), fmt::format("안{}{}", code == SDL_SCANCODE_KP_5 ? "" : "|", own));
  }
}

// A syllable is written once the next one has begun. Whoever types fast does that and a space in one frame.
TEST(InputWindow, KeysWaitForAllThatWasComposedBeforeThem) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto window = Window::Open("Test", {40, 30});
  window->StartTextInput({});
  SDL_Event composed{.edit = {.type = SDL_TEXTEDITING, .text = "셍"}};
  SDL_PushEvent(&composed);
  EXPECT_EQ(TakeTyped(*window), "");
  SDL_Event space{.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_SPACE, SDLK_SPACE, KMOD_NONE, 0}}};
  // The key and its space come first, then both syllables. Waiting only for the first text would
  // give "세| 요", so the key is held back until the empty edit tells that the composition is over.
  for (SDL_Event event : {space,
                          SDL_Event{.text = {.type = SDL_TEXTINPUT, .text = " "}},
                          SDL_Event{.text = {.type = SDL_TEXTINPUT, .text = "세"}},
                          SDL_Event{.edit = {.type = SDL_TEXTEDITING, .text = "요"}},
                          SDL_Event{.text = {.type = SDL_TEXTINPUT, .text = "요"}},
                          SDL_Event{.edit = {.type = SDL_TEXTEDITING}}}) {
    SDL_PushEvent(&event);
  }
  EXPECT_EQ(TakeTyped(*window), "세요| ");
}

TEST(InputWindow, WhatWasComposedWhenTextInputEndedComesOnce) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto window = Window::Open("Test", {40, 30});
  window->StartTextInput({});
  SDL_Event composed{.edit = {.type = SDL_TEXTEDITING, .text = "안"}}, text{.text = {.type = SDL_TEXTINPUT, .text = "안"}};
  const auto typed = [&](SDL_Event& event) {
    SDL_PushEvent(&event);
    return TakeTyped(*window);
  };
  EXPECT_EQ(typed(composed), "");
  window->StopTextInput();
  window->StartTextInput({});
  // The input method delivers late what belonged to the ended composition, and that is left out.
  // The same text a second time is newly typed and counts.
  EXPECT_EQ(typed(text), "");
  EXPECT_EQ(typed(text), "안");

  SDL_Event elsewhere{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
  EXPECT_EQ(typed(composed), "");
  // When the focus goes, the window delivers the composed text by itself, so the input method's
  // own delivery afterwards would double it.
  EXPECT_EQ(typed(elsewhere), "안");
  EXPECT_EQ(typed(text), "");
}

TEST(InputWindow, KeysComeUpAlsoIfTheLayoutChangedMeanwhile) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto window = Window::Open("Test", {40, 30});
  InputQueue input;
  // The same physical key goes down as an a and comes up as a q. The queue is shared by both
  // rounds; if the q were taken at its word, the a would stay down for good.
  for (auto [type, letter] : {std::pair(SDL_KEYDOWN, 'a'), {SDL_KEYUP, 'q'}}) {
    SDL_Event key{.key = {.type = Uint32(type), .keysym = {SDL_SCANCODE_A, letter, KMOD_NONE, 0}}};
    SDL_PushEvent(&key);
    window->Poll(input);
    EXPECT_EQ(input.IsDown(Key('a')), type == SDL_KEYDOWN);
  }
}

}  // namespace Vaziza::Engine
