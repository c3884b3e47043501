/*
 * Holds what is worn as a value whose ID is computed once, when it is made. The methods that
 * change something copy the clothes, edit the copy and construct a new outfit, so the ID follows
 * the contents. Equality compares these IDs alone, not the pieces. Pieces are matched by their
 * keys or descriptor IDs, depending on the method.
 */
#include "avatar/Outfit.h"

#include "avatar/Pet.h"
#include "core/Constants.h"
#include "core/HashBuilder.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/ItemKey.h"

namespace Vaziza {

Outfit::Outfit(std::vector<ClothingEntity> clothing, Ref<const PetEntity> pet, bool includeFallbacks)
    : _clothing(std::move(clothing)), _pet(std::move(pet)), _includeFallbacks(includeFallbacks) {
  auto hash = HashBuilder::Create().AddBool(includeFallbacks);
  // The parameter has been moved from by now; only the member still has the pieces.
  for (auto& piece : _clothing) piece.AddTo(hash);
  // Of the pet only its outfit enters the hash, so pets that are dressed alike give the same ID.
  if (_pet) _pet->Outfit.Id().AddTo(hash);
  _id = ObjectId::FromHash(hash.ToHash());
}

Outfit Outfit::FromIds(std::span<const std::string> descriptorIds, bool includeFallbacks) {
  std::vector<ClothingEntity> clothing;
  for (auto& id : descriptorIds) clothing.push_back({.DescriptorId = id});
  return Outfit(std::move(clothing), nullptr, includeFallbacks);
}

Outfit Outfit::Read(const fbs::clothing::ClothingEntityList* clothing, const fbs::character::CharacterEntity* pet) {
  return Outfit(ClothingEntity::Read(clothing), PetEntity::Read(pet));
}

const Outfit& Outfit::Default() {
  // Made at the first call and shared from then on.
  static const Outfit outfit({{.DescriptorId = "body-flesh"}});
  return outfit;
}

bool Outfit::IsEquipped(const ClothingItem& item) const {
  return std::ranges::any_of(_clothing, [&](auto& piece) {
    return piece.DescriptorId == item.DescriptorId() && piece.Key() == item.Key();
  });
}

bool Outfit::IsEquipped(const PetItem* pet) const {
  // If either is missing they match only when both are, so no pet counts as equipped exactly when
  // none walks along.
  if (!pet || !_pet) return !pet && !_pet;
  return _pet->Key() == pet->Key();
}

const ClothingEntity* Outfit::BodySize() const {
  const auto found = std::ranges::find_if(
      _clothing, [](auto& piece) { return piece.DescriptorId.starts_with(Constants::LocalBodySizeIdPrefix); });
  // Points into this outfit's own clothes and is valid only as long as it lives.
  return found == _clothing.end() ? nullptr : &*found;
}

std::vector<std::string> Outfit::DescriptorIds() const {
  std::vector<std::string> ids;
  for (auto& piece : _clothing) ids.push_back(piece.DescriptorId);
  if (!_pet) return ids;
  ids.push_back(_pet->DescriptorId);
  // The pet's outfit lists itself in the same way, behind the pet's own ID. IDs that occur twice
  // stay twice.
  for (auto& id : _pet->Outfit.DescriptorIds()) ids.push_back(std::move(id));
  return ids;
}

Outfit Outfit::WithPet(Ref<const PetEntity> pet) const { return Outfit(_clothing, std::move(pet), _includeFallbacks); }

Outfit Outfit::WithClothing(std::vector<ClothingEntity> clothing) const { return Outfit(std::move(clothing), _pet); }

Outfit Outfit::Without(const ClothingEntity& piece) const {
  std::vector<ItemKey> keys{piece.Key()};
  const auto descriptor = piece.Descriptor();
  if (descriptor && FindDescriptor<ClothingDescriptor>(descriptor->LinkedId)) {
    // The linked piece is sought under the same key with only the ID exchanged, so one that
    // differs in the rest of its key stays on.
    keys.push_back(piece.Key());
    keys.back().Id = descriptor->LinkedId;
  }
  auto clothing = _clothing;
  std::erase_if(clothing, [&](auto& worn) { return std::ranges::count(keys, worn.Key()) > 0; });
  return WithClothing(std::move(clothing));
}

Outfit Outfit::WithoutType(ClothingType type) const {
  std::vector<ClothingEntity> clothing;
  for (auto& [piece, descriptor] : WithDescriptors(_clothing)) {
    if (descriptor->ClothingType != type) clothing.push_back(piece);
  }
  return WithClothing(std::move(clothing));
}

Outfit Outfit::WithoutIds(const std::set<std::string>& descriptorIds) const {
  auto clothing = _clothing;
  std::erase_if(clothing, [&](auto& piece) { return descriptorIds.contains(piece.DescriptorId); });
  return WithClothing(std::move(clothing));
}

Outfit Outfit::PrependRequiredClothes(std::vector<ClothingEntity> clothing, std::span<const ClothingEntity> required) {
  std::vector<ClothingEntity> all;
  for (auto& piece : required) {
    const auto key = piece.Key();
    // Compared with what is worn, not with what was added before. Required a, b and worn b, c give
    // a, b, c: the worn b stays in its place and is not doubled.
    if (std::ranges::none_of(clothing, [&](auto& worn) { return worn.Key() == key; })) all.push_back(piece);
  }
  std::ranges::move(clothing, std::back_inserter(all));
  return Outfit(std::move(all));
}

Outfit PreparedForCreateUser(const Outfit& outfit, bool accountBound, bool bodyFleshAccountBound) {
  auto clothing = outfit.Clothing();
  for (auto& piece : clothing) {
    piece.IsAccountBound = piece.DescriptorId == "body-flesh" ? bodyFleshAccountBound : accountBound;
  }
  // Built anew rather than edited, so that the ID is computed from the changed pieces.
  return Outfit(std::move(clothing), outfit.Pet(), outfit.IncludeFallbacks());
}

}  // namespace Vaziza
