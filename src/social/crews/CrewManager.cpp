/*
 * Keeps the local user's crew and rank up to date, asks the server about crews, and sends changes
 * to them. Joining, leaving, creating and disbanding, like events from the server, end in
 * SetCrewOfLocalUser, which updates the User and announces a lost crew. If the outcome of such a
 * change is unclear, FindCrewOfLocalUser asks the server how things stand. Profiles are cached by
 * crew id, and UpdateCrewData keeps that cache, the page data and the local user's crew in step.
 * Both stores are emptied when the user leaves.
 */
#include "social/crews/CrewManager.h"

#include "analytics/CrewEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "engine/DataAsset.h"
#include "items/AskServer.h"
#include "net/WireRead.h"
#include "social/IUserManager.h"
#include "social/User.h"
#include "social/UserProfile.h"

namespace Vaziza {

namespace crew = fbs::networking::socket::crew;
namespace events = fbs::networking::socket::events;

MODULE_CLASS(CrewManager)

static Ref<const Crew> CrewOfLocalUser() { return User::Local() ? User::Local()->Crew : nullptr; }

// Which rank they have there the servers tell by themselves, but maybe later.
void CrewManager::SetCrewOfLocalUser(Ref<const Crew> crew, CrewRank atLeast) {
  if (!User::Local()) return;
  // The rank only rises here unless the crew is gone: somebody without a rank who joins becomes
  // Member, while a rank already higher stays, because the server may have told it first.
  const auto rank = crew ? std::max(User::Local()->CrewRank, atLeast) : CrewRank::NONE;
  if (rank != User::Local()->CrewRank) User::Local()->UpdateCrewRank(rank);
  SetCrewOfLocalUser(std::move(crew));
}

void CrewManager::SetCrewOfLocalUser(Ref<const Crew> crew) {
  if (!User::Local()) return;
  const auto before = CrewOfLocalUser();
  User::Local()->UpdateCrew(crew);
  // Tells a crew that was left on purpose from one that was taken away. It works because LeaveCrew
  // and DisbandCrew clear the crew while their change is still running under these keys, so the
  // keys here must match theirs.
  const bool isOwnWish = _changes.IsRunning("leave") || _changes.IsRunning("disband") || IsLookingAnew();
  if (before && !crew) Signal::Announce(Signals::CrewLost{before, isOwnWish});
}

Task<> CrewManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<CrewUpdatedEvent>>([this](auto& message) { OnCrewUpdated(*message.Content); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends while the user stays signed in keeps both stores.
    if (end.UserLeft()) Forget();
  });
  ListenWhileLoaded<Signals::UserUpdated>([](auto& signal) {
    auto* analytics = Module::TryGet<IAnalyticsManager>();
    if (!analytics || !signal.CrewChanged() || !signal.User->IsLocal()) return;
    const auto& crew = signal.User->Crew;
    // Without a crew the property is set to no value, so that the old name does not linger.
    analytics->SetUserProperty("crew_name", crew ? std::optional(crew->Name) : std::nullopt);
  });
  co_return;
}

void CrewManager::ReadFields(Engine::DataReader& fields) {
  // The alias gives FIELDS the lower-case name while the values go into the member.
  auto& flagColors = FlagColors;
  FIELDS(flagColors);
}

void CrewManager::Forget() {
  _crewData.clear();
  _crewProfileCache.clear();
}

// What the answers say of the local user holds for one rank.
void CrewManager::OnCrewUpdated(const CrewUpdatedEvent& event) {
  if (!User::Local()) return;
  const auto before = CrewOfLocalUser();
  const auto now = Crew::Read(event.crew());
  // Both the crew left and the crew entered may have changed members, so neither cached profile is
  // kept. On joining a first crew, before is null and is skipped.
  for (auto& crew : {before, now}) {
    if (crew) _crewProfileCache.erase(crew->Id);
  }
  // The event's rank is taken as it is, even if lower, unlike the rank that an own action assumes.
  // It is set before the crew, so that whoever hears of the new crew finds the right rank.
  User::Local()->UpdateCrewRank(event.rank());
  SetCrewOfLocalUser(now);
}

