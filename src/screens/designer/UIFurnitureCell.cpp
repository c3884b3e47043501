/*
 * Fills one recyclable cell of the picker, either with an owned item and its count or with a
 * backdrop and its state. As a cell may have shown the other kind before, each Show sets again
 * what the other changes, such as the backdrop class and the lock.
 */
#include "screens/designer/UIFurnitureCell.h"

#include "items/GameItem.h"
#include "items/Item.h"
#include "l10n/strings/screens/designer.h"
#include "ui/images/ItemImages.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurnitureCell, UIRecyclableCell)

void UIFurnitureCell::Show(const Ref<Vaziza::Item>& item, int count) {
  _item = item;
  RemoveFromClassList("furniture-cell--backdrop");
  LoadItemImage(*_image, *item->ToGameItem());
  _count->SetPrelocalizedText(LocalizedValue(count).Value);
  _new->SetDisplay(item->IsNew);
  _lock->SetDisplay(false);
}

void UIFurnitureCell::Show(const GameItem& backdrop, const BackdropState& state) {
  // Item() is null while a backdrop is shown, so callers have to find the backdrop by other means.
  _item = nullptr;
  AddToClassList("furniture-cell--backdrop");
  EnableInClassList("furniture-cell--premium", state.IsForSubscribers);
  SetCheckedPseudoState(state.IsSelected);
  const auto descriptor = std::dynamic_pointer_cast<const FurnitureDescriptor>(backdrop.Descriptor());
  // Without a backdrop's modifier there is no portrait, and an empty address is loaded.
  const auto* pictures = descriptor ? std::get_if<BackdropModifier>(&descriptor->Modifier) : nullptr;
  _image->Load(pictures ? pictures->PortraitUrl : std::string(), {.resizeMode = ImageResizeMode::ScaleToFill});
  _count->SetPrelocalizedText(state.IsOwned ? Strings::x_amount.Format(backdrop.Amount) : "");
  _new->SetDisplay(false);
  _lock->SetDisplay(state.IsLocked);
}

void UIFurnitureCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _image->Unload();  // another tab would show it until its own pictures are drawn
}

}  // namespace Vaziza::UI
