/*
 * Keeps a list of chosen pieces in the order in which they were added, and turns them into
 * entities and items for the rest of the program. Pieces read from data are added like those from
 * scripts, and duplicates are kept.
 */
#include "avatar/ClothingCollection.h"

#include "items/ClothingItem.h"

namespace Vaziza {

ClothingEntity CharacterClothing::ToEntity() const {
  // No choice (-1) becomes the default colour, 0. A negative style becomes 0 before the cast,
  // since -1 would turn into 4294967295.
  return {.DescriptorId = DescriptorId,
          .ColorId = ColorId == -1 ? ColorId::Default : Vaziza::ColorId(ColorId),
          .StyleIndex = uint32_t(std::max(StyleIndex, 0))};
}

void CharacterClothing::ReadFields(Engine::DataReader& fields) { fields.Read("Id, Color, Style", DescriptorId, ColorId, StyleIndex); }

void ClothingCollection::ReadFields(Engine::DataReader& fields) {
  std::vector<CharacterClothing> items;
  fields.Read("_items", items);
  for (auto& item : items) Add(std::make_shared<CharacterClothing>(std::move(item)));
}

std::vector<Ref<ClothingItem>> ClothingCollection::Items() const {
  std::vector<Ref<ClothingItem>> items;
  for (auto& piece : _items) {
    // Pieces without a descriptor are skipped, so an index into this result may differ from one
    // into _items.
    if (const auto descriptor = piece->ToEntity().Descriptor()) items.push_back(std::make_shared<ClothingItem>(descriptor));
  }
  return items;
}

int ClothingCollection::IndexOf(std::string_view descriptorId) const {
  const auto found = std::ranges::find(_items, descriptorId, [](auto& piece) { return std::string_view(piece->DescriptorId); });
  return found == _items.end() ? -1 : int(found - _items.begin());
}

bool ClothingCollection::Remove(std::string_view descriptorId) {
  const int index = IndexOf(descriptorId);
  if (index >= 0) RemoveAt(index);
  return index >= 0;
}

void ClothingCollection::RemoveAt(int index) {
  // Checked first, because erasing outside the vector is undefined.
  if (index < 0 || index >= std::ssize(_items)) throw Error("there is no such piece");
  _items.erase(_items.begin() + index);
}

}  // namespace Vaziza
