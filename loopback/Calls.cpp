/*
 * Runs the voice calls of conversations, from ringing to their end. Requests find or begin a call
 * in _calls, change it through Enter, Leave or Invite, push the new state with TellOthers and
 * answer with what Write makes of it. Residents of the town join by timers, and a repeating check,
 * Watch, removes people who have gone. A call ends by way of a deed given to the server, which End
 * then carries out; ended calls stay in _calls with endedAt set, so code that needs a running one
 * has to check that.
 */
#include "loopback/Calls.h"

#include "base/Json.h"
#include "core/ObjectId.h"
#include "loopback/Pages.h"

namespace Vaziza::Loopback {

namespace wire = fbs::networking::socket::inbox;
using flatbuffers::GetString;

// Happen and LetHappen must use the same name, or the end of a call never reaches End.
constexpr auto EndDeed = "call";

// Finds ended calls as well; those who need a running one rely on Enter to refuse.
Calls::VoiceCall& Calls::Find(const flatbuffers::String* id) {
  const auto found = std::ranges::find(_calls, GetString(id), &VoiceCall::id);
  if (found == _calls.end()) throw Refusal{"There is no such call"};
  return *found;
}

// The strings, users and vectors are written before the call itself, because FlatBuffers can't
// build one table inside another. Participants and invited must hold only ids that have an
// account. Times go out as whole seconds since the epoch, and a running call has no end at all.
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
  const auto end = voiceCall.endedAt ? fbs::misc::CreateNullableUInt64(call.out, seconds(*voiceCall.endedAt)) : 0;
  return fbs::inbox::CreateVoiceCall(call.out, id, seconds(voiceCall.createdAt), host,
                                     fbs::inbox::VoiceCallType::Conversation, participants, invited, muted, end,
                                     conversation);
}

std::string Calls::KeyFor(const VoiceCall& call, const std::string& userId) {
  return _server.MakeVoiceKey("voice_call:" + call.id, userId);
}

// Goes to the members of the conversation, whether or not they are in the call. The one named by
// userId is passed over, and so are members without an account. The call is written anew for each,
// since every push has its own builder.
void Calls::TellOthers(const VoiceCall& voiceCall, const std::string& userId) {
  for (auto& id : _inbox.MembersOf(voiceCall.conversationId)) {
    auto* account = id == userId ? nullptr : _server.FindAccount(&Account::id, id);
    if (!account) continue;
    _server.PushTo(*account,
                   [&](Call& call) { return wire::CreateVoiceCallUpdatedEvent(call.out, Write(call, voiceCall)); });
  }
}

// The host counts as a participant at once, and every other member is invited. Callers make sure
// first that no call is running in the conversation.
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
  Watch(call.id);
  return call;
}

Calls::VoiceCall* Calls::FindRunning(const std::string& conversationId) {
  const auto found = std::ranges::find_if(
      _calls, [&](auto& each) { return each.conversationId == conversationId && !each.endedAt; });
  return found == _calls.end() ? nullptr : &*found;
}

// The first resident among the members, other than the account itself, becomes the host. With
// members A, B and C, where B and C are residents, ringing A makes B the host, and Begin invites A
// and C.
void Calls::Ring(const Account& account, const std::string& conversationId) {
  if (FindRunning(conversationId)) throw Error("there is a call in that conversation already");
  for (auto& id : _inbox.MembersOf(conversationId)) {
    if (id == account.id || !_town.isResident(id)) continue;
    const auto& host = *_server.FindAccount(&Account::id, id);
    TellOthers(Begin(host, conversationId), host.id);
    return;
  }
  throw Error("nobody of the town is in that conversation");
}

void Calls::Remove(const Account& account) {
  // Leave may end a call but takes nothing out of _calls, so the loop can go on.
  for (auto& call : _calls) {
    if (std::ranges::find(call.participants, account.id) == call.participants.end()) continue;
    Leave(call, account.id);
    TellOthers(call, "");
  }
}

