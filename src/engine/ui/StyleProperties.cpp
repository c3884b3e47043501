/*
 * Builds the table of style properties once from the macro list, and finds an entry by either of
 * its two names.
 */
#include "engine/ui/StyleProperties.h"

namespace Vaziza::Engine {

namespace {

StylePropertyInfo MakeInfo(StyleProperty property, std::string_view name, std::string_view group, StyleImpact impact) {
  std::string sheetName, memberName(name);
  for (char c : name) {
    bool isUpper = c >= 'A' && c <= 'Z';
    // "MinWidth" becomes "min-width"; the test for empty keeps a hyphen from the front.
    if (isUpper && !sheetName.empty()) sheetName += '-';
    sheetName += isUpper ? static_cast<char>(c - 'A' + 'a') : c;
  }
  memberName[0] = sheetName[0];
  return {property, std::move(sheetName), std::move(memberName), group == "Text", impact};
}

}  // namespace

std::span<const StylePropertyInfo> StyleProperties() {
  static const StylePropertyInfo infos[] = {
#define P(Name, Group, member, Impact) MakeInfo(StyleProperty::Name, #Name, #Group, StyleImpact::Impact),
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
  };
  return infos;
}

const StylePropertyInfo* FindStyleProperty(std::string_view name) {
  // The keys are views of strings in the static table, which stays to the end. Names of one word,
  // like "width", are the same in both forms and meet on one entry.
  static const auto byName = [] {
    std::unordered_map<std::string_view, const StylePropertyInfo*> result;
    for (auto& info : StyleProperties()) result[info.sheetName] = result[info.memberName] = &info;
    return result;
  }();
  auto found = byName.find(name);
  return found == byName.end() ? nullptr : found->second;
}

}  // namespace Vaziza::Engine
