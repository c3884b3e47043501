/*
 * Holds pixels on the device and, for a Texture2D, optionally a copy in memory. The base class
 * checks the size and allocates storage that can't change its size afterwards; the derived classes
 * fill it. `Upload` writes to both places, while `FillSolidColor` changes only the copy, which
 * `Apply` then sends. `_pixels` is empty exactly when no copy is kept, and the methods go by that.
 * Uploads and settings go through `Bind`, which leaves the texture bound to `UploadUnit`.
 */
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::Engine {

// Gives the storage format, then the format and type of the pixels handed over, which must suit
// each other. Rgba32 is what follows the switch.
PixelLayout LayoutOf(TextureFormat format) {
  switch (format) {
    case TextureFormat::Rgb24: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
    case TextureFormat::Alpha8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case TextureFormat::RgbaHalf: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case TextureFormat::RgFloat: return {GL_RG32F, GL_RG, GL_FLOAT};
    case TextureFormat::Rgba32: break;
  }
  return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

int BytesPerPixel(TextureFormat format) {
  switch (format) {
    case TextureFormat::Alpha8: return 1;
    case TextureFormat::Rgb24: return 3;
    case TextureFormat::Rgba32: return 4;
    case TextureFormat::RgbaHalf:
    case TextureFormat::RgFloat: break;
  }
  // Four channels of 2 bytes or two of 4 bytes.
  return 8;
}

namespace {

size_t ByteCount(Vector2Int size, TextureFormat format) {
  // The cast comes first so that the whole product is computed in size_t and not in int.
  return static_cast<size_t>(size.x) * size.y * BytesPerPixel(format);
}

void Require(std::span<const uint8_t> pixels, Vector2Int size, TextureFormat format) {
  if (pixels.size() < ByteCount(size, format)) {
    throw Error(fmt::format("{} bytes are too few for {} x {} pixels", pixels.size(), size.x, size.y));
  }
}

// Rounds down but never below 1, as the device sizes its levels: 5 x 1 becomes 2 x 1.
Vector2Int HalfOf(Vector2Int size) { return {std::max(size.x / 2, 1), std::max(size.y / 2, 1)}; }

}  // namespace

// A target of 0 means that there is no texture on the device, only a size and format. The levels
// are limited to what the larger side allows: 256 x 64 gives bit_width(256) = 9, from 256 down to
// 1. The inner 1 keeps that valid for sizes that are refused just below.
Texture::Texture(uint32_t target, Vector2Int size, int layers, TextureFormat format, int levels)
    : GraphicsObject(target != 0), _target(target), _size(size), _format(format),
      _levels(std::clamp(levels, 1, int(std::bit_width(unsigned(std::max({size.x, size.y, 1})))))) {
  const int most = target ? GraphicsDevice::Current().MaxTextureSize() : 16'384;
  if (size.x < 1 || size.y < 1 || size.x > most || size.y > most) {
    throw Error(fmt::format("no texture can have {} x {} pixels", size.x, size.y));
  }
  if (!target) return;
  glGenTextures(1, &_id);
  Bind();
  auto layout = LayoutOf(format);
  if (layers) {
    glTexStorage3D(target, 1, layout.internal, size.x, size.y, layers);
  } else {
    glTexStorage2D(target, _levels, layout.internal, size.x, size.y);
  }
  if (format == TextureFormat::Alpha8) {
    // The one channel is stored as red. Shaders read it as alpha, with white as the colour.
    for (GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
      glTexParameteri(target, channel, GL_ONE);
    }
    glTexParameteri(target, GL_TEXTURE_SWIZZLE_A, GL_RED);
  }
  // OpenGL ES 3 doesn't promise smooth filtering of 32-bit floats, so these start with the nearest
  // pixel.
  SetFilter(format == TextureFormat::RgFloat ? TextureFilter::Point : TextureFilter::Bilinear);
  SetWrap(TextureWrap::Clamp);
}

Texture::~Texture() {
  if (IsDeviceOpen() && _id) glDeleteTextures(1, &_id);
}

void Texture::Bind() const {
  glActiveTexture(UploadUnit);
  glBindTexture(_target, _id);
}

void Texture::SetFilter(TextureFilter filter) {
  if (!_id) return;
  Bind();
  GLint value = filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
  glTexParameteri(_target, GL_TEXTURE_MIN_FILTER,
                  _levels > 1 && filter == TextureFilter::Bilinear ? GL_LINEAR_MIPMAP_NEAREST : value);
  glTexParameteri(_target, GL_TEXTURE_MAG_FILTER, value);
}

void Texture::SetWrap(TextureWrap wrap) {
  if (!_id) return;
  Bind();
  GLint value = wrap == TextureWrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
  glTexParameteri(_target, GL_TEXTURE_WRAP_S, value);
  glTexParameteri(_target, GL_TEXTURE_WRAP_T, value);
}

// Swaps the storage of two textures, while whoever refers to either object keeps a valid
// reference. Formats are not swapped, so both must have the same one.
void Texture::Exchange(Texture& other) {
  if (_id && other._id) {
    // Filter and wrap belong to the device's texture, not to this object. They are copied to the
    // other one first, so that this object keeps its settings after the swap. Both are bound to
    // the same unit, hence the new binding before each access.
    for (GLenum parameter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER, GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
      GLint value = 0;
      Bind();
      glGetTexParameteriv(_target, parameter, &value);
      other.Bind();
      glTexParameteri(other._target, parameter, value);
    }
  }
  std::swap(_id, other._id);
  std::swap(_target, other._target);
  std::swap(_size, other._size);
  std::swap(_levels, other._levels);
}

Ref<Texture2D> Texture2D::Create(int width, int height, TextureFormat format, CpuCopy copy, int levels) {
  return Share(new Texture2D({width, height}, format, copy, levels));
}

// Without a device there is nothing but the copy.
Texture2D::Texture2D(Vector2Int size, TextureFormat format, CpuCopy copy, int levels)
    : Texture(copy == CpuCopy::Drop || GraphicsDevice::Exists() ? GL_TEXTURE_2D : 0, size, 0, format, levels) {
  if (Levels() > 1 && format != TextureFormat::Rgba32) throw Error("only textures with 8-bit colours have levels");
  // Sizes are at least 1 x 1 here, so a kept copy is never empty.
  if (copy == CpuCopy::Keep) _pixels.resize(ByteCount(size, format));
}

// The old content isn't carried over: a kept copy starts as zeros, and the device's pixels are
// undefined until the next upload. `next` leaves with the old storage and deletes it. If the new
// size is refused, it throws before anything has changed here.
void Texture2D::Resize(int width, int height) {
  Texture2D next({width, height}, Format(), _pixels.empty() ? CpuCopy::Drop : CpuCopy::Keep, Levels());
  Exchange(next);
  _pixels.swap(next._pixels);
}

void Texture2D::Write(Vector2Int origin, Vector2Int size, const uint8_t* pixels) {
  if (Levels() > 1 && size != Size()) throw Error("a texture with levels is uploaded as a whole");
  if (!IsOnDevice()) return;
  Bind();
  auto layout = LayoutOf(Format());
  glTexSubImage2D(GL_TEXTURE_2D, 0, origin.x, origin.y, size.x, size.y, layout.format, layout.type, pixels);
  // The renderer could make these, too, but the one without hardware compiles programs for that anew at every start,
  // which took 100 ms.
  std::vector<uint8_t> smaller;
  for (int level = 1; level < Levels(); ++level) {
    const auto half = HalfOf(size);
    // Four bytes per pixel, since the constructor allows levels only for Rgba32.
    std::vector<uint8_t> next(size_t(half.x) * half.y * 4);
    // Each level is made from the one before, the first from the caller's pixels: 8 x 4 gives 4 x
    // 2, 2 x 1 and 1 x 1.
    ImageHalve(level == 1 ? pixels : smaller.data(), size.x, size.y, next.data());
    smaller = std::move(next);
    size = half;
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, size.x, size.y, layout.format, layout.type, smaller.data());
  }
}

void Texture2D::Upload(std::span<const uint8_t> pixels) { Upload({}, Size(), pixels); }

void Texture2D::RequireInside(Vector2Int origin, Vector2Int size) const {
  // Subtracting instead of adding origin and size avoids an overflow with huge values. For a width
  // of 64 and an origin of 60, a size of 4 passes and 5 throws. Empty regions pass.
  if (origin.x < 0 || origin.y < 0 || size.x < 0 || size.y < 0 || size.x > Width() - origin.x ||
      size.y > Height() - origin.y) {
    throw Error("the region lies outside the texture");
  }
}

// Expects rows without gaps between them. All checks, including the one for levels in `Write`,
// come before the copy is touched, so a refused upload leaves it as it was.
void Texture2D::Upload(Vector2Int origin, Vector2Int size, std::span<const uint8_t> pixels) {
  RequireInside(origin, size);
  Require(pixels, size, Format());
  Write(origin, size, pixels.data());
  if (_pixels.empty()) return;
  size_t rowBytes = static_cast<size_t>(size.x) * BytesPerPixel(Format());
  for (int row = 0; row < size.y; ++row) {
    // For four bytes per pixel, a width of 64 and an origin of (2, 3), the first row goes to (3 *
    // 64 + 2) * 4 = 776.
    size_t to = (static_cast<size_t>(origin.y + row) * Width() + origin.x) * BytesPerPixel(Format());
    std::ranges::copy(pixels.subspan(row * rowBytes, rowBytes), _pixels.begin() + to);
  }
}

// Changes only the copy; the device shows the old pixels until `Apply` is called for these rows.
void Texture2D::FillSolidColor(const RectInt& area, Color color) {
  RequireInside(area.Position(), area.Size());
  const size_t pixelBytes = BytesPerPixel(Format());
  if (_pixels.empty() || pixelBytes > sizeof(Color32))
    throw Error("only a kept copy with 8 bits per channel is filled");
  const auto rgba = std::bit_cast<std::array<uint8_t, 4>>(ToColor32(color));
  // Alpha8 takes the fourth byte, the alpha; Rgb24 takes the first three and Rgba32 all four.
  const auto pixel = std::span(rgba).subspan(Format() == TextureFormat::Alpha8 ? 3 : 0, pixelBytes);
  // Without this, an area of no height would still get its first row written.
  if (area.width <= 0 || area.height <= 0) return;
  const size_t rowBytes = size_t(area.width) * pixelBytes, stride = size_t(Width()) * pixelBytes;
  const auto first = _pixels.begin() + std::ptrdiff_t(size_t(area.y) * stride + size_t(area.x) * pixelBytes);
  // Fills one row pixel by pixel, ending exactly at its end because the row is a whole number of
  // pixels. The other rows are copied from it.
  for (auto to = first; to != first + std::ptrdiff_t(rowBytes);) to = std::ranges::copy(pixel, to).out;
  for (int row = 1; row < area.height; ++row) std::copy_n(first, rowBytes, first + std::ptrdiff_t(size_t(row) * stride));
}

// Sends whole rows, which lie together in the copy and need no repacking. Rows beyond the end are
// cut off: with a height of 100, 50 rows from row 90 become 10. A texture with levels must be sent
// entirely, or `Write` throws.
void Texture2D::Apply(int firstRow, int rows) {
  firstRow = std::clamp(firstRow, 0, Height());
  rows = std::clamp(rows, 0, Height() - firstRow);
  if (_pixels.empty() || rows == 0) return;
  Write({0, firstRow}, {Width(), rows}, _pixels.data() + ByteCount({Width(), firstRow}, Format()));
}

Ref<Texture2DArray> Texture2DArray::Create(int width, int height, int layers, TextureFormat format) {
  GLint most = 0;
  // Asks the graphics library for its limit, so a device must be there already.
  glGetIntegerv(GL_MAX_ARRAY_TEXTURE_LAYERS, &most);
  if (layers < 1 || layers > most) throw Error(fmt::format("no texture can have {} layers", layers));
  return Share(new Texture2DArray({width, height}, layers, format));
}

Texture2DArray::Texture2DArray(Vector2Int size, int layers, TextureFormat format)
    : Texture(GL_TEXTURE_2D_ARRAY, size, layers, format), _layers(layers) {}

void Texture2DArray::Upload(int layer, std::span<const uint8_t> pixels) {
  if (layer < 0 || layer >= _layers) throw Error(fmt::format("the texture has no layer {}", layer));
  Require(pixels, Size(), Format());
  Bind();
  auto layout = LayoutOf(Format());
  // The layer is the offset in the third dimension, and exactly one is written.
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, layer, Width(), Height(), 1, layout.format, layout.type, pixels.data());
}

