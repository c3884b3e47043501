/*
 * Turns one furniture record into items: the descriptor is looked up once, and a callback fills
 * each stack that ReadStacks makes.
 */
#include "world2d/furniture/FurnitureItem.h"

#include "core/Dates.h"
#include "items/IDescriptors.h"
#include "items/StackReader.h"

namespace Vaziza {

std::vector<Ref<FurnitureItem>> FurnitureItem::Read(const fbs::furniture::FurnitureItem& table) {
  const auto descriptor = GetDescriptor<FurnitureDescriptor>(flatbuffers::GetString(table.descriptor_id()));
  return ReadStacks<FurnitureItem>(table, descriptor, [&](FurnitureItem& item, bool isBound) {
    // Bound and unbound pieces are counted in different fields of the same record.
    item.SetInUseCount(Saturate<int32_t>(isBound ? table.account_bound_deployed_amount() : table.deployed_amount()));
    item.UpdatedAt = FromUnixSeconds(table.updated_at());
  });
}

}  // namespace Vaziza
