/*
 * Dresses and undresses outfits by the rules of what can be worn together. Equip holds these
 * rules: it walks over the worn pieces, drops what the new one displaces and puts it in front. The
 * functions around it add linked pieces, colours and checks, and return none where the request
 * can't be met. EquipOutfit starts from a wanted outfit instead, keeps what the user may wear and
 * fills gaps from what is worn now or owned. The order of the pieces is the order of drawing, so
 * each step has to preserve it.
 */
#include "avatar/OutfitUtils.h"

#include "avatar/Pet.h"
#include "core/Log.h"
#include "items/ClothingItem.h"
#include "items/ClothingPaletteMap.h"
#include "items/IInventoryManager.h"
#include "social/User.h"

namespace Vaziza {

namespace {

constexpr int MaxStacked = 7;  // pieces of a kind, besides the new one

std::optional<ClothingEntity> FindOwned(ColorId color, const std::function<bool(ClothingType)>& condition) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto items = inventory ? inventory->Items() : nullptr;
  // Without an inventory or a list in it, an empty one is searched and nothing is found. Otherwise
  // the first match in the inventory's order is taken.
  for (auto& item : items ? *items : IInventoryManager::ItemList()) {
    auto* clothing = dynamic_cast<const ClothingItem*>(item.get());
    if (clothing && condition(clothing->Descriptor()->ClothingType)) return ClothingEntity::Of(*clothing, color);
  }
  return std::nullopt;
}

std::optional<ClothingEntity> FindOwned(ClothingType type) {
  return FindOwned(ColorId::NotChosen, [type](ClothingType owned) { return owned == type; });
}

// Without what is linked to the piece.
Outfit Equip(const Outfit& outfit, const ClothingEntity& piece, ClothingType type, bool allowNaked) {
  std::vector<ClothingEntity> kept;  // the frontmost first
  int stacked = 0;
  auto worn = WithDescriptors(outfit.Clothing());
  // From the front to the back, so that a full stack loses its rearmost pieces. With eight of a
  // stackable type worn, the seven in front stay and the new one makes eight again.
  std::ranges::reverse(worn);
  for (auto& [old, descriptor] : worn) {
    const auto oldType = descriptor->ClothingType;
    if (oldType == type && type != ClothingType::Body) {
      // The same descriptor never stays: putting a piece on again replaces the old one and brings
      // it to the front. A type that can't be stacked keeps none of its kind.
      const bool stays = old.DescriptorId != piece.DescriptorId && IsStackable(type) && stacked < MaxStacked;
      if (stays) kept.push_back(old);
      stacked += stays;
      continue;
    }
    const bool isHalf = IsTop(type) || IsBottom(type);
    // Tops of different types exclude each other too, and so do bottoms; the same type was dealt
    // with above.
    if ((IsTop(type) && IsTop(oldType)) || (IsBottom(type) && IsBottom(oldType))) continue;
    if (IsFullBody(type) && (IsFullBody(oldType) || IsTop(oldType) || IsBottom(oldType))) continue;
    if (!isHalf || !IsFullBody(oldType)) {
      kept.push_back(old);
      continue;
    }
    if (allowNaked) continue;
    // A half takes the place of something that covered the whole body, so the other half would be
    // bare. If a top replaces a dress, an owned bottom is put where the dress was, in its colour;
    // if none is owned, that half stays uncovered.
    if (auto otherHalf = FindOwned(old.ColorId, IsTop(type) ? IsBottom : IsTop)) kept.push_back(std::move(*otherHalf));
    else Log::Warning("Failed to find a default {} for outfit", IsTop(type) ? "bottom" : "top");
  }
  std::ranges::reverse(kept);
  kept.push_back(piece);
  return outfit.WithClothing(std::move(kept));
}

}  // namespace

std::optional<Outfit> TryEquipItem(const Outfit& outfit, const ClothingEntity& piece, bool allowNaked) {
  const auto descriptor = piece.Descriptor();
  if (!descriptor) return std::nullopt;
  // The piece goes on first and its linked one second, so the linked one ends up in front and
  // follows the same rules of displacement.
  auto dressed = Equip(outfit, piece, descriptor->ClothingType, allowNaked);
  ClothingEntity linked = piece;
  linked.DescriptorId = descriptor->LinkedId;
  linked.StyleIndex = 0;
  // A piece that links to itself, or to something unknown, is worn alone.
  const auto linkedDescriptor = linked.DescriptorId == piece.DescriptorId ? nullptr : linked.Descriptor();
  if (!linkedDescriptor) return dressed;
  return Equip(dressed, linked, linkedDescriptor->ClothingType, false);
}

std::optional<Outfit> TryEquipItem(const Outfit& outfit, const GameItem& item, uint32_t style) {
  auto piece = ClothingEntity::Of(item, style);
  if (const auto descriptor = piece.Descriptor()) {
    piece.ColorId = ColorsThatStay(outfit.Clothing()).GetColor(descriptor->ClothingType, piece.ColorId);
  }
  return TryEquipItem(outfit, piece);
}

std::optional<Outfit> TryUnequipItem(const Outfit& outfit, const ClothingEntity& piece, bool force) {
  const auto descriptor = piece.Descriptor();
  // Forcing overrides only the rule about what may be taken off; an unknown piece is refused
  // either way.
  if (!descriptor || (!force && !IsDeselectable(descriptor->ClothingType))) return std::nullopt;
  return outfit.Without(piece);
}

