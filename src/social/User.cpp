/*
 * Keeps one shared object per user id and merges into it what records say. The Get functions find
 * or create the object through Share, then hand the record to Update, which takes over differing
 * fields, gathers their flags and dispatches one UserUpdated. The registry holds plain pointers
 * and keeps nobody alive; a user whose last holder lets go is deleted on the main thread and
 * leaves the registry then. Nothing locks the registry, so calls that touch it belong on one
 * thread.
 */
#include "social/User.h"

#include "avatar/Pet.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "core/ObjectId.h"
#include "core/RichText.h"
#include "items/ProfileBackground.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace {

constexpr float SpeakingTimeout = 1;  // in seconds
constexpr std::chrono::seconds ActiveTime(180);

// Everybody whom somebody holds. Users remove themselves when they go.
std::unordered_map<std::string, User*>& Shared() {
  static auto* users = new std::unordered_map<std::string, User*>;  // users may outlive main
  return *users;
}

// Takes over what is new. Returns whether it was.
template <class T, class N>
bool Replace(T& value, N&& now) {
  if (value == now) return false;
  value = std::forward<N>(now);
  return true;
}

// Two outfits are the same if they look the same, pets and all.
bool IsNew(const Ref<const Outfit>& now, const Ref<const Outfit>& before) {
  // Pets are compared by id apart from the clothes; an empty id stands for no pet.
  auto petOf = [](const Outfit& outfit) { return outfit.Pet() ? outfit.Pet()->Id : std::string(); };
  // A missing outfit on either side counts as new, even if both are missing.
  return !now || !before || *now != *before || petOf(*now) != petOf(*before);
}

// Everybody wears something: a record that leaves it out says nothing about it.
template <class Record>
Ref<const Outfit> OutfitOf(const Record& record, Ref<const PetEntity> pet, const Ref<const Outfit>& before) {
  // With neither clothes nor pet in the record the same object is returned, so IsNew finds no
  // change. With a pet alone, the old clothes are kept and only the pet is exchanged.
  if (before && !record.outfit() && !record.pet()) return before;
  const auto clothes = before && !record.outfit() ? *before : Outfit::Read(record.outfit(), nullptr);
  return std::make_shared<const Outfit>(clothes.WithPet(std::move(pet)));
}

// Names go into texts of ours, and must not bring tags along.
std::string Clean(std::string_view name) { return RichTextUtils::RemoveAllTags(name); }

template <class T>
std::string IdOf(const Ref<const T>& descriptor) {
  return descriptor ? descriptor->Id : "";
}

// The coroutine takes the action by value, because it must outlive the caller's temporary while
// waiting.
Engine::Routine After(float seconds, std::function<void()> action) {
  co_await Engine::Seconds(seconds);
  action();
}

}  // namespace

Ref<User> User::Share(const std::string& id, std::string name, bool& isNew) {
  // A user already held is returned as they are: the name passed in is used only for a new one.
  auto user = Find(id);
  isNew = !user;
  if (user) return user;
  // The last one to let go may be on any thread.
  user = Ref<User>(new User(id, Clean(name)), [](User* last) { Async::RunOnMainThread([last] { delete last; }); });
  // Replaces the entry of a former object with this id that has no holders left but is not deleted
  // yet.
  Shared()[id] = user.get();
  return user;
}

User::~User() {
  auto found = Shared().find(Id);
  // The entry may belong to another object: a successor made while this one waited for its
  // deletion, or the original of an unregistered copy. Erasing by id alone would make that one
  // unfindable.
  if (found != Shared().end() && found->second == this) Shared().erase(found);
}

Ref<User> User::Find(const std::string& id) {
  auto found = Shared().find(id);
  // Between the last release and the deletion the entry is still there, but lock gives null, so a
  // dying user is not handed out again.
  return found == Shared().end() ? nullptr : found->second->weak_from_this().lock();
}

Ref<User> User::FindByName(std::string_view name) {
  for (auto& [id, user] : Shared()) {
    // Names are compared exactly, case included, in the map's unspecified order.
    if (user->Name != name) continue;
    if (auto found = user->weak_from_this().lock()) return found;
  }
  return nullptr;
}

std::vector<Ref<User>> User::All() {
  std::vector<Ref<User>> all;
  for (auto& [id, user] : Shared()) {
    // The list holds everybody in it, so nobody goes while the caller walks through it.
    if (auto held = user->weak_from_this().lock()) all.push_back(std::move(held));
  }
  return all;
}

void User::ForgetAll() {
  s_local = nullptr;
  // Users held elsewhere live on but are no longer found. Their destructors cope with a missing
  // entry, and the next record with their id makes a new object.
  Shared().clear();
}

Ref<User> User::Get(const fbs::user::User& record, Bool isModerator, bool ignoreAgeVerified) {
  if (!record.id()) throw WireError("A user without an id");
  bool isNew;
  auto user = Share(record.id()->str(), "", isNew);
  user->Update(record, !isNew, isModerator, ignoreAgeVerified);  // of a new one nobody has heard yet
  return user;
}

