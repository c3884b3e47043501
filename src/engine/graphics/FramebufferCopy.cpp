#include "engine/graphics/FramebufferCopy.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

void CopyWithDepth(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to) {
  if (from->Size() != to->Size()) throw Error("the pictures don't have the same size");
  GLint source = 0;
  {
    TargetScope scope(from);
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &source);
  }
  TargetScope scope(to);
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(source));
  const auto size = to->Size();
  glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

}  // namespace Vaziza::Engine
