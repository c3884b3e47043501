/*
 * Runs a desktop window on SDL and translates between its world and the engine's. The constructor
 * sets up SDL, fits the window to the screen and measures it; from then on Poll drains SDL's
 * events and Handle turns them into pushes to the InputQueue or changes of _state. Poll also holds
 * keys back while an input method composes, so that its text arrives before them, and looks after
 * the processes that open addresses. SDL counts places in points from the top, the engine in
 * pixels from the bottom, so Measure has to run before any place is converted.
 */
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <SDL2/SDL.h>
#include <xcb/xcb.h>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/EngineLog.h"
#include "engine/graphics/GraphicsContext.h"
#include "engine/graphics/Picture.h"
#include "engine/window/InputQueue.h"
#include "engine/window/Window.h"
#include "engine/window/XErrors.h"

namespace Vaziza::Engine {

namespace {

constexpr int TitleBar = 30;  // about: its height is known only once there is one

[[noreturn]] void Fail(std::string_view what) { throw Error(fmt::format("{}: {}", what, SDL_GetError())); }

// How much larger than usual somebody wants everything. X scales no windows: it tells programs, which do it themselves.
float WantedSize() {
  // SDL's video has to be initialised by now, as the driver has no name before. Drivers other than
  // x11 get no enlargement here.
  if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return 1;
  const std::unique_ptr<xcb_connection_t, void (*)(xcb_connection_t*)> desktop(xcb_connect(nullptr, nullptr),
                                                                               xcb_disconnect);
  if (xcb_connection_has_error(desktop.get())) return 1;
  const auto root = xcb_setup_roots_iterator(xcb_get_setup(desktop.get())).data->root;
  const auto request =
      xcb_get_property(desktop.get(), false, root, XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING, 0, 1 << 16);
  const std::unique_ptr<xcb_get_property_reply_t, void (*)(void*)> settings(
      xcb_get_property_reply(desktop.get(), request, nullptr), std::free);
  if (!settings) return 1;
  const auto* text = static_cast<const char*>(xcb_get_property_value(settings.get()));
  for (auto line : Split({text, size_t(xcb_get_property_value_length(settings.get()))}, '\n')) {
    constexpr std::string_view fineness = "Xft.dpi:";  // dots per inch: 96 if nothing is larger
    if (!line.starts_with(fineness)) continue;
    const float dots = Parse<float>(Trim(line.substr(fineness.size()))).value_or(96);
    // Rounds to quarters and never shrinks: 120 dots give 5 / 4 = 1.25, 100 give 4 / 4 = 1, and 72
    // would give 0.75 but are raised to 1.
    return std::clamp(std::round(dots / 24) / 4, 1.0f, 4.0f);
  }
  return 1;
}

// Shortcuts are Latin letters. A keyboard that can't write one, a Russian one say, has it where English ones do.
SDL_Keycode Latin(const SDL_Keysym& pressed) {
  const bool isLatin = pressed.sym >= SDLK_a && pressed.sym <= SDLK_z;
  if (isLatin || pressed.scancode < SDL_SCANCODE_A || pressed.scancode > SDL_SCANCODE_Z) return pressed.sym;
  const SDL_Keycode letter = SDLK_a + (pressed.scancode - SDL_SCANCODE_A);
  // The place counts only if no key of the layout writes the letter. On a Russian one the key at S
  // gives s; on a French one the key at M stays a comma, since m is elsewhere.
  return SDL_GetScancodeFromKey(letter) == SDL_SCANCODE_UNKNOWN ? letter : pressed.sym;
}

Key ToKey(SDL_Keycode code) {
  switch (code) {
    case SDLK_KP_ENTER: return Key::Enter;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_PAGEUP: return Key::PageUp;
    case SDLK_PAGEDOWN: return Key::PageDown;
    case SDLK_INSERT: return Key::Insert;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT: return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL: return Key::Control;
    case SDLK_LALT:
    case SDLK_RALT: return Key::Alt;
    case SDLK_LGUI:
    case SDLK_RGUI: return Key::Super;
    case SDLK_APPLICATION: return Key::Menu;
    case SDLK_AC_BACK: return Key::Back;
    default: break;
  }
  if (code >= SDLK_F1 && code <= SDLK_F12) return static_cast<Key>(static_cast<int>(Key::F1) + code - SDLK_F1);
  // Codes without the mask are characters, which Key numbers alike; those with it, such as the
  // digits of the number pad, have no Key here.
  return code & SDLK_SCANCODE_MASK ? Key::None : static_cast<Key>(code);
}

// SDL numbers left 1, middle 2 and right 3; middle is 2 here as well and passes through with the
// further ones.
int ToButton(int button) { return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : button; }

Modifiers ToModifiers(int state) {
  return {(state & KMOD_SHIFT) != 0, (state & KMOD_CTRL) != 0, (state & KMOD_ALT) != 0, (state & KMOD_GUI) != 0};
}

bool Writes(Key key) { return key >= Key::Space && key < Key::Left && key != Key::Delete; }
bool MayWrite(Key key) { return key == Key::None || Writes(key); }  // those of the number pad are none

std::string CharacterOf(Key key, Modifiers held) {  // none if only the keyboard's layout would know
  if (!Writes(key) || held.control || held.alt || held.super) return "";
  std::string text;
  AppendCodePoint(text, char32_t(key));
  if (!held.shift) return text;
  // Shift on a letter gives its capital, a to A. On 1 it may give any sign, so an unchanged
  // character yields nothing.
  const auto capital = ToUpper(text);
  return capital == text ? "" : capital;
}

std::string Take(char* text) {  // SDL's texts are ours to free
  std::string result = text ? text : "";
  SDL_free(text);
  return result;
}

// Draws into the window without owning it, so it has to be destroyed first.
class SdlContext final : public GraphicsContext {
 public:
  explicit SdlContext(SDL_Window* window) : _window(window), _context(SDL_GL_CreateContext(window)) {
    if (!_context) Fail("the graphics device cannot draw into the window");
    SDL_GL_SetSwapInterval(1);
  }
  ~SdlContext() override { SDL_GL_DeleteContext(_context); }
  bool HasDisplay() const override { return true; }
  void Present() override { SDL_GL_SwapWindow(_window); }