// --- What there is

Task<Ref<const CrewProfile>> CrewManager::GetCrewProfile(std::string crewId) {
  WireBuilder builder;
  const auto request = crew::CreateGetCrewProfileRequest(builder, builder.Text(crewId));
  const auto answer = co_await AskServer<crew::GetCrewProfileResponse>(std::move(builder), request);
  co_return CrewProfile::Read(Needed(answer->crew_profile()));
}

Task<Ref<const CrewProfile>> CrewManager::GetCachedCrewProfileAsync(std::string crewId) {
  // An entry has no age limit: it stays until a crew event concerns it, UpdateCrewData replaces it
  // or the user leaves. Callers who need the present state use GetCrewProfile.
  if (const auto known = _crewProfileCache.find(crewId); known != _crewProfileCache.end()) co_return known->second;
  auto profile = co_await GetCrewProfile(crewId);
  // Reached only with an answer; a failed request throws before this and leaves no entry, so the
  // next caller asks again.
  co_return _crewProfileCache[crewId] = std::move(profile);
}

Task<CrewMembers> CrewManager::GetCrewMembers(std::string crewId) {
  WireBuilder builder;
  const auto request = crew::CreateGetCrewMembersRequest(builder, builder.Text(crewId), 0);
  const auto answer = co_await AskServer<crew::GetCrewMembersResponse>(std::move(builder), request);
  CrewMembers members;
  for (auto* member : Entries(answer->members())) members.push_back(CrewMember::Read(*member));
  // Highest rank first. The sort is stable, so members of equal rank keep the order in which the
  // server sent them.
  std::ranges::stable_sort(members, std::greater(), &CrewMember::Rank);
  co_return members;
}

Task<std::vector<Ref<const CrewProfile>>> CrewManager::FindCrewsAsync(std::string query) {
  WireBuilder builder;
  const auto request = crew::CreateFindCrewsRequest(builder, builder.Text(query));
  const auto answer = co_await AskServer<crew::FindCrewsResponse>(std::move(builder), request);
  std::vector<Ref<const CrewProfile>> found;
  for (auto* profile : Entries(answer->crew_profiles())) found.push_back(CrewProfile::Read(*profile));
  co_return found;
}

Task<CrewManager::UsersPage> CrewManager::GetJoinRequests(int page) {
  WireBuilder builder;
  // The page must not be negative: -1 would become 4294967295.
  const auto request = crew::CreateGetJoinRequestsRequest(builder, uint32_t(page));
  const auto answer = co_await AskServer<crew::GetJoinRequestsResponse>(std::move(builder), request);
  co_return UsersPage{User::GetAll(answer->users()), answer->has_more()};
}

Task<std::vector<Ref<User>>> CrewManager::GetInvitedUsers(std::string crewId, std::string lastInviteeId) {
  WireBuilder builder;
  const auto id = builder.Text(crewId);
  // An offset of 0 leaves the field out of the message, which is how the first page is asked for;
  // later pages name the last user already received.
  const auto last = lastInviteeId.empty() ? 0 : builder.Text(lastInviteeId);
  const auto request = crew::CreateGetCrewInvitesRequest(builder, id, last);
  const auto answer = co_await AskServer<crew::GetCrewInvitesResponse>(std::move(builder), request);
  co_return User::GetAll(answer->invitees());
}

Task<std::vector<CrewEventResult>> CrewManager::GetCrewEventResultsAsync(std::string crewId) {
  WireBuilder builder;
  const auto request = events::CreateGetCrewRecentEventPerformanceRequest(builder, builder.Text(crewId));
  const auto answer = co_await AskServer<events::GetCrewRecentEventPerformanceResponse>(std::move(builder), request);
  std::vector<CrewEventResult> results;
  for (auto* result : Entries(answer->results())) results.push_back(CrewEventResult::Read(*result));
  co_return results;
}

