/*
 * Turns lists of keys, styles and translated texts into C++ source with constant tables, and
 * checks them against each other and against the markup. Keys are read first, because everything
 * else looks them up; styles come before the languages, whose texts must have as many styled
 * ranges as the key. A mistake is added to a list with its file and line, and reading goes on, so
 * one run reports many. Tables are written even then, and are of use only if there are no errors.
 */
#include "Compiler.h"

#include "base/Pattern.h"
#include "l10n/PluralRules.h"

namespace Vaziza {

namespace {

// Makes a C++ string literal. Backslashes have to be doubled first, else those added for quotes
// and line breaks would be doubled too.
std::string Quoted(std::string_view text) {
  return '"' + Replace(Replace(Replace(text, "\\", "\\\\"), "\"", "\\\""), "\n", "\\n") + '"';
}

// What the texts of a key must agree with. ReadKeys fills it except for the styles, which stay 0
// unless ReadStyles finds a line for the key.
struct Key {
  std::string name;
  int parameters = 0;
  // The first parameter is a count, so a text may have several plural forms.
  bool counted = false;
  int styles = 0;  // how many ranges of its texts are styled
};

// Good for one Compile: the keys stay, and the result is moved out at the end.
class Compiler {
 public:
  CompiledStrings Compile(const StringSource& keys, const StringSource& styles,
                          const std::vector<StringSource>& languages, const std::vector<StringSource>& markup) {
    ReadKeys(keys);
    ReadStyles(styles);
    for (auto& source : markup) CheckMarkup(source);
    std::string tables;
    for (auto& language : languages) {
      // The first language is the default one, which must have a text for each key.
      ReadLanguage(language, &language == &languages.front());
      // ReadLanguage has just set the code and direction, and written the arrays named here. Rows
      // are kept apart until the end, since the arrays have to be declared before the table that
      // names them. The second language gets constants1, parts1 and so on.
      fmt::format_to(std::back_inserter(tables), "    {{{}, {}, constants{}, parts{}, strings{}, entries{}}},\n",
                     Quoted("strings-" + _code), _rightToLeft, _language, _language, _language, _language);
      ++_language;
    }
    _result.tables += "constexpr Table tables[] = {\n" + tables + "};\n";
    return std::move(_result);
  }

 private:
  template <class... Values>
  void Fail(fmt::format_string<Values...> message, Values&&... values) {
    // Doesn't throw: callers decide whether to return or to go on. The place is that of the line
    // read last, so what is found after a whole file carries its last line.
    _result.errors.push_back(
        fmt::format("{}:{}: {}", _file, _line, fmt::format(message, std::forward<Values>(values)...)));
  }

  // Calls read with each line that says something.
  void ReadLines(const StringSource& source, const std::function<void(std::string_view)>& read) {
    _file = source.name;
    _line = 0;
    for (auto line : Split(source.text, '\n')) {
      // Counts empty lines and remarks too, so that the number is that in the file.
      ++_line;
      if (line = Trim(line); !line.empty() && !line.starts_with('#')) read(line);
    }
  }

  template <class Item>
  void AddArray(std::string_view type, std::string_view name, const std::vector<Item>& items) {
    // The items are already C++ source, such as {0,2}, and are only joined.
    fmt::format_to(std::back_inserter(_result.tables), "constexpr {} {}[] = {{{}}};\n", type, name,
                   fmt::join(items, ","));
  }

