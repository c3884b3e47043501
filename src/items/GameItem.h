#pragma once
#include "items/ItemKey.h"
#include "items/ItemMetaData.h"

namespace Vaziza {

class Item;
class PetInfo;
class WireBuilder;
struct CurrencyCostDescriptor;
struct ItemDescriptor;
struct ItemStack;

// Some of an item, as it is shown or exchanged: rewards, offers, prizes, gifts. Screens share them and change in place
// whether they are won or pinned.
class GameItem {
 public:
  std::string Id{};  // of its descriptor; currencies have their names
  GameItemType Type = GameItemType::Unknown;
  int32_t Amount = 1;
  std::string Text{}, SubText{}, ImageUrl{};  // the name first
  bool IsAccountBound = false, IsWon = false, IsPinned = false, Highlighted = false;
  std::optional<Clock::Utc> ExpiresAt{};
  ItemRarity Rarity = ItemRarity::None;
  Ref<const ItemMetaData> Metadata{};
  Ref<const Vaziza::PetInfo> PetInfo{};

  static Ref<GameItem> Read(const fbs::item::GameItem& table, bool isWon = false);  // with the descriptor in it
  static std::vector<Ref<GameItem>> Read(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables);
  static Ref<GameItem> Of(Ref<const ItemDescriptor> descriptor, ItemStack stack);
  static Ref<GameItem> Of(const CurrencyCostDescriptor& cost);
  flatbuffers::Offset<fbs::item::GameItem> Serialize(WireBuilder& builder) const;
  static flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Serialize(
      std::span<const Ref<const GameItem>> items, WireBuilder& builder);
  Ref<GameItem> WithAmount(int32_t amount) const;
  // As somebody would own it; none if nobody owns items of this type, throws MissingDescriptorException if it is not
  // known what it is.
  Ref<Item> ToItem() const;

  ItemKey Key() const;
  Ref<const ItemDescriptor> Descriptor() const;  // none: not here
  bool IsTradable() const;
  bool HasAccountBoundIndicator() const;
  bool IsExchangeable() const;
  bool IsStarrable() const;
  bool IsCurrency() const { return Vaziza::IsCurrency(Type); }
  bool IsBlindBoxSpinCurrency() const;
  bool IsNFT() const { return Metadata && Metadata->NFTData; }
  bool IsNFI() const { return Metadata && Metadata->IsNFI(); }
  bool IsNFITemplate() const { return Metadata && Metadata->IsNFITemplate; }
  bool HasEffects() const;
  bool IsExpired() const { return ExpiresAt && Clock::Current().UtcNow() >= *ExpiresAt; }
  bool CanShowAmount() const;
  std::optional<int64_t> GoldValue() const;  // of one

  std::string DisplayName(bool showAmount = false) const;  // without tags: users name their pets
  std::string RichTextDisplayName(bool showAmount = false) const;  // bold, in the colour of its rarity
  std::string GetDescription(std::string_view key = {}) const;  // what it says itself, else the text of that key
};

}  // namespace Vaziza
