/*
 * Answers what kind a type code or script name stands for, and whether and how one kind can serve
 * as another. Both lookups read one registry, filled at the first of them and constant afterwards,
 * so a kind bound later would not be found.
 */
#include "scripting/Kind.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

bool Kind::Is(const Kind& other) const {
  // Lists have no base, so their elements decide: a list of a derived kind passes for a list of
  // its base.
  if (form == Form::List && other.form == Form::List) return element->Is(*other.element);
  for (auto* kind = this; kind; kind = kind->base) {
    if (kind == &other) return true;
  }
  return false;
}

void* Kind::Cast(void* object, const Kind& other) const {
  for (auto* kind = this; object && kind != &other; kind = kind->base) {
    // Each step may change the address, so none can be skipped. Is can therefore be true where
    // this gives null.
    if (!kind->base || !kind->up) return nullptr;
    object = kind->up(object);
  }
  return object;
}

std::string Kind::Name() const {
  if (form == Form::List) return "List<" + element->Name() + ">";
  return name ? name : "null";
}

uint64_t Kind::Code() const {
  if (form == Form::List || !code) return name || element ? lm_Lua_GetTypeCode(Name().c_str()) : 0;
  return code;
}

namespace {

struct KnownKinds {
  std::unordered_map<uint64_t, const Kind*> byCode;
  std::map<std::string, const Kind*, std::less<>> byName;
  // A deque, because the maps keep pointers to its elements and appending must not move them.
  std::deque<Kind> lists;

  KnownKinds() {
    for (auto* entry : TypeEntry::All()) Add(entry->kind, entry->name);
    Add(BooleanKind, "boolean");
    Add(TextKind, "string");
    Add(NumberKind, "number");
    // Found by code only; neither gets a script name, though "List<Type>" does.
    byCode[FunctionKind.Code()] = &FunctionKind;
    byCode[TypeKind.Code()] = &TypeKind;
    AddList(TypeKind);
  }
  void Add(const Kind& kind, const char* scriptName) {
    byCode[kind.Code()] = &kind;
    byName[scriptName] = &kind;
    AddList(kind);
  }
  void AddList(const Kind& element) {
    auto& list = lists.emplace_back(Kind{.form = Kind::Form::List, .element = &element});
    byCode[list.Code()] = &list;
    byName[list.Name()] = &list;
  }
};

const KnownKinds& Known() {  // all of them are bound before the program begins
  static const KnownKinds known;
  return known;
}

}  // namespace

const Kind* FindKind(uint64_t code) {
  auto found = Known().byCode.find(code);
  return found == Known().byCode.end() ? nullptr : found->second;
}

const Kind* FindKindNamed(std::string_view scriptName) {
  auto found = Known().byName.find(scriptName);
  return found == Known().byName.end() ? nullptr : found->second;
}

}  // namespace Vaziza::Lua
