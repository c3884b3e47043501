/*
 * Reads and writes the pixels of a texture that are held in one array, layer after layer and row
 * after row. Only the first level is stored: At works out a pixel of a smaller level from it at
 * each call, so a change made by Set shows in all levels at once. Between blends pixels that it
 * gets from At, and Block collects them into a list. Reading single pixels clamps to the edge,
 * while Block and Set throw outside the texture.
 */
#include "base/VectorMath.h"
#include "bindings/drawing/TextureNotes.h"
#include "scripting/Limits.h"

namespace Vaziza::Lua {

namespace {

// The range is checked before the level is used as a shift, so 1 << level stays between 1 and
// 32768.
int Level(int level) {
  if (level < 0 || level > 15) throw Error(fmt::format("the texture has no level {}", level));
  return level;
}

}  // namespace

// Pixel (1, 0) of level 1 in a 4 by 4 texture has a step of 2, so it is the mean of columns 2 and
// 3 in rows 0 and 1. Depth isn't halved: z picks the same layer at every level.
Color PixelView::At(int x, int y, int z, int level) const {
  const auto there = SizeOf(Level(level));
  x = std::clamp(x, 0, there.x - 1), y = std::clamp(y, 0, there.y - 1), z = std::clamp(z, 0, depth - 1);
  // A pixel of a smaller level is the mean of those that it stands for.
  const int step = 1 << level, toX = std::min((x + 1) * step, size.x), toY = std::min((y + 1) * step, size.y);
  Vector4 sum;
  for (int row = y * step; row < toY; ++row) {
    for (int column = x * step; column < toX; ++column) {
      const auto color = ToColor(pixels[(size_t(z) * size.y + row) * size.x + column]);
      sum = sum + Vector4{color.r, color.g, color.b, color.a};
    }
  }
  // The block may be cut off at the texture's edge, so the sum is divided by the pixels really
  // read, not by step * step.
  const float count = float((toX - x * step) * (toY - y * step));
  return {sum.x / count, sum.y / count, sum.z / count, sum.w / count};
}

Color PixelView::Between(float u, float v, float w, int level) const {
  // Clamping lets NaN through, and turning it into an int below would be undefined.
  if (!std::isfinite(u) || !std::isfinite(v) || !std::isfinite(w)) return {};
  const auto there = SizeOf(Level(level));
  // Pixel centres lie at halves. With 4 pixels, 0.5 becomes 1.5, halfway between pixels 1 and 2; 0
  // becomes -0.5, where both neighbours clamp to pixel 0 in At.
  auto place = [](float part, int count) { return std::clamp(part, 0.0f, 1.0f) * float(count) - 0.5f; };
  const float x = place(u, there.x), y = place(v, there.y), z = depth > 1 ? place(w, depth) : 0;
  const int left = int(std::floor(x)), bottom = int(std::floor(y)), front = int(std::floor(z));
  Vector4 sum;
  for (int corner = 0; corner < 8; ++corner) {
    // The three bits of corner choose the side on each axis: 5 is right, bottom, back.
    const int right = corner & 1, top = corner >> 1 & 1, back = corner >> 2;
    auto part = [](float at, int from, int side) { return side ? at - float(from) : 1 - (at - float(from)); };
    const float share = part(x, left, right) * part(y, bottom, top) * part(z, front, back);
    // Saves calls of At. With one layer z is 0, so the four corners at the back always drop out.
    if (share == 0) continue;
    const auto color = At(left + right, bottom + top, front + back, level);
    sum = sum + Vector4{color.r, color.g, color.b, color.a} * share;
  }
  return {sum.x, sum.y, sum.z, sum.w};
}

void PixelView::RequireBlock(int x, int y, int width, int height, int level) const {
  const auto there = SizeOf(Level(level));
  // Subtracting the width, once it is known not to be negative, can't overflow as x + width could.
  // An empty block at the very edge passes.
  if (x < 0 || y < 0 || width < 0 || height < 0 || x > there.x - width || y > there.y - height) {
    throw Error("the block lies outside the texture");
  }
}

std::vector<Color> PixelView::Block(int x, int y, int width, int height, int level) const {
  RequireBlock(x, y, width, height, level);
  // Counted in double, and before reserve, so that huge sizes neither overflow nor take memory.
  // The list then runs along x first, then up the rows, then through the layers.
  RequireAtMost(double(width) * height * depth, Limits::TableValues, "pixels at once");
  std::vector<Color> colors;
  colors.reserve(size_t(width) * height * depth);
  for (int z = 0; z < depth; ++z) {
    for (int row = y; row < y + height; ++row) {
      for (int column = x; column < x + width; ++column) colors.push_back(At(column, row, z, level));
    }
  }
  return colors;
}

void PixelView::Set(int x, int y, int z, Color color, int level) const {
  if (level != 0) throw Error("smaller levels follow from the first one");
  // Unlike At this doesn't clamp, or a write beside the texture would change a pixel at its edge.
  if (x < 0 || y < 0 || z < 0 || x >= size.x || y >= size.y || z >= depth) throw Error("the pixel lies outside the texture");
  pixels[(size_t(z) * size.y + y) * size.x + x] = ToColor32(color);
}

}  // namespace Vaziza::Lua
