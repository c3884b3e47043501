/*
 * Turns a source string with tags and escape sequences into the text to show, with its spans of
 * style, objects and links. Reader copies plain stretches and hands a '<' or backslash to ReadTag
 * or ReadEscape; TagReader takes a tag apart. Style tags only change `_now`, and a span starts
 * when text is next written, so several tags in a row make one span. What a reading method refuses
 * is copied as it stands, so it must refuse before it writes anything.
 */
#include "engine/text/RichText.h"

#include "engine/text/TextBreaks.h"

namespace Vaziza::Engine {

namespace {

constexpr float Largest = 10000;  // of any number in a tag
constexpr char32_t NoBreakSpace = 0xA0, ObjectCharacter = 0xFFFC;

// `name`, `name=value` or `name key=value key="value"`; a value without quotes goes on to the next blank, or to the
// tag's end where the tag has no keys.
class TagReader {
 public:
  explicit TagReader(std::string_view tag) : _rest(tag) {}

  // Must come before Value or Argument, which expect the '=' to be the next character.
  std::string_view Name() {
    size_t end = std::min(_rest.find_first_of("= "), _rest.size());
    auto name = _rest.substr(0, end);
    _rest.remove_prefix(end);
    return name;
  }
  // Takes nothing away from the rest. Blanks stay in the value, and one pair of quotes around it
  // goes.
  std::string_view Value() {  // all of the rest
    if (!_rest.starts_with('=')) return {};
    auto value = _rest.substr(1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    return value;
  }
  std::optional<std::string_view> Argument() {
    if (!_rest.starts_with('=')) return std::nullopt;
    _rest.remove_prefix(1);
    bool quoted = _rest.starts_with('"');
    if (quoted) _rest.remove_prefix(1);
    size_t end = _rest.find(quoted ? '"' : ' ');
    if (end == _rest.npos && quoted) return std::nullopt;
    auto value = _rest.substr(0, end);
    // The closing quote goes too: of `Clock" name=x` the five letters and the quote are removed,
    // and Next finds the key after the blank.
    _rest.remove_prefix(std::min(_rest.size(), value.size() + quoted));
    return value;
  }
  bool Next() {  // whether there is another key
    _rest = Trim(_rest);
    return !_rest.empty();
  }
  bool AtEnd() const { return Trim(_rest).empty(); }

 private:
  std::string_view _rest;
};

// Negative numbers pass, down to -10000. A NaN fails the comparison and is refused like a number
// that is too large.
std::optional<float> ReadNumber(std::string_view text) {
  if (text.ends_with("px")) text.remove_suffix(2);
  auto number = Parse<float>(text);
  return number && std::abs(*number) <= Largest ? number : std::nullopt;
}
// Zero is refused because in a span it means the style's or the font's own size.
std::optional<float> ReadSize(std::string_view text) {
  auto number = ReadNumber(text);
  return number && *number > 0 ? number : std::nullopt;
}
std::optional<Color32> ReadColor(std::string_view text) {
  auto color = text.starts_with('#') ? ParseHexColor(text) : std::nullopt;
  return color ? std::optional(ToColor32(*color)) : std::nullopt;
}

// "1F44D-1F3FD" is a thumb.
std::optional<std::string> ReadEmoji(std::string_view name) {
  std::string text;
  for (auto part : Split(name, '-')) {
    uint32_t codePoint = 0;
    auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), codePoint, 16);
    if (part.size() < 4 || error != std::errc() || end != part.data() + part.size()) return std::nullopt;
    AppendCodePoint(text, codePoint);
  }
  if (IsEmoji(text)) return text;
  // For "2764", a heart, the first test fails because the character alone has a letter's look.
  // With the selector put after the first character the second test succeeds.
  size_t first = NextCharacter(text, 0);
  text.insert(first, "\uFE0F");  // some look like letters unless asked
  return IsEmoji(text) ? std::optional(text) : std::nullopt;
}

// Good for one Read, which moves the result out. The source and the assets are not copied, so both
// must outlive it.
class Reader {
 public:
  Reader(std::string_view source, const RichTextAssets& assets) : _source(source), _assets(assets) {}

