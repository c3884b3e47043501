/*
 * Reads containers, the user's stacks of them and the odds of their content from the wire.
 * ContainerDetails::Read ties these together: it takes the odds from GameItemProbability::Read and
 * the user's stack from ContainerItem::Read. The latter first settles on one Container, which it
 * then hands to ReadStacks for the stacks.
 */
#include "items/Container.h"

#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/StackReader.h"
#include "net/WireRead.h"

namespace Vaziza {

Ref<const Container> Container::Read(const fbs::container::Container& table) {
  using flatbuffers::GetString;
  auto container = std::make_shared<Container>();
  container->Id = GetString(table.id());
  container->SetMetadata(table.descriptor());
  container->ContainerType = table.type();
  container->ImageUrl = GetString(table.image_url());
  container->ThumbnailUrl = GetString(table.thumbnail_url());
  container->AutoUse = table.auto_use();
  return container;
}

std::vector<Ref<ContainerItem>> ContainerItem::Read(const fbs::container::ContainerItem& table) {
  // A table that brings its container is read in place; otherwise the descriptor is looked up by
  // its id.
  const auto descriptor = table.container() ? Container::Read(*table.container())
                                            : GetDescriptor<Container>(flatbuffers::GetString(table.descriptor_id()));
  return ReadStacks<ContainerItem>(table, descriptor);
}

Ref<ContainerItem> ContainerItem::WithAmount(int32_t amount) const {
  auto copy = std::make_shared<ContainerItem>(Descriptor(), ItemStack{amount, IsAccountBound(), Metadata()});
  // ItemStack does not carry this flag, so without this line the copy would lose it.
  copy->IsHidden = IsHidden;
  return copy;
}

std::vector<GameItemProbability> GameItemProbability::Read(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItemProbability>>* tables) {
  std::vector<GameItemProbability> items;
  for (auto* table : Entries(tables)) {
    // An entry without an item is dropped; the odds of the others stay as they were sent and are
    // not rescaled.
    if (!table->item()) continue;
    items.push_back({GameItem::Read(*table->item()), table->probability(), table->denominator()});
  }
  return items;
}

std::optional<ContainerDetails> ContainerDetails::Read(const fbs::container::ContainerDetails* table) {
  if (!table) return std::nullopt;
  ContainerDetails details{GameItemProbability::Read(table->container_items()), nullptr};
  const auto owned = table->item() ? ContainerItem::Read(*table->item()) : std::vector<Ref<ContainerItem>>();
  if (!owned.empty()) details.Owned = owned.back();  // bound to the account, if there are two
  return details;
}

}  // namespace Vaziza
