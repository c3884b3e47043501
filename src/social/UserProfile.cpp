/*
 * Turns the server's profile messages into immutable, shared objects, a full one for the profile
 * and a small one for the card. Both need a user status, and reading it also updates the follow
 * state of the shared User, so a read is not free of side effects. Missing texts become empty
 * strings.
 */
#include "social/UserProfile.h"

#include "core/Dates.h"
#include "net/WireRead.h"
#include "social/Crew.h"

namespace Vaziza {

using flatbuffers::GetString;

Ref<const UserProfile> UserProfile::Read(const fbs::user::Profile& profile) {
  // Named because the list below is built from its begin and end, which must belong to the same
  // range.
  const auto tags = Entries(profile.tags());
  // The follower count leaves out the user's own entry. Raising it to at least 1 before
  // subtracting keeps an unsigned 0 from wrapping round: 0 and 1 both give 0, and 5 gives 4.
  return std::make_shared<UserProfile>(
      UserProfile{.UserStatus = UserStatus::Read(Needed(profile.user_status())),
                  .Bio = GetString(profile.bio()),
                  .BioLanguage = GetString(profile.bio_language()),
                  .CountryCode = GetString(profile.country_code()),
                  .JoinedAt = FromUnixSeconds(profile.joined_at()),
                  .FollowingCount = int32_t(profile.num_following()),
                  .FollowerCount = int32_t(std::max(profile.num_followers(), 1u) - 1),  // everybody follows themselves
                  .FriendCount = int32_t(profile.num_friends()),
                  .Crew = Crew::Read(profile.crew()),
                  .Pose = Pose::Read(profile.pose()),
                  .OnlinePrivacy = profile.online_privacy(),
                  .RoomPrivacy = profile.current_room_privacy(),
                  .HideNewsfeed = profile.hide_newsfeed(),
                  .HideCountry = profile.hide_country(),
                  .HideSubscriptionStatus = profile.hide_subscription_status(),
                  .HideWishlist = profile.hide_wishlist(),
                  .HideLooks = profile.hide_looks(),
                  .IsDeactivated = profile.is_deactivated(),
                  .SocialLinks = ReadAll(profile.social_links(), SocialLink::Read),
                  .ProfileTags = {tags.begin(), tags.end()}});
}

// Takes the same status path as the full profile, so opening a card refreshes that user's follow
// state too.
Ref<const MiniProfile> MiniProfile::Read(const fbs::networking::socket::user::GetMiniProfileResponse& answer) {
  return std::make_shared<MiniProfile>(MiniProfile{.UserStatus = UserStatus::Read(Needed(answer.status())),
                                                   .Bio = GetString(answer.bio()),
                                                   .BioLanguage = GetString(answer.bio_language()),
                                                   .Crew = Crew::Read(answer.crew()),
                                                   .HideSubscriptionStatus = answer.hide_subscription_status()});
}

}  // namespace Vaziza
