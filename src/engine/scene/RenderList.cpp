/*
 * Keeps a flat array of what is to be drawn, and on each Collect rewrites only the entries whose
 * node or renderer has changed. Sources and renderables run in parallel, and each renderer knows
 * its index in both.
 */
#include "engine/scene/RenderList.h"

#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

namespace {

// Keeps the place and the lengths of the axes but takes the rotation of the camera. Lengths are
// positive, so mirroring is lost.
Matrix4x4 Facing(const Camera& camera, const Matrix4x4& placed) {
  auto length = [&](const float (&axis)[4]) { return Length(Vector3{axis[0], axis[1], axis[2]}); };
  auto& m = placed.m;
  return Matrix4x4::TRS({m[3][0], m[3][1], m[3][2]}, camera.rotation, {length(m[0]), length(m[1]), length(m[2])});
}

}  // namespace

void RenderList::Add(Renderer& renderer) {
  renderer._place = _sources.size();
  _sources.push_back({&renderer});
  _renderables.emplace_back();
}

void RenderList::Remove(Renderer& renderer) {
  // Leaves a hole, so that the places of the others stay right until the next Collect.
  _sources[renderer._place].renderer = nullptr;
  _hasGaps = true;
}

// The others keep their order: it decides between equals.
void RenderList::CloseGaps() {
  size_t next = 0;
  for (size_t i = 0; i < _sources.size(); ++i) {
    if (!_sources[i].renderer) continue;
    _sources[i].renderer->_place = next;
    // next is never ahead of i, so no entry is overwritten before it has been read. The stamp
    // moves along, which spares a rewrite.
    _sources[next] = _sources[i];
    _renderables[next++] = _renderables[i];
  }
  _sources.resize(next);
  _renderables.resize(next);
  _hasGaps = false;
}

std::span<const Renderable> RenderList::Collect(const Camera& camera) {
  static uint64_t last = 0;
  // Must come before the loop, which would otherwise follow the null pointers of removed
  // renderers.
  if (_hasGaps) CloseGaps();
  for (size_t i = 0; i < _sources.size(); ++i) {
    auto& [renderer, written] = _sources[i];
    auto& node = renderer->Owner();
    // If one could fall, a sum might hide a change: 3 + 4 and 2 + 5 are both 7.
    const uint64_t stamp = uint64_t(node.Version()) + renderer->_changes;  // neither ever goes back
    if (stamp != written) {
      written = stamp;
      const std::span shown = renderer->_shown;
      _renderables[i] = {.mesh = renderer->_isHidden ? nullptr : renderer->_mesh.get(),
                         .material = shown.empty() ? renderer->_material.get() : shown.front().get(),
                         .others = shown.empty() ? renderer->_others : shown.subspan(1),
                         .properties = &renderer->_properties,
                         .transform = renderer->_isInWorld ? Matrix4x4() : node.LocalToWorld(),
                         .bounds = renderer->LocalBounds(),
                         .layer = node.Layer(),
                         .sortOrder = renderer->_sortOrder,
                         .priority = renderer->_priority,
                         .stamp = renderer->_facesCamera ? 0 : ++last};
    }
    // Depends on the camera, so it is done in each call, even if nothing has changed.
    if (renderer->_facesCamera) _renderables[i].transform = Facing(camera, node.LocalToWorld());
  }
  return _renderables;
}

}  // namespace Vaziza::Engine
