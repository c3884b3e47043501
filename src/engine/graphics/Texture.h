#pragma once
#include "base/RectInt.h"
#include "engine/graphics/GraphicsObject.h"

// Rows are stored bottom first, without padding; colours as they are shown, without conversion to linear light.
namespace Vaziza::Engine {

enum class TextureFormat {
  Rgb24,
  Rgba32,
  Alpha8,    // white of this opacity: glyphs
  RgbaHalf,  // for render textures
  RgFloat,   // two 32-bit floats, unfiltered: bones
};
int BytesPerPixel(TextureFormat format);

enum class TextureFilter { Point, Bilinear };
enum class TextureWrap { Clamp, Repeat };
enum class CpuCopy { Drop, Keep };

// What can be drawn. Starts with clamping and bilinear filtering.
class Texture : public GraphicsObject {
 public:
  ~Texture() override;

  int Width() const { return _size.x; }
  int Height() const { return _size.y; }
  Vector2Int Size() const { return _size; }
  TextureFormat Format() const { return _format; }
  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  void SetFilter(TextureFilter filter);
  void SetWrap(TextureWrap wrap);

  // Whether colours are multiplied by their opacity already: in all that was drawn, in pictures only if they say so.
  virtual bool IsPremultiplied() const { return false; }

 protected:
  // 0 layers: a plain one. Without a target it is in ordinary memory alone, and drawn white.
  Texture(uint32_t target, Vector2Int size, int layers, TextureFormat format, int levels = 1);
  void Bind() const;  // where uploads disturb no drawing
  int Levels() const { return _levels; }
  bool IsOnDevice() const { return _id != 0; }
  void Exchange(Texture& other);  // size and memory; how they are filtered and repeated stays

 private:
  friend class GraphicsDevice;
  friend class InterfaceRenderer;
  friend class RenderTexture;

  uint32_t _id = 0, _target;
  Vector2Int _size;
  TextureFormat _format;
  int _levels;
  std::string _name;
};

class Texture2D final : public Texture {
 public:
  // Its pixels are undefined at first, unless the copy is kept: then they are zero, and no device is needed. Each level after the first is half
  // as large as the last one, and is drawn where the picture is seen so small: for Rgba32 that is uploaded as a whole.
  static Ref<Texture2D> Create(int width, int height, TextureFormat format = TextureFormat::Rgba32,
                               CpuCopy copy = CpuCopy::Drop, int levels = 1);

  void Resize(int width, int height);  // its pixels are as at first; whoever shows it goes on doing so

  // All rows, or those of a region; too few bytes are an error.
  void Upload(std::span<const uint8_t> pixels);
  void Upload(Vector2Int origin, Vector2Int size, std::span<const uint8_t> pixels);

  // The copy in ordinary memory, if it is kept. Any thread may fill it while nobody else does; Apply uploads the rows.
  std::span<uint8_t> Pixels() { return _pixels; }
  void FillSolidColor(const RectInt& area, Color color);  // in that copy, of 8 bits per channel
  void FillSolidColor(Color color) { FillSolidColor({0, 0, Width(), Height()}, color); }
  void Apply(int firstRow = 0, int rows = std::numeric_limits<int>::max());

  bool IsPremultiplied() const override { return _isPremultiplied; }
  void SetPremultiplied(bool isPremultiplied) { _isPremultiplied = isPremultiplied; }

 private:
  Texture2D(Vector2Int size, TextureFormat format, CpuCopy copy, int levels);
  void RequireInside(Vector2Int origin, Vector2Int size) const;
  void Write(Vector2Int origin, Vector2Int size, const uint8_t* pixels);
  std::vector<uint8_t> _pixels;
  bool _isPremultiplied = false;
};

// Pictures of one size in one texture: the frames of an animation.
class Texture2DArray final : public Texture {
 public:
  static Ref<Texture2DArray> Create(int width, int height, int layers, TextureFormat format = TextureFormat::Rgba32);
  int Layers() const { return _layers; }
  void Upload(int layer, std::span<const uint8_t> pixels);

 private:
  Texture2DArray(Vector2Int size, int layers, TextureFormat format);
  int _layers;
};

// A texture to draw into. Cleared to transparent at first.
class RenderTexture final : public Texture {
 public:
  // Where the device cannot draw into half floats, the texture has 8 bits per channel. Depth always has 24 bits:
  // neighbouring characters stand 0.0003 units apart.
  static Ref<RenderTexture> Create(int width, int height, bool depth = false,
                                   TextureFormat format = TextureFormat::Rgba32);
  ~RenderTexture() override;
  bool IsPremultiplied() const override { return true; }
  int TimesDrawn() const { return _timesDrawn; }  // how often somebody has begun to draw into it

 private:
  friend class GraphicsDevice;
  RenderTexture(Vector2Int size, bool depth, TextureFormat format);
  int _timesDrawn = 0;
  uint32_t _framebuffer = 0, _depth = 0;
};

}  // namespace Vaziza::Engine
