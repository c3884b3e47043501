#pragma once
#include "engine/graphics/Shader.h"

namespace Vaziza::Engine {

// What materials can set of a shader, as its text declares it: for those who meet a shader only when the program runs.
struct ShaderProperty {
  enum class Type { Color, Vector, Float, Int, Matrix, Texture };
  std::string name;  // "_BaseColor"
  Type type;
};
struct ShaderDeclarations {
  std::vector<ShaderProperty> properties;
  std::vector<std::string> keywords;
  const ShaderProperty* Find(std::string_view name) const;
};
const ShaderDeclarations& DeclarationsOf(const Shader& shader);

}  // namespace Vaziza::Engine
