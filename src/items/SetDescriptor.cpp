/*
 * Reads sets from the wire and breaks them up into the items that their owner has. Expand does
 * this for one stack, looking up descriptors and passing on the count and the binding of the set;
 * CreateOutfit filters its result down to clothes that can be worn together. A set has no count of
 * uses itself but derives it from its contents in the inventory.
 */
#include "items/SetDescriptor.h"

#include "avatar/EmoteItem.h"
#include "avatar/Outfit.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/ProfileBackground.h"
#include "items/StackReader.h"
#include "net/WireRead.h"

namespace Vaziza {

Ref<const SetDescriptor> SetDescriptor::Read(const fbs::set::SetDescriptor& table) {
  using flatbuffers::GetString;
  auto set = std::make_shared<SetDescriptor>();
  set->Id = GetString(table.id());
  set->SetMetadata(table.descriptor());
  set->Description = GetString(table.description());
  set->ImageUrl = GetString(table.image_url());
  set->ThumbnailUrl = GetString(table.thumbnail_url());
  for (auto* piece : Entries(table.clothing())) set->Clothing.push_back(ClothingEntity::Read(*piece));
  set->EmoteIds = Texts(table.emotes());
  for (auto* background : Entries(table.backgrounds())) {
    set->Backgrounds.push_back(ProfileBackground::Read(background));
  }
  return set;
}

std::vector<Ref<Item>> SetDescriptor::Expand(const ItemStack& stack, bool includeBody) const {
  std::vector<Ref<Item>> items;
  for (auto& [piece, descriptor] : WithDescriptors(Clothing)) {
    // A piece that requires no ownership is part of a body, and is left out unless the caller asks
    // for it.
    if (!includeBody && !descriptor->RequiresOwnership) continue;
    // Such a piece takes over only the count of the stack, not its binding or metadata.
    auto item = std::make_shared<ClothingItem>(descriptor,
                                               descriptor->RequiresOwnership ? stack : ItemStack{.Count = stack.Count});
    item->ActivePalette = piece.ColorId;
    items.push_back(std::move(item));
  }
  for (auto& id : EmoteIds) {
    // An id without a known descriptor is skipped, so the result can be shorter than the set.
    if (auto emote = FindDescriptor<EmoteDescriptor>(id)) items.push_back(std::make_shared<EmoteItem>(emote, stack));
  }
  for (auto& own : Backgrounds) {
    // The set's own copy serves only for its id; the item gets the descriptor that is registered
    // under it.
    auto background = FindDescriptor<ProfileBackground>(own->Id);
    if (background) items.push_back(std::make_shared<ProfileBackgroundItem>(background, stack));
  }
  return items;
}

Outfit SetDescriptor::CreateOutfit(const ItemStack& stack, const Outfit* current) const {
  constexpr std::string_view skin = "body-flesh";
  std::vector<ClothingEntity> pieces;
  // Bodies are included here because a set may bring its own skin. Emotes and backgrounds drop out
  // at the cast below.
  for (auto& item : Expand(stack, true)) {
    auto* clothing = dynamic_cast<const ClothingItem*>(item.get());
    if (clothing && clothing->Descriptor()->IsHumanoid) {
      pieces.push_back(ClothingEntity::Of(*clothing, clothing->ActivePalette));
    }
  }
  // The skin of the current outfit goes in front only if the set has none. A set with a shirt then
  // gives skin and shirt; without a current outfit, or one without skin, it gives the shirt alone.
  if (current && std::ranges::count(pieces, skin, &ClothingEntity::DescriptorId) == 0) {
    const auto found = std::ranges::find(current->Clothing(), skin, &ClothingEntity::DescriptorId);
    if (found != current->Clothing().end()) pieces.insert(pieces.begin(), *found);
  }
  return Outfit(std::move(pieces));
}

int32_t SetItem::InUseCount() const {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory) return 0;
  // The answer is 1 or 0, however many pieces are in use.
  return std::ranges::any_of(inventory->GetOwnedSetContents(Key()), [](auto& item) { return item->InUseCount() > 0; });
}

std::vector<Ref<SetItem>> SetItem::Read(const fbs::set::SetItem& table) {
  const auto descriptor = GetDescriptor<SetDescriptor>(flatbuffers::GetString(table.descriptor_id()));
  // The time is that of reading, not one from the table, and both stacks get it.
  return ReadStacks<SetItem>(table, descriptor,
                             [](SetItem& item, bool) { item.AcquiredAt = Clock::Current().UtcNow(); });
}

}  // namespace Vaziza
