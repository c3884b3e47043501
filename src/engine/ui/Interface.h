#pragma once
#include "base/Connection.h"
#include "base/Geometry.h"

namespace Vaziza::Engine {

class FrameLoop;
class InputQueue;
class Panel;
class Window;

// Lets all panels take part in the frame loop. Input goes to the uppermost panel that has use for it, then all are
// updated, then drawn by their order. While nothing has changed on the screen nothing is drawn.
class Interface {
 public:
  Interface(FrameLoop& loop, Window& window, InputQueue& input);
  ~Interface();
  Interface(const Interface&) = delete;

 private:
  void SendInput();
  void Update();
  void Fit(Panel& panel);
  static void DrawTextures();
  void Draw();

  Window& _window;
  InputQueue& _input;
  int _exposures = 0;
  Vector2Int _size;
  int _picturesToDraw = 0;  // whether or not anything has changed
  std::vector<Connection> _phases;
};

}  // namespace Vaziza::Engine
