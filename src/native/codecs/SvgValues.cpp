/*
 * Reads the small languages inside SVG attributes (numbers, colours, transforms and path data) and
 * does the geometry on boxes and cairo paths that goes with them. TakeNumber is the base of the
 * reading: it takes one number off the front of a view, and the lists, colours, transforms and
 * path commands are built by calling it again and again. PathBuilder turns outlines into cairo's
 * path data. Its methods append through Add, which also tracks the current point, so arcs and
 * relative commands depend on what was added before. Text that can't be read raises no error here:
 * it gives an empty value or ends the reading with what was found so far.
 */
#include "native/codecs/SvgValues.h"

#include <numbers>

#include "native/codecs/Canvas.h"

namespace Vaziza::Codecs {

namespace {

// Keeps later sums and products far from overflow: "1e300" is read as 1e9.
constexpr double MaxNumber = 1e9;
constexpr double MaxCoordinate = 1 << 22;  // cairo's numbers wrap round beyond twice that

// Drawing programs write short names instead of digits wherever these are longer.
constexpr std::pair<std::string_view, uint32_t> NamedColors[] = {
    {"aliceblue", 0xF0F8FF}, {"antiquewhite", 0xFAEBD7}, {"aqua", 0x00FFFF}, {"aquamarine", 0x7FFFD4},
    {"azure", 0xF0FFFF}, {"beige", 0xF5F5DC}, {"bisque", 0xFFE4C4}, {"black", 0x000000}, {"blanchedalmond", 0xFFEBCD},
    {"blue", 0x0000FF}, {"blueviolet", 0x8A2BE2}, {"brown", 0xA52A2A}, {"burlywood", 0xDEB887}, {"cadetblue", 0x5F9EA0},
    {"chartreuse", 0x7FFF00}, {"chocolate", 0xD2691E}, {"coral", 0xFF7F50}, {"cornflowerblue", 0x6495ED},
    {"cornsilk", 0xFFF8DC}, {"crimson", 0xDC143C}, {"cyan", 0x00FFFF}, {"darkblue", 0x00008B}, {"darkcyan", 0x008B8B},
    {"darkgoldenrod", 0xB8860B}, {"darkgray", 0xA9A9A9}, {"darkgreen", 0x006400}, {"darkgrey", 0xA9A9A9},
    {"darkkhaki", 0xBDB76B}, {"darkmagenta", 0x8B008B}, {"darkolivegreen", 0x556B2F}, {"darkorange", 0xFF8C00},
    {"darkorchid", 0x9932CC}, {"darkred", 0x8B0000}, {"darksalmon", 0xE9967A}, {"darkseagreen", 0x8FBC8F},
    {"darkslateblue", 0x483D8B}, {"darkslategray", 0x2F4F4F}, {"darkslategrey", 0x2F4F4F}, {"darkturquoise", 0x00CED1},
    {"darkviolet", 0x9400D3}, {"deeppink", 0xFF1493}, {"deepskyblue", 0x00BFFF}, {"dimgray", 0x696969},
    {"dimgrey", 0x696969}, {"dodgerblue", 0x1E90FF}, {"firebrick", 0xB22222}, {"floralwhite", 0xFFFAF0},
    {"forestgreen", 0x228B22}, {"fuchsia", 0xFF00FF}, {"gainsboro", 0xDCDCDC}, {"ghostwhite", 0xF8F8FF},
    {"gold", 0xFFD700}, {"goldenrod", 0xDAA520}, {"gray", 0x808080}, {"green", 0x008000}, {"greenyellow", 0xADFF2F},
    {"grey", 0x808080}, {"honeydew", 0xF0FFF0}, {"hotpink", 0xFF69B4}, {"indianred", 0xCD5C5C}, {"indigo", 0x4B0082},
    {"ivory", 0xFFFFF0}, {"khaki", 0xF0E68C}, {"lavender", 0xE6E6FA}, {"lavenderblush", 0xFFF0F5},
    {"lawngreen", 0x7CFC00}, {"lemonchiffon", 0xFFFACD}, {"lightblue", 0xADD8E6}, {"lightcoral", 0xF08080},
    {"lightcyan", 0xE0FFFF}, {"lightgoldenrodyellow", 0xFAFAD2}, {"lightgray", 0xD3D3D3}, {"lightgreen", 0x90EE90},
    {"lightgrey", 0xD3D3D3}, {"lightpink", 0xFFB6C1}, {"lightsalmon", 0xFFA07A}, {"lightseagreen", 0x20B2AA},
    {"lightskyblue", 0x87CEFA}, {"lightslategray", 0x778899}, {"lightslategrey", 0x778899},
    {"lightsteelblue", 0xB0C4DE}, {"lightyellow", 0xFFFFE0}, {"lime", 0x00FF00}, {"limegreen", 0x32CD32},
    {"linen", 0xFAF0E6}, {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"mediumaquamarine", 0x66CDAA},
    {"mediumblue", 0x0000CD}, {"mediumorchid", 0xBA55D3}, {"mediumpurple", 0x9370DB}, {"mediumseagreen", 0x3CB371},
    {"mediumslateblue", 0x7B68EE}, {"mediumspringgreen", 0x00FA9A}, {"mediumturquoise", 0x48D1CC},
    {"mediumvioletred", 0xC71585}, {"midnightblue", 0x191970}, {"mintcream", 0xF5FFFA}, {"mistyrose", 0xFFE4E1},
    {"moccasin", 0xFFE4B5}, {"navajowhite", 0xFFDEAD}, {"navy", 0x000080}, {"oldlace", 0xFDF5E6}, {"olive", 0x808000},
    {"olivedrab", 0x6B8E23}, {"orange", 0xFFA500}, {"orangered", 0xFF4500}, {"orchid", 0xDA70D6},
    {"palegoldenrod", 0xEEE8AA}, {"palegreen", 0x98FB98}, {"paleturquoise", 0xAFEEEE}, {"palevioletred", 0xDB7093},
    {"papayawhip", 0xFFEFD5}, {"peachpuff", 0xFFDAB9}, {"peru", 0xCD853F}, {"pink", 0xFFC0CB}, {"plum", 0xDDA0DD},
    {"powderblue", 0xB0E0E6}, {"purple", 0x800080}, {"rebeccapurple", 0x663399}, {"red", 0xFF0000},
    {"rosybrown", 0xBC8F8F}, {"royalblue", 0x4169E1}, {"saddlebrown", 0x8B4513}, {"salmon", 0xFA8072},
    {"sandybrown", 0xF4A460}, {"seagreen", 0x2E8B57}, {"seashell", 0xFFF5EE}, {"sienna", 0xA0522D},
    {"silver", 0xC0C0C0}, {"skyblue", 0x87CEEB}, {"slateblue", 0x6A5ACD}, {"slategray", 0x708090},
    {"slategrey", 0x708090}, {"snow", 0xFFFAFA}, {"springgreen", 0x00FF7F}, {"steelblue", 0x4682B4}, {"tan", 0xD2B48C},
    {"teal", 0x008080}, {"thistle", 0xD8BFD8}, {"tomato", 0xFF6347}, {"turquoise", 0x40E0D0}, {"violet", 0xEE82EE},
    {"wheat", 0xF5DEB3}, {"white", 0xFFFFFF}, {"whitesmoke", 0xF5F5F5}, {"yellow", 0xFFFF00}, {"yellowgreen", 0x9ACD32},
};

void SkipSeparators(std::string_view& text) {
  // If nothing but separators is left, find returns npos, and the limit to the size empties the
  // view.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n,"), text.size()));
}

}  // namespace

void Box::Include(double x, double y) { Include({x, y, x, y}); }

void Box::Include(const Box& box) {
  *this = {std::min(left, box.left), std::min(top, box.top), std::max(right, box.right), std::max(bottom, box.bottom)};
}

// Boxes that don't meet give a left side beyond the right one: 0 to 10 within 20 to 30 gives 20 to
// 10.
Box Box::Within(const Box& box) const {
  return {std::max(left, box.left), std::max(top, box.top), std::min(right, box.right), std::min(bottom, box.bottom)};
}

Box BoxOf(const SvgDocument::Path& path) {
  constexpr double Precision = 64;  // cairo keeps positions in 256ths of its unit
  Canvas cairo(1, 1, CAIRO_FORMAT_A8);
  // With this scale, positions are kept in steps of 1/16384 instead of 1/256. A width of 0.01
  // would otherwise become 3/256, about 0.0117. cairo gives the extents in scaled units again, so
  // nothing has to be divided afterwards.
  cairo_scale(cairo, Precision, Precision);
  // cairo_append_path only reads the data, so the const_cast changes nothing.
  cairo_path_t all{CAIRO_STATUS_SUCCESS, const_cast<cairo_path_data_t*>(path.data()), int(path.size())};
  cairo_append_path(cairo, &all);
  Box box;
  cairo_path_extents(cairo, &box.left, &box.top, &box.right, &box.bottom);
  return box;
}

SvgDocument::Path Transform(SvgDocument::Path path, const cairo_matrix_t& matrix) {
  for (size_t i = 0; i < path.size(); i += size_t(path[i].header.length)) {
    for (int point = 1; point < path[i].header.length; ++point) {
      auto& [x, y] = path[i + point].point;
      cairo_matrix_transform_point(&matrix, &x, &y);
      // The limit applies after the transformation, as a large scale can carry even small
      // coordinates past cairo's range.
      x = std::clamp(x, -MaxCoordinate, MaxCoordinate);
      y = std::clamp(y, -MaxCoordinate, MaxCoordinate);
    }
  }
  return path;
}

// Applies `first`, then `second`: a scale of 2 followed by a move of 10 takes 3 to 16. The other
// order would give 26.
cairo_matrix_t Chain(const cairo_matrix_t& first, const cairo_matrix_t& second) {
  cairo_matrix_t result;
  cairo_matrix_multiply(&result, &first, &second);
  return result;
}

// Moves `text` past the number, so callers can look at what follows, such as a '%'. Numbers need
// no separator where the next can't belong to the last: "10-5" gives 10 and -5. On failure just
// the separators are gone.
std::optional<double> TakeNumber(std::string_view& text) {
  SkipSeparators(text);
  // from_chars takes no plus sign, so reading starts behind it; the length removed below still
  // counts it.
  auto start = text.data() + text.starts_with('+');
  double number;
  auto [end, error] = std::from_chars(start, text.data() + text.size(), number);
  // from_chars also accepts "inf" and "nan", which must not get into coordinates.
  if (error != std::errc() || !std::isfinite(number)) return std::nullopt;
  text.remove_prefix(size_t(end - text.data()));
  return std::clamp(number, -MaxNumber, MaxNumber);
}

// Stops at the first thing that isn't a number, so "1 2 x 3" gives 1 and 2. ParseTransform relies
// on this to stop at the bracket.
std::vector<double> ParseNumbers(std::string_view text) {
  std::vector<double> numbers;
  while (auto number = TakeNumber(text)) numbers.push_back(*number);
  return numbers;
}

// Knows nothing of "currentColor" or "none" and gives no value for them, as for unknown names; the
// callers decide what that means.
std::optional<Color32> ParseSvgColor(std::string_view text) {
  if (text.starts_with('#')) {
    auto color = ParseHexColor(text);
    return color ? std::optional(ToColor32(*color)) : std::nullopt;
  }
  auto name = ToLowerAscii(text);
  if (name.starts_with("rgb")) {
    std::string_view rest(name);
    // Moves behind the bracket. Without one, nothing is left and the first channel fails.
    rest.remove_prefix(std::min(rest.find('('), rest.size() - 1) + 1);
    uint8_t channels[4] = {0, 0, 0, 255};
    for (int i = 0; i < 4; ++i) {
      auto number = TakeNumber(rest);
      if (!number && i < 3) return std::nullopt;
      // Alpha may be missing, and then stays 255.
      if (!number) break;
      // A percentage counts against 100, a plain colour channel against 255 and a plain alpha
      // against 1. In "rgba(255 0 0 / 50%)" the alpha is 50 / 100 * 255, or 127.5 before rounding.
      double whole = rest.starts_with('%') ? 100 : i < 3 ? 255 : 1;
      channels[i] = SaturateRounded<uint8_t>(*number / whole * 255);
      rest.remove_prefix(std::min(rest.find_first_not_of("% /"), rest.size()));
    }
    return Color32{channels[0], channels[1], channels[2], channels[3]};
  }
  if (name == "transparent") return Color32{0, 0, 0, 0};
  // The binary search needs the table in alphabetical order; a name added out of place may not be
  // found, or may hide others.
  auto found = std::ranges::lower_bound(NamedColors, name, {}, [](auto& named) { return named.first; });
  if (found == std::end(NamedColors) || found->first != name) return std::nullopt;
  return Color32{uint8_t(found->second >> 16), uint8_t(found->second >> 8), uint8_t(found->second), 255};
}

cairo_matrix_t ParseTransform(std::string_view text) {
  cairo_matrix_t result;
  cairo_matrix_init_identity(&result);
  for (size_t open; (open = text.find('(')) != text.npos;) {
    auto name = text.substr(0, open);
    name.remove_prefix(std::min(name.find_first_not_of(" \t\r\n,"), name.size()));
    name = Trim(name);
    text.remove_prefix(open + 1);
    auto values = ParseNumbers(text);
    // Goes on behind the closing bracket. Without one, the rest is dropped. If nothing follows the
    // opening bracket, size() - 1 wraps round and the + 1 brings it back to 0, so nothing is
    // removed.
    text.remove_prefix(std::min(text.find(')'), text.size() - 1) + 1);
    if (values.empty()) continue;
    // Values left out take a default: 0 for the second of `translate` and the centre of `rotate`,
    // the first value for the second of `scale`.
    auto value = [&](size_t i, double fallback = 0) { return i < values.size() ? values[i] : fallback; };
    constexpr double Radians = std::numbers::pi / 180;

    cairo_matrix_t step;
    cairo_matrix_init_identity(&step);
    if (name == "matrix" && values.size() == 6) {
      cairo_matrix_init(&step, values[0], values[1], values[2], values[3], values[4], values[5]);
    } else if (name == "translate") {
      cairo_matrix_init_translate(&step, values[0], value(1));
    } else if (name == "scale") {
      cairo_matrix_init_scale(&step, values[0], value(1, values[0]));
    } else if (name == "rotate") {
      // Each cairo call takes effect before those already in `step`. So the last line comes first
      // for a point: the centre moves to the origin, the turn follows, then the way back.
      cairo_matrix_translate(&step, value(1), value(2));
      cairo_matrix_rotate(&step, values[0] * Radians);
      cairo_matrix_translate(&step, -value(1), -value(2));
    } else if (name == "skewX") {
      // xy is the share of y that is added to x: with 45 degrees, (0, 10) goes to (10, 10).
      step.xy = std::tan(values[0] * Radians);
    } else if (name == "skewY") {
      step.yx = std::tan(values[0] * Radians);
    }
    // The function read last applies to a point first: "translate(10) scale(2)" takes 3 to 6 and
    // then to 16. Names that aren't known leave `step` as the identity.
    cairo_matrix_multiply(&result, &step, &result);
  }
  return result;
}

void PathBuilder::Add(cairo_path_data_type_t type, std::initializer_list<double> coordinates) {
  cairo_path_data_t part;
  // The length counts the header and the points: six coordinates make three points and a length of
  // 4.
  part.header = {type, int(1 + coordinates.size() / 2)};
  path.push_back(part);
  for (auto at = coordinates.begin(); at != coordinates.end(); at += 2) {
    part.point = {at[0], at[1]};
    path.push_back(part);
    _x = at[0];
    _y = at[1];
  }
}

void PathBuilder::MoveTo(double x, double y) {
  Add(CAIRO_PATH_MOVE_TO, {x, y});
  _startX = x;
  _startY = y;
}

void PathBuilder::LineTo(double x, double y) { Add(CAIRO_PATH_LINE_TO, {x, y}); }

void PathBuilder::CurveTo(double x1, double y1, double x2, double y2, double x, double y) {
  Add(CAIRO_PATH_CURVE_TO, {x1, y1, x2, y2, x, y});
}

void PathBuilder::Close() {
  Add(CAIRO_PATH_CLOSE_PATH, {});
  // Closing leads back to where the subpath began, and a relative command that follows counts from
  // there.
  _x = _startX;
  _y = _startY;
}

void PathBuilder::ArcTo(double radiusX, double radiusY, double degrees, bool isLarge, bool isClockwise, double x,
                        double y) {
  radiusX = std::abs(radiusX);
  radiusY = std::abs(radiusY);
  if (radiusX == 0 || radiusY == 0) return LineTo(x, y);
  // With equal ends the arc is left out. This also keeps `half` above zero for the division below.
  if (x == _x && y == _y) return;
  double sin = std::sin(degrees * std::numbers::pi / 180), cos = std::cos(degrees * std::numbers::pi / 180);

  // Seen so that the ellipse is a circle of radius 1, the arc leads from (halfX, halfY) to its opposite.
  double alongX = (_x - x) / 2, alongY = (_y - y) / 2;
  double halfX = (cos * alongX + sin * alongY) / radiusX, halfY = (cos * alongY - sin * alongX) / radiusY;
  double half = std::hypot(halfX, halfY);
  if (half > 1) {  // too small to reach: it grows
    radiusX *= half;
    radiusY *= half;
    halfX /= half;
    halfY /= half;
    half = 1;
  }
  // The centre lies on the line across the middle of the chord. With half a chord of 0.6, the
  // factor is 4/3 and the distance 0.8, as 0.6² + 0.8² = 1. The two flags choose between the two
  // sides.
  double aside = std::sqrt(1 / (half * half) - 1) * (isLarge == isClockwise ? -1 : 1);
  double centerX = aside * halfY, centerY = -aside * halfX;
  double angle = std::atan2(halfY - centerY, halfX - centerX);
  double turn = std::atan2(-halfY - centerY, -halfX - centerX) - angle;
  // The difference of two angles may run the wrong way: from 170 to -170 degrees it is -340, which
  // becomes 20 for a clockwise arc.
  if (isClockwise && turn < 0) turn += 2 * std::numbers::pi;
  if (!isClockwise && turn > 0) turn -= 2 * std::numbers::pi;

  // Taken before the loop, as CurveTo moves the current point with each part.
  double middleX = (_x + x) / 2, middleY = (_y + y) / 2;
  auto place = [&](double circleX, double circleY) {
    double ellipseX = (circleX + centerX) * radiusX, ellipseY = (circleY + centerY) * radiusY;
    return std::pair(middleX + cos * ellipseX - sin * ellipseY, middleY + sin * ellipseX + cos * ellipseY);
  };
  // A curve covers a quarter turn at most. The small amount taken off keeps a half circle at two
  // parts when rounding puts it just above. The handle for a quarter is about 0.5523 of the
  // radius.
  int parts = std::max(1, int(std::ceil(std::abs(turn) / (std::numbers::pi / 2) - 1e-6)));
  double step = turn / parts, handle = 4.0 / 3 * std::tan(step / 4);
  for (int i = 0; i < parts; ++i, angle += step) {
    double fromX = std::cos(angle), fromY = std::sin(angle), toX = std::cos(angle + step), toY = std::sin(angle + step);
    auto [x1, y1] = place(fromX - handle * fromY, fromY + handle * fromX);
    auto [x2, y2] = place(toX + handle * toY, toY - handle * toX);
    // The last part ends at exactly the given point, so rounding can't shift what comes after.
    auto [endX, endY] = i + 1 < parts ? place(toX, toY) : std::pair(x, y);
    CurveTo(x1, y1, x2, y2, endX, endY);
  }
}

void PathBuilder::AddRect(double x, double y, double width, double height, double radiusX, double radiusY) {
  // No radius goes beyond half the side: 8 on a width of 10 becomes 5, and the two corners meet in
  // the middle.
  radiusX = std::clamp(radiusX, 0.0, width / 2);
  radiusY = std::clamp(radiusY, 0.0, height / 2);
  // The arc starts from the current point, so each corner has to follow the line that leads up to
  // it.
  auto corner = [&](double toX, double toY) {
    if (radiusX > 0 && radiusY > 0) ArcTo(radiusX, radiusY, 0, false, true, toX, toY);
  };
  MoveTo(x + radiusX, y);
  LineTo(x + width - radiusX, y);
  corner(x + width, y + radiusY);
  LineTo(x + width, y + height - radiusY);
  corner(x + width - radiusX, y + height);
  LineTo(x + radiusX, y + height);
  corner(x, y + height - radiusY);
  LineTo(x, y + radiusY);
  corner(x + radiusX, y);
  Close();
}

void PathBuilder::AddEllipse(double x, double y, double radiusX, double radiusY) {
  MoveTo(x + radiusX, y);
  // Two halves, because ArcTo draws nothing when start and end are the same.
  ArcTo(radiusX, radiusY, 0, false, true, x - radiusX, y);
  ArcTo(radiusX, radiusY, 0, false, true, x + radiusX, y);
  Close();
}

void PathBuilder::AddData(std::string_view data) {
  static constexpr std::string_view Kinds = "MLTHVCSQAZ";
  // In the order of Kinds: both are read with the same index and must change together.
  static constexpr size_t ValueCounts[] = {2, 2, 2, 1, 1, 6, 4, 4, 7, 0};
  char command = 0, last = 0;
  double controlX = 0, controlY = 0;  // of the last curve, beside its end
  for (SkipSeparators(data); !data.empty(); SkipSeparators(data)) {
    // Clearing bit 32 turns a small letter into its capital: 'm' is 109 and becomes 77, 'M'. The
    // bit itself marks a relative command.
    if (Kinds.contains(data[0] & ~32)) {
      command = data[0];
      data.remove_prefix(1);
    } else if (last == 0 || last == 'Z') {
      // Numbers without a letter repeat the last command, but there is none at the start, and a
      // closing can't be repeated.
      return;
    }
    bool isRelative = command & 32;
    char kind = char(command & ~32);
    if (path.empty() && kind != 'M') return;

    double v[7] = {};
    size_t count = ValueCounts[Kinds.find(kind)];
    for (size_t i = 0; i < count; ++i) {
      SkipSeparators(data);
      bool isFlag = kind == 'A' && (i == 3 || i == 4);  // these may stand without a separator
      auto digit = data.substr(0, 1);
      auto number = TakeNumber(isFlag ? digit : data);
      // Ends the path at the first error and keeps the commands before it.
      if (!number) return;
      // TakeNumber only saw the single digit, so `data` has to move by hand. In "0110 20" this
      // gives the flags 0 and 1, then 10 and 20.
      if (isFlag) data.remove_prefix(1);
      bool isVertical = kind == 'V' || (kind == 'A' ? i == 6 : i % 2 == 1);
      // An arc starts with its radii, angle and flags, which a relative command must not shift;
      // just the end point, at 5 and 6, counts from the current point.
      bool isPosition = kind != 'A' || i >= 5;
      v[i] = *number + (isRelative && isPosition ? (isVertical ? _y : _x) : 0);
    }

    // A smooth curve goes on from one of its own kind, mirrored, else from where it stands.
    bool goesOn = (kind == 'S' && (last == 'C' || last == 'S')) || (kind == 'T' && (last == 'Q' || last == 'T'));
    // With the last control point at 10 and the curve's end at 20, the mirrored one is at 30.
    double smoothX = goesOn ? 2 * _x - controlX : _x, smoothY = goesOn ? 2 * _y - controlY : _y;
    auto cubic = [&](double x1, double y1, double x2, double y2, double x, double y) {
      controlX = x2;
      controlY = y2;
      CurveTo(x1, y1, x2, y2, x, y);
    };
    auto quadratic = [&](double x1, double y1, double x, double y) {
      // Keeps the quadratic's own control point, which a following 'T' mirrors, not the two of the
      // cubic.
      controlX = x1;
      controlY = y1;
      // cairo has cubic curves only. Their control points lie two thirds of the way from each end
      // to the given one: from 0 to 30 with 15 between, at 10 and 20.
      CurveTo(_x + (x1 - _x) * 2 / 3, _y + (y1 - _y) * 2 / 3, x + (x1 - x) * 2 / 3, y + (y1 - y) * 2 / 3, x, y);
    };
    switch (kind) {
      case 'M': MoveTo(v[0], v[1]); break;
      case 'L': LineTo(v[0], v[1]); break;
      case 'H': LineTo(v[0], _y); break;
      case 'V': LineTo(_x, v[0]); break;
      case 'C': cubic(v[0], v[1], v[2], v[3], v[4], v[5]); break;
      case 'S': cubic(smoothX, smoothY, v[0], v[1], v[2], v[3]); break;
      case 'Q': quadratic(v[0], v[1], v[2], v[3]); break;
      case 'T': quadratic(smoothX, smoothY, v[0], v[1]); break;
      case 'A': ArcTo(v[0], v[1], v[2], v[3] != 0, v[4] != 0, v[5], v[6]); break;
      case 'Z': Close(); break;
    }
    last = kind;
    // "m1 1 2 2" moves to (1, 1) and draws a line to (3, 3).
    if (kind == 'M') command = isRelative ? 'l' : 'L';  // further pairs are lines
  }
}

}  // namespace Vaziza::Codecs
