#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Values of enumerations are plain numbers for scripts; this type is there for what it knows of their types.
std::vector<std::string> Names(TypeArgument type) {
  auto* entry = type.kind && type.kind->form == Kind::Form::Enumeration ? TypeEntry::Find(*type.kind) : nullptr;
  if (!entry) throw Error("no enumeration");
  std::multimap<uint64_t, std::string> names;  // in the order of their values
  for (auto& member : entry->Members(TypeEntry::StaticGetters)) {
    member.call(CallingState);
    names.emplace(uint64_t(int64_t(Convert<double>::Get(CallingState, -1))), member.name);
    lm_Lua_Pop(CallingState, 1);
  }
  std::vector<std::string> ordered;
  for (auto& [value, name] : names) ordered.push_back(name);
  return ordered;
}

const Bound enumeration = Bind<Enumeration>("Enum")
    .Static<"GetNames", &Names>()
    .Static<"GetUnderlyingType", [](TypeArgument) { return TypeArgument{NumberKind.Code(), &NumberKind}; }>();

}  // namespace

}  // namespace Vaziza::Lua
