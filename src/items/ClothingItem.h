#pragma once
#include "avatar/ClothingDescriptor.h"
#include "avatar/ColorId.h"
#include "items/Item.h"

namespace Vaziza {

class ClothingItem : public ItemOf<ClothingDescriptor> {
 public:
  using ItemOf::ItemOf;
  ItemType Type() const override { return ItemType::Clothing; }
  static std::vector<Ref<ClothingItem>> Read(const fbs::clothing::ClothingItem& table);  // what is bound has its own

  int32_t NFINumber() const;  // -1: it has none
  bool IsLinked() const { return Vaziza::IsLinked(Descriptor()->ClothingType); }

  Clock::Utc WornAt{};
  ColorId ActivePalette = ColorId::NotChosen;  // otherwise the one that the user chose last
  uint32_t StyleIndex = 0;
  Ref<ClothingItem> LinkedItem;  // the hair behind the head
};

}  // namespace Vaziza
