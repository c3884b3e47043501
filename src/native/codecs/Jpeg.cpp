/*
 * Decodes a JPEG file with libjpeg into one upright RGBA picture. The constructor reads the header
 * and the Exif orientation, so that width and height are known as the picture will be shown; the
 * first call of Next decodes the rows, turns them and keeps the result. Errors inside the library
 * reach Fail, which jumps back into ReadHeader or ReadRows; these return false, and their callers
 * throw. The bytes of the file must stay until the first Next is done.
 */
#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>
#include <jerror.h>

#include "native/codecs/Picture.h"

namespace Vaziza::Codecs {

namespace {

constexpr int MaxScans = 200;  // a small file may ask for any number of passes over a large picture

// Derives from the library's struct, so that Fail can get from the pointer it is handed to the
// jump buffer. The base starts out zeroed, which lets the destructor run even when nothing was
// created.
struct Decoder : jpeg_decompress_struct {
  Decoder() : jpeg_decompress_struct{} {}
  ~Decoder() { jpeg_destroy_decompress(this); }
  Decoder(const Decoder&) = delete;
  jpeg_error_mgr errors{};
  jpeg_progress_mgr progressManager{};
  std::jmp_buf failure;
};

// Must not return: libjpeg relies on that after an error, and its own handler would end the
// process.
[[noreturn]] void Fail(j_common_ptr jpeg) {
  std::longjmp(static_cast<Decoder*>(reinterpret_cast<j_decompress_ptr>(jpeg))->failure, 1);
}

// From 1 to 8, in the numbering of the Exif standard.
int ReadOrientation(const jpeg_decompress_struct& jpeg) {
  for (auto marker = jpeg.marker_list; marker; marker = marker->next) {
    std::string_view data(reinterpret_cast<const char*>(marker->data), marker->data_length);
    // The same kind of marker also carries other metadata. The length is given because the text
    // contains zeros.
    if (!data.starts_with(std::string_view("Exif\0\0", 6))) continue;
    data.remove_prefix(6);
    bool littleEndian = data.starts_with("II");
    // Reads a number in the byte order of the file. Outside the data it gives 0, so a damaged
    // offset leads to an empty directory or to tags that don't match.
    auto read = [&](size_t offset, size_t size) {
      size_t value = 0;
      if (offset > data.size() || size > data.size() - offset) return value;
      for (size_t i = 0; i < size; ++i)
        value |= size_t(uint8_t(data[offset + i])) << 8 * (littleEndian ? i : size - 1 - i);
      return value;
    };
    // Offsets count from the byte order mark. A directory is a count of two bytes, then entries of
    // 12 bytes with the tag at 0 and the value at 8.
    size_t directory = read(4, 4);
    for (size_t i = 0, count = read(directory, 2); i < count; ++i) {
      size_t entry = directory + 2 + i * 12;
      if (read(entry, 2) != 0x112) continue;
      size_t orientation = read(entry + 8, 2);
      return orientation >= 1 && orientation <= 8 ? int(orientation) : 1;
    }
  }
  return 1;
}

// Looks up the source of each pixel in the result. With orientation 6, a picture of 3 x 2 becomes
// 2 x 3, and its lower left pixel (0, 1) lands in the upper left corner.
Picture Upright(Picture picture, int orientation) {
  if (orientation == 1) return picture;
  int right = picture.width - 1, bottom = picture.height - 1;
  bool sideways = orientation >= 5;
  Picture result(sideways ? picture.height : picture.width, sideways ? picture.width : picture.height);
  bool fromRight = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
  bool fromBottom = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
  for (int y = 0; y < result.height; ++y) {
    for (int x = 0; x < result.width; ++x) {
      int sourceX = sideways ? y : x, sourceY = sideways ? x : y;
      if (fromRight) sourceX = right - sourceX;
      if (fromBottom) sourceY = bottom - sourceY;
      std::memcpy(result.Row(y) + x * 4, picture.Row(sourceY) + sourceX * 4, 4);
    }
  }
  return result;
}

// setjmp lies in functions that own nothing: what a jump skips is never destroyed.
class JpegReader : public PictureReader {
 public:
  explicit JpegReader(std::span<const uint8_t> file) {
    // Fills in all the handlers, so it has to come before two of them are replaced.
    _jpeg.err = jpeg_std_error(&_jpeg.errors);
    _jpeg.errors.error_exit = Fail;
    _jpeg.errors.emit_message = [](j_common_ptr jpeg, int) {
      if (jpeg->err->msg_code == JWRN_HIT_MARKER) Fail(jpeg);  // the file ends before the picture does
    };
    _jpeg.progressManager.progress_monitor = [](j_common_ptr jpeg) {
      if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > MaxScans) Fail(jpeg);
    };
    if (!ReadHeader(file)) throw Error("Invalid JPEG header");
    // Several scans are collected in memory before the first row comes out.
    if (jpeg_has_multiple_scans(&_jpeg) && int64_t(_jpeg.image_width) * _jpeg.image_height > MaxPixels) {
      throw Error("JPEG picture too large");
    }
    _orientation = ReadOrientation(_jpeg);
    width = int(_jpeg.image_width);
    height = int(_jpeg.image_height);
    if (_orientation >= 5) std::swap(width, height);
  }

