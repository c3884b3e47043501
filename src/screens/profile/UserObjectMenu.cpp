/*
 * Opens the menus for the places, designed items, showcase items and wishes on a profile. They
 * share one pattern: a button is built from the state at opening, and its action waits for the
 * server before it tells the caller. Pin buttons come from PinButton, which also changes the
 * object's own flag and shows a toast; the menus differ in words, in pin type and in whom they
 * tell afterwards.
 */
#include "screens/profile/UserObjectMenu.h"

#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "items/ItemTypes.h"
#include "items/PinningManager.h"
#include "l10n/strings/screens/profile.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "shop/Showcase.h"
#include "shop/Wishlist.h"

namespace Vaziza {

using UI::UIActionSheet;
using PinType = IPinningManager::ObjectPinType;

namespace {

struct PinWords {
  LocalizedString Pin, Unpin, Pinned, Unpinned;
};

// Works for whatever has an Id and an IsPinned that can be written. The action holds its own Ref
// to the object, so the object lives as long as the button's action does.
template <class T>
UIActionSheet::Button PinButton(const Ref<T>& object, PinType type, const PinWords& words,
                                std::function<void()> onChanged) {
  // Read once, so that icon, title, request and toast agree even if the flag changes while the
  // menu is open. For a pinned object the title is Unpin, the flag becomes false and the toast
  // says Unpinned.
  const bool isPinned = object->IsPinned;
  return {.Icon = isPinned ? "icon-pin-small" : "icon-pin-unfilled",
          .Title = isPinned ? words.Unpin : words.Pin,
          .Action = [=] {
            Async::Run([=]() -> Task<> {
              // The order matters: if the request throws, the flag stays as it was, and neither
              // the toast nor the callback follows. The request is given the state before the
              // press.
              co_await Module::Get<IPinningManager>().PinObjectAsync(object->Id, type, isPinned);
              object->IsPinned = !isPinned;
              ScheduleCommand(ShowConfirmationToast{isPinned ? words.Unpinned : words.Pinned});
              // Comes last, so that a caller who sorts or redraws finds the new flag already in
              // the object.
              if (onChanged) onChanged();
            });
          }};
}

}  // namespace

void OpenOwnerPlaceMenu(const Ref<ILocationInfo>& place, const Ref<Engine::VisualElement>& origin,
                        std::function<void()> onChanged) {
  // Null for places that are no WorldInfo; these count as rooms below.
  const auto world = std::dynamic_pointer_cast<WorldInfo>(place);
  // A managed room is a WorldInfo as well, but its button speaks of a room. The pin type still
  // follows the class, so it is pinned as a World.
  const bool isManaged = world && world->IsManagedRoom();
  const PinWords words{world && !isManaged ? Strings::pin_world : Strings::pin_room,
                       world && !isManaged ? Strings::unpin_world : Strings::unpin_room,
                       world ? Strings::world_pinned : Strings::room_pinned,
                       world ? Strings::world_unpinned : Strings::room_unpinned};
  UIActionSheet::Category category;
  category.Buttons.push_back(PinButton(place, world ? PinType::World : PinType::Room, words, std::move(onChanged)));
  // Only a world without an OwnedRoom goes without the info button; plain rooms have it in any
  // case.
  if (!world || world->OwnedRoom) {
    category.Buttons.push_back({.Icon = "icon-info", .Title = Strings::info, .Action = [place] {
                                  ScheduleCommand(OpenRoomInfoSlideup{place});
                                }});
  }
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {std::move(category)}}, .Origin = origin});
}

void OpenOwnerItemMenu(const Ref<GameItem>& item, std::function<void()> onChanged) {
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{PinButton(item, PinType::DesignedItem,
                                                   {Strings::pin, Strings::unpin, Strings::designed_item_pinned,
                                                    Strings::designed_item_unpinned},
                                                   std::move(onChanged))}}}}});
}

// Separate from the menu, so that the button can stand elsewhere too. Instead of a callback it
// dispatches a signal, once the flag has been changed.
UIActionSheet::Button ShowcasePinButton(const Ref<GameItem>& item) {
  return PinButton(item, PinType::Showcase,
                   {Strings::pin, Strings::unpin, Strings::showcase_pinned, Strings::showcase_unpinned},
                   [item] { Signal::Dispatch(Signals::ShowcaseItemPinnedStatusChange{item}); });
}

void OpenShowcaseItemMenu(const Ref<GameItem>& item) {
  UIActionSheet::Category category;
  category.Buttons = {ShowcasePinButton(item),
                      {.Icon = "icon-delete", .Title = Strings::remove_from_showcase, .Action = [item] {
                         // False takes the item out of the showcase. No callback is run here.
                         Async::Run([=] { return ChangeShowcaseAsync(item, false); });
                       }}};
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {std::move(category)}}});
}

void OpenWishMenu(const Ref<GameItem>& item, bool isWished, std::function<void()> onChanged) {
  // Nothing opens for types that a wishlist does not take, whatever isWished says.
  if (!CanBeAddedToWishlist(item->Type)) return;
  UIActionSheet::Button change{.Icon = isWished ? "icon-delete" : "icon-bookmark-unfilled",
                               .Title = isWished ? Strings::remove_from_wishlist : Strings::add_to_wishlist,
                               .Action = [=] {
                                 // Which way it goes was settled by the caller when the menu
                                 // opened; the wishlist is not asked again. The callback may be
                                 // empty, as it is by default, and runs only after the server's
                                 // answer.
                                 Async::Run([=]() -> Task<> {
                                   auto& wishlist = Module::Get<IWishlist>();
                                   if (isWished) co_await wishlist.RemoveFromWishlist(item);
                                   else co_await wishlist.AddToWishlist(item);
                                   if (onChanged) onChanged();
                                 });
                               }};
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {{{std::move(change)}}}}});
}

}  // namespace Vaziza
