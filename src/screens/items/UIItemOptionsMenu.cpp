/*
 * Builds the action sheet for an item from its state, the mode it is viewed in and the actions
 * that the menu's owner has set. Open looks up the owned copy, collects buttons in four
 * categories, drops the empty ones and schedules the popup. The local helper add filters most of
 * the buttons, so whether one appears depends on both its condition and its action.
 */
#include "screens/items/UIItemOptionsMenu.h"

#include "avatar/Pet.h"
#include "core/Async.h"
#include "events/IEventManager.h"
#include "items/GameItemExtensions.h"
#include "items/InventoryManager.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/profile/UserObjectMenu.h"
#include "ui/popups/UIActionSheet.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

using Button = UIActionSheet::Button;

namespace {

Ref<Item> FindOwned(const GameItem& item) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // Null means either that the user does not own the item or that there is no inventory.
  return inventory ? inventory->Find(item.Key()) : nullptr;
}

// The user must own an available copy of a tradable item. Gold bars, boost items of events and
// items in the grab machine are ruled out; if a manager is absent, its check rules out nothing.
bool CanBeListed(const GameItem& item, const Item* owned) {
  const auto* inventory = InventoryManager::Instance();
  const auto* events = Module::TryGet<Events::IEventManager>();
  const auto furniture = std::dynamic_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
  return owned && owned->IsAvailable() && item.IsTradable() &&
         !(furniture && furniture->FurnitureType == FurnitureType::GoldBar) &&
         !(events && events->IsBoostItem(item.Id)) && !(inventory && inventory->IsGrabItem(item.Id));
}

void ToggleStarred(const Ref<const GameItem>& item, bool isStarred) {
  // isStarred is the state before the press, so its opposite is sent. The task captures copies, as
  // it can outlast this call.
  Async::Run([=]() -> Task<> { co_await Module::Get<InventoryManager>().SetItemsFavoritedAsync({item}, !isStarred); });
}

}  // namespace

void UIItemOptionsMenu::Open(const Ref<Engine::VisualElement>& origin) const {
  std::vector<UIActionSheet::Category> groups(1);
  // A button without an action is dropped, so the entries below that pass true appear just when
  // their action is set. Buttons go into the last group, which makes the place of each
  // emplace_back decide the category.
  const auto add = [&](bool isOffered, std::string_view icon, LocalizedString title, const Action& action,
                       UIActionSheet::ButtonType type = UIActionSheet::ButtonType::Regular) {
    if (!isOffered || !action) return;
    groups.back().Buttons.push_back({.Icon = std::string(icon), .Title = title, .Type = type, .Action = action});
  };
  const auto owned = FindOwned(*Item);
  const bool isInShowcaseOfOthers = Mode == ItemInfoMode::Showcase && !IsInLocalUserShowcase;

  const bool isStarred = owned && owned->IsStarred;
  // The handler captures the item and its state rather than the menu, which may be gone by the
  // time of the press.
  add(ShouldShowFavoriteButton(Mode) && Item->IsStarrable() && owned && owned->Count() > 0,
      isStarred ? "icon-star-filled" : "icon-star-unfilled", Strings::favorite,
      [item = Item, isStarred] { ToggleStarred(item, isStarred); });
  add(true, "icon-hide", Strings::hide, Hide);
  if (IsInLocalUserShowcase && Mode == ItemInfoMode::Showcase) {
    // This button brings its own action, so it bypasses add and gets a copy of the item.
    groups.back().Buttons.push_back(ShowcasePinButton(std::make_shared<GameItem>(*Item)));
  }
  add(isInShowcaseOfOthers && Item->IsTradable(), "icon-message", Strings::message_user, MessageUser);
  // An unset IsOnWishlist means that no wishlist button is offered at all, while false offers
  // adding and true offers removing.
  const bool isWished = IsOnWishlist.value_or(false);
  add(IsOnWishlist && Mode != ItemInfoMode::Browse && !Item->IsNFT() && CanBeAddedToWishlist(Item->Type),
      isWished ? "icon-bookmark" : "icon-bookmark-unfilled",
      isWished ? Strings::remove_from_wishlist : Strings::add_to_wishlist, ToggleWishlist);
  if (FromOtherPlace) {
    groups.back().Buttons.push_back({.Icon = FromOtherPlace->IconClass,
                                     .Title = FromOtherPlace->Title,
                                     .Action = [place = *FromOtherPlace] { place.OpenDeepLink(); }});
  }
  add(Item->Type == GameItemType::Pet && Item->PetInfo && Item->PetInfo->CanRename, "icon-edit", Strings::rename_pet,
      RenamePet);

  groups.emplace_back();
  // A set gets no button for trying it on; for the rest the type and descriptor decide, and also
  // supply the icon and title.
  const auto tryOn = Item->Type == GameItemType::Set ? std::nullopt : GetTryOnButton(Item->Type, Item->Descriptor().get());
  if (tryOn) add(true, tryOn->IconClass, tryOn->Title, Preview);
  // The two conditions exclude each other, so the sheet has either the button to add or the one to
  // remove.
  add(IsInLocalUserShowcase && !IsInShowcase, "icon-add", Strings::add_to_showcase, AddToShowcase);
  add(IsInLocalUserShowcase && IsInShowcase, "icon-remove", Strings::remove_from_showcase, RemoveFromShowcase,
      UIActionSheet::ButtonType::Destructive);
  add(true, "icon-add", Strings::add_to_collection, AddToCollection);
  add(true, "icon-remove", Strings::remove_from_collection, RemoveFromCollection,
      UIActionSheet::ButtonType::Destructive);

  groups.emplace_back();
  add(CanBeListed(*Item, owned.get()), "icon-add-to-marketplace", Strings::list_on_marketplace, AddToMarketplace);
  add(Item->Type != GameItemType::Pet, "icon-share", Strings::share_item, Share);

  groups.emplace_back();
  const bool isPet = Item->Type == GameItemType::Pet;
  // Recycling needs a copy that is both discardable and available, and is offered only in the
  // closet and when browsing. For a pet the button is marked as destructive.
  add((Mode == ItemInfoMode::Closet || Mode == ItemInfoMode::Browse) && IsRecyclable(*Item) && owned &&
          owned->IsDiscardable() && owned->IsAvailable(),
      "icon-recycle", isPet ? Strings::recycle_pet : Strings::recycle, Recycle,
      isPet ? UIActionSheet::ButtonType::Destructive : UIActionSheet::ButtonType::Regular);

  // Groups are created whether or not anything lands in them, so the empty ones go here. If none
  // is left, no sheet opens.
  std::erase_if(groups, [](auto& group) { return group.Buttons.empty(); });
  if (groups.empty()) return;
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = std::move(groups)}, .Origin = origin});
}

}  // namespace Vaziza::UI
