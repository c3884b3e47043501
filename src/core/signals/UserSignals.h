#pragma once
#include "base/Flags.h"
#include "core/signals/Types.h"

namespace Vaziza {

enum class UserProperty : int32_t {
  Name = 1, Gender = 2, LastActive = 4, Outfit = 8, Spectator = 16, Moderator = 32, HideStatus = 64, Blocked = 128,
  Badge = 256, CrewRank = 512, Crew = 1024, Silenced = 2048, ProfileBackground = 4096, ShowDeZuroBadge = 8192,
  DisplayName = 16384, IsAgeVerifiedAbove18 = 32768, All = 2147483647,
};
FLAGS(UserProperty)

}  // namespace Vaziza

// Users and how they relate.
namespace Vaziza::Signals {

struct UserUpdated {
  Ref<Vaziza::User> User;
  UserProperty Properties;  // what changed

  bool LastActiveChanged() const { return Has(Properties, UserProperty::LastActive); }
  bool OutfitChanged() const { return Has(Properties, UserProperty::Outfit); }
  bool CrewChanged() const { return Has(Properties, UserProperty::Crew); }
  bool SilencedChanged() const { return Has(Properties, UserProperty::Silenced); }
  bool OnlyLastActiveChanged() const { return Properties == UserProperty::LastActive; }
};
struct UserSpeakingChanged {
  Ref<Vaziza::User> User;
};
struct UserProfileStale {  // fetch it again
  Ref<Vaziza::User> User;
};
struct UserProfileFollowStateUpdated {  // the local user followed or unfollowed this one
  Ref<Vaziza::User> User;
  UserFollowState FollowState;
};
struct UserBlocked {
  Ref<Vaziza::User> Blocker, User;
  bool Blocked;  // or no longer
};
struct UserPrivacyUpdated {  // the local user's
  Ref<const PrivacySettings> Privacy;
};

struct RoomUserClicked {  // wherever the room shows that user
  Ref<Vaziza::User> User;
};
struct RoomVoiceUserClicked {
  Ref<Vaziza::User> User;
};
struct StartWhisper {
  Ref<Vaziza::User> User;
};
struct MentionUserInComment {  // in the one that is being written
  Ref<Vaziza::User> User;
};
struct CloseMiniProfileRequest {};

struct HomeRoomChanged {  // the local user's
  Ref<const RoomAddress> NewHomeAddress;
};
struct ItemFavoritedStatusChanged {
  bool IsFavorited;
  std::string ItemId;
  fbs::networking::socket::user::ObjectFavoriteType ItemType;
};
struct SeasonPhoneStatusChanged {
  bool IsAlwaysOn;
};
struct SeasonPhoneShow {
  bool Show;
};
struct SeasonPhoneIntroStateChanged {
  bool IsIntroShown;
};

}  // namespace Vaziza::Signals
