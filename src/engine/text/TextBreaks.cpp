/*
 * Answers questions about UTF-8 text with the help of ICU: where characters, words and lines
 * break, what is an emoji and which way text runs. Positions are byte offsets, and directions are
 * levels, odd for right to left. The break functions share one iterator for each unit and thread,
 * which BreaksOf sets to the given text, so what it returns is good only until the next call with
 * that unit.
 */
#include "engine/text/TextBreaks.h"

#include <unicode/brkiter.h>
#include <unicode/ubidi.h>
#include <unicode/utext.h>

namespace Vaziza::Engine {

namespace {

class Breaks {
 public:
  explicit Breaks(TextUnit unit) {
    UErrorCode error = U_ZERO_ERROR;
    const auto& locale = icu::Locale::getRoot();
    _iterator.reset(unit == TextUnit::Character ? icu::BreakIterator::createCharacterInstance(locale, error)
                    : unit == TextUnit::Word    ? icu::BreakIterator::createWordInstance(locale, error)
                                                : icu::BreakIterator::createLineInstance(locale, error));
    if (U_FAILURE(error)) throw Error(fmt::format("text breaks: {}", u_errorName(error)));
  }
  ~Breaks() { utext_close(&_text); }

  icu::BreakIterator& Of(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    // The text is not copied, so it must outlive the use of the iterator. An empty view may hold a
    // null pointer, hence the "".
    utext_openUTF8(&_text, text.data() ? text.data() : "", int64_t(text.size()), &error);
    _iterator->setText(&_text, error);
    if (U_FAILURE(error)) throw Error(fmt::format("text breaks: {}", u_errorName(error)));
    return *_iterator;
  }