  const Picture& Next(int wantedWidth, int wantedHeight) override {
    // Decoding happens once; later calls get the same picture, whatever size they want.
    if (_picture.rgba) return _picture;
    if (_orientation >= 5) std::swap(wantedWidth, wantedHeight);
    // Decoding to half the size, up to three times, saves more than it costs to scale the rest.
    _jpeg.scale_num = 1;
    // Takes the largest divisor that leaves both sides big enough. For 900 x 600 out of 4000 x
    // 3000, 8 gives 500 x 375, which is too small, and 4 gives 1000 x 750.
    for (_jpeg.scale_denom = 8; _jpeg.scale_denom > 1; _jpeg.scale_denom /= 2) {
      if (_jpeg.image_width / _jpeg.scale_denom >= unsigned(wantedWidth) &&
          _jpeg.image_height / _jpeg.scale_denom >= unsigned(wantedHeight)) {
        break;
      }
    }
    // libjpeg doesn't turn inks into RGB, so these files come out as CMYK and are converted below.
    bool inks = _jpeg.jpeg_color_space == JCS_CMYK || _jpeg.jpeg_color_space == JCS_YCCK;
    _jpeg.out_color_space = inks ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_calc_output_dimensions(&_jpeg);
    Picture picture(_jpeg.output_width, _jpeg.output_height);
    if (!ReadRows(picture)) throw Error("Invalid JPEG data");
    if (inks) {  // stored inverted, as the programs that write such files do
      for (uint8_t *pixel = picture.rgba.get(), *end = pixel + picture.SizeInBytes(); pixel != end; pixel += 4) {
        // 255 stands for no ink here, so the product gives the brightness: 200 with a black of 128
        // becomes 100.
        for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(pixel[i] * pixel[3] / 255);
        pixel[3] = 255;
      }
    }
    return _picture = Upright(std::move(picture), _orientation);
  }

 private:
  bool ReadHeader(std::span<const uint8_t> file) {
    // Zero at first, and 1 when Fail jumps back here. It comes before the decoder is created, as
    // that may fail already.
    if (setjmp(_jpeg.failure)) return false;
    jpeg_create_decompress(&_jpeg);
    // Creating the decoder clears the struct except for the error handler, so this can't be set
    // earlier.
    _jpeg.progress = &_jpeg.progressManager;
    jpeg_mem_src(&_jpeg, file.data(), file.size());
    // Markers are dropped unless they are asked for before the header is read.
    jpeg_save_markers(&_jpeg, JPEG_APP0 + 1, 0xFFFF);
    return jpeg_read_header(&_jpeg, TRUE) == JPEG_HEADER_OK;
  }

  // The picture belongs to the caller, so a jump out of the loop doesn't lose its memory.
  bool ReadRows(const Picture& picture) {
    if (setjmp(_jpeg.failure)) return false;
    jpeg_start_decompress(&_jpeg);
    while (_jpeg.output_scanline < _jpeg.output_height) {
      JSAMPROW row = picture.Row(int(_jpeg.output_scanline));
      jpeg_read_scanlines(&_jpeg, &row, 1);
    }
    return true;
  }

  Decoder _jpeg;
  int _orientation = 1;
  Picture _picture;
};

}  // namespace

std::unique_ptr<PictureReader> OpenJpeg(std::span<const uint8_t> file) { return std::make_unique<JpegReader>(file); }

}  // namespace Vaziza::Codecs
