/*
 * Turns the descriptor tables that arrive as a FlatBuffers union into ItemDescriptor objects, or
 * takes just the id out of one. ReadDescriptor picks the reader by the union's type tag, since the
 * table itself comes as an untyped pointer. DescriptorIdOf parses nothing else, so callers can
 * look up whether a descriptor is already here before they pay for a full read.
 */
#include "items/DescriptorReader.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "items/CollectibleItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/ProfileBackground.h"
#include "items/SetDescriptor.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

using enum fbs::item::GameItemDescriptorType;

// The tag must belong to the table: the casts check nothing, so a wrong pair would read one layout
// as another.
Ref<const ItemDescriptor> ReadDescriptor(fbs::item::GameItemDescriptorType type, const void* table) {
  if (!table) return nullptr;
  switch (type) {
    case profileBackground_ProfileBackground:
      return ProfileBackground::Read(static_cast<const fbs::profileBackground::ProfileBackground*>(table));
    case container_Container: return Container::Read(*static_cast<const fbs::container::Container*>(table));
    case clothing_ClothingDescriptor:
      return ClothingDescriptor::Read(*static_cast<const fbs::clothing::ClothingDescriptor*>(table));
    case furniture_FurnitureDescriptor:
      return FurnitureDescriptor::Read(*static_cast<const fbs::furniture::FurnitureDescriptor*>(table));
    case emote_EmoteDescriptor: return EmoteDescriptor::Read(*static_cast<const fbs::emote::EmoteDescriptor*>(table));
    case item_CustomCurrencyDescriptor:
      return CurrencyDescriptor::Read(*static_cast<const fbs::item::CustomCurrencyDescriptor*>(table));
    case character_CharacterDescriptor:
      return CharacterDescriptor::Read(*static_cast<const fbs::character::CharacterDescriptor*>(table));
    case event_Collectible: return CollectibleDescriptor::Read(*static_cast<const fbs::events::Collectible*>(table));
    case set_SetDescriptor: return SetDescriptor::Read(*static_cast<const fbs::set::SetDescriptor*>(table));
    // A tag without a case gives none rather than an error, so a new kind needs its own case here.
    default: return nullptr;
  }
}

std::string_view DescriptorIdOf(fbs::item::GameItemDescriptorType type, const void* table) {
  // A tag above MAX is of a kind that the schema built in here lacks, so nothing is assumed about
  // its fields.
  if (!table || type == NONE || type > fbs::item::GameItemDescriptorType::MAX) return {};
  // The id is the first field of all of them.
  constexpr auto field = fbs::clothing::ClothingDescriptor::VT_ID;
  // The slot of the clothing table serves for each kind, so a kind whose id were not its first
  // field would give a wrong one. GetPointer gives null if the field was left out.
  const auto* id = static_cast<const flatbuffers::Table*>(table)->GetPointer<const flatbuffers::String*>(field);
  return id ? id->string_view() : std::string_view();
}

}  // namespace Vaziza