Ref<User> User::Get(const fbs::avatar::Avatar& record, Bool isModerator) {
  if (!record.user_id()) throw WireError("An avatar without a user");
  bool isNew;
  auto user = Share(record.user_id()->str(), "", isNew);
  // Unlike with a user record, this dispatches for a new user too.
  user->Update(record, isModerator);
  return user;
}

Ref<User> User::Get(const std::string& id, std::string name, Ref<const Vaziza::Outfit> outfit) {
  bool isNew;
  auto user = Share(id, std::move(name), isNew);
  if (outfit) user->UpdateOutfit(std::move(outfit));
  return user;
}

std::vector<Ref<User>> User::GetAll(const flatbuffers::Vector<flatbuffers::Offset<fbs::user::User>>* records) {
  return ReadAll(records, [](const fbs::user::User& record) { return Get(record); });
}

Ref<User> User::CopyWithUpdatedOutfit(Ref<const Vaziza::Outfit> outfit,
                                      Ref<const Vaziza::ProfileBackground> profileBackground) const {
  // Made outside Share, so the copy is not registered: Find still gives the original, and updates
  // of one do not reach the other. It is never the local user, as IsLocal compares identity.
  auto copy = std::make_shared<User>(Id, Name);
  // Assigns only the details; speaking and the status flag start afresh.
  static_cast<UserDetails&>(*copy) = *this;
  copy->Outfit = std::move(outfit);
  copy->ProfileBackground = std::move(profileBackground);
  return copy;
}

uint32_t User::VoiceId() const { return uint32_t(ObjectId::FromText(Id)); }

bool User::IsStaff() const {
  using enum fbs::user::UserBadge;
  return Badge == StaffCommunityManager || Badge == StaffDeveloper || Badge == StaffArtist;
}

// LastActive starts at the epoch, so somebody never seen is inactive. Exactly 180 seconds ago is
// already too long.
bool User::IsActive() const { return !HideOnlineStatus && Clock::Current().UtcNow() - LastActive < ActiveTime; }

UserNameBadge User::NameBadge() const {
  if (IsNPC()) return UserNameBadge::NPC;
  return IsStaff() ? UserNameBadge::Staff : IsBot ? UserNameBadge::Bot : UserNameBadge::None;
}

UserNameBadge User::GetProfileNameBadge(bool hideSubscriptionStatus) const {
  // The subscriber's badge gives way to NPC and staff but goes before Bot: a subscribed bot shows
  // DEZuro here and Bot in NameBadge.
  return IsSubscriber && !hideSubscriptionStatus && !IsNPC() && !IsStaff() ? UserNameBadge::DEZuro : NameBadge();
}

void User::SetSpeaking(bool isSpeaking, bool autoStop) {
  const bool wasSpeaking = std::exchange(_isSpeaking, isSpeaking);
  // If the user neither speaks nor spoke, a pending end must go on, or a second "false" would
  // swallow the signal that the first one scheduled.
  if (isSpeaking || wasSpeaking) _speakingEnd.Close();
  // After "true" the timer guards against a missing "false", unless autoStop is off. After "false"
  // it delays the news: IsSpeaking is false at once, but listeners hear of it a second later.
  if (isSpeaking ? autoStop : wasSpeaking) {
    _speakingEnd = Async::StartRoutine(After(SpeakingTimeout, [this] {
      _isSpeaking = false;
      Signal::Dispatch(Signals::UserSpeakingChanged{shared_from_this()});
    }));
  }
  if (isSpeaking && !wasSpeaking) Signal::Dispatch(Signals::UserSpeakingChanged{shared_from_this()});
}

void User::Update(const fbs::user::User& record, bool notify, Bool isModerator, bool ignoreAgeVerified) {
  UserProperty changed{};
  auto take = [&](auto& value, auto&& now, UserProperty property) {
    if (Replace(value, std::forward<decltype(now)>(now))) changed |= property;
  };
  // These two have no flag, so a change of them alone dispatches nothing.
  Privilege = record.privilege();
  IsBot = record.is_bot();
  // An absent username keeps the old name, while an absent display name below becomes empty. Both
  // are cleaned before they are compared, or a name with tags would look changed each time.
  if (record.username()) take(Name, Clean(record.username()->str()), UserProperty::Name);
  take(DisplayName, Clean(flatbuffers::GetString(record.display_name())), UserProperty::DisplayName);
  take(Gender, record.gender(), UserProperty::Gender);
  take(Badge, record.badge(), UserProperty::Badge);
  take(IsSubscriber, record.is_subscriber(), UserProperty::ShowDeZuroBadge);
  if (!ignoreAgeVerified) {
    take(IsAgeVerifiedAbove18, record.is_age_verified_above_18(), UserProperty::IsAgeVerifiedAbove18);
  }
  // Tests whether a value was given, not the value: false takes the role away, and none leaves it
  // alone.
  if (isModerator) take(IsModerator, *isModerator, UserProperty::Moderator);
  auto outfit = OutfitOf(record, PetEntity::ReadNewest(record.pet()), Outfit);
  // Outfits that look the same are not exchanged, so the old object stays and listeners hear
  // nothing.
  if (IsNew(outfit, Outfit)) take(Outfit, std::move(outfit), UserProperty::Outfit);
  auto background = Vaziza::ProfileBackground::Read(record.profile_background());
  if (IdOf(background) != IdOf(ProfileBackground)) {
    take(ProfileBackground, std::move(background), UserProperty::ProfileBackground);
  }
  // Once somebody has shown when they are there, they cannot hide it any more.
  if (!std::exchange(_isStatusKnown, true) || !record.hide_online_status()) {
    take(HideOnlineStatus, record.hide_online_status(), UserProperty::HideStatus);
  }
  // A record that hides the status leaves LastActive alone, so the user turns inactive as time
  // passes.
  if (!record.hide_online_status()) {
    const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow());
    // The offset is added to now: -60 means a minute ago. Now is cut to whole seconds so that
    // fractions do not count as changes, and max keeps an older record from moving the time back.
    take(LastActive, std::max<Clock::Utc>(LastActive, now + std::chrono::seconds(record.last_active_in())),
         UserProperty::LastActive);
  }
  if (notify) DispatchUserUpdate(changed);
}

