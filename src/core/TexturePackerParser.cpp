/*
 * Reads the sprites of a sheet out of an XML property list with pugixml. Parse finds the "frames"
 * dictionary in the root one and makes a sprite of each entry that is a dictionary itself;
 * ReadSprite fills the fields from the keys it knows. Rectangles and vectors stand there as text
 * in braces, which FindNumbers searches with a small pattern. Values that can't be read become 0
 * and don't fail the whole sheet.
 */
#include "core/TexturePackerParser.h"

#include <pugixml.hpp>

#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

// A property list has a dictionary's keys and values side by side. All that is no text or number counts as dictionary.
bool IsDictionary(pugi::xml_node node) {
  auto name = ToLowerAscii(node.name());
  return node && name != "key" && name != "string" && name != "integer" && name != "real";
}

pugi::xml_node NextElement(pugi::xml_node node) {
  // A null node has a null sibling in pugixml, so a key without a value ends ForEachPair, and
  // Parse may ask with a key that it did not find.
  do node = node.next_sibling();
  while (node && node.type() != pugi::node_element);
  return node;
}

pugi::xml_node FirstElement(pugi::xml_node parent) {
  auto node = parent.first_child();
  return node && node.type() != pugi::node_element ? NextElement(node) : node;
}

void ForEachPair(pugi::xml_node dictionary, const std::function<void(std::string_view, pugi::xml_node)>& action) {
  for (auto key = FirstElement(dictionary); auto value = NextElement(key); key = NextElement(value)) {
    action(key.text().get(), value);
  }
}

// Takes what the pattern says off the text: a character for itself, '#' for a number whose digits may be missing.
bool TakeNumbers(std::string_view text, std::string_view pattern, std::span<float> numbers) {
  auto takeDigits = [&] {
    size_t count = std::min(text.find_first_not_of("0123456789"), text.size());
    text.remove_prefix(count);
    return count > 0;
  };
  for (char expected : pattern) {
    if (expected != '#') {
      // Spaces are not skipped: "{1, 2}" does not fit "{#,#}".
      if (!text.starts_with(expected)) return false;
      text.remove_prefix(1);
      continue;
    }
    auto begin = text;
    if (text.starts_with('-')) text.remove_prefix(1);
    takeDigits();
    // A dot without digits after it stays in the text, so "{1.,2}" fails at the comma.
    if (auto whole = text; text.starts_with('.')) {
      text.remove_prefix(1);
      if (!takeDigits()) text = whole;
    }
    // Missing digits give 0: "{,5}" reads as 0 and 5. The span needs room for every '#' of the
    // pattern.
    numbers.front() = Parse<float>(begin.substr(0, begin.size() - text.size())).value_or(0);
    numbers = numbers.subspan(1);
  }
  return true;
}

template <size_t count>
std::array<float, count> FindNumbers(pugi::xml_node node, std::string_view pattern) {
  std::array<float, count> numbers{};
  if (ToLowerAscii(node.name()) != "string") return numbers;
  std::string_view text = node.text().get();
  // Tries one brace after the other: in "{{1,2},{3,4}}" the pattern "{#,#}" fails at the first and
  // finds 1 and 2 at the second. A failed try may leave numbers behind, hence the fresh zeros at
  // the end.
  for (size_t i = text.find('{'); i != text.npos; i = text.find('{', i + 1)) {
    if (TakeNumbers(text.substr(i), pattern, numbers)) return numbers;
  }
  return {};
}

Rect GetRect(pugi::xml_node node) {
  auto [x, y, width, height] = FindNumbers<4>(node, "{{#,#},{#,#}}");
  return {x, y, width, height};
}

Vector2 GetVector2(pugi::xml_node node) {
  auto [x, y] = FindNumbers<2>(node, "{#,#}");
  return {x, y};
}

float GetFloat(pugi::xml_node node) {
  auto type = ToLowerAscii(node.name());
  if (type == "real") return Parse<float>(Trim(node.text().get())).value_or(0);
  return type == "integer" ? float(Parse<int>(Trim(node.text().get())).value_or(0)) : 0;
}

TexturePackerSprite ReadSprite(std::string_view name, pugi::xml_node properties) {
  TexturePackerSprite sprite;
  sprite.Name = name;
  ForEachPair(properties, [&](std::string_view key, pugi::xml_node value) {
    if (key == "frame") sprite.Frame = GetRect(value);
    if (key == "offset") sprite.Offset = GetVector2(value);
    if (key == "sourceColorRect") sprite.SourceColorRect = GetRect(value);
    if (key == "sourceSize") sprite.SourceSize = GetVector2(value);
    // Without this key the scale stays 1; a value that is no number makes it 0.
    if (key == "sourceScale") sprite.SourceScale = GetFloat(value);
  });
  return sprite;
}

}  // namespace

std::vector<TexturePackerSprite> TexturePackerParser::Parse(std::string_view propertyList) {
  pugi::xml_document document;
  auto result = document.load_buffer(propertyList.data(), propertyList.size());
  auto root = FirstElement(document.child("plist"));
  // The name of a null node is empty, so a missing plist or dictionary ends here too.
  if (!result || std::string_view(root.name()) != "dict") {
    Engine::LogError(fmt::format("not a property list with a dictionary: {}", result.description()));
    return {};
  }
  std::vector<TexturePackerSprite> sprites;
  auto key = root.find_child([](pugi::xml_node node) {
    return std::string_view(node.name()) == "key" && std::string_view(node.text().get()) == "frames";
  });
  auto frames = NextElement(key);
  if (!key || !IsDictionary(frames)) return sprites;
  ForEachPair(frames, [&](std::string_view name, pugi::xml_node properties) {
    if (IsDictionary(properties)) sprites.push_back(ReadSprite(name, properties));
  });
  return sprites;
}

}  // namespace Vaziza
