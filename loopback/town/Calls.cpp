/*
 * Keeps the voice calls of conversations and answers the requests about them. A call starts in
 * Begin, people move from invited to participants through Enter, and Leave or a timer brings it to
 * EndIfDeserted, which records the end as a deed that End then applies. Changes are sent to the
 * members of the conversation through TellOthers. Entries of _calls are closed but not erased, and
 * the deque only grows at its end, so references to calls stay good; delayed actions still carry
 * the id and look the call up again.
 */
#include "loopback/town/Calls.h"

#include "base/Json.h"
#include "core/ObjectId.h"
#include "loopback/server/Deleted.h"
#include "loopback/town/Pages.h"

namespace Vaziza::Loopback {

namespace wire = fbs::networking::socket::inbox;
using flatbuffers::GetString;

constexpr auto EndDeed = "call";

Calls::VoiceCall& Calls::Find(const Call& call, const flatbuffers::String* id) {
  // An unknown id and a call of somebody else's conversation get the same refusal. Membership is
  // asked of the inbox each time, so whoever has lost it can no longer reach the call.
  const auto found = std::ranges::find(_calls, GetString(id), &VoiceCall::id);
  const bool isTheirs = found != _calls.end() && _inbox.MembersOf(found->conversationId).contains(call.account->id);
  if (!isTheirs) throw Refusal{"There is no such call"};
  return *found;
}

// Strings and vectors have to be finished before the table that holds them is begun, so all of
// them are made first. The offsets belong to the buffer of this one message, which is why callers
// write the call anew for each recipient.
flatbuffers::Offset<fbs::inbox::VoiceCall> Calls::Write(Call& call, const VoiceCall& voiceCall) {
  auto users = [&](const std::vector<std::string>& ids) {
    std::vector<flatbuffers::Offset<fbs::user::User>> written;
    for (auto& id : ids) written.push_back(call.User(*_server.FindAccount(&Account::id, id)));
    return call.out.CreateVector(written);
  };
  auto seconds = [](Clock::Utc time) {
    return uint64_t(std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count());
  };
  const auto id = call.Text(voiceCall.id), host = call.Text(voiceCall.hostId);
  const auto conversation = call.Text(voiceCall.conversationId);
  const auto participants = users(voiceCall.participants), invited = users(voiceCall.invited);
  const auto muted = call.out.CreateVectorOfStrings(std::vector(voiceCall.muted.begin(), voiceCall.muted.end()));
  // An offset of 0 leaves the field out, so a running call carries no end at all.
  const auto end = voiceCall.endedAt ? fbs::misc::CreateNullableUInt64(call.out, seconds(*voiceCall.endedAt)) : 0;
  return fbs::inbox::CreateVoiceCall(call.out, id, seconds(voiceCall.createdAt), host,
                                     fbs::inbox::VoiceCallType::Conversation, participants, invited, muted, end,
                                     conversation);
}

std::string Calls::KeyFor(const VoiceCall& call, const std::string& userId) {
  return _server.MakeVoiceKey("voice_call:" + call.id, userId);
}

void Calls::TellOthers(const VoiceCall& voiceCall, const std::string& userId, std::string_view reason) {
  // An empty userId matches no member, so passing "" tells everybody, including whoever caused the
  // change.
  for (auto& id : _inbox.MembersOf(voiceCall.conversationId)) {
    auto* account = id == userId ? nullptr : _server.FindAccount(&Account::id, id);
    if (!account) continue;
    _server.PushTo(*account, [&](Call& call) {
      const auto written = Write(call, voiceCall);
      return wire::CreateVoiceCallUpdatedEvent(call.out, written, reason.empty() ? 0 : call.Text(reason));
    });
  }
}

void Calls::TellOthers(const VoiceCall& voiceCall, const Call& asking) {
  // The first overload skips the asking account altogether; the push that follows makes up for its
  // other sessions, while the asking one learns the result from its response.
  TellOthers(voiceCall, asking.account->id);
  _server.PushElsewhere(asking, [&](Call& call) { return wire::CreateVoiceCallUpdatedEvent(call.out, Write(call, voiceCall)); });
}

// Does not look for a running call itself: both callers ask FindRunning first, which keeps it to
// one running call per conversation. The host is a participant from the start, but only Enter
// notes their session and time of entry.
Calls::VoiceCall& Calls::Begin(const Account& host, const std::string& conversationId) {
  const auto members = _inbox.MembersOf(conversationId);
  auto& call = _calls.emplace_back(VoiceCall{.id = ObjectId::GenerateNewId().ToString(),
                                             .conversationId = conversationId,
                                             .hostId = host.id,
                                             .participants = {host.id}});
  for (auto& id : members) {
    if (id != host.id) Invite(call, host, id);
  }
  _inbox.BeginCall(conversationId, call.id, host.id);
  // Starts the check that repeats every second until the call has ended.
  Watch(call.id);
  return call;
}

Calls::VoiceCall* Calls::FindRunning(const std::string& conversationId) {
  const auto found = std::ranges::find_if(
      _calls, [&](auto& each) { return each.conversationId == conversationId && !each.endedAt; });
  return found == _calls.end() ? nullptr : &*found;
}

void Calls::Ring(const Account& account, const std::string& conversationId) {
  if (FindRunning(conversationId)) throw Error("there is a call in that conversation already");
  // The first resident among the members, other than the one to be rung, becomes the host; Begin
  // then invites the rest, and so the account itself.
  for (auto& id : _inbox.MembersOf(conversationId)) {
    if (id == account.id || !_neighbours.isResident(id)) continue;
    const auto& host = *_server.FindAccount(&Account::id, id);
    TellOthers(Begin(host, conversationId), host.id);
    return;
  }
  throw Error("nobody of the town is in that conversation");
}

void Calls::Remove(const Account& account) {
  for (auto& call : _calls) {
    if (std::ranges::find(call.participants, account.id) == call.participants.end()) continue;
    // Leave may end the call as well, so the others are told afterwards and see the final state.
    Leave(call, account.id);
    TellOthers(call, "");
  }
}

void Calls::Invite(VoiceCall& call, const Account& host, const std::string& userId) {
  const auto* account = _server.FindAccount(&Account::id, userId);
  auto contains = [&](auto& ids) { return std::ranges::find(ids, userId) != ids.end(); };
  // Whoever is unknown, apart from the host, already invited or already in the call is passed over
  // without an error. This also keeps invited and participants free of duplicates and of common
  // ids.
  if (!account || account->IsApartFrom(host) || contains(call.invited) || contains(call.participants)) return;
  call.invited.push_back(userId);
  call.calledAt[userId] = Clock::Current().UtcNow();
  PushNotice(_server, *account, host, {.text = "is calling you",
                                       .link = fmt::format("vaziza://call?id={}&conversation={}", call.id, call.conversationId),
                                       .kind = "messages/call"});
  if (!_neighbours.isResident(userId)) return;
  // The invitation is already in the list, so the first resident comes after 2 + 1 = 3 seconds,
  // the second after 4, and they do not all enter at once.
  _neighbours.later(2 + double(call.invited.size()), [this, id = call.id, userId] {
    auto& call = *std::ranges::find(_calls, id, &VoiceCall::id);
    // In those seconds the call may have ended, or the invitation may have been withdrawn or used;
    // entering regardless would throw or bring back somebody who was removed.
    if (call.endedAt || std::ranges::find(call.invited, userId) == call.invited.end()) return;
    Enter(call, userId);
    TellOthers(call, userId);
  });
}

// Whoever does not come back has left, and so has who closed the client and started it again. Clients that had to begin
// a new session meanwhile come back into the call by themselves.
void Calls::Watch(const std::string& callId) {
  // Runs once per second and arms itself again at its end, as long as the call lasts. The steps
  // build on each other: first those who left the conversation go, then those who lost their
  // connection, then unanswered invitations, and only then is it asked whether anybody remains.
  _neighbours.later(1, [this, callId] {
    auto& call = *std::ranges::find(_calls, callId, &VoiceCall::id);
    KeepMembers(call);
    const auto now = Clock::Current().UtcNow();
    constexpr std::chrono::duration<double> patience(Server::ResumeWindow);
    // Walks over a copy, since Leave erases from the participants, and ending the call clears
    // them.
    for (auto& id : std::vector(call.participants)) {
      const bool isHere = KeepHere(id) || _server.IsConnected(call.devices[id], call.enteredAt[id]);
      if (isHere) call.lostAt.erase(id);
      // try_emplace keeps the time at which somebody was first missed. On that first round the
      // difference is zero, so they stay; later rounds measure from the same moment until
      // ResumeWindow is used up. Being seen again erases the entry, and the next loss counts from
      // zero.
      if (isHere || now - call.lostAt.try_emplace(id, now).first->second < patience) continue;
      Leave(call, id);
      TellOthers(call, "");
    }
    const auto begin = now - std::chrono::minutes(1);  // so long those who call are patient
    // Has to come before the question whether the call is over, because between two a pending
    // invitation keeps it alive. If the only one called does not answer for a minute, the list
    // becomes empty here and the call ends in the same round.
    const bool hasGivenUp = std::erase_if(call.invited, [&](auto& id) { return call.calledAt[id] < begin; }) > 0;
    // EndIfDeserted does end the call, so the conditions before it must hold first. A call begun
    // by a resident through Ring has nobody but residents in it at first and would count as
    // deserted at once; the minute gives the one who is rung time to answer.
    const bool isOver = !call.endedAt && call.createdAt < begin && EndIfDeserted(call);
    if (hasGivenUp || isOver) TellOthers(call, "", hasGivenUp ? "Nobody has answered" : "");
    if (!call.endedAt) Watch(callId);
  });
}

// Takes out whoever is in the call or invited but no longer a member of the conversation. They are
// gathered before anything is erased, as the erasing changes the very lists that are searched.
void Calls::KeepMembers(VoiceCall& call) {
  const auto members = _inbox.MembersOf(call.conversationId);
  std::vector<std::string> strangers;
  for (auto* ids : {&call.participants, &call.invited}) {
    std::ranges::copy_if(*ids, std::back_inserter(strangers), [&](auto& id) { return !members.contains(id); });
  }
  if (call.endedAt || strangers.empty()) return;
  for (auto& id : strangers) {
    std::erase(call.invited, id);
    Leave(call, id);
  }
  TellOthers(call, "");
  // TellOthers reaches only present members, so those removed need a push of their own, with the
  // reason. An id is in one of the two lists at most, so each gets it once.
  for (auto& id : strangers) {
    _server.PushTo(*_server.FindAccount(&Account::id, id), [&](Call& out) {
      const auto written = Write(out, call);
      return wire::CreateVoiceCallUpdatedEvent(out.out, written, out.Text("You are no longer in this group"));
    });
  }
}

bool Calls::KeepHere(const std::string& userId) {
  if (!_neighbours.isResident(userId)) return false;
  _server.FindAccount(&Account::id, userId)->lastSeen = Clock::Current().UtcNow();
  return true;
}

// Serves the first entry as well as a return with a new session: time and session are replaced and
// the note of a lost connection is dropped, but the id is added to the participants only if it is
// not there yet. Residents have no session and are muted.
void Calls::Enter(VoiceCall& call, const std::string& userId, const std::string& session) {
  if (call.endedAt) throw Refusal{"The call has ended"};
  KeepHere(userId);
  std::erase(call.invited, userId);
  call.enteredAt[userId] = Clock::Current().UtcNow();
  call.devices[userId] = session;
  call.lostAt.erase(userId);
  if (std::ranges::find(call.participants, userId) == call.participants.end()) call.participants.push_back(userId);
  if (_neighbours.isResident(userId)) call.muted.insert(userId);
  LetGreet(call);
}

void Calls::LetGreet(VoiceCall& call) {
  const auto resident = std::ranges::find_if(call.participants, _neighbours.isResident);
  const bool isAlone = std::ranges::all_of(call.participants, _neighbours.isResident);
  // The flag is exchanged last, so it is set only when a resident and somebody else are both
  // there. A call with residents alone, or with none, can still be greeted later, and no call is
  // greeted twice.
  if (isAlone || resident == call.participants.end() || std::exchange(call.wasGreeted, true)) return;
  _neighbours.later(2, [this, id = call.id, userId = *resident] {
    const auto& call = *std::ranges::find(_calls, id, &VoiceCall::id);
    // The resident may have left during the two seconds, and then nothing is said.
    if (std::ranges::count(call.participants, userId) == 0) return;
    const auto greeting = _neighbours.greeting();
    for (auto& id : call.participants) {
      if (!_neighbours.isResident(id)) _inbox.Say(userId, id, greeting);
    }
  });
}

// The time of entry stays, because the record of the call names everybody who was ever in it. On a
// call that has ended this only tidies the lists and does not record a second end.
void Calls::Leave(VoiceCall& call, const std::string& userId) {
  std::erase(call.participants, userId);
  call.muted.erase(userId);
  if (!call.endedAt) EndIfDeserted(call);
}

// It ends with the last who is not of the town; between two, with the first who leaves.
bool Calls::EndIfDeserted(VoiceCall& call) {
  // If A calls B, there is one participant and one invited, and the call goes on; once B has
  // entered and either leaves, one participant and no invitation remain, and it is over. In a
  // group one person may stay alone. If nobody is left, all_of holds for the empty list and the
  // call ends in either case.
  const bool isLeftAlone = _inbox.IsOfTwo(call.conversationId) && call.participants.size() < 2 && call.invited.empty();
  if (!isLeftAlone && !std::ranges::all_of(call.participants, _neighbours.isResident)) return false;
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - call.createdAt).count();
  std::set<std::string> seen;
  for (auto& id : call.enteredAt | std::views::keys) seen.insert(id);
  // End reads these same keys, so a change of names here has to be made there as well.
  _server.Happen(EndDeed, nlohmann::json{{"id", call.id}, {"conversation", call.conversationId}, {"host", call.hostId},
                                         {"seconds", seconds}, {"admitted", call.admitted}, {"seen", seen}}.dump());
  return true;
}

