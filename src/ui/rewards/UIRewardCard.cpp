/*
 * Turns a game item into a card. BindItem sets each part anew, so a card can take another item
 * later.
 */
#include "ui/rewards/UIRewardCard.h"

#include "items/GameItem.h"
#include "items/ItemDescriptor.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRewardCard, UIView)

Ref<UIRewardCard> UIRewardCard::Instantiate(const GameItem& item) {
  auto card = UIView::Instantiate<UIRewardCard>();
  card->BindItem(item);
  return card;
}

void UIRewardCard::BindItem(const GameItem& item) {
  SetRarityClass(*this, item.Rarity);
  const auto descriptor = item.Descriptor();
  ItemImageSource source{.Type = item.Type, .Id = item.Id, .ImageUrl = item.ImageUrl};
  // An item may have no descriptor; its picture then goes by type, id and its own URL.
  if (descriptor) {
    source.DescriptorImageUrl = descriptor->ImageUrl;
    source.DescriptorThumbnailUrl = descriptor->ThumbnailUrl;
  }
  LoadItemImage(*_picture, source, {.quality = ImageQuality::High});
  // The item's own text comes first; the descriptor's name stands in when that is empty.
  _name->SetPrelocalizedText(item.Text.empty() && descriptor ? descriptor->Name : item.Text);
  // A single piece has no number; an amount of 3 shows as ×3.
  _amount->SetDisplay(item.Amount > 1);
  _amount->SetPrelocalizedText("×" + LocalizedValue::Numeric(item.Amount).Value);
}

}  // namespace Vaziza::UI
