/*
 * Rewrites right-to-left text in the order in which it is drawn from left to right, with Arabic
 * letters joined and rich-text tags kept around their characters. FindTags pairs the tags first;
 * Shaper then collects one line at a time in logical order, with an origin for each UTF-16 unit,
 * and writes it run by run. Tags are closed and reopened on the way, as reordering can tear a
 * tagged range apart. Asking for the length and then for the text shapes it twice.
 */
#include <unicode/brkiter.h>
#include <unicode/ubidi.h>
#include <unicode/uscript.h>
#include <unicode/ushape.h>

#include "native/codecs/Picture.h"

namespace Vaziza {

namespace {

constexpr size_t MaxLength = 1 << 24;
constexpr size_t MaxOpenTags = 64;  // keeps hostile texts from taking quadratic time
// Holds the place of an unpaired tag in the line, where the bidi algorithm takes it as neutral.
// The same character in the text itself has an origin without a tag and is written as it is.
constexpr char16_t StandIn = u'\uFFFC';

void Check(UErrorCode error) {
  if (U_FAILURE(error)) throw Error(u_errorName(error));
}

// A rich-text tag. One that is closed again covers text; any other, like a picture or a space, stands in the text.
struct Tag {
  std::string_view text;
  std::string_view closing;  // the text of the tag that closes it
  int around = -1;           // the innermost tag that covers it