void Calls::Invite(VoiceCall& call, const Account& host, const std::string& userId) {
  const auto* account = _server.FindAccount(&Account::id, userId);
  auto contains = [&](auto& ids) { return std::ranges::find(ids, userId) != ids.end(); };
  // Passes silently over whoever can't be invited or already has been, so a list with duplicates
  // rings each person once.
  if (!account || account->IsApartFrom(host) || contains(call.invited) || contains(call.participants)) return;
  call.invited.push_back(userId);
  PushNotice(_server, *account, host, {.text = "is calling you",
                                       .link = fmt::format("vaziza://call?id={}&conversation={}", call.id, call.conversationId),
                                       .kind = "messages/call"});
  if (!_town.isResident(userId)) return;
  // The delay grows with the number invited, this one included: the first resident comes after 3,
  // the second after 4, so they don't all enter together. The call is looked up again by id when
  // the time comes.
  _town.later(2 + double(call.invited.size()), [this, id = call.id, userId] {
    auto& call = *std::ranges::find(_calls, id, &VoiceCall::id);
    // Enter would throw if the call had ended during the wait.
    if (call.endedAt) return;
    Enter(call, userId);
    TellOthers(call, userId);
  });
}

// Whoever does not come back has left, and so has who closed the client and started it again.
void Calls::Watch(const std::string& callId) {
  _town.later(15, [this, callId] {
    auto& call = *std::ranges::find(_calls, callId, &VoiceCall::id);
    // Someone has to be missing at two checks in a row to be taken out. Emptying the set each time
    // means that whoever is back at the next check starts afresh.
    const auto lostBefore = std::exchange(call.lost, {});
    // A copy, because Leave erases from the participants during the loop.
    for (auto& id : std::vector(call.participants)) {
      const auto& account = *_server.FindAccount(&Account::id, id);
      // A session that began after they entered belongs to a restarted client, which is no longer
      // in the call even though it is connected.
      const bool isHere = _server.IsConnected(account) && account.sessionBegan <= call.enteredAt[id];
      if (isHere || _town.isResident(id)) continue;
      call.lost.insert(id);
      if (!lostBefore.contains(id)) continue;
      Leave(call, id);
      TellOthers(call, id);
    }
    constexpr auto patience = std::chrono::minutes(1);  // of those who call and are left alone
    // A call begun by Ring has only a resident in it until somebody answers, so it would count as
    // deserted from the start. The minute gives people time to pick up.
    if (!call.endedAt && Clock::Current().UtcNow() - call.createdAt > patience && EndIfDeserted(call)) {
      TellOthers(call, "");
    }
    if (!call.endedAt) Watch(callId);
  });
}

// Refuses before anything is changed. Entering again renews the time but adds no second entry, so
// somebody who reconnects and joins anew passes the session check in Watch.
void Calls::Enter(VoiceCall& call, const std::string& userId) {
  if (call.endedAt) throw Refusal{"The call has ended"};
  std::erase(call.invited, userId);
  call.enteredAt[userId] = Clock::Current().UtcNow();
  if (std::ranges::find(call.participants, userId) == call.participants.end()) call.participants.push_back(userId);
}

void Calls::Leave(VoiceCall& call, const std::string& userId) {
  std::erase(call.participants, userId);
  call.muted.erase(userId);
  // Leaving a call that is already over must not record its end a second time.
  if (!call.endedAt) EndIfDeserted(call);
}

// It ends with the last who is not of the town.
bool Calls::EndIfDeserted(VoiceCall& call) {
  // Also true when nobody is left. A resident and a guest keep the call going; once the guest
  // leaves, it ends.
  if (!std::ranges::all_of(call.participants, _town.isResident)) return false;
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - call.createdAt).count();
  // The deed carries all that End needs to rebuild the call when it isn't in _calls.
  _server.Happen(EndDeed, nlohmann::json{{"id", call.id}, {"conversation", call.conversationId}, {"host", call.hostId},
                                         {"seconds", seconds}, {"admitted", call.admitted}}.dump());
  return true;
}

