/*
 * Holds the values for one shader, begun with its defaults, and the keyword bits that choose its
 * program; values not found here are looked for along _followed.
 */
#include "engine/graphics/Material.h"

#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

// The base is built before the member, so the defaults are read before the reference moves away.
Material::Material(Ref<Shader> shader) : PropertyBlock(shader->Defaults()), _shader(std::move(shader)) {}

const PropertyBlock* Material::BlockWith(PropertyId id) const {
  if (Find(id)) return this;
  return _followed ? _followed->BlockWith(id) : nullptr;
}

PropertyId Material::MainTextureId() {
  static const PropertyId id("_BaseMap");
  return id;
}

PropertyId Material::MainColorId() {
  static const PropertyId id("_BaseColor");
  return id;
}

bool Material::HasProperty(PropertyId id) const {
  // Asks the program of the current keywords, so SetKeyword can change the answer.
  auto& uniforms = _shader->Program(_keywords).uniforms;
  return std::ranges::find(uniforms, id, &ShaderProgram::Uniform::id) != uniforms.end();
}

void Material::SetKeyword(std::string_view keyword, bool enabled) {
  uint32_t bit = _shader->KeywordBit(keyword);
  _keywords = enabled ? _keywords | bit : _keywords & ~bit;
}

void Material::SetMainTextureScale(Vector2 scale) {
  static const PropertyId id("_BaseMapScale");
  SetVector(id, {scale.x, scale.y, 0, 0});
}

}  // namespace Vaziza::Engine
