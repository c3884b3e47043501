/*
 * Passes the calls of IVirtualScene on to a VirtualScene and disposes of that scene in its
 * destructor.
 */
#pragma once
#include "content/IVirtualScene.h"
#include "world/VirtualScene.h"

namespace Vaziza {

// Owns a scene for a picture.
class SceneInPicture final : public IVirtualScene {
 public:
  explicit SceneInPicture(VirtualScene& scene) : _scene(&scene) {}
  ~SceneInPicture() override {
    if (_scene) _scene->Dispose();
  }
  Ref<Engine::RenderTexture> RenderTexture() const override { return _scene ? _scene->RenderTexture() : nullptr; }
  void Render() override {
    if (_scene) _scene->Render();
  }
  void ShowIn(const Ref<Engine::Image>& image) override {
    if (_scene) _scene->SetRenderTarget(image);
  }

 private:
  // A handle turns null once its scene is destroyed, so each use checks it: drawing then does
  // nothing and the texture is null.
  const Engine::Handle<VirtualScene> _scene;
};

}  // namespace Vaziza