Task<CrewEventDetails> CrewManager::GetCrewEventDetailsAsync(std::string crewId, CrewEventResult result,
                                                             std::string lastMemberId, int lastMemberNumber) {
  WireBuilder builder;
  // The texts must be written before the request builder is opened, because FlatBuffers cannot
  // write a string while a table is being built.
  const auto id = builder.Text(crewId), eventId = builder.Text(result.EventId);
  const auto last = lastMemberId.empty() ? 0 : builder.Text(lastMemberId);
  events::GetCrewEventDetailsRequestBuilder request(builder);
  request.add_crew_id(id);
  request.add_event_id(eventId);
  request.add_theme_ix(uint8_t(result.ThemeIndex));
  request.add_last_member_id(last);
  const auto finished = request.Finish();
  const auto answer = co_await AskServer<events::GetCrewEventDetailsResponse>(std::move(builder), finished);
  // The number of the last member already shown goes to Read rather than to the server, which gets
  // only the id.
  co_return CrewEventDetails::Read(*answer, lastMemberNumber);
}

// --- Coming and going

// Without a crew it is the one that the user's profile names. Whoever may not see a crew any more is not in it.
Task<> CrewManager::FindCrewOfLocalUser(Ref<const Crew> crew) {
  const auto user = User::Local();
  if (!user) co_return;
  auto* users = Module::TryGet<IUserManager>();
  // Needed after an unclear creation, when the id of the new crew is not known yet.
  if (!crew && users) crew = (co_await users->GetUserProfileAsync(user->Id))->Crew;
  if (!crew) co_return;
  Ref<const CrewProfile> profile;
  try {
    // A refusal or an unreadable answer leaves the profile null, which counts below as not being
    // in the crew. Other exceptions pass through and change nothing.
    profile = co_await GetCrewProfile(crew->Id);
  } catch (const WireError&) {
  } catch (const ServerErrorException&) {
  }
  // Somebody else may have signed in during the requests, and the result must not be applied to
  // them.
  if (User::Local() != user) co_return;
  const auto own = CrewOfLocalUser();
  // Being able to see a crew is not enough: a public crew shows its profile to outsiders too, so
  // the rank decides.
  if (profile && profile->Crew && profile->Rank >= CrewRank::Member) {
    user->UpdateCrewRank(profile->Rank);
    SetCrewOfLocalUser(profile->Crew);
  } else if (own && own->Id == crew->Id) {
    // Clears the crew only if it is the one asked about. After a failed attempt to join crew A, a
    // member of crew B stays in B.
    SetCrewOfLocalUser(nullptr, CrewRank::NONE);
  }
}

Task<> CrewManager::JoinCrewAsync(Ref<const Crew> wanted) {
  // The key holds the crew's id, so requests to join different crews are told apart.
  return _changes.Once("join " + wanted->Id, [this, wanted]() -> Task<> {
    WireBuilder builder;
    const auto request = crew::CreateJoinCrewRequest(builder, builder.Text(wanted->Id));
    const auto look = [this, wanted] { return FindCrewOfLocalUser(wanted); };
    auto joining = AskServer<crew::JoinCrewResponse>(std::move(builder), request);
    const auto answer = co_await OrLookAnew(_changes, std::move(joining), look);
    // An answer without a crew means that the user is not in yet, and it is logged as a request to
    // join rather than as a join.
    if (const auto joined = Crew::Read(answer->crew())) {
      SetCrewOfLocalUser(joined, CrewRank::Member);
      Analytics::Log(Analytics::JoinedCrew{joined->Id, joined->MembersCount});
    } else {
      // Run in the background wrapper, so the join itself does not depend on how this second look
      // ends.
      if (wanted->IsPublic) co_await InBackground("CrewManager.JoinCrewAsync", look());  // nobody has to be asked there
      Analytics::Log(Analytics::RequestedJoin{wanted->Id, wanted->MembersCount});
    }
  });
}

