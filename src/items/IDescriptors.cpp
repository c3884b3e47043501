/*
 * Stores the descriptors that come along with server messages and follows the links between them.
 * Messages repeat descriptors often, so Remember checks by id first and parses only what is new,
 * changed or has missing links. What it read goes to IDescriptors in one update.
 */
#include "items/IDescriptors.h"

#include "items/DescriptorReader.h"
#include "items/GameItem.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"

namespace Vaziza {

void ThrowMissingDescriptor(std::string_view id) { throw MissingDescriptorException(std::string(id)); }

// The descriptor itself is not in the list: A linked to B, B to C and C to A gives B and C. One
// missing link makes the whole answer none, while no links give an empty list.
std::optional<IDescriptors::List> FindLinkedDescriptors(const ItemDescriptor& descriptor) {
  IDescriptors::List linked;
  std::set<std::string> seen{descriptor.Id};  // links may lead in a circle
  for (auto* last = &descriptor; !last->LinkedId.empty() && seen.insert(last->LinkedId).second;) {
    linked.push_back(FindDescriptor<ItemDescriptor>(last->LinkedId));
    if (!linked.back()) return std::nullopt;
    // Points into an object that the list owns, so it stays valid when the list grows.
    last = linked.back().get();
  }
  return linked;
}

// Unlike FindLinkedDescriptors this starts with the descriptor itself and loads what is missing: A
// linked to B and B to A gives A and B. The id is taken by value because it must outlive each
// suspension.
Task<IDescriptors::List> LoadWithLinked(std::string id) {
  IDescriptors::List all;
  std::set<std::string> seen;
  do {
    seen.insert(id);
    all.push_back(co_await LoadDescriptor<ItemDescriptor>(id));
    id = all.back()->LinkedId;
  } while (!id.empty() && !seen.contains(id));
  co_return all;
}

bool IsFree(const ItemDescriptor& descriptor) {
  if (descriptor.Rarity == ItemRarity::None) return true;
  auto* descriptors = Module::TryGet<IDescriptors>();
  return descriptors && descriptors->IsForCreator(descriptor.Id);
}

namespace {

// Reads nothing that is here, unless a newer one may have come or something that is linked to it is not here.
bool ShouldRead(const IDescriptors& descriptors, std::string_view id) {
  const auto known = descriptors.Find(id);
  if (!known || descriptors.StateOf(id) == DescriptorState::Changed) return true;
  const auto linked = FindLinkedDescriptors(*known);
  return !linked || std::ranges::any_of(*linked, [&](auto& descriptor) {
    return descriptors.StateOf(descriptor->Id) == DescriptorState::Changed;
  });
}

void Remember(const auto* tables, auto&& entriesOf) {
  auto* descriptors = Module::TryGet<IDescriptors>();
  if (!descriptors) return;
  IDescriptors::List read;
  auto take = [&](const auto& table) {
    const auto id = DescriptorIdOf(table);
    // No id means a kind that can't be read, so it is left out.
    if (id.empty() || !ShouldRead(*descriptors, id)) return;
    Guarded([&] {
      if (auto descriptor = ReadDescriptor(table)) read.push_back(std::move(descriptor));
    });
  };
  entriesOf(tables, [&](const auto& table) {
    take(table);
    // Dependencies are taken one level deep, those of a dependency are not followed.
    for (auto* dependency : Entries(table.dependencies())) take(*dependency);
  });
  if (!read.empty()) descriptors->Update(std::move(read));
}

}  // namespace

void RememberDescriptors(const WireDescriptors* descriptors) {
  Remember(descriptors, [](auto* tables, auto&& take) {
    for (auto* table : Entries(tables)) take(*table);
  });
}

void RememberDescriptors(const fbs::item::GameItem& item) {
  Remember(&item, [](auto* table, auto&& take) { take(*table); });
}

}  // namespace Vaziza
