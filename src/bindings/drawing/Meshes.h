#pragma once
#include "engine/graphics/MeshData.h"

namespace Vaziza::Lua {

// Meshes that a script has asked for. All of them together weigh no more than a world may have.
Ref<Engine::MeshData> MakeMesh();
void SetVertices(Engine::MeshData& mesh, std::vector<Vector3> vertices);
void CopyMesh(const Engine::MeshData& from, Engine::MeshData& to);
void RequireMeshBytes(double more);  // before something is written into one; throws if that is too much
void RequireLinePoints(double more);  // the same for lines and trails

}  // namespace Vaziza::Lua
