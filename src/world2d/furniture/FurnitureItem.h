#pragma once
#include "items/Item.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

// Furniture of the user. What stands in a room is in use.
class FurnitureItem final : public ItemOf<FurnitureDescriptor> {
 public:
  using ItemOf::ItemOf;
  static std::vector<Ref<FurnitureItem>> Read(const fbs::furniture::FurnitureItem& table);  // what is bound has its own
  ItemType Type() const override { return ItemType::Furniture; }
};

}  // namespace Vaziza
