#pragma once
#include "engine/FrameLoop.h"
#include "engine/window/InputQueue.h"

namespace Vaziza {

class UIApplication;

namespace Engine {
class GraphicsDevice;
class Interface;
class Plugins;
class ScreenFacts;
class Window;
}  // namespace Engine

// What the application stands on: the window, the graphics device, the frames. There is one for the whole program.
class ApplicationHost {
 public:
  explicit ApplicationHost(std::unique_ptr<Engine::Window> window);
  ~ApplicationHost();

  Engine::Window& Window() { return *_window; }
  Engine::GraphicsDevice& Graphics() { return *_graphics; }
  const Ref<const Engine::ScreenFacts>& Screen() const { return _screen; }
  bool HasShownPage() const { return _hasShownPage; }  // the first one

  // A frame, unless the system wants none. Then the time until the next one is due: there are as many a second as the
  // client needs at the moment, and one at once when the user does something.
  void RunFrame(UIApplication& application);
  void WaitForNextFrame();

  // From now on, in frames in which nothing moves: pages that open for the first time then slide smoothly.
  void PrepareShadersAtRest();

 private:
  std::unique_ptr<Engine::Window> _window;
  Ref<const Engine::ScreenFacts> _screen;
  Engine::FrameLoop _loop;
  Engine::InputQueue _input;
  std::unique_ptr<Engine::GraphicsDevice> _graphics;
  std::unique_ptr<Engine::Plugins> _plugins;
  std::vector<Connection> _phases;
  std::unique_ptr<Engine::Interface> _interface;
  double _frameStart = 0;
  bool _hasShownPage = false;
};

}  // namespace Vaziza
