/*
 * Puts localized strings together from parts: constant text, style tags and parameters. An entry
 * leads to a range of parts, or to one range for each plural form; Format walks through the parts,
 * and StringStyles writes the tags for those that begin or end a style. The constructors check the
 * positions that tie the lists together, so that formatting can index them without checks of its
 * own. Marks of direction are added where Latin and Arabic or Hebrew writing meet.
 */
#include "l10n/StringTable.h"

#include <unicode/uchar.h>

#include "core/RichText.h"
#include "l10n/LocalizedString.h"
#include "l10n/PluralRules.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::Localization {

namespace {

// Worlds bring tables of their own.
void CheckRange(int64_t first, int64_t count, size_t size) {
  // Sums in 64 bits, so two large 32-bit numbers cannot wrap around and pass. An empty range may
  // begin right at the end.
  if (first < 0 || count < 0 || first + count > static_cast<int64_t>(size)) throw Error("broken string table");
}

// One letter is enough; digits and punctuation have no such direction and do not count.
bool HasLeftToRightWords(std::string_view text) {
  while (!text.empty()) {
    if (u_charDirection(static_cast<UChar32>(TakeCodePoint(text))) == U_LEFT_TO_RIGHT) return true;
  }
  return false;
}

// "Come in!": within Arabic sentences the mark at the end of such a name would stand before it. Addresses are left alone.
bool EndsInMark(const std::string& value) {
  // Tags go first, or "<b>Come in!</b>" would seem to end in ">".
  const auto text = RichTextUtils::RemoveAllTags(value);
  if (text.empty() || text.contains("://") || !std::string_view("!?.+*~").contains(text.back())) return false;
  return HasLeftToRightWords(text) && !IsArabicOrHebrew(text.c_str());
}

}  // namespace

StringStyles::StringStyles(std::vector<Entry> entries, std::vector<Range> ranges, std::vector<Style> styles,
                           std::vector<Color> colorValues, std::vector<std::string> stringValues)
    : _entries(std::move(entries)), _ranges(std::move(ranges)), _styles(std::move(styles)),
      _colorValues(std::move(colorValues)), _stringValues(std::move(stringValues)) {
  for (auto& style : _styles) {
    if (style.Type == StyleType::Color) CheckRange(style.Value, 1, _colorValues.size());
    if (style.Type == StyleType::Link) CheckRange(style.Value, 1, _stringValues.size());
  }
  for (auto& range : _ranges) {
    // A negative StyleIndex stands for a range without styles, for which StylesOf returns nothing.
    if (range.StyleIndex >= 0) CheckRange(range.StyleIndex, range.StyleCount, _styles.size());
  }
  for (auto& entry : _entries) {
    CheckRange(entry.RangeIndex, entry.RangeCount, _ranges.size());
    // Points into _entries, so that vector must not grow or be replaced afterwards. If an id
    // occurs twice, the later entry wins.
    _entriesById[entry.Id] = &entry;
  }
}

const StringStyles::Entry* StringStyles::FindEntry(std::string_view key) const {
  auto found = _entriesById.find(key);
  return found != _entriesById.end() ? found->second : nullptr;
}

// Ranges count from 1: with RangeIndex 4, range 2 is _ranges[5]. No entry or a range outside it
// means no styles, so Begin and End then add nothing.
std::span<const StringStyles::Style> StringStyles::StylesOf(const Entry* entry, int32_t range) const {
  if (!entry || range < 1 || range > entry->RangeCount) return {};
  auto& found = _ranges[entry->RangeIndex + range - 1];
  if (found.StyleIndex < 0) return {};
  return std::span(_styles).subspan(found.StyleIndex, found.StyleCount);
}

void StringStyles::Begin(const Entry* entry, int32_t range, std::string& text) const {
  for (auto& style : StylesOf(entry, range)) {
    switch (style.Type) {
      case StyleType::Size: text += fmt::format("<size={}>", style.Value); break;
      case StyleType::Italic: text += "<i>"; break;
      case StyleType::Bold: text += "<b>"; break;
      case StyleType::Color: text += fmt::format("<color=#{}>", ToHex(ToColor32(_colorValues[style.Value]))); break;
      case StyleType::Link: text += fmt::format("<link=\"{}\">", _stringValues[style.Value]); break;
    }
  }
}

