/*
 * Decides which signs an item gets, from its metadata, its descriptor and the options of the
 * caller. SetUp goes through the signs in an order that matters, because the account-bound sign
 * depends on whether a special one was shown before it. The character type needs a descriptor that
 * is loaded asynchronously, so its icon appears later.
 */
#include "ui/items/UIItemBadges.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/ClothingDescriptor.h"
#include "items/Container.h"
#include "items/IDescriptors.h"
#include "items/ItemMetaData.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemBadges, UIView)

void UIItemBadges::SetUp(const Ref<const Item>& item, UIItemBadgeOptions options) {
  using Option = UIItemBadgeOptions;
  // The view may be given another item while the icon of the former one is still being looked up.
  _typeSearch.Cancel();
  if (!item) {
    for (auto& sign : Children()) sign->SetDisplay(false);
    return;
  }
  const auto& metadata = item->Metadata();
  const auto descriptor = item->Descriptor();
  const auto* container = dynamic_cast<const Container*>(descriptor.get());
  bool isSpecial = false;
  const auto show = [&](VisualElement& sign, Option option, bool value) {
    sign.SetDisplay(value && Has(options, option));
    // Counts a sign only if the options allow it. Closet leaves out Gift, so there a gift with no
    // other special sign can still show that it is account-bound.
    isSpecial |= value && Has(options, option);
  };
  show(*_nfi, Option::NFI, item->IsNFI() || (metadata && metadata->IsNFITemplate));
  _nfi->SetPrelocalizedText(item->IsNFI() ? fmt::format("#{}", metadata->NFIItemData->Number) : "#???");
  show(*_set, Option::Set, metadata && metadata->SetMetadata);
  show(*_gift, Option::Gift, container && container->IsGift());
  show(*_blindBox, Option::BlindBox, container && (container->IsLootbox() || container->IsHatchable()));
  show(*_nft, Option::NFT, item->IsNFT());

  // Taken before the signs below, which therefore don't make an item special. Locked items are
  // excluded, so the lock and the account-bound sign don't appear together.
  const bool isPlain = !isSpecial && descriptor->SignatureImageUrl().empty() && !item->IsLocked();
  show(*_accountBound, Option::AccountBound, isPlain && item->HasAccountBoundIndicator());
  show(*_locked, Option::AccountBound, item->IsLocked());
  show(*_multiStyle, Option::MultiStyle, item->HasMultiStyleIndicator());
  ShowCharacterType(*item, Has(options, Option::CharacterType));
}

void UIItemBadges::ShowCharacterType(const Item& item, bool show) {
  // Hidden until an icon is known, so that of a former item doesn't linger.
  _typeImage->SetDisplay(false);
  const auto clothing = std::dynamic_pointer_cast<const ClothingDescriptor>(item.Descriptor());
  if (!show || !clothing || clothing->IsHumanoid) return;
  _typeSearch.Run([this, id = clothing->CharacterId](Newest::Turn turn) -> Task<> {
    const auto character = co_await LoadDescriptor<CharacterDescriptor>(id);
    // A later search makes this one outdated; a character without an icon leaves the sign hidden.
    if (!turn.IsNewest() || character->IconOverrideURL.empty()) co_return;
    _typeImage->SetDisplay(true);
    _typeImage->Load(character->IconOverrideURL);
  });
}

// Changes the NFI sign alone and doesn't look at the options that SetUp was given.
void UIItemBadges::UpdateNFITemplateBadge(bool isTemplate) {
  _nfi->SetPrelocalizedText("#???");
  _nfi->SetDisplay(isTemplate);
}

}  // namespace Vaziza::UI
