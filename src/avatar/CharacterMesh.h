#pragma once
#include "avatar/CharacterAsset.h"

namespace Vaziza {

// The triangles of one character, seen from one side. Its vertices stay as they are: the shader moves them. What
// changes is which slots are shown, and in which order.
class CharacterMesh {
 public:
  explicit CharacterMesh(Ref<const CharacterAsset> asset);

  const CharacterAsset& Asset() const { return *_asset; }
  struct Slot {
    int SortOrder;
    bool IsVisible;
    friend bool operator==(const Slot&, const Slot&) = default;
  };
  void SetSlots(std::span<const Slot> slots);  // one for each of the asset's; off the main thread, too
  std::span<const uint16_t> Indices() const { return _indices; }
  const Ref<Engine::Mesh>& Upload();  // what has changed

 private:
  const Ref<const CharacterAsset> _asset;
  std::vector<Slot> _slots;
  std::vector<size_t> _order;
  std::vector<uint16_t> _indices;
  bool _isDirty = true;
  Ref<Engine::Mesh> _mesh;
};

}  // namespace Vaziza
