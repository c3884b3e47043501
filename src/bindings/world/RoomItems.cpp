/*
 * Makes furniture and pets as items that scripts can pass on, and answers questions about them.
 * Three constructors lead to one GameItem type: furniture keeps its stack id in the metadata and a
 * pet keeps it in PetInfo, so the getters have to look in both places. Equality goes by the key of
 * the item and not by the object.
 */
#include "avatar/CharacterOutfit.h"
#include "avatar/Pet.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using RoomItem = Ref<GameItem>;

RoomItem MakeFurniture(std::string id, bool isAccountBound, Ref<const ItemMetaData> metadata = nullptr) {
  return std::make_shared<GameItem>(GameItem{.Id = std::move(id),
                                             .Type = GameItemType::Furniture,
                                             .IsAccountBound = isAccountBound,
                                             .Metadata = std::move(metadata)});
}

RoomItem MakeNumbered(std::string id, bool isAccountBound, std::string stackId, int number) {
  // Number 0 means an item without a number: the stack id is dropped and no metadata is made. With
  // "s" and 0 the stackId reads as an empty text, with "s" and 7 the metadata carries both.
  if (number == 0) return MakeFurniture(std::move(id), isAccountBound);
  const ItemMetaData metadata{.NFIItemData = NFIItemMetadata{std::move(stackId), number}};
  return MakeFurniture(std::move(id), isAccountBound, std::make_shared<const ItemMetaData>(metadata));
}

RoomItem MakePet(std::string id, bool isAccountBound, std::string stackId, std::optional<Ref<CharacterOutfit>> outfit) {
  auto info = std::make_shared<PetInfo>();
  info->Name = "pet";
  info->StackId = std::move(stackId);
  // A missing outfit and a null one are treated alike: the pet wears the clothing of the default
  // outfit.
  info->Equipped = (outfit && *outfit ? (*outfit)->Outfit : Outfit::Default()).Clothing();
  return std::make_shared<GameItem>(GameItem{.Id = std::move(id),
                                             .Type = GameItemType::Pet,
                                             .IsAccountBound = isAccountBound,
                                             .PetInfo = std::move(info)});
}

OrNil<std::string> StackIdOf(GameItem& self) {
  // The metadata goes first, but only if its stack id is not empty; otherwise a pet's own is
  // taken, even an empty one.
  if (self.Metadata && !self.Metadata->StackId().empty()) return self.Metadata->StackId();
  if (self.PetInfo) return self.PetInfo->StackId;
  // Here neither place had an answer. Metadata without a stack id gives nil, while an item with no
  // metadata at all gives an empty text.
  return self.Metadata ? OrNil<std::string>() : OrNil<std::string>("");
}

Ref<CharacterOutfit> OutfitOf(GameItem& self) {
  // Furniture has no outfit, so scripts get nil for it.
  if (self.Type != GameItemType::Pet) return nullptr;
  // The outfit is built on the parent of the pet's kind if there is one. An unknown kind, or one
  // without a parent, uses the item's own id.
  const auto kind = FindDescriptor<CharacterDescriptor>(self.Id);
  const PetInfo newborn;  // nothing is known of one that nobody has named or dressed yet
  return std::make_shared<CharacterOutfit>(CharacterOutfit{(self.PetInfo ? *self.PetInfo : newborn).Outfit(),
                                                           kind && !kind->ParentId.empty() ? kind->ParentId : self.Id});
}

// Two nulls are equal and a null never equals an item. The null tests must stay ahead of Key,
// since the operator may be given null on either side.
bool AreEqual(GameItem* a, GameItem* b) { return a == b || (a && b && a->Key() == b->Key()); }

// A piece of furniture or a pet of somebody's, for a place of theirs.
const Bound item = Bind<GameItem>("RoomAssetItem")
    .New<[](std::string id, bool isBound) { return MakeFurniture(std::move(id), isBound); }, &MakePet, &MakeNumbered>()
    .Getter<"id", &GameItem::Id>().Getter<"amount", &GameItem::Amount>()
    .Getter<"isAccountBound", &GameItem::IsAccountBound>()
    .Getter<"stackId", &StackIdOf>().Getter<"characterOutfit", &OutfitOf>()
    .Method<"Equals", [](GameItem& self, GameItem* other) { return AreEqual(&self, other); }>()
    .Operator<"__eq", &AreEqual>()
    .Text<[](GameItem&) { return "Vaziza.RoomAssetItem"; }>();

}  // namespace

}  // namespace Vaziza::Lua
