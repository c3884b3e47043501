#pragma once
#include "native/scripts/Scripts.h"

namespace Vaziza::Lua {

class ScriptWorld;

// What scripts know a C++ type as. Each type has one, whether it is bound or not.
struct Kind {
  enum class Form : uint8_t { Object, Struct, Enumeration, Number, Boolean, Text, Function, Type, List };

  Form form = Form::Object;
  const char* name = nullptr;     // of the class, whose hash is the type's code; none if nobody has bound it
  uint64_t code = 0;
  const Kind* base = nullptr;
  const Kind* element = nullptr;  // of a list
  std::vector<const Kind*> derived{};

  // An object is kept as a pointer to the most derived class that is bound. From there it goes up to the base's and
  // down again, a step at a time; neither is there where C++ knows no way, as from a node to what scripts call Object.
  void* (*up)(void* object) = nullptr;
  void* (*down)(void* object) = nullptr;                          // null if it is none
  bool isStep = false;    // no object is of this kind alone
  bool isPooled = false;  // used again once nobody holds it: that a script has it doesn't count
  bool (*isIn)(const ScriptWorld& world, void* object) = nullptr;  // whether the world may touch it

  bool Is(const Kind& other) const;
  void* Cast(void* object, const Kind& other) const;  // null if there is no way
  bool IsValue() const { return form < Form::Text && form != Form::Object; }  // nil is none
  std::string Name() const;  // "Vector3", "List<String>"
  uint64_t Code() const;
};

template <class T>
inline constinit Kind KindFor{};

inline constinit Kind NumberKind{.form = Kind::Form::Number, .name = "Double"};
inline constinit Kind BooleanKind{.form = Kind::Form::Boolean, .name = "Boolean"};
inline constinit Kind TextKind{.form = Kind::Form::Text, .name = "String"};
inline constinit Kind ActionKind{.form = Kind::Form::Function, .name = "Action"};  // as some members call it
inline constinit Kind FunctionKind{.form = Kind::Form::Function, .name = "LuaFunction", .base = &ActionKind};
inline constinit Kind TypeKind{.form = Kind::Form::Type, .name = "Type"};

// The kind that has this code, lists of kinds included; null if there is none.
const Kind* FindKind(uint64_t code);
const Kind* FindKindNamed(std::string_view scriptName);  // "Vector3", "number", "List<String>"

}  // namespace Vaziza::Lua
