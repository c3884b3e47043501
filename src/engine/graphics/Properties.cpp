/*
 * Gives each property name a number for the whole run and keeps values under these numbers.
 * PropertyId looks names up in one table, behind a lock, and adds those it doesn't know; the
 * numbers are indices into names, so none may be removed. PropertyBlock searches its list one by
 * one. A real change takes a new stamp from a counter that all blocks share, so comparing stamps
 * is enough to notice it.
 */
#include "engine/graphics/Properties.h"

namespace Vaziza::Engine {

namespace {

struct Names {
  std::mutex lock;
  std::map<std::string, uint32_t, std::less<>> indices;
  std::deque<std::string> names;  // stay where they are
};

Names& AllNames() {
  // Made at the first call, so that static PropertyIds elsewhere find it whatever the order of
  // initialization.
  static Names names;
  return names;
}

}  // namespace

PropertyId::PropertyId(std::string_view name) {
  auto& all = AllNames();
  std::lock_guard guard(all.lock);
  auto found = all.indices.find(name);
  if (found == all.indices.end()) {
    found = all.indices.emplace(name, static_cast<uint32_t>(all.names.size())).first;
    all.names.emplace_back(name);
  }
  _index = found->second;
}

const std::string& PropertyId::Name() const {
  auto& all = AllNames();
  std::lock_guard guard(all.lock);
  return all.names[_index];
}

void PropertyBlock::Set(PropertyId id, Value value) {
  static std::atomic<uint64_t> last = 0;
  auto found = std::ranges::find(_values, id, &std::pair<PropertyId, Value>::first);
  if (found == _values.end()) {
    _values.emplace_back(id, std::move(value));
  } else if (found->second == value) {
    return;
  } else {
    found->second = std::move(value);
  }
  _stamp = ++last;
}

const PropertyBlock::Value* PropertyBlock::Find(PropertyId id) const {
  auto found = std::ranges::find(_values, id, &std::pair<PropertyId, Value>::first);
  return found == _values.end() ? nullptr : &found->second;
}

int PropertyBlock::GetInt(PropertyId id) const {
  auto* value = Find(id);
  // get_if yields null for a null pointer too, so what was never set falls through to 0.
  if (auto* number = std::get_if<float>(value)) return Saturate<int>(*number);
  auto* number = std::get_if<int>(value);
  return number ? *number : 0;
}

float PropertyBlock::GetFloat(PropertyId id) const {
  auto* value = Find(id);
  if (auto* number = std::get_if<int>(value)) return static_cast<float>(*number);
  auto* number = std::get_if<float>(value);
  return number ? *number : 0;
}

Vector4 PropertyBlock::GetVector(PropertyId id) const {
  auto* vector = std::get_if<Vector4>(Find(id));
  return vector ? *vector : Vector4{};
}

Color PropertyBlock::GetColor(PropertyId id) const {
  auto* vector = std::get_if<Vector4>(Find(id));
  return vector ? Color{vector->x, vector->y, vector->z, vector->w} : Color::White();
}

Ref<Texture> PropertyBlock::GetTexture(PropertyId id) const {
  auto* texture = std::get_if<Ref<Texture>>(Find(id));
  return texture ? *texture : nullptr;
}

}  // namespace Vaziza::Engine
