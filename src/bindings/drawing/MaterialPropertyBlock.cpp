/*
 * Gives scripts a MaterialPropertyBlock, a set of values by shader name that is held in a
 * PropertyValues. Small templates get, test and set a value of one C++ type, and the binding at
 * the end picks that type for each script method. Colours are kept as Vector4 and the Int methods
 * work on float, so they share their entries with the Vector and Float methods.
 */
#include "bindings/drawing/PropertyValues.h"
#include "engine/MissingArgument.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::Lua {

namespace {

using P = PropertyValues;
using Texture = Ref<Engine::Texture>;

// A name without a value of type T gives T() and no error, so GetFloat yields 0 for it.
template <class T>
T Get(P& block, ShaderName name) {
  auto* found = block.Find<T>(name);
  return found ? *found : T();
}
// Unlike Get, this treats a missing array as an error, so scripts have to ask or set first.
template <class T>
std::vector<T> GetArray(P& block, ShaderName name) {
  auto* found = block.Find<std::vector<T>>(name);
  if (!found) throw NullUse();
  return *found;
}
template <class T>
bool Has(P& block, ShaderName name) {
  return block.Find<T>(name) != nullptr;
}
template <class T>
void Set(P& block, ShaderName name, T value) {
  block.Set<T>(name, std::move(value));
}
template <class T>
void SetArray(P& block, ShaderName name, std::vector<T> values) {
  if (values.empty()) throw Error("an array has a value at least");
  block.Set(name, std::move(values));
}

Color GetColor(P& block, ShaderName name) {
  const auto value = Get<Vector4>(block, name);
  return {value.x, value.y, value.z, value.w};
}
void SetColor(P& block, ShaderName name, Color color) { block.Set(name, Vector4{color.r, color.g, color.b, color.a}); }
// The float nearest to 2147483647 is 2147483648, which no int32_t holds, hence Saturate and not a
// plain cast.
int32_t GetInt(P& block, ShaderName name) { return Saturate<int32_t>(Get<float>(block, name)); }
// A float is exact for whole numbers up to 16777216 only: 16777217 reads back as 16777216.
// SetInteger keeps all 32 bits.
void SetInt(P& block, ShaderName name, int32_t value) { block.Set(name, float(value)); }
bool HasNone(P&, ShaderName) { return false; }
bool HasAny(P& block, ShaderName name) { return block.Has(name); }
void SetTexture(P& block, ShaderName name, Texture texture) {
  if (!texture) throw Engine::MissingArgument("value");
  block.Set(name, std::move(texture));
}

const Bound block = [] {
  auto binding = Bind<P>("MaterialPropertyBlock");
  binding.New<[] { return std::make_shared<P>(); }>()
      .Getter<"isEmpty", &P::IsEmpty>()
      .Method<"Clear", &P::Clear>()
      .Text<[](P&) { return std::string("MaterialPropertyBlock"); }>();
  AddForms<"GetColor", &GetColor>(binding);
  AddForms<"GetFloat", &Get<float>>(binding);
  AddForms<"GetFloatArray", &GetArray<float>>(binding);
  AddForms<"GetInt", &GetInt>(binding);
  AddForms<"GetInteger", &Get<int32_t>>(binding);
  AddForms<"GetMatrix", &Get<Matrix4x4>>(binding);
  AddForms<"GetMatrixArray", &GetArray<Matrix4x4>>(binding);
  AddForms<"GetTexture", &Get<Texture>>(binding);
  AddForms<"GetVector", &Get<Vector4>>(binding);
  AddForms<"GetVectorArray", &GetArray<Vector4>>(binding);
  // No method bound here stores a buffer, so the answer is a plain false.
  AddForms<"HasBuffer", &HasNone>(binding);
  AddForms<"HasColor", &Has<Vector4>>(binding);
  AddForms<"HasConstantBuffer", &HasNone>(binding);
  AddForms<"HasFloat", &Has<float>>(binding);
  // Has to ask for a float, because that is what SetInt stores; Has<int32_t> would find the values
  // of SetInteger instead.
  AddForms<"HasInt", &Has<float>>(binding);
  AddForms<"HasInteger", &Has<int32_t>>(binding);
  AddForms<"HasMatrix", &Has<Matrix4x4>>(binding);
  AddForms<"HasProperty", &HasAny>(binding);
  AddForms<"HasTexture", &Has<Texture>>(binding);
  AddForms<"HasVector", &Has<Vector4>>(binding);
  AddForms<"SetColor", &SetColor>(binding);
  AddForms<"SetFloat", &Set<float>>(binding);
  AddForms<"SetFloatArray", &SetArray<float>>(binding);
  AddForms<"SetInt", &SetInt>(binding);
  AddForms<"SetInteger", &Set<int32_t>>(binding);
  AddForms<"SetMatrix", &Set<Matrix4x4>>(binding);
  AddForms<"SetMatrixArray", &SetArray<Matrix4x4>>(binding);
  AddForms<"SetTexture", &SetTexture>(binding);
  AddForms<"SetVector", &Set<Vector4>>(binding);
  AddForms<"SetVectorArray", &SetArray<Vector4>>(binding);
  return binding;
}();

}  // namespace

}  // namespace Vaziza::Lua
