/*
 * Turns SVG shapes into pictures: a sheet of furniture strips in one texture, or a single WebP
 * image. Sheet::Add draws its shapes once, finds the painted part of each cut and keeps the pixels
 * with their strips in _drawings. ToArchive then lets Arrange find room for the drawings, copies
 * them into one texture and lists where each strip lies, while Colors looks only at the drawing
 * that was added first. Both read what Add has gathered and change nothing. The WebP functions use
 * the same Draw, but keep no state between calls.
 */
#include "content/Sheet.h"

#include <webp/encode.h>
#include <zlib.h>

#include "content/Content.h"
#include "native/codecs/Canvas.h"
#include "native/codecs/SvgDocument.h"
#include "native/codecs/SvgValues.h"

namespace Vaziza::Content {

namespace {

constexpr int TileWidth = 96;
constexpr int Margin = 1;  // clear pixels around each picture: soft edges need them

// Starts with first above last, which marks a column without paint; Add relies on that to skip it.
struct Rows {  // where a column of pixels is not clear
  int first = INT_MAX, last = -1;
};

// What a document shows of a rectangle: colours that are not premultiplied, the top row first.
std::vector<uint8_t> Draw(const SvgDocument& document, Vector2Int origin, Vector2Int size, std::vector<Rows>& rows,
                          double scale = 1) {
  Codecs::Canvas canvas(size.x, size.y);
  // The scale is set first, so the shift counts in units of the document: a point p lands on (p -
  // origin) * scale.
  cairo_scale(canvas, scale, scale);
  cairo_translate(canvas, -origin.x, -origin.y);
  document.Draw(canvas, {});
  cairo_surface_flush(canvas.Surface());
  const uint8_t* data = cairo_image_surface_get_data(canvas.Surface());
  const int stride = cairo_image_surface_get_stride(canvas.Surface());
  // Filled with zeros, so the clear pixels skipped below stay 0 in all four channels.
  std::vector<uint8_t> rgba(size_t(size.x) * size.y * 4);
  rows.assign(size.x, {});
  for (int y = 0; y < size.y; ++y) {
    auto argb = reinterpret_cast<const uint32_t*>(data + size_t(y) * stride);
    uint8_t* out = rgba.data() + size_t(y) * size.x * 4;
    for (int x = 0; x < size.x; ++x, out += 4) {
      const uint32_t pixel = argb[x], alpha = pixel >> 24;
      if (alpha == 0) continue;
      const uint32_t half = alpha / 2;
      // Cairo keeps colours multiplied by alpha. This divides it out again, and half of alpha
      // makes it round to the nearest: red 64 at alpha 128 gives (64 * 255 + 64) / 128 = 128.
      // Alpha 0 has been skipped, as nothing can be divided by it.
      out[0] = uint8_t(((pixel >> 16 & 255) * 255 + half) / alpha);
      out[1] = uint8_t(((pixel >> 8 & 255) * 255 + half) / alpha);
      out[2] = uint8_t(((pixel & 255) * 255 + half) / alpha);
      out[3] = uint8_t(alpha);
      Rows& column = rows[x];
      if (column.last < 0) column.first = y;
      column.last = y;
    }
  }
  return rgba;
}

void AppendBigEndian(std::string& bytes, uint32_t value, int count) {
  for (int shift = (count - 1) * 8; shift >= 0; shift -= 8) bytes += char(value >> shift);
}

std::string Deflate(std::string_view bytes) {
  // Goes in as the room for the worst case and comes out as the packed length, to which the string
  // is then cut.
  auto size = compressBound(bytes.size());
  std::string packed(size, '\0');
  compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size(),
            6);
  packed.resize(size);
  return packed;
}

// A texture of four bytes a pixel in its container.
std::string ToTexture(std::string_view rgba, Vector2Int size) {
  // These words have the machine's byte order, unlike the fields of the container below. The
  // height stands before the width.
  std::array<uint32_t, 13> header{0x03525650, 0, 'r' | 'g' << 8 | 'b' << 16 | 'a' << 24, 0x08080808, 0, 0,
                                  uint32_t(size.y), uint32_t(size.x), 1, 1, 1, 1, 0};
  std::string content(reinterpret_cast<const char*>(header.data()), sizeof header);
  content += rgba;
  std::string file = "CCZ!";
  AppendBigEndian(file, 0, 2);
  AppendBigEndian(file, 2, 2);
  AppendBigEndian(file, 0, 4);
  // The length before packing, header included: 2 by 2 pixels make 52 + 16 = 68.
  AppendBigEndian(file, uint32_t(content.size()), 4);
  return file + Deflate(content);
}

}  // namespace

