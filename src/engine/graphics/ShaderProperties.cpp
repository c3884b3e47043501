/*
 * Lists the uniforms and keywords of a shader by scanning its text, without compiling anything or
 * needing a device. `DeclarationsOf` does this once per shader name and keeps the result, which
 * `Find` then searches. The prelude isn't read, so nothing it declares is listed.
 */
#include "engine/graphics/ShaderProperties.h"

#include "base/Resources.h"
#include "base/Text.h"

namespace Vaziza::Engine {

namespace {

// Tells colours from other vectors by name alone: a vec4 `_BaseColor` is a Color, a vec4 `_Offset`
// a Vector. Types without a counterpart give nothing and are left out.
std::optional<ShaderProperty::Type> TypeOf(std::string_view type, std::string_view name) {
  using enum ShaderProperty::Type;
  if (type == "float") return Float;
  if (type == "int") return Int;
  if (type == "mat4") return Matrix;
  if (type == "sampler2D") return Texture;
  if (type.starts_with("vec")) return name.contains("Color") || name.contains("Tint") ? Color : Vector;
  return std::nullopt;
}

void Read(const std::string& name, ShaderDeclarations& declared) {
  const auto text = ReadResource(fmt::format("assets/shaders/{}.glsl", name));
  for (auto line : Split(text, '\n')) {
    const auto words = Split(Trim(line), ' ');
    if (words.size() < 3) continue;
    if (words[0] == "#pragma" && words[1] == "keyword") declared.keywords.emplace_back(words[2]);
    if (words[0] == "#pragma" && words[1] == "source") Read(std::string(words[2]), declared);
    if (words[0] != "uniform") continue;
    // Cuts "_BaseColor;" down to "_BaseColor".
    const auto uniform = words[2].substr(0, words[2].find(';'));
    const auto type = TypeOf(words[1], uniform);
    // A uniform that shared sources declare again is listed once, with the type found first.
    if (type && !uniform.ends_with("Premultiplied") && !declared.Find(uniform)) {
      declared.properties.push_back({std::string(uniform), *type});
    }
  }
}

}  // namespace

const ShaderProperty* ShaderDeclarations::Find(std::string_view name) const {
  auto found = std::ranges::find(properties, name, &ShaderProperty::name);
  return found == properties.end() ? nullptr : &*found;
}

const ShaderDeclarations& DeclarationsOf(const Shader& shader) {
  // Nodes of a map don't move, so references handed out earlier stay valid as more shaders are
  // added.
  static std::map<std::string, ShaderDeclarations> known;
  auto [found, isNew] = known.try_emplace(shader.Name());
  if (isNew) Read(shader.Name(), found->second);
  return found->second;
}

}  // namespace Vaziza::Engine