// What is remembered of a call is that it was there.
void Calls::End(const nlohmann::json& told) {
  const std::string id = told["id"], conversationId = told["conversation"], hostId = told["host"];
  const auto now = Clock::Current().UtcNow();
  auto call = std::ranges::find(_calls, id, &VoiceCall::id);
  if (call == _calls.end()) {
    if (!_inbox.Has(conversationId)) return;  // the server remembers, and nobody has written there yet
    _inbox.AdmitToGroup(conversationId, told["admitted"]);
    _inbox.BeginCall(conversationId, id, hostId);
    // Only the length is kept, so the start is counted back from now: 90 seconds at 12:00:00 give
    // 11:58:30.
    const auto createdAt = now - std::chrono::seconds(told["seconds"].get<int64_t>());
    // insert returns the new call's place, so the lines below serve both cases.
    call = _calls.insert(call, VoiceCall{.id = id, .conversationId = conversationId, .hostId = hostId, .createdAt = createdAt});
  }
  call->participants.clear();
  call->invited.clear();
  call->endedAt = now;
  _inbox.EndCall(conversationId, id);
}

// The handler holds this object, so it is replaced before the object goes away.
Calls::~Calls() { _server.LetHappen(EndDeed, nullptr); }
Calls::Calls(Server& server, Inbox& inbox, Town town) : _server(server), _inbox(inbox), _town(std::move(town)) {
  server.LetHappen(EndDeed, [this](auto& call) { End(ParseJson(call)); });
  server.Answer([this](Call& call, const wire::CreateVoiceCallRequest& request) {
    const auto id = GetString(request.conversation_id());
    auto* running = FindRunning(id);
    // Whoever calls while a call is running joins that one, which keeps it to one running call per
    // conversation.
    auto& made = running ? *running : Begin(*call.account, id);
    // Needed for a new host too: Begin lists them as a participant but sets no time of entry, and
    // without it Watch would take them for lost.
    Enter(made, call.account->id);
    TellOthers(made, call.account->id);
    const auto written = Write(call, made);
    return wire::CreateCreateVoiceCallResponse(call.out, written, call.Text(KeyFor(made, call.account->id)));
  });
  server.Answer([this](Call& call, const wire::JoinVoiceCallRequest& request) {
    auto& joined = Find(request.call_id());
    Enter(joined, call.account->id);
    TellOthers(joined, "");
    const auto written = Write(call, joined);
    return wire::CreateJoinVoiceCallResponse(call.out, written, call.Text(KeyFor(joined, call.account->id)));
  });
  server.Answer([this](Call& call, const wire::GetVoiceCallRequest& request) {
    return wire::CreateGetVoiceCallResponse(call.out, Write(call, Find(request.call_id())));
  });
  server.Answer([this](Call& call, const wire::LeaveVoiceCallRequest& request) {
    // Ended calls are found too, so leaving late is answered rather than refused.
    auto& left = Find(request.call_id());
    Leave(left, call.account->id);
    TellOthers(left, call.account->id);
    return wire::CreateLeaveVoiceCallResponse(call.out, Write(call, left));
  });
  server.Answer([this](Call& call, const wire::InviteVoiceCallUsersRequest& request) {
    auto& where = Find(request.call_id());
    const auto invited = SetOf(request.user_ids());
    // Admitted before the invitations, since TellOthers goes by the members of the conversation.
    // The ids are also kept on the call for the deed that ends it.
    _inbox.AdmitToGroup(where.conversationId, invited);
    where.admitted.insert(invited.begin(), invited.end());
    for (auto* id : *request.user_ids()) Invite(where, *call.account, id->str());
    TellOthers(where, call.account->id);
    return wire::CreateInviteVoiceCallUsersResponse(call.out, Write(call, where));
  });
  server.Answer([this](Call& call, const wire::SearchInviteVoiceCallUsersRequest& request) {
    const auto members = _inbox.MembersOf(Find(request.call_id()).conversationId);
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> users;
    for (auto& id : _town.findResidents(GetString(request.query()))) {
      // Members are left out even when they aren't in the call.
      const auto* account = members.contains(id) ? nullptr : _server.FindAccount(&Account::id, id);
      if (account) users.push_back(call.Status(*account));
    }
    return wire::CreateSearchInviteVoiceCallUsersResponse(call.out, call.out.CreateVector(users));
  });
  server.Answer([this](Call& call, const wire::UpdateVoiceCallMuteStatusRequest& request) {
    auto& changed = Find(request.call_id());
    if (request.muted()) changed.muted.insert(call.account->id);
    else changed.muted.erase(call.account->id);
    TellOthers(changed, call.account->id);
    return wire::CreateUpdateVoiceCallMuteStatusResponse(call.out, Write(call, changed));
  });
}

}  // namespace Vaziza::Loopback
