#pragma once
#include "engine/graphics/Shader.h"

namespace Vaziza::Engine {

// How a surface looks: a shader and its properties. Copies are independent. Whoever shares one changes it for all;
// what a single renderer changes goes into its own PropertyBlock, which wins over the material.
class Material : public PropertyBlock {
 public:
  explicit Material(Ref<Shader> shader);
  explicit Material(std::string_view shader) : Material(Shader::Find(shader)) {}
  // Looks like the other one but for those properties, also when its own change.
  Material(const Ref<const Material>& other, const PropertyBlock& properties)
      : PropertyBlock(properties), name(other->name), ownQueue(other->ownQueue), _shader(other->_shader),
        _followed(other), _keywords(other->_keywords) {}

  std::string name;
  // Among what has the same sort order, lower ones are drawn first; those above 2500 blend, and far ones go first.
  std::optional<int> ownQueue{};
  int Queue() const { return ownQueue ? *ownQueue : _shader->BlendMode() == Shader::Blend::None ? 2000 : 3000; }

  const Ref<Shader>& GetShader() const { return _shader; }
  // What isn't set here is as the other material has it, from now on: the sky of a place has its light.
  void Follow(Ref<const Material> other) { _followed = std::move(other); }
  const PropertyBlock* BlockWith(PropertyId id) const;  // that says it: this one, the followed one, or none
  uint64_t Stamp() const {  // two that follow the same one differ
    return PropertyBlock::Stamp() ^ (_followed ? _followed->Stamp() * 0x9e3779b97f4a7c15 : 0);
  }
  bool HasProperty(PropertyId id) const;  // whether the shader reads it

  void SetKeyword(std::string_view keyword, bool enabled);
  bool HasKeyword(std::string_view keyword) const { return (_keywords & _shader->KeywordBit(keyword)) != 0; }
  uint32_t Keywords() const { return _keywords; }

  Ref<Texture> MainTexture() const { return GetTexture(MainTextureId()); }
  void SetMainTexture(Ref<Texture> texture) { SetTexture(MainTextureId(), std::move(texture)); }
  Color MainColor() const { return GetColor(MainColorId()); }
  void SetMainColor(Color color) { SetColor(MainColorId(), color); }
  void SetMainTextureScale(Vector2 scale);  // how often the texture repeats

  static PropertyId MainTextureId();  // "_BaseMap"
  static PropertyId MainColorId();    // "_BaseColor"

 private:
  Ref<Shader> _shader;
  Ref<const Material> _followed;
  uint32_t _keywords = 0;
};

}  // namespace Vaziza::Engine
