/*
 * Keeps the town's crews in memory and answers requests to see, join, lead, found and disband
 * them. How somebody stands to a crew is one Rank, worked out from its lists of members, invited
 * and requests; Put and Forget keep a user in at most one of them, and Settle clears a user from
 * all crews before they join one. Changes come first and Tell after, because Tell sends the state
 * it finds. The people who live in the town act later, through the same requests as everybody
 * else, so the same checks hold for them.
 */
#include "loopback/town/Crews.h"

#include "base/SearchText.h"
#include "base/Text.h"
#include "core/ObjectId.h"
#include "engine/Random.h"
#include "loopback/town/Pages.h"

namespace Vaziza::Loopback {

namespace crew = fbs::networking::socket::crew;
namespace events = fbs::networking::socket::events;
using fbs::crew::CrewPermission;
using flatbuffers::GetString;

namespace {

constexpr int Price = 200;  // in gold

// The name has to match exactly, capitals included. An unknown one throws, which also stops the
// constructor when crews.json holds a wrong rank.
fbs::crew::CrewRank RankNamed(const std::string& name) {
  for (auto rank : fbs::crew::EnumValuesCrewRank()) {
    if (name == EnumNameCrewRank(rank)) return rank;
  }
  throw Error(fmt::format("there is no rank '{}'", name));
}

// The title says it all.
Refusal IsInCrew() {
  auto refusal = Refusal{"You are in a crew already"};
  // The text moves out of message into the closure, so message stays empty and the title is
  // written once there is a Call to write it into.
  refusal.rich = [title = std::exchange(refusal.message, "")](Call& call) {
    return fbs::networking::CreateRichClientError(call.out, call.Text(title));
  };
  return refusal;
}

}  // namespace

Crews::Crews(Server& server, const Rooms& rooms, Neighbours neighbours) : _server(server), _neighbours(std::move(neighbours)) {
  auto all = Json::parse(rooms.Read("town", "crews.json"));
  JsonTables::Refresh(all);
  CompleteAddresses(all, server);
  for (auto& entry : all) {
    Crew crew{.record = entry.at("fbs.crew.CrewProfile")};
    for (auto& member : entry["members"]) {
      const auto& about = member.at("fbs.crew.CrewMember");
      const std::string id = about.at("user").at("id");
      // The reader's entry is no real account, so it doesn't become a member, though it still
      // counts in the size used for others below.
      if (id != JsonTables::Reader) crew.members.emplace_back(id, RankNamed(about.value("rank", "Member")));
    }
    crew.requests = entry.value("requests", std::vector<std::string>());
    crew.invited = entry.value("invited", std::vector<std::string>());
    for (auto& result : entry.value("results", Json::array())) {
      crew.results.push_back(result.at("fbs.networking.socket.events.CrewEventResult"));
    }
    // Those the file counts but doesn't list. With num_members 20 and 5 entries, one of them the
    // reader, others is 15 and members holds 4, so AsTeam reports 19. The max keeps it from going
    // below zero when more are listed than counted.
    crew.others = std::max(0, crew.record["crew"].value("num_members", 0) - int(entry["members"].size()));
    // These are known by username alone, so they wait in _standings until Welcome sees the account
    // and its id.
    for (auto& standing : entry.value("stands", Json::array())) {
      _standings.push_back({standing.at("account"), crew.Id(), RankNamed(standing.at("rank"))});
    }
    _crews.push_back(std::move(crew));
  }
  // Whoever is a member somewhere can't still be asking elsewhere. The ids are gathered from all
  // crews first, since a membership may stand in a later crew than the request.
  std::set<std::string> settled;
  for (auto& each : _crews) {
    for (auto& [id, rank] : each.members) settled.insert(id);
  }
  for (auto& each : _crews) std::erase_if(each.requests, [&](auto& id) { return settled.contains(id); });
  AnswerQuestions();
  AnswerMembers();
  AnswerChanges();
  AnswerEvents();
}

// --- Who stands how

Crews::Rank Crews::Crew::RankOf(const std::string& userId) const {
  for (auto& [id, rank] : members) {
    if (id == userId) return rank;
  }
  if (std::ranges::count(invited, userId) > 0) return Rank::Invited;
  return std::ranges::count(requests, userId) > 0 ? Rank::Requested : Rank::NONE;
}

void Crews::Crew::Forget(const std::string& userId) {
  std::erase_if(members, [&](auto& member) { return member.first == userId; });
  std::erase(invited, userId);
  std::erase(requests, userId);
}

// A member who gets another member rank keeps their place in the list, which matters to ShareOut
// and LetAnswer, as both go by that order. Anybody else is forgotten first and then added at the
// end of the one list that fits; NONE just removes them.
void Crews::Crew::Put(const std::string& userId, Rank rank) {
  const auto known = std::ranges::find(members, userId, [](auto& member) { return member.first; });
  if (known != members.end() && rank >= Rank::Member) {
    known->second = rank;
    return;
  }
  Forget(userId);
  if (rank >= Rank::Member) members.emplace_back(userId, rank);
  else if (rank != Rank::NONE) (rank == Rank::Invited ? invited : requests).push_back(userId);
}

// Works on a copy and replaces the stored num_members with the members known now plus the others.
Crews::Team Crews::Crew::AsTeam() const {
  Team team{.crew = record["crew"], .members = {}};
  team.crew["num_members"] = members.size() + size_t(others);
  for (auto& [id, rank] : members) team.members.insert(id);
  return team;
}

// Gives an account without a record the rank that crews.json holds for its username. An invitation
// or a request doesn't change the team, so the neighbours hear of it from Member upwards.
void Crews::Welcome(const Account& account) {
  for (auto& standing : _standings) {
    if (standing.username != account.username || !account.record.empty()) continue;
    auto& crew = *std::ranges::find(_crews, standing.crewId, &Crew::Id);
    crew.Put(account.id, standing.rank);
    if (standing.rank >= Rank::Member) _neighbours.hearTeam(crew.AsTeam());
  }
}

std::vector<Crews::Team> Crews::Teams() const {
  std::vector<Team> teams;
  for (auto& each : _crews) teams.push_back(each.AsTeam());
  return teams;
}

// Empty for somebody who is merely invited or has asked.
std::optional<Crews::Team> Crews::TeamOf(const Account& account) const {
  const auto own = std::ranges::find_if(_crews, [&](auto& each) { return each.RankOf(account.id) >= Rank::Member; });
  return own == _crews.end() ? std::nullopt : std::optional(own->AsTeam());
}

bool Crews::IsInvited(const Account& account, const std::string& crewId) const {
  const auto crew = std::ranges::find(_crews, crewId, &Crew::Id);
  return crew != _crews.end() && crew->RankOf(account.id) == Rank::Invited;
}

bool Crews::AreInOne(const Account& a, const Account& b) const {
  return std::ranges::any_of(_crews, [&](auto& each) {
    return each.RankOf(a.id) >= Rank::Member && each.RankOf(b.id) >= Rank::Member;
  });
}

Crews::Crew& Crews::Find(const flatbuffers::String* id) {
  const auto found = std::ranges::find(_crews, GetString(id), &Crew::Id);
  if (found == _crews.end()) throw Refusal{"There is no such crew"};
  return *found;
}

Crews::Crew* Crews::CrewOf(const Account& account) {
  const auto own = std::ranges::find_if(_crews, [&](auto& each) { return each.RankOf(account.id) >= Rank::Member; });
  return own == _crews.end() ? nullptr : &*own;
}

// Having no crew and having too low a rank end in the same refusal, so a handler that gets past
// this line has both checks behind it.
Crews::Crew& Crews::OwnCrew(const Account& account, Rank atLeast) {
  auto* own = CrewOf(account);
  if (!own || own->RankOf(account.id) < atLeast) throw Refusal{"That isn't yours to decide"};
  return *own;
}

// Removes memberships as well as invitations and requests. It has to run before Put on a crew in
// the list, or it would take the new rank away again.
void Crews::Settle(const std::string& userId) {
  for (auto& each : _crews) each.Forget(userId);
}

// Sends how the user stands at this moment. Without a crew the offset is 0, which leaves the field
// out, and the rank is NONE; that is how somebody who was removed hears of it.
void Crews::Tell(const std::string& userId) {
  const auto* account = _server.FindAccount(&Account::id, userId);
  if (!account) return;
  _server.PushTo(*account, [&](Call& call) {
    const auto* own = CrewOf(*account);
    const auto written = own ? Write(call, *own) : 0;
    return crew::CreateCrewUpdatedEvent(call.out, written, own ? own->RankOf(userId) : Rank::NONE);
  });
}

// The others see who comes, goes and rises; whoever has done it knows.
void Crews::Tell(const Crew& crew, const std::string& userId, const Account* by) {
  _neighbours.hearTeam(crew.AsTeam());
  // Told apart from the loop, because after leaving they are no longer among the members. It also
  // reaches somebody who has changed their own rank, as by is passed over just in the loop.
  Tell(userId);
  for (auto& [id, rank] : crew.members) {
    if (id != userId && (!by || id != by->id)) Tell(id);
  }
}

// From Senior upwards, the same ranks that get the number of requests in WriteProfile.
void Crews::TellOfRequests(const Crew& crew) {
  for (auto& [id, rank] : crew.members) {
    if (rank >= Rank::Senior) Tell(id);
  }
}

// The name is looked up before anything changes, so an unknown rank throws and leaves the crew as
// it was. A rank below Member takes the account out of the members.
void Crews::SetRank(Account& account, const std::string& rank) {
  auto* own = CrewOf(account);
  if (!own) throw Error("There is no crew");
  own->Put(account.id, RankNamed(rank));
  Tell(*own, account.id);
}

// Picks the first of the curious who has no tie to the crew yet and lets them ask without delay.
// If there is none, nothing happens.
void Crews::LetAsk(const Account& account) {
  auto* own = CrewOf(account);
  if (!own) throw Error("There is no crew");
  for (auto& id : Curious()) {
    if (own->RankOf(id) == Rank::NONE) return LetJoin(0, own->Id(), id);
  }
}

// Nobody has to look for it in the list of members.
void Crews::TellOfMember(const Crew& crew, const Account& newcomer, const Account* by) {
  const auto link = "vaziza://crew?id=" + crew.Id();
  // With by, somebody let the newcomer in and the newcomer hears who it was. Without it they came
  // by themselves, and just the members are told.
  if (by) PushNotice(_server, newcomer, *by, {.text = "let you into their crew", .link = link});
  for (auto& [id, rank] : crew.members) {
    const auto* member = id == newcomer.id || (by && id == by->id) ? nullptr : _server.FindAccount(&Account::id, id);
    if (member) PushNotice(_server, *member, newcomer, {.text = "has joined your crew", .link = link});
  }
}

// --- As somebody sees them

flatbuffers::Offset<fbs::crew::Crew> Crews::Write(Call& call, const Crew& crew) {
  // Goes through AsTeam so that the number of members is the current one and not the one in the
  // record.
  return call.Embed<fbs::crew::Crew>(_tables.Write("fbs.crew.Crew", crew.AsTeam().crew));
}

flatbuffers::Offset<fbs::crew::CrewProfile> Crews::WriteProfile(Call& call, const Crew& crew) {
  using enum CrewPermission;
  const auto rank = crew.RankOf(call.account->id);
  std::vector<CrewPermission> permissions;
  // A founder passes both lines and gets all five; Senior and Member get none.
  if (rank >= Rank::Admin) permissions = {EditInfo, Promote, Kick, CreateRoom};
  if (rank == Rank::Founder) permissions.push_back(Disband);
  // FlatBuffers doesn't allow a string, vector or table to be made while another table is being
  // built, so all of them are written before the builder starts.
  const auto about = Write(call, crew);
  const auto description = call.Text(crew.record.value("description", ""));
  const auto language = call.Text(crew.record.value("description_language", ""));
  // The permissions are written as int8_t values; the offset is cast back below to the type the
  // field asks for.
  const auto may = call.out.CreateVectorScalarCast<int8_t>(permissions.data(), permissions.size());
  fbs::crew::CrewProfileBuilder profile(call.out);
  profile.add_crew(about);
  profile.add_description(description);
  profile.add_description_language(language);
  profile.add_permissions(flatbuffers::Offset<flatbuffers::Vector<CrewPermission>>(may.o));
  profile.add_rank(rank);
  profile.add_created_at(crew.record.value("created_at", int64_t(0)));
  profile.add_pending_join_requests_count(uint16_t(rank >= Rank::Senior ? crew.requests.size() : 0));
  return profile.Finish();
}

// Ids without an account are left out, so the result can be shorter than ids. Whoever sends a
// second list beside it has to leave out the same ids first.
std::vector<flatbuffers::Offset<fbs::user::User>> Crews::WriteUsers(Call& call, std::span<const std::string> ids) {
  std::vector<flatbuffers::Offset<fbs::user::User>> users;
  for (auto& id : ids) {
    if (const auto* account = _server.FindAccount(&Account::id, id)) users.push_back(call.User(*account));
  }
  return users;
}

void Crews::AnswerQuestions() {
  _server.Answer([this](Call& call, const crew::GetCrewProfileRequest& request) {
    // Without an id the own crew is meant, and having none gives an answer without a profile. An
    // id that isn't known is refused.
    const auto* wanted = request.crew_id() ? &Find(request.crew_id()) : CrewOf(*call.account);
    return crew::CreateGetCrewProfileResponse(call.out, wanted ? WriteProfile(call, *wanted) : 0);
  });
  _server.Answer([this](Call& call, const crew::FindCrewsRequest& request) {
    // The names below get the same treatment, so the two are compared in search form, and a part
    // of the name is enough.
    const auto wanted = ToSearchText(GetString(request.name()));
    call.ObeyWord(wanted);
    std::vector<flatbuffers::Offset<fbs::crew::CrewProfile>> found;
    for (auto& each : _crews) {
      const std::string name = each.record["crew"]["name"];
      if (ToSearchText(name).contains(wanted)) found.push_back(WriteProfile(call, each));
    }
    return crew::CreateFindCrewsResponse(call.out, call.out.CreateVector(found));
  });
  _server.Answer([this](Call& call, const crew::GetCrewMembersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::crew::CrewMember>> members;
    for (auto& [id, rank] : Find(request.crew_id()).members) {
      const auto* account = _server.FindAccount(&Account::id, id);
      if (account) members.push_back(fbs::crew::CreateCrewMember(call.out, call.User(*account), rank));
    }
    return crew::CreateGetCrewMembersResponse(call.out, call.out.CreateVector(members));
  });
  _server.Answer([this](Call& call, const crew::GetJoinRequestsRequest& request) {
    const auto& all = OwnCrew(*call.account, Rank::Senior).requests;
    // Cut to the size of the list, so a page past the end is empty instead of reaching outside. If
    // PageSize were 20, page 2 of 45 requests would begin at 40 and hold 5, and 45 < 45 says that
    // no more follow.
    const auto begin = std::min(size_t(request.page()) * PageSize, all.size());
    const auto page = std::span(all).subspan(begin, std::min(PageSize, all.size() - begin));
    const auto users = WriteUsers(call, page);
    return crew::CreateGetJoinRequestsResponse(call.out, call.out.CreateVector(users), begin + page.size() < all.size());
  });
  _server.Answer([this](Call& call, const crew::GetCrewInvitesRequest& request) {
    const auto& all = Find(request.crew_id()).invited;
    const auto page = PageAfter(all, GetString(request.last_invitee_id()), std::identity());
    return crew::CreateGetCrewInvitesResponse(call.out, call.out.CreateVector(WriteUsers(call, page)));
  });
}

// --- Those who live here

std::vector<std::string> Crews::Curious() const {
  // A copy of the people, less those who rank above Member somewhere. Plain members stay in, so
  // they can be drawn away from their crew.
  auto people = _neighbours.people;
  std::erase_if(people, [this](auto& id) {
    return std::ranges::any_of(_crews, [&](auto& each) { return each.RankOf(id) > Rank::Member; });
  });
  return people;
}

void Crews::LetJoin(double after, const std::string& crewId, const std::string& personId) {
  // Much can change before this runs, so the ids are copied into the closure and everything is
  // looked up again. Accounts with an empty record are left alone, as are those with a rank above
  // Member.
  _neighbours.later(after, [=, this] {
    auto* person = _server.FindAccount(&Account::id, personId);
    const auto* other = person ? CrewOf(*person) : nullptr;
    if (!person || person->record.empty() || (other && other->RankOf(personId) > Rank::Member)) return;  // they are needed there
    // Joining is refused to anybody who has a crew, so they quit first. That touches the old crew
    // alone, and an invitation to the new one still lets them in.
    if (other) _server.Do(*person, [](Call& call) { return crew::CreateQuitCrewRequest(call.out); });
    _server.Do(*person, [&](Call& call) { return crew::CreateJoinCrewRequest(call.out, call.Text(crewId)); });
  });
}

void Crews::LetAnswer(const std::string& crewId, const std::string& userId) {
  _neighbours.later(8, [=, this] {
    const auto found = std::ranges::find(_crews, crewId, &Crew::Id);
    // By now the crew may be gone, or the request taken back, answered or cleared by Settle.
    if (found == _crews.end() || found->RankOf(userId) != Rank::Requested) return;
    for (auto& [id, rank] : found->members) {
      auto* leader = rank >= Rank::Senior ? _server.FindAccount(&Account::id, id) : nullptr;
      if (!leader || leader->record.empty()) continue;
      _server.Do(*leader, [&](Call& call) {
        return crew::CreateSetMemberStatusRequest(call.out, call.Text(userId), Rank::Member);
      });
      // One leader is enough, and the loop has to end here because the acceptance adds to the
      // members it walks over. If no such leader was found, the request stays open.
      return;
    }
  });
}

// --- Coming, going, rising

void Crews::AnswerMembers() {
  _server.Answer([this](Call& call, const crew::JoinCrewRequest& request) {
    auto& wanted = Find(request.id());
    const auto& id = call.account->id;
    if (CrewOf(*call.account)) throw IsInCrew();
    const auto& about = wanted.record["crew"];
    // The others take up places too: 4 members and 46 others fill a crew of 50.
    const auto count = int(wanted.members.size()) + wanted.others;
    if (count >= about.value("max_members", 50)) throw Refusal{"This crew is full"};
    // The invitation has to be read before Settle, which erases it.
    const bool isIn = about.value("open", false) || wanted.RankOf(id) == Rank::Invited;
    if (isIn) Settle(id);
    wanted.Put(id, isIn ? Rank::Member : Rank::Requested);
    if (isIn) {
      Tell(wanted, id);
      TellOfMember(wanted, *call.account);
    } else {
      TellOfRequests(wanted);
      LetAnswer(wanted.Id(), id);
    }
    // An answer without a crew means that they have asked but aren't in.
    return crew::CreateJoinCrewResponse(call.out, isIn ? Write(call, wanted) : 0);
  });
  _server.Answer([this](Call& call, const crew::QuitCrewRequest&) {
    const auto& id = call.account->id;
    auto& own = OwnCrew(*call.account, Rank::Member);
    const auto founders = std::ranges::count(own.members, Rank::Founder, [](auto& member) { return member.second; });
    // The only founder gets true and stays in, with nothing changed. Where there are two, one of
    // them can leave.
    if (own.RankOf(id) == Rank::Founder && founders == 1) return crew::CreateQuitCrewResponse(call.out, true);
    own.Forget(id);
    Tell(own, id);
    return crew::CreateQuitCrewResponse(call.out, false);
  });
  _server.Answer([this](Call& call, const crew::SendCrewInvitationRequest& request) {
    auto& own = OwnCrew(*call.account, Rank::Senior);
    auto& guest = call.Reach(request.user_id());
    // Somebody who is invited already, or has asked, gets no second invitation, news or notice.
    if (own.RankOf(guest.id) == Rank::NONE) {
      own.Put(guest.id, Rank::Invited);
      const auto& name = call.account->displayName.empty() ? call.account->username : call.account->displayName;
      // Worded in the guest's language, since it is the guest who reads it.
      const auto text = Replace(_server.InLanguageOf(guest, "{name} invites you to their crew"), "{name}", name);
      const auto link = "vaziza://crew?id=" + own.Id();
      nlohmann::json news{{"id", ObjectId::GenerateNewId().ToString()}, {"user", {{"id", call.account->id}}}, {"type", "Deeplink"},
                {"deeplink_metadata", {{"title", text}, {"deeplink_url", link}}}};
      guest.news.insert(guest.news.begin(), std::move(news));  // for those who are away
      PushNotice(_server, guest, *call.account, {.text = "invites you to their crew", .link = link});
    }
    // Does nothing for an account with an empty record, so such a guest answers for themselves.
    LetJoin(10, own.Id(), guest.id);
    return crew::CreateSendCrewInvitationResponse(call.out);
  });
  _server.Answer([this](Call& call, const crew::CancelCrewInviteRequest& request) {
    // Looks at the invitations alone, so the id of a member or of somebody who has asked changes
    // nothing.
    std::erase(OwnCrew(*call.account, Rank::Senior).invited, GetString(request.user_id()));
    return crew::CreateCancelCrewInviteResponse(call.out);
  });
  _server.Answer([this](Call& call, const crew::SetMemberStatusRequest& request) {
    auto& own = OwnCrew(*call.account, Rank::Senior);
    const auto& who = call.Find(request.user_id());
    // Both ranks are read before Put, as before decides below whether this is an arrival or a
    // change among members.
    const auto before = own.RankOf(who.id), mine = own.RankOf(call.account->id);
    if (before == Rank::NONE) throw Refusal{"They aren't there any more"};
    // Members are changed from Admin upwards, and neither somebody above the caller nor to a rank
    // above the caller's own. An Admin can change another Admin, as equal ranks pass.
    if (before >= Rank::Member && (mine < Rank::Admin || before > mine || request.rank() > mine)) {
      throw Refusal{"That isn't yours to decide"};
    }
    if (before < Rank::Member && request.rank() >= Rank::Member && CrewOf(who)) throw Refusal{"They have found another crew"};
    const bool isNew = before < Rank::Member && request.rank() >= Rank::Member;
    // The other crews' invitations and requests go as well, and this one's, before Put adds the
    // new rank.
    if (isNew) Settle(who.id);
    own.Put(who.id, request.rank());
    Tell(own, who.id, call.account);
    if (isNew) TellOfMember(own, who, call.account);
    return crew::CreateSetMemberStatusResponse(call.out);
  });
}

// --- New ones, other names

void Crews::Change(Json& record, const flatbuffers::String* name, const flatbuffers::String* description, bool isOpen,
                   Json flag) {
  // Used for new crews and for changed ones. A missing description keeps the stored one, while
  // name, openness and flag are replaced each time.
  auto& about = record["crew"];
  about["name"] = GetString(name);
  about["open"] = isOpen;
  about["flag"] = std::move(flag);
  if (description) record["description"] = description->str();
}

void Crews::AnswerChanges() {
  _server.Answer([this](Call& call, const crew::CreateCrewRequest& request) {
    call.ObeyWord(GetString(request.name()));
    if (CrewOf(*call.account)) throw IsInCrew();
    // Paid after the checks on the name and the present crew, so a refusal there costs nothing.
    Exchange(*call.account, "founded a crew", {.pays = {{Goods::Type::Gold, Price}}});
    Crew made{.record = {{"crew", {{"id", ObjectId::GenerateNewId().ToString()}, {"max_members", 50}}},
                         {"created_at", SecondsNow()}}};
    Change(made.record, request.name(), request.description(), request.open(),
           _tables.Read(request.flag(), "fbs.crew.CrewFlag"));
    made.Put(call.account->id, Rank::Founder);
    // The new crew isn't in _crews yet, so Settle can't take away the rank the founder has just
    // got.
    Settle(call.account->id);
    _crews.push_front(std::move(made));
    Tell(_crews.front(), call.account->id);
    auto curious = Curious();
    // Draws up to two different people: each round swaps a random one of those left into place i.
    // Of five people the first comes from 5 and the second from the other 4, and they set out
    // after 25 and 50. With nobody curious the loop doesn't run.
    for (size_t i = 0; i < std::min<size_t>(2, curious.size()); ++i) {
      std::swap(curious[i], curious[i + size_t(Engine::RandomIndex(curious.size() - i))]);
      LetJoin(25 * double(i + 1), _crews.front().Id(), curious[i]);
    }
    const auto written = Write(call, _crews.front());
    return crew::CreateCreateCrewResponse(call.out, written, call.Wallet());
  });
  _server.Answer([this](Call& call, const crew::UpdateCrewRequest& request) {
    call.ObeyWord(GetString(request.name()));
    auto& own = OwnCrew(*call.account, Rank::Admin);
    Change(own.record, request.name(), request.description(), request.open(),
           _tables.Read(request.flag(), "fbs.crew.CrewFlag"));
    Tell(own, call.account->id);
    return crew::CreateUpdateCrewResponse(call.out);
  });
  _server.Answer([this](Call& call, const crew::DisbandCrewRequest&) {
    const auto id = OwnCrew(*call.account, Rank::Founder).Id();
    const auto gone = std::ranges::find(_crews, id, &Crew::Id);
    // Copied because the crew is erased before its members are told. The neighbours hear of the
    // empty team while the record is still there, and Tell comes after the erasing so that CrewOf
    // no longer finds this crew.
    const auto members = gone->members;
    _neighbours.hearTeam({.crew = gone->record["crew"], .members = {}});
    _crews.erase(gone);
    for (auto& member : members) Tell(member.first);
    return crew::CreateDisbandCrewResponse(call.out);
  });
}

// --- How they did in events

void Crews::Note(const std::string& crewId, Json result, const std::map<std::string, int64_t>& tickets) {
  // The crew has to exist, as the result of the search is used without a check. An older result of
  // the same event is removed, so the search by event id below finds the latest, and the newest
  // result stands first.
  auto& results = std::ranges::find(_crews, crewId, &Crew::Id)->results;
  for (auto it = results.begin(); it != results.end();) {  // the same event comes again
    it = (*it)["event_id"] == result["event_id"] ? results.erase(it) : std::next(it);
  }
  result["ended_at"] = SecondsNow();
  result["by_member"] = tickets;
  results.insert(results.begin(), std::move(result));
}

// Of the town's past only the sum is known: each member was half as good as the one before.
std::vector<std::pair<std::string, uint64_t>> Crews::ShareOut(const Crew& crew, const Json& result) {
  std::vector<std::pair<std::string, uint64_t>> shares;
  if (result.contains("by_member")) {
    for (auto& [id, tickets] : result["by_member"].items()) shares.emplace_back(id, tickets);
    // Highest count first; the stable sort keeps equal ones in the order of their ids, as the JSON
    // object has it.
    std::ranges::stable_sort(shares, std::greater(), &std::pair<std::string, uint64_t>::second);
    return shares;
  }
  auto left = result.value("tickets", uint64_t(0));
  for (auto& [id, rank] : crew.members) {
    if (left == 0) break;
    // Rounded up, so that share and rest add up: 25 gives 13 and leaves 12. 100 tickets are shared
    // as 50, 25, 13, 6, 3, 2 and 1; with three members the last 12 go to nobody.
    shares.emplace_back(id, (left + 1) / 2);
    left /= 2;
  }
  return shares;
}

static nlohmann::json AsSeen(nlohmann::json result) {
  // Negative once the event is over: an hour after the end it is -3600. Results without ended_at
  // keep the value they have.
  if (result.contains("ended_at")) result["event_ends_in"] = result["ended_at"].get<int64_t>() - SecondsNow();
  return result;
}

void Crews::AnswerEvents() {
  _server.Answer([this](Call& call, const events::GetCrewRecentEventPerformanceRequest& request) {
    std::vector<flatbuffers::Offset<events::CrewEventResult>> results;
    for (auto& result : Find(request.crew_id()).results) {
      results.push_back(call.Embed<events::CrewEventResult>(
          _tables.Write("fbs.networking.socket.events.CrewEventResult", AsSeen(result))));
    }
    return events::CreateGetCrewRecentEventPerformanceResponse(call.out, call.out.CreateVector(results));
  });
  _server.Answer([this](Call& call, const events::GetCrewEventDetailsRequest& request) {
    const auto& found = Find(request.crew_id());
    const auto result = std::ranges::find_if(
        found.results, [&](auto& each) { return each["event_id"] == GetString(request.event_id()); });
    if (result == found.results.end()) throw Refusal{"There was no such event"};
    std::vector<std::string> ids;
    std::vector<uint64_t> tickets;
    for (auto& [id, count] : ShareOut(found, *result)) {
      // Everybody fits in the first answer, so asking for those after some member gives empty
      // lists. Ids without an account are skipped here, because WriteUsers would drop them and the
      // counts would slip against the users.
      if (request.last_member_id() || !_server.FindAccount(&Account::id, id)) continue;
      ids.push_back(id);
      tickets.push_back(count);
    }
    const auto users = call.out.CreateVector(WriteUsers(call, ids));
    const auto counts = call.out.CreateVector(tickets);
    const auto title = call.Text(result->value("event_title", ""));
    const auto picture = call.Text(_server.Address("/content/covers/" + GetString(request.event_id()) + "-wide.webp"));
    // Both are seconds from now, with the start seven days before the end: an end of -3600 gives a
    // start of -608400.
    const int end = AsSeen(*result).value("event_ends_in", 0), start = end - 7 * 24 * 3600;
    return events::CreateGetCrewEventDetailsResponse(call.out, title, start, end, picture, 0, users, counts);
  });
}

}  // namespace Vaziza::Loopback