  bool IsClosing() const { return text[1] == '/'; }
  std::string_view Name() const {
    if (text[1] == '#') return "color";
    auto name = text.substr(IsClosing() ? 2 : 1);
    return name.substr(0, name.find_first_of("= >"));
  }
};

std::string_view TagAt(std::string_view text) {
  if (!text.starts_with('<')) return {};
  auto name = text.substr(text.starts_with("</") ? 2 : 1);
  auto end = text.find_first_of("<>\n", 1);
  if (name.empty() || !(name[0] == '#' || u_isalpha(uint8_t(name[0]))) || end == text.npos || text[end] != '>')
    return {};
  return text.substr(0, end + 1);
}

std::vector<Tag> FindTags(std::string_view text) {
  std::vector<Tag> tags;
  std::vector<size_t> open;
  for (size_t i = text.find('<'); i < text.size(); i = text.find('<', i + 1)) {
    Tag tag{TagAt(text.substr(i)), {}};
    if (tag.text.empty()) continue;
    if (!tag.IsClosing()) {
      // The oldest open tag is given up and will stand alone, so tags nest at most 64 deep, which
      // also bounds the recursion in Open.
      if (open.size() == MaxOpenTags) open.erase(open.begin());
      open.push_back(tags.size());
    } else {
      auto opened = std::find_if(open.rbegin(), open.rend(), [&](size_t i) { return tags[i].Name() == tag.Name(); });
      if (opened != open.rend()) {
        tags[*opened].closing = tag.text;
        // Tags opened inside this one and still open go, too, so pairs never overlap: if b and i
        // are opened, then b and i closed, b covers text and both tags of i stand alone.
        open.erase(opened.base() - 1, open.end());
      }
    }
    tags.push_back(tag);
  }
  return tags;
}

class Shaper {
 public:
  explicit Shaper(std::string_view text) : _tags(FindTags(text)), _bidi(ubidi_open()) {
    UErrorCode error = U_ZERO_ERROR;
    _characters.reset(icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    Check(error);
    int around = -1;
    for (size_t tag = 0; !text.empty();) {
      // Tags are recognised by address, as their views point into this same text. They come in its
      // order, so one counter is enough.
      if (tag < _tags.size() && text.data() == _tags[tag].text.data()) {
        Tag& found = _tags[tag];
        found.around = around;
        if (!found.closing.empty()) {
          around = int(tag);
        } else if (around >= 0 && found.text.data() == _tags[around].closing.data()) {
          around = _tags[around].around;
        } else {
          Add(StandIn, around, found.text);
        }
        text.remove_prefix(found.text.size());
        ++tag;
      } else if (text[0] == '\n') {
        text.remove_prefix(1);
        WriteLine();
        result += '\n';
      } else {
        char32_t character = TakeCodePoint(text);
        char16_t units[2];
        int count = 0;
        U16_APPEND_UNSAFE(units, count, character);
        for (int i = 0; i < count; ++i) Add(units[i], around);
      }
    }
    WriteLine();
  }

  std::string result;

 private:
  struct Origin {
    int around;            // the innermost tag that covers the character
    std::string_view tag;  // what it stands for
  };

  void Add(char16_t unit, int around, std::string_view tag = {}) {
    _line += unit;
    _origins.push_back({around, tag});
  }

  void WriteLine() {
    if (_line.empty()) return;
    UErrorCode error = U_ZERO_ERROR;
    int length = int(_line.size());
    const auto ended = _line + u'.';  // letters that merge at the very end would move all others
    std::u16string shaped(ended.size(), 0);
    // The fixed length keeps shaped and _line aligned index by index; WriteCharacter looks up
    // letter and origin with the same index.
    u_shapeArabic(ended.data(), length + 1, shaped.data(), length + 1,
                  U_SHAPE_LETTERS_SHAPE | U_SHAPE_TEXT_DIRECTION_LOGICAL | U_SHAPE_LENGTH_FIXED_SPACES_NEAR, &error);
    // The line runs right to left even if it starts with Latin letters: ab, a space and two Hebrew
    // letters 1 2 come out as 2 1, the space, ab.
    ubidi_setPara(_bidi.get(), _line.data(), length, UBIDI_RTL, nullptr, &error);
    int runs = ubidi_countRuns(_bidi.get(), &error);
    Check(error);
    // This only aliases _line, and the iterator keeps a reference to it: neither may change until
    // the runs are written.
    icu::UnicodeString line(false, _line.data(), length);
    _characters->setText(line);
    for (int i = 0; i < runs; ++i) {
      int start, size;
      bool reversed = ubidi_getVisualRun(_bidi.get(), i, &start, &size) == UBIDI_RTL;
      int end = start + size;
      while (start < end) {
        // Clamped to the run, as a character may reach over its border. A right-to-left run is
        // taken from its end.
        int from = reversed ? std::max(start, _characters->preceding(end)) : start;
        int to = reversed ? end : std::min(end, _characters->following(start));
        WriteCharacter(from, to, shaped, reversed);
        (reversed ? end : start) = reversed ? from : to;
      }
    }
    // A tag that covers two lines is closed at the end of the first and opened again in the
    // second, so each line is complete by itself.
    MoveInto(-1);
    _line.clear();
    _origins.clear();
  }

  // What reads as one character, an emoji or a letter with its marks, keeps its inner order.
  void WriteCharacter(int from, int to, const std::u16string& shaped, bool mirrored) {
    // The first unit decides for the whole character: a mark takes the tags of its letter.
    MoveInto(_origins[from].around);
    while (from < to) {
      int at = from;
      char32_t character;
      U16_NEXT(_line, from, to, character);
      if (!_origins[at].tag.empty()) {
        result += _origins[at].tag;
        continue;
      }
      bool merged = shaped[at] == ' ' && character != ' ';  // an alef whose lam has become both
      if (merged || u_hasBinaryProperty(character, UCHAR_BIDI_CONTROL)) continue;
      bool joins = character < 0x10000 && u_getCombiningClass(character) == 0;  // shaped marks would stand alone
      if (joins) character = shaped[at];
      // In a reversed run an opening bracket has to be drawn as a closing one.
      AppendCodePoint(result, mirrored ? u_charMirror(character) : character);
    }
  }

  // Closes and opens tags until exactly those around the given one, and itself, are open.
  void MoveInto(int tag) {
    if (tag == _open) return;
    // An outer tag has a smaller index than those inside it, and -1 stands for none, so climbing
    // outwards comes to an end.
    auto covers = [&](int outer, int inner) {
      while (inner > outer) inner = _tags[inner].around;
      return inner == outer;
    };
    while (!covers(_open, tag)) {
      result += _tags[_open].closing;
      _open = _tags[_open].around;
    }
    Open(tag);
  }

  void Open(int tag) {
    if (tag == _open) return;
    Open(_tags[tag].around);
    result += _tags[tag].text;
    _open = tag;
  }

  struct Close {
    void operator()(UBiDi* bidi) const { ubidi_close(bidi); }
  };

  std::vector<Tag> _tags;
  std::unique_ptr<UBiDi, Close> _bidi;
  std::unique_ptr<icu::BreakIterator> _characters;
  std::u16string _line;
  std::vector<Origin> _origins;
  int _open = -1;
};

std::optional<std::string> Shape(const char* text) {
  return Codecs::OrNull([&]() -> std::optional<std::string> {
    if (!text || std::strlen(text) > MaxLength) return std::nullopt;
    return Shaper(text).result;
  });
}

}  // namespace

bool IsArabicOrHebrew(const char* text) {
  for (std::string_view rest = text ? text : ""; !rest.empty();) {
    char32_t character = TakeCodePoint(rest);
    if (character < 0x590) continue;  // most texts end here
    UErrorCode error = U_ZERO_ERROR;
    auto script = uscript_getScript(UChar32(character), &error);
    if (script == USCRIPT_ARABIC || script == USCRIPT_HEBREW) return true;
  }
  return false;
}

int32_t ShapeArabicLength(const char* text) {
  auto shaped = Shape(text);
  return shaped ? int32_t(shaped->size() + 1) : -1;
}

int32_t ShapeArabic(const char* text, char* output, int32_t outputSize) {
  auto shaped = Shape(text);
  // The zero is copied, too: a result of 10 bytes needs an output of 11.
  if (!shaped || !output || int64_t(shaped->size()) >= outputSize) return -1;
  std::memcpy(output, shaped->c_str(), shaped->size() + 1);
  return 0;
}

}  // namespace Vaziza
