/*
 * Draws with several samples for each pixel into renderbuffers, then resolves them into an
 * ordinary texture. While the callback of Draw runs, _sampled of the device sends what is meant
 * for the target to the framebuffer here; afterwards the blit fills the target itself. Size,
 * format and samples are fixed, so Fits tells whether a buffer can be used again.
 */
#include "engine/graphics/SampleBuffer.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

Ref<SampleBuffer> SampleBuffer::Create(const RenderTexture& like, int samples) {
  return Share(new SampleBuffer(like, samples));
}

SampleBuffer::SampleBuffer(const RenderTexture& like, int samples)
    : _size(like.Size()), _format(like.Format()), _samples(samples) {
  GLint previous = 0, most = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &previous);
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  glGenFramebuffers(1, &_framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
  glGenRenderbuffers(2, _buffers.data());
  auto attach = [&](GLenum place, GLuint buffer, GLenum format) {
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most), format, _size.x, _size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
  };
  attach(GL_COLOR_ATTACHMENT0, _buffers[0], LayoutOf(_format).internal);
  attach(GL_DEPTH_ATTACHMENT, _buffers[1], GL_DEPTH_COMPONENT24);
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(previous));
}

SampleBuffer::~SampleBuffer() {
  if (!IsDeviceOpen()) return;
  glDeleteFramebuffers(1, &_framebuffer);
  glDeleteRenderbuffers(2, _buffers.data());
}

bool SampleBuffer::Fits(const RenderTexture& target, int samples) const {
  // Compares the samples that were asked for, not those that the device granted: 8 still fits 8
  // where the most is 4.
  return _size == target.Size() && _format == target.Format() && _samples == samples;
}

void SampleBuffer::Draw(const Ref<RenderTexture>& target, const std::function<void()>& draw) {
  auto& sampled = GraphicsDevice::Current()._sampled;
  {
    // The redirection has to be gone before the TargetScope below, which needs the target's own
    // framebuffer.
    const Connection end([&] { sampled = {}; });
    sampled = {target.get(), _framebuffer};
    draw();
  }
  TargetScope scope(target);
  // A scissor would cut the blit as well. Resolving needs equal rectangles, and depth needs
  // GL_NEAREST.
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, _framebuffer);
  glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT,
                    GL_NEAREST);
}

}  // namespace Vaziza::Engine
