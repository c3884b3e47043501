#pragma once

namespace Vaziza::Engine {

// A connection to the graphics device, current on the thread that made it until it goes.
class GraphicsContext {
 public:
  virtual ~GraphicsContext() = default;
  virtual bool HasDisplay() const = 0;  // whether something shows what is drawn
  virtual void Present() = 0;

  static std::unique_ptr<GraphicsContext> WithoutWindow();

  // Before anything else speaks to the driver. Its cache of shaders is a file in memory: on a full disk that would end
  // the program.
  static void PrepareDriver();
};

}  // namespace Vaziza::Engine
