/*
 * Holds what is known of a user's profile as plain values, in a full and a short form. Each form
 * is made from a server message by its own Read and handed out as const, so holders can share it.
 */
#pragma once
#include "avatar/Look.h"
#include "social/SocialLink.h"
#include "social/UserStatus.h"

namespace Vaziza {

// All that a user tells of themselves.
struct UserProfile {
  // The type needs its namespace because the member bears the same name; the same goes for Crew
  // and Pose.
  Vaziza::UserStatus UserStatus;
  std::string Bio{}, BioLanguage{}, CountryCode{};
  Clock::Utc JoinedAt{};
  int32_t FollowingCount = 0, FollowerCount = 0, FriendCount = 0;
  Ref<const Vaziza::Crew> Crew{};
  std::optional<Vaziza::Pose> Pose{};
  fbs::user::PrivacySetting OnlinePrivacy{}, RoomPrivacy{};
  bool HideNewsfeed = false, HideCountry = false, HideSubscriptionStatus = false, HideWishlist = false;
  bool HideLooks = false, IsDeactivated = false;
  std::vector<SocialLink> SocialLinks{};
  std::vector<fbs::user::ProfileTag> ProfileTags{};

  static Ref<const UserProfile> Read(const fbs::user::Profile& profile);
  // The server marks streamers by a tag, so an empty tag list means no.
  bool IsStreamer() const { return std::ranges::count(ProfileTags, fbs::user::ProfileTag::Streamer) > 0; }
};

// What a card about a user shows.
struct MiniProfile {
  Vaziza::UserStatus UserStatus;
  std::string Bio{}, BioLanguage{};
  Ref<const Vaziza::Crew> Crew{};
  bool HideSubscriptionStatus = false;

  static Ref<const MiniProfile> Read(const fbs::networking::socket::user::GetMiniProfileResponse& answer);
};

}  // namespace Vaziza
