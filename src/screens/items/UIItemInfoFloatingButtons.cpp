/*
 * Sets up the quick actions for an item and hides those that do not apply. SetUp passes the
 * configuration to the quantity, showcase and purchase views and settles the collection, try-on
 * and nametag buttons itself, while the hatch button is governed separately by SetEgg. In a
 * marketplace the whole view is hidden and the rest of SetUp is skipped.
 */
#include "screens/items/UIItemInfoFloatingButtons.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "commands/Items.h"
#include "device/Screen.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/NFTItem.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/UIItemInfoPurchaseButton.h"
#include "screens/items/UIItemInfoQuantity.h"
#include "screens/items/UIItemInfoShowcase.h"
#include "screens/items/UIItemPreview.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UserImages.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoFloatingButtons, UIView)

void UIItemInfoFloatingButtons::SetUp(const ItemInfoConfiguration& about, const Actions& actions) {
  const bool isInMarketplace = about.Get<ItemInfoConfiguration::MarketplaceListingInfo>() ||
                               about.Get<ItemInfoConfiguration::MarketplaceSelectionInfo>();
  SetDisplay(!isInMarketplace);
  if (isInMarketplace) return;
  _quantityPicker->SetUp(about, actions.OnClose);
  _itemShowcaseButton->SetUp(about, actions.OnClose);
  _itemPurchaseButton->SetUp(about, actions.OnClose);
  _addToCollectionButton->SetDisplay(about.Mode == ItemInfoMode::Browse && CanBeAddedToCollection(*about.Item));
  BindPress(*_addToCollectionButton, actions.OnAddToCollection);
  BindPress(*_tryItOnBigButton, actions.OnPreview);
  SetUpTryItOn(about);
  SetUpNametag(about);
}

// A null egg hides the button. With an egg, onHatch must be callable, as it is called unchecked.
// It runs right after the command is scheduled and is no sign that the hatching is done.
void UIItemInfoFloatingButtons::SetEgg(Ref<const GameItem> egg, std::function<void()> onHatch) {
  _hatchButton->SetDisplay(egg != nullptr);
  BindPress(*_hatchButton, [egg = std::move(egg), onHatch = std::move(onHatch)] {
    ScheduleCommand(HatchEgg{egg});
    onHatch();
  });
}

// A pet that is being dressed gets its name at once; otherwise one goes where it is dressed.
void UIItemInfoFloatingButtons::SetUpNametag(const ItemInfoConfiguration& about) {
  // The inventory may not be there, in which case the tag counts as not owned.
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const bool isNametag = IsPetNametag(*about.Item), isForPet = about.Mode == ItemInfoMode::Closet && about.Pet;
  const bool leadsToCloset = about.Mode == ItemInfoMode::Browse ||
                             (about.Mode == ItemInfoMode::RewardsSummary && !Screen::IsLandscape());
  const bool isOwned = isNametag && leadsToCloset && inventory && inventory->HasItem(about.Item->Key());
  // An owned tag seen while browsing shows the button with the way to the closet, and the same tag
  // not owned shows none. In the closet with a pet, ownership is not asked about here.
  _nametagButton->SetDisplay(isNametag && (isForPet || isOwned));
  _nametagLabel->SetText(isForPet ? Strings::use_tag : Strings::go_to_closet);
  // The pet may be null, but it is read only if isForPet is set, and that includes the check for a
  // pet.
  BindPress(*_nametagButton, [isForPet, pet = about.Pet] {
    if (isForPet) ScheduleCommand(RenamePet{pet->Pet->ToGameItem(1), pet->PetClothingItem});
    else ScheduleCommand(OpenCloset{.Animation = PopupAnimation::FadeIn, .PageId = "pets"});
  });
}

void UIItemInfoFloatingButtons::SetUpTryItOn(const ItemInfoConfiguration& about) {
  const auto* won = about.Get<ItemInfoConfiguration::GachaItemInfo>();
  // A look counts as a set, whatever the type of the item that stands for it.
  const auto type = about.LCCItem ? GameItemType::Set : about.Item->Type;
  // A secret prize gets no button, since trying it on would show what it is.
  const auto button = won && won->IsSecret() ? std::nullopt : GetTryOnButton(type, about.Item->Descriptor().get());
  _tryItOnBigButton->SetDisplay(button.has_value());
  if (!button) return;
  _tryItOnBigLabel->SetText(button->Title);
  _tryItOnSign->AddToClassList(button->IconClass);
  const bool isWorn = type == GameItemType::Clothing || type == GameItemType::Set;
  const auto descriptor = about.Item->Descriptor();
  // The user's own figure appears for clothes and sets, provided there is a local user. An item
  // without a descriptor is not taken for pet clothing.
  const bool isForMe = isWorn && User::Local() && !(descriptor && IsPetClothing(*descriptor));
  _tryItOnBigButton->EnableInClassList("item-actions__try--me", isForMe);
  if (!isForMe) return;
  // The item and look are captured as values because about is a reference that need not outlive
  // SetUp. The figure arrives later, hence the check that the view still exists.
  RunAsync(
      [this, item = about.Item, look = about.LCCItem](Ref<AsyncContext>) -> Task<> {
        const auto me = co_await UserWearing(item, look);
        if (!IsDisposed()) LoadFigure(*_tryItOnBigIcon, me, UserFigure::Leaning);
      },
      {.modal = false, .disable = false});
}

// What the purchase button shows depends on the time, so it is worked out again here. Refresh
// redraws the state only if it differs, which keeps frequent ticks cheap.
void UIItemInfoFloatingButtons::OnCountdownTick() { _itemPurchaseButton->Refresh(); }

}  // namespace Vaziza::UI
