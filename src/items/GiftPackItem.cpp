/*
 * Makes a descriptor for a gift pack from the item itself, with its id in capitals as the name.
 */
#include "items/GiftPackItem.h"

#include "items/GameItem.h"

namespace Vaziza {

Ref<const GiftPackDescriptor> GiftPackDescriptor::Of(const GameItem& item) {
  auto pack = std::make_shared<GiftPackDescriptor>();
  pack->Id = item.Id;
  pack->Name = ToUpper(item.Id);
  pack->Rarity = item.Rarity;
  pack->IsTradable = item.IsTradable();
  return pack;
}

}  // namespace Vaziza
