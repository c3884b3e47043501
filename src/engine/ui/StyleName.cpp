/*
 * Gives each distinct text one lasting number, kept in a single table that only grows.
 */
#include "engine/ui/StyleName.h"

namespace Vaziza::Engine {

namespace {

struct Names {
  // The keys of "numbers" are views of these strings, which must not move; a deque leaves them in
  // place as it grows.
  std::deque<std::string> texts{""};  // by number
  std::unordered_map<std::string_view, uint32_t> numbers{{"", 0}};
};
Names& AllNames() {
  static Names names;
  return names;
}

}  // namespace

StyleName::StyleName(std::string_view text) {
  auto& [texts, numbers] = AllNames();
  auto found = numbers.find(text);
  if (found == numbers.end()) {
    found = numbers.emplace(texts.emplace_back(text), static_cast<uint32_t>(texts.size() - 1)).first;
  }
  _number = found->second;
}

const std::string& StyleName::Text() const { return AllNames().texts[_number]; }

}  // namespace Vaziza::Engine
