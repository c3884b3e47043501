#pragma once
#include "engine/graphics/MeshData.h"
#include "engine/scene/Renderer.h"

namespace Vaziza::Engine {

// Gives the mesh renderer beside it a mesh that may change at any time.
class MeshFilter final : public Component {
 public:
  const Ref<MeshData>& GetMesh() const { return _mesh; }
  void SetMesh(Ref<MeshData> mesh);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  void Update();
  Ref<MeshData> _mesh;
  uint64_t _shownVersion = 0;
  Connection _frames;
};

// A mesh with bones. No content has any yet: it is drawn as it stands.
class SkinnedMeshRenderer final : public Renderer {
 public:
  std::vector<Handle<Node>> bones;
  Handle<Node> rootBone;
  bool updateWhenOffscreen = false, forceMatrixRecalculationPerRender = false, skinnedMotionVectors = true;

  const Ref<MeshData>& GetMeshData() const { return _data; }
  void SetMeshData(Ref<MeshData> mesh);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Ref<MeshData> _data;
  uint64_t _shownVersion = 0;
  Connection _frames;
};

}  // namespace Vaziza::Engine
