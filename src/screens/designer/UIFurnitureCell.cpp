#include "screens/designer/UIFurnitureCell.h"

#include "items/GameItem.h"
#include "l10n/LocalizedString.h"
#include "ui/images/UIImage.h"
#include "world2d/furniture/FurnitureImageProvider.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurnitureCell, UIRecyclableCell)

void UIFurnitureCell::Show(const Ref<FurnitureItem>& item) {
  _item = item;
  RemoveFromClassList("furniture-cell--backdrop");
  _image->Load(std::make_shared<FurnitureImageProvider>(item->DescriptorId()));
  _count->SetPrelocalizedText(LocalizedValue(item->AvailableCount()).Value);
  _new->SetDisplay(item->IsNew);
  _lock->SetDisplay(false);
}

void UIFurnitureCell::Show(const GameItem& backdrop, bool isSelected, bool isForSubscribers, bool isLocked) {
  _item = nullptr;
  AddToClassList("furniture-cell--backdrop");
  EnableInClassList("furniture-cell--premium", isForSubscribers);
  SetCheckedPseudoState(isSelected);
  const auto descriptor = std::dynamic_pointer_cast<const FurnitureDescriptor>(backdrop.Descriptor());
  const auto* pictures = descriptor ? std::get_if<BackdropModifier>(&descriptor->Modifier) : nullptr;
  _image->Load(pictures ? pictures->PortraitUrl : std::string());
  _count->SetPrelocalizedText("");
  _new->SetDisplay(false);
  _lock->SetDisplay(isLocked);
}

}  // namespace Vaziza::UI
