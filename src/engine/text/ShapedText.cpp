/*
 * Turns the characters of a rich text into glyphs with positions, grouped in clusters that refer
 * to runs. ShapeParagraph walks through the text between two line feeds, and Continue collects
 * characters in `_run` until something differs, when EndRun has the font's shaper make clusters of
 * them. Then the clusters get their ends, are put in reading order where the text is turned, and
 * get their line breaks; each step needs the one before. The counters of spans and objects only
 * move forward, so a Shaper serves for one text.
 */
#include "engine/text/ShapedText.h"

#include "engine/text/TextBreaks.h"

namespace Vaziza::Engine {

namespace {

char Mirrored(char character) {
  constexpr std::string_view brackets = "()[]{}<>", mirrored = ")(][}{><";
  const size_t bracket = brackets.find(character);
  return bracket == brackets.npos ? character : mirrored[bracket];
}

// Tags only add to the format's style: a bold format stays bold outside the tags for bold.
FontStyle StyleOf(const TextSpan& span, FontStyle base) {
  return FontStyle(int(base) | (span.bold ? int(FontStyle::Bold) : 0) | (span.italic ? int(FontStyle::Italic) : 0));
}

class Shaper {
 public:
  Shaper(RichText source, const TextFormat& format, FontLibrary& fonts)
      : _format(format), _fonts(fonts), _result(std::make_shared<ShapedText>()) {
    _result->source = std::move(source);
  }

  std::shared_ptr<const ShapedText> Shape() {
    auto own = _fonts.Find(_format.font, _format.fontStyle);
    if (own.font) {
      auto& shaper = own.font->shaper;
      _result->metrics = shaper.Metrics();
      _result->ellipsis = {.font = own.font, .span = 0, .slanted = own.slanted};
      _result->ellipsisGlyph = shaper.GlyphOf(U'…');
      _result->ellipsisAdvance = shaper.AdvanceOf(_result->ellipsisGlyph);
    }
    _result->isTurned =
        _format.order == TextOrder::Display && _format.direction == LanguageDirection::RightToLeft;

    std::string_view text = _result->source.text;
    _result->clusters.reserve(text.size() + 1);
    _result->glyphs.reserve(text.size());
    for (size_t begin = 0; begin < text.size();) {
      // For an 'a' and a line feed the paragraph is 0 to 1, the line feed gets an empty cluster at
      // 1 and the loop ends at 2. The empty last line is not shaped; only `lineFeed` tells of it.
      size_t end = std::min(text.find('\n', begin), text.size());
      ShapeParagraph(begin, end);
      if (end < text.size()) {
        AddCluster(end, 0, _result->runs.empty() ? 0 : uint32_t(_result->runs.size()) - 1);
        _result->clusters.back().lineFeed = true;
      }
      begin = end + 1;
    }
    // A cluster stores only where its glyphs begin, so this one marks where those of the last end.
    AddCluster(text.size(), 0, 0);
    return _result;
  }

 private:
  void AddCluster(size_t begin, float advance, uint32_t run) {
    _result->clusters.push_back({uint32_t(begin), uint32_t(begin), uint32_t(_result->glyphs.size()), run, advance});
  }

  void ShapeParagraph(size_t begin, size_t end) {
    std::string_view text = _result->source.text;
    const auto& spans = _result->source.spans;
    const auto& objects = _result->source.objects;
    auto paragraph = text.substr(begin, end - begin);
    std::vector<uint8_t> directions;
    // A text in display order gets no directions here and is shaped from left to right as it
    // stands.
    if (_format.order == TextOrder::Logical) {
      directions = FindDirections(paragraph, _format.direction == LanguageDirection::RightToLeft);
    }
    size_t firstCluster = _result->clusters.size();

    bool plain = std::ranges::all_of(paragraph, [](char c) { return uint8_t(c) < 0x80; });
    auto characters = plain ? std::vector<uint32_t>() : FindBreaks(paragraph, TextUnit::Character);
    auto character = characters.begin();
    _run = {.begin = begin};
    for (size_t at = begin; at < end;) {
      if (_nextSpan < spans.size() && spans[_nextSpan].begin <= at) {
        // The run must end before `_span` changes, since EndRun writes the old one into it.
        EndRun(at);
        while (_nextSpan < spans.size() && spans[_nextSpan].begin <= at) ++_nextSpan;
        _span = _nextSpan - 1;
        _spanStyle = StyleOf(spans[_span], _format.fontStyle);
        _spanFont = _fonts.Find(_format.font, _spanStyle);
      }
      uint8_t direction = directions.empty() ? 0 : directions[at - begin];
      size_t next = at + 1, object = _nextObject < objects.size() ? objects[_nextObject].at : end;
      if (object == at) {
        EndRun(at);
        _run.begin = at = AddObject(at, direction);
        continue;
      }
      if (!plain) {
        while (begin + *character <= at) ++character;
        // An object begins a piece of its own even where no character break stands before it.
        next = std::min(begin + *character, object);
      }
      const size_t shown = LimitMarks(at, next);
      Continue(at, text.substr(at, shown - at), direction);
      // The bytes from `shown` to `next` go to no run. The loop that fills in the ends gives them
      // to the cluster before.
      if (shown < next) EndRun(shown);
      at = next;
      if (shown < next) _run.begin = at;
    }
    EndRun(end);
    // Each cluster ends where the next begins: begins 0, 1 and 3 in a paragraph of 5 bytes get the
    // ends 1, 3 and 5. This works only while the clusters stand in the text's order.
    for (size_t i = _result->clusters.size(), next = end; i-- > firstCluster;) {
      _result->clusters[i].end = uint32_t(next);
      next = _result->clusters[i].begin;
    }
    if (_result->isTurned) PutInReadingOrder(paragraph, begin, firstCluster);
    MarkBreaks(paragraph, firstCluster);
  }