 private:
  UText _text = UTEXT_INITIALIZER;
  std::unique_ptr<icu::BreakIterator> _iterator;
};

icu::BreakIterator& BreaksOf(std::string_view text, TextUnit unit) {
  // Indexed by the unit, so the order must be that of TextUnit. An iterator has a position, so
  // threads cannot share one.
  static thread_local Breaks breaks[] = {Breaks(TextUnit::Character), Breaks(TextUnit::Word), Breaks(TextUnit::Line)};
  return breaks[int(unit)].Of(text);
}

size_t After(icu::BreakIterator& breaks, std::string_view text, size_t position) {
  return position >= text.size() ? text.size() : size_t(breaks.following(int32_t(position)));
}
size_t Before(icu::BreakIterator& breaks, size_t position) {
  return position == 0 ? 0 : size_t(breaks.preceding(int32_t(position)));
}

bool IsBlank(std::string_view text) {
  return u_isUWhiteSpace(TakeCodePoint(text));
}

}  // namespace

// Position 0 is left out and the text's end is in: the line breaks of "ab cd" are 3 and 5. An
// empty text has none.
std::vector<uint32_t> FindBreaks(std::string_view text, TextUnit unit) {
  std::vector<uint32_t> result;
  auto& breaks = BreaksOf(text, unit);
  for (int32_t at = breaks.next(); at != icu::BreakIterator::DONE; at = breaks.next()) result.push_back(at);
  return result;
}

size_t CountCharacters(std::string_view text) {
  size_t count = 0;
  auto& breaks = BreaksOf(text, TextUnit::Character);
  while (breaks.next() != icu::BreakIterator::DONE) ++count;
  return count;
}

size_t NextCharacter(std::string_view text, size_t position) {
  return After(BreaksOf(text, TextUnit::Character), text, position);
}
size_t PreviousCharacter(std::string_view text, size_t position) {
  return Before(BreaksOf(text, TextUnit::Character), position);
}

// A position inside a character, such as byte 1 of a two-byte letter, goes back to its start.
size_t CharacterStart(std::string_view text, size_t position) {
  if (position >= text.size()) return text.size();
  auto& breaks = BreaksOf(text, TextUnit::Character);
  return breaks.isBoundary(int32_t(position)) ? position : Before(breaks, position);
}

size_t NextWordEnd(std::string_view text, size_t position) {
  auto& breaks = BreaksOf(text, TextUnit::Word);
  while (position < text.size()) {
    // Blanks between words are pieces too. From 2 in "ab cd" the first step goes over the blank to
    // 3, the second over the word to 5.
    size_t start = std::exchange(position, After(breaks, text, position));
    if (!IsBlank(text.substr(start))) break;
  }
  return position;
}
size_t PreviousWordStart(std::string_view text, size_t position) {
  auto& breaks = BreaksOf(text, TextUnit::Word);
  while (position > 0) {
    position = Before(breaks, position);
    if (!IsBlank(text.substr(position))) break;
  }
  return position;
}
std::pair<size_t, size_t> WordAt(std::string_view text, size_t position) {
  auto& breaks = BreaksOf(text, TextUnit::Word);
  // The end is found first and the start is the break before it, so a position where a word begins
  // gives that word, and the text's end gives the last piece.
  size_t end = After(breaks, text, position);
  return {Before(breaks, end), end};
}

bool IsInvisible(char32_t character) {
  return u_hasBinaryProperty(UChar32(character), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

bool IsEmoji(std::string_view character) {
  // Digits have the emoji property too, yet alone they are text.
  if (character.size() == 1) return false;
  char32_t first = TakeCodePoint(character);
  if (!u_hasBinaryProperty(UChar32(first), UCHAR_EMOJI)) return false;
  bool emoji = u_hasBinaryProperty(UChar32(first), UCHAR_EMOJI_PRESENTATION);
  while (!character.empty()) {
    char32_t c = TakeCodePoint(character);
    if (c == 0xFE0E) return false;  // asks for a letter's look
    // These ask for a picture: a selector, a joiner, a keycap, a skin tone.
    emoji = emoji || c == 0xFE0F || c == 0x200D || c == 0x20E3 || (c >= 0x1F3FB && c <= 0x1F3FF);
  }
  return emoji;
}

std::vector<uint8_t> FindDirections(std::string_view paragraph, bool rightToLeft) {
  // Nothing below the Hebrew letters runs from right to left.
  if (!rightToLeft && std::ranges::none_of(paragraph, [](char c) { return uint8_t(c) >= 0xD6; })) return {};
  auto text = ToUtf16(paragraph);
  std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_open(), ubidi_close);
  UErrorCode error = U_ZERO_ERROR;
  // The first letter with a direction decides for the paragraph; `rightToLeft` counts only where
  // there is none.
  ubidi_setPara(bidi.get(), text.data(), int32_t(text.size()), rightToLeft ? UBIDI_DEFAULT_RTL : UBIDI_DEFAULT_LTR,
                nullptr, &error);
  const UBiDiLevel* levels = ubidi_getLevels(bidi.get(), &error);
  // An empty result means that all runs from left to right; it is also the answer when ICU fails.
  if (U_FAILURE(error) || !levels || ubidi_getDirection(bidi.get()) == UBIDI_LTR) return {};
  std::vector<uint8_t> result;
  result.reserve(paragraph.size());
  for (size_t unit = 0; !paragraph.empty();) {
    size_t before = paragraph.size();
    char32_t character = TakeCodePoint(paragraph);
    // ICU has a level for each UTF-16 unit, the result one for each byte: an 'a' and a Hebrew
    // letter with levels 0 and 1 give 0 1 1.
    result.insert(result.end(), before - paragraph.size(), levels[unit]);
    unit += character > 0xFFFF ? 2 : 1;
  }
  return result;
}

// The paragraph is already in display order. All bytes start at level 1, and what reads from left
// to right is raised to 2, word by word.
std::vector<uint8_t> FindDisplayedDirections(std::string_view paragraph) {
  std::vector<uint8_t> result(paragraph.size(), 1);
  size_t joined = 0;  // where the last word from left to right ends; none: the one before it is from right to left
  bool hadLetters = false;
  for (size_t begin = 0, end = 0; begin < paragraph.size(); begin = end + 1) {
    end = std::min(paragraph.find(' ', begin), paragraph.size());
    bool letters = false, numbers = false, rightToLeft = false;
    auto mark = [&](size_t from, size_t to) { std::fill(result.begin() + from, result.begin() + to, 2); };
    for (auto rest = paragraph.substr(begin, end - begin); !rest.empty();) {
      const size_t at = end - rest.size();
      const auto direction = u_charDirection(UChar32(TakeCodePoint(rest)));
      const bool isNumber = direction == U_EUROPEAN_NUMBER || direction == U_ARABIC_NUMBER;
      letters = letters || direction == U_LEFT_TO_RIGHT;
      numbers = numbers || isNumber;
      rightToLeft = rightToLeft || direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
      if (isNumber || direction == U_LEFT_TO_RIGHT) mark(at, end - rest.size());
    }
    // A word from right to left ends the chain, though numbers and Latin letters in it keep their
    // 2. A word of signs alone leaves the chain open, so "a - b" is joined.
    if (rightToLeft) joined = 0;
    if (rightToLeft || (!letters && !numbers)) continue;
    if (joined > 0 && (letters || hadLetters)) {
      // In "ab cd" the second word marks from 2 to 5, blank included, so both are read in this
      // order. Two numbers are not joined.
      mark(joined, end);
    } else {  // the mark that ends the sentence stands at its left
      // In ".ab" the letters get 2, while the point stays at 1 and is read after them.
      mark(std::min(paragraph.find_first_not_of(".,:;!?", begin), end), end);
    }
    joined = end;
    hadLetters = letters;
  }
  return result;
}

// Digits and signs do not decide, and a text without letters counts as left to right.
bool StartsRightToLeft(std::string_view paragraph) {
  while (!paragraph.empty()) {
    auto direction = u_charDirection(UChar32(TakeCodePoint(paragraph)));
    if (direction == U_LEFT_TO_RIGHT) return false;
    if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) return true;
  }
  return false;
}

// Gives for each place, from left to right, the index of what stands there: levels 0 1 1 give 0 2
// 1.
std::vector<int> ToDisplayOrder(std::span<const uint8_t> directions) {
  std::vector<int> order(directions.size());
  ubidi_reorderVisual(directions.data(), int32_t(directions.size()), order.data());
  return order;
}

}  // namespace Vaziza::Engine
