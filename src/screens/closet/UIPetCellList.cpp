/*
 * Lists the user's pets in the closet's grid and offers to edit the look of the worn one.
 * UpdatePets gathers the pets that aren't hidden and pass the filter into _pets, from which the
 * provider binds cells by index. Taps go to the editor, whose change signal brings the marks and
 * the edit button up to date through UpdateWorn.
 */
#include "screens/closet/UIPetCellList.h"

#include "avatar/Pet.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/OwnedItems.h"
#include "l10n/strings/screens/closet.h"
#include "screens/closet/UIItemCellList.h"
#include "screens/closet/Wardrobe.h"
#include "shop/ShopSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPetCell, UIView)
VIEW_CLASS(UIPetCellList, UIView)

void UIPetCell::BindPet(const Ref<PetItem>& pet, const Ref<Wardrobe>& wardrobe) {
  LoadItemImage(*_image, *pet->ToGameItem(1));
  const auto name = pet->Info ? pet->Info->DisplayName() : "";
  // A pet without info or with an empty display name is shown under the name of its item.
  _name->SetEmojiPrelocalizedText(name.empty() ? pet->Name() : name);
  _nft->SetDisplay(pet->IsNFT());
  SetRarityClass(*this, pet->Rarity());
  SetCheckedPseudoState(wardrobe->Editor.IsWorn(*pet));
  // The handlers hold their own references to pet and wardrobe, so they stay valid when _pets is
  // replaced.
  BindPress(*this, [=] { wardrobe->Editor.TogglePet(*pet); },
            {.onLongPress = [=] { ShowItemInfo({.Mode = ItemInfoMode::Closet, .Item = pet->ToGameItem(1)}); }});
}

Ref<UIPetCellList> UIPetCellList::Instantiate(Ref<Wardrobe> wardrobe) {
  auto list = UIView::Instantiate<UIPetCellList>();
  auto* self = list.get();
  self->_wardrobe = std::move(wardrobe);
  self->_petGrid->SetCellLayout(MakeClosetLayout());
  class Provider final : public UICollectionProvider {
   public:
    // The provider refers to the list rather than copying, so it reads whatever _pets holds at the
    // time of binding.
    explicit Provider(UIPetCellList& list) : _list(list) {}
    Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIPetCell>(); }
    void BindCell(UIView& cell, int index) override {
      static_cast<UIPetCell&>(cell).BindPet(_list._pets.at(size_t(index)), _list._wardrobe);
    }
    Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

   private:
    UIPetCellList& _list;
  };
  self->_petGrid->SetProvider(std::make_shared<Provider>(*self));
  // A plain pointer is enough, as the button belongs to the list; a counted one would make the
  // list keep itself alive.
  BindPress(*self->_editPetLookButton, [self] {
    // The pet is looked up at the press, since another may be worn by then.
    if (const auto pet = self->WornPet()) Signal::Dispatch(Signals::PetEditLook{pet});
  });
  return list;
}

void UIPetCellList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] { UpdateWorn(); }));
  WhileDisplayed(_wardrobe->FilterChanged.Add([this] {
    UpdatePets();
    Reset();
  }));
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { UpdatePets(); });
  // A saved look can change how a pet is drawn, so the cells are bound anew.
  ListenWhileDisplayed<Signals::PetSaveLook>([this](auto&) { UpdatePets(); });
  UpdatePets();
}

void UIPetCellList::UpdatePets() {
  _collection->UpdateSoon([this] {
    // Cells are bound by index into _pets, so they are removed before it changes and added for its
    // new size.
    _petGrid->RemoveAllCells();
    _pets = OwnedItems<PetItem>();
    std::erase_if(_pets, [](auto& pet) { return pet->IsHidden; });
    _pets = _wardrobe->Filter.Apply(_pets);
    _petGrid->AddCells(int(_pets.size()));
  });
  UpdateWorn();
}

Ref<PetItem> UIPetCellList::WornPet() const {
  // Only pets in _pets are searched: a worn one that is hidden or filtered out gives null, and the
  // edit button goes away.
  const auto found = std::ranges::find_if(_pets, [this](auto& pet) { return _wardrobe->Editor.IsWorn(*pet); });
  return found == _pets.end() ? nullptr : *found;
}

void UIPetCellList::UpdateWorn() {
  for (auto& [cell, index] : _petGrid->VisibleCells()) {
    // A cell whose index is past the end of _pets is left as it is.
    if (size_t(index) < _pets.size()) cell->SetCheckedPseudoState(_wardrobe->Editor.IsWorn(*_pets[size_t(index)]));
  }
  _editPetLookButton->SetDisplay(WornPet() != nullptr);
}

void UIPetCellList::Reset() { _collection->ScrollToBeginning(0); }

}  // namespace Vaziza::UI