  // Lines break where one reads on. In display order the first words stand last, but those of another language that are
  // among them stand from left to right.
  void PutInReadingOrder(std::string_view paragraph, size_t begin, size_t firstCluster) {
    const auto directions = FindDisplayedDirections(paragraph);
    // Copied, because this paragraph's clusters and glyphs are cut off and written again in the
    // new order.
    const std::vector shown(_result->clusters.begin() + firstCluster, _result->clusters.end());
    if (shown.empty()) return;
    std::vector<uint8_t> levels;
    for (auto& cluster : shown) levels.push_back(directions[cluster.begin - begin]);
    const size_t firstGlyph = shown.front().glyphs;
    const std::vector glyphs(_result->glyphs.begin() + firstGlyph, _result->glyphs.end());
    _result->clusters.resize(firstCluster);
    _result->glyphs.resize(firstGlyph);
    // Levels 1 2 2 1 give the order 3 1 2 0: the last cluster is read first, while the two at
    // level 2 keep their order. Glyphs must move along, since a cluster's glyphs end where the
    // next one's begin.
    for (int i : ToDisplayOrder(levels)) {  // which turns the same round again
      const size_t from = shown[i].glyphs - firstGlyph;
      const size_t to = size_t(i) + 1 < shown.size() ? shown[i + 1].glyphs - firstGlyph : glyphs.size();
      auto cluster = shown[i];
      cluster.glyphs = uint32_t(_result->glyphs.size());
      cluster.direction = levels[i];
      _result->clusters.push_back(cluster);
      _result->glyphs.insert(_result->glyphs.end(), glyphs.begin() + from, glyphs.begin() + to);
    }
  }

  // The shaper's work grows with the square of the marks on one character. Nobody can read as many as are left out.
  size_t LimitMarks(size_t begin, size_t end) const {
    constexpr size_t most = 32;
    // A character never has more code points than bytes, so up to 32 bytes need no count.
    if (end - begin <= most) return end;
    for (size_t count = 0; count < most && begin < end; ++count) begin = NextCharacterStart(begin);
    return begin;
  }

  // A run ends where span, direction, font or script change.
  void Continue(size_t at, std::string_view character, uint8_t direction) {
    auto rest = character;
    char32_t codePoint = TakeCodePoint(rest);
    uint32_t script = ScriptOf(codePoint);
    auto font = FontOf(character, codePoint);
    // Script 0 fits every run, and a run without a script takes the first real one that comes.
    bool sameScript = !script || !_run.script || script == _run.script;
    // Must come before the assignments below, for EndRun shapes with the old font, script and
    // direction.
    if (font.font != _run.font.font || direction != _run.direction || !sameScript) EndRun(at);
    _run.font = font;
    _run.direction = direction;
    if (script) _run.script = script;
  }

  StyledFont FontOf(std::string_view character, char32_t codePoint) {
    // Nearly all characters are single ones that the style's own font has.
    bool single = character.size() <= 1 || (codePoint >= 0xA0 && codePoint < 0x300 && character.size() == 2);
    if (!_spanFont.font || (single && _spanFont.font->shaper.GlyphOf(codePoint))) return _spanFont;
    return codePoint < ' ' ? _spanFont : _fonts.FindFor(character, _spanFont, _spanStyle);
  }

  // An object gets a run without a font and one cluster without glyphs, as wide as the object.
  // Returns where the text goes on after the placeholder.
  size_t AddObject(size_t at, uint8_t direction) {
    const auto& object = _result->source.objects[_nextObject];
    uint32_t run = uint32_t(_result->runs.size());
    _result->runs.push_back({.font = nullptr, .span = uint32_t(_span), .object = int(_nextObject++)});
    AddCluster(at, object.space != 0 ? object.space : object.size.x, run);
    _result->clusters.back().direction = direction;
    return NextCharacterStart(at);
  }
  size_t NextCharacterStart(size_t at) const {
    auto rest = std::string_view(_result->source.text).substr(at);
    size_t before = rest.size();
    TakeCodePoint(rest);
    return at + before - rest.size();
  }