// Any format but RgbaHalf becomes Rgba32, and so does RgbaHalf where the device can't draw to it.
// Callers should ask the result for its format.
Ref<RenderTexture> RenderTexture::Create(int width, int height, bool depth, TextureFormat format) {
  bool half = format == TextureFormat::RgbaHalf && GraphicsDevice::Current().HasHalfFloatTargets();
  return Share(new RenderTexture({width, height}, depth, half ? format : TextureFormat::Rgba32));
}

RenderTexture::RenderTexture(Vector2Int size, bool depth, TextureFormat format)
    : Texture(GL_TEXTURE_2D, size, 0, format) {
  // The framebuffer bound before is put back at the end, so a picture can be made while another
  // one is being drawn to.
  GLint previous = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &previous);
  glGenFramebuffers(1, &_framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _id, 0);
  if (depth) {
    glGenRenderbuffers(1, &_depth);
    glBindRenderbuffer(GL_RENDERBUFFER, _depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth);
  }
  // New storage has undefined content, so it is cleared before anyone can read it.
  GraphicsDevice::Current().ClearBound(Color::Clear(), depth);
  glBindFramebuffer(GL_FRAMEBUFFER, previous);
}

// The colour texture isn't deleted here; the base class does that afterwards.
RenderTexture::~RenderTexture() {
  if (!IsDeviceOpen()) return;
  glDeleteFramebuffers(1, &_framebuffer);
  glDeleteRenderbuffers(1, &_depth);
}

}  // namespace Vaziza::Engine
