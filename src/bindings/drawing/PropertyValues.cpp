/*
 * Gives names of shader properties their numbers, counts what stored values weigh, and hands
 * values on to the engine. The list of names and the map to their numbers live as long as the
 * program and only grow, so a number keeps its meaning. The weight, by contrast, is summed for
 * each script world.
 */
#include "bindings/drawing/PropertyValues.h"

#include "engine/graphics/Texture.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

std::vector<std::string>& Names() {
  // Entry 0 is taken from the start, so the first name gets number 1 and Exists can refuse 0.
  static std::vector<std::string> names{""};
  return names;
}

int NumberOf(const std::string& name) {
  static std::unordered_map<std::string, int> numbers;
  if (auto found = numbers.find(name); found != numbers.end()) return found->second;
  // Asked only for a name that is new, and before it is recorded: if this throws, list and map
  // stay as they were.
  WorldElements::Here().RequireName(name);
  Names().push_back(name);
  return numbers[name] = int(Names().size()) - 1;
}

}  // namespace

ShaderName::ShaderName(const std::string& name) : _number(NumberOf(name)) {}
ShaderName::ShaderName(double number) : _number(Saturate<int>(number)) {
  if (!Exists(number)) throw Error(fmt::format("no property has the number {}", _number));
}
bool ShaderName::Exists(double number) {
  const int whole = Saturate<int>(number);
  return whole > 0 && whole < int(Names().size());
}
// The reference holds until the next new name, which may move the list's strings.
const std::string& ShaderName::Text() const { return Names()[size_t(_number)]; }

PropertyWeight::PropertyWeight(double bytes) : _bytes(bytes) {
  struct Weights {
    Ref<double> all = std::make_shared<double>(0);
  };
  _all = ScriptWorld::Here().Part<Weights>().all;
  // The collector doesn't know what they weigh. What it finds makes room from the next frame on.
  constexpr double step = double(Limits::PropertyBytes) / 8;
  // Collects when the sum enters a new eighth of the limit, from the fifth on. Going from 4.5 to
  // 5.1 eighths collects; from 5.1 to 5.9, or from 2 to 4.9, doesn't.
  if (std::floor((*_all + bytes) / step) > std::max(4.0, std::floor(*_all / step))) lm_Lua_Collect(CallingState);
  // Throws before the sum grows. The destructor doesn't run for an object whose constructor threw,
  // so nothing would take the bytes off again.
  RequireAtMost(*_all + bytes, double(Limits::PropertyBytes), "bytes of properties");
  *_all += bytes;
}

bool PropertyValues::Has(ShaderName name) const {
  // Keys hold name and type, so a name alone can't be looked up directly; a value of any type
  // counts.
  return std::ranges::any_of(_values, [&](auto& value) { return value.first.first == name; });
}

void PropertyValues::ApplyTo(Engine::PropertyBlock& block) const {
  for (auto& [key, weighed] : _values) {
    auto& value = weighed.first;
    const auto id = key.first.Id();
    // Just one of these tests can match, as a variant holds one value. Matrices and lists match
    // none: they stay readable for scripts but don't reach the block.
    if (auto* number = std::get_if<float>(&value)) block.SetFloat(id, *number);
    if (auto* number = std::get_if<int32_t>(&value)) block.SetInt(id, *number);
    if (auto* vector = std::get_if<Vector4>(&value)) block.SetVector(id, *vector);
    if (auto* texture = std::get_if<Ref<Engine::Texture>>(&value)) block.SetTexture(id, *texture);
  }
}

}  // namespace Vaziza::Lua
