/*
 * Decodes GIF files frame by frame into a full RGBA canvas. GifFile walks through the records with
 * giflib, which gets its bytes from a span. GifReader runs over the file once to count the frames,
 * then reads it again through a second GifFile and lays each frame over what the one before it
 * left behind. After the last frame it opens the same bytes anew and starts over, so they must
 * outlive the reader. The functions at the end are the C interface, where a failure becomes null
 * or zero.
 */
#include <gif_lib.h>

#include "native/codecs/Picture.h"

namespace Vaziza {

using namespace Codecs;

namespace {

void Check(int status) {
  if (status != GIF_OK) throw Error("Invalid GIF data");
}

// The records of a GIF file, one after another.
struct GifFile {
  GifFile(const GifFile&) = delete;  // giflib keeps the address of the rest
  explicit GifFile(std::span<const uint8_t> file) : rest(file) {
    // Captures nothing, since giflib takes a plain function pointer; the span comes in through
    // UserData. At the end of the bytes it returns fewer than asked for, which giflib reports as
    // an error.
    auto read = [](GifFileType* gif, GifByteType* out, int size) {
      auto& rest = *static_cast<std::span<const uint8_t>*>(gif->UserData);
      auto part = rest.first(std::min(rest.size(), size_t(size)));
      std::ranges::copy(part, out);
      rest = rest.subspan(part.size());
      return int(part.size());
    };
    gif.reset(DGifOpen(&rest, read, nullptr));
    if (!gif) throw Error("Invalid GIF header");
  }

  // Goes on to the next frame and reads its description; false after the last one.
  bool NextFrame() {
    // A control block holds for one frame, so nothing may remain of the last one. Zero would be a
    // valid transparent index, hence the explicit value for none.
    control = {};
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    for (GifRecordType type = UNDEFINED_RECORD_TYPE;;) {
      Check(DGifGetRecordType(gif.get(), &type));
      if (type == IMAGE_DESC_RECORD_TYPE) {
        Check(DGifGetImageDesc(gif.get()));
        return true;
      }
      if (type == TERMINATE_RECORD_TYPE) return false;
      int code;
      GifByteType* block;
      Check(DGifGetExtension(gif.get(), &code, &block));
      // The first byte of a block is its length, the data follow. A control block of the wrong
      // length changes nothing, and the defaults stay.
      if (code == GRAPHICS_EXT_FUNC_CODE && block) DGifExtensionToGCB(block[0], block + 1, &control);
      while (block) Check(DGifGetExtensionNext(gif.get(), &block));
    }
  }

  // Passes over the compressed blocks without unpacking them. It must follow a NextFrame that
  // returned true, or the next record would be looked for in the middle of the pixels.
  void SkipPixels() {
    int codeSize;
    GifByteType* block;
    Check(DGifGetCode(gif.get(), &codeSize, &block));
    while (block) Check(DGifGetCodeNext(gif.get(), &block));
  }

  struct Close {
    void operator()(GifFileType* gif) const { DGifCloseFile(gif, nullptr); }
  };

  // Declared before gif, so that it is still there while the handle is closed.
  std::span<const uint8_t> rest;
  std::unique_ptr<GifFileType, Close> gif;
  // Belongs to the frame found last. The delay counts hundredths of a second: 5 becomes 50
  // milliseconds in GifReader::Next, while 0 and 1 become 100.
  GraphicsControlBlock control;
};

}  // namespace

class GifReader : public PictureReader {
 public:
  explicit GifReader(std::span<const uint8_t> bytes) : _bytes(bytes), _file(bytes) {
    frameCount = CountFrames(bytes);
    if (frameCount < 1) throw Error("No frame in a GIF file");
    width = _file->gif->SWidth;
    height = _file->gif->SHeight;
    if (width < 1 || height < 1) throw Error("Invalid GIF header");
  }

  // A file that was cut off has the frames that arrived whole.
  static int CountFrames(std::span<const uint8_t> bytes) {
    int count = 0;
    try {
      // The count goes up after the pixels were passed, so a file that breaks off in its third
      // frame gives 2.
      for (GifFile file(bytes); file.NextFrame(); ++count) file.SkipPixels();
    } catch (const Error&) {
    }
    return count;
  }

