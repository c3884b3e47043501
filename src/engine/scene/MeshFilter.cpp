/*
 * Keeps a drawn mesh in step with mesh data that may change. In each frame after the late updates,
 * Follow compares the version of the data with the one shown last and has a mesh made only if they
 * differ. UINT64_MAX marks nothing as shown, so that data just set is shown even if its version
 * equals that of the data before.
 */
#include "engine/scene/MeshFilter.h"

#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(MeshFilter);
COMPONENT_CLASS(SkinnedMeshRenderer);

namespace {

// Whether there is another version; the mesh of the device is then made anew.
template <class Show>
void Follow(const Ref<MeshData>& data, uint64_t& shownVersion, Show show) {
  // No data counts as version 0, so null takes the mesh away once and then rests.
  const auto version = data ? data->Version() : 0;
  if (std::exchange(shownVersion, version) == version) return;
  show(data && GraphicsDevice::Exists() ? data->MakeMesh() : nullptr);
}

}  // namespace

void MeshFilter::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  fields.Keep(_mesh);
}

void MeshFilter::SetMesh(Ref<MeshData> mesh) {
  _mesh = std::move(mesh);
  _shownVersion = UINT64_MAX;
  // The bounds are passed on at once; the mesh waits for Update.
  if (auto* renderer = Owner().Get<MeshRenderer>()) renderer->SetLocalBounds(_mesh ? _mesh->bounds : Bounds());
}

void MeshFilter::OnEnabled() {
  _shownVersion = UINT64_MAX;
  _frames = FrameLoop::Current().Add(Phase::AfterLateUpdate, "Meshes", [this] { Update(); });
}
void MeshFilter::OnDisabled() { _frames.Close(); }

void MeshFilter::Update() {
  auto* renderer = Owner().Get<MeshRenderer>();
  // Leaves before Follow, so the version does not count as shown until there is a renderer to show
  // it.
  if (!renderer) return;
  Follow(_mesh, _shownVersion, [&](Ref<Mesh> mesh) {
    renderer->SetMesh(std::move(mesh));
    renderer->SetLocalBounds(_mesh ? _mesh->bounds : Bounds());
  });
}

void SkinnedMeshRenderer::ReadFields(ComponentFields& fields) {
  Renderer::ReadFields(fields);
  fields.Keep(bones, rootBone, updateWhenOffscreen, forceMatrixRecalculationPerRender, skinnedMotionVectors, _data);
}

void SkinnedMeshRenderer::SetMeshData(Ref<MeshData> mesh) {
  _data = std::move(mesh);
  _shownVersion = UINT64_MAX;
}

void SkinnedMeshRenderer::OnEnabled() {
  Renderer::OnEnabled();
  _shownVersion = UINT64_MAX;
  _frames = FrameLoop::Current().Add(Phase::AfterLateUpdate, "Meshes", [this] {
    Follow(_data, _shownVersion, [&](Ref<Mesh> mesh) {
      SetMesh(std::move(mesh));
      SetLocalBounds(_data ? _data->bounds : Bounds());
    });
  });
}

void SkinnedMeshRenderer::OnDisabled() {
  _frames.Close();
  Renderer::OnDisabled();
}

}  // namespace Vaziza::Engine
