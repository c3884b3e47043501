/*
 * Keeps the list of all bound types and hands it to the virtual machines. Bind() creates an entry
 * for each type and Binding adds its members; RegisterAll and AddServices then go through the
 * entries, bases first, for one machine or world. The rest serves the bound members while scripts
 * call them: warnings, kept values and events.
 */
#include "scripting/Binding.h"

#include "core/Log.h"

namespace Vaziza::Lua {

namespace {

// A static inside a function is there at its first use, whichever source of bindings is
// initialised first. A deque, because Binding holds a reference to its entry, which later
// additions must not move.
std::deque<TypeEntry>& Entries() {
  static std::deque<TypeEntry> entries;
  return entries;
}

int Level(const Kind& kind) { return kind.base ? Level(*kind.base) + 1 : 0; }

}  // namespace

void TypeEntry::Add(Table table, const char* member, MethodDelegate call, ManagedName managedName,
                    std::initializer_list<Overload> overloads) {
  _members[table].push_back({member, call, managedName, overloads});
}

// The base may not be bound yet: only its address is used here, and its name and code are read
// later.
TypeEntry& TypeEntry::Create(Kind& kind, const char* name, const Kind* base) {
  kind.name = name;
  kind.code = lm_Lua_GetTypeCode(name);
  kind.base = base;
  if (base) const_cast<Kind*>(base)->derived.push_back(&kind);
  return Entries().emplace_back(kind, name);
}

// Sorted once, at the first call: a type created after that is missing for good. The name decides
// within a level, so the order doesn't depend on which source was initialised first.
const std::vector<TypeEntry*>& TypeEntry::All() {
  static const auto sorted = [] {
    std::vector<TypeEntry*> sorted;
    for (auto& entry : Entries()) sorted.push_back(&entry);
    std::ranges::sort(sorted, {}, [](auto* entry) { return std::pair(Level(entry->kind), entry->kind.Name()); });
    return sorted;
  }();
  return sorted;
}

void TypeEntry::RegisterAll(State* state) {
  std::vector<std::vector<Method>> lists;
  for (auto* entry : All()) {
    lists.clear();
    // One list for each Table, in the order of the enum, as they are picked by it below. The empty
    // Method marks the end of each.
    for (auto& members : entry->_members) {
      auto& list = lists.emplace_back();
      for (auto& member : members) list.push_back({member.name, member.call});
      list.push_back({});
    }
    bool isStruct = entry->kind.form == Kind::Form::Struct;
    TypeInfo infos[2] = {
        {entry->name, entry->kind.code, entry->kind.base ? entry->kind.base->code : 0,
         uint16_t(isStruct ? IsManaged | IsStruct : IsManaged), entry->size, lists[StaticMethods].data(),
         lists[StaticGetters].data(), lists[StaticSetters].data(), lists[Methods].data(), lists[Getters].data(),
         lists[Setters].data(), lists[MetaMethods].data()},
        {}};
    lm_Lua_RegisterTypes(state, infos);
  }
}

void TypeEntry::AddServices(ScriptWorld& world) {
  for (auto* entry : All()) {
    if (!entry->pushService) continue;
    lm_Lua_PushString(world.GetState(), entry->name);
    entry->pushService(world);
    lm_Lua_RegisterGlobals(world.GetState(), 1);
  }
}

const TypeEntry* TypeEntry::Find(const Kind& kind) {
  for (auto* entry : All()) {
    if (&entry->kind == &kind) return entry;
  }
  return nullptr;
}

std::pair<const TypeEntry::Member*, bool> TypeEntry::FindMember(MethodDelegate call) {
  for (auto* entry : All()) {
    for (size_t table = 0; table < entry->_members.size(); ++table) {
      for (auto& member : entry->_members[table]) {
        if (member.call != call) continue;
        // "__add" is static though its managed name is "op_Addition", because it stands among the
        // metamethods; "__tostring" there is not.
        bool isStatic = table <= StaticSetters || member.managedName.isBesideClass ||
                        (table == MetaMethods && std::string_view(member.name) != "__tostring");
        return {&member, isStatic};
      }
    }
  }
  return {nullptr, true};
}

const char* ManagedNameOfOperator(std::string_view name) {
  constexpr std::pair<std::string_view, const char*> names[] = {
      {"__add", "op_Addition"}, {"__sub", "op_Subtraction"}, {"__mul", "op_Multiply"},
      {"__div", "op_Division"}, {"__mod", "op_Modulus"}, {"__unm", "op_UnaryNegation"},
      {"__eq", "op_Equality"}, {"__lt", "op_LessThan"}, {"__le", "op_LessThanOrEqual"}};
  for (auto& [meta, managed] : names) {
    if (meta == name) return managed;
  }
  return nullptr;
}

// The name alone decides: if two types miss the same member, a world's log has only the first. The
// set keeps views, so the name's text must outlive the world.
void SayOnce(const char* name, const char* what) {
  struct Said {
    std::set<std::string_view> names;
  };
  if (ScriptWorld::Here().Part<Said>().names.insert(name).second) Log::Warning("Scripts: '{}' {}", name, what);
}

int32_t PushMissing(State* state, const char* name) {
  // Put back afterwards, so that a call around this one finds its own state again.
  auto* before = std::exchange(CallingState, state);
  Guarded([&] { SayOnce(name, "is not there"); });
  CallingState = before;
  lm_Lua_PushNil(state);
  return 1;
}

std::any& KeptOf(const char* name) {
  return ScriptWorld::Here().GetObjects().At(CallingState, 1, nullptr)->kept[name];
}

int PushEventOf(State* state, const char* name, const Kind& kind, Connection (*listen)(void*, ScriptEvent&)) {
  auto& world = ScriptWorld::Of(state);
  auto* entry = world.GetObjects().At(state, 1, &kind);
  if (!entry) {
    lm_Lua_PushNil(state);
    return 1;
  }
  // Made at the first access and kept with the object, so later reads push the same event. The
  // listener refers to it, hence the unique_ptr with its fixed address.
  auto& [event, listening] = entry->events[name];
  if (!event) {
    event = std::make_unique<ScriptEvent>(world, name);
    listening = listen(entry->kind->Cast(entry->object, kind), *event);
  }
  event->Push(state);
  return 1;
}

}  // namespace Vaziza::Lua
