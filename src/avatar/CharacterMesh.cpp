/*
 * Builds a character's index list from its slots: SetSlots sorts them and copies the triangles of
 * the visible ones, all in memory, and a later Upload brings the result to the engine's mesh.
 */
#include "avatar/CharacterMesh.h"

#include <numeric>

namespace Vaziza {

CharacterMesh::CharacterMesh(Ref<const CharacterAsset> asset) : _asset(std::move(asset)) {
  std::vector<Slot> slots;
  for (auto& slot : _asset->Slots()) slots.push_back({slot.SortOrder, slot.IsVisible});
  SetSlots(slots);
}

void CharacterMesh::SetSlots(std::span<const Slot> slots) {
  if (std::ranges::equal(slots, _slots)) return;
  _slots.assign(slots.begin(), slots.end());
  _order.resize(slots.size());
  std::iota(_order.begin(), _order.end(), 0);
  // The index breaks ties, so slots of equal SortOrder stay in the asset's order: 2, 1, 1 gives 1,
  // 2, 0.
  std::ranges::sort(_order, {}, [&](size_t i) { return std::pair(slots[i].SortOrder, i); });
  _indices.clear();
  for (const size_t i : _order) {
    const auto& slot = _asset->Slots()[i];
    const auto indices = _asset->Indices().subspan(slot.FirstIndex, slot.IndexCount);
    if (slots[i].IsVisible) _indices.insert(_indices.end(), indices.begin(), indices.end());
  }
  _isDirty = true;
}

const Ref<Engine::Mesh>& CharacterMesh::Upload() {
  if (!_mesh) {
    _mesh = Engine::Mesh::Create(_asset->Vertices(), _indices);
  } else if (_isDirty) {
    _mesh->SetIndices(_indices);
  }
  _isDirty = false;
  return _mesh;
}

}  // namespace Vaziza
