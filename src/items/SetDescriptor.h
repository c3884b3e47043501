#pragma once
#include "items/ClothingEntity.h"
#include "items/Item.h"

namespace Vaziza {

class Outfit;
struct ProfileBackground;

// Clothes, emotes and backgrounds that belong together and are owned as one.
struct SetDescriptor final : ItemDescriptor {
  static Ref<const SetDescriptor> Read(const fbs::set::SetDescriptor& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Set; }

  std::string Description;
  std::vector<ClothingEntity> Clothing;
  std::vector<std::string> EmoteIds;
  std::vector<Ref<const ProfileBackground>> Backgrounds;

  // What somebody has who has the set; what is not known is left out. Bodies belong to nobody.
  std::vector<Ref<Item>> Expand(const ItemStack& stack, bool includeBody = false) const;
  // The clothes of people in it, over the skin of the current outfit unless it brings one.
  Outfit CreateOutfit(const ItemStack& stack, const Outfit* current) const;
};

// In use while one of its pieces is.
class SetItem final : public ItemOf<SetDescriptor> {
 public:
  using ItemOf::ItemOf;
  static std::vector<Ref<SetItem>> Read(const fbs::set::SetItem& table);  // what is bound has a stack of its own
  ItemType Type() const override { return ItemType::Set; }
  std::string ImageUrl() const override { return Descriptor()->ImageUrl; }
  int32_t InUseCount() const override;
};

}  // namespace Vaziza
