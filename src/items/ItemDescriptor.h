#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza {

enum class ItemDescriptorType : int8_t {
  Unknown = -1, Clothing, Furniture, Emote, Character, Currency, Collectible, GiftPack, ProfileBackground, Container,
  Set,
};
namespace Constants {
constexpr int ItemDescriptorTypeCount = static_cast<int>(ItemDescriptorType::Set) + 1;
}

struct ShopAttributes {
  CurrencyCost Cost{};
  std::optional<CurrencyCost> SellPrice{};  // none: the shop does not take it back
  bool Exclude = false, IsTradable = false;
  Clock::Utc BecomesTradableAt{};
  std::string SignatureImageUrl{}, ThumbnailSignatureImageUrl{};  // of its creator
  std::vector<fbs::item::ColorTag> ColorTags{};
};

// What all items of one kind have in common; they only carry its id. Each type of item has its own.
struct ItemDescriptor {
  virtual ~ItemDescriptor() = default;
  virtual ItemDescriptorType Type() const = 0;

  std::string Id, Name;
  fbs::item::ItemRarity Rarity = fbs::item::ItemRarity::None;
  bool IsTradable = false;
  std::optional<Vaziza::ShopAttributes> ShopAttributes;
  std::string ImageUrl, ThumbnailUrl;
};

// Holds other items until it is opened.
struct Container final : ItemDescriptor {
  ItemDescriptorType Type() const override { return ItemDescriptorType::Container; }
  fbs::container::ContainerType ContainerType = fbs::container::ContainerType::Default;
  bool AutoUse = false;
};

struct CurrencyDescriptor final : ItemDescriptor {
  ItemDescriptorType Type() const override { return ItemDescriptorType::Currency; }
  fbs::item::GameItemType GameItemType = fbs::item::GameItemType::CustomCurrency;
  std::string Description, PackUrl;
  std::string BlindBoxId;  // of the gacha that it spins, if it is for one
  std::optional<Clock::Utc> ExpiresAt;
  bool IsBlindBoxSpin() const { return !BlindBoxId.empty(); }
};

class IDescriptorProvider {
 public:
  virtual ~IDescriptorProvider() = default;
  virtual Ref<const ItemDescriptor> TryGetDescriptor(const std::string& id) const = 0;  // if it is there already
};

}  // namespace Vaziza
