/*
 * Shows the pieces a pet has: a short strip of worn ones on its item page, and a page with both
 * worn and unworn ones. Both take their lists from PiecesOf and show them through the same
 * provider, where a press opens the details of a piece. SetUp decides which pet is meant and what
 * can be done with it; the button handlers read that pet when they are pressed.
 */
#include "screens/pets/UIPetInventoryItems.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterInventoryItem.h"
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/pets.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/ShopSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPetInventoryItems, UIView)
VIEW_CLASS(UIPetInventoryDetailedView, UINavigationView)

namespace {

using Pieces = std::vector<Ref<const CharacterInventoryItem>>;

// Works on a list fixed at creation, so a change to the pet shows once a new provider is set. The
// handlers of the cards hold pet and piece themselves and don't depend on the provider.
class PiecesProvider final : public UICollectionProvider {
 public:
  PiecesProvider(Ref<PetItem> pet, Pieces pieces) : _pet(std::move(pet)), _pieces(std::move(pieces)) {}
  void Bind() override { AddCells(int(_pieces.size())); }
  Ref<UIView> CellForIndex(int) override { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto piece = _pieces.at(size_t(index));
    card.BindItem(Ref<const GameItem>(piece->ToGameItem(1)));
    card.OnPress = [pet = _pet, piece] {
      ShowItemInfo({.Item = piece->ToGameItem(1), .Pet = ItemInfoConfiguration::PetItemInfo{pet, piece}});
    };
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_pet_inventory); }

 private:
  const Ref<PetItem> _pet;
  const Pieces _pieces;
};

// Gives one half of the pieces in the order the pet's info defines: of 5 pieces with 2 equipped,
// true gives those 2 and false the other 3. Without Info the list is empty, so neither lambda is
// called and the missing Info is not touched.
Pieces PiecesOf(const PetItem& pet, bool isWorn) {
  auto pieces = pet.Info ? pet.Info->GetAllInventoryItems() : Pieces();
  std::erase_if(pieces, [&](auto& piece) { return pet.Info->IsEquipped(*piece) != isWorn; });
  std::ranges::sort(pieces, [&](auto& a, auto& b) { return pet.Info->ComesBefore(*a, *b); });
  return pieces;
}

}  // namespace

void UIPetInventoryItems::Bind() {
  BindPress(*_editLookButton, [this] {
    // A second closet above the one that is open would save a look of which that one doesn't know.
    if (!Signal::HasListeners<Signals::PetEditLook>()) return ScheduleCommand(OpenPetCloset{_pet});
    // Somebody listens, so a closet is already open: it is told which pet to edit, and this page
    // closes to uncover it.
    Signal::Dispatch(Signals::PetEditLook{_pet});
    ClosePopupOrNavigateBack(*this);
  });
  BindPress(*_seeAllButton, [this] { ScheduleCommand(OpenFullscreen{.View = UIPetInventoryDetailedView::Instantiate(_pet)}); });
}

// Can be called again for another item, as everything shown is set anew. For anything but a pet
// the view hides itself, and HasPet says false.
void UIPetInventoryItems::SetUp(const GameItem& pet) {
  const bool isPet = pet.Type == GameItemType::Pet && pet.PetInfo;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto owned = isPet && inventory ? inventory->Find<PetItem>(pet.Key()) : nullptr;
  // The user's own pet comes first, as the inventory has it. Otherwise one is built from the item,
  // which takes a descriptor; without that there is none.
  _pet = owned ? owned : isPet && pet.Descriptor() ? std::dynamic_pointer_cast<PetItem>(pet.ToItem()) : nullptr;
  SetDisplay(_pet != nullptr);
  if (!_pet) return;
  auto worn = PiecesOf(*_pet, true);
  // A pet that was built from the item can be looked at but not dressed.
  _editLookButton->SetDisplay(owned != nullptr);
  _seeAllButton->SetDisplay(!worn.empty());
  _noneLabel->SetDisplay(worn.empty());
  _strip->SetDisplay(!worn.empty());
  // Cuts without padding: 20 pieces become 12, while 5 stay 5. A plain resize to 12 would fill a
  // shorter list with null pieces.
  worn.resize(std::min(worn.size(), MostItems));
  _itemGrid->SetProvider(std::make_shared<PiecesProvider>(_pet, std::move(worn)));
}

Ref<UIPetInventoryDetailedView> UIPetInventoryDetailedView::Instantiate(const Ref<PetItem>& pet) {
  auto page = UIView::Instantiate<UIPetInventoryDetailedView>();
  const auto item = pet->ToGameItem(1);
  page->NavigationItem().SetTitle(Strings::pet_inventory);
  LoadItemImage(*page->_image, *item, {.quality = ImageQuality::Ultra});
  page->_name->SetEmojiPrelocalizedText(Strings::pet_name_inventory.Format(item->DisplayName()));
  page->_subName->SetPrelocalizedText(pet->Name());
  const auto species = std::dynamic_pointer_cast<const CharacterDescriptor>(item->Descriptor());
  const bool hasIcon = species && !species->IconOverrideURL.empty();
  page->_typeImage->SetDisplay(hasIcon);
  if (hasIcon) page->_typeImage->Load(species->IconOverrideURL);
  // The two lists split the pet's pieces between them, so each piece appears in one or the other.
  for (auto& [cells, isWorn] : {std::pair(&*page->_wearingItemCells, true), {&*page->_notWearingItemCells, false}}) {
    cells->SetCellLayout(UIItemGrid::MakeLayout());
    cells->SetProvider(std::make_shared<PiecesProvider>(pet, PiecesOf(*pet, isWorn)));
  }
  return page;
}

}  // namespace Vaziza::UI
