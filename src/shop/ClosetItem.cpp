/*
 * Makes closet items from the shop's tables, from a piece of clothing or from a whole look, and
 * works out whether the user owns them. Ownership is asked anew on each call, from the item's own
 * flag, the active plan and the inventory. A look is taken apart by way of descriptors:
 * GetInspectorItemsAsync loads them and then leaves the work to GetOwnedClosetItems. Both use
 * SetsOf and PictureOf, so the ids that are loaded are those that are looked up.
 */
#include "shop/ClosetItem.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "avatar/Outfit.h"
#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/ProfileBackground.h"
#include "items/SetDescriptor.h"
#include "net/WireRead.h"
#include "shop/IPremiumManager.h"
#include "shop/Subscription.h"

namespace Vaziza::Shop {

ClosetItem ClosetItem::Read(const fbs::shop::ClosetShopItem& table) {
  return {.Item = GameItem::Read(Needed(table.item())),
          .Price = CurrencyCost::Read(&Needed(table.price())),
          .AvailableInGrabId = flatbuffers::GetString(table.available_in_grab_id()),
          .IsNFI = table.is_nfi(),
          .IsMarketplace = table.is_marketplace()};
}

ClosetItem ClosetItem::Of(const ClothingItem& item, bool isOwned) {
  // Without a price, such an item isn't available and Serialize refuses it.
  return {.Item = item.ToGameItem(), .Color = item.ActivePalette, .IsOwnedOverride = isOwned};
}

flatbuffers::Offset<fbs::shop::ClosetShopItem> ClosetItem::Serialize(WireBuilder& builder) const {
  if (!Price) throw Error("Only what has a price can be bought");
  const auto item = Item->Serialize(builder);
  const auto price = Price->Serialize(builder);
  // An offset of 0 leaves the field out of the table, and Read turns that back into an empty text.
  const auto grab = AvailableInGrabId.empty() ? 0 : builder.Text(AvailableInGrabId);
  return fbs::shop::CreateClosetShopItem(builder, item, price, IsNFI, IsMarketplace, grab);
}

bool ClosetItem::IsOwned() const {
  // This works one way only: false doesn't deny ownership, it just lets the plan and the inventory
  // answer.
  if (IsOwnedOverride) return true;
  if (Item->Type == GameItemType::ProfileBackground) {
    const auto* premium = Module::TryGet<IPremiumManager>();
    const auto active = premium ? premium->ActiveSubscriptionInfo() : nullptr;
    // A background that comes with the plan is owned only as long as the plan is active; it
    // needn't be in the inventory.
    const bool isOfPlan = active && std::ranges::any_of(active->Features.ProfileBackgrounds,
                                                        [&](auto& background) { return background->Id == Item->Id; });
    if (isOfPlan) return true;
  }
  const auto* inventory = Module::TryGet<IInventoryManager>();
  return inventory && inventory->HasItem(Key());
}

bool ClosetItem::IsNew() const {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto owned = inventory ? inventory->Find(Key()) : nullptr;
  // Other types count as seen, even if the inventory marks them as new.
  return owned && owned->IsNew && (owned->Type() == ItemType::Clothing || owned->Type() == ItemType::Emote);
}

std::optional<ClothingEntity> ClosetItem::Clothing() const {
  if (Item->Type != GameItemType::Clothing) return std::nullopt;
  // Without a choice, the piece has style 0 and the default colour.
  auto piece = ClothingEntity::Of(*Item, SelectedStyle.value_or(0));
  piece.ColorId = Color.value_or(ColorId::Default);
  return piece;
}

// --- Looks

namespace {

constexpr std::string_view NoEmote = "idle";

// Pieces of the sets A, B and A give A, B. Pieces without metadata or without a set add nothing.
std::vector<std::string> SetsOf(const Outfit& outfit) {  // each once, in the order of their pieces
  std::vector<std::string> sets;
  for (auto& piece : outfit.Clothing()) {
    auto id = piece.Metadata ? piece.Metadata->SetId() : "";
    if (!id.empty() && std::ranges::find(sets, id) == sets.end()) sets.push_back(std::move(id));
  }
  return sets;
}

std::string PictureOf(const ProfileBackground* background) {  // empty: a colour, or none
  return background && background->IsRemote() ? background->Id : "";
}

}  // namespace

std::vector<ClosetItem> GetOwnedClosetItems(const Outfit& outfit, const std::string& emoteId,
                                            const ProfileBackground* background, bool isOwned) {
  std::vector<ClosetItem> items;
  for (auto& [piece, descriptor] : WithDescriptors(outfit.Clothing())) {
    // Pieces that anyone may wear aren't listed, and neither are bodies.
    if (!descriptor->RequiresOwnership || descriptor->ClothingType == ClothingType::Body) continue;
    items.push_back(
        {.Item = GameItem::Of(descriptor, {.IsAccountBound = piece.IsAccountBound, .Metadata = piece.Metadata}),
         .Color = piece.ColorId,
         .SelectedStyle = piece.StyleIndex,
         .IsOwnedOverride = isOwned});
  }
  // An unknown descriptor adds nothing. Neither these items nor the pet take over isOwned: it
  // holds for the clothes alone, and the rest are judged by IsOwned.
  auto add = [&](Ref<const ItemDescriptor> descriptor, ItemStack stack = {}) {
    if (descriptor) items.push_back({.Item = GameItem::Of(std::move(descriptor), std::move(stack))});
  };
  for (auto& id : SetsOf(outfit)) {
    ItemMetaData metadata{.SetMetadata = SetMetadata{id}};
    add(FindDescriptor<SetDescriptor>(id), {.Metadata = std::make_shared<ItemMetaData>(std::move(metadata))});
  }
  const auto& pet = outfit.Pet();
  // The pet is skipped if the outfit has none or its descriptor isn't known. It doesn't go through
  // add, because its item also carries the pet's own Info.
  if (const auto kind = pet ? FindDescriptor<CharacterDescriptor>(pet->DescriptorId) : nullptr) {
    const ItemStack stack{.IsAccountBound = pet->IsAccountBound, .Metadata = pet->Metadata};
    items.push_back({.Item = PetItem(kind, stack, pet->Info).ToGameItem(1)});
  }
  if (emoteId != NoEmote) add(FindDescriptor<EmoteDescriptor>(emoteId));
  add(FindDescriptor<ProfileBackground>(PictureOf(background)));
  return items;
}

// Takes its arguments by value: the task is suspended while descriptors load, and references could
// outlive what they refer to.
Task<std::vector<ClosetItem>> GetInspectorItemsAsync(Outfit outfit, std::string emoteId,
                                                     Ref<const ProfileBackground> background) {
  auto ids = outfit.DescriptorIds();
  // The sets are known only from the metadata of the pieces, so their ids are added here; without
  // them, GetOwnedClosetItems could drop a set that isn't loaded yet.
  for (auto& id : SetsOf(outfit)) ids.push_back(std::move(id));
  if (!emoteId.empty() && emoteId != NoEmote) ids.push_back(emoteId);
  if (auto id = PictureOf(background.get()); !id.empty()) ids.push_back(std::move(id));
  if (!ids.empty()) co_await Module::Get<IDescriptors>().Load(std::move(ids));
  // No override, so the items show what the user really owns, even if the outfit is somebody
  // else's.
  co_return GetOwnedClosetItems(outfit, emoteId, background.get(), false);
}

}  // namespace Vaziza::Shop
