/*
 * Turns the text of a style value into a flat list of tokens and reads typed values from that
 * list. ReadStyleTokens runs a Tokenizer over the text, which throws an Error at the first
 * mistake; its tokens have matching parentheses, and TakePart and FillStyleVariables count on
 * that. FillStyleVariables puts the tokens of variables in the place of var( ), and a StyleReader
 * walks over a list from front to back. The ReadStyleValue functions take what they need from the
 * front of that reader and give false, without a reason, if it doesn't fit. Tokens left behind
 * after a success are for the caller to judge.
 */
#include "engine/ui/StyleTokens.h"

#include "base/Resources.h"

namespace Vaziza::Engine {

namespace {

using Kind = StyleToken::Kind;
// FillStyleVariables compares this before it handles a token, not after, so a result can end above
// it by what the last step added.
constexpr size_t MostTokens = 1000;  // of one value, with all variables in place: they can double each other endlessly

bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Names are compared as they stand, so "PX" is no unit. The empty name is what TakeName gives when
// nothing follows the digits; it makes "1.5" a number without a unit.
constexpr std::pair<std::string_view, StyleUnit> Units[] = {
    {"", StyleUnit::None},        {"px", StyleUnit::Pixel},  {"%", StyleUnit::Percent}, {"deg", StyleUnit::Degree},
    {"grad", StyleUnit::Gradian}, {"rad", StyleUnit::Radian}, {"turn", StyleUnit::Turn}, {"s", StyleUnit::Second},
    {"ms", StyleUnit::Millisecond}};

class Tokenizer {
 public:
  Tokenizer(std::string_view text, std::string_view folder) : _rest(text), _folder(folder) {}

  // Function tokens open a parenthesis and Close tokens end one, so the depth may not fall below 0
  // and has to be 0 at the end. A url( ) doesn't count here, because ReadToken takes it whole,
  // with its ')'.
  StyleTokens Read() {
    StyleTokens tokens;
    int depth = 0;
    while (SkipBlanks(), !_rest.empty()) {
      auto& token = tokens.emplace_back(ReadToken());
      if (token.kind == Kind::Function) ++depth;
      if (token.kind == Kind::Close && --depth < 0) throw Error("there is a ')' too many");
    }
    if (depth > 0) throw Error("a ')' is missing");
    return tokens;
  }

 private:
  void SkipBlanks() {
    while (!_rest.empty() && IsBlank(_rest.front())) _rest.remove_prefix(1);
  }
  // Asking for more than is left is fine: substr cuts the count, so npos takes all the rest and an
  // empty text gives an empty view.
  std::string_view Take(size_t count) {
    auto taken = _rest.substr(0, count);
    _rest.remove_prefix(taken.size());
    return taken;
  }
  std::string_view TakeName() {
    size_t length = 0;
    while (length < _rest.size() && IsStyleNamePart(_rest[length])) ++length;
    return Take(length);
  }

  StyleToken ReadToken() {
    // At the end of the text a blank stands in for the next character, so a lone '-' isn't taken
    // for a number.
    const char c = _rest.front(), next = _rest.size() > 1 ? _rest[1] : ' ';
    if (c == ',') return Take(1), StyleToken{.kind = Kind::Comma};
    if (c == '/') return Take(1), StyleToken{.kind = Kind::Slash};
    if (c == ')') return Take(1), StyleToken{.kind = Kind::Close};
    if (c == '"' || c == '\'') return {.kind = Kind::Text, .text = ReadQuoted()};
    if (c == '#') {
      auto name = (Take(1), TakeName());
      auto color = ParseHexColor(name);
      if (!color) throw Error(fmt::format("'#{}' is no colour", name));
      return {.kind = Kind::Color, .color = ToColor32(*color)};
    }
    // This has to come before names, because digits and '-' are name parts too: "-5px" is a
    // number, while "--gap" is a word.
    if (IsDigit(c) || c == '.' || ((c == '-' || c == '+') && (IsDigit(next) || next == '.'))) return ReadNumber();
    auto name = TakeName();
    if (name.empty()) throw Error(fmt::format("'{}' has no place here", c));
    // A function needs its '(' right after the name. "rgb (" gives a word, and then an error at
    // the '('.
    if (!_rest.starts_with('(')) return {.text = std::string(name)};
    Take(1);
    if (name != "url") return {.kind = Kind::Function, .text = std::string(name)};
    SkipBlanks();
    bool isQuoted = _rest.starts_with('"') || _rest.starts_with('\'');
    // Without quotes the path runs to the first ')'. If there is none, find gives npos, Take
    // swallows the rest, and the check for ')' below throws.
    std::string path = isQuoted ? ReadQuoted() : std::string(Trim(Take(_rest.find(')'))));
    SkipBlanks();
    if (Take(1) != ")") throw Error("a ')' is missing");
    return {.kind = Kind::Path, .text = PathOf(path)};
  }

