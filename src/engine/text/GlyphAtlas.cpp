/*
 * Turns laid-out text into quads and keeps the glyph pictures that they show on shared pages.
 * AppendQuads rounds a glyph's look and place to a key; Find looks it up and, the first time, has
 * the font's painter draw it and copies the picture to a spot from Reserve. TakeChanges tells
 * which part of a page has to be copied to the screen's side again. Single pictures are never
 * removed: Trim gives up all pages at once, and with them the quads that refer to them.
 */
#include "engine/text/GlyphAtlas.h"

namespace Vaziza::Engine {

namespace {

constexpr int Steps = 4;              // to a pixel, for all that keys tell apart
constexpr float LargestShifted = 48;  // beyond this size nobody sees a part of a pixel
constexpr float LargestEffect = 64;
constexpr float Farthest = 1e6f;  // nothing beyond is on any screen
constexpr int White = 4;  // pixels at the page's corner, for plain areas
// The middle of the white pixels and without extent, so that smoothing between pixels finds
// nothing but white.
constexpr Rect WhiteSpot{2.0f / GlyphAtlas::PageSize, 2.0f / GlyphAtlas::PageSize, 0, 0};

Color32 Premultiplied(Color32 c) {
  auto times = [&](uint8_t x) { return uint8_t((x * c.a + 127) / 255); };
  return {times(c.r), times(c.g), times(c.b), c.a};
}

// With y downwards, positive degrees turn against the clock: at 90, a corner to the right of the
// center goes above it.
void Turn(GlyphQuad& quad, Vector2 center, float degrees) {
  float sine = std::sin(degrees * DegreesToRadians), cosine = std::cos(degrees * DegreesToRadians);
  for (auto& corner : quad.corners) {
    Vector2 d = corner - center;
    corner = center + Vector2{d.x * cosine + d.y * sine, d.y * cosine - d.x * sine};
  }
}

void SetCorners(GlyphQuad& quad, Vector2 min, Vector2 max) {
  quad.corners[0] = min;
  quad.corners[1] = {max.x, min.y};
  quad.corners[2] = max;
  quad.corners[3] = {min.x, max.y};
}

}  // namespace

// The looks have bits of their own, as the shift is at most 3. The last step drops the low bits,
// which a multiplication mixes least.
size_t GlyphAtlas::Hash::operator()(const Key& key) const {
  uint64_t looks = uint64_t(key.size) << 48 | uint64_t(key.outline) << 32 | uint64_t(key.blur) << 16 |
                   uint64_t(key.shift) << 1 | uint64_t(key.slanted);
  uint64_t glyph = uint64_t(reinterpret_cast<uintptr_t>(key.font)) * 31 + key.glyph;
  return size_t((looks ^ (glyph * 0x9E3779B97F4A7C15)) * 0xD6E8FEB86659FD93 >> 13);
}

void GlyphAtlas::AppendQuads(const TextLayout& text, const TextLook& look, std::vector<GlyphQuad>& quads) {
  float scale = look.scale;
  // Written this way round, the test turns away NaN as well; so does the one for far places below.
  if (!(scale > 0)) return;
  uint16_t lastPage = 0;

  auto append = [&](const TextGlyph& glyph, Vector2 offset, float outline, float blur, const Color32* color) {
    auto steps = [](float pixels) { return SaturateRounded<uint16_t>(pixels * Steps); };
    float pixels = glyph.size * scale;
    // At least one step, because the size is a divisor below.
    Key key{.font = glyph.font, .glyph = glyph.id, .size = std::max<uint16_t>(1, steps(pixels)),
            .outline = steps(std::min(outline * scale, LargestEffect)),
            .blur = steps(std::min(blur * scale, LargestEffect)), .shift = 0, .slanted = glyph.slanted};

    Vector2 place = (look.origin + glyph.position + offset) * scale;
    if (!(std::abs(place.x) < Farthest && std::abs(place.y) < Farthest)) return;
    bool shifts = pixels <= LargestShifted && glyph.rotation == 0;
    // A place of 10.3 becomes 10.25, which is pixel 10 with shift 1; 10.9 becomes 11 with shift 0.
    // Large or turned letters go to whole pixels and need just one picture.
    float x = shifts ? std::round(place.x * Steps) / Steps : std::round(place.x);
    if (shifts) key.shift = uint8_t((x - std::floor(x)) * Steps);
    place = {std::floor(x), std::round(place.y)};

    const auto* found = Find(key, look.isOfStrangers);
    // Spaces and glyphs that could not be drawn have entries without width.
    if (!found || found->width == 0) return;
    const Entry& entry = *found;
    // Makes up for the rounding of the key: 60.1 pixels are drawn as 60, then stretched by 60.1 /
    // 60.
    float stretch = shifts ? 1 : pixels * Steps / key.size;  // small ones are sharp rather than exact
    Vector2 min = place + Vector2{entry.left, entry.top} * stretch;
    Vector2 max = min + Vector2{entry.width, entry.height} * stretch;
    auto tint = [&](Color32 own) {
      if (color) own = *color;
      // Pictures with colours of their own take only the opacity from the text, unless a shadow
      // asks for its colour.
      return entry.colored && !color ? Color32{own.a, own.a, own.a, own.a} : Premultiplied(own);
    };
    GlyphQuad quad{.corners = {}, .uv = entry.uv, .top = tint(glyph.top), .bottom = tint(glyph.bottom),
                   .page = entry.page};
    SetCorners(quad, min / scale - look.origin, max / scale - look.origin);
    // Turns about the middle of the glyph's width and half the height of a capital above the base
    // line, so that a turned letter stays in its place.
    if (glyph.rotation != 0) {
      float middle = glyph.font->shaper.Metrics().capHeight * glyph.size / 2;
      Turn(quad, glyph.position + offset + Vector2{glyph.width / 2, -middle}, glyph.rotation);
    }
    quads.push_back(quad);
    lastPage = entry.page;
  };

  // Each layer is finished for the whole text before the next, so no shadow or outline covers a
  // neighbouring letter. The shadow is drawn with the outline's width, to match the outlined
  // letter.
  if (look.shadowColor.a > 0) {
    auto color = ToColor32(look.shadowColor);
    for (const auto& glyph : text.glyphs) append(glyph, look.shadowOffset, look.outlineWidth, look.shadowBlur, &color);
  }
  if (look.outlineWidth > 0) {
    auto color = ToColor32(look.outlineColor);
    for (const auto& glyph : text.glyphs) append(glyph, {}, look.outlineWidth, 0, &color);
  }
  for (const auto& glyph : text.glyphs) append(glyph, {}, 0, 0, nullptr);

  // A text may have bars but no visible glyph; the white pixels need a page even then.
  if (!text.bars.empty() && _pages.empty()) AddPage();
  for (const auto& bar : text.bars) {
    Vector2 min = (look.origin + bar.area.Min()) * scale;
    // A bar of 0.4 pixels would round to nothing, so it gets one pixel.
    float height = std::max(1.0f, std::round(bar.area.height * scale)), y = std::round(min.y);
    auto color = Premultiplied(bar.color);
    // Each page has the white pixels, so the bar can stay on the page of the last glyph.
    GlyphQuad quad{.corners = {}, .uv = WhiteSpot, .top = color, .bottom = color, .page = lastPage};
    SetCorners(quad, Vector2{min.x, y} / scale - look.origin,
               Vector2{min.x + bar.area.width * scale, y + height} / scale - look.origin);
    quads.push_back(quad);
  }
}

const GlyphAtlas::Entry* GlyphAtlas::Find(const Key& key, bool isOfStrangers) {
  if (isOfStrangers && _pagesOfStrangers >= PagesOfStrangers) {  // drawing one takes time, too
    // With their pages used up, strangers still get what is known already, whoever it was drawn
    // for.
    const auto known = _entries.find(key);
    if (known != _entries.end()) return &known->second;
    _hasLeftOut = true;
    return nullptr;
  }
  // The new entry is all zero and stays so if there is nothing to show, so an empty glyph is not
  // drawn again.
  auto [found, isNew] = _entries.try_emplace(key);
  Entry& entry = found->second;
  if (!isNew) return &entry;

  auto inPixels = [](int steps) { return float(steps) / Steps; };
  GlyphLook look{.size = inPixels(key.size), .shift = inPixels(key.shift), .outline = inPixels(key.outline),
                 .blur = inPixels(key.blur), .slanted = key.slanted};
  auto picture = key.font->painter.Draw(key.glyph, look);
  constexpr int most = PageSize - 2 * White;
  if (int longest = std::max(picture.width, picture.height); longest > most) {  // some letters are whole sentences
    // A picture 2032 pixels long gives 1016 / 2032 * 0.95 = 0.475, so size 200 is drawn anew at
    // 95. The last 5 percent are for rounding, since a picture does not shrink exactly with its
    // size.
    float factor = float(most) / longest * 0.95f;
    look = {.size = look.size / picture.scale * factor, .outline = look.outline * factor, .blur = look.blur * factor,
            .slanted = look.slanted};
    picture = key.font->painter.Draw(key.glyph, look);
    // Replaces the painter's scale, which knows only the smaller size it was asked for.
    picture.scale = inPixels(key.size) / look.size;
  }
  if (picture.pixels.empty() || std::max(picture.width, picture.height) > most) return &entry;

  const size_t pages = _pages.size();
  auto [page, area] = Reserve(picture.width, picture.height);
  // Counts only the pages begun for strangers; letters that fit on an existing page cost them
  // nothing.
  if (isOfStrangers) _pagesOfStrangers += _pages.size() - pages;
  for (int y = 0; y < area.height; ++y) {
    std::copy_n(&picture.pixels[size_t(y) * area.width], area.width,
                &_pages[page].pixels[size_t(area.y + y) * PageSize + area.x]);
  }
  auto& changed = _pages[page].changed;
  // No width means that nothing is pending; joining with that empty rectangle would draw in the
  // page's corner.
  changed = changed.width == 0 ? area : Encapsulate(changed, area);
  float side = PageSize;
  // The place on the page is that of the picture as drawn, while the measures are scaled up to the
  // size asked for.
  entry = {.uv = {area.x / side, area.y / side, area.width / side, area.height / side},
           .left = picture.left * picture.scale, .top = picture.top * picture.scale,
           .width = area.width * picture.scale, .height = area.height * picture.scale,
           .page = uint16_t(page), .colored = picture.colored};
  return &entry;
}

// Pictures stand on shelves beside others of about their height, with an empty pixel between them.
std::pair<size_t, RectInt> GlyphAtlas::Reserve(int width, int height) {
  for (size_t i = 0; i < _pages.size(); ++i) {
    auto& page = _pages[i];
    auto fits = [&](const Shelf& shelf) {
      // A height of 20 accepts shelves from 20 to 29, so low pictures do not waste high shelves.
      return shelf.height >= height && shelf.height <= height * 5 / 4 + 4 && shelf.used + width < PageSize;
    };
    auto shelf = std::ranges::find_if(page.shelves, fits);
    if (shelf == page.shelves.end()) {
      if (page.used + height >= PageSize) continue;
      // Rounded up to a multiple of 4, so that 18 and 20 share a shelf, but not past the page's
      // end. The test above ensures that the height itself still fits.
      int rounded = std::min((height + 3) / 4 * 4, PageSize - 1 - page.used);
      shelf = page.shelves.insert(page.shelves.end(), {page.used, rounded, 0});
      page.used += rounded + 1;
    }
    return {i, {std::exchange(shelf->used, shelf->used + width + 1), shelf->y, width, height}};
  }
  AddPage();
  // Ends after one round if neither side is over 1016, as Find ensures: a new page has used 5
  // rows, and 5 + 1016 is below 1024.
  return Reserve(width, height);
}

void GlyphAtlas::AddPage() {
  // May move the other pages in memory, so callers keep a page's number rather than a reference.
  auto& page = _pages.emplace_back();
  page.pixels.resize(size_t(PageSize) * PageSize, Color32{0, 0, 0, 0});
  for (int y = 0; y < White; ++y) std::fill_n(&page.pixels[size_t(y) * PageSize], White, Color32{255, 255, 255, 255});
  page.used = White + 1;
  page.changed = {0, 0, PageSize, PageSize};
}

RectInt GlyphAtlas::TakeChanges(size_t page) { return std::exchange(_pages[page].changed, {}); }

bool GlyphAtlas::Trim() {
  // What is on screen may need more than the usual room; it must not be drawn anew in every frame.
  if (std::exchange(_trimmed, false)) _mostPages = std::max(_mostPages, 2 * _pages.size());
  constexpr int soon = 100;  // frames
  // Letters left out get another chance, but not before the 101st call since the last trim, or a
  // text that never fits would have everything redrawn each frame.
  const bool needsRoom = ++_age > soon && _hasLeftOut;
  if (_pages.size() <= _mostPages && !needsRoom) return false;
  _entries.clear();
  _pages.clear();
  _pagesOfStrangers = 0;
  _hasLeftOut = false;
  _age = 0;
  return _trimmed = true;
}

}  // namespace Vaziza::Engine
