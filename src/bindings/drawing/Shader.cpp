/*
 * Lets scripts ask a shader about its name and the properties that it declares. Methods that take
 * an index go through At, which throws for a wrong one, and then read the declaration or look up
 * its name in the shader's defaults. Numbers for names come from ShaderName, so they fit the
 * numbers used for property values elsewhere. Questions about things that these shaders don't have
 * get fixed answers.
 */
#include "engine/graphics/Shader.h"

#include "bindings/base/ObjectName.h"
#include "bindings/drawing/PropertyValues.h"
#include "engine/graphics/ShaderProperties.h"
#include "scripting/AssetNotes.h"

namespace Vaziza::Lua {

namespace {

using Engine::Shader, Engine::ShaderProperty;

// The reference points into the shader's declarations, so it is for use at once and not for
// keeping.
const ShaderProperty& At(Shader& shader, int index) {
  auto& all = Engine::DeclarationsOf(shader).properties;
  // A negative index must be refused before the cast to size_t, which would make it huge.
  if (index < 0 || index >= int(all.size())) throw Error(fmt::format("the shader has no property {}", index));
  return all[size_t(index)];
}

Engine::PropertyId IdAt(Shader& shader, int index) { return Engine::PropertyId(At(shader, index).name); }

// Returns a reference, so the getter and the setter of maximumLOD share it. The value hangs on the
// shader as a note and is -1 until a script sets it.
int& LevelOf(const Ref<Shader>& shader) {  // is read back as this world wrote it
  struct Notes {
    int level = -1;
  };
  return AssetNotes<Shader, Notes>::Of(shader).level;
}

// Underscores vanish, and a space goes before each capital except at the start: "_BaseMap_ST"
// becomes "Base Map S T". An underscore alone makes no space, so "_base_map" becomes "basemap".
std::string Description(Shader& shader, int index) {  // "_BaseColor": "Base Color"
  std::string text;
  for (char letter : At(shader, index).name) {
    if (letter == '_') continue;
    if (!text.empty() && letter >= 'A' && letter <= 'Z') text += ' ';
    text += letter;
  }
  return text;
}

// PropertyToID gives a new name a number at once, whether or not a shader has such a property. The
// renderQueue is 2000 for a shader that doesn't blend and 3000 for each kind of blending.
const Bound shader = Bind<Shader, AnyObject>("Shader")
    .Static<"PropertyToID", [](std::string name) { return ShaderName(name).Number(); }>()
    .Text<[](Shader& shader) { return NameOr(shader.Name()) + " (Shader)"; }>()
    .Getter<"name", [](Shader& shader) { return NameOr(shader.Name()); }>()
    .Getter<"isSupported", [](Shader&) { return true; }>()
    .Getter<"passCount", [](Shader&) { return 1; }>().Getter<"subshaderCount", [](Shader&) { return 1; }>()
    .Getter<"renderQueue", [](Shader& shader) { return shader.BlendMode() == Shader::Blend::None ? 2000 : 3000; }>()
    .Property<"maximumLOD", [](Ref<Shader> shader) { return LevelOf(shader); }, [](Ref<Shader> shader, int level) {
      // The level is only noted for reading back; the message tells the script that nothing is
      // drawn differently.
      LevelOf(shader) = level;
      SayOnce("maximumLOD", "changes nothing here: shaders have one level");
    }>()
    .Method<"FindPropertyIndex", [](Shader& shader, std::string name) {
      auto& all = Engine::DeclarationsOf(shader).properties;
      auto* found = Engine::DeclarationsOf(shader).Find(name);
      // Find gives a pointer into the same list, so its distance from the start is the index. An
      // unknown name gives -1, not an error.
      return found ? int(found - all.data()) : -1;
    }>()
    .Method<"FindTextureStack", [](Shader& shader, int index) {
      // Called only for its check: a wrong index throws even though the answer is the same for
      // every property. The methods for attributes and range limits do likewise.
      At(shader, index);
      return std::tuple(false, OrNil<std::string>(), 0);
    }>()
    .Method<"GetDependency", [](Shader&, std::string) { return Ref<Shader>(); }>()
    .Method<"GetPassCountInSubshader", [](Shader&, int index) { return index == 0 ? 1 : 0; }>()
    .Method<"GetPropertyAttributes", [](Shader& shader, int index) {
      At(shader, index);
      return std::vector<std::string>();
    }>()
    .Method<"GetPropertyCount", [](Shader& shader) { return int(Engine::DeclarationsOf(shader).properties.size()); }>()
    .Method<"GetPropertyDefaultFloatValue", [](Shader& s, int i) { return s.Defaults().GetFloat(IdAt(s, i)); }>()
    .Method<"GetPropertyDefaultIntValue", [](Shader& s, int i) { return s.Defaults().GetInt(IdAt(s, i)); }>()
    .Method<"GetPropertyDefaultVectorValue", [](Shader& s, int i) { return s.Defaults().GetVector(IdAt(s, i)); }>()
    .Method<"GetPropertyDescription", &Description>()
    .Method<"GetPropertyName", [](Shader& shader, int index) { return At(shader, index).name; }>()
    .Method<"GetPropertyNameId", [](Shader& s, int i) { return ShaderName(At(s, i).name).Number(); }>()
    .Method<"GetPropertyRangeLimits", [](Shader& shader, int index) {
      At(shader, index);
      return Vector2();
    }>()
    .Method<"GetPropertyTextureDefaultName", [](Shader& shader, int index) {
      // Properties that aren't textures get an empty name instead of an error.
      return At(shader, index).type == ShaderProperty::Type::Texture ? "white" : "";
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
