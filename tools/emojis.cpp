// compile-emojis LIST NAMES OUTPUT: turns Unicode's list of emojis, emoji-test.txt, into the program's table, together
// with the short names that people type: {"tada": "🎉"}.
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>

#include "base/Json.h"

using namespace Vaziza;

namespace {

constexpr double newestVersion = 14;  // the newest that texts are searched for

const std::map<std::string, std::string_view> categories{
    {"Smileys & Emotion", "Smileys"}, {"People & Body", "Smileys"}, {"Animals & Nature", "Animals"},
    {"Food & Drink", "Food"}, {"Activities", "Activities"}, {"Travel & Places", "Travel"},
    {"Objects", "Objects"}, {"Symbols", "Symbols"}, {"Flags", "Flags"}};

struct Emoji {
  std::string name, code, shortNames;
  std::string_view category;
  std::vector<Emoji> variations;
};

std::string Write(const Emoji& emoji, size_t firstVariation = 0) {
  std::string variations;
  if (size_t count = emoji.variations.size()) variations = fmt::format(",variations+{},{}", firstVariation, count);
  return fmt::format("{{\"{}\",\"{}\",\"{}\",EmojiCategory::{}{}}},\n", emoji.name, emoji.shortNames, emoji.code,
                     emoji.category, variations);
}

std::string ReadFile(const char* name) {
  std::ifstream file(name);
  return {std::istreambuf_iterator<char>(file), {}};
}

// By code, without the marks that only ask for colours: not everybody writes them.
std::map<std::string, std::string> ReadShortNames(const char* file) {
  std::map<std::string, std::string> names;
  for (auto& [name, emoji] : ParseJson(ReadFile(file)).items()) {
    std::string code, text = emoji;
    for (std::string_view left = text; !left.empty();) {
      if (auto point = TakeCodePoint(left); point != 0xFE0F) code += fmt::format("-{:04X}", uint32_t(point));
    }
    auto& all = names[code.substr(1)];
    all += (all.empty() ? "" : " ") + name;
  }
  return names;
}

// "man: light skin tone, red hair" is a variation of "man: red hair".
std::string WithoutSkinTones(const std::string& name) {
  auto colon = name.find(": ");
  if (colon == name.npos) return name;
  std::string traits;
  for (auto trait : Split(std::string_view(name).substr(colon + 1), ',')) {
    if (!trait.ends_with("skin tone")) traits += (traits.empty() ? ":" : ",") + std::string(trait);
  }
  return name.substr(0, colon) + traits;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) return 2;
  std::ifstream list(arguments[1]);
  auto shortNames = ReadShortNames(arguments[2]);
  std::vector<Emoji> emojis;
  std::map<std::string, size_t> byName;
  std::string_view category;
  for (std::string line; std::getline(list, line);) {
    constexpr std::string_view group = "# group: ";
    if (line.starts_with(group)) {
      auto found = categories.find(line.substr(group.size()));
      category = found != categories.end() ? found->second : "";
    }
    // 1F44B 1F3FB    ; fully-qualified     # 👋🏻 E1.0 waving hand: light skin tone
    auto semicolon = line.find(';'), version = line.find(" E", line.find('#'));
    if (category.empty() || version == line.npos || !line.substr(semicolon + 1).starts_with(" fully-qualified")) {
      continue;
    }
    auto name = line.find(' ', version + 1);
    if (*Parse<double>(line.substr(version + 2, name - version - 2)) > newestVersion) continue;
    Emoji emoji{line.substr(name + 1), Replace(Trim(line.substr(0, semicolon)), " ", "-"), {}, category, {}};
    emoji.shortNames = shortNames[Replace(emoji.code, "-FE0F", "")];
    auto base = WithoutSkinTones(emoji.name);
    if (base == emoji.name) {
      byName[base] = emojis.size();
      emojis.push_back(std::move(emoji));
    } else {
      // "kiss: person, person, light skin tone, ..." has no people named in its own name
      if (!byName.contains(base)) base = base.substr(0, base.find(':'));
      emojis.at(byName.at(base)).variations.push_back(std::move(emoji));
    }
  }
  if (emojis.empty()) {
    std::cerr << arguments[1] << ": no emojis\n";
    return 1;
  }
  std::string all, variations;
  size_t variationCount = 0;
  for (auto& emoji : emojis) {
    all += Write(emoji, variationCount);
    for (auto& variation : emoji.variations) variations += Write(variation);
    variationCount += emoji.variations.size();
  }
  std::ofstream output(arguments[3]);
  output << "constexpr EmojiData variations[] = {\n" << variations << "};\n";
  output << "constexpr EmojiData emojis[] = {\n" << all << "};\n";
  return output.flush() ? 0 : 1;
}
