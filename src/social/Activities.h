/*
 * Holds the entries of a user's activity list and the reminders pinned above it as plain records
 * that can be copied and kept. Activity::Read turns one wire record into an Activity, and the
 * ActivityType in it decides which of the optional parts matter. A reminder is instead a
 * std::variant: it is one kind at a time and carries only the fields of that kind.
 * GetActivitiesAsync delivers both lists page by page, and HasMore tells the caller whether asking
 * for another page is worthwhile.
 */
#pragma once
#include "items/CurrencyDescriptor.h"
#include "rooms/RoomAddress.h"
#include "social/UserLists.h"

// What has happened around the local user.
namespace Vaziza {

// Declaring these is enough here, since the records hold them only through Ref and never look
// inside.
class GameItem;
class WorldInfo;

using fbs::user::ActivityType;

struct ActivityGrabMetadata {
  std::string FurnitureId{}, Title{};
  uint32_t ItemsLimit = 0;
  ItemRarity Rarity = ItemRarity::None;
  std::optional<RoomAddress> Room{};
};

struct MarketplaceListingsMetadata {
  Ref<GameItem> LastItem{};
  uint32_t ExpiredListingsCount = 0;
};

struct ActivityDropMetadata {
  std::string DropId{}, Title{}, DeepLinkUrl{}, ImageUrl{};
  Clock::Utc StartsAt{}, ExpiresAt{};
  std::optional<Clock::Utc> RestocksAt{};
};

struct DeeplinkActivityMetadata {
  std::string Title{}, DeeplinkUrl{}, ImageUrl{};
};

// Its type says which of the rest there is. To change one, copy it.
struct Activity {
  std::string Id{};
  // The type is spelled with its namespace because the member has the same name and would hide it
  // within the struct.
  Vaziza::ActivityType ActivityType{};
  Clock::Utc Time{};
  Ref<Vaziza::User> User{};  // who did it
  bool IsFollower = false, IsFollowing = false;
  Ref<Vaziza::Post> Post{};
  std::string Comment{};
  Ref<WorldInfo> World{};
  std::optional<ActivityGrabMetadata> GrabMetadata{};
  // Unlike the metadata around it this is not optional, so its presence says nothing; untouched,
  // it has no item and a count of 0.
  Vaziza::MarketplaceListingsMetadata MarketplaceListingsMetadata{};
  std::optional<FriendSuggestion> ContactFound{};
  std::optional<ActivityDropMetadata> DropMetadata{};
  std::optional<DeeplinkActivityMetadata> DeeplinkMetadata{};
  std::optional<CurrencyCostDescriptor> GrabCurrencyExpired{};

  static Activity Read(const fbs::user::Activity& activity);
};

// --- Reminders above the list

struct PinnedActivityFollowRequestsCount {
  uint32_t Count;
  Ref<Vaziza::User> User;  // one of them
  bool IsNew;
};
struct PinnedActivityGrabToClaim {
  uint32_t Amount;
  std::string FurnitureId, Title;
  Clock::Utc LastUpdated;
  std::optional<RoomAddress> Room;
};
struct PinnedActivityTipJarClaimable {
  std::string FurnitureId{}, FurnitureRenderState{};
  Clock::Utc LastUpdated;
  CurrencyCost GoldEarned;
  std::optional<RoomAddress> Room;
};
struct PinnedActivityMarketplaceClaimable {
  Ref<GameItem> LastItem;
  uint32_t UncollectedListingsCount;
  CurrencyCost UncollectedSum;
  Clock::Utc LastUpdated;
};
struct PinnedActivityExpiringSubscription {
  int32_t ExpiresInDays;
};
struct PinnedActivityContactsFound {
  uint32_t Count;
  std::optional<FriendSuggestion> Contact;  // one of them
  bool IsNew;
};
struct PinnedActivityInviteeJoined {
  Ref<User> Invitee;
  bool IsNew;
};
struct PinnedActivityExpiringGrabCurrency {
  CurrencyCostDescriptor Cost;
  Clock::Utc LastUpdatedAt, ExpiresAt;
};
using PinnedActivity =
    std::variant<PinnedActivityFollowRequestsCount, PinnedActivityGrabToClaim, PinnedActivityTipJarClaimable,
                 PinnedActivityMarketplaceClaimable, PinnedActivityExpiringSubscription, PinnedActivityContactsFound,
                 PinnedActivityInviteeJoined, PinnedActivityExpiringGrabCurrency>;

struct ActivitiesResponse {
  std::vector<Activity> Activities;
  std::vector<PinnedActivity> PinnedActivities;  // on the first page
  bool HasMore;
};
Task<ActivitiesResponse> GetActivitiesAsync(int page);

}  // namespace Vaziza
