#include "engine/graphics/SceneRenderer.h"

#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza::Engine {

void SceneRenderer::Draw(const Camera& camera, std::span<const Renderable> renderables) {
  auto& device = GraphicsDevice::Current();
  TargetScope target(camera.target);
  float size = camera.orthographic ? camera.orthographicSize
                                   : std::tan(camera.fieldOfView * DegreesToRadians / 2);  // at a distance of 1
  const GraphicsView view{camera.ViewProjection(), camera.position, camera.rotation, size};
  const Material* behind = camera.sky ? camera.sky.get() : sky.get();
  if (camera.clear != CameraClear::Nothing) device.Clear(camera.background);
  if (camera.clear == CameraClear::Sky && behind) device.Fill(*behind, view);

  const Vector3 forward = camera.rotation * Vector3{0, 0, 1};
  _items.clear();
  for (auto& renderable : renderables) {
    if (!renderable.mesh || !renderable.material) continue;
    bool transparent = renderable.material->GetShader()->BlendMode() != Shader::Blend::None;
    uint32_t layers = camera.layers & (transparent ? transparentLayers : opaqueLayers);
    if (!(layers >> renderable.layer & 1) ||
        !IsInView(view.viewProjection * renderable.transform, renderable.bounds)) {
      continue;
    }
    Vector3 center = renderable.transform.MultiplyPoint3x4(renderable.bounds.center);
    float distance = Dot(center - camera.position, forward);
    if (!std::isfinite(distance)) continue;  // it has no place in the order
    _items.push_back({&renderable, transparent, renderable.sortOrder, transparent ? -distance : distance});
  }
  std::ranges::sort(_items, {}, [](const Item& item) {  // equals keep their order in the list
    return std::tuple(item.transparent, item.sortOrder, item.distance, item.renderable);
  });
  for (auto& item : _items) {
    auto& renderable = *item.renderable;
    device.Draw(view, *renderable.mesh, *renderable.material, renderable.transform, renderable.properties);
  }
}

}  // namespace Vaziza::Engine
