#pragma once

namespace Vaziza::Engine {

class Texture;

// The name of a shader's property as a number. Look it up once where it is used every frame:
//   static const PropertyId frame("_Frame");
class PropertyId {
 public:
  PropertyId(std::string_view name);
  PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
  const std::string& Name() const;
  friend bool operator==(PropertyId, PropertyId) = default;

 private:
  uint32_t _index;
};

// Values for shader properties, by name. Reading what was never set yields zeros, no texture, and white for a colour.
class PropertyBlock {
 public:
  using Value = std::variant<int, float, Vector4, Ref<Texture>>;

  void SetInt(PropertyId id, int value) { Set(id, value); }
  void SetFloat(PropertyId id, float value) { Set(id, value); }
  void SetVector(PropertyId id, Vector4 value) { Set(id, value); }
  void SetColor(PropertyId id, Color value) { Set(id, Vector4{value.r, value.g, value.b, value.a}); }
  void SetTexture(PropertyId id, Ref<Texture> value) { Set(id, std::move(value)); }

  int GetInt(PropertyId id) const;
  float GetFloat(PropertyId id) const;
  Vector4 GetVector(PropertyId id) const;
  Color GetColor(PropertyId id) const;
  Ref<Texture> GetTexture(PropertyId id) const;

  const Value* Find(PropertyId id) const;
  uint64_t Stamp() const { return _stamp; }  // blocks of the same stamp have the same content

 private:
  void Set(PropertyId id, Value value);

  std::vector<std::pair<PropertyId, Value>> _values;
  uint64_t _stamp = 0;
};

}  // namespace Vaziza::Engine
