#pragma once
#include "items/Item.h"
#include "items/Odds.h"

namespace Vaziza {

// Holds other items until it is opened.
struct Container final : ItemDescriptor {
  static Ref<const Container> Read(const fbs::container::Container& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Container; }

  fbs::container::ContainerType ContainerType = fbs::container::ContainerType::Default;
  bool AutoUse = false;
  bool IsGift() const { return ContainerType == fbs::container::ContainerType::Gift; }
  bool IsLootbox() const { return ContainerType == fbs::container::ContainerType::Lootbox; }
  bool IsHatchable() const { return ContainerType == fbs::container::ContainerType::Hatchable; }
};

class ContainerItem final : public ItemOf<Container> {
 public:
  using ItemOf::ItemOf;
  static std::vector<Ref<ContainerItem>> Read(const fbs::container::ContainerItem& table);  // what is bound has its own
  ItemType Type() const override { return ItemType::Container; }
  std::string ImageUrl() const override { return Descriptor()->ImageUrl; }
  Ref<ContainerItem> WithAmount(int32_t amount) const;
};

// One of `Denominator / Probability` times, that item.
struct GameItemProbability {
  Ref<GameItem> Item;
  uint32_t Probability = 0, Denominator = 100;
  std::string Formatted() const { return OddsText(Probability, Denominator); }
  static std::vector<GameItemProbability> Read(
      const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItemProbability>>* tables);
};

// What may be in a container.
struct ContainerDetails {
  std::vector<GameItemProbability> Probabilities;
  Ref<ContainerItem> Owned;  // the user's; may be none
  static std::optional<ContainerDetails> Read(const fbs::container::ContainerDetails* table);
};

}  // namespace Vaziza
