#pragma once
#include "engine/graphics/MeshData.h"

namespace Vaziza::Lua {

// Meshes that a script has asked for. All of them together have as many vertices as a world may have.
Ref<Engine::MeshData> MakeMesh();
void SetVertices(Engine::MeshData& mesh, std::vector<Vector3> vertices);

}  // namespace Vaziza::Lua
