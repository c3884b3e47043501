#pragma once
#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

class FontLibrary;
class FrameLoop;
class GlyphAtlas;
class InputQueue;
class InterfaceRenderer;
class Typesetter;
class Window;

// All panels of the program, and what they share: fonts, glyphs, pictures. It takes part in the frame loop: input goes
// to the panel that lies uppermost, then all are updated, then drawn by their order.
class Interface {
 public:
  Interface(FrameLoop& loop, Window& window, InputQueue& input);
  ~Interface();
  Interface(const Interface&) = delete;

  static Interface* Current();  // none in programs and tests without a window

  std::span<const Weak<Panel>> Panels() const;
  // Whether anything shown on the screen changed since it was last drawn. If not, the frame need not be drawn again.
  bool IsDirty() const;

 private:
  struct Parts;
  std::unique_ptr<Parts> _parts;
};

}  // namespace Vaziza::Engine
