#pragma once
#include "engine/ScreenSpace.h"

namespace Vaziza::Engine {

class GraphicsContext;
class InputQueue;
struct Picture;

constexpr double DoubleClickTime = 0.5;  // seconds, from one click to the next

enum class PointerShape { Arrow, Hand, Text };  // over what a click does something to; over what one types in

// The program's window and what the desktop does for it.
class Window {
 public:
  struct State {
    Vector2Int size{1080, 2340};  // pixels
    float density = 1;            // pixels per unit of comfortable size
    DisplayRect safeArea{0, 0, 1080, 2340};
    float refreshRate = 60;       // of the display that it lies on
    bool focused = true;
    bool hidden = false;   // minimized, say: all goes on, but nothing needs to be drawn
    bool paused = false;   // a phone has put the program to the background: nothing goes on
    bool closing = false;  // the user wants to leave
    int exposures = 0;     // another number when what was shown is lost, behind other windows say
    Vector2Int sizeInUnits{};  // with which, and with that, it would open like this again
    bool maximized = false;
  };

  static std::unique_ptr<Window> Open(const std::string& title, Vector2Int sizeInUnits, bool maximized = false);
  virtual ~Window() = default;
  const State& Now() const { return _state; }

  virtual void Poll(InputQueue& input) = 0;         // what has happened since the last time
  virtual void Wait(double seconds) = 0;            // until something happens: for the time without frames
  virtual void SetLandscape(bool landscape) = 0;    // turns the screen if it can't be had otherwise
  virtual void SetKeepsAwake(bool keepsAwake) = 0;  // the screen does not go dark
  virtual void Raise() = 0;                         // in front of all others, also if it was minimized
  virtual void SetPointerShape(PointerShape shape) = 0;
  virtual void SetIcon(const Picture& icon) = 0;    // among the desktop's open windows
  void Close(bool closes = true) { _state.closing = closes; }  // false: the user stays

  virtual std::string Clipboard() = 0;
  virtual void SetClipboard(const std::string& text) = 0;
  virtual void StartTextInput(const DisplayRect& caret) = 0;  // again when the caret moves: input methods show up there
  virtual void StopTextInput() = 0;

  // Shows a page with the desktop's program for it. False if it cannot be done; only the web, mail and telephone
  // addresses are let through, because addresses come from servers and other users. Some desktops find out later that
  // they have no such program: then `failed` is called.
  virtual bool OpenAddress(const std::string& address, std::function<void()> failed = {}) = 0;

  virtual std::unique_ptr<GraphicsContext> CreateGraphicsContext() = 0;

 protected:
  State _state;
};

bool CanOpenAddress(std::string_view address);

// A window that exists in the program alone, for tests and for pictures of screens. What would come from the desktop is
// set by hand.
class ManualWindow final : public Window {
 public:
  explicit ManualWindow(Vector2Int size = {1080, 2340}, float density = 1);

  void Resize(Vector2Int size);
  State& Change() { return _state; }

  std::string clipboard;
  std::optional<DisplayRect> caret;  // while text is being entered
  std::vector<std::string> opened;   // addresses
  bool keepsAwake = false;
  PointerShape pointerShape = PointerShape::Arrow;

  void Poll(InputQueue&) override {}
  void Wait(double) override {}
  void SetLandscape(bool landscape) override;
  void SetKeepsAwake(bool keeps) override { keepsAwake = keeps; }
  void Raise() override { _state.hidden = false; }
  void SetPointerShape(PointerShape shape) override { pointerShape = shape; }
  void SetIcon(const Picture&) override {}
  std::string Clipboard() override { return clipboard; }
  void SetClipboard(const std::string& text) override { clipboard = text; }
  void StartTextInput(const DisplayRect& where) override { caret = where; }
  void StopTextInput() override { caret.reset(); }
  bool OpenAddress(const std::string& address, std::function<void()> failed = {}) override;
  std::unique_ptr<GraphicsContext> CreateGraphicsContext() override;
};

}  // namespace Vaziza::Engine
