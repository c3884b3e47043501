/*
 * Fills a small card with an item's picture, rarity, effects and quantity. BindItem writes every
 * element anew, so a reused card keeps nothing from the item before, and PrepareForReuse only has
 * to drop the picture.
 */
#include "ui/items/UITinyItemCard.h"

#include "items/GameItemExtensions.h"
#include "l10n/strings/ui/items.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/UILabel.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UITinyItemCard, UIView)

void UITinyItemCard::BindItem(const GameItem& item, UITinyItemCardOptions options) {
  using Option = UITinyItemCardOptions;
  const bool isAlt = UseAltAppearance(item);
  SetRarityClass(*this, item.Rarity);
  EnableInClassList("alt", isAlt);
  EnableInClassList("no-lightmode", Has(options, Option::NoLightMode));
  const auto furniture = std::dynamic_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
  // The colour needs furniture with this modifier, a colour in it and the option. Failing one of
  // them, Null below takes away the colour of an earlier item.
  const auto* grab = furniture ? std::get_if<UserGrabModifier>(&furniture->Modifier) : nullptr;
  const bool hasColor = grab && grab->BackgroundColor && Has(options, Option::UserGrabModifier);
  Style().SetBackgroundColor(hasColor ? Engine::StyleColor(*grab->BackgroundColor) : Engine::StyleKeyword::Null);

  ItemImageOptions image;
  if (Has(options, Option::Secret)) {
    // An item without a rarity gets the container mask, just like one with the alternative look.
    const bool isPlain = !isAlt && item.Rarity != fbs::item::ItemRarity::None;
    image.mask = isPlain ? ImageMask::RegularSecretItem() : ImageMask::ContainerSecretItem();
  }
  _itemImage->Unload();
  LoadItemImage(*_itemImage, item, image);
  _rarityStars->SetDisplay(!Has(options, Option::NoRarityStars));
  _effectsIcon->SetDisplay(item.HasEffects());
  // An amount of 1 shows no number, even with the Quantity option.
  _quantity->SetDisplay(Has(options, Option::Quantity) && item.Amount > 1);
  _quantity->SetText(Strings::x_amount, item.Amount);
  _quantity->EnableInClassList("outlined", Has(options, Option::OutlinedQuantityStyle));
}

void UITinyItemCard::PrepareForReuse() { _itemImage->Unload(); }

}  // namespace Vaziza::UI
