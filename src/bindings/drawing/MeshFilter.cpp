/*
 * Binds the components that hold a mesh, MeshFilter and SkinnedMeshRenderer, to scripts. For a
 * filter, "mesh" goes through OwnMesh and SetOwnMesh, which track an owner for each mesh, while
 * "sharedMesh" reaches the filter directly and leaves owners alone. Copies, for a filter as for
 * baking, are made by CopyMesh and so count towards the limit for mesh memory.
 */
#include "engine/scene/MeshFilter.h"

#include "base/VectorMath.h"
#include "bindings/drawing/Meshes.h"
#include "scripting/AssetNotes.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Engine::MeshFilter, Engine::SkinnedMeshRenderer;
using Mesh = Ref<Engine::MeshData>;

// Returns a reference so that callers can also set the owner. The pointer is only compared here
// and never followed.
const MeshFilter*& OwnerOf(const Mesh& mesh) {
  struct Notes {
    const MeshFilter* owner = nullptr;
  };
  return AssetNotes<Engine::MeshData, Notes>::Of(mesh).owner;
}

// A script that asks for "mesh" gets one that no other filter shows: what was given as that, or else a copy.
Mesh OwnMesh(MeshFilter& filter) {
  const auto mesh = filter.GetMesh();
  // A mesh set as "sharedMesh" has no owner yet, so it is copied too; the next read finds the copy
  // owned and returns it unchanged.
  if (!mesh || OwnerOf(mesh) == &filter) return mesh;
  auto copy = MakeMesh();
  // May throw for lack of room, and the filter then still shows its old mesh, since SetMesh comes
  // last.
  CopyMesh(*mesh, *copy);
  OwnerOf(copy) = &filter;
  filter.SetMesh(copy);
  return copy;
}
void SetOwnMesh(MeshFilter& filter, Mesh mesh) {
  // The first owner stays. A second filter given the same mesh shows it, but gets its own copy
  // when "mesh" is read.
  if (mesh && !OwnerOf(mesh)) OwnerOf(mesh) = &filter;
  filter.SetMesh(std::move(mesh));
}

const Bound filter = Bind<MeshFilter, Engine::Component>("MeshFilter")
    .Property<"mesh", &OwnMesh, &SetOwnMesh>()
    .Property<"sharedMesh", &MeshFilter::GetMesh, &MeshFilter::SetMesh>()
    .Stored();

std::vector<Transform> GetBones(SkinnedMeshRenderer& renderer) {
  std::vector<Transform> bones;
  for (auto& bone : renderer.bones) bones.push_back({bone.Get()});
  return bones;
}
void SetBones(SkinnedMeshRenderer& renderer, Array<Transform> bones) {
  // Checked before the clear, so a list that is too long leaves the old bones in place.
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
    // The copied bounds belong to the unscaled vertices.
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
