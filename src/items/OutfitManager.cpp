/*
 * Sends the worn outfit and the kept ones to the servers, and brings the local user and the
 * inventory in line with the answer about the worn one. A colour check ends in SaveOutfitAsync if
 * ReplaceInvalidColors had something to replace, so a corrected outfit goes the same way as one
 * that is saved directly. The worn outfit is a const object behind a shared pointer: comparing the
 * pointers before and after a wait tells whether another one came meanwhile. Kept outfits are not
 * stored here; adding and removing them announces a signal instead.
 */
#include "items/OutfitManager.h"

#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "net/LookAnew.h"
#include "net/WireRead.h"
#include "shop/IPremiumManager.h"
#include "shop/ShopSignals.h"
#include "social/User.h"
#include "social/UserManager.h"

namespace Vaziza {

MODULE_CLASS(OutfitManager)

namespace user = fbs::networking::socket::user;

std::optional<Outfit> ReplaceInvalidColors(const Outfit& outfit, bool allowPremium) {
  const auto* characters = Module::TryGet<ICharacterManager>();
  const auto skeleton = characters ? characters->HumanoidSkeleton() : nullptr;
  // Without a skeleton no colour can be judged, so the outfit counts as unchanged and is not
  // saved.
  if (!skeleton) return std::nullopt;
  auto clothing = outfit.Clothing();
  for (auto& piece : clothing) {
    const bool isKnown = piece.Descriptor() != nullptr;
    if (isKnown && !skeleton->IsValidColor(piece.DescriptorId, piece.ColorId, allowPremium)) {
      piece.ColorId = ColorId::Default;
    }
  }
  // A piece that already had the default colour stays equal, so even if the skeleton rejects that
  // colour there is nothing to save.
  if (clothing == outfit.Clothing()) return std::nullopt;
  return outfit.WithClothing(std::move(clothing));
}

// The check that may be running uses this module again after its waits, so it must not outlive it.
void OutfitManager::Unload() { AsyncContext::Cancel(_validating); }

bool OutfitManager::AllowPremiumColors() const {
  const auto* premium = Module::TryGet<IPremiumManager>();
  return premium && premium->IsSubscriptionActiveOrPending() &&
         premium->HasFeature(fbs::shop::AnySubscriptionFeature::SubscriptionAvatarColors);
}

// The user's profile has what they wear.
static Task<> LookAtOwnOutfit() {
  const auto user = User::Local();
  if (!user) co_return;
  const auto before = user->Outfit;
  co_await Module::Get<UserManager>().GetUserProfileAsync(user->Id);
  // The user may no longer be the local one after the wait. The same pointer as before means that
  // no other outfit came, so the inventory has nothing to change.
  if (!user->IsLocal() || !user->Outfit || user->Outfit == before) co_return;
  if (auto* inventory = InventoryManager::Instance()) inventory->ChangeOutfit(before.get(), *user->Outfit);
}

Task<> OutfitManager::SaveOutfitAsync(Outfit outfit) {
  return _changes.InTurn("worn", [this, outfit = std::move(outfit)]() -> Task<> {
    WireBuilder builder;
    const auto clothing = outfit.Serialize(builder);
    auto request = user::CreateSetUserOutfitRequest(builder, clothing, PetEntity::Serialize(outfit.Pet(), builder));
    auto change = _session->Send<user::SetUserOutfitResponse>(std::move(builder), request);
    const auto response = co_await OrLookAnew(_changes, std::move(change), LookAtOwnOutfit);
    // Servers may correct it.
    const Outfit worn = response->outfit() ? Outfit(ClothingEntity::Read(response->outfit()), outfit.Pet()) : outfit;
    // Asked for only after the wait, since whoever was signed in when this was sent may be gone.
    const auto user = User::Local();
    if (!user) co_return;
    // The inventory is given the old outfit and the new one, so this comes before UpdateOutfit,
    // which replaces the old one.
    if (auto* inventory = InventoryManager::Instance()) inventory->ChangeOutfit(user->Outfit.get(), worn);
    user->UpdateOutfit(std::make_shared<const Outfit>(worn));
  });
}

void OutfitManager::ValidateLocalUserOutfit() {
  AsyncContext::Cancel(_validating);
  _validating = Async::Run([this]() -> Task<> {
    const auto validate = [this]() -> Task<> {
      const auto user = User::Local();
      const auto outfit = user ? user->Outfit : nullptr;
      if (!outfit) co_return;
      // ReplaceInvalidColors leaves pieces without a descriptor alone, so the descriptors have to
      // be there before it looks.
      co_await LoadDescriptors<ItemDescriptor>(outfit->DescriptorIds());
      auto replaced = ReplaceInvalidColors(*outfit, AllowPremiumColors());
      // Loading takes time. If the user has changed clothes by then, saving this corrected copy
      // would put the former outfit back on.
      if (replaced && user->Outfit == outfit) co_await SaveOutfitAsync(std::move(*replaced));
    };
    co_await InBackground("OutfitManager.ValidateLocalUserOutfit", validate());
  });
}

ColorId OutfitManager::GetColorForCurrentOutfit(ClothingType type) const {
  const auto& user = User::Local();
  if (!user || !user->Outfit) return ColorId::NotChosen;
  for (auto& [piece, descriptor] : WithDescriptors(user->Outfit->Clothing())) {
    if (descriptor->ClothingType == type) return piece.ColorId;
  }
  // A worn piece can have this colour too, so the result alone does not tell that there is no such
  // piece.
  return ColorId::Default;
}

Task<std::vector<SavedOutfit>> OutfitManager::GetOutfitsAsync() {
  WireBuilder builder;
  auto request = user::CreateGetSavedOutfitsRequest(builder);
  const auto response = co_await _session->Send<user::GetSavedOutfitsResponse>(std::move(builder), request);
  std::vector<SavedOutfit> outfits;
  for (auto* table : Entries(response->saved_outfits())) outfits.push_back(SavedOutfit::Read(*table));
  co_return outfits;
}

Task<> OutfitManager::AddSavedOutfitAsync(Outfit outfit) {
  return _changes.Once("add " + outfit.Id().ToString(), [this, outfit]() -> Task<> {
    WireBuilder builder;
    const auto clothing = outfit.Serialize(builder);
    auto request = user::CreateAddSavedOutfitRequest(builder, clothing, PetEntity::Serialize(outfit.Pet(), builder));
    const Connection end([] { Signal::Announce(Signals::SavedOutfitsChanged{}); });  // perhaps, if no answer comes
    co_await _session->Send<user::AddSavedOutfitResponse>(std::move(builder), request);
  });
}

Task<> OutfitManager::RemoveSavedOutfitAsync(std::string id) {
  return _changes.Once("remove " + id, [this, id]() -> Task<> {
    WireBuilder builder;
    auto request = user::CreateRemoveSavedOutfitRequest(builder, builder.Text(id));
    // Runs when the coroutine is left, by an exception too: the servers may have removed the
    // outfit although their answer got lost.
    const Connection end([] { Signal::Announce(Signals::SavedOutfitsChanged{}); });
    co_await _session->Send<user::RemoveSavedOutfitResponse>(std::move(builder), request);
  });
}

Task<SavedOutfit> OutfitManager::UpdateSavedOutfitAsync(SavedOutfit outfit) {
  return _changes.InTurn("saved " + outfit.Id, [this, outfit]() -> Task<SavedOutfit> {
    WireBuilder builder;
    auto request = user::CreateUpdateSavedOutfitRequest(builder, outfit.Serialize(builder));
    const auto response = co_await _session->Send<user::UpdateSavedOutfitResponse>(std::move(builder), request);
    // The result is what the servers made of the outfit, which may differ from what was sent.
    co_return SavedOutfit::Read(Needed(response->saved_outfit()));
  });
}

}  // namespace Vaziza
