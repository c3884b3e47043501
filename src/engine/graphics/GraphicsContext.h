#pragma once

namespace Vaziza::Engine {

// A connection to the graphics device, current on the thread that made it until it goes.
class GraphicsContext {
 public:
  virtual ~GraphicsContext() = default;
  virtual bool HasDisplay() const = 0;  // whether something shows what is drawn
  virtual void Present() = 0;

  static std::unique_ptr<GraphicsContext> WithoutWindow();
};

}  // namespace Vaziza::Engine