std::vector<std::string> Sheet::Add(const std::string& shapes, std::span<const Cut> cuts, Vector2Int footprint,
                                    bool hangsFromLeft) {
  const auto document = SvgDocument::Parse(
      fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1">{}</svg>)", shapes), true);
  const auto box = document->PaintedBox();
  if (box.IsEmpty()) return {};
  // Rounds outwards to whole pixels and adds the margin: paint from 10.4 to 20.2 gives left 9 and
  // a width of 22 - 9 = 13. What hangs from its left edge starts at the origin instead.
  const int left = hangsFromLeft ? 0 : int(std::floor(box.left)) - Margin;
  const int top = int(std::floor(box.top)) - Margin;
  const Vector2Int size{int(std::ceil(box.right)) + Margin - left, int(std::ceil(box.bottom)) + Margin - top};

  // The origin lies footprint.y tiles from the left of the untrimmed drawing, at its bottom. A
  // footprint of 2 by 1 makes that drawing 288 wide, with the origin at 96.
  const Vector2Int corner{footprint.y * TileWidth, -top};
  Drawing drawing{.size = size, .source = {(footprint.x + footprint.y) * TileWidth, corner.y}};
  std::vector<Rows> rows;
  drawing.rgba = Draw(*document, {left, top}, size, rows);

  std::vector<std::string> names;
  for (auto& cut : cuts) {
    // Cuts count from the origin, columns from the left of the picture. Clamping also closes a cut
    // that has no edge on one side.
    const int from = std::max(cut.from - left, 0), to = std::min(cut.to - left, size.x);
    // Starts inside out, so a cut without paint still has min.x >= max.x after the loop and is
    // left out.
    Vector2Int min = size, max;
    for (int x = from; x < to; ++x) {
      if (rows[x].first > rows[x].last) continue;
      min = {std::min(min.x, x), std::min(min.y, rows[x].first)};
      max = {x + 1, std::max(max.y, rows[x].last + 1)};
    }
    if (min.x >= max.x) continue;
    // The margin stops at the cut: neighbouring strips never share a column, and still meet where
    // the paint goes on.
    min = {hangsFromLeft ? from : std::max(min.x - Margin, from), min.y - Margin};
    max = {std::min(max.x + Margin, to), max.y + Margin};
    // The rectangle counts from the corner of the picture, the place from that of the untrimmed
    // drawing. With left at -97 and the origin at 96, column 0 gets place -1: the margin may lie
    // outside.
    drawing.strips.push_back(
        {cut.name, RectInt::FromMinMax(min, max), {left + min.x + corner.x, top + min.y + corner.y}});
    names.push_back(cut.name);
  }
  if (!names.empty()) _drawings.push_back(std::move(drawing));
  return names;
}

// In rows, the tallest first.
Vector2Int Sheet::Arrange(std::vector<Vector2Int>& places) const {
  // Only the order is sorted, so places[i] still belongs to _drawings[i].
  std::vector<size_t> order(_drawings.size());
  double area = 0;
  int width = 0;
  for (size_t i = 0; i < order.size(); ++i) {
    order[i] = i;
    area += double(_drawings[i].size.x) * _drawings[i].size.y;
    width = std::max(width, _drawings[i].size.x);
  }
  // Equal heights go by index, which keeps the layout the same for the same drawings.
  std::ranges::sort(order, {}, [&](size_t i) { return std::pair(-_drawings[i].size.y, i); });
  // Aims at a square with a tenth to spare, but no narrower than the widest drawing, which must
  // fit in a row. 100 by 100 and 50 by 40 give sqrt(13200), so 114: the second doesn't fit beside
  // the first and goes to (0, 100).
  width = std::max(width, int(std::sqrt(area * 1.1)));
  places.resize(order.size());
  Vector2Int next;
  int rowHeight = 0;
  for (size_t i : order) {
    const auto size = _drawings[i].size;
    // The old row height must move the next row down before it is reset.
    if (next.x + size.x > width) next = {0, next.y + rowHeight}, rowHeight = 0;
    places[i] = next;
    next.x += size.x + Margin;  // what hangs from its left edge has none there
    rowHeight = std::max(rowHeight, size.y);
  }
  return {width, next.y + rowHeight};
}

