#pragma once

namespace Vaziza {

// Hides a picture behind its own outline, filled from top to bottom.
struct ImageMask {
  Color TopColor, BottomColor;

  static constexpr ImageMask Gradient(Color top, Color bottom) { return {top, bottom}; }
  static constexpr ImageMask Solid(Color color) { return {color, color}; }

  // Items that the user has not seen yet
  static ImageMask RegularSecretItem();
  static ImageMask ContainerSecretItem();  // in the look of this moment
};

}  // namespace Vaziza