  void ReadKeys(const StringSource& source) {
    std::vector<std::string> names;
    ReadLines(source, [&](std::string_view line) {
      auto words = Split(line, ' ');
      Key key{std::string(words[0])};
      bool valid = key.name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_") == key.name.npos &&
                   !(key.name[0] >= '0' && key.name[0] <= '9');
      if (!valid) Fail("'{}' is not a key: lower-case letters, digits and _", key.name);
      // What isn't a number becomes -1, which the check below refuses.
      if (words.size() > 1) key.parameters = Parse<int>(words[1]).value_or(-1);
      if (words.size() > 2) key.counted = words[2] == "counted";
      // "coins 1 counted" is right; "coins 0 counted" isn't, as there would be nothing to count. A
      // third word other than "counted" makes the line too long.
      if (words.size() > (key.counted ? 3 : 2) || key.parameters < (key.counted ? 1 : 0) ||
          key.parameters > (key.counted ? 5 : 7)) {
        Fail("{}: after the key come the number of its parameters, 7 at most, and 'counted' if the first one is a "
             "count; then they are 1 to 5", key.name);
      }
      // A key that is there twice is still added below, so that names and _keys keep the same
      // numbers; lookups find the first.
      if (!_numbers.emplace(key.name, _keys.size()).second) Fail("{} is there twice", key.name);
      names.push_back(Quoted(key.name));
      _keys.push_back(std::move(key));
    });
    AddArray("std::string_view", "keys", names);
  }

  // "key: bold, link support | color #FF8800FF": what <1> and <2> mean in the texts of the key.
  void ReadStyles(const StringSource& source) {
    // Five lists that refer to each other by index: entries to ranges, ranges to styles, styles to
    // colors and links. If the example above comes first, its entry has ranges 0 and 1, which are
    // {0,2} for bold and link, and {2,1} for the color.
    std::vector<std::string> entries, ranges, styles, colors, links;
    ReadLines(source, [&](std::string_view line) {
      auto colon = line.find(": ");
      auto* key = FindKey(line.substr(0, colon));
      if (!key) return;
      // Without a colon the whole line was taken for the key. Styles above 0 mean that an earlier
      // line has set them.
      if (colon == line.npos || key->styles > 0) return Fail("{}: each key has one line with its styles", key->name);
      auto texts = SplitAt(line.substr(colon + 2), " | ");
      key->styles = static_cast<int>(texts.size());
      entries.push_back(fmt::format("{{{},{},{}}}", Quoted(key->name), ranges.size(), texts.size()));
      for (auto& range : texts) {
        size_t first = styles.size();
        for (auto& style : SplitAt(range, ", ")) {
          std::string_view name = style, value;
          // Splits at the first space only, so the target of a link may have spaces.
          if (auto space = name.find(' '); space != name.npos) {
            value = name.substr(space + 1);
            name = name.substr(0, space);
          }
          if (name == "size" && Parse<int>(value)) {
            styles.push_back(fmt::format("{{StyleType::Size,{}}}", value));
          } else if (name == "italic" || name == "bold") {
            styles.push_back(fmt::format("{{StyleType::{},0}}", name == "bold" ? "Bold" : "Italic"));
          } else if (auto color = name == "color" ? ParseHexColor(value) : std::nullopt) {
            // The size before adding is the index that the color is about to get; links do the
            // same.
            styles.push_back(fmt::format("{{StyleType::Color,{}}}", colors.size()));
            colors.push_back(fmt::format("{{{},{},{},{}}}", color->r, color->g, color->b, color->a));
          } else if (name == "link" && !value.empty()) {
            styles.push_back(fmt::format("{{StyleType::Link,{}}}", links.size()));
            links.push_back(Quoted(value));
          } else {
            Fail("{}: '{}' is not a style: size N, italic, bold, color #RRGGBBAA, link TARGET", key->name, style);
          }
        }
        ranges.push_back(fmt::format("{{{},{}}}", first, styles.size() - first));
      }
    });
    std::vector<std::string> lists;
    // StringStyles is initialized from these in this order.
    for (auto* list : {&entries, &ranges, &styles, &colors, &links}) {
      lists.push_back(fmt::format("{{{}}}", fmt::join(*list, ",")));
    }
    fmt::format_to(std::back_inserter(_result.tables), "StringStyles CreateStyles() {{\n  return {{{}}};\n}}\n",
                   fmt::join(lists, ", "));
  }

