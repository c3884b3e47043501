/*
 * Carries out what a user picks in an item's menu, from wishing, sharing and previewing to
 * recycling the item or moving it between collections. OpenMenu gathers the page's state and one
 * callback per action into an options object, where an empty callback marks an action that is not
 * possible now. Callbacks that use the page hold a bare pointer to it and are therefore wrapped in
 * WhileThere. Hiding and removing share TakeAway, which asks the user, waits for the change and
 * then closes the page.
 */
#include "commands/AskWhether.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "engine/device/Plugins.h"
#include "items/InventoryCollectionsManager.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/RecyclePet.h"
#include "screens/items/UIItemInfo.h"
#include "screens/items/UIItemInfoFloatingButtons.h"
#include "screens/items/UIItemInfoShowcase.h"
#include "screens/items/UIItemOptionsMenu.h"
#include "screens/items/UIItemPreview.h"
#include "screens/main/CommandTable.h"
#include "screens/market/UIMarketplaceListItemPrice.h"
#include "shop/Showcase.h"
#include "shop/Wishlist.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIPopover.h"

// What the menu of an item does.
namespace Vaziza::UI {

using InCollection = ItemInfoConfiguration::InventoryCollectionItemInfo;

void UIItemInfo::OpenMenu(const Ref<Engine::VisualElement>& origin) {
  const auto item = _configuration.Item;
  const auto* showcase = _configuration.Get<ItemInfoConfiguration::ShowcaseInfo>();
  // Turns a member function into a callback for the menu. The state passed below is a snapshot,
  // but a method called this way reads the page's members afresh.
  const auto then = [this](void (UIItemInfo::*act)()) -> std::function<void()> { return WhileThere(*this, [this, act] { (this->*act)(); }); };
  const auto showcases = [this](bool add) {
    return WhileThere(*this, [this, add] { _floatingButtons->ShowcaseButton().AddToShowcase(add); });
  };
  // The empty ConfirmRecycling is just a probe for whether the command can be carried out at
  // present. Pets need no such probe, because Recycle sends them to RecyclePet instead.
  const bool canRecycle = item->Type == GameItemType::Pet || CanCarryOut(ConfirmRecycling{});
  UIItemOptionsMenu{
      .Mode = _configuration.Mode,
      .Item = item,
      .IsOnWishlist = _isOnWishlist,
      .IsInLocalUserShowcase = showcase && showcase->Owner && showcase->Owner->IsLocal(),
      .IsInShowcase = IsInShowcase(*item),
      .FromOtherPlace = _fromOtherPlaceConfig,
      .Recycle = canRecycle ? std::function<void()>(then(&UIItemInfo::Recycle)) : nullptr,
      .ToggleWishlist = then(&UIItemInfo::ToggleWishlist),
      .Preview = then(&UIItemInfo::OpenPreview),
      .MessageUser = WhileThere(*this, [this] { _floatingButtons->ShowcaseButton().MessageOwner(); }),
      .AddToShowcase = showcases(true),
      .RemoveFromShowcase = showcases(false),
      .RenamePet = CanCarryOut(RenamePet{}) ? [item] { ScheduleCommand(RenamePet{item}); } : std::function<void()>(),
      .AddToMarketplace = then(&UIItemInfo::OfferInMarketplace),
      .Share = then(&UIItemInfo::Share),
      .AddToCollection = AddToCollectionAction(),
      .RemoveFromCollection = RemoveFromCollectionAction(),
      .Hide = HideAction(),
  }.Open(origin);
}

// What is shown follows when the servers have agreed.
void UIItemInfo::ToggleWishlist() {
  // Read before the request starts, so the direction is settled at the press and does not change
  // if the answer about the wishlist arrives meanwhile.
  const bool isWished = _isOnWishlist.value_or(false);
  // The coroutine captures the item and the flag but not the page, so the request does not depend
  // on the page staying open.
  Async::Run([item = _configuration.Item, isWished]() -> Task<> {
    auto& wishes = Module::Get<IWishlist>();
    if (isWished) co_await wishes.RemoveFromWishlist(item);
    else co_await wishes.AddToWishlist(item);
  });
}

void UIItemInfo::Recycle() {
  // Recycling is confirmed and done later, when the page may be gone, so the closing is guarded
  // too.
  const auto close = WhileThere(*this, [this] { Close(); });
  const auto& item = _configuration.Item;
  // A pet is recycled singly, whatever amount the item carries.
  if (item->Type == GameItemType::Pet) return RecyclePet(item->WithAmount(1), close);
  // With 5 owned, 4 are passed on. With 1 owned the difference is 0, which is raised to 1 so that
  // a last piece can still be recycled.
  const int32_t amount = std::max(item->Amount - 1, 1);  // one stays
  ScheduleCommand(ConfirmRecycling{.Items = {item->WithAmount(amount)}, .OnRecycled = close});
}

// Sharing means putting a link, built from the item's id and type, on the clipboard. Nothing on
// the page changes by that, so a toast tells the user.
void UIItemInfo::Share() {
  const auto& item = *_configuration.Item;
  Engine::Plugins::Current().clipboard->SetText(DeepLinkBuilder::BuildItemDetailsLink(item.Id, item.Type));
  ScheduleCommand(ShowIconTextToast{Strings::item_link_copied, "icon-link"});
}

void UIItemInfo::OpenPreview() {
  OpenItemPreview(_configuration.Item, _configuration.LCCItem);
  // The preview is opened first, while the page and its configuration are certainly still there.
  // Outside a popover the page stays open.
  if (UIPopover::IsInPopover(*this)) Close();
}

// One piece is offered, however many the user has.
void UIItemInfo::OfferInMarketplace() { UIMarketplaceListItemPrice::Open(_configuration.Item->WithAmount(1)); }

// --- The user's own collections

void UIItemInfo::TakeAway(AskWhether question, std::function<Task<>()> take) {
  // Question and action are moved into the coroutine because it goes on after TakeAway has
  // returned. If the user declines, take is not called and the page stays as it is.
  RunAsync([this, question = std::move(question), take = std::move(take)](Ref<AsyncContext>) -> Task<> {
    if (!co_await AskUser(question)) co_return;
    // Kept in a named local so that it lives until the coroutine ends. An unnamed result would be
    // destroyed before take had even started.
    const auto waiting = ShowLoadingSoon(*_moreButton);
    co_await take();
    // The page may have been disposed of during the wait. If take throws, this line is not reached
    // and the page stays open.
    if (!IsDisposed()) Close();
  }, {.modal = false, .disable = false});
}

std::function<void()> UIItemInfo::HideAction() {
  const auto* shown = _configuration.Get<InCollection>();
  // Without collection info shown is null, and the mode alone decides. With it, an item that is
  // hidden already cannot be hidden again.
  if (_configuration.Mode != ItemInfoMode::Browse || (shown && shown->Item->IsHidden)) return nullptr;
  return WhileThere(*this, [this] {
    TakeAway(InventoryCollectionsManager::AboutHiding(1), [this] {
      return Module::Get<InventoryCollectionsManager>().SetItemsHidden({_configuration.Item}, true);
    });
  });
}

// This opens the choice of a collection and leaves the page open, since the item is not taken away
// from where it is shown.
void UIItemInfo::AddToCollection() { ScheduleCommand(ChooseInventoryCollection{{_configuration.Item}}); }

std::function<void()> UIItemInfo::AddToCollectionAction() {
  const auto* shown = _configuration.Get<InCollection>();
  // Needs an item shown from a collection other than the hidden ones. The next line also asks,
  // with an empty command, whether the choice can be opened at present.
  const bool isOffered = shown && shown->Collection->Type != InventoryCollection::Kind::Hidden;
  if (!isOffered || !CanCarryOut(ChooseInventoryCollection{})) return nullptr;
  return WhileThere(*this, [this] { AddToCollection(); });
}

std::function<void()> UIItemInfo::RemoveFromCollectionAction() {
  const auto* shown = _configuration.Get<InCollection>();
  if (!shown || shown->Collection->Type == InventoryCollection::Kind::Favourites) return nullptr;
  // The collection is captured by itself because shown points into _configuration, which may have
  // changed by the time the user agrees.
  return WhileThere(*this, [this, collection = shown->Collection] {
    TakeAway(InventoryCollectionsManager::AboutRemoving(1), [this, collection] {
      return Module::Get<InventoryCollectionsManager>().RemoveItems({_configuration.Item}, collection);
    });
  });
}

}  // namespace Vaziza::UI
