/*
 * Decides who may enter a room or world, who may moderate or design there, and who is banned.
 * LetIn is the gate: it goes through expiry, ownership, bans, blocks, password, openness, age and
 * space in that order; a failed check throws, though a full room may still take a spectator.
 * IsOpenTo applies the owner's policy, with PeopleWith telling who works there and IsInvited
 * remembering guests in _invited. Ban merely raises a deed; the handler that AnswerBans registers
 * writes _banned, which IsBanned and BannedFrom read.
 */
#include "loopback/town/Doors.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Places.h"

// Who may come into rooms and worlds, and who may not any more.
namespace Vaziza::Loopback {

namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;
using nlohmann::json;

std::vector<std::string> Places::PeopleWith(Task task, const std::string& id) {
  std::vector<std::string> people;
  // The record of a rented room counts before any place with the same id. Design is the owner's
  // alone there; its moderators may moderate but not design.
  if (const auto* rented = FindRented(id)) {
    const auto& about = (*rented)["owned_room"];
    people.push_back(about["owner"]["id"]);
    if (task == Task::Design) return people;
    for (auto& each : about.value("moderators", json::array())) people.push_back(each["id"]);
    return people;
  }
  const auto right = task == Task::Design ? "is_designer" : "is_moderator";
  const auto& profile = Find(id).room;
  if (profile.is_null()) return people;  // a world
  for (auto& each : profile.value("privileges", json::array())) {
    // An owner has either right without its flag being set.
    if (each.value(right, false) || each.value("is_owner", false)) people.push_back(each["user"]["id"]);
  }
  return people;
}

bool Places::May(const Account& who, Task task, const std::string& id) {
  // Administrators may moderate anywhere, but for design they must be named like anybody else.
  const bool isAdministrator = task == Task::Moderate && who.privilege == fbs::user::Privilege::Admin;
  return isAdministrator || std::ranges::count(PeopleWith(task, id), who.id) > 0;
}

// Friends and followers have no policy of their own, but who isn't among them needs an invitation.
std::string Places::PolicyOf(const json& access) {
  if (access.value("all", false)) return "Everyone";
  // Crew together with friends or followers becomes InviteOnly, as CrewOnly would leave the others
  // out. Crew alone stays CrewOnly, and an access with nothing set is InviteOnly as well.
  const bool isForOthers = access.value("friends", false) || access.value("followers", false);
  return access.value("crew", false) && !isForOthers ? "CrewOnly" : "InviteOnly";
}

// Who has come may come back, as after a lost connection: clients don't show their invitation twice.
bool Places::IsInvited(const Account& visitor, const std::string& id, const Entry& entry) {
  auto& guests = _invited[id];
  const auto host = entry.invite.empty() ? "" : _neighbours.whoInvites(entry.invite, id);
  // An invitation counts if its sender may moderate here; one from a mere visitor is ignored. The
  // guest then stays in _invited, until an UpdateOwnedRoomRequest that changes the access of a
  // rented room erases its list.
  if (std::ranges::count(PeopleWith(Task::Moderate, id), host) > 0) guests.insert(visitor.id);
  return guests.contains(visitor.id);
}

// As its owner has it: a room's access_policy, or the access of what is rented. A rented room has both: as long as the
// first says the same as the other, that one counts.
bool Places::IsOpenTo(const Account& visitor, const std::string& id, const Entry& entry) {
  const auto* rented = FindRented(id);
  const auto worksThere = [&] {
    const auto isIt = [&](Task task) { return std::ranges::count(PeopleWith(task, id), visitor.id) > 0; };
    return isIt(Task::Moderate) || isIt(Task::Design);
  };
  const auto& profile = Find(rented ? (*rented)["room_address"]["id"].get<std::string>() : id).room;
  const std::string policy = profile.is_null() ? "Everyone" : profile["info"].value("access_policy", "Everyone");
  // OnlyMe outweighs invitations, old and new, and then none is recorded. Otherwise they are asked
  // for first and open the place whatever the rules below say.
  if (policy != "OnlyMe" && IsInvited(visitor, id, entry)) return true;
  // PolicyOf is coarser than the access: friends alone becomes InviteOnly, and while the room says
  // InviteOnly too, friends come in by the access. Once the room's own policy differs, say
  // CrewOnly, the access is passed over and the lines further down decide.
  if (rented && (profile.is_null() || policy == PolicyOf((*rented)["owned_room"]["access"]))) {
    const auto& about = (*rented)["owned_room"];
    const auto* owner = OwnerOf(about);
    const auto& access = about["access"];
    // Friends are those who follow each other; following on one side makes just a follower.
    const bool isFollower = visitor.follows.contains(owner->id);
    return access.value("all", false) || worksThere() ||
           (access.value("followers", false) && isFollower) ||
           (access.value("friends", false) && isFollower && owner->follows.contains(visitor.id)) ||
           (access.value("crew", false) && _neighbours.areInOneCrew(visitor, *owner));
  }
  if (profile.is_null()) return true;
  const auto* owner = OwnerOf(profile["info"]);
  const bool isOfCrew = owner && _neighbours.areInOneCrew(visitor, *owner);
  if (policy == "OnlyMe") return false;
  if (policy == "CrewOnly") return isOfCrew;
  if (policy == "MyTeleportsOnly") return entry.isByTeleporter;
  if (policy == "CrewTeleportsOnly") return entry.isByTeleporter && isOfCrew;
  return policy != "ModsAndDesignersOnly" || worksThere();
}

bool Places::IsOpenTo(const Account& visitor, const std::string& id) {
  // Asks without an entry, so there is no new invitation and no teleporter, but earlier guests
  // still count. Password, age and space are left to LetIn.
  return !IsBanned(visitor, id) && IsOpenTo(visitor, id, {});
}

bool Places::IsBanned(const Account& visitor, const std::string& id) const {
  const auto place = _banned.find(id);
  if (place == _banned.end()) return false;
  const auto ban = place->second.find(visitor.id);
  // A ban that has run out stays in the map and merely stops counting, from the very moment it
  // ends.
  return ban != place->second.end() && Clock::Current().UtcNow() < ban->second;
}

void Places::Ban(const std::string& userId, const std::string& id, int seconds) {
  // The room comes first here, other than in the parameters. AnswerBans splits the detail at
  // spaces, so neither id may contain one: room7 user3 600 bans user3 from room7 for ten minutes.
  _server.Happen(BanDeed, fmt::format("{} {} {}", id, userId, seconds));
}

std::vector<const Account*> Places::BannedFrom(const std::string& id) const {
  std::vector<const Account*> users;
  const auto place = _banned.find(id);
  if (place == _banned.end()) return users;
  for (auto& userId : place->second | std::views::keys) {
    // Accounts that can't be found and bans that have run out are left out.
    const auto* account = _server.FindAccount(&Account::id, userId);
    if (account && IsBanned(*account, id)) users.push_back(account);
  }
  return users;
}

Places::Admission Places::LetIn(const Account& visitor, const std::string& id, const Entry& entry) {
  using enum Admission;
  // Below Moderator the wish to be hidden is ignored without a refusal.
  const bool isHidden = entry.isHidden && visitor.privilege >= fbs::user::Privilege::Moderator;
  const auto* rented = FindRented(id);
  const auto& place = Find(rented ? (*rented)["room_address"]["id"].get<std::string>() : id);
  const json about = rented ? (*rented)["owned_room"] : place.room.is_null() ? json::object() : place.room["info"];
  const auto* owner = OwnerOf(about);
  if (rented && about.value("is_expired", false)) throw Closed("Nobody is let in at the moment");
  // Compares addresses, so visitor has to be the server's own object and not a copy. Owners pass
  // before bans, password, age and the number of people, but an expired room is closed even to
  // them.
  if (owner == &visitor) return isHidden ? Spectator : Visitor;
  if (IsBanned(visitor, id)) throw Closed("You are banned from this room");
  if (owner && owner->blocks.contains(visitor.id)) throw Closed("This room isn’t open to everybody");
  AskPassword(place.password, entry);
  if (!IsOpenTo(visitor, id, entry)) {
    const std::string policy = place.room.is_null() ? "" : place.room["info"].value("access_policy", "");
    const auto reason = policy == "OnlyMe"                 ? "Nobody is let in at the moment"
                        : policy == "ModsAndDesignersOnly" ? "Only those who work here may come in"
                                                           : "This room isn’t open to everybody";
    if (visitor.privilege != fbs::user::Privilege::Admin) throw Closed(reason);
    // An administrator is first refused with needsAdminOverride and gets past this by asking again
    // with isOverride set. The age is checked all the same.
    if (!entry.isOverride) throw Refusal{.message = "This room is private", .needsAdminOverride = true};
  }
  if (about.value("requires_18_plus", false) && !visitor.IsAdult()) throw Refusal{.message = "This room is for adults", .isForAdults = true};
  const int most = about.value(rented ? "max_users" : "max_count", 0);
  if (isHidden) return Spectator;
  // Zero means no limit. With a most of 8 the eighth person finds 7 inside and comes in, while the
  // ninth finds 8 and can at best watch. Who is hidden has returned above and isn't held up by the
  // number.
  if (most <= 0 || _neighbours.countPeople(id) < most) return Visitor;
  if (!entry.mayWatch || !place.room.value("allows_spectating", false)) throw Refusal{"ERR_SERVER_FULL"};
  return Spectator;
}

void Places::AnswerBans() {
  _server.LetHappen(BanDeed, [this](auto& detail) {
    const auto words = Split(detail, ' ');
    // A length that is no number counts as Forever, and the end of such a ban is the largest time
    // there is.
    const int seconds = Parse<int>(words.at(2)).value_or(Forever);
    _banned[std::string(words[0])][std::string(words[1])] =
        seconds == Forever ? Clock::Utc::max() : Clock::Current().UtcNow() + std::chrono::seconds(seconds);
  });
  // Refuses whoever may not decide there.
  const auto settle = [this](const Call& call, const std::string& id) {
    // Gives the id back, so that it can stand in the middle of an expression: the refusal is
    // thrown before a ban is made or a list touched.
    return May(*call.account, Task::Moderate, id) ? id : throw Refusal{"That isn't yours to decide"};
  };
  const auto placeOf = [=](const Call& call, const auto& request) {
    // An owned room goes before the world when a request names both.
    return settle(call, GetString(request.owned_room_id() ? request.owned_room_id() : request.world_id()));
  };
  _server.Answer([=, this](Call& call, const world::BanUserRequest& request) {
    Ban(GetString(request.user_id()), placeOf(call, request));
    return world::CreateBanUserResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const world::UnbanUserRequest& request) {
    _banned[placeOf(call, request)].erase(GetString(request.user_id()));
    return world::CreateUnbanUserResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const world::GetBannedUsersRequest& request) {
    std::vector<flatbuffers::Offset<world::BannedUser>> users;
    for (auto* account : BannedFrom(placeOf(call, request))) {
      users.push_back(world::CreateBannedUser(call.out, call.User(*account)));
    }
    return world::CreateGetBannedUsersResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([=, this](Call& call, const iso::ModerateRoomRequest& request) {
    // Find turns what the client sent into the place's own id, under which the bans are kept.
    const auto id = settle(call, Find(GetString(request.room_id())).id), userId = GetString(request.user_id());
    if (request.action() == iso::RoomModerationAction::Unban) _banned[id].erase(userId);
    if (request.action() == iso::RoomModerationAction::Ban) Ban(userId, id, request.action_length());
    // A kick leaves nothing in _banned, so unlike the other actions it isn't marked as lasting.
    call.lasts = request.action() != iso::RoomModerationAction::Kick;
    _neighbours.moderate(request);
    return iso::CreateModerateRoomResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const room::GetBannedUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* account : BannedFrom(settle(call, Find(GetString(request.room_id())).id))) {
      // The whole list goes on page 0, and later pages are empty.
      if (request.page() == 0) users.push_back(call.User(*account));
    }
    return room::CreateGetBannedUsersResponse(call.out, call.out.CreateVector(users));
  });
}

}  // namespace Vaziza::Loopback
