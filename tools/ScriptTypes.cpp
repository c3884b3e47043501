#include "tools/ScriptTypes.h"

#include "scripting/Binding.h"

namespace Vaziza {

namespace {

using Lua::TypeEntry;

using Members = std::vector<TypeEntry::Member>;

bool Has(const Members& members, std::string_view name) {
  return std::ranges::any_of(members, [&](auto& member) { return member.name == name; });
}

std::string NamesOf(const Members& members, const Members& setters = {}) {
  std::set<std::string> names;
  for (auto& member : members) names.insert(std::string(member.name) + (Has(setters, member.name) ? " =" : ""));
  for (auto& setter : setters) {
    if (!Has(members, setter.name)) names.insert(std::string(setter.name) + " = only");
  }
  return fmt::format("{}", fmt::join(names, ", "));
}

}  // namespace

std::string ListTypes() {
  std::set<std::string> lines;
  for (auto* entry : TypeEntry::All()) {
    const auto* base = entry->kind.base ? TypeEntry::Find(*entry->kind.base) : nullptr;
    lines.insert(base ? fmt::format("{} ({})", entry->name, base->name) : entry->name);
  }
  return fmt::format("{}\n", fmt::join(lines, "\n"));
}

std::string DescribeType(const std::string& name) {
  const auto* kind = Lua::FindKindNamed(name);
  if (!kind || !TypeEntry::Find(*kind)) throw Error(fmt::format("there is no type {}", name));
  std::string text;
  for (; kind; kind = kind->base) {
    const auto& entry = *TypeEntry::Find(*kind);
    text += fmt::format("{}\n", entry.name);
    const auto add = [&](const char* what, const std::string& names) {
      if (!names.empty()) text += fmt::format("  {}{}\n", what, names);
    };
    const auto of = [&](TypeEntry::Table table) { return entry.Members(table); };
    add("of the type: ", NamesOf(of(TypeEntry::StaticGetters), of(TypeEntry::StaticSetters)));
    add("of the type, called with a dot: ", NamesOf(of(TypeEntry::StaticMethods)));
    add("", NamesOf(of(TypeEntry::Getters), of(TypeEntry::Setters)));
    add("called with a colon: ", NamesOf(of(TypeEntry::Methods)));
  }
  return text;
}

}  // namespace Vaziza
