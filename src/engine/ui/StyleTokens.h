#pragma once
#include "engine/ui/StyleName.h"
#include "engine/ui/StyleValues.h"

// What stands behind the colon in a style sheet, in pieces. Values are read from them when an element's style is put
// together, because only then is it known what variables hold.
namespace Vaziza::Engine {

enum class StyleUnit : uint8_t { None, Pixel, Percent, Degree, Gradian, Radian, Turn, Second, Millisecond };

struct StyleToken {
  enum class Kind : uint8_t { Word, Text, Path, Number, Color, Function, Close, Comma, Slash };

  Kind kind = Kind::Word;
  StyleUnit unit = StyleUnit::None;
  float number = 0;
  Color32 color{};
  std::string text{};  // of words, texts, paths and functions: "rgba" for "rgba("

  friend bool operator==(const StyleToken&, const StyleToken&) = default;
};
using StyleTokens = std::vector<StyleToken>;

bool IsStyleNamePart(char c);

// Paths count from the given folder, or from the repository if they begin with a slash. Throws an Error that says what
// is wrong.
StyleTokens ReadStyleTokens(std::string_view text, std::string_view folder);

// Goes through a value. The functions that take something leave everything in place if it isn't there.
class StyleReader {
 public:
  StyleReader(std::span<const StyleToken> tokens) : _rest(tokens) {}

  bool IsDone() const { return _rest.empty(); }
  const StyleToken* Next() const { return _rest.empty() ? nullptr : &_rest.front(); }
  void Skip() { _rest = _rest.subspan(1); }
  bool Take(StyleToken::Kind kind);
  bool TakeWord(std::string_view word);
  std::optional<StyleReader> TakePart();  // up to the next comma that stands in no function; none at the end

 private:
  std::span<const StyleToken> _rest;
};

bool ReadStyleValue(StyleReader& reader, float& value);
bool ReadStyleValue(StyleReader& reader, int32_t& value);
bool ReadStyleValue(StyleReader& reader, Length& value);
bool ReadStyleValue(StyleReader& reader, Color& value);
bool ReadStyleValue(StyleReader& reader, Background& value);
bool ReadStyleValue(StyleReader& reader, BackgroundPosition& value);
bool ReadStyleValue(StyleReader& reader, BackgroundRepeat& value);
bool ReadStyleValue(StyleReader& reader, BackgroundSize& value);
bool ReadStyleValue(StyleReader& reader, Translate& value);
bool ReadStyleValue(StyleReader& reader, Rotate& value);
bool ReadStyleValue(StyleReader& reader, Scale& value);
bool ReadStyleValue(StyleReader& reader, TransformOrigin& value);
bool ReadStyleValue(StyleReader& reader, TextShadow& value);
bool ReadStyleSeconds(StyleReader& reader, double& value);
bool ReadStyleEnum(StyleReader& reader, std::string_view names, int32_t& value);  // "flex-start" for FlexStart
template <class E>
  requires(!EnumNames<E>.empty())
bool ReadStyleValue(StyleReader& reader, E& value) {
  int32_t number = 0;
  if (!ReadStyleEnum(reader, EnumNames<E>, number)) return false;
  value = static_cast<E>(number);
  return true;
}

// The custom properties of an element, "--anything": its own and the inherited ones, without references to others.
class CustomProperties {
 public:
  using Value = std::optional<StyleTokens>;             // none: holds nothing, whatever parents say
  using Own = std::vector<std::pair<StyleName, Value>>;  // by name
  CustomProperties(Ref<const CustomProperties> inherited, Own own)
      : _inherited(std::move(inherited)), _own(std::move(own)) {}

  const StyleTokens* Find(StyleName name) const;
  friend bool operator==(const CustomProperties& a, const CustomProperties& b) {
    return a._own == b._own && (a._inherited == b._inherited ||
                                (a._inherited && b._inherited && *a._inherited == *b._inherited));
  }

 private:
  Ref<const CustomProperties> _inherited;
  Own _own;
};

// Puts what they hold in the place of all variables. False if one holds nothing and has no fallback.
using StyleVariables = std::function<const StyleTokens*(StyleName)>;
bool HasStyleVariables(std::span<const StyleToken> tokens);
bool FillStyleVariables(std::span<const StyleToken> tokens, const StyleVariables& find, StyleTokens& result);

}  // namespace Vaziza::Engine
