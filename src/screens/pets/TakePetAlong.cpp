/*
 * Offers to put a pet into the local user's outfit while that outfit has none. The conditions are
 * tested before the question, so nobody is asked in vain, and the question then runs as a task of
 * its own. After the answer the user and the inventory are looked up again, because both may have
 * changed while the popup was open.
 */
#include "screens/pets/TakePetAlong.h"

#include "avatar/Outfit.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/OutfitManager.h"
#include "l10n/Strings.h"
#include "social/User.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;

// Without an inventory this gives null, which both callers treat like a pet that is not owned.
static Ref<PetItem> FindOwned(const GameItem& pet) {
  const auto* inventory = InventoryManager::Instance();
  return inventory ? inventory->Find<PetItem>(pet.Key()) : nullptr;
}

static Task<> Ask(Ref<const GameItem> pet) {
  const bool comes = co_await UIGenericMenu::Confirm(
      {.Title = Strings::take_pet_along.Format(pet->DisplayName()),
       .Item = pet,
       .Content = Engine::Make<UI::UILabel>(Strings::who_comes_along_is_chosen_in_closet),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::yes},
                   {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline, .Text = Strings::not_now}}},
      {.CanBeQueued = true});
  const auto& user = User::Local();
  const auto owned = FindOwned(*pet);
  if (comes && owned && user && user->Outfit) {
    co_await Module::Get<OutfitManager>().SaveOutfitAsync(user->Outfit->WithPet(owned->ToEntity()));
  }
}

void OfferToTakeAlong(Ref<const GameItem> pet) {
  const auto& user = User::Local();
  const auto owned = FindOwned(*pet);
  if (!user || !user->Outfit || user->Outfit->Pet() || !owned) return;
  // The task keeps an item made from the owned pet, with amount 1, and not the one the caller
  // passed.
  Async::Run([pet = Ref<const GameItem>(owned->ToGameItem(1))] { return Ask(pet); });
}

}  // namespace Vaziza
