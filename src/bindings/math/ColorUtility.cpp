/*
 * Writes colors as hex digits for scripts and reads them back from style sheet text, reporting
 * failure as a flag instead of an error.
 */
#include "engine/ui/StyleTokens.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Serves just as a tag for Bind, so it needs no body.
struct ColorUtility;

std::string ToText(Color color, size_t digits) {
  auto byte = [](float part) { return SaturateRounded<uint8_t>(double(part * 255)); };
  return ToHex(Color32{byte(color.r), byte(color.g), byte(color.b), byte(color.a)}).substr(0, digits);
}

std::pair<bool, Color> Parse(std::string text) {  // what style sheets understand: "#f80", "navy"
  Color color = Color::Clear();
  bool isColor = false;
  try {
    auto tokens = Engine::ReadStyleTokens(text, "");
    Engine::StyleReader reader(tokens);
    // Text with anything left over after the color is refused.
    isColor = Engine::ReadStyleValue(reader, color) && reader.IsDone();
  } catch (const Error&) {
  }
  // A failed read may have changed color already, so failure returns clear explicitly.
  return {isColor, isColor ? color : Color::Clear()};
}

const Bound colorUtility = Bind<ColorUtility>("ColorUtility")
    .Static<"ToHtmlStringRGB", [](Color color) { return ToText(color, 6); }>()
    .Static<"ToHtmlStringRGBA", [](Color color) { return ToText(color, 8); }>()
    .Static<"TryParseHtmlString", &Parse>();

}  // namespace

}  // namespace Vaziza::Lua