// Works out the hue in degrees, then lets brightness and paleness choose the name. (200, 100, 50)
// has range 150 and hue 20; it isn't pale and 200 is not below 190, so it is Orange.
static fbs::item::ColorTag NameColor(int red, int green, int blue) {
  using enum fbs::item::ColorTag;
  const auto [darkest, lightest] = std::minmax({red, green, blue});
  const double range = lightest - darkest;
  if (lightest < 70) return Black;
  // Greys leave here, so the range is above zero in the divisions below.
  if (range < 0.15 * lightest) return lightest > 220 ? White : Gray;
  const double sector = lightest == red     ? (green - blue) / range
                        : lightest == green ? 2 + (blue - red) / range
                                            : 4 + (red - green) / range;
  // Reds that lean to blue come out negative and go round the circle: (200, 50, 80) gives -12, so
  // 348, which is Red.
  const double hue = sector * 60 + (sector < 0 ? 360 : 0);
  const bool isPale = darkest > 0.5 * lightest;
  if (hue < 18 || hue >= 345) return isPale ? Pink : lightest < 165 ? Brown : Red;
  if (hue < 45) return isPale || lightest < 190 ? Brown : Orange;
  if (hue < 70) return lightest < 150 ? Brown : Yellow;
  if (hue < 170) return Green;
  if (hue < 250) return Blue;
  return hue < 300 || lightest < 170 ? Purple : Pink;
}

std::vector<fbs::item::ColorTag> Sheet::Colors() const {
  if (_drawings.empty()) return {};
  std::map<fbs::item::ColorTag, int> counts;
  int all = 0;
  const auto& rgba = _drawings.front().rgba;
  for (size_t i = 0; i < rgba.size(); i += 4) {
    if (rgba[i + 3] < 200) continue;  // shadows, and glass
    ++counts[NameColor(rgba[i], rgba[i + 1], rgba[i + 2])];
    ++all;
  }
  std::vector<fbs::item::ColorTag> colors;
  for (auto [color, count] : counts) {
    // More than a sixth of the solid pixels, so at most five colours pass. They come in the order
    // of the enum, not by their share.
    if (count * 6 > all) colors.push_back(color);
  }
  return colors;
}

std::string Sheet::ToArchive(const std::string& id) const {
  std::vector<Vector2Int> places;
  const auto size = Arrange(places);
  std::string rgba(size_t(size.x) * size.y * 4, '\0');
  std::string list =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n<dict>\n<key>frames</key>\n<dict>\n";
  for (size_t i = 0; i < _drawings.size(); ++i) {
    const auto& drawing = _drawings[i];
    const auto place = places[i];
    for (int y = 0; y < drawing.size.y; ++y) {
      // Row by row, since a row of the texture is longer than one of the drawing.
      std::copy_n(&drawing.rgba[size_t(y) * drawing.size.x * 4], size_t(drawing.size.x) * 4,
                  rgba.begin() + (size_t(place.y + y) * size.x + place.x) * 4);
    }
    for (auto& [name, rect, at] : drawing.strips) {
      // Doubled braces print as single ones. The frame is where the strip lies in the texture,
      // sourceColorRect where it belongs in the untrimmed drawing.
      list += fmt::format(
          "<key>{}</key>\n<dict>\n<key>frame</key><string>{{{{{},{}}},{{{},{}}}}}</string>\n"
          "<key>sourceColorRect</key><string>{{{{{},{}}},{{{},{}}}}}</string>\n"
          "<key>sourceSize</key><string>{{{},{}}}</string>\n<key>sourceScale</key><real>1</real>\n</dict>\n",
          name, place.x + rect.x, place.y + rect.y, rect.width, rect.height, at.x, at.y, rect.width, rect.height,
          drawing.source.x, drawing.source.y);
    }
  }
  const ArchiveFile files[] = {{id + ".pvr.ccz", ToTexture(rgba, size), true},
                               {id + ".plist", list + "</dict>\n</dict>\n</plist>\n"}};
  return WriteArchive(files);
}