 private:
  SDL_Window* _window;
  SDL_GLContext _context;
};

class SdlWindow final : public Window {
 public:
  SdlWindow(const std::string& title, Vector2Int size, bool maximized) {
    GraphicsContext::PrepareDriver();
    // With the last ones, the click with which one comes from another window counts, neighbours aren't double-clicked, and
    // the desktop keeps its effects, which games switch off.
    for (auto [hint, value] : {std::pair(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"), {SDL_HINT_MOUSE_TOUCH_EVENTS, "0"},
                               {SDL_HINT_OPENGL_ES_DRIVER, "1"}, {SDL_HINT_IME_SHOW_UI, "1"},
                               {SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"}, {SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"},
                               {SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"}, {SDL_HINT_MOUSE_DOUBLE_CLICK_RADIUS, "6"},
                               {SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"}}) {
      // Hints come before the video starts, as some are read just then. The first two keep a
      // finger from arriving as a mouse as well, and the other way round.
      SDL_SetHint(hint, value);
    }
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("there is no screen");
    LiveWithXErrors();
    for (auto [attribute, value] : {std::pair(SDL_GL_CONTEXT_PROFILE_MASK, int{SDL_GL_CONTEXT_PROFILE_ES}),
                                    {SDL_GL_CONTEXT_MAJOR_VERSION, 3}, {SDL_GL_CONTEXT_MINOR_VERSION, 0},
                                    {SDL_GL_DEPTH_SIZE, 24}}) {
      // The window is created to suit these, so setting them afterwards would have no effect on
      // it.
      SDL_GL_SetAttribute(attribute, value);
    }
    _enlarged = WantedSize();
    int width = static_cast<int>(size.x * _enlarged), height = static_cast<int>(size.y * _enlarged);
    int x = SDL_WINDOWPOS_CENTERED, y = SDL_WINDOWPOS_CENTERED;
    if (SDL_Rect room; SDL_GetDisplayUsableBounds(0, &room) == 0) {  // a phone is taller than many screens
      width = std::min(width, room.w);
      // Leaves room for the bar above and as much below: of 728 free rows at most 668 are used,
      // and the window begins 30 below their top.
      height = std::min(height, room.h - 2 * TitleBar);  // it is centred without its bar
      x = room.x + (room.w - width) / 2;  // between the desktop's bars: centred on the screen, it would reach below one
      y = room.y + (room.h - height) / 2;
    }
    _window = SDL_CreateWindow(title.c_str(), x, y, width, height,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                                   (maximized ? SDL_WINDOW_MAXIMIZED : 0));
    if (!_window) {
      // The destructor doesn't run when the constructor throws, so the video is given back here.
      SDL_QuitSubSystem(SDL_INIT_VIDEO);
      Fail("the window cannot be opened");
    }
    KeepLargeEnough();
    // SDL may begin with text input switched on. While it is off, Handle writes characters from
    // the keys itself.
    SDL_StopTextInput();
    Measure();
  }

  ~SdlWindow() override {
    for (auto* cursor : _cursors) SDL_FreeCursor(cursor);
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }

  // Handles what SDL has gathered, in order except for keys around a composition. While something
  // is composed, Enter is kept in the list; the text that it confirms is pushed first, and when
  // the composition is reported empty, Enter follows. Otherwise Enter would act on a field that
  // still lacks the text.
  void Poll(InputQueue& input) override {
    // Two clicks are a double one by the times at which they are read, and may have waited for as long as the last frame.
    const Uint32 now = SDL_GetTicks(), waited = now - std::exchange(_polledAt, now);
    const auto longestPause = static_cast<Uint32>(1000 * DoubleClickTime) + waited;
    // Set before events are fetched, since SDL counts clicks as it takes them in. With 100 ms
    // since the last Poll, the limit grows by 100.
    SDL_SetHint(SDL_HINT_MOUSE_DOUBLE_CLICK_TIME, std::to_string(longestPause).c_str());
    std::vector<SDL_Event> keys;  // that end what an input method composes: they come before its text, which goes first
    bool isWritten = false;       // some of that text
    const auto handleKeys = [&] {
      isWritten = false;
      for (auto& key : std::exchange(keys, {})) Handle(key, input);
    };
    for (SDL_Event event, last{}; SDL_PollEvent(&event); last = event) {
      const bool isKey = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP, isText = event.type == SDL_TEXTINPUT;
      // Text right after a writing key that is held back belongs to that key and queues behind it,
      // instead of counting as the input method's.
      const bool isOfKey = isText && !keys.empty() && last.type == SDL_KEYDOWN && MayWrite(ToKey(last.key.keysym.sym));
      if (isOfKey || (isKey && !(_composed.empty() && keys.empty()))) {
        keys.push_back(event);
      } else {
        Handle(event, input);
        isWritten = isWritten || isText;
        // Text may come before the report that the composition is empty, or after it; the keys
        // wait until both are there.
        if (isWritten && _composed.empty()) handleKeys();
      }
    }
    // Keys for which no text came, as when the arrows move within a composition, aren't kept for
    // the next Poll.
    handleKeys();
    _state.maximized = (SDL_GetWindowFlags(_window) & SDL_WINDOW_MAXIMIZED) != 0;
    ReapOpeners();
  }
  // Without a place to put it, the event stays in SDL's queue for Poll.
  void Wait(double seconds) override { SDL_WaitEventTimeout(nullptr, Saturate<int>(seconds * 1000)); }

  void SetLandscape(bool landscape) override {
    int width, height;
    SDL_GetWindowSize(_window, &width, &height);
    if (landscape != (width > height)) SDL_SetWindowSize(_window, height, width);
  }
  void SetKeepsAwake(bool keepsAwake) override { keepsAwake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
  void Raise() override {
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(_window);  // makes large ones small
    SDL_RaiseWindow(_window);
  }
  void SetPointerShape(PointerShape shape) override {
    if (std::exchange(_pointerShape, shape) == shape) return;
    auto& cursor = _cursors[static_cast<size_t>(shape)];
    constexpr SDL_SystemCursor system[] = {SDL_SYSTEM_CURSOR_ARROW, SDL_SYSTEM_CURSOR_HAND, SDL_SYSTEM_CURSOR_IBEAM};
    if (!cursor) cursor = SDL_CreateSystemCursor(system[static_cast<size_t>(shape)]);
    if (cursor) SDL_SetCursor(cursor);
  }

  void SetIcon(const Picture& icon) override {
    std::vector<Color32> rows;  // from the top down
    // Pictures start with the lowest row, SDL with the highest: of 3 rows, 2 comes first, then 1
    // and 0.
    for (int y = icon.height; y-- > 0;) {
      const auto row = icon.pixels.begin() + std::ptrdiff_t(y) * icon.width;
      rows.insert(rows.end(), row, row + icon.width);
    }
    // The surface borrows the pixels, so rows has to live until it is freed; the window keeps a
    // copy of its own.
    auto* surface = SDL_CreateRGBSurfaceWithFormatFrom(rows.data(), icon.width, icon.height, 32, 4 * icon.width,
                                                       SDL_PIXELFORMAT_RGBA32);
    if (!surface) return;
    SDL_SetWindowIcon(_window, surface);
    SDL_FreeSurface(surface);
  }

  std::string Clipboard() override { return Take(SDL_GetClipboardText()); }
  void SetClipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
  void StartTextInput(const DisplayRect& caret) override {
    // The caret's upper edge, counted from above: in 800 rows, y 100 and height 20 give 680, which
    // is 340 at 2 pixels per point.
    float top = static_cast<float>(_state.size.y) - caret.y - caret.height;
    auto points = [&](float pixels) { return Saturate<int>(pixels / _pixelsPerPoint); };  // 0 before the first layout
    SDL_Rect rect{points(caret.x), points(top), points(caret.width), points(caret.height)};
    SDL_SetTextInputRect(&rect);
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();
  }
  void StopTextInput() override {
    // Remembers what was being composed, so that Handle can drop it if the input method still
    // sends it.
    if (!_composed.empty()) _taken = std::exchange(_composed, {});
    SDL_StopTextInput();
  }

  bool OpenAddress(const std::string& address, std::function<void()> failed) override {
    if (!CanOpenAddress(address)) return false;
    std::string program = "xdg-open", argument = address;
    char* arguments[] = {program.data(), argument.data(), nullptr};
    pid_t opener;
    int error = posix_spawnp(&opener, program.c_str(), nullptr, nullptr, arguments, environ);
    // posix_spawnp returns its error instead of setting errno. The caller learns of it by the
    // result, and failed isn't called.
    if (error) {
      LogWarning(fmt::format("the desktop opens no addresses: {}", std::generic_category().message(error)));
      return false;
    }
    _openers.emplace_back(opener, std::move(failed));
    return true;
  }

  std::unique_ptr<GraphicsContext> CreateGraphicsContext() override { return std::make_unique<SdlContext>(_window); }

 private:
  void ReapOpeners() {
    std::vector<std::function<void()>> failed;
    std::erase_if(_openers, [&](auto& opener) {
      int status = 0;
      // 0 means that it still runs. Asking without waiting, on every Poll, collects the finished
      // ones, which would otherwise remain as zombies.
      if (waitpid(opener.first, &status, WNOHANG) == 0) return false;
      // An exit code other than 0, or a signal, counts as failure; if waitpid itself fails, status
      // stays 0 and the entry just goes.
      if (status != 0 && opener.second) failed.push_back(std::move(opener.second));
      return true;
    });
    // Called after the list is in order again, since a callback may open another address and so
    // add to it.
    for (auto& call : failed) call();
  }

  // The pages are made for phones, the smallest of which has 568 x 320.
  void KeepLargeEnough() {
    const int least = static_cast<int>(320 * _enlarged);
    int width, height;
    SDL_GetWindowSize(_window, &width, &height);
    // A window that had to be made smaller for its screen isn't forced to grow: at 1.5 the least
    // is 480, but one of 450 keeps 450.
    SDL_SetWindowMinimumSize(_window, std::min(width, least), std::min(height, least));
  }

  void Measure() {
    const int display = SDL_GetWindowDisplayIndex(_window);
    SDL_DisplayMode mode;
    const bool isKnown = display >= 0 && SDL_GetCurrentDisplayMode(display, &mode) == 0 && mode.refresh_rate > 0;
    _state.refreshRate = isKnown ? static_cast<float>(mode.refresh_rate) : 60;
    Vector2Int points;
    SDL_GetWindowSize(_window, &points.x, &points.y);
    SDL_GetWindowSizeInPixels(_window, &_state.size.x, &_state.size.y);
    _pixelsPerPoint = points.x > 0 ? static_cast<float>(_state.size.x) / static_cast<float>(points.x) : 1;
    auto units = [this](int side) { return SaturateRounded<int>(static_cast<float>(side) / _enlarged); };
    _state.sizeInUnits = {units(points.x), units(points.y)};
    // Where a point has several pixels, that is the density; elsewhere the enlargement takes its
    // place.
    _state.density = _pixelsPerPoint > 1 ? _pixelsPerPoint : _enlarged;
    _state.safeArea = {0, 0, static_cast<float>(_state.size.x), static_cast<float>(_state.size.y)};
  }

  DisplayPoint FromPoints(int x, int y) const {
    // With 800 rows and 2 pixels per point, (10, 20) becomes (20, 760).
    return {static_cast<float>(x) * _pixelsPerPoint,
            static_cast<float>(_state.size.y) - static_cast<float>(y) * _pixelsPerPoint};
  }
  DisplayPoint MousePosition() const {
    int x, y;
    SDL_GetMouseState(&x, &y);
    return FromPoints(x, y);
  }

  // Fingers are numbered from 0; the lowest number that is free goes to the next one.
  int FingerOf(SDL_FingerID id, bool leaves) {
    auto found = std::ranges::find(_fingers, std::optional(id));
    if (found == _fingers.end()) found = std::find(_fingers.begin(), _fingers.end(), std::nullopt);
    if (found == _fingers.end()) found = _fingers.emplace(found);
    *found = leaves ? std::nullopt : std::optional(id);
    // A slot is cleared but not erased, so the other fingers keep their numbers and the release
    // still carries its own. If 0 and 1 are down and 0 lifts, the next finger is 0 again; within
    // the same frame, InputQueue makes it wait.
    return static_cast<int>(found - _fingers.begin());
  }

  void Handle(const SDL_Event& event, InputQueue& input) {
    // Events are older than the moment at which they are read; gestures measure speed.
    const double time = Clock::Current().Seconds() - (SDL_GetTicks() - event.common.timestamp) / 1000.0;
    const Modifiers modifiers = ToModifiers(SDL_GetModState());
    switch (event.type) {
      case SDL_QUIT: Close(); break;
      case SDL_APP_DIDENTERBACKGROUND: _state.paused = true; break;
      case SDL_APP_WILLENTERFOREGROUND: _state.paused = false; break;
      case SDL_WINDOWEVENT: Handle(event.window, input); break;
      case SDL_MOUSEMOTION:
        input.Push(PointerInput{.kind = PointerInput::Move,
                                .position = FromPoints(event.motion.x, event.motion.y),
                                .time = time,
                                .modifiers = modifiers});
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP: {
        auto& button = event.button;
        input.Push(PointerInput{.kind = event.type == SDL_MOUSEBUTTONDOWN ? PointerInput::Down : PointerInput::Up,
                                .position = FromPoints(button.x, button.y),
                                .time = time,
                                .button = ToButton(button.button),
                                .clicks = button.clicks,
                                .modifiers = modifiers});
        break;
      }
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        auto& finger = event.tfinger;
        const bool leaves = event.type == SDL_FINGERUP;
        // Fingers come as fractions of the window from its top left: y 0.25 of 800 rows is at 600.
        const float width = static_cast<float>(_state.size.x), height = static_cast<float>(_state.size.y);
        input.Push(PointerInput{.kind = event.type == SDL_FINGERDOWN ? PointerInput::Down
                                        : leaves                     ? PointerInput::Up
                                                                     : PointerInput::Move,
                                .pointer = FirstTouchPointer + FingerOf(finger.fingerId, leaves),
                                .position = {finger.x * width, (1 - finger.y) * height},
                                .time = time,
                                .modifiers = modifiers});
        break;
      }
      case SDL_MOUSEWHEEL:
        input.Push(WheelInput{MousePosition(), {event.wheel.preciseX, event.wheel.preciseY}, modifiers});
        break;
      case SDL_KEYDOWN:
      case SDL_KEYUP: {
        const bool down = event.type == SDL_KEYDOWN, repeated = event.key.repeat != 0;
        // Kept by place on the keyboard, so that a release names the same Key as its press even if
        // the layout changed in between.
        auto& key = _keys[event.key.keysym.scancode];
        if (down && !repeated) key = ToKey(Latin(event.key.keysym));
        if (down) _taken.clear();
        if (key != Key::None) {
          const auto held = ToModifiers(event.key.keysym.mod);
          input.Push(KeyInput{key, down, repeated, held});
          // Control with a writing key is a command, so the text that may follow is dropped; with
          // Alt as well it may be how a layout writes a sign, and the text counts.
          _isShortcut = down && Writes(key) && held.control && !held.alt;
          // Nobody is writing, so no text follows. But a key just before this one may have opened a field for it.
          const auto text = down && !SDL_IsTextInputActive() ? CharacterOf(ToKey(event.key.keysym.sym), held) : "";
          if (!text.empty()) input.Push(TextInput{text});
        }
        break;
      }
      case SDL_TEXTINPUT:
        // Drops the text that StopTextInput or a loss of focus has already taken, once: the
        // exchange empties _taken, so the same text typed again gets through.
        if (!_isShortcut && event.text.text != std::exchange(_taken, {})) input.Push(TextInput{event.text.text});
        break;
      case SDL_TEXTEDITING:
        Compose(event.edit.text, event.edit.start, event.edit.length, input);
        break;
      case SDL_TEXTEDITING_EXT:
        // This text is allocated and has to be freed, while the one of SDL_TEXTEDITING lies within
        // the event.
        Compose(Take(event.editExt.text), event.editExt.start, event.editExt.length, input);
        break;
      case SDL_DROPFILE: input.Push(DropInput{Take(event.drop.file), MousePosition()}); break;
      case SDL_DROPTEXT: Take(event.drop.file); break;
      default: break;
    }
  }

  void Compose(std::string text, int caret, int selected, InputQueue& input) {
    // Poll holds keys back for as long as this isn't empty.
    _composed = text;
    if (!text.empty()) _taken.clear();
    input.Push(CompositionInput{std::move(text), caret, selected});
  }

  void Handle(const SDL_WindowEvent& event, InputQueue& input) {
    switch (event.event) {
      case SDL_WINDOWEVENT_SIZE_CHANGED:
      case SDL_WINDOWEVENT_DISPLAY_CHANGED:
        // Comes before the mouse's place is converted, which needs the new height: 100 below the
        // top is 700 in 800 rows, but 500 in 600.
        Measure();
        // Places count from the bottom: the mouse, which hasn't moved, is at another one.
        if (SDL_GetMouseFocus() == _window) {
          input.Push(PointerInput{.kind = PointerInput::Move, .position = MousePosition(), .time = Clock::Current().Seconds()});
        }
        break;
      case SDL_WINDOWEVENT_EXPOSED: ++_state.exposures; break;
      case SDL_WINDOWEVENT_LEAVE:
        // Ends no drag: InputQueue::Sample passes over it, and a held button stays held.
        input.Push(PointerInput{.kind = PointerInput::Leave, .position = MousePosition()});
        break;
      case SDL_WINDOWEVENT_FOCUS_GAINED: _state.focused = true; break;
      case SDL_WINDOWEVENT_FOCUS_LOST:
        _state.focused = false;
        // Some input methods forget it then, and others only at times.
        if (!_composed.empty()) input.Push(TextInput{_taken = std::exchange(_composed, {})});
        // Releases that happen while another window has the focus don't arrive here, and the keys
        // would stay down.
        input.ReleaseAll();
        break;
      case SDL_WINDOWEVENT_MINIMIZED:
      case SDL_WINDOWEVENT_HIDDEN: _state.hidden = true; break;
      case SDL_WINDOWEVENT_RESTORED:
      case SDL_WINDOWEVENT_MAXIMIZED:
      case SDL_WINDOWEVENT_SHOWN: _state.hidden = false; break;
      default: break;
    }
  }

  SDL_Window* _window = nullptr;
  // Units times _enlarged are points, points times _pixelsPerPoint are pixels.
  float _enlarged = 1, _pixelsPerPoint = 1;
  Uint32 _polledAt = 0;
  std::array<Key, SDL_NUM_SCANCODES> _keys{};  // as they went down: another layout may come while one is held
  bool _isShortcut = false;  // the last key: with other alphabets its letter comes as text, too
  std::string _composed;  // by an input method
  std::string _taken;     // when text input ended: some input methods send it after that
  // The index is the finger's number; an empty entry is free.
  std::vector<std::optional<SDL_FingerID>> _fingers;
  std::vector<std::pair<pid_t, std::function<void()>>> _openers;  // and what to do if one finds no program
  PointerShape _pointerShape = PointerShape::Arrow;
  std::array<SDL_Cursor*, 3> _cursors{};  // by shape, once they were needed
};

}  // namespace

// Throws an Error if SDL has no screen or can't create the window.
std::unique_ptr<Window> Window::Open(const std::string& title, Vector2Int sizeInUnits, bool maximized) {
  return std::make_unique<SdlWindow>(title, sizeInUnits, maximized);
}

}  // namespace Vaziza::Engine
