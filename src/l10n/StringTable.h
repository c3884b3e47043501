#pragma once

namespace Vaziza::Localization {

class LocalizedValue;

// How the styled ranges of texts look and where their links lead. One for all languages: a translation only marks where
// range 1, 2... of a key begins and ends.
class StringStyles {
 public:
  enum class StyleType : int32_t { Size, Italic, Bold, Color, Link };
  struct Style {
    StyleType Type;
    int32_t Value;  // the size, or where the colour or link stands in its list
  };
  struct Range {
    int32_t StyleIndex, StyleCount;  // a negative index: no styles
  };
  struct Entry {
    std::string Id;
    int32_t RangeIndex, RangeCount;
  };

  StringStyles() = default;
  // Throws if an index leads nowhere.
  StringStyles(std::vector<Entry> entries, std::vector<Range> ranges, std::vector<Style> styles,
               std::vector<Color> colorValues, std::vector<std::string> stringValues);
  StringStyles(StringStyles&&) = default;  // not copied: the map looks into the entries

  const Entry* FindEntry(std::string_view key) const;
  // Add the tags around range 1, 2... of a key; nothing without an entry.
  void Begin(const Entry* entry, int32_t range, std::string& text) const;
  void End(const Entry* entry, int32_t range, std::string& text) const;

 private:
  std::span<const Style> StylesOf(const Entry* entry, int32_t range) const;

  std::vector<Entry> _entries;
  std::vector<Range> _ranges;
  std::vector<Style> _styles;
  std::vector<Color> _colorValues;
  std::vector<std::string> _stringValues;
  std::unordered_map<std::string_view, const Entry*> _entriesById;
};

// The texts of one language, taken apart in advance: formatting joins pieces and parses nothing.
class StringTable {
 public:
  enum class PartType : uint8_t { Constant, BeginStyle, EndStyle, Param };
  struct Part {
    PartType Type;
    int32_t Index;  // of the constant; or the number of the styled range or parameter, from 1
  };
  struct Range {
    int32_t Index, Count;
  };
  struct Entry {
    std::string Id;
    int32_t Index;    // its first range; a counted text has one for each form
    int32_t Plurals;  // how many forms it has; 0 for a text that is not counted
  };

  // The name ends in a hyphen and the language code: "strings-pt-br". Throws if there are no plural rules for it or an
  // index leads nowhere.
  StringTable(std::string_view name, bool rightToLeft, std::vector<std::string> constants, std::vector<Part> parts,
              std::vector<Range> strings, std::vector<Entry> entries);
  StringTable(StringTable&&) = default;

  const std::string& LanguageCode() const { return _languageCode; }
  bool IsRTL() const { return _rightToLeft; }
  const Entry* FindEntry(std::string_view key) const;

  // Parameters that are missing show nothing.
  std::string Format(const Entry& entry, const StringStyles& styles, const StringStyles::Entry* style,
                     std::span<const LocalizedValue> parameters) const;
  // The count comes first among the parameters.
  std::string FormatPlural(const Entry& entry, const StringStyles& styles, const StringStyles::Entry* style,
                           double count, std::span<const LocalizedValue> parameters) const;

 private:
  std::string Format(const Range& range, const StringStyles& styles, const StringStyles::Entry* style,
                     std::span<const LocalizedValue> parameters) const;

  std::string _languageCode;
  bool _rightToLeft;
  int (*_pluralRule)(double count, int forms);
  std::vector<std::string> _constants;
  std::vector<Part> _parts;
  std::vector<Range> _strings;
  std::vector<Entry> _entries;
  std::unordered_map<std::string_view, const Entry*> _entriesById;
};

}  // namespace Vaziza::Localization
