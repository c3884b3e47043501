/*
 * Converts GameItem between its wire table, descriptors, currency costs and owned Items, and
 * answers what screens ask of it: names, descriptions, worth and whether it can be traded. An item
 * holds only the id of its descriptor, and Descriptor() looks it up again at each call, so many
 * answers depend on what has been remembered by then. Reading therefore stores the descriptors
 * that come with a table before it looks up the item's own. Names and descriptions go through a
 * chain of sources, from the item's own texts to those of its type.
 */
#include "items/GameItem.h"

#include "avatar/EmoteItem.h"
#include "avatar/Pet.h"
#include "core/Dates.h"
#include "core/Log.h"
#include "core/RichText.h"
#include "items/ClothingItem.h"
#include "items/CollectibleItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/GiftPackItem.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"
#include "items/RarityColors.h"
#include "items/SetDescriptor.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/strings/items.h"
#include "net/WireBuilder.h"
#include "net/WireRead.h"
#include "social/StringExtensions.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza {

using Localization::LocalizationManager;

using Kind = GameItemType;

namespace {

// Tells whether the id leads to a descriptor worth looking up. CustomCurrency counts whatever
// ToItemType makes of it, other currencies don't. Gift packs are left out because ToItem makes
// their descriptor from the item itself.
bool HasDescriptorData(GameItemType type) {
  const auto owned = ToItemType(type);
  return type == Kind::CustomCurrency || (owned && owned != ItemType::Currency && owned != ItemType::GiftPack);
}

struct Names {
  LocalizedString Name;
  LocalizedString Amount;
  // False where the amount text has no plural forms and must go through Format instead of
  // FormatPlural.
  bool IsPlural = true;
};

Names NamesOf(GameItemType type) {
  using enum GameItemType;
  switch (type) {
    case Gold: return {Strings::gold, Strings::num_gold};
    case Bubbles: return {Strings::bubbles, Strings::num_bubbles};
    case Grab: return {Strings::spin_tokens, Strings::num_spin_tokens};
    case EventTicket: return {Strings::tickets, Strings::num_tickets, false};
    case LuckyTokens: return {Strings::lucky_tokens, Strings::num_lucky_tokens};
    case Chips: return {Strings::chips, Strings::num_chips};
    case Xp: return {Strings::xp, Strings::num_xp};
    case SpecificGrab: return {Strings::extra_spin, Strings::num_extra_spins};
    case PromoTokens: return {Strings::promo_tokens, Strings::num_promo_tokens};
    case RudAdezAdadu: return {Strings::sky_pass_stars, Strings::num_sky_pass_stars};
    case RoomBoostTokens: return {Strings::room_boost_tokens, Strings::num_room_boost_tokens};
    case RoomVoiceTokens: return {Strings::voice_tokens, Strings::num_voice_tokens};
    case QuillCoins: return {Strings::quill_coins, Strings::num_quill_coins};
    case Cash: return {Strings::cash, Strings::cash_amount};
    // IsPlural stays true here, so callers must also compare Amount with None before they format
    // it.
    default: return {LocalizedString::None, LocalizedString::None};
  }
}

LocalizedString DescriptionOf(GameItemType type) {
  using enum GameItemType;
  switch (type) {
    case Grab: return Strings::spin_token_explaination;
    case LuckyTokens: return Strings::lucky_token_explaination;
    case PromoTokens: return Strings::promo_token_explaination;
    case RoomBoostTokens: return Strings::room_boost_tokens_explanation;
    case RoomVoiceTokens: return Strings::room_voice_tokens_explanation;
    case ProfileBackground: return Strings::backgrounds_description;
    default: return LocalizedString::None;
  }
}

}  // namespace