// What is remembered of a call is that it was there.
void Calls::End(const nlohmann::json& told) {
  const std::string id = told["id"], conversationId = told["conversation"], hostId = told["host"];
  const auto now = Clock::Current().UtcNow();
  auto call = std::ranges::find(_calls, id, &VoiceCall::id);
  // A call that is not in the list is rebuilt from its record: who was admitted, its beginning in
  // the inbox, who was seen, and then the entry itself, which the common lines below close.
  if (call == _calls.end()) {
    if (_inbox.MembersOf(conversationId).empty()) return;  // the server remembers, and nobody has written there yet
    _inbox.AdmitToGroup(conversationId, told["admitted"]);
    _inbox.BeginCall(conversationId, id, hostId);
    // A record without this key is accepted and counts as seen by nobody.
    _inbox.NoteSeen(conversationId, told.value("seen", std::set<std::string>()));
    // The record holds a length and not a time, so the beginning is reckoned back from now: with
    // 90 seconds told, the call began a minute and a half ago and ends now.
    const auto createdAt = now - std::chrono::seconds(told["seconds"].get<int64_t>());
    call = _calls.insert(call, VoiceCall{.id = id, .conversationId = conversationId, .hostId = hostId, .createdAt = createdAt});
  }
  call->participants.clear();
  call->invited.clear();
  call->endedAt = now;
  _inbox.EndCall(conversationId, id);
}

