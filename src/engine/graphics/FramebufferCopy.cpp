/*
 * Copies pixels between render textures with framebuffer blits. CopyScope binds source and target
 * for both functions, and its TargetScope binds the earlier target again at the end.
 */
#include "engine/graphics/FramebufferCopy.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

namespace {

// Copies are read from the one and written to the other as long as this lasts.
struct CopyScope {
  CopyScope(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to) : source(FramebufferOf(from)), target(to) {
    // Blits obey the scissor test, so a clip left over would cut the copy.
    glDisable(GL_SCISSOR_TEST);
    // Has to follow the construction of target, which binds its framebuffer for reading as well as
    // drawing.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
  }
  // Binds the picture briefly to ask for its framebuffer.
  static GLuint FramebufferOf(const Ref<RenderTexture>& picture) {
    TargetScope scope(picture);
    GLint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    return GLuint(framebuffer);
  }

  const GLuint source;
  const TargetScope target;
};

}  // namespace

void CopyWithDepth(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to) {
  if (from->Size() != to->Size()) throw Error("the pictures don't have the same size");
  const CopyScope scope(from, to);
  const auto size = to->Size();
  glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

void CopyHalved(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to, Vector2Int place) {
  const CopyScope scope(from, to);
  const auto size = from->Size();
  glBlitFramebuffer(0, 0, size.x, size.y, place.x, place.y, place.x + size.x / 2, place.y + size.y / 2,
                    GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

}  // namespace Vaziza::Engine
