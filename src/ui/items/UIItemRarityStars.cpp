/*
 * Shows either the signature of an item's descriptor or the rarity stars.
 */
#include "ui/items/UIItemRarityStars.h"

#include "items/ItemDescriptor.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemRarityStars, UIView)

void UIItemRarityStars::SetUp(const ItemDescriptor* descriptor, bool isSecret, bool useThumbnail) {
  // A secret item falls back to the stars, as does one without a signature.
  const auto signature = descriptor && !isSecret ? descriptor->SignatureImageUrl(useThumbnail) : "";
  _rarityStars->SetDisplay(signature.empty());
  _signature->SetDisplay(!signature.empty());
  _signature->Unload();
  _signature->Load(signature);
}

}  // namespace Vaziza::UI
