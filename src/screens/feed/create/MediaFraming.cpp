/*
 * Works out which part of a picture a window shows, to place the picture on screen and to crop it.
 * Width / window.x is the number of picture pixels per window unit, and the conversions rest on
 * it. Moved and Scaled follow a gesture even past the edges; Settled then brings the result back
 * within them.
 */
#include "screens/feed/create/MediaFraming.h"

namespace Vaziza::UI {

namespace {

// The middle of what is seen along one axis: `seen` of `length`.
float Rest(float center, float seen, float length) {
  // With 100 seen of 200, a center of 20 becomes 50, so that the view begins at the edge.
  return seen >= length ? length / 2 : std::clamp(center, seen / 2, length - seen / 2);
}

}  // namespace

MediaFraming MediaFraming::Fit(Vector2 picture, Vector2 window) {
  // A picture of 400 by 200 in a square window gives a Width of 400 here, with bands above and
  // below; Fill gives 200.
  return {picture, picture / 2, std::max(picture.x, picture.y * window.x / window.y)};
}
MediaFraming MediaFraming::Fill(Vector2 picture, Vector2 window) {
  return {picture, picture / 2, std::min(picture.x, picture.y * window.x / window.y)};
}

Rect MediaFraming::PlaceIn(Vector2 window) const {
  const float scale = window.x / Width;
  const Vector2 corner = window / 2 - Center * scale;
  return {corner.x, corner.y, Picture.x * scale, Picture.y * scale};
}

RectInt MediaFraming::CropIn(Vector2 window) const {
  const Vector2 half = window * (Width / window.x / 2);
  constexpr float nearly = 0.01f;  // what rounding leaves of a whole pixel
  // The conversion to int cuts off, so 99.995 would lose a pixel without the addition.
  const int left = std::max(0, int(Center.x - half.x + nearly)), top = std::max(0, int(Center.y - half.y + nearly));
  const int right = std::min(int(Picture.x), int(Center.x + half.x + nearly));
  const int bottom = std::min(int(Picture.y), int(Center.y + half.y + nearly));
  return {left, top, std::max(right - left, 1), std::max(bottom - top, 1)};
}

MediaFraming MediaFraming::Moved(Vector2 by, Vector2 window) const {
  auto moved = *this;
  // Subtracted, as a picture dragged to the right shows more of its left.
  moved.Center = Center - by * (Width / window.x);
  return moved;
}

MediaFraming MediaFraming::Scaled(float factor, Vector2 about, Vector2 window) const {
  auto scaled = *this;
  // A factor of 2 halves the Width. The lower bound on the factor prevents a division by zero.
  scaled.Width = std::max(Width / std::max(factor, 0.01f), 1.0f);
  // What lies under the fingers stays there.
  scaled.Center = Center + (about - window / 2) * ((Width - scaled.Width) / window.x);
  return scaled;
}

MediaFraming MediaFraming::Settled(Vector2 window, bool hasToFill) const {
  auto settled = *this;
  settled.Width = std::min(Width, (hasToFill ? Fill(Picture, window) : Fit(Picture, window)).Width);
  settled.Center = {Rest(Center.x, settled.Width, Picture.x),
                    Rest(Center.y, settled.Width * window.y / window.x, Picture.y)};
  return settled;
}

// The small margin forgives rounding in Width.
bool MediaFraming::Fills(Vector2 window) const { return Width <= Fill(Picture, window).Width * 1.001f; }

}  // namespace Vaziza::UI