  std::string ReadQuoted() {
    const char quote = Take(1).front();
    std::string text;
    while (true) {
      if (_rest.empty()) throw Error(fmt::format("a {} is missing", quote));
      char c = Take(1).front();
      if (c == quote) return text;
      // A backslash makes the next character stand for itself, so an escaped quote doesn't end the
      // text and an escaped n is a plain n, no line break.
      if (c == '\\' && !_rest.empty()) c = Take(1).front();
      text += c;
    }
  }

  // All digits and points go to Parse in one piece, and the whole name behind them has to be a
  // unit: "10px" gives 10 and "px", while "1e5" fails because "e5" is no unit.
  StyleToken ReadNumber() {
    size_t length = 1;  // a sign, digit or point
    while (length < _rest.size() && (IsDigit(_rest[length]) || _rest[length] == '.')) ++length;
    auto digits = Take(length);
    auto number = Parse<float>(digits);
    if (!number) throw Error(fmt::format("'{}' is no number", digits));
    auto name = _rest.starts_with('%') ? Take(1) : TakeName();
    auto unit = std::ranges::find(Units, name, &std::pair<std::string_view, StyleUnit>::first);
    if (unit == std::end(Units)) throw Error(fmt::format("'{}' is no unit", name));
    return {.kind = Kind::Number, .unit = unit->second, .number = *number};
  }

  std::string PathOf(std::string_view path) const { return ResolveResource(_folder, path); }

