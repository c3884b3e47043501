#include "engine/scene/MeshFilter.h"

#include "base/VectorMath.h"
#include "bindings/drawing/Meshes.h"
#include "scripting/AssetNotes.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Engine::MeshFilter, Engine::SkinnedMeshRenderer;
using Mesh = Ref<Engine::MeshData>;

// A script that asks for "mesh" gets one that no other filter shows.
Mesh OwnMesh(MeshFilter& filter) {
  struct Notes {
    const MeshFilter* owner = nullptr;
  };
  const auto mesh = filter.GetMesh();
  if (!mesh) return nullptr;
  auto& notes = AssetNotes<Engine::MeshData, Notes>::Of(mesh);
  if (!notes.owner) notes.owner = &filter;
  if (notes.owner == &filter) return mesh;
  auto copy = MakeMesh();
  CopyMesh(*mesh, *copy);
  AssetNotes<Engine::MeshData, Notes>::Of(copy).owner = &filter;
  filter.SetMesh(copy);
  return copy;
}

const Bound filter = Bind<MeshFilter, Engine::Component>("MeshFilter")
    .Property<"mesh", &OwnMesh, &MeshFilter::SetMesh>()
    .Property<"sharedMesh", &MeshFilter::GetMesh, &MeshFilter::SetMesh>()
    .Stored();

std::vector<Transform> GetBones(SkinnedMeshRenderer& renderer) {
  std::vector<Transform> bones;
  for (auto& bone : renderer.bones) bones.push_back({bone.Get()});
  return bones;
}
void SetBones(SkinnedMeshRenderer& renderer, Array<Transform> bones) {
  RequireAtMost(double(bones.size()), 1'000, "bones");
  renderer.bones.clear();
  for (auto& bone : bones) renderer.bones.emplace_back(bone.node);
}

void BakeMesh(SkinnedMeshRenderer& renderer, Mesh mesh, bool useScale) {
  if (!mesh || !renderer.GetMeshData()) throw Error("there is no mesh");
  CopyMesh(*renderer.GetMeshData(), *mesh);
  if (useScale) {
    const auto scale = renderer.Owner().LossyScale();
    for (auto& vertex : mesh->vertices) vertex = Scaled(vertex, scale);
    mesh->RecalculateBounds();
  }
}

const Bound skinned = Bind<SkinnedMeshRenderer, Engine::Renderer>("SkinnedMeshRenderer")
    .Property<"bones", &GetBones, &SetBones>()
    .Property<"rootBone", [](SkinnedMeshRenderer& r) { return Transform{r.rootBone.Get()}; },
              [](SkinnedMeshRenderer& r, Transform bone) { r.rootBone = bone.node; }>()
    .Property<"sharedMesh", &SkinnedMeshRenderer::GetMeshData, &SkinnedMeshRenderer::SetMeshData>()
    .Field<"forceMatrixRecalculationPerRender", &SkinnedMeshRenderer::forceMatrixRecalculationPerRender>()
    .Field<"skinnedMotionVectors", &SkinnedMeshRenderer::skinnedMotionVectors>()
    .Field<"updateWhenOffscreen", &SkinnedMeshRenderer::updateWhenOffscreen>()
    .Method<"BakeMesh", [](SkinnedMeshRenderer& r, Mesh mesh) { BakeMesh(r, std::move(mesh), false); }, &BakeMesh>()
    .Method<"GetBlendShapeWeight", [](SkinnedMeshRenderer&, int index) -> float {
      throw Error(fmt::format("the mesh has no blend shape {}", index));
    }>()
    .Method<"SetBlendShapeWeight", [](SkinnedMeshRenderer&, int index, float) {
      throw Error(fmt::format("the mesh has no blend shape {}", index));
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
