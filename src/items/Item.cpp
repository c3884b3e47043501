/*
 * Backs the shared behaviour of owned items: what a stack holds is kept here, while names, prices
 * and tradability are looked up through the descriptor each time they are asked for. Construction
 * fixes the metadata and the binding, and the first call of Key() turns them into the stack's
 * identity, which then stays. The checks on selling, locking and sets combine that identity with
 * the newest descriptor, and ToGameItem() gathers the results into the form that the rest of the
 * program shows.
 */
#include "items/Item.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"

namespace Vaziza {

Item::Item(Ref<const ItemDescriptor> descriptor, ItemStack stack)
    : _descriptor(std::move(descriptor)),
      _metadata(std::move(stack.Metadata)),
      _isAccountBound(stack.IsAccountBound) {
  SetCount(stack.Count);
  // Descriptor() and DescriptorId() dereference it unchecked, so none may get past here.
  if (!_descriptor) throw Error("An item needs a descriptor");
  if (auto* descriptors = Module::TryGet<IDescriptors>()) descriptors->Remember(_descriptor);
}

const ItemKey& Item::Key() const {
  // Made on first use, since Type() and PetStackId() are virtual and can't reach the subclass from
  // the constructor. It is never made again, so whatever goes into it must not change afterwards.
  if (!_key) _key = ItemKey::Make(Type(), DescriptorId(), _isAccountBound, _metadata.get(), PetStackId());
  return *_key;
}

Ref<const ItemDescriptor> Item::Descriptor() const {
  auto newest = FindDescriptor<ItemDescriptor>(_descriptor->Id);
  // A newer one of another type is ignored: the static casts to clothing, currency and character
  // descriptors below rely on the type staying the same.
  if (newest && newest->Type() == _descriptor->Type()) _descriptor = std::move(newest);
  return _descriptor;
}

void Item::SetCount(int64_t count) {
  // Takes 64 bits so that sums can't overflow before they are clamped: -5 becomes 0, and
  // 3000000000 becomes 2147483647.
  _count = static_cast<int32_t>(std::clamp<int64_t>(count, 0, std::numeric_limits<int32_t>::max()));
}

bool Item::HasAccountBoundIndicator() const {
  // IsTradable() also asks the descriptor, so a copy that isn't bound still gets the sign if its
  // kind can't be traded.
  if (Type() == ItemType::Currency || Type() == ItemType::Collectible || IsTradable()) return false;
  return !IsNFT();
}

bool Item::HasMultiStyleIndicator() const {
  return Type() == ItemType::Clothing && static_cast<const ClothingDescriptor&>(*Descriptor()).IsMultiStyle();
}

bool Item::IsDiscardable() const { return IsInRemoteInventory && Vaziza::IsDiscardable(ToGameItemType()); }

bool Item::IsRecyclable() const {
  const auto descriptor = Descriptor();
  return descriptor->ShopAttributes && descriptor->ShopAttributes->SellPrice && IsAvailable() && !IsPartOfSet() &&
         IsDiscardable() && !IsNFI() && !IsNFT();
}

bool Item::IsPartOfSet() const { return Type() != ItemType::Set && _metadata && _metadata->SetMetadata; }
bool Item::IsLocked() const {
  const auto& attributes = Descriptor()->ShopAttributes;
  return attributes && !IsAccountBound() && attributes->BecomesTradableAt > Clock::Current().UtcNow();
}

bool Item::IsNFT() const { return _metadata && _metadata->NFTData; }
bool Item::IsNFI() const { return _metadata && _metadata->IsNFI(); }

std::optional<Clock::Utc> Item::ExpiresAt() const {
  if (Type() != ItemType::Currency) return std::nullopt;
  return static_cast<const CurrencyDescriptor&>(*Descriptor()).ExpiresAt;
}

std::string Item::SkeletonId() const {
  const auto descriptor = Descriptor();
  if (Type() == ItemType::Clothing) return static_cast<const ClothingDescriptor&>(*descriptor).CharacterId;
  if (Type() != ItemType::Pet) return "";
  const auto& parentId = static_cast<const CharacterDescriptor&>(*descriptor).ParentId;
  return parentId.empty() ? descriptor->Id : parentId;
}

bool Item::MatchesSet(const ItemKey& set) const {
  // Without this, items that came with no set would match each other, as their empty ids are
  // equal.
  if (set.SetId.empty() && set.TokenId.empty()) return false;
  const auto& key = Key();
  return key.IsAccountBound == set.IsAccountBound && key.SetId == set.SetId && key.TokenId == set.TokenId &&
         key.ContractId == set.ContractId;
}

GameItemType Item::ToGameItemType() const {
  // ItemType has one value for all currencies; only the descriptor tells which one it is.
  if (Type() == ItemType::Currency) return static_cast<const CurrencyDescriptor&>(*Descriptor()).GameItemType;
  return Vaziza::ToGameItemType(Type());
}

Ref<GameItem> Item::ToGameItem(int32_t amount) const {
  const auto descriptor = Descriptor();
  const auto type = ToGameItemType();
  auto item = std::make_shared<GameItem>(GameItem{.Id = descriptor->Id,
                                                  .Type = type,
                                                  .Amount = amount,
                                                  .Text = IsSimpleCurrency(type) ? "" : descriptor->Name,  // ours to translate
                                                  .ImageUrl = ImageUrl(),
                                                  .IsAccountBound = IsAccountBound(),
                                                  .ExpiresAt = ExpiresAt(),
                                                  .Rarity = Rarity(),
                                                  .Metadata = _metadata});
  if (auto* pet = dynamic_cast<const PetItem*>(this)) item->PetInfo = pet->Info;
  return item;
}

}  // namespace Vaziza
