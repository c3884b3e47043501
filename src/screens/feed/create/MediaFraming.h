#pragma once
#include "base/RectInt.h"

namespace Vaziza::UI {

// Which part of a picture a window shows. It is kept in pixels of the picture, so that it stays the same in a window of
// another size.
struct MediaFraming {
  Vector2 Picture;  // its size
  Vector2 Center;   // what lies in the middle of the window
  float Width = 1;  // how much of it the window is wide

  static MediaFraming Fit(Vector2 picture, Vector2 window);   // all of it
  static MediaFraming Fill(Vector2 picture, Vector2 window);  // nothing else

  Rect PlaceIn(Vector2 window) const;  // of the whole picture
  RectInt CropIn(Vector2 window) const;

  // These are given in units of the window.
  MediaFraming Moved(Vector2 by, Vector2 window) const;
  MediaFraming Scaled(float factor, Vector2 about, Vector2 window) const;  // no pixel gets larger than the window
  // Where it comes to rest: it is never seen beyond its edges if it could fill the window, or has to.
  MediaFraming Settled(Vector2 window, bool hasToFill) const;
  bool Fills(Vector2 window) const;
};

}  // namespace Vaziza::UI
