#pragma once
#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

// Where a picture is drawn with several samples for each of its pixels, so that edges are smooth.
class SampleBuffer final : public GraphicsObject {
 public:
  static Ref<SampleBuffer> Create(const RenderTexture& like, int samples);  // or as many as the device can have
  ~SampleBuffer() override;

  bool Fits(const RenderTexture& target, int samples) const;
  // What is drawn into the target meanwhile comes here first. The target then has its colours and its depth.
  void Draw(const Ref<RenderTexture>& target, const std::function<void()>& draw);

 private:
  SampleBuffer(const RenderTexture& like, int samples);
  const Vector2Int _size;
  const TextureFormat _format;
  const int _samples;
  uint32_t _framebuffer = 0;
  std::array<uint32_t, 2> _buffers{};  // colours, depth
};

}  // namespace Vaziza::Engine
