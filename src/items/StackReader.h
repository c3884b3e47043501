#pragma once
#include "items/Item.h"
#include "items/ItemMetaData.h"
#include "net/WireRead.h"

namespace Vaziza {

// Servers tell in one table what can leave the account and what is bound to it: none, one or two stacks. `complete`
// gets each, and whether it is the bound one.
template <class T, class Table, class TDescriptor>
std::vector<Ref<T>> ReadStacks(const Table& table, const Ref<const TDescriptor>& descriptor,
                               const std::function<void(T&, bool)>& complete = nullptr) {
  std::vector<Ref<T>> stacks;
  const auto metadata = ItemMetaData::Read(table.metadata());
  for (const bool isBound : {false, true}) {
    const auto amount = isBound ? table.account_bound_amount() : table.owned_amount();
    if (amount == 0) continue;
    auto item = std::make_shared<T>(descriptor, ItemStack{.IsAccountBound = isBound, .Metadata = metadata});
    item->SetCount(amount);
    item->IsStarred = isBound ? table.account_bound_starred() : table.starred();
    if constexpr (requires { table.hidden(); }) item->IsHidden = table.hidden();
    if (complete) complete(*item, isBound);
    stacks.push_back(std::move(item));
  }
  return stacks;
}

// One that can't be read costs no other: their ids go into the log together.
void LogFailures(std::string_view kind, const std::vector<std::string>& ids);
template <class Table>
void ReadEach(const flatbuffers::Vector<flatbuffers::Offset<Table>>* tables, std::string_view kind, auto&& take) {
  std::vector<std::string> failed;
  for (auto* table : Entries(tables)) {
    try {
      take(*table);
    } catch (const Error&) {
      failed.push_back(flatbuffers::GetString(table->descriptor_id()));
    }
  }
  if (!failed.empty()) LogFailures(kind, failed);
}

}  // namespace Vaziza