// What the table says comes first, then the descriptor overrides name and rarity, if it is here.
// Without one the item is still returned, with the texts of the table and no rarity.
Ref<GameItem> GameItem::Read(const fbs::item::GameItem& table, bool isWon) {
  using flatbuffers::GetString;
  // Must come before the lookup below, or an item whose descriptor came in the same table would
  // not find it.
  RememberDescriptors(table);
  auto item = std::make_shared<GameItem>(GameItem{.Id = GetString(table.id()),
                                                  .Type = table.type(),
                                                  .Amount = table.amount(),
                                                  .Text = GetString(table.text()),
                                                  .SubText = GetString(table.sub_text()),
                                                  .ImageUrl = GetString(table.image_url()),
                                                  .IsAccountBound = table.account_bound(),
                                                  .IsWon = isWon,
                                                  .IsPinned = table.is_pinned(),
                                                  .Highlighted = table.highlighted(),
                                                  .Metadata = ItemMetaData::Read(table.metadata()),
                                                  .PetInfo = Vaziza::PetInfo::Read(table.pet_info())});
  if (IsSimpleCurrency(item->Type)) {
    // Simple currencies are known by the name of their type, so an id in the table is replaced.
    // The dereference relies on each simple currency having a currency type.
    item->Id = fbs::item::EnumNameCurrencyType(*ToCurrencyType(item->Type));
    item->IsAccountBound = true;
  }
  // The wire carries the time that is left, not a date. It becomes a point in time here, so that
  // IsExpired stays right as the clock moves on.
  if (table.has_expiration()) item->ExpiresAt = ToDateTimeRelative(table.expires_in());
  const auto descriptor = HasDescriptorData(item->Type) ? item->Descriptor() : nullptr;
  if (!descriptor) return item;
  item->Text = descriptor->Name;
  item->Rarity = descriptor->Rarity;
  // A single pet may have another rarity than its kind. Without an override the one from the
  // descriptor stays.
  if (item->PetInfo) item->Rarity = item->PetInfo->RarityOverride().value_or(item->Rarity);
  // The expiry of the currency as a whole replaces the one that the table gave for this item.
  if (auto* currency = dynamic_cast<const CurrencyDescriptor*>(descriptor.get())) item->ExpiresAt = currency->ExpiresAt;
  return item;
}

std::vector<Ref<GameItem>> GameItem::Read(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables) {
  std::vector<Ref<GameItem>> items;
  for (auto* table : Entries(tables)) items.push_back(Read(*table));
  return items;
}

// The descriptor must not be null. It is remembered as well, because the item keeps only its id
// and later calls of Descriptor() have to find it.
Ref<GameItem> GameItem::Of(Ref<const ItemDescriptor> descriptor, ItemStack stack) {
  if (auto* descriptors = Module::TryGet<IDescriptors>()) descriptors->Remember(descriptor);
  const bool isBackground = descriptor->Type() == ItemDescriptorType::ProfileBackground;
  // Backgrounds get their type here, the others from ToGameItemType.
  const auto type = isBackground ? Kind::ProfileBackground : ToGameItemType(*descriptor);
  return std::make_shared<GameItem>(GameItem{.Id = descriptor->Id,
                                             .Type = type,
                                             .Amount = stack.Count,
                                             .Text = descriptor->Name,
                                             .IsAccountBound = stack.IsAccountBound,
                                             .Rarity = descriptor->Rarity,
                                             .Metadata = std::move(stack.Metadata)});
}

Ref<GameItem> GameItem::Of(const CurrencyCostDescriptor& cost) {
  auto item = Of(cost.Descriptor, {.Count = cost.Cost.Amount});
  // With Text empty, DisplayName goes on to the localized name from NamesOf.
  if (IsSimpleCurrency(item->Type)) item->Text.clear();  // it has a name in each language
  item->ExpiresAt = cost.Descriptor->ExpiresAt;
  return item;
}

