#pragma once
#include "items/ItemMetaData.h"

namespace Vaziza {

class GameItem;
class WireBuilder;

// A piece of furniture of somebody's, that stands nowhere in particular: what is behind a room, what can be put into
// it.
struct FurnitureEntity {
  std::string DescriptorId{};
  bool IsAccountBound = false;
  Ref<const ItemMetaData> Metadata{};

  static FurnitureEntity Read(const fbs::furniture::FurnitureEntity& table);
  static std::optional<FurnitureEntity> Read(const fbs::furniture::FurnitureEntity* table) {
    return table ? std::optional(Read(*table)) : std::nullopt;
  }
  flatbuffers::Offset<fbs::furniture::FurnitureEntity> Serialize(WireBuilder& builder) const;  // with a new id
  friend bool operator==(const FurnitureEntity& a, const FurnitureEntity& b);  // one is as good as the other
};

}  // namespace Vaziza
