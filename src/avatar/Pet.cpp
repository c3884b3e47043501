/*
 * Carries pets between their wire tables and memory, and works out what a pet wears, is called and
 * looks like. PetInfo holds the state of one pet; PetEntity and PetItem share it by reference, the
 * first as a pet that is worn, the second as one that is owned. Both derive their id in the same
 * way from the kind and the stack id, which lets a received pet be matched with the user's own. A
 * PetInfo has to be complete before an entity is made of it, because the entity computes its
 * outfit once, when it is constructed.
 */
#include "avatar/Pet.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterSkeleton.h"
#include "commands/Items.h"
#include "content/IAssetManager.h"
#include "core/Dates.h"
#include "items/IDescriptors.h"
#include "items/OwnedItems.h"
#include "items/StackReader.h"
#include "l10n/Culture.h"
#include "net/WireBuilder.h"
#include "net/WireRead.h"

namespace Vaziza {

Ref<const PetInfo> PetInfo::Read(const fbs::character::CharacterInfo* table) {
  if (!table) return nullptr;
  auto info = std::make_shared<PetInfo>();
  info->StackId = flatbuffers::GetString(table->stack_id());
  info->Name = OptionalText(table->name());
  info->DefaultName = OptionalText(table->default_name());
  info->Traits = ClothingEntity::Read(table->traits());
  info->Equipped = ClothingEntity::Read(table->equipped());
  for (auto* item : Entries(table->inventory())) {
    auto known = CharacterInventoryItem::Read(*item);
    if (!known) continue;
    // Flags of single items count only if the table has no list of worn pieces at all; a list that
    // is there but empty means that nothing is worn. The entity is taken before `known` is moved
    // away on the next line.
    if (!table->equipped() && known->Equipped) info->Equipped.push_back(known->Entity());  // said only there
    info->InventoryItems.push_back(std::move(known));
  }
  if (auto* own = table->override()) {
    info->Override = DescriptorInfoOverride{OptionalText(own->name()), ReadRarity(own->rarity()),
                                            OptionalText(own->thumbnail_url()), OptionalText(own->image_url())};
  }
  info->CanRename = table->can_rename();
  return info;
}

// Texts, vectors and inner tables are all finished before the outer table is begun, since a
// flatbuffer can't nest them while it is being built.
flatbuffers::Offset<fbs::character::CharacterInfo> PetInfo::Serialize(WireBuilder& builder) const {
  const auto stackId = builder.Text(StackId), name = builder.Text(Name.value_or(""));
  const auto traits = ClothingEntity::Serialize(Traits, builder);
  const auto equipped = ClothingEntity::Serialize(Equipped, builder);
  std::vector<flatbuffers::Offset<fbs::character::CharacterInventoryItem>> items;
  for (auto& item : InventoryItems) items.push_back(item->Serialize(builder));
  const auto inventory = builder->CreateVector(items);
  // Stays a null offset without an override, and the field is then left out, so that Read finds
  // none either.
  flatbuffers::Offset<fbs::item::DescriptorInfoOverride> own;
  if (Override) {
    const auto ownName = builder.Text(Override->Name), thumbnail = builder.Text(Override->ThumbnailUrl);
    const auto image = builder.Text(Override->ImageUrl);
    own = fbs::item::CreateDescriptorInfoOverride(builder, ownName, Override->Rarity, thumbnail, image);
  }
  const auto defaultName = builder.Text(DefaultName);
  return fbs::character::CreateCharacterInfo(builder, stackId, name, traits, equipped, inventory, own, CanRename,
                                             defaultName);
}

std::optional<ItemRarity> PetInfo::RarityOverride() const {
  return Override ? std::optional(Override->Rarity) : std::nullopt;
}

// A nametag is known by its metadata: the first worn piece that carries a pet name is taken. With
// two of them, the one put on earlier wins.
Ref<CharacterInventoryItem> PetInfo::EquippedNametag() const {
  const auto found = std::ranges::find_if(Equipped, [](auto& piece) {
    return PetNameOf(piece.Metadata.get()).has_value();
  });
  return found == Equipped.end() ? nullptr : CharacterInventoryItem::Find(*found, true, true);
}

// Name is not asked here. A pet without a nametag shows DefaultName, and empty text if that is
// missing too.
std::string PetInfo::DisplayName() const {
  const auto nametag = EquippedNametag();
  return nametag ? *nametag->PetName() : DefaultName.value_or("");
}

namespace {

// Two nametags of one kind with other names are not the same piece.
auto FindPiece(auto& pieces, const CharacterInventoryItem& item) {
  // Gives an iterator into the list that was passed, or its end. UnequipItem erases through it,
  // and ComesBefore compares positions with it.
  return std::ranges::find_if(pieces, [&](auto& piece) {
    return piece.Key() == item.Key() && PetNameOf(piece.Metadata.get()) == item.PetName();
  });
}

}  // namespace

bool PetInfo::IsEquipped(const CharacterInventoryItem& item) const {
  return FindPiece(Equipped, item) != Equipped.end();
}

// Adding at the end keeps the order in which things were put on. Duplicates are not looked for: a
// piece put on twice is listed twice, and UnequipItem takes away only the first.
void PetInfo::EquipItem(const CharacterInventoryItem& item) {
  if (item.IsNametag()) Name = item.PetName();
  Equipped.push_back(item.Entity());
}

void PetInfo::UnequipItem(const CharacterInventoryItem& item) {
  const auto found = FindPiece(Equipped, item);
  if (found != Equipped.end()) Equipped.erase(found);
}

std::vector<Ref<const CharacterInventoryItem>> PetInfo::GetAllInventoryItems() const {
  // One item marked as worn is enough to take the list as complete. If none is, the worn pieces
  // are looked up and put in front: with A and B worn and only C listed, the result is A, B, C.
  // Pieces that can't be found are left out.
  const bool isListed = std::ranges::any_of(InventoryItems, [](auto& item) { return item->Equipped; });
  if (isListed) return InventoryItems;
  std::vector<Ref<const CharacterInventoryItem>> all;
  for (auto& piece : Equipped) {
    if (auto item = CharacterInventoryItem::Find(piece, true, true)) all.push_back(std::move(item));
  }
  all.insert(all.end(), InventoryItems.begin(), InventoryItems.end());
  return all;
}

bool PetInfo::ComesBefore(const CharacterInventoryItem& a, const CharacterInventoryItem& b) const {
  if (a.Equipped != b.Equipped) return a.Equipped;
  // Both iterators point into the same vector, so the smaller one was put on earlier. A piece
  // marked as worn but absent from Equipped gives the end and sorts after those that are there.
  if (a.Equipped) return FindPiece(Equipped, a) < FindPiece(Equipped, b);
  if (a.Rarity() != b.Rarity()) return a.Rarity() > b.Rarity();
  return Localization::Culture::Current().IsBefore(a.Name(), b.Name());
}

// --- As worn

namespace {

// Kind "cat" with stack id "7" gives "cat_7"; without info it is just "cat", the same for all such
// pets.
std::string PetId(const std::string& descriptorId, const PetInfo* info) {
  return info ? descriptorId + "_" + info->StackId : descriptorId;
}

}  // namespace

// Id and Outfit read the members, not the parameters, which have been moved from by then. This
// works because members are initialised in the order of their declaration: both have to stay
// behind DescriptorId and Info in the class.
PetEntity::PetEntity(std::string descriptorId, Ref<const PetInfo> info, Ref<const ItemMetaData> metadata,
                     bool isAccountBound)
    : DescriptorId(std::move(descriptorId)),
      Info(std::move(info)),
      Metadata(std::move(metadata)),
      IsAccountBound(isAccountBound),
      Id(PetId(DescriptorId, Info.get())),
      Outfit(Info ? Info->Outfit() : Vaziza::Outfit()) {}

Ref<const PetEntity> PetEntity::Read(const fbs::character::CharacterEntity* table) {
  if (!table) return nullptr;
  return std::make_shared<PetEntity>(flatbuffers::GetString(table->descriptor_id()),
                                     PetInfo::Read(table->character_info()), ItemMetaData::Read(table->metadata()),
                                     table->account_bound());
}

Ref<const PetEntity> PetEntity::ReadNewest(const fbs::character::CharacterEntity* table) {
  // Without character info the id would name only the kind, and could match a pet that is not this
  // one.
  auto pet = table && table->character_info() ? Read(table) : nullptr;
  if (!pet) return nullptr;
  for (auto& own : OwnedItems<PetItem>()) {
    // What the inventory knows replaces what was sent. A pet that is not among the user's own is
    // returned as it was read.
    if (own->Id() == pet->Id) return own->ToEntity();
  }
  return pet;
}

flatbuffers::Offset<fbs::character::CharacterEntity> PetEntity::Serialize(WireBuilder& builder) const {
  const auto behavior = fbs::character::CreateFollowOwnerBehavior(builder);
  const auto id = builder.Text(DescriptorId);
  const auto info = Info ? Info->Serialize(builder) : flatbuffers::Offset<fbs::character::CharacterInfo>();
  const auto metadata = Metadata ? Metadata->Serialize(builder) : flatbuffers::Offset<fbs::item::ItemMetadata>();
  return fbs::character::CreateCharacterEntity(builder, id, fbs::character::AnyBehavior::FollowOwnerBehavior,
                                               behavior.Union(), 0, IsAccountBound, 0, metadata, info);
}

// The stack id is part of the key, so two pets of one kind stay apart.
ItemKey PetEntity::Key() const {
  return ItemKey::Make(ItemType::Pet, DescriptorId, IsAccountBound, Metadata.get(), Info ? Info->StackId : "");
}

// --- As owned

Task<std::vector<Ref<const ClothingDescriptor>>> LoadTraits(Ref<const PetInfo> pet) {
  std::vector<std::string> ids;
  // For a pet the conditional makes a copy of its traits, for none an empty list; either lives
  // until the loop is over.
  for (auto& trait : pet ? pet->Traits : std::vector<ClothingEntity>()) ids.push_back(trait.DescriptorId);
  if (ids.empty()) co_return {};
  co_return co_await LoadDescriptors<ClothingDescriptor>(std::move(ids));
}

// The pet must not be null. It is taken by value, so that the coroutine keeps it alive while it
// waits.
Task<CharacterOutfit> LoadOutfitAsync(Ref<const PetEntity> pet) {
  const auto kind = co_await LoadDescriptor<CharacterDescriptor>(pet->DescriptorId);
  // A kind with a parent moves on the parent's skeleton. The reference points into `kind`, which
  // stays in the coroutine across the second wait.
  const auto& skeletonId = kind->ParentId.empty() ? kind->Id : kind->ParentId;
  // With clothes of its own the pet needs no default outfit, and loading the skeleton is spared.
  if (!pet->Outfit.Clothing().empty()) co_return CharacterOutfit{pet->Outfit, skeletonId};
  const auto skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(skeletonId);
  co_return CharacterOutfit{Outfit::FromIds(skeleton->DefaultOutfit()), skeletonId};
}

// One table may describe both a bound and an unbound stack. The items share one PetInfo, while
// count in use, time of acquiring and time of equipping come from the fields for their own half;
// the time of the update is common to both.
std::vector<Ref<PetItem>> PetItem::Read(const fbs::character::CharacterItem& table) {
  const auto descriptor = GetDescriptor<CharacterDescriptor>(flatbuffers::GetString(table.descriptor_id()));
  const auto info = PetInfo::Read(table.character_info());
  return ReadStacks<PetItem>(table, descriptor, [&](PetItem& item, bool isBound) {
    item.Info = info;
    item.SetInUseCount(isBound ? table.account_bound_equipped() : table.equipped());
    item.UpdatedAt = FromUnixSeconds(table.updated_at());
    item.AcquiredAt = FromUnixSeconds(isBound ? table.account_bound_acquired_at() : table.acquired_at());
    item.EquippedAt = FromUnixSeconds(isBound ? table.account_bound_last_equipped_at() : table.last_equipped_at());
  });
}

ItemRarity PetItem::Rarity() const {
  const auto own = Info ? Info->RarityOverride() : std::nullopt;
  // The base class is named on purpose: a plain Rarity() would call this very method again,
  // without end.
  return own.value_or(Item::Rarity());
}

std::string PetItem::Id() const { return PetId(DescriptorId(), Info.get()); }

// Makes a new entity at each call, and with it computes the outfit again. The PetInfo is shared,
// not copied.
Ref<const PetEntity> PetItem::ToEntity() const {
  return std::make_shared<PetEntity>(DescriptorId(), Info, Metadata(), IsAccountBound());
}

// Clothing made for the parent fits too, in line with LoadOutfitAsync, which puts such a pet on
// the parent's skeleton.
bool PetItem::MatchesClothingItem(const ClothingItem& item) const {
  const auto clothing = item.Descriptor();
  return !clothing->IsHumanoid &&
         (clothing->CharacterId == DescriptorId() || clothing->CharacterId == Descriptor()->ParentId);
}

// The name counts as well: a pet that has a nametag "Rex" doesn't yet have the same kind of
// nametag with "Max".
bool PetItem::HasBoundItem(const ClothingItem& item) const {
  return Info && std::ranges::any_of(Info->InventoryItems, [&](auto& own) {
           return own->DescriptorId() == item.DescriptorId() && own->PetName() == PetNameOf(item.Metadata().get());
         });
}

}  // namespace Vaziza
