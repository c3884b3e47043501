#include "scripting/LuaPropertyValue.h"

#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"

namespace Vaziza::Lua {

namespace {

class BytesValue final : public LuaPropertyValue {
 public:
  BytesValue(uint64_t code, std::vector<uint8_t> bytes) : _code(code), _bytes(std::move(bytes)) {}
  int PushLuaValue(State* state) const override {
    if (auto* made = lm_Lua_CreateStruct(state, _code)) std::ranges::copy(_bytes, reinterpret_cast<uint8_t*>(made + 1));
    return 1;
  }

 private:
  uint64_t _code;
  std::vector<uint8_t> _bytes;
};

class NodeValue final : public LuaPropertyValue {
 public:
  NodeValue(TypeArgument type, Engine::Handle<Engine::Node> node) : _type(type), _node(node) {}
  int PushLuaValue(State* state) const override {
    if (!_node || _type.kind == &KindFor<Engine::Node>) return Convert<Engine::Node*>::Push(state, _node.Get());
    auto found = FindComponents(*_node, _type, Where::Here, true, 1);
    return Convert<AnyComponent>::Push(state, found.empty() ? AnyComponent() : found.front());
  }
  Ref<const LuaPropertyValue> In(const Engine::Copies& copies) const override {
    return OfNode(_type, copies.Of(_node));
  }

 private:
  TypeArgument _type;
  Engine::Handle<Engine::Node> _node;
};

class ListValue final : public LuaPropertyValue {
 public:
  explicit ListValue(std::vector<Ref<const LuaPropertyValue>> values) : _values(std::move(values)) {}
  int PushLuaValue(State* state) const override {
    lm_Lua_NewTable(state);
    for (double i = 1; auto& value : _values) {
      lm_Lua_PushNumber(state, i++);
      value->PushLuaValue(state);
      lm_Lua_SetTable(state, -3);
    }
    return 1;
  }
  Ref<const LuaPropertyValue> In(const Engine::Copies& copies) const override {
    auto values = _values;
    for (auto& value : values) {
      if (auto changed = value->In(copies)) value = changed;
    }
    return OfList(std::move(values));
  }
  void ForEachShared(const std::function<void(const Ref<LuaScriptableObject>&)>& call) const override {
    for (auto& value : _values) value->ForEachShared(call);
  }

 private:
  std::vector<Ref<const LuaPropertyValue>> _values;
};

}  // namespace

Ref<const LuaPropertyValue> LuaPropertyValue::OfBytes(const Kind& kind, std::vector<uint8_t> bytes) {
  auto* entry = TypeEntry::Find(kind);
  if (!entry || kind.form != Kind::Form::Struct) throw Error(kind.Name() + " is no plain value");
  bytes.resize(entry->size);
  return std::make_shared<BytesValue>(kind.Code(), std::move(bytes));
}
Ref<const LuaPropertyValue> LuaPropertyValue::OfNode(TypeArgument type, Engine::Handle<Engine::Node> node) {
  return std::make_shared<NodeValue>(type, node);
}
Ref<const LuaPropertyValue> LuaPropertyValue::OfList(std::vector<Ref<const LuaPropertyValue>> values) {
  return std::make_shared<ListValue>(std::move(values));
}

}  // namespace Vaziza::Lua
