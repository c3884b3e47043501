/*
 * Breaks shaped text into lines, places its glyphs, sprites, bars and links in a box, and answers
 * where carets and selections lie in the result. Breaker finds the lines and their sizes, which is
 * enough for Measure. Composer runs a Breaker, leaves out lines that do not fit if an ellipsis is
 * wanted, then puts each line in display order, cuts it if needed and adds its parts to the
 * TextLayout. The queries at the end read only the lines, characters and links stored there. Both
 * classes rely on a last cluster that closes the list and is no part of the text.
 */
#include "engine/text/TextLayout.h"

#include <numeric>

#include "engine/text/TextBreaks.h"

namespace Vaziza::Engine {

namespace {

constexpr float Tolerance = 0.05f;  // a box as wide as its text was measured must hold it, whatever was rounded since
constexpr float BlanksOfTab = 4;

// Scripts write any number into styles.
float Sane(float value) { return std::abs(value) <= 10000 ? value : 0; }

// The range excludes last, which is the line feed, the first cluster of the next line or the
// closing cluster, so clusters[last] can be read even for an empty line.
struct Line {
  uint32_t first, last;  // clusters
  uint32_t begin;        // where it begins in the text; an empty line has no cluster that says so
  float width = 0, ascent = 0, descent = 0;
  float gap = 0;         // to the next paragraph
  bool wrapped = false, hangs = false;  // the blanks at its end take no room
};

// Finds the lines, which is all that measuring needs.
class Breaker {
 public:
  Breaker(const ShapedText& text, const TextFormat& format, float maxWidth)
      : _text(text), _format(format), _size(std::max(Sane(format.size), 0.0f)),
        _limit(maxWidth < Unbounded ? std::max(maxWidth, 0.0f) + Tolerance : Unbounded) {
    const auto& clusters = text.clusters;
    // The closing cluster is not laid out. It must be there even for an empty text, or the
    // subtraction wraps.
    uint32_t end = uint32_t(clusters.size()) - 1;
    // Stepping over the line feed lets a text that ends with one get an empty last line, and an
    // empty text gets one line, so lines is never empty afterwards.
    for (uint32_t first = 0, last = 0;; first = ++last) {
      while (last < end && !clusters[last].lineFeed) ++last;
      BreakParagraph(first, last);
      if (last >= end) break;
      // Reached only if another paragraph follows, so the last line has no gap.
      lines.back().gap = Sane(format.paragraphSpacing);
    }
    for (const auto& line : lines) {
      size.x = std::max(size.x, line.width);
      size.y += line.ascent + line.descent + line.gap;
    }
  }

  bool Wraps() const { return _format.whiteSpace != WhiteSpace::NoWrap && _format.whiteSpace != WhiteSpace::Pre; }
  float Limit() const { return _limit; }
  const TextSpan& SpanOf(const ShapedText::Run& run) const { return _text.source.spans[run.span]; }
  float SizeOf(const TextSpan& span) const { return span.size > 0 ? span.size : _size; }

  float Advance(uint32_t index) const {
    const auto& cluster = _text.clusters[index];
    const auto& run = _text.runs[cluster.run];
    // An object that is mere space has its advance in final units; the others are scaled by the
    // font size.
    bool isSpace = run.object >= 0 && _text.source.objects[run.object].space != 0;
    if (isSpace || cluster.advance == 0) return cluster.advance;
    float advance = cluster.advance * SizeOf(SpanOf(run));
    if (cluster.blank) {
      bool collapses = _format.whiteSpace != WhiteSpace::Pre && _format.whiteSpace != WhiteSpace::PreWrap;
      // Of several blanks in a row only the first takes room, so three are as wide as one.
      if (collapses && index > 0 && _text.clusters[index - 1].blank) return 0;
      if (!collapses && _text.source.text[cluster.begin] == '\t') advance *= BlanksOfTab;
      advance += Sane(_format.wordSpacing);
    }
    // Letter spacing would tear joined letters apart in cursive scripts.
    return run.cursive ? advance : advance + Sane(_format.letterSpacing);
  }

  // Gives the range of blanks at the end of the line; it is empty if the line ends with something
  // else.
  std::pair<uint32_t, uint32_t> HangingBlanks(const Line& line) const {
    uint32_t from = line.last;
    while (from > line.first && _text.clusters[from - 1].blank) --from;
    return {from, line.last};
  }

