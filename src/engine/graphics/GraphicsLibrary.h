#pragma once
#include <GLES3/gl3.h>

#include "engine/graphics/Properties.h"
#include "engine/graphics/Texture.h"

// For the sources of this folder alone.
namespace Vaziza::Engine {

struct PixelLayout {
  GLenum internal, format, type;
};
PixelLayout LayoutOf(TextureFormat format);

struct ShaderProgram {
  struct Uniform {
    PropertyId id;
    GLint location;
    GLenum type;
    GLint unit;           // of a texture
    GLint premultiplied;  // where the shader wants to know that of a texture
  };
  GLuint id = 0;
  std::vector<Uniform> uniforms;
  GLint Location(PropertyId id) const {  // -1: not there, and ignored
    auto found = std::ranges::find(uniforms, id, &Uniform::id);
    return found == uniforms.end() ? -1 : found->location;
  }
  GLint objectToWorld, viewProjection, cameraPosition, cameraAxes, cameraSize, targetSize;
};

constexpr GLenum UploadUnit = GL_TEXTURE15;  // no shader reads it, so uploads disturb no drawing

}  // namespace Vaziza::Engine
