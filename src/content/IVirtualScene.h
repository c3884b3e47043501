#pragma once

namespace Vaziza {

namespace Engine {
class Image;
class RenderTexture;
}

// A small set with a camera of its own, which draws into a texture. It goes with this object.
class IVirtualScene {
 public:
  virtual ~IVirtualScene() = default;
  virtual Ref<Engine::RenderTexture> RenderTexture() const = 0;  // none while it has no size
  virtual void Render() = 0;                                     // once, now
  virtual void ShowIn(const Ref<Engine::Image>&) {}              // one without a size takes that of the element
};

}  // namespace Vaziza
