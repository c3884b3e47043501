/*
 * Lets a pet try on pieces and saves the outcome. A PetLook holds the state: two lists show its
 * own and its eligible pieces, a press toggles a piece there, and the look's change signal brings
 * the worn marks and the save button up to date. If pieces would be bound, saving first goes
 * through a sheet that asks; SaveNow then does the work and refills the lists. The look is made in
 * Instantiate, so the methods that use it count on a view that was created there.
 */
#include "screens/pets/UIClosetPetInventory.h"

#include "avatar/CharacterInventoryItem.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/pets.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/closet/UIItemCell.h"
#include "screens/closet/UIItemCellList.h"
#include "screens/pets/UIPetBindItems.h"
#include "shop/ShopSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIClosetPetInventory, UIView)

Ref<UIClosetPetInventory> UIClosetPetInventory::Instantiate(const Ref<PetItem>& pet) {
  auto view = UIView::Instantiate<UIClosetPetInventory>();
  view->_look = std::make_unique<PetLook>(pet);
  // The view owns this connection, so the callback holds a plain pointer; a Ref in here would make
  // the view keep itself alive.
  view->_changes = view->_look->Changed.Add([self = view.get()] {
    self->Refresh();
    if (self->OnLookChanged) self->OnLookChanged(*self->_look);
  });
  // The providers read through Look(), so they are set once _look exists.
  view->_petInventoryItemCells->SetProvider(view->MakeProvider(&PetLook::Own));
  view->_eligibleItemCells->SetProvider(view->MakeProvider(&PetLook::Eligible));
  return view;
}

void UIClosetPetInventory::Bind() {
  _petInventoryItemCells->SetCellLayout(MakeClosetLayout());
  _eligibleItemCells->SetCellLayout(MakeClosetLayout());
  BindPress(*_savePetLookButton, [this] { Save(); });
}

// One provider class serves both lists: the member pointer picks Own or Eligible. It keeps no copy
// but reads the list anew for each cell it binds, so the number of cells has to match the list,
// which Fill sees to.
Ref<UICollectionProvider> UIClosetPetInventory::MakeProvider(const PetLook::Pieces& (PetLook::*pieces)() const) {
  class Provider final : public UICollectionProvider {
   public:
    Provider(UIClosetPetInventory& view, const PetLook::Pieces& (PetLook::*pieces)() const) : _view(view), _pieces(pieces) {}
    Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIItemCell>(); }
    void BindCell(UIView& view, int index) override {
      const auto piece = (_view.Look().*_pieces)().at(size_t(index));
      auto& cell = static_cast<UIItemCell&>(view);
      cell.BindClothing(std::const_pointer_cast<CharacterInventoryItem>(piece));
      cell.SetWorn(_view.Look().IsWorn(*piece));
      // The handlers hold the piece and not its index, which may stand for another piece once the
      // look has changed.
      cell.OnPress = [this, piece](auto&) { _view.Press(piece); };
      cell.OnLongPress = [this, piece](auto&) { _view.ShowInfo(piece); };
      _view._seen.Add(*piece);
    }
    Ref<UIView> EmptyCell() override {
      return _pieces == &PetLook::Own ? UIEmptyState::Instantiate(Strings::no_items_pet_inventory) : nullptr;
    }

   private:
    UIClosetPetInventory& _view;
    const PetLook::Pieces& (PetLook::*_pieces)() const;
  };
  return std::make_shared<Provider>(*this, pieces);
}

void UIClosetPetInventory::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_look) return;
  // While a save is running the look keeps its pet, and SaveNow refills the lists at its end
  // anyway. If the pet is not found, the lists are still filled from the look as it is.
  const auto takeNewest = [this] {
    const auto* inventory = Module::TryGet<IInventoryManager>();
    if (inventory && !IsRunningAsync()) {
      if (auto pet = inventory->Find<PetItem>(_look->Saved()->Key())) _look->Update(std::move(pet), true);
    }
    Fill();
  };
  ListenWhileDisplayed<Signals::PetRenamed>([=, this](auto& signal) {
    if (signal.RenamedItem->Key() == _look->Saved()->Key()) takeNewest();
  });
  WhileDisplayed(WhenInventoryIsLoaded(takeNewest));
  takeNewest();  // it may have got a name on a page above this one
}