  RichText Read(bool tags, bool escapes) {
    // With neither tags nor escapes the set is empty, nothing is found and the whole source is
    // copied in one go.
    const char* special = tags && escapes ? "<\\" : tags ? "<" : escapes ? "\\" : "";
    _result.text.reserve(_source.size());
    while (_at < _source.size()) {
      size_t next = std::min(_source.find_first_of(special, _at), _source.size());
      Write(_source.substr(_at, next - _at));
      _at = next;
      if (_at == _source.size()) break;
      // On success these methods move `_at` past what they read. On failure they leave it, so only
      // the one special character is written and what follows it is searched again.
      bool read = _source[_at] == '<' ? ReadTag() : ReadEscape();
      if (!read) Write(_source.substr(_at++, 1));
    }
    // Tags after the last text still get a span, which begins at the text's end, and an empty text
    // gets its one span here.
    if (_changed || _result.spans.empty()) StartSpan();
    return std::move(_result);
  }

 private:
  // A kind of tag that ends by giving back what held before it.
  template <class T>
  struct Setting {
    T TextSpan::*field;
    std::vector<T> before;
  };

  void StartSpan() {
    _now.begin = uint32_t(_result.text.size());
    _result.spans.push_back(_now);
    _changed = false;
  }
  void Write(std::string_view text) {
    if (text.empty()) return;
    if (_changed) StartSpan();
    _result.text += text;
  }
  void Write(char32_t character) {
    std::string text;
    AppendCodePoint(text, character);
    Write(text);
  }
  // `at` is taken before the character is written, so it is the placeholder's own position.
  // Objects thus stay sorted by position, which the shaper relies on.
  void WriteObject(char32_t character, TextObject object) {
    object.at = uint32_t(_result.text.size());
    _result.objects.push_back(std::move(object));
    Write(character);
  }

  // Sizes 10 and 20 nested push 0 and then 10, the values they replace; the end tags bring back 10
  // and then 0. A missing value changes nothing, and the false keeps the tag as text.
  template <class T, class V>
  bool Set(Setting<T>& setting, const std::optional<V>& value) {
    if (!value) return false;
    setting.before.push_back(std::exchange(_now.*setting.field, *value));
    return _changed = true;
  }
  template <class T>
  bool End(Setting<T>& setting) {
    // An end tag without a beginning is accepted and vanishes from the text.
    if (setting.before.empty()) return true;
    _now.*setting.field = std::move(setting.before.back());
    setting.before.pop_back();
    return _changed = true;
  }

  bool ReadTag() {
    // A tag holds no other, so every character is looked at once, whatever the text.
    size_t end = _source.find_first_of("<>", _at + 1);
    // A '<' before the next '>' means that this one opened nothing: it becomes text, and the later
    // one gets its own try.
    if (end == _source.npos || _source[end] == '<') return false;
    auto tag = _source.substr(_at + 1, end - _at - 1);
    if (!(tag.starts_with('/') ? EndTag(tag.substr(1)) : BeginTag(tag))) return false;
    _at = end + 1;
    return true;
  }

  bool BeginTag(std::string_view tag) {
    // Six digits, or eight with alpha. It shares its stack with the color tag, whose end tag ends
    // this one too.
    if (tag.starts_with('#')) return (tag.size() == 7 || tag.size() == 9) && Set(_colors, ReadColor(tag));
    TagReader reader(tag);
    auto name = ToLowerAscii(reader.Name());
    if (name == "sprite") return WriteSprite(reader);
    if (auto* flag = Flag(name)) return reader.AtEnd() && Set(*flag, std::optional(true));
    if (reader.AtEnd()) return false;
    auto value = reader.Value();
    if (name == "color") return Set(_colors, ReadColor(value));
    if (name == "size") return Set(_sizes, ReadSize(value));
    if (name == "line-height") return Set(_lineHeights, ReadSize(value));
    if (name == "rotate") return Set(_rotations, ReadNumber(value));
    if (name == "link") {
      _result.links.emplace_back(value);
      return Set(_links, std::optional(int(_result.links.size()) - 1));
    }
    if (name == "gradient") {
      auto gradient = _assets.gradient ? _assets.gradient(value) : std::nullopt;
      return Set(_gradients, gradient);
    }
    if (name == "alpha") {
      // The two digits are read as the last pair of a longer colour: "#80" becomes "#00000080", of
      // which only the alpha is used.
      auto color = value.size() == 3 ? ReadColor(fmt::format("#000000{}", value.substr(1))) : std::nullopt;
      if (!color || value[0] != '#') return false;
      // Alpha keeps no earlier values, so it has no end tag and holds until the next alpha tag.
      _now.alpha = color->a;
      return _changed = true;
    }
    if (name == "space") {
      auto width = ReadNumber(value);
      if (width) WriteObject(NoBreakSpace, {.at = 0, .space = *width, .asset = {}, .name = {}, .size = {}});
      return width.has_value();
    }
    return false;
  }