  std::vector<Line> lines;
  Vector2 size;

 private:
  void BreakParagraph(uint32_t first, uint32_t last) {
    const auto& clusters = _text.clusters;
    // An empty paragraph has to come through here too, since the loop below would add no line for
    // it.
    if (!Wraps() || _limit == Unbounded || first == last) return AddLine(first, last, false);

    for (uint32_t start = first; start < last;) {
      float width = 0;
      // The latest place in this line where a break is allowed; while it equals start there is
      // none.
      uint32_t end = start, chance = start;
      for (; end < last; ++end) {
        if (end > start && clusters[end].breakBefore) chance = end;
        float advance = Advance(end);
        // A line takes at least one cluster, however narrow the box, or the loop would not end.
        // With an ellipsis a word that is too wide stays whole, for the Composer to cut.
        const bool mayBreak = end > start && (chance > start || _format.overflow != TextOverflow::Ellipsis);
        // Blanks do not cause a break but hang over the edge. With a limit of 10 and clusters of
        // width 2, "abc defg" stops at "e" and goes back to "d"; the first line keeps the blank
        // and has a width of 6.
        if (mayBreak && !clusters[end].blank && width + advance > _limit) break;
        width += advance;
      }
      bool wrapped = end < last;
      if (wrapped && chance > start) end = chance;  // a word that is wider than a line breaks anywhere, or is cut
      AddLine(start, end, wrapped);
      start = end;
    }
  }

  void AddLine(uint32_t first, uint32_t last, bool wrapped) {
    Line line{.first = first, .last = last, .begin = _text.clusters[first].begin, .wrapped = wrapped};
    for (uint32_t i = first; i < last; ++i) line.width += Advance(i);
    // Also holds for the last line of a paragraph if its blanks make it too wide; otherwise blanks
    // at the end count.
    line.hangs = wrapped || (Wraps() && line.width > _limit);
    if (line.hangs) {
      auto [from, to] = HangingBlanks(line);
      for (uint32_t i = from; i < to; ++i) line.width -= Advance(i);
    }
    auto include = [&](const TextSpan& span) {
      float size = SizeOf(span), ascent = _text.metrics.ascent * size, descent = -_text.metrics.descent * size;
      // Spreads the line height evenly: an ascent of 12 and a descent of 4 in a height of 20 get 2
      // more on each side. It is negative if the line height is smaller than the letters.
      float room = span.lineHeight > 0 ? (span.lineHeight - ascent - descent) / 2 : 0;
      line.ascent = std::max(line.ascent, ascent + room);
      line.descent = std::max(line.descent, descent + room);
    };
    if (first == last) {
      const auto& spans = _text.source.spans;
      // Takes the height from the last span that begins at or before the line. This needs spans in
      // ascending order, the first of them not after the line's beginning.
      include(*std::prev(std::ranges::upper_bound(spans, line.begin, {}, &TextSpan::begin)));
    } else {
      for (uint32_t i = first; i < last; ++i) {
        // Clusters of one run share a span, so only a change of run can alter the height.
        if (i == first || _text.clusters[i].run != _text.clusters[i - 1].run) include(SpanOf(_text.runs[_text.clusters[i].run]));
      }
    }
    lines.push_back(line);
  }

  const ShapedText& _text;
  const TextFormat& _format;
  float _size, _limit;
};

// Puts the glyphs of one line after the other.
class Composer {
 public:
  Composer(const ShapedText& text, const TextFormat& format, Vector2 box, TextLayout& layout)
      : _text(text), _format(format), _breaker(text, format, box.x), _layout(layout), _color(ToColor32(format.color)) {
    // Has to happen before the size is copied and the lines are placed.
    if (format.overflow == TextOverflow::Ellipsis) LeaveOutLinesBelow(box.y);
    _layout.size = _breaker.size;
    _layout.glyphs.reserve(text.glyphs.size());
    _layout.lines.reserve(_breaker.lines.size());
    // Without a bound the box is as large as the text, which leaves no room to align the whole
    // block in.
    float width = box.x < Unbounded ? box.x : _breaker.size.x, height = box.y < Unbounded ? box.y : _breaker.size.y;
    int anchor = int(format.anchor);
    if (anchor < 0 || anchor > int(TextAnchor::LowerRight)) anchor = 0;
    // The anchors go row by row in threes: 5 is column 2 and row 1, so the text stands at the
    // right with half of the spare height above it.
    _column = anchor % 3;
    _y = (height - _breaker.size.y) * (anchor / 3) / 2;
    for (const auto& line : _breaker.lines) {
      Place(line, width);
      _y += line.ascent + line.descent + line.gap;
    }
  }

