/*
 * Joins the pages of collections to the wardrobe's editor. A tap toggles a piece or a pet there,
 * and whether a cell is marked is asked back from that same editor, so nothing about what is worn
 * is kept here.
 */
#include "screens/closet/UIClosetCollections.h"

#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "screens/closet/Wardrobe.h"
#include "screens/inventory/UIMyItemsCollections.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

Ref<UIView> MakeClosetCollections(const Ref<Wardrobe>& wardrobe) {
  auto context = std::make_shared<CollectionContext>();
  // A bare pointer into the wardrobe. The callbacks below hold the Ref, so the signal lives as
  // long as they do.
  context->SelectionChanged = &wardrobe->Editor.Changed;
  context->OnItemTapped = [wardrobe](auto& item) {
    if (const auto* clothing = dynamic_cast<const ClothingItem*>(item.get())) wardrobe->Editor.Toggle(*clothing);
    else if (const auto* pet = dynamic_cast<const PetItem*>(item.get())) wardrobe->Editor.TogglePet(*pet);
  };
  context->IsItemSelectable = [wardrobe](auto& item) {
    const auto& editor = wardrobe->Editor;
    const auto* clothing = dynamic_cast<const ClothingItem*>(&item);
    // Without a rule in the editor every piece can be chosen. What is neither clothing nor a pet
    // never can.
    if (clothing) return !editor.IsAllowed || editor.IsAllowed(*clothing->Descriptor());
    return item.Type() == ItemType::Pet && editor.HasPets;
  };
  context->IsItemSelected = [wardrobe](auto& item) {
    const auto* clothing = dynamic_cast<const ClothingItem*>(&item);
    const auto* pet = dynamic_cast<const PetItem*>(&item);
    return (clothing && wardrobe->Editor.IsWorn(*clothing)) || (pet && wardrobe->Editor.IsWorn(*pet));
  };
  auto view = UINavigationController::InstantiateView(UIMyItemsCollections::Instantiate(std::move(context)));
  view->Q<UINavigationController>()->IgnoreSafeArea = true;
  return view;
}

}  // namespace Vaziza::UI
