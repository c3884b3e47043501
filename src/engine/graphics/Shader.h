#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Properties.h"

namespace Vaziza::Engine {

struct ShaderProgram;

// A program for the device from assets/shaders/NAME.glsl; Prelude.glsl there says how they are written.
class Shader final : public GraphicsObject {
 public:
  enum class Blend { None, Alpha, Add };
  enum class Depth { Write, Test, None };  // Write: tests too

  static Ref<Shader> Find(std::string_view name);  // loaded once; throws if there is none or it doesn't compile
  ~Shader() override;

  const std::string& Name() const { return _name; }
  Blend BlendMode() const { return _blend; }
  Depth DepthMode() const { return _depth; }
  bool CullsBack() const { return _cullsBack; }  // triangles are seen from where their corners run clockwise
  const PropertyBlock& Defaults() const { return _defaults; }
  uint32_t KeywordBit(std::string_view keyword) const;  // 0: the shader doesn't know it
  const ShaderProgram& Program(uint32_t keywords) const;

 private:
  explicit Shader(std::string name);

  std::string _name, _source;
  Blend _blend = Blend::None;
  Depth _depth = Depth::Write;
  bool _cullsBack = false;
  PropertyBlock _defaults;
  std::vector<std::string> _keywords;
  mutable std::map<uint32_t, std::unique_ptr<ShaderProgram>> _programs;  // by keywords, compiled when first drawn
};

}  // namespace Vaziza::Engine