 private:
  struct Stretch {  // of one span
    uint32_t span;
    float begin, end;
  };

  // What stands on both sides of the ellipsis, in display order.
  struct Cut {
    // How many entries of _order stay on each side; the width includes the ellipsis.
    size_t left, right;
    float width;
  };

  // The last one that is left says that there are more. A line may be a little higher than its room: its letters are not.
  void LeaveOutLinesBelow(float height) {
    auto& lines = _breaker.lines;
    const float limit = height + _breaker.SizeOf(_text.source.spans[0]) / 2;
    float bottom = lines[0].ascent + lines[0].descent;
    // The first line stays even if the box is too low for it.
    size_t count = 1;
    for (; count < lines.size(); ++count) {
      const float next = bottom + lines[count - 1].gap + lines[count].ascent + lines[count].descent;
      if (next > limit) break;
      bottom = next;
    }
    _isCutShort = count < lines.size();
    if (!_isCutShort) return;
    lines.resize(count);
    // Nothing follows it now, and the bottom computed above has no gap after this line.
    lines.back().gap = 0;
    _breaker.size.y = bottom;
  }

  void Place(const Line& line, float boxWidth) {
    Arrange(line.first, line.last);
    float width = line.width;
    std::optional<Cut> cut;
    // Compares addresses, so the line has to be the element of _breaker.lines itself and not a
    // copy.
    const bool hasMore = _isCutShort && &line == &_breaker.lines.back();
    if (_format.overflow == TextOverflow::Ellipsis && (hasMore || width > _breaker.Limit())) {
      const bool isReadLast = _text.isTurned && _format.overflowPosition == TextOverflowPosition::Start;
      // This one arranges the line anew with fewer clusters, while CutTo leaves _order as it is
      // and only counts what stays.
      cut = isReadLast ? CutWhatIsReadLast(line, _breaker.Limit()) : CutTo(_breaker.Limit());
      width = cut->width;
      _layout.isElided = true;
    }

    float room = boxWidth - width, x = room * _column / 2;
    // A centred line that is too wide would lose both ends. It keeps the side where reading
    // starts: in a box of 100 a width of 130 begins at 0, or from right to left at -30, so that it
    // ends at 100.
    if (room < 0 && _column == 1) x = _format.direction == LanguageDirection::RightToLeft ? room : 0;
    _baseline = _y + line.ascent;
    // A wrapped line ends at the position where the next one begins, which is why a caret there
    // needs atLineEnd.
    uint32_t begin = line.begin, end = _text.clusters[line.last].begin;
    if (_text.isTurned) {
      const auto shown = std::span(_text.clusters).subspan(line.first, line.last - line.first);
      // The clusters of a turned text do not follow the order of its bytes, so the first and last
      // do not tell the range.
      for (const auto& cluster : shown) begin = std::min(begin, cluster.begin);
      end = begin;
      for (const auto& cluster : shown) end = std::max(end, cluster.end);
    }
    _layout.lines.push_back({.begin = begin,
                             .end = end,
                             .area = {x, _y, width, line.ascent + line.descent},
                             .baseline = _baseline,
                             .characters = {},
                             .wrapped = line.wrapped});
    _layout.lines.back().characters.reserve(_order.size());
    _stretches.clear();
    auto [hangingFrom, hangingTo] = line.hangs ? _breaker.HangingBlanks(line) : std::pair(0u, 0u);
    for (size_t i = 0; i < _order.size(); ++i) {
      if (cut && i == cut->left) {
        PlaceEllipsis(x);
        // Jumps to the part kept on the right: of 10 clusters with 4 left and 3 right, 0 to 3 are
        // placed, then the ellipsis, then 7 to 9.
        i = _order.size() - cut->right;
        if (i == _order.size()) break;
      }
      uint32_t cluster = _order[i];
      // Hanging blanks get no width but are still placed, so the caret can find their positions.
      bool hangs = cluster >= hangingFrom && cluster < hangingTo;
      x = PlaceCluster(cluster, x, hangs ? 0 : _breaker.Advance(cluster));
    }
    if (cut && cut->left == _order.size()) PlaceEllipsis(x);  // only what follows was left out
    for (const auto& stretch : _stretches) Decorate(stretch, line);
  }