// The handler holds a pointer to this object and must not outlive it.
Calls::~Calls() { _server.LetHappen(EndDeed, nullptr); }
Calls::Calls(Server& server, Inbox& inbox, Neighbours neighbours) : _server(server), _inbox(inbox), _neighbours(std::move(neighbours)) {
  server.LetHappen(EndDeed, [this](auto& call) { End(ParseJson(call)); });
  // The handlers below run long after the constructor has returned, so they capture this helper by
  // copy; a reference to it would dangle.
  auto refuseIfApart = [this](const Account& caller, const std::set<std::string>& others) {
    for (auto& id : others) {
      const auto* other = _server.FindAccount(&Account::id, id);
      if (other && (caller.IsApartFrom(*other) || other->username == DeletedName)) throw Refusal{"This call can't be put through"};
    }
  };
  server.Answer([=, this](Call& call, const wire::CreateVoiceCallRequest& request) {
    const auto id = GetString(request.conversation_id());
    const auto members = _inbox.MembersOf(id);
    if (!members.contains(call.account->id)) throw Refusal{"There is no such conversation"};
    // Only between two does being apart prevent the call. In a group it goes ahead, and Invite
    // passes over the members who are apart from the host.
    if (_inbox.IsOfTwo(id)) refuseIfApart(*call.account, members);
    // Calling where a call is already running joins it instead of opening a second one.
    auto* running = FindRunning(id);
    auto& made = running ? *running : Begin(*call.account, id);
    Enter(made, call.account->id, call.session);
    TellOthers(made, call);
    const auto written = Write(call, made);
    return wire::CreateCreateVoiceCallResponse(call.out, written, call.Text(KeyFor(made, call.account->id)));
  });
  server.Answer([this](Call& call, const wire::JoinVoiceCallRequest& request) {
    auto& joined = Find(call, request.call_id());
    Enter(joined, call.account->id, call.session);
    TellOthers(joined, "");
    const auto written = Write(call, joined);
    return wire::CreateJoinVoiceCallResponse(call.out, written, call.Text(KeyFor(joined, call.account->id)));
  });
  server.Answer([this](Call& call, const wire::GetVoiceCallRequest& request) {
    // An id that is not in the list is answered with an empty call that has already ended, rather
    // than with a refusal. For a known one Find still insists on membership.
    const VoiceCall over{.id = GetString(request.call_id()), .endedAt = Clock::Current().UtcNow()};
    const bool isForgotten = std::ranges::count(_calls, over.id, &VoiceCall::id) == 0;  // the server was killed meanwhile
    return wire::CreateGetVoiceCallResponse(call.out, Write(call, isForgotten ? over : Find(call, request.call_id())));
  });
  server.Answer([this](Call& call, const wire::LeaveVoiceCallRequest& request) {
    const auto& who = call.account->id;
    const auto left = std::ranges::find(_calls, GetString(request.call_id()), &VoiceCall::id);
    const bool isTheirs = left != _calls.end() && _inbox.MembersOf(left->conversationId).contains(who);
    if (!isTheirs) return wire::CreateLeaveVoiceCallResponse(call.out);  // they are out already, with the group
    Leave(*left, who);
    TellOthers(*left, call);
    return wire::CreateLeaveVoiceCallResponse(call.out, Write(call, *left));
  });
  server.Answer([=, this](Call& call, const wire::InviteVoiceCallUsersRequest& request) {
    auto& where = Find(call, request.call_id());
    const auto invited = SetOf(request.user_ids());
    // Checked for everybody before anything is changed: a single refusal leaves group and call as
    // they were.
    refuseIfApart(*call.account, invited);
    // Admission comes before the invitations, since Find and TellOthers go by membership;
    // otherwise the newly invited could neither join nor hear of the call.
    _inbox.AdmitToGroup(where.conversationId, invited);
    where.admitted.insert(invited.begin(), invited.end());
    for (auto* id : *request.user_ids()) Invite(where, *call.account, id->str());
    TellOthers(where, call);
    return wire::CreateInviteVoiceCallUsersResponse(call.out, Write(call, where));
  });
  server.Answer([this](Call& call, const wire::SearchInviteVoiceCallUsersRequest& request) {
    const auto members = _inbox.MembersOf(Find(call, request.call_id()).conversationId);
    auto found = _neighbours.findPeople(*call.account, GetString(request.query()));
    std::erase_if(found, [&](auto* each) { return members.contains(each->id) || call.account->IsApartFrom(*each); });
    // Friends come first, and within both halves the order of the search is kept.
    std::ranges::stable_partition(found, [&](auto* each) { return call.account->IsFriendOf(*each); });
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> users;
    for (auto* each : found) users.push_back(call.Status(*each));
    return wire::CreateSearchInviteVoiceCallUsersResponse(call.out, call.out.CreateVector(users));
  });
  server.Watch([this](Call& call, const fbs::networking::socket::user::BlockUserRequest& request) {
    if (!request.block()) return;
    for (auto& each : _calls) {
      // Only a running call in the conversation of exactly these two is meant; groups they share
      // go on.
      if (each.endedAt || _inbox.MembersOf(each.conversationId) != std::set{call.account->id, GetString(request.user_id())}) continue;
      // Emptied first, so that Leave finds the call deserted. If the blocked one was still
      // ringing, they are the only participant, and a remaining invitation would keep the call
      // going.
      each.invited.clear();
      Leave(each, call.account->id);
      TellOthers(each, "");
    }
  });
  auto keepMembers = [this](const flatbuffers::String* conversationId) {
    if (auto* running = FindRunning(GetString(conversationId))) KeepMembers(*running);
  };
  server.Watch([=](Call&, const wire::LeaveConversationRequest& request) { keepMembers(request.conversation_id()); });
  server.Watch([=](Call&, const wire::ConversationUpdateRequest& request) { keepMembers(request.conversation_id()); });
  server.Answer([this](Call& call, const wire::UpdateVoiceCallMuteStatusRequest& request) {
    auto& changed = Find(call, request.call_id());
    if (request.muted()) changed.muted.insert(call.account->id);
    else changed.muted.erase(call.account->id);
    TellOthers(changed, call);
    return wire::CreateUpdateVoiceCallMuteStatusResponse(call.out, Write(call, changed));
  });
}

}  // namespace Vaziza::Loopback
