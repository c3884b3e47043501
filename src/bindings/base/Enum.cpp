#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Values of enumerations are plain numbers for scripts; this type is there for what it knows of their types.
std::vector<std::string> Names(TypeArgument type) {
  auto* entry = type.kind && type.kind->form == Kind::Form::Enumeration ? TypeEntry::Find(*type.kind) : nullptr;
  if (!entry) throw Error("no enumeration");
  std::vector<std::string> names;
  for (auto& member : entry->Members(TypeEntry::StaticGetters)) names.push_back(member.name);
  return names;
}

const Bound enumeration = Bind<Enumeration>("Enum")
    .Static<"GetNames", &Names>()
    .Static<"GetUnderlyingType", [](TypeArgument) { return TypeArgument{NumberKind.Code(), &NumberKind}; }>();

}  // namespace

}  // namespace Vaziza::Lua