  // Puts the clusters in display order.
  void Arrange(uint32_t first, uint32_t last) {
    _order.resize(last - first);
    std::iota(_order.begin(), _order.end(), first);
    auto directions = std::span(_text.clusters).subspan(first, _order.size());
    // Order of display and list agree if everything runs from left to right.
    if (std::ranges::all_of(directions, [](const auto& cluster) { return cluster.direction == 0; })) return;
    std::vector<uint8_t> levels;
    for (const auto& cluster : directions) levels.push_back(cluster.direction);
    auto order = ToDisplayOrder(levels);
    // The indices count from the start of the line and have to be moved to the whole list.
    std::ranges::transform(order, _order.begin(), [&](int i) { return first + i; });
  }

  // In a text from right to left, the end of a name from left to right stands in the middle.
  Cut CutWhatIsReadLast(const Line& line, float limit) {
    float width = _text.ellipsisAdvance * _breaker.SizeOf(_breaker.SpanOf(_text.ellipsis));
    uint32_t last = line.first;
    while (last < line.last && width + _breaker.Advance(last) <= limit) width += _breaker.Advance(last++);
    while (last > line.first && _text.clusters[last - 1].blank) width -= _breaker.Advance(--last);
    // The order has to be found again for the shorter range, because leaving out clusters can
    // change where the others stand.
    Arrange(line.first, last);
    // Everything kept stands to the right of the ellipsis, which comes first on the left.
    return {0, _order.size(), width};
  }

  Cut CutTo(float limit) const {
    const auto& ellipsis = _text.ellipsis;
    // May be negative in a narrow box; then no cluster with a width fits and the ellipsis stands
    // alone.
    float rest = limit - _text.ellipsisAdvance * _breaker.SizeOf(_breaker.SpanOf(ellipsis));
    Cut cut{0, 0, limit - rest};
    auto advance = [&](size_t i) { return _breaker.Advance(_order[i]); };
    bool left = _format.overflowPosition != TextOverflowPosition::Start;
    // An ellipsis at the start keeps only the right side, one at the end only the left, and one in
    // the middle both.
    bool right = !left || _format.overflowPosition == TextOverflowPosition::Middle;
    float leftWidth = 0, rightWidth = 0;
    while (cut.left + cut.right < _order.size()) {
      // In the middle the narrower side grows next, the left one if they are equal. With clusters
      // of 10 and a rest of 45, two stay on each side.
      bool takeLeft = left && (!right || leftWidth <= rightWidth);
      float next = takeLeft ? advance(cut.left) : advance(_order.size() - 1 - cut.right);
      if (leftWidth + rightWidth + next > rest) break;
      (takeLeft ? leftWidth : rightWidth) += next;
      ++(takeLeft ? cut.left : cut.right);
    }
    // No blanks beside the ellipsis.
    auto blank = [&](size_t i) { return _text.clusters[_order[i]].blank; };
    while (cut.left > 0 && blank(cut.left - 1)) leftWidth -= advance(--cut.left);
    while (cut.right > 0 && blank(_order.size() - cut.right)) rightWidth -= advance(_order.size() - cut.right--);
    // Added after the blanks are gone, so that the line is aligned by what is really drawn.
    cut.width += leftWidth + rightWidth;
    return cut;
  }

  struct Colors {
    Color32 top, bottom;
  };
  Colors ColorsOf(const TextSpan& span) const {
    Color32 color = span.color.value_or(_color);
    auto faded = [&](Color32 c) {
      // The least opacity wins and they are not multiplied: 255, 200 and 128 give 128.
      c.a = std::min({c.a, color.a, _color.a, span.alpha});
      return c;
    };
    return span.gradient ? Colors{faded(span.gradient->top), faded(span.gradient->bottom)}
                         : Colors{faded(color), faded(color)};
  }

