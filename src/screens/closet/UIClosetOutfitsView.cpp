/*
 * Switches between saved outfits and sets by showing one list and hiding the other. A tap on a tab
 * chooses between them, while the inventory decides whether the tab of sets is there at all.
 */
#include "screens/closet/UIClosetOutfitsView.h"

#include "items/InventorySignals.h"
#include "items/SetDescriptor.h"
#include "screens/closet/UIClosetSets.h"
#include "screens/closet/UISavedOutfits.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIClosetOutfitsView, UIView)

Ref<UIClosetOutfitsView> UIClosetOutfitsView::Instantiate(const Ref<Wardrobe>& wardrobe,
                                                          std::function<void(const Ref<SetItem>&)> onSetSelected) {
  auto view = UIView::Instantiate<UIClosetOutfitsView>();
  view->_savedOutfitsContainer->Add(UISavedOutfitCellList::Instantiate(wardrobe));
  view->_setsList->OnSetSelected = std::move(onSetSelected);
  return view;
}

void UIClosetOutfitsView::Bind() {
  BindPress(*_savedOutfitsTab, [this] { SetSelectedTab(Tab::SavedOutfits); });
  BindPress(*_setsTab, [this] { SetSelectedTab(Tab::Sets); });
  SetSelectedTab(Tab::SavedOutfits);
}

void UIClosetOutfitsView::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { UpdateSets(); });
  // The signal is heard only while the view is displayed, so what changed before that is caught up
  // with here.
  UpdateSets();
}

void UIClosetOutfitsView::SetSelectedTab(Tab tab) {
  _savedOutfitsTab->SetCheckedPseudoState(tab == Tab::SavedOutfits);
  _setsTab->SetCheckedPseudoState(tab == Tab::Sets);
  _savedOutfitsContainer->SetDisplay(tab == Tab::SavedOutfits);
  _setsList->SetDisplay(tab == Tab::Sets);
}

void UIClosetOutfitsView::UpdateSets() {
  const bool hasSets = !FindOwnedSets().empty();
  _setsTab->SetDisplay(hasSets);
  // Whoever looks at the sets when the last one goes is brought back, or they would stay on a list
  // whose tab is hidden. As long as there are sets, the chosen tab is left alone.
  if (!hasSets) SetSelectedTab(Tab::SavedOutfits);
}

}  // namespace Vaziza::UI