// FlatBuffers can't nest objects under construction, so the strings and inner tables are all
// written before CreateGameItem starts the outer table.
flatbuffers::Offset<fbs::item::GameItem> GameItem::Serialize(WireBuilder& builder) const {
  auto text = [&](const std::string& value) {
    // A null offset leaves the field out, and it reads back as an empty string.
    return value.empty() ? flatbuffers::Offset<flatbuffers::String>() : builder.Text(value);
  };
  const auto id = builder.Text(Id);
  const auto name = text(Text), subText = text(SubText), imageUrl = text(ImageUrl);
  const auto metadata = Metadata ? Metadata->Serialize(builder) : flatbuffers::Offset<fbs::item::ItemMetadata>();
  const auto pet = PetInfo ? PetInfo->Serialize(builder) : flatbuffers::Offset<fbs::character::CharacterInfo>();
  // The descriptor travels along, so that whoever reads the table can remember it.
  const auto descriptor = DescriptorMetadata::Of(*this).Serialize(builder);
  int32_t expiresIn = 0;
  if (ExpiresAt) {
    // Seconds from now: an item that expires at 12:01:30 is written at 12:00:00 as 90. One that
    // has expired gets a negative number.
    expiresIn = Saturate<int32_t>(std::chrono::duration<double>(*ExpiresAt - Clock::Current().UtcNow()).count());
  }
  // Zero seconds could mean both no expiry and expiry right now, so a flag of its own tells
  // whether there is one.
  return fbs::item::CreateGameItem(builder, id, Type, Amount, name, subText, expiresIn, ExpiresAt.has_value(), imageUrl,
                                   Highlighted, IsAccountBound, metadata, pet, 0, IsPinned, descriptor);
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> GameItem::Serialize(
    std::span<const Ref<const GameItem>> items, WireBuilder& builder) {
  std::vector<flatbuffers::Offset<fbs::item::GameItem>> tables;
  for (auto& item : items) tables.push_back(item->Serialize(builder));
  return builder->CreateVector(tables);
}

// Leaves this item as it is, which matters because screens share them. Metadata and PetInfo are
// not cloned, both items point to the same ones.
Ref<GameItem> GameItem::WithAmount(int32_t amount) const {
  auto copy = std::make_shared<GameItem>(*this);
  copy->Amount = amount;
  return copy;
}

Ref<Item> GameItem::ToItem() const {
  const auto type = ToItemType(Type);
  // Some types may map to a currency item without being currencies that one can hold, and give
  // none.
  if (!type || (type == ItemType::Currency && !IsCurrency())) return nullptr;
  const ItemStack stack{Amount, IsAccountBound, Metadata};
  // The return type is spelled out because each case makes a pointer to another class, which a
  // deduced type would not allow.
  auto make = [&]() -> Ref<Item> {
    switch (*type) {
      case ItemType::Clothing: return std::make_shared<ClothingItem>(GetDescriptor<ClothingDescriptor>(Id), stack);
      case ItemType::Emote: return std::make_shared<EmoteItem>(GetDescriptor<EmoteDescriptor>(Id), stack);
      case ItemType::Pet: return std::make_shared<PetItem>(GetDescriptor<CharacterDescriptor>(Id), stack, PetInfo);
      // Currency items take the bare amount: whether it is account bound and its metadata are
      // dropped.
      case ItemType::Currency: return std::make_shared<CurrencyItem>(GetDescriptor<CurrencyDescriptor>(Id), Amount);
      case ItemType::Furniture: return std::make_shared<FurnitureItem>(GetDescriptor<FurnitureDescriptor>(Id), stack);
      case ItemType::Collectible:
        return std::make_shared<CollectibleItem>(GetDescriptor<CollectibleDescriptor>(Id), stack);
      case ItemType::ProfileBackground:
        return std::make_shared<ProfileBackgroundItem>(GetDescriptor<Vaziza::ProfileBackground>(Id), stack);
      case ItemType::Container: return std::make_shared<ContainerItem>(GetDescriptor<Vaziza::Container>(Id), stack);
      // Nothing is looked up for gift packs, so this case doesn't depend on a remembered
      // descriptor.
      case ItemType::GiftPack: return std::make_shared<GiftPackItem>(GiftPackDescriptor::Of(*this), stack);
      case ItemType::Set: return std::make_shared<SetItem>(GetDescriptor<SetDescriptor>(Id), stack);
      default: return nullptr;
    }
  };
  auto item = make();
  // The time of this call, so converting the same item later gives another one.
  if (item) item->AcquiredAt = Clock::Current().UtcNow();
  return item;
}

// Finds the matching stack in the inventory. Account binding, metadata and the pet's stack id take
// part, so items with the same id can have different keys.
ItemKey GameItem::Key() const {
  return ItemKey::Make(ToItemType(Type), Id, IsAccountBound, Metadata.get(), PetInfo ? PetInfo->StackId : "");
}

Ref<const ItemDescriptor> GameItem::Descriptor() const { return FindDescriptor<ItemDescriptor>(Id); }

// An item whose descriptor is not here counts as not tradable.
bool GameItem::IsTradable() const {
  const auto descriptor = IsAccountBound ? nullptr : Descriptor();
  return descriptor && descriptor->IsTradable;
}

// Follows from IsTradable, so it is also true for an item that isn't bound itself but whose
// descriptor forbids trading or is not here.
bool GameItem::HasAccountBoundIndicator() const {
  return HasDescriptorData(Type) && Type != Kind::CustomCurrency && !IsTradable() && !IsNFT();
}

bool GameItem::IsExchangeable() const {
  return IsStarrable() || Type == Kind::ProfileBackground || Type == Kind::Container;
}

bool GameItem::IsStarrable() const {
  return Type == Kind::Clothing || Type == Kind::Emote || Type == Kind::Furniture;
}

bool GameItem::IsBlindBoxSpinCurrency() const {
  const auto currency = FindDescriptor<CurrencyDescriptor>(Id);
  return currency && currency->IsBlindBoxSpin();
}

bool GameItem::HasEffects() const {
  const auto descriptor = Descriptor();
  return descriptor && descriptor->HasEffects();
}

// One or less is shown only for types where the number itself matters. Energy is taken out of
// those again, so it shows from 2 on.
bool GameItem::CanShowAmount() const {
  if (Amount > 1) return true;
  if (Type == Kind::EventTicket || Type == Kind::Xp || Type == Kind::RudAdezAdadu) return true;
  return HasSignificantQuantity(Type) && Type != Kind::Energy;
}

// Gold is worth itself. Furniture is worth the sell price of its descriptor, and without a
// descriptor, shop attributes or price there is no value, which differs from a value of 0.
std::optional<int64_t> GameItem::GoldValue() const {
  if (Type == Kind::Gold) return 1;
  const auto descriptor = Type == Kind::Furniture ? Descriptor() : nullptr;
  if (!descriptor || !descriptor->ShopAttributes || !descriptor->ShopAttributes->SellPrice) return std::nullopt;
  return descriptor->ShopAttributes->SellPrice->Amount;
}

std::string GameItem::DisplayName(bool showAmount) const {
  const auto names = NamesOf(Type);
  if (showAmount) {
    // For types with an amount text of their own, the whole phrase comes from there and Text is
    // not used.
    if (names.IsPlural && names.Amount != LocalizedString::None) return names.Amount.FormatPlural(Amount);
    if (Type == Kind::EventTicket) return names.Amount.Format(Amount);
    if (Type == Kind::GiftPack) return Strings::crew_gift_amount.Format(Amount, ToUpper(Id));
    const bool isCounted = Type == Kind::Collectible || Type == Kind::CustomCurrency;
    // The inner call leaves showAmount false, so it gives the bare name and the recursion ends
    // after one step.
    return (isCounted ? Strings::amount_name : Strings::x_amount_name).Format(Amount, DisplayName());
  }
  // The name in the metadata goes before the one in PetInfo, and both before Text, which for pets
  // is the name of their kind once the descriptor was read.
  std::string name = PetNameOf(Metadata.get()).value_or("");
  if (name.empty() && PetInfo) name = PetInfo->Name.value_or("");
  if (name.empty()) name = Text;
  // Reached when Text is empty, for instance if the descriptor was not here yet when the item was
  // read. If it still isn't, the name is empty and nothing is logged.
  if (name.empty() && HasDescriptorData(Type) && Type != Kind::Collectible && Type != Kind::Pet) {
    const auto descriptor = Descriptor();
    return descriptor ? RichTextUtils::RemoveAllTags(descriptor->Name) : "";
  }
  if (!name.empty()) return RichTextUtils::RemoveAllTags(name);
  // The id is the only name that a pack has: "diamond" is shown as "DIAMOND".
  if (Type == Kind::GiftPack) return Strings::crew_gift.Format(ToUpper(Id));
  if (names.Name == LocalizedString::None) {
    Log::Warning("No name found for item: {} - {}", Id, fbs::item::EnumNameGameItemType(Type));
  }
  return names.Name;
}

// DisplayName strips tags first, so the only markup in the result is what is added here.
std::string GameItem::RichTextDisplayName(bool showAmount) const {
  return Boldened(Colored(DisplayName(showAmount), ToTextColor(Rarity)));
}

std::string GameItem::GetDescription(std::string_view key) const {
  if (!SubText.empty()) return SubText;
  const auto descriptor = Descriptor();
  std::string description;
  if (auto* currency = dynamic_cast<const CurrencyDescriptor*>(descriptor.get())) {
    // Other currencies skip their descriptor's text and go on to the localized one of their type.
    if (Type == Kind::CustomCurrency) description = currency->Description;
  } else if (auto* set = dynamic_cast<const SetDescriptor*>(descriptor.get())) {
    description = set->Description;
  }
  if (!description.empty()) return description;
  LocalizedString text;
  auto* database = LocalizationManager::Database();
  // The text of the type steps in both when no key was given and when the key is not found.
  if (key.empty() || !database || !database->TryGetString(key, text)) text = DescriptionOf(Type);
  description = text;
  // A key without a text is shown as it is, if the type has no text either: clothing with the
  // unknown key "abc" gives "abc", a spin token its explanation.
  if (description.empty()) description = key;
  // Only gift packs without a key, or whose texts all turned out empty, get this far.
  if (!description.empty() || Type != Kind::GiftPack) return description;
  return Id == "diamond" ? Strings::gift_pack_description_diamond : Strings::gift_pack_description_other;
}

}  // namespace Vaziza