namespace {

std::string ToWebP(std::span<const uint8_t> rgba, Vector2Int size) {
  uint8_t* bytes = nullptr;
  const size_t length = WebPEncodeLosslessRGBA(rgba.data(), size.x, size.y, size.x * 4, &bytes);
  // Takes the buffer before the check, so it is freed on a throw, too; the result is a copy.
  const std::unique_ptr<uint8_t, decltype(&WebPFree)> file(bytes, WebPFree);
  if (length == 0) throw Error("a picture can't be written");
  return {reinterpret_cast<char*>(bytes), length};
}

// Each value becomes the mean of those around it in its line. Thrice, in both directions, that is a soft lens.
void Soften(std::vector<uint8_t>& rgba, int lines, int length, int toNextLine, int toNext, int radius) {
  // A copy of the line, because the means overwrite the values that later ones still need.
  std::vector<uint8_t> line(length);
  for (int i = 0; i < lines; ++i) {
    for (int channel = 0; channel < 4; ++channel) {
      uint8_t* values = rgba.data() + size_t(i) * toNextLine + channel;
      for (int j = 0; j < length; ++j) line[j] = values[size_t(j) * toNext];
      auto at = [&](int j) { return int(line[std::clamp(j, 0, length - 1)]); };
      int sum = 0;
      for (int j = -radius; j <= radius; ++j) sum += at(j);
      for (int j = 0; j < length; ++j) {
        values[size_t(j) * toNext] = uint8_t(sum / (2 * radius + 1));
        // Moves the window on by one instead of adding it up anew: 40 + 60 - 10 = 90, mean 30.
        sum += at(j + radius + 1) - at(j - radius);
      }
    }
  }
}

}  // namespace

RectInt PageOf(const std::string& svg) { return SvgDocument::Parse(svg, false)->rect; }

std::string DrawWebP(const std::string& svg) {
  const auto document = SvgDocument::Parse(svg, false);
  const auto& page = document->rect;
  std::vector<Rows> rows;
  return ToWebP(Draw(*document, page.Position(), page.Size(), rows), page.Size());
}

std::string DrawLargeWebP(const std::string& svg) {
  constexpr double Side = 900;
  const auto document = SvgDocument::Parse(svg, false);
  const auto& page = document->rect;
  // Brings the longer side to 900 but never shrinks: 300 by 200 is drawn at 900 by 600, and a page
  // 1200 wide keeps its size.
  const double scale = std::max(Side / std::max(page.width, page.height), 1.0);
  const Vector2Int size(int(page.width * scale), int(page.height * scale));
  std::vector<Rows> rows;
  return ToWebP(Draw(*document, page.Position(), size, rows, scale), size);
}

std::string DrawSoftWebP(const std::string& svg) {
  const auto document = SvgDocument::Parse(svg, false);
  const auto& page = document->rect;
  std::vector<Rows> rows;
  auto rgba = Draw(*document, page.Position(), page.Size(), rows);
  constexpr int Radius = 9, Part = 8;
  for (int times = 0; times < 3; ++times) {
    // First along the rows, then, with the steps exchanged, along the columns.
    Soften(rgba, page.height, page.width, page.width * 4, 4, Radius);
    Soften(rgba, page.width, page.height, 4, page.width * 4, Radius);
  }
  const Vector2Int size{page.width / Part, page.height / Part};
  std::vector<uint8_t> small;
  for (int y = 0; y < size.y; ++y) {
    for (int x = 0; x < size.x; ++x) {
      // Takes the pixel in the middle of each block of 8 by 8, columns 4, 12, 20 and so on. One is
      // enough, as each mean already spans 19 pixels. What is left over at the right and bottom is
      // dropped.
      const auto* pixel = &rgba[(size_t(y * Part + Part / 2) * page.width + x * Part + Part / 2) * 4];
      small.insert(small.end(), pixel, pixel + 4);
    }
  }
  return ToWebP(small, size);
}

}  // namespace Vaziza::Content