void UIClosetPetInventory::Fill() {
  // Both lists are emptied before cells are added, so their counts come from the look alone: with
  // 3 own and 5 eligible pieces they end at 3 and 5, whatever they held before.
  _collection->UpdateSoon([this] {
    _petInventoryItemCells->RemoveAllCells();
    _eligibleItemCells->RemoveAllCells();
    _petInventoryItemCells->AddCells(int(_look->Own().size()));
    _eligibleItemCells->AddCells(int(_look->Eligible().size()));
  });
  Refresh();
}

// Goes through the visible cells and leaves the others alone, since BindCell sets the worn mark
// when a cell is bound.
void UIClosetPetInventory::Refresh() {
  for (auto* cells : {_petInventoryItemCells.Get().get(), _eligibleItemCells.Get().get()}) {
    for (auto& [view, index] : cells->VisibleCells()) {
      auto* cell = dynamic_cast<UIItemCell*>(view.get());
      const auto piece = cell ? std::dynamic_pointer_cast<CharacterInventoryItem>(cell->Item()) : nullptr;
      if (piece) cell->SetWorn(_look->IsWorn(*piece));
    }
  }
  _savePetLookButton->SetDisplay(_look->HasChanges());
  _gradient->SetDisplay(_look->HasChanges());
}

void UIClosetPetInventory::ShowInfo(const PetLook::Piece& piece) const {
  ShowItemInfo({.Mode = piece->IsUnusedNametag() ? ItemInfoMode::Closet : ItemInfoMode::Default,
                .Item = piece->ToGameItem(1),
                .Pet = ItemInfoConfiguration::PetItemInfo{_look->Saved(), piece}});
}

void UIClosetPetInventory::Press(const PetLook::Piece& piece) {
  if (IsRunningAsync()) return;  // it is being saved
  if (piece->IsUnusedNametag()) return ShowInfo(piece);  // it needs a name first
  // A refused toggle changes nothing to save and is answered with the toast about the limit;
  // OnTouched is then not called.
  if (!_look->Toggle(piece)) return Notify(Toast::Error(Strings::max_items_equipped));
  if (OnTouched) OnTouched();
}

// --- Saving

bool UIClosetPetInventory::AskToBind(std::function<void()> onLeave) {
  // True means that the sheet is open and that its confirmation will save, so the caller must not
  // save as well. The sheet gets a weak reference because this view may be gone by the time
  // somebody confirms.
  const auto pieces = _look->ToBind();
  if (pieces.empty()) return false;
  UIPetBindItems::Open(pieces, [weak = Weak<VisualElement>(Share()), count = int(pieces.size())] {
    const auto view = std::static_pointer_cast<UIClosetPetInventory>(weak.lock());
    if (!view) return;
    if (view->OnBound) view->OnBound(count);
    view->SaveNow();
  }, std::move(onLeave));
  return true;
}

void UIClosetPetInventory::Save() {
  if (!AskToBind()) SaveNow();
}

void UIClosetPetInventory::SaveNow() {
  if (IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // This runs when the coroutine ends, also when SaveAsync throws, so the lists then show what
    // did get saved. The signal and OnSaved below are reached after a save without an exception.
    const Connection end([this] {
      if (!IsDisposed()) Fill();  // as far as it came
    });
    co_await _look->SaveAsync();
    Signal::Dispatch(Signals::PetSaveLook{_look->Saved(), false});
    if (OnSaved) OnSaved();
  });
}

void UIClosetPetInventory::Revert() {
  if (!_look->HasChanges()) return;
  _look->Revert();
  // The flag tells listeners that the look was dropped; SaveNow sends the same signal with false.
  Signal::Dispatch(Signals::PetSaveLook{_look->Saved(), true});
}

void UIClosetPetInventory::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnLookChanged = nullptr;
  OnTouched = OnSaved = nullptr;
  OnBound = nullptr;
}

}  // namespace Vaziza::UI