  void ReadLanguage(const StringSource& source, bool isDefault) {
    // "strings/de.txt" gives "de". Without a slash, rfind returns npos, and adding 1 makes it 0,
    // the start of the name.
    _code = source.name.substr(source.name.rfind('/') + 1);
    _code = _code.substr(0, _code.find('.'));
    _rightToLeft = false;
    // Constants and parts are numbered anew for each language, as each has its own arrays.
    _constants.clear();
    _constantNumbers.clear();
    _parts.clear();
    std::vector<std::string> strings, entries;
    std::set<std::string> seen;
    const Localization::PluralRule* rule = nullptr;
    // Without a plural rule the forms can't be checked, so the whole language is passed over with
    // one error.
    try {
      rule = &Localization::PluralRules::GetPluralRule(_code);
    } catch (const Error& error) {
      _file = source.name;
      _line = 1;
      return Fail("{}", error.Message());
    }
    ReadLines(source, [&](std::string_view line) {
      if (line == "@right-to-left") {
        _rightToLeft = true;
        return;
      }
      // The first " =" counts, so the text itself may have more of them.
      auto equals = line.find(" =");
      if (equals == line.npos) return Fail("a line is 'key = text'");
      auto* key = FindKey(line.substr(0, equals));
      if (!key) return;
      if (!seen.insert(key->name).second) return Fail("{} is there twice", key->name);
      auto forms = SplitAt(Trim(line.substr(equals + 2)), " | ");
      int count = static_cast<int>(forms.size());
      if (count > 1 && !key->counted) Fail("{} is not a counted text: it has one form", key->name);
      // One form is always allowed, also for a counted key: it then serves for all numbers.
      if (count > 1 && (count < rule->FewestForms || count > rule->MostForms)) {
        Fail("{} has {} forms, and the language has {} to {}", key->name, count, rule->FewestForms, rule->MostForms);
      }
      // Key, first string, number of forms, with 0 for a text that has just one. If 5 strings are
      // there already, two forms of key 2 give {2,5,2}. Has to come before the loop that adds the
      // strings.
      entries.push_back(fmt::format("{{{},{},{}}}", KeyNumber(*key), strings.size(), count > 1 ? count : 0));
      // Collected over all forms together, so "one coin | {1} coins" is right although its first
      // form shows no number.
      std::set<int> parameters;
      for (auto& form : forms) {
        size_t first = _parts.size();
        ReadText(*key, form, parameters);
        strings.push_back(fmt::format("{{{},{}}}", first, _parts.size() - first));
      }
      for (int i = 1; i <= key->parameters; ++i) {
        if (!parameters.contains(i)) Fail("{} does not show its parameter {{{}}}", key->name, i);
      }
    });
    // Other languages may lack texts.
    if (isDefault) {
      for (auto& key : _keys) {
        if (!seen.contains(key.name)) Fail("{} has no text", key.name);
      }
    }
    AddArray("std::string_view", fmt::format("constants{}", _language), _constants);
    AddArray("StringTable::Part", fmt::format("parts{}", _language), _parts);
    AddArray("StringTable::Range", fmt::format("strings{}", _language), strings);
    AddArray("Entry", fmt::format("entries{}", _language), entries);
  }

