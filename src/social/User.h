#pragma once
#include "core/signals/UserSignals.h"
#include "social/UserNameBadge.h"

namespace Vaziza {

class Outfit;
class PetEntity;
struct Crew;
struct ProfileBackground;

// How the local user stands to another one.
enum class UserFollowState { None, Follower, Following, Blocked, Requested, Friends };

// What is known of a user. Write it only where nobody sees that user yet: User has functions that tell of changes.
struct UserDetails {
  std::string Name{}, DisplayName{};
  fbs::user::Gender Gender = fbs::user::Gender::Unknown;
  fbs::user::UserBadge Badge = fbs::user::UserBadge::NONE;
  fbs::user::Privilege Privilege = fbs::user::Privilege::NotRegistered;
  Ref<const Vaziza::Outfit> Outfit{};
  Ref<const Vaziza::ProfileBackground> ProfileBackground{};  // none: the usual one
  Clock::Utc LastActive{};
  bool HideOnlineStatus = false, IsAgeVerifiedAbove18 = false, IsSubscriber = false, IsBot = false;
  bool IsBlocked = false;                                              // by the local user
  std::optional<UserFollowState> FollowState{};  // how the local user stands to them, as it was told last
  bool IsModerator = false, IsSilenced = false, IsSpectator = false;  // in the present room
  Ref<const Vaziza::Crew> Crew{};                                      // of the local user alone, as the rank
  fbs::crew::CrewRank CrewRank = fbs::crew::CrewRank::NONE;
};

// Anybody whom the user may meet. While somebody holds them, there is one object for each, which all records share:
// compare them by identity. What changes is told by UserUpdated.
class User final : public UserDetails, public std::enable_shared_from_this<User> {
 public:
  using Bool = std::optional<bool>;

  // Whom a record is about, with what it says of them. Records that may be absent give none, also if they have no id.
  static Ref<User> Get(const fbs::user::User& record, Bool isModerator = {}, bool ignoreAgeVerified = false);
  static Ref<User> Get(const fbs::user::User* record) { return record && record->id() ? Get(*record) : nullptr; }
  static Ref<User> Get(const fbs::avatar::Avatar& record, Bool isModerator = {});
  static Ref<User> Get(const std::string& id, std::string name, Ref<const Vaziza::Outfit> outfit = {});
  static std::vector<Ref<User>> GetAll(const flatbuffers::Vector<flatbuffers::Offset<fbs::user::User>>* records);
  static Ref<User> Find(const std::string& id);  // none unless somebody holds them
  static Ref<User> FindByName(std::string_view name);
  static std::vector<Ref<User>> All();

  static const Ref<User>& Local() { return s_local; }  // none while nobody is signed in
  static void SetLocal(Ref<User> user) { s_local = std::move(user); }
  static void ForgetAll();  // what one user knows of the others does not hold for the next one

  // Somebody whom no record knows: who only shows clothes, for example.
  User(std::string id, std::string name) : UserDetails{.Name = std::move(name)}, Id(std::move(id)) {}
  User(const User&) = delete;
  ~User();
  Ref<User> CopyWithUpdatedOutfit(Ref<const Vaziza::Outfit> outfit,
                                  Ref<const Vaziza::ProfileBackground> profileBackground) const;

  const std::string Id;

  std::string Handle() const { return "@" + Name; }
  const std::string& ShownName() const { return DisplayName.empty() ? Name : DisplayName; }  // as others read it
  uint32_t VoiceId() const;  // in voice channels
  bool IsLocal() const { return this == s_local.get(); }
  bool IsNPC() const { return Badge == fbs::user::UserBadge::NPC; }
  bool IsAdmin() const { return Privilege == fbs::user::Privilege::Admin; }
  bool IsStaff() const;
  bool HasModPrivilege() const { return Privilege > fbs::user::Privilege::Official; }
  bool IsActive() const;  // was a moment ago, as far as others may know
  UserNameBadge NameBadge() const;
  UserNameBadge GetProfileNameBadge(bool hideSubscriptionStatus) const;

  // Speaking ends by itself after a moment of silence, and listeners hear of no shorter one.
  bool IsSpeaking() const { return _isSpeaking; }
  void SetSpeaking(bool isSpeaking, bool autoStop = true);

  // These take over what is new, and tell of it.
  void Update(const fbs::user::User& record, bool notify = true, Bool isModerator = {}, bool ignoreAgeVerified = false);
  void Update(const fbs::avatar::Avatar& record, Bool isModerator = {});
  void UpdateOutfit(Ref<const Vaziza::Outfit> outfit);
  void UpdatePet(Ref<const PetEntity> pet);
  void UpdateSilenced(bool isSilenced) { Change(IsSilenced, isSilenced, UserProperty::Silenced); }
  void UpdateModerator(bool isModerator) { Change(IsModerator, isModerator, UserProperty::Moderator); }
  void UpdateBlocked(bool isBlocked) { Change(IsBlocked, isBlocked, UserProperty::Blocked); }
  void UpdateShowDEZuroBadge(bool isSubscriber);
  void SetIsAgeVerifiedAbove18(bool isVerified);
  void DispatchUserUpdate(UserProperty changed);

  // The local user's own; for anybody else these throw.
  void UpdateRoles(bool isSpectating, bool isModerating);
  void UpdateCrewRank(fbs::crew::CrewRank rank);
  void UpdateCrew(Ref<const Vaziza::Crew> crew);
  void UpdateGender(fbs::user::Gender gender);
  void UpdateProfileBackground(Ref<const Vaziza::ProfileBackground> background);

 private:
  static Ref<User> Share(const std::string& id, std::string name, bool& isNew);
  void RequireLocal() const;
  void Change(bool& value, bool now, UserProperty property) {
    if (std::exchange(value, now) != now) DispatchUserUpdate(property);
  }

  static inline Ref<User> s_local;
  bool _isStatusKnown = false;  // HideOnlineStatus came from a record
  bool _isSpeaking = false;
  Connection _speakingEnd;
};

}  // namespace Vaziza