  // Moves x on past the ellipsis. It adds no character to the line, so no position in the text
  // belongs to it.
  void PlaceEllipsis(float& x) {
    const auto& run = _text.ellipsis;
    if (!run.font) return;
    const auto& span = _breaker.SpanOf(run);
    float size = _breaker.SizeOf(span), width = _text.ellipsisAdvance * size;
    auto [top, bottom] = ColorsOf(span);
    _layout.glyphs.push_back({run.font, _text.ellipsisGlyph, size, {x, _baseline}, width, 0, run.slanted, top, bottom});
    x += width;
  }

  // Returns the right edge, where the next cluster begins. The index refers to the list of
  // clusters, not to the display order.
  float PlaceCluster(uint32_t index, float x, float width) {
    const auto& cluster = _text.clusters[index];
    // Exists for the last cluster too, thanks to the closing one; its first glyph ends the glyphs
    // of this cluster.
    const auto& next = _text.clusters[index + 1];
    const auto& run = _text.runs[cluster.run];
    const auto& span = _breaker.SpanOf(run);
    float end = x + width;
    _layout.lines.back().characters.push_back({cluster.begin, cluster.end, x, width, bool(cluster.direction & 1)});
    // Neighbours of one span share a stretch, so bars and links run through, also across an
    // ellipsis between them. A span that is split by the display order gets several.
    if (!_stretches.empty() && _stretches.back().span == run.span) {
      _stretches.back().end = end;
    } else {
      _stretches.push_back({run.span, x, end});
    }

    float size = _breaker.SizeOf(span);
    auto [top, bottom] = ColorsOf(span);
    if (run.object >= 0) {
      const auto& object = _text.source.objects[run.object];
      if (object.space != 0) return end;
      Vector2 extent = object.size * size;
      // Centres the sprite on the capitals: with a baseline of 100, a cap height of 0.7 and a size
      // of 20 the middle is 93, and a sprite 20 high begins at 83.
      float middle = _baseline - _text.metrics.capHeight * size / 2;
      // An untinted sprite keeps its own colours and takes only the opacity of the text.
      _layout.sprites.push_back({object.asset, object.name, {x, middle - extent.y / 2, extent.x, extent.y},
                                 span.rotation, object.tinted ? top : Color32{255, 255, 255, top.a}});
      return end;
    }
    if (cluster.blank) return end;
    for (uint32_t i = cluster.glyphs; i < next.glyphs; ++i) {
      const auto& glyph = _text.glyphs[i];
      // Glyph offsets are in parts of the font size and grow upwards, while y grows downwards
      // here.
      _layout.glyphs.push_back({run.font, glyph.id, size, {x + glyph.x * size, _baseline - glyph.y * size}, width,
                                span.rotation, run.slanted, top, bottom});
    }
    return end;
  }

  void Decorate(const Stretch& stretch, const Line& line) {
    const auto& span = _text.source.spans[stretch.span];
    float size = _breaker.SizeOf(span), width = stretch.end - stretch.begin;
    float thickness = _text.metrics.lineThickness * size;
    // The position counts upwards from the baseline, in parts of the font size.
    auto draw = [&](float position) {
      _layout.bars.push_back({{stretch.begin, _baseline - position * size, width, thickness}, ColorsOf(span).top});
    };
    if (span.strike) draw(_text.metrics.strikePosition);
    if (span.underline) draw(_text.metrics.underlinePosition);
    if (span.link >= 0) {
      // Covers the full height of the line. A link over several lines or stretches has an entry
      // for each, all with the same target.
      _layout.links.push_back(
          {_text.source.links[span.link], {stretch.begin, _y, width, line.ascent + line.descent}});
    }
  }