  // Views of the caller's strings, which have to outlive the Tokenizer. The tokens hold strings of
  // their own and don't depend on them.
  std::string_view _rest, _folder;
};

// Takes null for "no token", so that callers can pass on Next() at the end of a value without a
// check.
bool IsNumber(const StyleToken* token, std::initializer_list<StyleUnit> units) {
  return token && token->kind == Kind::Number && std::ranges::find(units, token->unit) != units.end();
}

// On false both the reader and the value are as before. Scale relies on this for the factors that
// may be left out.
bool ReadNumber(StyleReader& reader, float& value, std::initializer_list<StyleUnit> units = {StyleUnit::None}) {
  auto* token = reader.Next();
  if (!IsNumber(token, units)) return false;
  value = token->number;
  reader.Skip();
  return true;
}

bool ReadAngle(StyleReader& reader, Angle& value) {
  auto* token = reader.Next();
  if (!token || token->kind != Kind::Number) return false;
  switch (token->unit) {
    case StyleUnit::None:
      // Only zero may go without a unit: "0" is 0 degrees, "45" is refused.
      if (token->number != 0) return false;
      [[fallthrough]];
    case StyleUnit::Degree: value = {token->number, AngleUnit::Degree}; break;
    case StyleUnit::Gradian: value = {token->number, AngleUnit::Gradian}; break;
    case StyleUnit::Radian: value = {token->number, AngleUnit::Radian}; break;
    case StyleUnit::Turn: value = {token->number, AngleUnit::Turn}; break;
    default: return false;
  }
  reader.Skip();
  return true;
}

// One byte each for red, green, blue and opacity, from the highest down: orange, 0xffa500ff, is
// 255, 165, 0 and fully opaque.
constexpr std::pair<std::string_view, uint32_t> ColorNames[] = {
    {"transparent", 0x00000000}, {"black", 0x000000ff}, {"white", 0xffffffff},  {"gray", 0x808080ff},
    {"silver", 0xc0c0c0ff},      {"red", 0xff0000ff},   {"orange", 0xffa500ff}, {"yellow", 0xffff00ff},
    {"green", 0x008000ff},       {"lime", 0x00ff00ff},  {"teal", 0x008080ff},   {"aqua", 0x00ffffff},
    {"blue", 0x0000ffff},        {"navy", 0x000080ff},  {"purple", 0x800080ff}, {"fuchsia", 0xff00ffff},
    {"maroon", 0x800000ff},      {"olive", 0x808000ff}};

// "rgb(" and "rgba(" have been seen: three parts up to 255 or 100 %, an opacity up to 1 or 100 %.
bool ReadColorParts(StyleReader& reader, Color& value) {
  // The opacity starts at 1 for colours that give three parts. On false the reader isn't put back
  // to where it was before the function.
  float parts[4] = {0, 0, 0, 1};
  int count = 0;
  while (!reader.Take(Kind::Close)) {
    auto* token = reader.Next();
    // The count is checked before the part is stored, so a fifth part fails instead of writing
    // past the array. A missing ')' ends here too, since Next() is then null.
    if (count == 4 || !IsNumber(token, {StyleUnit::None, StyleUnit::Percent})) return false;
    // What counts as 1 for this part: "rgb(255, 50%, 0)" gives 1, 0.5 and 0, and a fourth part of
    // 0.5 stays 0.5.
    float whole = token->unit == StyleUnit::Percent ? 100 : count < 3 ? 255 : 1;
    parts[count++] = std::clamp(token->number / whole, 0.0f, 1.0f);
    reader.Skip();
    // Separators are optional, and either kind will do after any part, so "rgb(255 0 0 / 50%)" and
    // "rgb(255, 0, 0, 0.5)" mean the same.
    if (!reader.Take(Kind::Comma)) reader.Take(Kind::Slash);
  }
  value = {parts[0], parts[1], parts[2], parts[3]};
  return count >= 3;
}

bool MatchesName(std::string_view word, std::string_view name) {  // "flex-start" and FlexStart, "nowrap" and NoWrap
  // Walks over the name and eats the word along with it. A dash is skipped just before a capital
  // that isn't the first letter, whether the word has one there or not, so "no-wrap" matches
  // NoWrap as well. Capitals in the word match nothing.
  for (size_t i = 0; i < name.size(); ++i) {
    const bool isUpper = name[i] >= 'A' && name[i] <= 'Z';
    if (isUpper && i > 0 && word.starts_with('-')) word.remove_prefix(1);
    if (!word.starts_with(isUpper ? static_cast<char>(name[i] - 'A' + 'a') : name[i])) return false;
    word.remove_prefix(1);
  }
  return word.empty();
}

}  // namespace

bool IsStyleNamePart(char c) {
  // Bytes from 0x80 up belong to UTF-8 characters beyond ASCII, which this keeps whole. The cast
  // is needed because char may be signed.
  return IsDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-' || c == '_' ||
         static_cast<unsigned char>(c) >= 0x80;
}

StyleTokens ReadStyleTokens(std::string_view text, std::string_view folder) { return Tokenizer(text, folder).Read(); }

bool StyleReader::Take(StyleToken::Kind kind) {
  if (_rest.empty() || _rest.front().kind != kind) return false;
  Skip();
  return true;
}
bool StyleReader::TakeWord(std::string_view word) {
  if (_rest.empty() || _rest.front().kind != Kind::Word || _rest.front().text != word) return false;
  Skip();
  return true;
}
bool StyleReader::TakeName(std::string_view name) {
  if (_rest.empty() || _rest.front().kind != Kind::Word || !MatchesName(_rest.front().text, name)) return false;
  Skip();
  return true;
}
std::optional<StyleReader> StyleReader::TakePart() {
  if (_rest.empty()) return std::nullopt;
  size_t end = 0;
  // Commas inside functions don't end a part: in "a rgb(1, 2, 3), b" the depth is 1 at the first
  // two, so the part ends at the third and holds 8 tokens.
  for (int depth = 0; end < _rest.size() && (depth > 0 || _rest[end].kind != Kind::Comma); ++end) {
    if (_rest[end].kind == Kind::Function) ++depth;
    if (_rest[end].kind == Kind::Close) --depth;
  }
  StyleReader part(_rest.first(end));
  // Drops the comma as well. After a comma at the very end nothing is left, so the next call gives
  // none and no empty part.
  _rest = _rest.subspan(std::min(end + 1, _rest.size()));
  return part;
}

bool ReadStyleValue(StyleReader& reader, float& value) {
  return ReadNumber(reader, value, {StyleUnit::None, StyleUnit::Pixel});
}

bool ReadStyleValue(StyleReader& reader, int32_t& value) {
  // Goes through float, so "3px" is taken as well, and whole numbers above 16777216 may be
  // rounded.
  float number = 0;
  if (!ReadStyleValue(reader, number)) return false;
  value = Saturate<int32_t>(number);
  return true;
}

bool ReadStyleValue(StyleReader& reader, Length& value) {
  if (reader.TakeWord("auto")) return value = Length::Auto(), true;
  if (reader.TakeWord("none")) return value = Length::None(), true;
  auto* token = reader.Next();
  // A number without a unit is a length only if it is 0; "5" is refused. The assignment goes
  // through Length's constructor, which keeps the value within its limit.
  if (IsNumber(token, {StyleUnit::Pixel}) || (IsNumber(token, {StyleUnit::None}) && token->number == 0)) {
    value = token->number;
  } else if (IsNumber(token, {StyleUnit::Percent})) {
    value = Length::Percent(token->number);
  } else {
    return false;
  }
  reader.Skip();
  return true;
}

bool ReadStyleValue(StyleReader& reader, Color& value) {
  auto* token = reader.Next();
  if (!token) return false;
  if (token->kind == Kind::Function && (token->text == "rgb" || token->text == "rgba")) {
    reader.Skip();
    return ReadColorParts(reader, value);
  }
  if (token->kind == Kind::Color) {
    value = ToColor(token->color);
  } else {
    // The text alone doesn't decide: a quoted "red" is found in the table too, and is then refused
    // because it is no word.
    auto named = std::ranges::find(ColorNames, token->text, &std::pair<std::string_view, uint32_t>::first);
    if (token->kind != Kind::Word || named == std::end(ColorNames)) return false;
    const uint32_t rgba = named->second;
    value = ToColor({uint8_t(rgba >> 24), uint8_t(rgba >> 16), uint8_t(rgba >> 8), uint8_t(rgba)});
  }
  reader.Skip();
  return true;
}

bool ReadStyleValue(StyleReader& reader, Background& value) {
  if (reader.TakeWord("none")) return value = {}, true;
  auto* token = reader.Next();
  if (!token || token->kind != Kind::Path) return false;
  // Only the path is kept, in a string of its own, so the value doesn't depend on the tokens.
  value = {.texture = nullptr, .sprite = nullptr, .path = std::make_shared<const std::string>(token->text)};
  reader.Skip();
  return true;
}

bool ReadStyleValue(StyleReader& reader, BackgroundPosition& value) {
  value = {};  // a side, how far from it, or both
  const bool hasSide = ReadStyleValue(reader, value.keyword);
  // A distance without a side counts from the left: "10px" is Left with 10px. A side alone has the
  // offset 0.
  if (!hasSide) value.keyword = BackgroundPositionKeyword::Left;
  return ReadStyleValue(reader, value.offset) || hasSide;
}

bool ReadStyleValue(StyleReader& reader, BackgroundRepeat& value) {
  if (reader.TakeWord("repeat-x")) return value = {Repeat::Repeat, Repeat::NoRepeat}, true;
  if (reader.TakeWord("repeat-y")) return value = {Repeat::NoRepeat, Repeat::Repeat}, true;
  if (!ReadStyleValue(reader, value.x)) return false;
  // One word serves both axes: "space" becomes Space, Space.
  if (!ReadStyleValue(reader, value.y)) value.y = value.x;
  return true;
}

bool ReadStyleValue(StyleReader& reader, BackgroundSize& value) {
  if (reader.TakeWord("cover")) return value = BackgroundSizeType::Cover, true;
  if (reader.TakeWord("contain")) return value = BackgroundSizeType::Contain, true;
  Length x, y = Length::Auto();
  if (!ReadStyleValue(reader, x)) return false;
  // The height may be missing and then stays auto, so "50%" is 50% wide; that is why the result
  // isn't looked at.
  ReadStyleValue(reader, y);
  value = {x, y};
  return true;
}

bool ReadStyleValue(StyleReader& reader, Translate& value) {
  value = {};
  if (reader.TakeWord("none")) return value = Translate::None(), true;
  if (!ReadStyleValue(reader, value.x)) return false;
  // The depth is tried only after a height, so that it can't be taken from the second place.
  if (ReadStyleValue(reader, value.y)) ReadStyleValue(reader, value.z);
  return true;
}

bool ReadStyleValue(StyleReader& reader, Rotate& value) {
  value = {};
  if (reader.TakeWord("none")) return value = Rotate::None(), true;
  return ReadAngle(reader, value.angle);
}

bool ReadStyleValue(StyleReader& reader, Scale& value) {
  if (reader.TakeWord("none")) return value = Scale::None(), true;
  Vector3 factors{1, 1, 1};
  if (!ReadNumber(reader, factors.x)) return false;
  // A single factor holds for x and y but not for z: "2" is 2, 2, 1, and "2 3" is 2, 3, 1.
  factors.y = factors.x;
  if (ReadNumber(reader, factors.y)) ReadNumber(reader, factors.z);
  value = factors;
  return true;
}

bool ReadStyleValue(StyleReader& reader, TransformOrigin& value) {
  // Each axis has its own words, with "center" in common, and the horizontal one comes first:
  // "right 10px" is 100% and 10px, while "top left" fails at "top". "left" alone leaves y at 50%.
  auto read = [&](Length& length, std::string_view start, std::string_view end) {
    if (reader.TakeWord(start)) return length = Length::Percent(0), true;
    if (reader.TakeWord("center")) return length = Length::Percent(50), true;
    if (reader.TakeWord(end)) return length = Length::Percent(100), true;
    return ReadStyleValue(reader, length);
  };
  value = {};
  if (!read(value.x, "left", "right")) return false;
  if (read(value.y, "top", "bottom")) ReadStyleValue(reader, value.z);
  return true;
}

bool ReadStyleValue(StyleReader& reader, TextShadow& value) {
  // A shadow without a colour is black here, unlike a default TextShadow, which is clear and so
  // serves as "none".
  value = {.offset = {}, .blurRadius = 0, .color = Color::Black()};
  if (reader.TakeWord("none")) return value = {}, true;
  if (!ReadStyleValue(reader, value.offset.x) || !ReadStyleValue(reader, value.offset.y)) return false;
  ReadStyleValue(reader, value.blurRadius);
  // The colour may be missing only if nothing else follows: "1px 2px red" skips the blur, while an
  // unknown word in its place fails.
  return reader.IsDone() || ReadStyleValue(reader, value.color);
}

bool ReadStyleSeconds(StyleReader& reader, double& value) {
  // Unlike lengths and angles, a time needs its unit even when it is 0. "250ms" gives 0.25.
  auto* token = reader.Next();
  if (!IsNumber(token, {StyleUnit::Second, StyleUnit::Millisecond})) return false;
  value = token->unit == StyleUnit::Second ? token->number : token->number / 1000.0;
  reader.Skip();
  return true;
}

const StyleTokens* CustomProperties::Find(StyleName name) const {
  for (auto* properties = this; properties; properties = properties->_inherited.get()) {
    // The binary search needs _own sorted by name. The nearest entry decides: one without a value
    // ends the search with null instead of going on to the inherited properties.
    auto found = std::ranges::lower_bound(properties->_own, name, {}, &Own::value_type::first);
    if (found != properties->_own.end() && found->first == name) return found->second ? &*found->second : nullptr;
  }
  return nullptr;
}

bool HasStyleVariables(std::span<const StyleToken> tokens) {
  // Functions aren't nested in the list, so this finds a var( at any depth.
  return std::ranges::any_of(tokens, [](auto& token) { return token.kind == Kind::Function && token.text == "var"; });
}

bool FillStyleVariables(std::span<const StyleToken> tokens, const StyleVariables& find, StyleTokens& result) {
  for (size_t i = 0; i < tokens.size(); ++i) {
    // Fallbacks add to the same result, so the limit holds for all of them together. After false
    // the result keeps what was added so far.
    if (result.size() > MostTokens) return false;
    if (tokens[i].kind != Kind::Function || tokens[i].text != "var") {
      result.push_back(tokens[i]);
      continue;
    }
    // Finds the ')' that belongs to this var(. In "1px var(--a, red) 2px" the reference starts at
    // token 1 and ends at 5; inside are "--a", the comma and "red", and the loop goes on at 6.
    size_t end = i + 1;  // of the reference
    for (int depth = 1; end < tokens.size(); ++end) {
      if (tokens[end].kind == Kind::Function) ++depth;
      if (tokens[end].kind == Kind::Close && --depth == 0) break;
    }
    auto inside = tokens.subspan(i + 1, end - i - 1);
    i = end;
    if (inside.empty() || inside[0].kind != Kind::Word) return false;
    if (auto* value = find(StyleName(inside[0].text))) {
      // Goes in as it is, without a search for further references, so find has to give values that
      // hold none. The fallback isn't looked at in this case. If it is needed, it may hold
      // references of its own, and an empty one, "var(--a,)", adds nothing and succeeds.
      result.insert(result.end(), value->begin(), value->end());
    } else if (inside.size() < 2 || inside[1].kind != Kind::Comma ||
               !FillStyleVariables(inside.subspan(2), find, result)) {
      return false;
    }
  }
  return true;
}

}  // namespace Vaziza::Engine
