#include "social/Activities.h"

#include "core/Dates.h"
#include "core/ObjectId.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "net/WireRead.h"
#include "rooms/directory/WorldInfo.h"
#include "social/IPosts.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

namespace {

std::optional<RoomAddress> ReadRoom(const fbs::room::RoomAddress* room) {
  return room ? std::optional(RoomAddress::Read(*room)) : std::nullopt;
}
Ref<GameItem> ReadItem(const fbs::item::GameItem* item) { return item ? GameItem::Read(*item) : nullptr; }

std::optional<FriendSuggestion> ReadContact(const fbs::user::FriendSuggestion* contact) {
  return contact ? std::optional(FriendSuggestion::Read(*contact)) : std::nullopt;
}

ActivityGrabMetadata Read(const fbs::user::ActivityGrabMetadata& grab) {
  return {GetString(grab.furniture_id()), GetString(grab.title()), grab.items_limit(), grab.rarity(),
          ReadRoom(grab.room())};
}

ActivityDropMetadata Read(const fbs::user::DropNotificationMetadata& drop) {
  auto* restocks = drop.restocks_in();
  return {.DropId = GetString(drop.drop_id()),
          .Title = GetString(drop.title()),
          .DeepLinkUrl = GetString(drop.deeplink_url()),
          .ImageUrl = GetString(drop.image_url()),
          .StartsAt = ToDateTimeRelative(drop.starts_in()),
          .ExpiresAt = ToDateTimeRelative(drop.ends_in()),
          .RestocksAt = restocks ? std::optional(ToDateTimeRelative(restocks->value())) : std::nullopt};
}

DeeplinkActivityMetadata Read(const fbs::user::DeeplinkNotificationMetadata& link) {
  return {GetString(link.title()), GetString(link.deeplink_url()), GetString(link.image_url())};
}

CurrencyCostDescriptor Read(const fbs::user::GrabCurrencyExpiredMetadata& expired) {
  return {CurrencyCost::Read(expired.currency()), CurrencyDescriptor::Read(Needed(expired.descriptor()))};
}

template <class T>
auto ReadIfThere(const T* table) {
  return table ? std::optional(Read(*table)) : std::nullopt;
}

PinnedActivity ReadPinned(const fbs::user::PinnedActivity& pinned) {
  if (auto* requests = pinned.data_as_PinnedActivityFollowRequestsCount()) {
    return PinnedActivityFollowRequestsCount{requests->count(), User::Get(requests->follower()), requests->is_new()};
  }
  if (auto* grab = pinned.data_as_PinnedActivityGrabToClaim()) {
    return PinnedActivityGrabToClaim{grab->amount(), GetString(grab->furniture_id()), GetString(grab->title()),
                                     ToDateTimeRelative(grab->last_updated_in()), ReadRoom(grab->room())};
  }
  if (auto* jar = pinned.data_as_PinnedActivityTipJarClaimable()) {
    return PinnedActivityTipJarClaimable{GetString(jar->furniture_id()), GetString(jar->furniture_render_state()),
                                         ToDateTimeRelative(jar->last_update_in()),
                                         CurrencyCost::Read(jar->gold_earned()), ReadRoom(jar->room())};
  }
  if (auto* sales = pinned.data_as_PinnedActivityMarketplaceClaimable()) {
    return PinnedActivityMarketplaceClaimable{ReadItem(sales->last_item()), sales->uncollected_listings_count(),
                                              CurrencyCost::Read(sales->uncollected_sum()),
                                              ToDateTimeRelative(sales->last_update_in())};
  }
  if (auto* subscription = pinned.data_as_PinnedActivityExpiringSubscription()) {
    return PinnedActivityExpiringSubscription{subscription->expires_in_days()};
  }
  if (auto* contacts = pinned.data_as_PinnedActivityContactsFound()) {
    return PinnedActivityContactsFound{contacts->count(), ReadContact(contacts->contact()), contacts->is_new()};
  }
  if (auto* joined = pinned.data_as_PinnedActivityInviteeJoined()) {
    return PinnedActivityInviteeJoined{User::Get(joined->invitee()), joined->is_new()};
  }
  if (auto* expiring = pinned.data_as_PinnedActivityExpiringGrabCurrency()) {
    auto cost = FindCurrency(CurrencyCost::Read(expiring->currency()));
    if (!cost) throw Error("Missing descriptor for currency in PinnedActivityExpiringGrabCurrency");
    return PinnedActivityExpiringGrabCurrency{*std::move(cost), ToDateTimeRelative(expiring->last_update_in()),
                                              ToDateTimeRelative(expiring->expires_in())};
  }
  throw Error(fmt::format("{} data type not supported", int(pinned.data_type())));
}

}  // namespace

Activity Activity::Read(const fbs::user::Activity& activity) {
  auto* listings = activity.expired_listings_metadata();
  auto* found = activity.contact_found_metadata();
  auto id = GetString(activity.id());
  const auto time = ObjectId::FromText(id).CreationTime();
  auto user = User::Get(activity.user());
  if (user && activity.is_follower()) {  // what was known of them may be older
    using enum UserFollowState;
    if (activity.is_following()) user->FollowState = Friends;
    else if (user->FollowState != Requested) user->FollowState = Follower;
  }
  return {.Id = std::move(id),
          .ActivityType = activity.type(),
          .Time = time,
          .User = std::move(user),
          .IsFollower = activity.is_follower(),
          .IsFollowing = activity.is_following(),
          .Post = activity.post() ? ReadPost(*activity.post()) : nullptr,
          .Comment = activity.comment() ? GetString(activity.comment()->content()) : "",
          .World = activity.world() ? std::make_shared<WorldInfo>(*activity.world()) : nullptr,
          .GrabMetadata = ReadIfThere(activity.grab_metadata()),
          .MarketplaceListingsMetadata = {listings ? ReadItem(listings->last_item()) : nullptr,
                                          listings ? listings->expired_listings_count() : 0},
          .ContactFound = found ? ReadContact(found->contact()) : std::nullopt,
          .DropMetadata = ReadIfThere(activity.drop_notification_metadata()),
          .DeeplinkMetadata = ReadIfThere(activity.deeplink_metadata()),
          .GrabCurrencyExpired = ReadIfThere(activity.grab_currency_expired_metadata())};
}

Task<ActivitiesResponse> GetActivitiesAsync(int page) {
  WireBuilder builder;
  auto request = user::CreateGetActivitiesRequestV2(builder, page);
  auto answer = co_await AskServer<user::GetActivitiesResponseV2>(std::move(builder), request);
  co_return ActivitiesResponse{ReadAll(answer->activities(), Activity::Read),
                               ReadAll(answer->pinned_activities(), ReadPinned), answer->has_more()};
}

}  // namespace Vaziza