  // Cuts a text into parts. "Hi <1>{1}</1>!" becomes a constant, BeginStyle 1, Param 1, EndStyle 1
  // and another constant. Plain characters gather in constant until a mark or the end comes.
  void ReadText(const Key& key, std::string_view text, std::set<int>& parameters) {
    std::string constant;
    auto add = [&](std::string_view type, int index) {
      _parts.push_back(fmt::format("{{PartType::{},{}}}", type, index));
    };
    auto finishConstant = [&] {
      if (constant.empty()) return;
      // Equal pieces of text share one constant: emplace leaves an existing entry as it is and
      // returns its number.
      auto [found, isNew] = _constantNumbers.emplace(constant, _constants.size());
      if (isNew) _constants.push_back(Quoted(constant));
      add("Constant", static_cast<int>(found->second));
      constant.clear();
    };
    // A stack of the ranges not yet closed; the set below remembers all that were opened.
    std::vector<int> open;
    std::set<int> styles;
    while (!text.empty()) {
      // Marks have a single digit from 1 to 9 as their second character. Anything else, or too
      // short a rest, is no number.
      int number = text.size() > 2 ? text[1] - '0' : -1;
      bool isNumber = number >= 1 && number <= 9;
      if (text.starts_with("\\n")) {
        constant += '\n';
        text.remove_prefix(2);
      } else if (text[0] == '{') {
        // A brace can't be plain text, whereas "<" without a digit and ">" after it is kept as a
        // character, as in "a < b".
        if (!isNumber || text[2] != '}') return Fail("{}: '{{' begins a parameter like {{1}}", key.name);
        if (number > key.parameters) {
          Fail("{} has {} parameters, and its text shows {{{}}}", key.name, key.parameters, number);
        }
        finishConstant();
        add("Param", number);
        parameters.insert(number);
        text.remove_prefix(3);
      } else if (text[0] == '<' && isNumber && text[2] == '>') {
        finishConstant();
        add("BeginStyle", number);
        open.push_back(number);
        styles.insert(number);
        text.remove_prefix(3);
      } else if (text.starts_with("</")) {
        if (open.empty() || !text.starts_with(fmt::format("</{}>", open.back()))) {
          return Fail("{}: styled ranges end in the reverse order of their beginnings", key.name);
        }
        finishConstant();
        add("EndStyle", open.back());
        open.pop_back();
        // "</1>" has four characters, as numbers have one digit.
        text.remove_prefix(4);
      } else {
        constant += text[0];
        text.remove_prefix(1);
      }
    }
    finishConstant();
    if (!open.empty()) Fail("{}: <{}> is not closed", key.name, open.back());
    // Numbers begin at 1 and the set has no duplicates, so if both its size and its largest number
    // are right, it is exactly 1 to key.styles. With 2 styles, <1> and <3> fail by the largest.
    // The size is compared first, so rbegin never meets an empty set.
    if (static_cast<int>(styles.size()) != key.styles || (key.styles > 0 && *styles.rbegin() != key.styles)) {
      Fail("{} has {} styled ranges in styles.txt, and its text has others", key.name, key.styles);
    }
  }

  void CheckMarkup(const StringSource& source) {
    // Attributes whose name ends in "key", and two others that hold keys. Lines are matched one by
    // one, so name and value have to be on the same line.
    static const Pattern attributes(R"~((?:^|\s)(?:[a-z-]*key|placeholder|empty-message)="([^"]+)")~");
    ReadLines(source, [&](std::string_view line) {
      for (auto& match : attributes.FindAll(line)) {
        auto* key = FindKey(match[1]);
        if (key && key->parameters > 0) Fail("{} needs values, which markup cannot give", key->name);
      }
    });
  }

  static std::vector<std::string> SplitAt(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    // Split takes a single character, so the separator is first replaced by one that texts don't
    // use.
    for (auto piece : Split(Replace(text, separator, "\1"), '\1')) pieces.emplace_back(piece);
    return pieces;
  }

  // Reports an unknown name itself, so callers just skip on null. The pointer stays valid because
  // _keys no longer grows after ReadKeys.
  Key* FindKey(std::string_view name) {
    auto found = _numbers.find(std::string(name));
    if (found != _numbers.end()) return &_keys[found->second];
    Fail("there is no key '{}'", name);
    return nullptr;
  }
  // Works only for a reference into _keys, not for a copy of a key.
  size_t KeyNumber(const Key& key) const { return &key - _keys.data(); }

  CompiledStrings _result;
  std::string _file;
  int _line = 0;
  std::vector<Key> _keys;
  std::unordered_map<std::string, size_t> _numbers;

  // Of the language that is being read
  int _language = 0;
  std::string _code;
  bool _rightToLeft = false;
  std::vector<std::string> _constants, _parts;
  // By the text before it is quoted.
  std::unordered_map<std::string, size_t> _constantNumbers;
};

}  // namespace

// A new Compiler each time, so nothing is carried over from one call to the next.
CompiledStrings CompileStrings(const StringSource& keys, const StringSource& styles,
                               const std::vector<StringSource>& languages, const std::vector<StringSource>& markup) {
  return Compiler().Compile(keys, styles, languages, markup);
}

}  // namespace Vaziza