  const Picture& Next(int, int) override {
    if (!_canvas.rgba) {  // not before: a reader may be asked for the size alone
      _canvas = Picture(width, height);
      Clear({0, 0, width, height});
    }
    // giflib can't go back, so the file is opened again, and the whole canvas is marked for
    // clearing just below.
    if (_next == frameCount) {
      _next = 0;
      _file.emplace(_bytes);
      _disposal = DISPOSE_BACKGROUND;
      _area = {0, 0, width, height};
    }
    // The last frame is disposed of here and not when it was drawn, because the caller may use the
    // canvas until this call.
    if (_disposal == DISPOSE_BACKGROUND) Clear(_area);
    if (_disposal == DISPOSE_PREVIOUS) std::memcpy(_canvas.rgba.get(), _previous.rgba.get(), _canvas.SizeInBytes());

    _file->NextFrame();
    int disposal = _file->control.DisposalMode;
    // The copy has to be made before Draw changes the canvas.
    if (disposal == DISPOSE_PREVIOUS) {
      if (!_previous.rgba) _previous = Picture(width, height);
      std::memcpy(_previous.rgba.get(), _canvas.rgba.get(), _canvas.SizeInBytes());
    }
    _disposal = disposal;
    // Files without a pause, or with the shortest, were made for viewers that play them at this pace.
    duration = _file->control.DelayTime > 1 ? _file->control.DelayTime * 10 : 100;
    Draw();
    ++_next;
    return _canvas;
  }

 private:
  void Clear(const RectInt& area) {
    for (int y = area.y; y < area.y + area.height; ++y) {
      std::memset(_canvas.Row(y) + area.x * 4, 0, size_t(area.width) * 4);
    }
  }

  void Draw() {
    const GifImageDesc& frame = _file->gif->Image;
    const ColorMapObject* colors = frame.ColorMap ? frame.ColorMap : _file->gif->SColorMap;
    if (!colors || int64_t(frame.Width) * frame.Height > MaxPixels) throw Error("Invalid GIF frame");
    // Cuts the frame to the canvas. On one 100 pixels wide, a frame of 20 at 90 keeps 10 columns;
    // one that starts at 120 is moved to 100 and keeps none.
    int left = std::min(frame.Left, width), top = std::min(frame.Top, height);
    _area = {left, top, std::min(frame.Width, width - left), std::min(frame.Height, height - top)};

    std::vector<GifPixelType> line(frame.Width);
    // Lines below the canvas are unpacked too, since the data can only be read in order.
    // Transparent pixels and indices beyond the palette leave the canvas as it was.
    auto drawLine = [&](int y) {
      Check(DGifGetLine(_file->gif.get(), line.data(), frame.Width));
      if (y >= _area.height) return;
      uint8_t* out = _canvas.Row(top + y) + left * 4;
      for (int x = 0; x < _area.width; ++x, out += 4) {
        if (line[x] == _file->control.TransparentColor || line[x] >= colors->ColorCount) continue;
        const GifColorType& color = colors->Colors[line[x]];
        out[0] = color.Red;
        out[1] = color.Green;
        out[2] = color.Blue;
        out[3] = 255;
      }
    };
    struct Pass {
      int first, step;
    };
    // Interlaced lines come in four passes: with 8 of them the order is 0, 4, 2, 6, 1, 3, 5, 7.
    static constexpr Pass Whole[] = {{0, 1}}, Interlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    for (auto [first, step] : frame.Interlace ? std::span<const Pass>(Interlaced) : std::span<const Pass>(Whole)) {
      for (int y = first; y < frame.Height; y += step) drawLine(y);
    }
  }

  std::span<const uint8_t> _bytes;
  std::optional<GifFile> _file;
  int _next = 0;
  int _disposal = DISPOSAL_UNSPECIFIED;  // what becomes of the last frame, and where it lies
  RectInt _area;
  Picture _canvas, _previous;
};

std::unique_ptr<PictureReader> Codecs::OpenGif(std::span<const uint8_t> file) {
  return std::make_unique<GifReader>(file);
}

GifReader* GifOpen(const uint8_t* file, size_t length) {
  return OrNull([&] { return new GifReader({file, length}); });
}

NativeImageData* GifNextFrame(GifReader* gif) {
  return OrNull([&]() -> NativeImageData* {
    if (!gif) return nullptr;
    auto image = std::make_unique<Image>(gif->width, gif->height);
    image->SetFrame(0, gif->Next(0, 0));
    image->SetDuration(0, gif->duration);
    return image.release();
  });
}

void GifClose(GifReader* gif) { delete gif; }

int32_t GetGifFrameCount(const uint8_t* file, size_t length) {
  return OrNull([&] { return GifReader::CountFrames({file, length}); });
}

// Each frame builds on those before it, so index 3 takes four calls of Next, the last of them in
// GifNextFrame.
NativeImageData* DecodeGifFrame(const uint8_t* file, size_t length, int32_t index) {
  return OrNull([&]() -> NativeImageData* {
    GifReader gif({file, length});
    if (index < 0 || index >= gif.frameCount) return nullptr;
    for (int i = 0; i < index; ++i) gif.Next(0, 0);
    return GifNextFrame(&gif);
  });
}

}  // namespace Vaziza
