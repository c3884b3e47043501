#pragma once
#include "items/ItemDescriptor.h"

namespace Vaziza {

class PetInfo;

struct ItemMetaData {
  struct NFTMetadata {
    std::string Contract, TokenId;
  };
  struct NFIItemMetadata {  // one of a numbered edition
    std::string StackId;
    int32_t Number = 0;
    std::string GiftedBy;
  };
  std::optional<NFTMetadata> NFTData{};
  bool IsNFITemplate = false;
  std::optional<NFIItemMetadata> NFIItemData{};
  std::string PetName{};
  std::string SetId{};  // of the set that it belongs to
};

// Some of an item, as it is shown or exchanged: rewards, offers, prizes, gifts.
class GameItem {
 public:
  std::string Id{};  // of its descriptor; currencies have their names
  fbs::item::GameItemType Type = fbs::item::GameItemType::Unknown;
  int32_t Amount = 1;
  std::string Text{}, SubText{}, ImageUrl{};
  bool IsAccountBound = false, IsWon = false, IsPinned = false, Highlighted = false;
  std::optional<Clock::Utc> ExpiresAt{};
  fbs::item::ItemRarity Rarity = fbs::item::ItemRarity::None;
  Ref<const ItemMetaData> Metadata{};
  Ref<const Vaziza::PetInfo> PetInfo{};

  Ref<const ItemDescriptor> Descriptor() const {
    auto* provider = Module::TryGet<IDescriptorProvider>();
    return provider ? provider->TryGetDescriptor(Id) : nullptr;
  }
  bool IsCurrency() const { return Type == fbs::item::GameItemType::CustomCurrency || IsSimpleCurrency(); }
  bool IsSimpleCurrency() const;  // one of those that the program has itself
  bool IsBlindBoxSpinCurrency() const {
    const auto currency = std::dynamic_pointer_cast<const CurrencyDescriptor>(Descriptor());
    return currency && currency->IsBlindBoxSpin();
  }
  bool IsNFT() const { return Metadata && Metadata->NFTData; }
  bool IsNFI() const { return Metadata && Metadata->NFIItemData && Metadata->NFIItemData->GiftedBy.empty(); }

  // Two items are of one stack if all of this is the same.
  auto Key() const {
    const ItemMetaData none, &data = Metadata ? *Metadata : none;
    const auto nft = data.NFTData.value_or(ItemMetaData::NFTMetadata());
    return std::tuple(Type, Id, IsAccountBound || IsSimpleCurrency(),
                      data.NFIItemData ? data.NFIItemData->StackId : std::string(), data.SetId, nft.TokenId,
                      nft.Contract);
  }
};

// --- What can be done with an item

// None for others.
inline Ref<const Container> GetContainer(const GameItem& item) {
  return std::dynamic_pointer_cast<const Container>(item.Descriptor());
}
inline bool IsContainerOf(const GameItem& item, std::initializer_list<fbs::container::ContainerType> types) {
  const auto container = GetContainer(item);
  return container && std::ranges::find(types, container->ContainerType) != types.end();
}
inline bool IsGift(const GameItem& item) { return IsContainerOf(item, {fbs::container::ContainerType::Gift}); }
inline bool IsHatchable(const GameItem& item) {
  return IsContainerOf(item, {fbs::container::ContainerType::Hatchable});
}
inline bool IsImmediatelyOpenable(const GameItem& item) {
  return IsContainerOf(item, {fbs::container::ContainerType::Lootbox, fbs::container::ContainerType::Default});
}
inline bool IsImmediatelyUsable(const GameItem& item) {
  return GetContainer(item) ? !IsGift(item) : item.IsBlindBoxSpinCurrency();
}
bool IsSwappableInGacha(const GameItem& item, std::span<const fbs::item::ItemRarity> swappableRarities);

}  // namespace Vaziza