std::optional<Outfit> TryPlaceItemInFrontOfItem(const Outfit& outfit, const ClothingEntity& piece,
                                                const ClothingEntity* other) {
  auto clothing = outfit.Clothing();
  const auto placed = std::ranges::find(clothing, piece);
  if (placed == clothing.end()) return std::nullopt;
  clothing.erase(placed);
  // Sought only after the erasing, which invalidates earlier iterators. With a, b, c, placing a in
  // front of b gives b, a, c. Without another piece it goes to the very front.
  auto place = clothing.end();
  if (other) {
    place = std::ranges::find(clothing, *other);
    if (place == clothing.end()) return std::nullopt;
    ++place;
  }
  clothing.insert(place, piece);
  return outfit.WithClothing(std::move(clothing));
}

std::optional<Outfit> TryPlaceItemBehindAll(const Outfit& outfit, const ClothingEntity& piece) {
  const ClothingEntity* below = nullptr;
  for (auto& worn : outfit.Clothing()) {
    const auto descriptor = worn.Descriptor();
    // Pieces at the back that need no ownership, such as a body, have to stay behind everything
    // else. The search ends at the first other piece, at an unknown one or at the piece itself;
    // the last one passed is what it is put in front of.
    if (worn == piece || !descriptor || descriptor->RequiresOwnership) break;
    below = &worn;
  }
  if (below) return TryPlaceItemInFrontOfItem(outfit, piece, below);
  auto clothing = outfit.Clothing();
  const auto placed = std::ranges::find(clothing, piece);
  if (placed == clothing.end()) return std::nullopt;
  // Nothing has to stay behind it, so it goes to the very back and the others move up: a, b, c
  // with c placed gives c, a, b.
  std::rotate(clothing.begin(), placed, placed + 1);
  return outfit.WithClothing(std::move(clothing));
}

Outfit OutfitWithBody(const Ref<const Outfit>& outfit) {
  if (!outfit) return Outfit::Default();
  return outfit->Clothing().empty() ? Outfit::Default().WithPet(outfit->Pet()) : *outfit;
}

Outfit EquipOutfitOneByOne(const Outfit& pieces, const Outfit& outfit) {
  auto dressed = outfit;
  // A piece that can't be put on leaves the outfit as it was, and the next one is tried.
  for (auto& piece : pieces.Clothing()) dressed = TryEquipItem(dressed, piece).value_or(dressed);
  return pieces.Pet() ? dressed.WithPet(pieces.Pet()) : dressed;
}

Outfit EquipOutfit(const Outfit& chosen) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto& user = User::Local();
  const auto worn = user && user->Outfit ? *user->Outfit : Outfit();
  const auto current = WithDescriptors(worn.Clothing());
  auto has = [&](const ItemKey& key) { return inventory && inventory->HasItem(key); };

  std::vector<ClothingEntity> valid;
  std::vector<ClothingType> missing;
  for (auto& [piece, descriptor] : WithDescriptors(chosen.Clothing())) {
    const auto type = descriptor->ClothingType;
    if (!descriptor->RequiresOwnership || has(piece.Key())) {
      valid.push_back(piece);
      continue;
    }
    // What the user doesn't own is replaced by what is worn of the same type, at the same place in
    // the order. Types without such a replacement are remembered for later.
    const auto same =
        std::ranges::find(current, type, [](auto& old) { return old.Descriptor->ClothingType; });
    if (same != current.end()) valid.push_back(same->Entity);
    else missing.push_back(type);
  }
  const auto& pet = chosen.Pet();
  // The pet that already walks along may stay even if the inventory doesn't list it.
  const bool hasPet = pet && (has(pet->Key()) || (worn.Pet() && worn.Pet()->Id == pet->Id));
  Outfit outfit(std::move(valid), hasPet ? pet : nullptr);
  if (missing.empty()) return outfit;

  // What covers the body otherwise.
  std::optional<ClothingEntity> top, bottom, fullBody;
  for (auto& [piece, descriptor] : current) {
    // Later pieces overwrite earlier ones, so the frontmost of each kind is remembered.
    if (IsTop(descriptor->ClothingType)) top = piece;
    if (IsBottom(descriptor->ClothingType)) bottom = piece;
    if (IsFullBody(descriptor->ClothingType)) fullBody = piece;
  }
  if (!top) top = FindOwned(ClothingType::Shirt);
  if (!bottom) bottom = FindOwned(ClothingType::Pants);
  auto putOn = [&](const std::optional<ClothingEntity>& piece) {
    if (piece) outfit = TryEquipItem(outfit, *piece).value_or(outfit);
  };
  for (auto type : missing) {
    // Only what covers the body has to be filled in; a missing piece of another type is left off.
    if (!IsTop(type) && !IsBottom(type) && !IsFullBody(type)) continue;
    // Something worn over the whole body wins, and putting it on displaces chosen tops and
    // bottoms. Otherwise a missing top brings back a top, a missing bottom a bottom, and a missing
    // full body both.
    if (fullBody) {
      putOn(fullBody);
      continue;
    }
    if (!IsBottom(type)) putOn(top);
    if (!IsTop(type)) putOn(bottom);
  }
  return outfit;
}

}  // namespace Vaziza