  // Shapes from the run's begin to `end` and starts an empty run there. Callers need not check
  // whether there is anything to end: an empty run adds nothing.
  void EndRun(size_t end) {
    auto [font, script, direction, begin] = std::exchange(_run, {.begin = end});
    if (begin == end) return;
    uint32_t run = uint32_t(_result->runs.size());
    _result->runs.push_back(
        {.font = font.font, .span = uint32_t(_span), .slanted = font.slanted, .cursive = IsCursive(script)});
    if (!font.font) return AddCluster(begin, 0, run);

    _shaped.clear();
    bool rightToLeft = direction & 1;
    // The clusters that come back are used as positions in the whole text, not in the run.
    // Ligatures are off with letter spacing, as no gap can be put inside a single glyph.
    font.font->shaper.Shape({.text = _result->source.text,
                             .begin = begin,
                             .end = end,
                             .script = script,
                             .language = _fonts.Language(),
                             .rightToLeft = rightToLeft,
                             .ligatures = _format.letterSpacing == 0},
                            _shaped);
    // Clusters go in the text's order, the glyphs of each from left to right.
    for (size_t i = 0, count = _shaped.size(); i < count;) {
      // Glyphs are taken from the end where the run goes from right to left. For clusters 4 2 2 0
      // the first round takes glyph 3, the next glyphs 1 and 2, the last glyph 0, which gives
      // clusters 0, 2 and 4.
      size_t from = i, to = i + 1;
      if (rightToLeft) {
        to = count - i;
        for (from = to - 1; from > 0 && _shaped[from - 1].cluster == _shaped[to - 1].cluster;) --from;
      } else {
        while (to < count && _shaped[to].cluster == _shaped[from].cluster) ++to;
      }
      AddCluster(_shaped[from].cluster, 0, run);
      auto& cluster = _result->clusters.back();
      cluster.direction = direction;
      for (const auto& glyph : std::span(_shaped).subspan(from, to - from)) {
        // `advance` is still the sum of the glyphs before this one, so x counts from the cluster's
        // begin.
        _result->glyphs.push_back({glyph.id, cluster.advance + glyph.x, glyph.y});
        cluster.advance += glyph.advance;
      }
      i += to - from;
    }
  }

  void MarkBreaks(std::string_view paragraph, size_t firstCluster) {
    auto clusters = std::span(_result->clusters).subspan(firstCluster);
    const std::string& text = _result->source.text;
    std::string read;
    // A turned text is put together anew as it is read, because breaks depend on what follows
    // what. Brackets from right to left are mirrored, since the text holds them as they look. The
    // length stays the same, so `at` can count through either text.
    if (_result->isTurned) {
      for (auto& cluster : clusters) {
        read.append(text, cluster.begin, cluster.end - cluster.begin);
        if (cluster.direction & 1) read.back() = Mirrored(read.back());
      }
      paragraph = read;
    }
    const auto breaks = FindBreaks(paragraph, TextUnit::Line);
    auto next = breaks.begin();
    size_t at = 0;
    const auto& spans = _result->source.spans;
    for (auto& cluster : clusters) {
      char first = text[cluster.begin];
      cluster.blank = first == ' ' || first == '\t' || first == '\r';
      while (next != breaks.end() && *next < at) ++next;
      cluster.breakBefore = next != breaks.end() && *next == at;
      at += cluster.end - cluster.begin;
      if (&cluster == clusters.data() || !cluster.breakBefore) continue;
      const auto& span = spans[_result->runs[cluster.run].span];
      const auto& before = spans[_result->runs[(&cluster - 1)->run].span];
      // A break goes only if both its sides are to be kept together, so a line can still break at
      // the edges of such a stretch.
      if (span.together && before.together) cluster.breakBefore = false;
    }
  }

  const TextFormat& _format;
  FontLibrary& _fonts;
  std::shared_ptr<ShapedText> _result;
  struct {
    StyledFont font{};
    uint32_t script = 0;
    uint8_t direction = 0;
    size_t begin = 0;
  } _run;
  size_t _span = 0, _nextSpan = 0, _nextObject = 0;
  FontStyle _spanStyle = FontStyle::Normal;
  StyledFont _spanFont;
  std::vector<ShapedGlyph> _shaped;
};

}  // namespace

// The result holds plain pointers to its fonts and does not keep them alive.
std::shared_ptr<const ShapedText> ShapeText(RichText source, const TextFormat& format, FontLibrary& fonts) {
  return Shaper(std::move(source), format, fonts).Shape();
}

}  // namespace Vaziza::Engine