Task<bool> CrewManager::LeaveCrew() {
  return _changes.Once("leave", [this]() -> Task<bool> {
    WireBuilder builder;
    const auto request = crew::CreateQuitCrewRequest(builder);
    // Remembered before the request, because an event from the server may clear the user's crew
    // before the answer is here; the look and the log entry still need it.
    const auto left = CrewOfLocalUser();
    const auto answer = co_await OrLookAnew(_changes, AskServer<crew::QuitCrewResponse>(std::move(builder), request),
                                            [this, left] { return FindCrewOfLocalUser(left); });
    // The last admin cannot leave: the crew stays as it is, nothing is logged, and the caller
    // learns of it from the false result.
    if (answer->is_last_admin()) co_return false;
    SetCrewOfLocalUser(nullptr, CrewRank::NONE);
    if (left) Analytics::Log(Analytics::LeftCrew{left->Id, !left->IsPublic, left->MembersCount});
    co_return true;
  });
}

Task<> CrewManager::DisbandCrew() {
  return _changes.Once("disband", [this]() -> Task<> {
    // Taken before the request for the same reason as in LeaveCrew.
    const auto disbanded = CrewOfLocalUser();
    WireBuilder builder;
    const auto request = crew::CreateDisbandCrewRequest(builder);
    co_await OrLookAnew(_changes, AskServer<crew::DisbandCrewResponse>(std::move(builder), request),
                        [this, disbanded] { return FindCrewOfLocalUser(disbanded); });
    // Still inside the running change, so the CrewLost signal marks this as the user's own wish.
    SetCrewOfLocalUser(nullptr, CrewRank::NONE);
    if (!disbanded) co_return;
    Analytics::Log(Analytics::DisbandedCrew{disbanded->Id, !disbanded->IsPublic, disbanded->MembersCount});
  });
}

Task<> CrewManager::SendCrewInvite(std::string userId) {
  return _changes.Once("invite " + userId, [userId]() -> Task<> {
    WireBuilder builder;
    const auto request = crew::CreateSendCrewInvitationRequest(builder, builder.Text(userId));
    co_await AskServer<crew::SendCrewInvitationResponse>(std::move(builder), request);
    // Read after the answer, so the log names the crew that the user is in by then, or an empty id
    // if there is none.
    const auto crew = CrewOfLocalUser();
    Analytics::Log(Analytics::InvitedUser{crew ? crew->Id : "", userId});
  });
}

Task<> CrewManager::CancelCrewInvite(std::string userId, std::string crewId) {
  return _changes.Once("cancel " + userId, [userId, crewId]() -> Task<> {
    WireBuilder builder;
    const auto user = builder.Text(userId);
    const auto request = crew::CreateCancelCrewInviteRequest(builder, user, builder.Text(crewId));
    co_await AskServer<crew::CancelCrewInviteResponse>(std::move(builder), request);
  });
}

Task<> CrewManager::ChangeCrewMemberRank(std::string userId, CrewRank rank) {
  // The key is per member, so changes of one member's rank keep their order while other members do
  // not wait for them. Nothing stored here changes; member lists already handed out keep the old
  // rank.
  return _changes.InTurn("rank " + userId, [userId, rank]() -> Task<> {
    WireBuilder builder;
    const auto request = crew::CreateSetMemberStatusRequest(builder, builder.Text(userId), rank);
    co_await AskServer<crew::SetMemberStatusResponse>(std::move(builder), request);
  });
}

// --- What a crew is like

Task<Ref<const Crew>> CrewManager::CreateCrew(CrewConfiguration configuration) {
  // Kept in _spending, apart from the other changes. The configuration is copied into the task,
  // because the caller's may be gone before the answer comes.
  return _spending.Once("create", [this, configuration]() -> Task<Ref<const Crew>> {
    WireBuilder builder;
    const auto name = builder.Text(configuration.Name), description = builder.Text(configuration.Description);
    const auto flag = configuration.Flag.Serialize(builder);
    const auto request = crew::CreateCreateCrewRequest(builder, name, flag, description, configuration.IsPublic);
    const auto answer = co_await OrLookAnew(_changes, AskServer<crew::CreateCrewResponse>(std::move(builder), request),
                                            [this] { return FindCrewOfLocalUser(nullptr); });
    const auto created = Crew::Read(answer->crew());
    if (created) {
      // Whoever creates a crew is its founder, so the rank need not wait for the server's event.
      SetCrewOfLocalUser(created, CrewRank::Founder);
      Analytics::Log(Analytics::CreatedCrew{created->Id, !configuration.IsPublic});
    }
    co_return created;
  });
}