  bool EndTag(std::string_view tag) {
    auto name = ToLowerAscii(tag);
    if (auto* flag = Flag(name)) return End(*flag);
    if (name == "color") return End(_colors);
    if (name == "size") return End(_sizes);
    if (name == "line-height") return End(_lineHeights);
    if (name == "rotate") return End(_rotations);
    if (name == "link") return End(_links);
    if (name == "gradient") return End(_gradients);
    return false;
  }

  Setting<bool>* Flag(std::string_view name) {
    if (name == "b") return &_bold;
    if (name == "i") return &_italic;
    if (name == "s" || name == "strikethrough") return &_strike;
    if (name == "u") return &_underline;
    if (name == "nobr") return &_together;
    return nullptr;
  }

  // <sprite name="1F44D">, <sprite="Clock" name="badge" tint=1>
  bool WriteSprite(TagReader& reader) {
    TextObject sprite{};
    if (auto asset = reader.Argument()) sprite.asset = *asset;
    while (reader.Next()) {
      auto key = reader.Name();
      auto value = reader.Argument();
      if (!value) return false;
      if (key == "name") sprite.name = *value;
      if (key == "tint") sprite.tinted = *value == "1";
    }
    if (auto size = _assets.sprite ? _assets.sprite(sprite.asset, sprite.name) : std::nullopt) {
      sprite.size = *size;
      WriteObject(ObjectCharacter, std::move(sprite));
      return true;
    }
    // An emoji stands in only where no asset was named; it is ordinary text and makes no object.
    auto emoji = sprite.asset.empty() ? ReadEmoji(sprite.name) : std::nullopt;
    if (emoji) Write(*emoji);
    return emoji.has_value();
  }

  bool ReadEscape() {
    auto rest = _source.substr(_at + 1);
    char kind = rest.empty() ? 0 : rest[0];
    constexpr std::string_view plain = "nrtv\\", meant = "\n\r\t\v\\";
    if (size_t i = plain.find(kind); i != plain.npos) {
      Write(meant.substr(i, 1));
      _at += 2;
      return true;
    }
    if (kind != 'u' && kind != 'U') return false;
    auto code = ReadCode(rest.substr(1), kind == 'u' ? 4 : 8);
    if (!code) return false;
    _at += kind == 'u' ? 6 : 10;
    // Characters above 0xFFFF may come as the two halves of a surrogate pair: D83D and DE00 give
    // 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A second half that does not fit is left to be read
    // on its own.
    if (*code >= 0xD800 && *code < 0xDC00 && _source.substr(_at).starts_with("\\u")) {
      auto low = ReadCode(_source.substr(_at + 2), 4);
      if (low && *low >= 0xDC00 && *low < 0xE000) {
        *code = 0x10000 + ((*code - 0xD800) << 10) + (*low - 0xDC00);
        _at += 6;
      }
    }
    Write(char32_t(*code));
    return true;
  }
  static std::optional<uint32_t> ReadCode(std::string_view text, size_t digits) {
    uint32_t code = 0;
    if (text.size() < digits) return std::nullopt;
    auto [end, error] = std::from_chars(text.data(), text.data() + digits, code, 16);
    return error == std::errc() && end == text.data() + digits ? std::optional(code) : std::nullopt;
  }

  std::string_view _source;
  const RichTextAssets& _assets;
  size_t _at = 0;
  RichText _result;
  TextSpan _now;
  // True from the start, so the first text written opens the span at 0.
  bool _changed = true;
  Setting<bool> _bold{&TextSpan::bold, {}}, _italic{&TextSpan::italic, {}}, _strike{&TextSpan::strike, {}},
      _underline{&TextSpan::underline, {}}, _together{&TextSpan::together, {}};
  Setting<float> _sizes{&TextSpan::size, {}}, _lineHeights{&TextSpan::lineHeight, {}},
      _rotations{&TextSpan::rotation, {}};
  Setting<std::optional<Color32>> _colors{&TextSpan::color, {}};
  Setting<std::optional<TextGradient>> _gradients{&TextSpan::gradient, {}};
  Setting<int> _links{&TextSpan::link, {}};
};

}  // namespace

RichText ReadRichText(std::string_view source, bool tags, bool escapes, const RichTextAssets& assets) {
  return Reader(source, assets).Read(tags, escapes);
}

}  // namespace Vaziza::Engine
