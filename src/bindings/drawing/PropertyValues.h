#pragma once
#include "engine/graphics/Properties.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

// The name of a shader's property. Scripts may also say the number that Shader.PropertyToID gives for it.
class ShaderName {
 public:
  explicit ShaderName(const std::string& name);
  explicit ShaderName(double number);  // throws if it is none
  static bool Exists(double number);
  int Number() const { return _number; }
  const std::string& Text() const;
  Engine::PropertyId Id() const { return Engine::PropertyId(Text()); }
  friend auto operator<=>(const ShaderName&, const ShaderName&) = default;

 private:
  int _number;
};

// What values weigh for their world, as long as it is there. Each copy weighs as much.
class PropertyWeight {
 public:
  explicit PropertyWeight(double bytes);  // throws if that is too much
  PropertyWeight(const PropertyWeight& other) : PropertyWeight(other._bytes) {}
  PropertyWeight(PropertyWeight&& other) noexcept : _all(other._all), _bytes(std::exchange(other._bytes, 0)) {}
  PropertyWeight& operator=(PropertyWeight other) noexcept {
    std::swap(_all, other._all);
    std::swap(_bytes, other._bytes);
    return *this;
  }
  ~PropertyWeight() { *_all -= _bytes; }

 private:
  Ref<double> _all;  // it may go after its world
  double _bytes;
};

// Values of shader properties as scripts keep them: those of different types stand side by side under one name.
class PropertyValues {
 public:
  using Value = std::variant<float, int32_t, Vector4, Matrix4x4, Ref<Engine::Texture>, std::vector<float>,
                             std::vector<Vector4>, std::vector<Matrix4x4>>;

  template <class T>
  const T* Find(ShaderName name) const {
    auto found = _values.find({name, Value(T()).index()});
    return found == _values.end() ? nullptr : &std::get<T>(found->second.first);
  }
  template <class T>
  void Set(ShaderName name, T value) {
    double bytes = sizeof(*_values.begin());
    if constexpr (requires { value.size(); }) bytes += double(value.size() * sizeof(value[0]));
    PropertyWeight weight(bytes);
    Value any(std::move(value));
    const auto type = any.index();
    _values.insert_or_assign({name, type}, std::pair(std::move(any), std::move(weight)));
  }
  bool Has(ShaderName name) const;
  bool IsEmpty() const { return _values.empty(); }
  void Clear() { _values.clear(); }
  void ApplyTo(Engine::PropertyBlock& block) const;  // what shaders here can read

 private:
  std::map<std::pair<ShaderName, size_t>, std::pair<Value, PropertyWeight>> _values;
};

// Members that exist twice, by number and by name: AddForms<"GetColor", &GetColor>(binding), where GetColor takes the
// object and a ShaderName first.
template <auto F>
struct Forms;
template <class R, class S, class... A, R (*F)(S, ShaderName, A...)>
struct Forms<F> {
  static R ByNumber(S self, double number, A... arguments) {
    if constexpr (std::is_same_v<R, bool>) {  // asks whether there is such a property
      if (!ShaderName::Exists(number)) return false;
    }
    return F(self, ShaderName(number), std::move(arguments)...);
  }
  static R ByName(S self, std::string name, A... arguments) { return F(self, ShaderName(name), std::move(arguments)...); }
};
template <Name name, auto F, class T>
void AddForms(Binding<T>& binding) {
  binding.template Method<name, &Forms<F>::ByNumber, &Forms<F>::ByName>();
}

}  // namespace Vaziza::Lua