// Logs one entry for each aspect that differs, and none if nothing does. Privacy is logged with
// the new setting, the others with the old: making a public crew private while renaming it logs
// Name as public and Privacy as private.
static void LogChanges(const CrewProfile& before, const CrewConfiguration& now) {
  const auto& crew = *before.Crew;
  const auto log = [&](std::string aspect, bool isPrivate) {
    Analytics::Log(Analytics::UpdatedCrew{std::move(aspect), crew.Id, isPrivate});
  };
  if (crew.Name != now.Name) log("Name", !crew.IsPublic);
  if (before.Description != now.Description) log("Bio", !crew.IsPublic);
  // A crew without a flag counts as changed, since the configuration always brings one.
  if (!crew.Flag || crew.Flag->Id() != now.Flag.Id()) log("Flag", !crew.IsPublic);
  if (crew.IsPublic != now.IsPublic) log("Privacy", !now.IsPublic);
}

Task<> CrewManager::UpdateCrewAsync(Ref<const CrewProfile> profile, CrewConfiguration configuration) {
  return _changes.InTurn("update", [this, profile, configuration]() -> Task<> {
    WireBuilder builder;
    const auto name = builder.Text(configuration.Name), description = builder.Text(configuration.Description);
    const auto flag = configuration.Flag.Serialize(builder);
    const auto request = crew::CreateUpdateCrewRequest(builder, name, flag, description, configuration.IsPublic);
    co_await AskServer<crew::UpdateCrewResponse>(std::move(builder), request);
    LogChanges(*profile, configuration);
    UpdateCrewData(profile->Crew->Id, [&](CrewData& data) {
      // Starts from the newest known data and uses the caller's profile only if there is none, so
      // that fields not edited here are not set back. Copies are changed rather than the shared
      // objects, which others may be holding.
      auto crew = std::make_shared<Crew>(data.Crew ? *data.Crew : *profile->Crew);
      crew->Name = configuration.Name;
      crew->Flag = configuration.Flag;
      crew->IsPublic = configuration.IsPublic;
      auto changed = std::make_shared<CrewProfile>(data.Profile ? *data.Profile : *profile);
      // The page data and the profile share one crew object, so the two cannot differ.
      changed->Crew = data.Crew = crew;
      changed->Description = configuration.Description;
      data.Profile = changed;
    });
  });
}

// --- What its pages show

Ref<const CrewData> CrewManager::DataOf(const std::string& crewId) const {
  const auto known = _crewData.find(crewId);
  return known == _crewData.end() ? nullptr : known->second;
}

void CrewManager::UpdateCrewData(const std::string& crewId, const std::function<void(CrewData& data)>& update) {
  const auto before = DataOf(crewId);
  // The stored data is replaced, never edited in place, so that listeners can compare before and
  // now. For a crew not seen yet, before is null and the update starts from empty data.
  auto now = std::make_shared<CrewData>(before ? *before : CrewData());
  update(*now);
  _crewData[crewId] = now;
  if (now->Profile) _crewProfileCache[crewId] = now->Profile;
  const auto own = CrewOfLocalUser();
  // Compares pointers, so an update that left the crew object alone does not set it again. An
  // update without a crew never takes the user's crew away.
  if (own && own->Id == crewId && now->Crew && now->Crew != own) SetCrewOfLocalUser(now->Crew);
  // Sent last, so listeners who ask DataOf or read the user's crew already find the new state.
  Signal::Dispatch(Signals::CrewDataUpdatedSignal{now, before});
}

}  // namespace Vaziza