void User::Update(const fbs::avatar::Avatar& record, Bool isModerator) {
  UserProperty changed{};
  auto take = [&](auto& value, auto&& now, UserProperty property) {
    if (Replace(value, std::forward<decltype(now)>(now))) changed |= property;
  };
  IsBot = record.is_bot();
  if (record.username()) take(Name, Clean(record.username()->str()), UserProperty::Name);
  take(IsBlocked, record.is_blocked(), UserProperty::Blocked);
  // An avatar tells only whether somebody is an NPC. The badge is touched only if it disagrees:
  // StaffArtist stays when is_npc is false, whereas NPC becomes NONE.
  if (record.is_npc() != IsNPC()) {
    take(Badge, record.is_npc() ? fbs::user::UserBadge::NPC : fbs::user::UserBadge::NONE, UserProperty::Badge);
  }
  if (isModerator) take(IsModerator, *isModerator, UserProperty::Moderator);
  auto outfit = OutfitOf(record, PetEntity::Read(record.pet()), Outfit);
  if (IsNew(outfit, Outfit)) take(Outfit, std::move(outfit), UserProperty::Outfit);
  DispatchUserUpdate(changed);
}

void User::UpdateOutfit(Ref<const Vaziza::Outfit> outfit) {
  if (!IsNew(outfit, Outfit)) return;
  Outfit = std::move(outfit);
  DispatchUserUpdate(UserProperty::Outfit);
}

void User::UpdatePet(Ref<const PetEntity> pet) {
  // Outfits are shared and const, so a changed copy is made. UpdateOutfit drops it if the pet's id
  // is the same.
  const auto& worn = Outfit ? *Outfit : Vaziza::Outfit::Default();
  UpdateOutfit(std::make_shared<const Vaziza::Outfit>(worn.WithPet(std::move(pet))));
}

void User::UpdateShowDEZuroBadge(bool isSubscriber) {
  IsSubscriber = isSubscriber;
  DispatchUserUpdate(UserProperty::ShowDeZuroBadge);
}

void User::SetIsAgeVerifiedAbove18(bool isVerified) {
  IsAgeVerifiedAbove18 = isVerified;
  DispatchUserUpdate(UserProperty::IsAgeVerifiedAbove18);
}

void User::DispatchUserUpdate(UserProperty changed) {
  // shared_from_this throws for a user that no Ref holds, so one on the stack cannot report
  // changes.
  if (changed != UserProperty()) Signal::Dispatch(Signals::UserUpdated{shared_from_this(), changed});
}

void User::RequireLocal() const {
  // Callers check this before they write, so a throw leaves the user unchanged. A copy of the
  // local user is refused too.
  if (!IsLocal()) throw Error("This update method can only be called on the local user");
}

void User::UpdateRoles(bool isSpectating, bool isModerating) {
  RequireLocal();
  UserProperty changed{};
  // Both roles are set before the one signal goes out, so no listener sees half of the change.
  if (Replace(IsSpectator, isSpectating)) changed |= UserProperty::Spectator;
  if (Replace(IsModerator, isModerating)) changed |= UserProperty::Moderator;
  DispatchUserUpdate(changed);
}

void User::UpdateCrewRank(fbs::crew::CrewRank rank) {
  RequireLocal();
  // From here on the setters dispatch without comparing, so listeners also hear of a value that
  // stayed the same.
  CrewRank = rank;
  DispatchUserUpdate(UserProperty::CrewRank);
}

void User::UpdateCrew(Ref<const Vaziza::Crew> crew) {
  RequireLocal();
  Crew = std::move(crew);
  DispatchUserUpdate(UserProperty::Crew);
}

void User::UpdateGender(fbs::user::Gender gender) {
  RequireLocal();
  Gender = gender;
  DispatchUserUpdate(UserProperty::Gender);
}

void User::UpdateProfileBackground(Ref<const Vaziza::ProfileBackground> background) {
  RequireLocal();
  ProfileBackground = std::move(background);
  DispatchUserUpdate(UserProperty::ProfileBackground);
}

}  // namespace Vaziza
