/*
 * Reads from JSON what newcomers can wear and do, and makes items and outfits of it. Parsing
 * checks the IDs against the known descriptors and keeps those that are found, so IDs are all that
 * is stored; the items are made from them on request. Both parsers share the reading of
 * inventories, which also tells the descriptors what a creator may use. Outfits for the creator
 * are put together from a face, hair and clothes, each chosen by gender.
 */
#include "avatar/NewcomerItems.h"

#include <nlohmann/json.hpp>

#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "base/Json.h"
#include "core/Log.h"
#include "engine/Random.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

// What the descriptors are asked about only once: each is missed once.
template <class T>
bool IsKnown(const std::string& id, std::string_view who) {
  if (FindDescriptor<T>(id)) return true;
  Log::Warning("{}.Parse: Failed to find built-in descriptor with ID = {}", who, id);
  return false;
}

template <class T>
void AddKnown(const Json& ids, std::string_view who, std::vector<std::string>& all) {
  for (auto& id : ids) {
    const auto name = id.get<std::string>();
    // The list is searched first, so a known ID that is repeated is neither looked up nor added
    // again. The order of first mention stays.
    if (std::ranges::find(all, name) == all.end() && IsKnown<T>(name, who)) all.push_back(name);
  }
}

std::vector<ClothingEntity> ReadOutfit(const Json& items, std::string_view who) {
  std::vector<ClothingEntity> clothing;
  for (auto& item : items) {
    const auto id = GetValue<std::string>(item, "item_id");
    if (!IsKnown<ClothingDescriptor>(id, who)) continue;
    // Looking it up again can be dereferenced only because IsKnown has just found it. What can't
    // be traded is bound to the account.
    const bool isBound = !FindDescriptor<ClothingDescriptor>(id)->IsTradable;
    clothing.push_back({.DescriptorId = id, .ColorId = GetValue<int>(item, "active_palette", -1), .IsAccountBound = isBound});
  }
  return clothing;
}

// What every newcomer gets can be worn by whoever makes somebody new.
void ReadInventory(const Json& json, std::string_view inventory, std::string_view who, NewcomerItems& items) {
  AddKnown<ClothingDescriptor>(Member(json, inventory), who, items.ClothingIds);
  // Kept apart from the rest, since the descriptors have to hear of all the usual clothes, also of
  // those already listed. With a, b in the inventory and b, c as usual, ClothingIds becomes a, b,
  // c, while b, c is handed on.
  std::vector<std::string> usual;
  AddKnown<ClothingDescriptor>(Member(json, "default_inventory"), who, usual);
  for (auto& id : usual) {
    if (std::ranges::find(items.ClothingIds, id) == items.ClothingIds.end()) items.ClothingIds.push_back(id);
  }
  AddKnown<EmoteDescriptor>(Member(json, "default_emotes"), who, items.EmoteIds);
  auto& descriptors = Module::Get<IDescriptors>();
  // Moved from here, so the merge above has to come first.
  descriptors.AddForCreator(std::move(usual));
  descriptors.AddForCreator(items.EmoteIds);
}

template <class I, class D>
std::vector<Ref<I>> MakeItems(const std::vector<std::string>& ids, auto isBound) {
  std::vector<Ref<I>> items;
  for (auto& id : ids) {
    auto descriptor = FindDescriptor<D>(id);
    // Descriptors are looked up anew at each call; an ID that finds none gives no item.
    if (!descriptor) continue;
    // Has to be made before the descriptor is moved into the item.
    const ItemStack stack{.Count = 1, .IsAccountBound = isBound(*descriptor)};
    items.push_back(std::make_shared<I>(std::move(descriptor), stack));
  }
  return items;
}

}  // namespace

std::vector<Ref<ClothingItem>> NewcomerItems::Clothing() const {
  return MakeItems<ClothingItem, ClothingDescriptor>(ClothingIds, [](auto& descriptor) { return !descriptor.IsTradable; });
}

std::vector<Ref<EmoteItem>> NewcomerItems::Emotes() const {
  return MakeItems<EmoteItem, EmoteDescriptor>(EmoteIds, [](auto&) { return true; });
}

AvatarPlazaItems AvatarPlazaItems::Parse(std::string_view text) {
  constexpr std::string_view who = "AvatarPlazaItems";
  const auto json = ParseJson(text);
  AvatarPlazaItems items;
  // Outfits come before the inventory: what people wear leads ClothingIds, and the inventory adds
  // only what is not there yet.
  for (auto& outfit : Member(json, "outfits")) {
    auto& read = items.Outfits.emplace_back(ReadOutfit(Member(outfit, "outfit"), who));
    for (auto& piece : read.Clothing()) {
      const auto& id = piece.DescriptorId;
      if (std::ranges::find(items.ClothingIds, id) == items.ClothingIds.end()) items.ClothingIds.push_back(id);
    }
  }
  ReadInventory(json, "plaza_inventory", who, items);
  return items;
}

AvatarCreatorItems AvatarCreatorItems::Parse(std::string_view text) {
  constexpr std::string_view who = "AvatarCreatorItems";
  const auto json = ParseJson(text);
  AvatarCreatorItems items;
  ReadInventory(json, "creator_inventory", who, items);
  for (auto [name, parts] : {std::pair("hair", &items._hair), {"face", &items._face}, {"clothes", &items._clothes}}) {
    for (auto [gender, key] : {std::pair(Gender::Male, "male"), {Gender::Female, "female"}}) {
      // Each entry is one choice, a list of pieces worn together. Only the male and female lists
      // are filled.
      for (auto& outfit : Member(Member(json, name), key)) parts->All[size_t(gender)].push_back(ReadOutfit(outfit, who));
    }
  }
  return items;
}

std::span<const std::vector<ClothingEntity>> AvatarCreatorItems::Parts::Of(Gender gender) const {
  const auto& wanted = All[size_t(gender)];
  // With nothing for this gender the other one's choices serve. Unknown has no list of its own and
  // gets the male one. The span points into this object and must not outlive it.
  return wanted.empty() ? All[size_t(gender == Gender::Male ? Gender::Female : Gender::Male)] : wanted;
}

Outfit AvatarCreatorItems::GetDefaultOutfit(Gender gender) const {
  std::vector<ClothingEntity> worn;
  for (auto* parts : {&_face, &_hair, &_clothes}) {
    // The first choice of each part is the default; a part without any is skipped.
    if (const auto choice = parts->Of(gender); !choice.empty()) std::ranges::copy(choice[0], std::back_inserter(worn));
  }
  return worn.empty() ? Outfit::Default() : Outfit(std::move(worn));
}

Outfit AvatarCreatorItems::GetRandomOutfit(Gender gender) const {
  std::vector<ClothingEntity> worn;
  for (auto* parts : {&_face, &_hair, &_clothes}) {
    // Drawn anew for each part, so for Unknown a face from one list can meet hair from the other.
    const auto either = Engine::RandomBetween(0, 1) < 0.5f ? Gender::Female : Gender::Male;
    const auto choice = parts->Of(gender == Gender::Unknown ? either : gender);
    // One part without choices gives up the whole draw, and what was already picked is dropped.
    if (choice.empty()) return GetDefaultOutfit(gender);
    std::ranges::copy(choice[size_t(Engine::RandomIndex(choice.size()))], std::back_inserter(worn));
  }
  return Outfit(std::move(worn));
}

}  // namespace Vaziza
