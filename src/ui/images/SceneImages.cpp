/*
 * Loads a scene template by name, builds a new scene from it and hands that to the picture as an
 * asset. The work happens in the provider's load step, not in LoadScene itself, so a wrong name
 * shows up there as an AssetLoadException.
 */
#include "ui/images/SceneImages.h"

#include "ui/images/ImageProvider.h"

namespace Vaziza::UI {

namespace {

class SceneImageProvider final : public ImageProvider {
 public:
  SceneImageProvider(std::string name, bool animated, std::function<void(VirtualScene&)> onLoad)
      : _name(std::move(name)), _animated(animated), _onLoad(std::move(onLoad)) {}

 private:
  std::string_view ClassName() const override { return "scene"; }
  bool IsImageDisplayed() const override { return _animated || ImageProvider::IsImageDisplayed(); }

  Task<Ref<ImageAsset>> LoadAssetAsync() override {
    Ref<VirtualSceneTemplate> prefab;
    try {
      prefab = Engine::DataAsset::Load<VirtualSceneTemplate>(_name);
    } catch (const Error&) {
      throw AssetLoadException(AssetType::Template, _name, std::current_exception());
    }
    auto& scene = VirtualScene::Instantiate(*prefab);
    auto owned = std::make_unique<SceneInPicture>(scene);
    // Runs before the render size is chosen, so a render texture that the callback sets is kept.
    if (_onLoad) _onLoad(scene);
    const auto size = ImageSize();
    // Only a still scene without a texture of its own takes the element's size, and only if that
    // is known.
    if (!_animated && !scene.RenderTexture() && size) scene.SetRenderSize(size->x, size->y);
    co_return ImageAsset::CreateInstance(std::move(owned), _animated);
  }

  const std::string _name;
  const bool _animated;
  std::function<void(VirtualScene&)> _onLoad;
};

}  // namespace

void LoadScene(UIImage& image, std::string scene, bool animated, std::function<void(VirtualScene&)> onLoad) {
  image.Load(std::make_shared<SceneImageProvider>(std::move(scene), animated, std::move(onLoad)));
}

}  // namespace Vaziza::UI
