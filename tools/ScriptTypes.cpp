/*
 * Describes as text what Lua scripts can use, read from the entries of the binding. ListTypes goes
 * through all entries, while DescribeType and DescribeMember start from FindType and climb the
 * chain of base kinds. DescribeType collects every level, but DescribeMember stops at the first
 * that has the member.
 */
#include "tools/ScriptTypes.h"

#include "scripting/Binding.h"

namespace Vaziza {

namespace {

using Lua::TypeEntry;

using Members = std::vector<TypeEntry::Member>;

bool Has(const Members& members, std::string_view name) {
  return std::ranges::any_of(members, [&](auto& member) { return member.name == name; });
}

// Joins getters and setters into one sorted list. Getters a and b with setters b and c give "a, b
// =, c = only".
std::string NamesOf(const Members& members, const Members& setters = {}) {
  std::set<std::string> names;
  for (auto& member : members) names.insert(std::string(member.name) + (Has(setters, member.name) ? " =" : ""));
  for (auto& setter : setters) {
    if (!Has(members, setter.name)) names.insert(std::string(setter.name) + " = only");
  }
  return fmt::format("{}", fmt::join(names, ", "));
}

std::string NameOf(const Lua::Kind& kind) {  // as scripts know it
  using Form = Lua::Kind::Form;
  switch (kind.form) {
    case Form::Number: return "number";
    case Form::Boolean: return "boolean";
    case Form::Text: return "string";
    case Form::Function: return "function";
    case Form::Type: return "type";
    // Doubled braces print as single ones, so a list of numbers reads {number, ...}; lists of
    // lists nest.
    case Form::List: return fmt::format("{{{}, ...}}", NameOf(*kind.element));
    default: break;
  }
  const auto* entry = TypeEntry::Find(kind);
  return entry ? entry->name : "any";
}

const Lua::Kind& FindType(const std::string& name) {
  const auto* kind = Lua::FindKindNamed(name);
  // A kind can be known without having an entry; it is refused here, so callers can rely on the
  // entry of what they get.
  if (!kind || !TypeEntry::Find(*kind)) throw Error(fmt::format("there is no type {}", name));
  return *kind;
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
  std::string text;
  for (const auto* kind = &FindType(name); kind; kind = kind->base) {
    const auto& entry = *TypeEntry::Find(*kind);
    text += fmt::format("{}\n", entry.name);
    // Groups without names leave no heading behind.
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

std::string DescribeMember(const std::string& type, const std::string& name) {
  std::string text;
  // Ends at the nearest kind with the member, so a base's member of the same name isn't shown.
  for (const auto* kind = &FindType(type); kind && text.empty(); kind = kind->base) {
    const auto add = [&](TypeEntry::Table table, std::string_view before, std::string_view after, int self) {
      for (auto& member : TypeEntry::Find(*kind)->Members(table)) {
        if (member.name != name) continue;
        // Names the type that was asked for, even if a base has the member.
        const auto start = fmt::format("{}{}{}", type, table == TypeEntry::Methods ? ':' : '.', name);
        if (member.overloads.empty()) text += fmt::format("{}{}...{}\n", start, before, after);
        for (auto& overload : member.overloads) {
          std::vector<std::string> taken;
          // For members of an object the first parameter is the object itself, so self is 1 and
          // skips it. With least 2 and most 3, a number and a string after the object give
          // "(number, string?)".
          for (int i = self; i < overload.most; ++i) {
            taken.push_back(NameOf(overload.parameters[i]()) + (i < overload.least ? "" : "?"));
          }
          text += fmt::format("{}{}{}{}\n", start, before, fmt::join(taken, ", "), after);
        }
      }
    };
    add(TypeEntry::StaticMethods, "(", ")", 0);
    add(TypeEntry::Methods, "(", ")", 1);
    add(TypeEntry::StaticSetters, " = ", "", 0);
    add(TypeEntry::Setters, " = ", "", 1);
  }
  // Getters aren't searched, so a member that can just be read ends here too.
  if (text.empty()) throw Error(fmt::format("{} has no {} that can be called or set", type, name));
  return text;
}

}  // namespace Vaziza