// Goes through the same styles as Begin, so with the same entry and range each opened tag gets its
// closing one.
void StringStyles::End(const Entry* entry, int32_t range, std::string& text) const {
  for (auto& style : StylesOf(entry, range)) {
    switch (style.Type) {
      case StyleType::Size: text += "</size>"; break;
      case StyleType::Italic: text += "</i>"; break;
      case StyleType::Bold: text += "</b>"; break;
      case StyleType::Color: text += "</color>"; break;
      case StyleType::Link: text += "</link>"; break;
    }
  }
}

// The language code is what follows the first dash: "texts-pt-BR" gives "pt-br", and a name
// without a dash is taken whole. _pluralRule is looked up by _languageCode, which therefore has to
// be declared before it. A language without plural rules throws here, not when a text is shown.
StringTable::StringTable(std::string_view name, bool rightToLeft, std::vector<std::string> constants,
                         std::vector<Part> parts, std::vector<Range> strings, std::vector<Entry> entries)
    : _languageCode(ToLowerAscii(name.substr(name.find('-') + 1))), _rightToLeft(rightToLeft),
      _pluralRule(PluralRules::GetPluralRule(_languageCode).Select), _constants(std::move(constants)),
      _parts(std::move(parts)), _strings(std::move(strings)), _entries(std::move(entries)) {
  for (auto& part : _parts) {
    // Only constants are checked here: StylesOf checks the numbers of styles, and Format those of
    // parameters.
    if (part.Type == PartType::Constant) CheckRange(part.Index, 1, _constants.size());
  }
  for (auto& range : _strings) CheckRange(range.Index, range.Count, _parts.size());
  for (auto& entry : _entries) {
    // A text without plurals still needs one string; one with 3 forms needs those from Index to
    // Index + 2.
    CheckRange(entry.Index, std::max(entry.Plurals, 1), _strings.size());
    _entriesById[entry.Id] = &entry;
  }
}

const StringTable::Entry* StringTable::FindEntry(std::string_view key) const {
  auto found = _entriesById.find(key);
  return found != _entriesById.end() ? found->second : nullptr;
}

std::string StringTable::Format(const Entry& entry, const StringStyles& styles, const StringStyles::Entry* style,
                                std::span<const LocalizedValue> parameters) const {
  if (entry.Plurals > 0) throw Error("FormatPlural should be used for localized strings with plurals");
  return Format(_strings[entry.Index], styles, style, parameters);
}

std::string StringTable::FormatPlural(const Entry& entry, const StringStyles& styles, const StringStyles::Entry* style,
                                      double count, std::span<const LocalizedValue> parameters) const {
  int form = _pluralRule(count, entry.Plurals);
  // A rule may answer -1 or a form that this text does not have; the first form then stands in.
  if (form < 0 || form >= entry.Plurals) form = 0;
  // The count becomes parameter 1, so the caller's own values begin at 2. It is written without
  // decimals, though the form was chosen by the exact count.
  std::vector<LocalizedValue> all{LocalizedValue::Numeric(count)};
  all.insert(all.end(), parameters.begin(), parameters.end());
  return Format(_strings[entry.Index + form], styles, style, all);
}

std::string StringTable::Format(const Range& range, const StringStyles& styles, const StringStyles::Entry* style,
                                std::span<const LocalizedValue> parameters) const {
  std::string text;
  // Whether the constant text has left-to-right letters. Parameters do not count: a text made only
  // of a name gets no mark at its start and keeps the direction of the name.
  bool hasWords = false;
  for (auto& part : std::span(_parts).subspan(range.Index, range.Count)) {
    switch (part.Type) {
      case PartType::Constant:
        text += _constants[part.Index];
        hasWords = hasWords || HasLeftToRightWords(_constants[part.Index]);
        break;
      case PartType::BeginStyle: styles.Begin(style, part.Index, text); break;
      case PartType::EndStyle: styles.End(style, part.Index, text); break;
      case PartType::Param:
        if (part.Index < 1 || part.Index > 7) throw Error("localized strings have seven parameters at most");
        // A value that the caller did not give leaves a gap; only a number outside 1 to 7 is an
        // error.
        if (part.Index > std::ssize(parameters)) break;
        text += parameters[part.Index - 1].Value;
        // The left-to-right mark behind the value keeps its last sign on the side of the name.
        if (_rightToLeft && EndsInMark(parameters[part.Index - 1].Value)) text += "\u200E";
        break;
    }
  }
  // "By" comes first, whatever the name behind it is written in: a mark says so.
  if (hasWords && !_rightToLeft && IsArabicOrHebrew(text.c_str())) text.insert(0, "\u200E");
  return text;
}

}  // namespace Vaziza::Localization