  const ShapedText& _text;
  const TextFormat& _format;
  Breaker _breaker;
  TextLayout& _layout;
  Color32 _color;
  bool _isCutShort = false;  // there were more lines
  int _column = 0;           // left, centre, right
  // The top and the baseline of the line that is being placed.
  float _y = 0, _baseline = 0;
  // The clusters of the current line from left to right, as indices into the whole list; filled
  // anew by Arrange.
  std::vector<uint32_t> _order;
  std::vector<Stretch> _stretches;
};

}  // namespace

// Knows no height of a box, so it also counts lines that a layout with an ellipsis would leave
// out.
Vector2 Measure(const ShapedText& text, const TextFormat& format, float maxWidth) {
  return Breaker(text, format, maxWidth).size;
}

TextLayout::TextLayout(std::shared_ptr<const ShapedText> text, const TextFormat& format, Vector2 box)
    : _text(std::move(text)) {
  // The constructor does all the work and fills this layout. It has to use _text, since the
  // parameter was moved from.
  Composer(*_text, format, box, *this);
}

// The result points into links and is valid only as long as that list stays unchanged.
const TextLink* TextLayout::LinkAt(Vector2 point) const {
  auto found = std::ranges::find_if(links, [&](const TextLink& link) { return link.area.Contains(point); });
  return found == links.end() ? nullptr : &*found;
}

// Where a place within or beside a character lies. Characters that share a glyph share its width.
float TextLayout::Edge(const TextCharacter& character, size_t position) const {
  float part = position <= character.begin ? 0 : 1;
  if (position > character.begin && position < character.end) {
    auto text = Text().substr(character.begin, character.end - character.begin);
    // With three characters in one glyph of width 30, the place after the first is 10 from the
    // left, or 20 if they run from right to left.
    part = float(CountCharacters(text.substr(0, position - character.begin))) / CountCharacters(text);
  }
  return character.x + character.width * (character.rightToLeft ? 1 - part : part);
}

TextCaret TextLayout::CaretAt(Vector2 point) const {
  if (lines.empty()) return {};
  // The first line whose lower edge is below the point: a point above the text finds the first
  // line, one beneath it the last.
  auto below = std::ranges::find_if(lines, [&](const TextLine& line) { return point.y < line.area.Max().y; });
  const auto& line = below == lines.end() ? lines.back() : *below;
  size_t best = line.begin;
  float distance = Unbounded;
  for (const auto& character : line.characters) {
    bool inside = point.x >= character.x && point.x <= character.x + character.width;
    auto consider = [&](size_t position) {
      float away = std::abs(Edge(character, position) - point.x);
      // The first of two equally near places wins, in display order.
      if (away < distance) distance = away, best = position;
    };
    consider(character.begin);
    // Only a cluster under the point can have the nearest place in its inside; for the others the
    // two edges are enough.
    if (inside && character.end - character.begin > 1) {
      for (size_t at = NextCharacter(Text(), character.begin); at < character.end; at = NextCharacter(Text(), at)) {
        consider(at);
      }
    }
    consider(character.end);
  }
  return {best, line.wrapped && best == line.end};
}

size_t TextLayout::LineOf(TextCaret caret) const {
  for (size_t i = 0; i < lines.size(); ++i) {
    const auto& line = lines[i];
    if (caret.position < line.begin || caret.position > line.end) continue;
    if (caret.position < line.end || !line.wrapped || caret.atLineEnd) return i;
  }
  return lines.empty() ? 0 : lines.size() - 1;
}

Rect TextLayout::AreaOf(TextCaret caret) const {
  if (lines.empty()) return {};
  const auto& line = lines[LineOf(caret)];
  float x = line.area.x;
  for (const auto& character : line.characters) {
    // Holds only if no character begins at or contains the caret, as at the end of a line;
    // otherwise the branch below overrides it.
    if (character.end == caret.position) x = Edge(character, caret.position);
    if (character.begin <= caret.position && caret.position < character.end) {
      x = Edge(character, caret.position);
      break;
    }
  }
  return {x, line.area.y, 0, line.area.height};
}

// Characters are visited in display order, so a selection that is one piece in the text can give
// several areas on a line where directions mix.
std::vector<Rect> TextLayout::AreasOf(size_t begin, size_t end) const {
  std::vector<Rect> areas;
  for (const auto& line : lines) {
    bool joins = false;
    for (const auto& character : line.characters) {
      bool selected = character.begin < end && character.end > begin;
      if (selected) {
        // A selection may begin or end inside a glyph that several characters share, and then
        // covers only part of its width.
        float from = Edge(character, std::max<size_t>(begin, character.begin));
        float to = Edge(character, std::min<size_t>(end, character.end));
        // In a character from right to left the earlier position lies further right.
        if (from > to) std::swap(from, to);
        if (joins) {
          // Extends the area of the character just before, so that neighbours form one rectangle
          // without seams.
          areas.back().width = to - areas.back().x;
        } else {
          areas.push_back({from, line.area.y, to - from, line.area.height});
        }
      }
      joins = selected;
    }
  }
  return areas;
}

}  // namespace Vaziza::Engine
