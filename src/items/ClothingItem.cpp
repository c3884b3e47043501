/*
 * Turns one wire table into the stacks of a clothing item, bound and unbound apart, and fills in
 * what is particular to clothing.
 */
#include "items/ClothingItem.h"

#include "core/Dates.h"
#include "items/IDescriptors.h"
#include "items/StackReader.h"

namespace Vaziza {

std::vector<Ref<ClothingItem>> ClothingItem::Read(const fbs::clothing::ClothingItem& table) {
  const auto descriptor = GetDescriptor<ClothingDescriptor>(flatbuffers::GetString(table.descriptor_id()));
  return ReadStacks<ClothingItem>(table, descriptor, [&](ClothingItem& item, bool isBound) {
    // Worn amount, acquisition and last wearing are kept apart for bound and unbound copies, while
    // the update time, palette and style of the table apply to both.
    item.SetInUseCount(isBound ? table.account_bound_worn_amount() : table.worn_amount());
    item.UpdatedAt = FromUnixSeconds(table.updated_at());
    item.AcquiredAt = FromUnixSeconds(isBound ? table.account_bound_acquired_at() : table.acquired_at());
    item.WornAt = FromUnixSeconds(isBound ? table.account_bound_last_worn_at() : table.last_worn_at());
    item.ActivePalette = static_cast<int8_t>(table.active_palette());  // as in outfits: premium colours are below 0
    item.StyleIndex = table.selected_style();
  });
}

int32_t ClothingItem::NFINumber() const { return IsNFI() ? Metadata()->NFIItemData->Number : -1; }

}  // namespace Vaziza
