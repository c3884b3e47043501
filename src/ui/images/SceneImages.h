#pragma once
#include "content/IVirtualScene.h"
#include "ui/images/UIImage.h"
#include "world/VirtualScene.h"

namespace Vaziza {

namespace UI {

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
  const Engine::Handle<VirtualScene> _scene;
};

// Shows a scene of the program by its name, a new one each time: as it is when it has been built, or as long as the
// element shows it. The callback may change it before that.
void LoadScene(UIImage& image, std::string scene, bool animated = true,
               std::function<void(VirtualScene&)> onLoad = nullptr);

}  // namespace UI

}  // namespace Vaziza
