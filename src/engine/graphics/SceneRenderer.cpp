#include "engine/graphics/SceneRenderer.h"

#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza::Engine {

// Those that may change at any time would have the others written again with them.
bool SceneRenderer::IsQuad(const Renderable& renderable) const {
  return renderable.stamp != 0 && !renderable.mesh->Quad().empty() &&
         (!renderable.properties || renderable.properties->Stamp() == 0);
}

void SceneRenderer::GatherQuads() {
  constexpr size_t most = (1 << 16) / 4;  // as many as indices can name
  _quadStamps.clear();
  for (auto& item : _items) {
    item.isQuad = _quadStamps.size() < most && IsQuad(*item.renderable);
    if (item.isQuad) _quadStamps.push_back(item.renderable->stamp);
  }
  if (_quadStamps == _lastQuadStamps) return;
  const size_t count = _quadStamps.size(), before = _lastQuadStamps.size();
  std::swap(_quadStamps, _lastQuadStamps);
  _corners.clear();
  for (auto& item : _items) {
    if (!item.isQuad) continue;
    for (auto& corner : item.renderable->mesh->Quad()) {
      _corners.push_back({item.renderable->transform.MultiplyPoint3x4(corner.position), corner.uv});
    }
  }
  if (count == 0) return _quads.reset();
  if (count == before && _quads) return _quads->UpdateVertices(0, _corners);
  std::vector<uint16_t> indices;
  indices.reserve(count * 6);
  for (size_t first = 0; first < _corners.size(); first += 4) {
    for (int corner : {0, 1, 2, 3, 0, 2}) indices.push_back(uint16_t(first + corner));
  }
  _quads = Mesh::Create(_corners, indices);
}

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
    if (!(layers >> renderable.layer & 1)) continue;
    // Quads stay even if they are out of sight: a camera that moves changes nothing about them.
    if (!IsQuad(renderable) && !IsInView(view.viewProjection * renderable.transform, renderable.bounds)) continue;
    Vector3 center = renderable.transform.MultiplyPoint3x4(renderable.bounds.center);
    float distance = Dot(center - camera.position, forward);
    if (!std::isfinite(distance)) continue;  // it has no place in the order
    _items.push_back({&renderable, transparent, renderable.sortOrder, transparent ? -distance : distance});
  }
  std::ranges::sort(_items, {}, [](const Item& item) {  // equals keep their order in the list
    return std::tuple(item.transparent, item.sortOrder, item.distance, item.renderable);
  });
  GatherQuads();
  size_t quad = 0;
  for (size_t i = 0; i < _items.size();) {
    auto& renderable = *_items[i].renderable;
    if (!_items[i].isQuad) {
      device.Draw(view, *renderable.mesh, *renderable.material, renderable.transform, renderable.properties);
      ++i;
      continue;
    }
    const size_t first = i;
    while (i < _items.size() && _items[i].isQuad && _items[i].renderable->material == renderable.material) ++i;
    device.Draw(view, *_quads, *renderable.material, {}, nullptr, {quad * 6, (i - first) * 6});
    quad += i - first;
  }
}

}  // namespace Vaziza::Engine
