/*
 * Keeps a list of what the local user wished for and sends changes of it to the servers. The first
 * check in a session loads the list; after that, each answered change updates it, is announced and
 * shows a toast. IsItemOnWishlist looks at this list alone, so before the load it may say no to
 * something that was wished for. Pages from GetWishlist go to the caller and don't touch the list.
 */
#include "shop/WishlistManager.h"

#include "avatar/Pet.h"
#include "commands/Items.h"
#include "commands/Toasts.h"
#include "core/Dates.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(WishlistManager)

namespace shop = fbs::networking::socket::shop;
using flatbuffers::GetString;

Ref<const Shop::WishlistItem> Shop::WishlistItem::Read(const fbs::shop::WishListItem& table) {
  auto wish = std::make_shared<WishlistItem>();
  wish->Id = GetString(table.id());
  wish->Item = GameItem::Read(Needed(table.item()))->WithAmount(1);
  wish->AddedAt = FromUnixSeconds(table.added_at());
  if (table.min_price()) {
    wish->MinPrice = CurrencyCost::Read(table.min_price());
    // Amounts of 0 and below all become -1, so that callers have one value to test; the currency
    // stays. No price in the table leaves MinPrice empty, which is a different case.
    if (wish->MinPrice->Amount < 1) wish->MinPrice = CurrencyCost{wish->MinPrice->Type, -1};
  }
  wish->AvailableInGrabId = GetString(table.available_in_grab_id());
  return wish;
}

Task<> WishlistManager::LoadAsync(Ref<AsyncContext>) {
  // A new session marks the list as outdated but keeps its entries, so buttons have something to
  // show until it is loaded again. They are cleared when the user leaves, or the next one would
  // see them.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { _isLoaded = false; });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) _entries.clear();
  });
  co_return;
}

// Load fills the same three parts from the wire. Both have to build them alike, or a lookup misses
// items that are on the list.
WishlistManager::Entry WishlistManager::EntryOf(const GameItem& item) {
  return {item.Id, item.IsNFI() || item.IsNFITemplate(), item.PetInfo ? item.PetInfo->StackId : ""};
}

bool WishlistManager::IsItemOnWishlist(const GameItem& item) const {
  return std::ranges::find(_entries, EntryOf(item)) != _entries.end();
}

Task<bool> WishlistManager::CheckIfItemIsOnWishlist(Ref<const GameItem> item) {
  // A load that fails leaves _isLoaded false, so the next check tries again.
  if (!_isLoaded) co_await _loading.Once("all", [this] { return Load(); });
  co_return IsItemOnWishlist(*item);
}

Task<> WishlistManager::Load() {
  // If _edits is 4 when the request leaves and a change makes it 5 during the wait, the answer may
  // be too old and another round follows. The -1 differs from any count, so there is at least one
  // round.
  for (int before = -1; before != _edits;) {  // what was saved or removed meanwhile may be missing
    before = _edits;
    WireBuilder builder;
    const auto request = shop::CreateLoadWishListRequest(builder);
    const auto answer = co_await AskServer<shop::LoadWishListResponse>(std::move(builder), request);
    // Cleared after the answer and filled without another wait, so a failed request keeps the old
    // entries.
    _entries.clear();
    for (auto* item : Entries(answer->items())) {
      const auto pet = PetInfo::Read(item->pet_info());
      _entries.push_back({GetString(item->id()), item->is_nfi(), pet ? pet->StackId : ""});
    }
  }
  _isLoaded = true;
}

Task<> WishlistManager::Want(Ref<const GameItem> item, bool isWanted) {
  auto key = item->Key().ToString();
  return _wishes.Want(std::move(key), {item->WithAmount(1), isWanted});
}

// The wish is taken by value because the names bound to it are used after the wait, when a
// caller's object could be gone.
Task<> WishlistManager::Send(Wish wish) {
  const auto& [item, isWanted] = wish;
  WireBuilder builder;
  const auto request = shop::CreateSetWishListItemRequest(builder, item->Serialize(builder), !isWanted);
  const auto answer = co_await AskServer<shop::SetWishListItemResponse>(std::move(builder), request);
  // Tells a load that is under way to start over.
  ++_edits;
  // Erased in both cases, so that wishing again for something already listed doesn't make a second
  // entry.
  std::erase(_entries, EntryOf(*item));
  if (isWanted) _entries.push_back(EntryOf(*item));
  // A removal is announced without a wish, which is how IsAdded tells the two apart.
  const bool hasEntry = isWanted && answer->item();
  Signal::Announce(Shop::WishlistUpdate{item, hasEntry ? Shop::WishlistItem::Read(*answer->item()) : nullptr});
  if (isWanted) {
    ExecuteCommand(ShowConfirmationToast{.Message = Strings::saved_item, .ShouldClearQueue = true, .OnClick = [] {
                                           ScheduleCommand(RouteToSavedItems());
                                         }});
  } else {
    ExecuteCommand(
        ShowConfirmationToast{.Message = Strings::removed_item_from_wishlist, .ShouldClearQueue = true});
  }
}

Task<Shop::WishlistResponse> WishlistManager::GetWishlist(Shop::WishlistQuery query) {
  WireBuilder builder;
  // An empty text becomes offset 0, so its field is left out of the request.
  auto write = [&](const std::string& text) { return text.empty() ? 0 : builder.Text(text); };
  const auto user = write(query.UserId), text = write(query.Text), last = write(query.LastKnownItemId);
  const auto rarities = builder->CreateVector(query.Rarities);
  flatbuffers::Offset<fbs::item::CurrencyCost> lowest, highest;
  if (query.MinPrice) lowest = query.MinPrice->Serialize(builder);
  if (query.MaxPrice) highest = query.MaxPrice->Serialize(builder);
  // These filters carry no data: being there is the choice, and offset 0 leaves one out.
  const auto clothes = query.ShowClothes ? shop::CreateClothesFilter(builder) : 0;
  const auto furniture = query.ShowFurniture ? shop::CreateFurnitureFilter(builder) : 0;
  const auto emotes = query.ShowEmotes ? shop::CreateEmotesFilter(builder) : 0;
  const auto pets = query.ShowPets ? shop::CreatePetsFilter(builder) : 0;
  const auto request = shop::CreateGetWishListRequest(builder, user, text, rarities, clothes, furniture, emotes, pets,
                                                      lowest, highest, query.SortBy, last);
  const auto answer = co_await AskServer<shop::GetWishListResponse>(std::move(builder), request);
  co_return {ReadAll(answer->items(), Shop::WishlistItem::Read), answer->has_more()};
}

}  // namespace Vaziza
