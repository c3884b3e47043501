/*
 * Keeps the local user in at most one voice call and tracks the others the servers mention. Create
 * and Join pass through Enter, which makes way and lets Begin set _call and open its audio
 * _channel; End undoes both. Call records from the servers run through Take, which updates
 * _running and the current call and dispatches VoiceCallUpdated. When a session ends, _paused
 * remembers the call, so that Resume can join it again in the next one. The current VoiceCall is
 * replaced by an altered copy, not edited, since listeners may still hold the old one.
 */
#include "rooms/calls/VoiceCallManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "commands/AskWhether.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/audio/AVManager.h"
#include "items/AskServer.h"
#include "l10n/strings/rooms/calls.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/voice/VoiceManager.h"
#include "social/User.h"
#include "social/UserStatus.h"
#include "social/inbox/InboxSignals.h"

namespace Vaziza::Inbox {

MODULE_CLASS(VoiceCallManager)

namespace wire = fbs::networking::socket::inbox;
using flatbuffers::GetString;
namespace {

const std::string& OwnId() {
  // Returned by reference, so the empty id for the time without a local user has to be static.
  static const std::string nobody;
  return User::Local() ? User::Local()->Id : nobody;
}

std::string_view NameOf(LeaveVoiceCallReason reason) {
  // Indexed by the enum's value, so the names must keep the order of the reasons, and a new reason
  // needs a name here.
  constexpr std::string_view names[] = {"user_hanged_up", "session_ended", "switched_call", "server_triggered",
                                        "enabled_room_voice"};
  return names[int(reason)];
}

// It closes once that call has ended: nobody is to leave another one for it.
Task<bool> AskToLeave(std::string callId, LocalizedString title, LocalizedString text, LocalizedString leave) {
  const auto asking = AsyncContext::Current().shared_from_this();
  // The listener refers to locals of this coroutine, which stay alive until the question is
  // answered or cancelled, as does the listener itself.
  const auto listening = Signal::AddListener<Signals::VoiceCallUpdated>([&](auto& update) {
    if (update.Call->Id == callId && update.Call->HasEnded()) asking->Cancel();
  });
  co_return co_await AskUser({title, text, leave, false});
}

}  // namespace

Task<> VoiceCallManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<wire::VoiceCallUpdatedEvent>>([this](auto& message) { OnUpdated(*message.Content); });
  ListenWhileLoaded<Signals::VoiceChannelsUpdated>([this](auto& signal) {
    // Asks when room voice turns on, not on later updates while it stays on: false to true runs
    // the question, true to true does not.
    const bool hadRoomVoice = std::exchange(
        _hasRoomVoice, std::ranges::any_of(signal.EnabledChannels,
                                           [](auto& channel) { return channel->Type == VoiceChannelType::VW; }));
    if (_hasRoomVoice && !hadRoomVoice) _question.Run([this] { return AskToSwitchToRoom(); });
  });
  ListenWhileLoaded<Signals::VoiceChannelUpdated>([this](auto& signal) {  // by the user, or without a microphone
    if (!_channel || signal.Channel != _channel || !signal.MuteChanged()) return;
    auto call = std::make_shared<VoiceCall>(*_call);
    // MutedIds follows the microphone at once; the servers are told by ReportMuted when
    // _reportSoon is ready.
    if (IsMuted()) call->MutedIds.insert(OwnId());
    else call->MutedIds.erase(OwnId());
    _call = call;
    Signal::Dispatch(Signals::VoiceCallUpdated{_call});
    _reportSoon.Start();
  });
  // A newly loaded room may ask once; AskToSwitchToRoom uses that up, and MakeWay withdraws it.
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto&) { _mayAskAboutRoom = true; });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    _resuming.Cancel();
    if (signal.UserLeft()) _running.clear();
    // The pause has to be noted before End, which clears the call and the channel that IsMuted()
    // reads. If another session ends before the call was resumed, _call is null and the earlier
    // pause is kept.
    if (signal.UserLeft()) _paused.reset();
    else if (_call) _paused = Pause{_call->Id, IsMuted()};
    End(LeaveVoiceCallReason::SessionEnded);
  });
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    if (_paused) _resuming.Run([this] { return KeepAsking("VoiceCallManager.Resume", [this] { return Resume(); }); });
    // Only the servers know what has ended meanwhile: it would ring on, and be in progress in its conversation.
    for (auto& [id, conversation] : _running) {
      const bool isResumed = _paused && _paused->callId == id;
      // The paused call is left to Resume, which fetches it as well. The id is copied, since Take
      // may erase the map's entry before the task is done.
      if (!isResumed) Async::Run([this, id = id] { return InBackground("VoiceCallManager.Renew", Fetch(id)); });
    }
  });
  ListenWhileLoaded<Signals::RoomInviteSent>([this](auto& signal) {
    if (_call && signal.ConversationId == _call->ConversationId) ++_participation.roomInvites;
  });
  _reportSoon.OnReady = [this] { ReportMuted(); };
  co_return;
}

VoiceCallState VoiceCallManager::StateOf(const VoiceCall& call) const {
  if (!IsAvailable()) return VoiceCallState::Disabled;
  if (call.HasEnded()) return VoiceCallState::Ended;
  return _call && _call->Id == call.Id ? VoiceCallState::Joined : VoiceCallState::NotJoined;
}

// --- In

// Pressed twice, it begins one call; and one call is entered after the other.
template <class Response, class Write>
Task<VoiceCallManager::Call> VoiceCallManager::Enter(std::string what, bool force, Write write) {
  // Enter is not a coroutine itself, so this reaches the caller directly, not through the task.
  if (!IsAvailable()) throw Error("Calls are not for this user");
  return _changes.Once("enter " + what, [=, this]() -> Task<Call> {
    co_return co_await _changes.InTurn("entry", [=, this]() -> Task<Call> {
      // Done in turn, so it sees the call that the entry before this one has begun.
      co_await MakeWay(what, force);
      WireBuilder builder;
      const auto request = write(builder);
      const auto answer = co_await _session->Send<Response>(std::move(builder), request);
      if (!answer->call()) throw Error("There is no such call");
      // Read before Begin, which resets _paused. It can be true just for a call that is being
      // resumed: what is then the paused call's id.
      const bool wasMuted = _paused && _paused->callId == what && _paused->isMuted;
      co_return Begin(*answer->call(), GetString(answer->voice_token()), wasMuted);
    });
  });
}

Task<VoiceCallManager::Call> VoiceCallManager::Create(std::string conversationId) {
  return Enter<wire::CreateVoiceCallResponse>(conversationId, false, [conversationId](WireBuilder& builder) {
    return wire::CreateCreateVoiceCallRequest(builder, fbs::inbox::VoiceCallType::Conversation,
                                              builder.Text(conversationId));
  });
}

Task<VoiceCallManager::Call> VoiceCallManager::Join(std::string callId, bool force) {
  return Enter<wire::JoinVoiceCallResponse>(callId, force, [callId](WireBuilder& builder) {
    return wire::CreateJoinVoiceCallRequest(builder, builder.Text(callId));
  });
}

Task<> VoiceCallManager::MakeWay(std::string what, bool force) {
  if (_call) {
    if (!force && !co_await AskToLeave(what, Strings::you_are_in_a_call, Strings::your_current_call_will_end,
                                       Strings::leave_current_call)) {
      throw AsyncCancelException();
    }
    // Tested again, because the call may have ended while the question was open.
    if (_call) co_await Leave(_call->Id, LeaveVoiceCallReason::SwitchedCall);
  } else if (_hasRoomVoice) {
    if (!force &&
        !co_await AskToLeave(what, Strings::you_are_in_voice, Strings::to_join_call_leave_voice,
                             Strings::leave_voice)) {
      throw AsyncCancelException();
    }
    // Otherwise AskToSwitchToRoom could ask the user to leave the call just chosen over the room's
    // voice.
    _mayAskAboutRoom = false;
  }
}

VoiceCallManager::Call VoiceCallManager::Begin(const fbs::inbox::VoiceCall& record, std::string token, bool isMuted) {
  const auto call = std::make_shared<const VoiceCall>(record);
  _paused.reset();
  _ended.Cancel();  // or it would seem to be about this one
  _participation = {.begin = Clock::Current().Seconds()};
  _call = call;
  _channel = Module::Get<VoiceManager>().AddVoiceChannel({.ChannelId = "voice_call:" + call->Id,
                                                        .Type = VoiceChannelType::VoiceCall,
                                                        .IsMuted = isMuted,
                                                        .Token = std::move(token)});
  if (auto* player = AVManager::Instance()) player->SetIsInCall(true);
  // Take treats the record as the current call only if _call is set, and IsMuted() needs _channel,
  // so both come first. It then replaces _call by a record with the microphone's state and notes
  // the participants.
  Take(record);
  Signal::Dispatch(Signals::ActiveVoiceCallChanged{_call});
  return _call;
}

// --- Out

Task<> VoiceCallManager::Leave(std::string callId, LeaveVoiceCallReason reason) {
  if (_call && _call->Id == callId) End(reason);  // nobody hears the user from now on, whatever becomes of the request
  WireBuilder builder;
  const auto request = wire::CreateLeaveVoiceCallRequest(builder, builder.Text(callId));
  const auto answer = co_await _session->Send<wire::LeaveVoiceCallResponse>(std::move(builder), request);
  if (answer->call()) Take(*answer->call());
}

// The others are to see it, too, as soon as the servers can be told; unless the user has come back by then.
void VoiceCallManager::HangUp(std::string callId, LeaveVoiceCallReason reason) {
  if (_call && _call->Id == callId) End(reason);
  (void)_changes.Once("hang up " + callId, [this, callId] {
    return KeepAsking("VoiceCallManager.HangUp", [this, callId]() -> Task<> {
      if (!_call || _call->Id != callId) co_await Leave(callId);
    });
  });
}

void VoiceCallManager::End(LeaveVoiceCallReason reason) {
  // Emptying _call first makes a second End do nothing, so one call is logged once, and whoever
  // reacts to the steps below finds no call.
  const auto call = std::exchange(_call, nullptr);
  if (!call) return;
  _reportSoon.Stop();
  if (const auto channel = std::exchange(_channel, nullptr)) Module::Get<VoiceManager>().RemoveChannel(channel);
  if (auto* player = AVManager::Instance()) player->SetIsInCall(false);
  const auto& [begin, participants, invited, roomInvites] = _participation;
  // The type is what stands before the first colon: an id such as group:7 gives group, one without
  // a colon gives unknown.
  const auto colon = call->ConversationId.find(':');
  // Participants and invited users are gathered over the whole call. With a, b and c invited and b
  // and d seen in the call, three invites are logged and one of them as accepted.
  Analytics::Log(Analytics::VoiceCallParticipationEnded{
      .voice_call_id = call->Id,
      .conversation_id = call->ConversationId,
      .call_length = int(Clock::Current().Seconds() - begin),
      .total_unique_participants = int(participants.size()),
      .sent_room_invite_count = roomInvites,
      .sent_call_invite_count = int(invited.size()),
      .accepted_call_invite_count =
          int(std::ranges::count_if(invited, [&](auto& id) { return participants.contains(id); })),
      .conversation_type = colon == std::string::npos ? "unknown" : call->ConversationId.substr(0, colon),
      .call_end_type = std::string(NameOf(reason))});
  Signal::Dispatch(Signals::ActiveVoiceCallChanged{});
}

Task<> VoiceCallManager::Resume() {
  if (!_paused) co_return;  // there is another one by now
  // Fetched first, since the call may have ended meanwhile, and Take then tells the listeners.
  // During the wait _paused may be reset, for instance by another call's Begin, hence the second
  // test.
  const auto call = co_await Fetch(_paused->callId);
  if (call->HasEnded()) _paused.reset();
  else if (_paused) co_await Join(_paused->callId);
}

// A room's voice has come while the user is in a call.
Task<> VoiceCallManager::AskToSwitchToRoom() {
  co_await Async::Delay(500);
  // Things may have changed during the delay. The permission is tested last, so that it is not
  // used up when there is no call or no room voice.
  if (!_call || !_hasRoomVoice || !std::exchange(_mayAskAboutRoom, false)) co_return;
  if (!co_await AskToLeave(_call->Id, Strings::you_are_in_call, Strings::to_join_voice_leave_call,
                           Strings::leave_current_call)) {
    co_return;
  }
  if (_call) co_await Leave(_call->Id, LeaveVoiceCallReason::EnabledRoomVoice);
}

// --- What servers tell

VoiceCallManager::Call VoiceCallManager::Take(const fbs::inbox::VoiceCall& record) {
  auto call = std::make_shared<VoiceCall>(record);
  const auto known = _running.find(call->Id);  // servers that were started anew only know that it is over
  // The id must be copied before the erase below, which makes the iterator invalid.
  if (call->ConversationId.empty() && known != _running.end()) call->ConversationId = known->second;
  if (call->HasEnded()) _running.erase(call->Id);
  else _running[call->Id] = call->ConversationId;
  if (_call && _call->Id == call->Id) {
    // They hear of it later than the microphone.
    if (IsMuted()) call->MutedIds.insert(OwnId());
    else call->MutedIds.erase(OwnId());
    // Adds to those seen before, so people who have left still count.
    for (auto& user : call->Participants) _participation.participants.insert(user->Id);
    _call = call;
  }
  Signal::Dispatch(Signals::VoiceCallUpdated{call});
  return call;
}

void VoiceCallManager::OnUpdated(const wire::VoiceCallUpdatedEvent& event) {
  if (!event.call()) return;
  const VoiceCall call(*event.call());
  if (_call && _call->Id == call.Id && (call.HasEnded() || !call.HasParticipant(OwnId()))) {
    // Comes before Take below, which then finds no current call and just updates _running and the
    // listeners.
    End(LeaveVoiceCallReason::ServerTriggered);
    const auto* told = event.disconnect_reason();
    // The reason is copied into a string of its own, as the message to the user may outlive the
    // event.
    _ended.Run([reason = told ? told->str() : std::string(Strings::current_call_was_ended)] {
      return TellUser(Strings::call_disconnected, reason, Strings::got_it);
    });
  }
  Take(*event.call());
}

Task<VoiceCallManager::Call> VoiceCallManager::Fetch(std::string callId) {
  WireBuilder builder;
  const auto request = wire::CreateGetVoiceCallRequest(builder, builder.Text(callId));
  const auto answer = co_await _session->Send<wire::GetVoiceCallResponse>(std::move(builder), request);
  if (!answer->call()) throw Error("There is no such call");
  co_return Take(*answer->call());
}

Task<VoiceCallManager::Call> VoiceCallManager::Invite(std::string callId, std::vector<std::string> userIds) {
  return _changes.InTurn("invite " + callId, [=, this]() -> Task<Call> {
    WireBuilder builder;
    const auto id = builder.Text(callId);
    const auto request = wire::CreateInviteVoiceCallUsersRequest(builder, id, builder->CreateVectorOfStrings(userIds));
    const auto answer = co_await _session->Send<wire::InviteVoiceCallUsersResponse>(std::move(builder), request);
    if (!answer->call()) throw Error("There is no such call");
    // Counted just for the call the user is in at this time; inviting the same person twice counts
    // once.
    if (_call && _call->Id == callId) _participation.invited.insert(userIds.begin(), userIds.end());
    const auto call = Take(*answer->call());
    Signal::Dispatch(Signals::VoiceCallInvitedUsers{call, userIds});
    co_return call;
  });
}

Task<std::vector<Ref<User>>> VoiceCallManager::SearchInvitees(std::string callId, std::string query) {
  WireBuilder builder;
  const auto text = builder.Text(query), id = builder.Text(callId);
  const auto request = wire::CreateSearchInviteVoiceCallUsersRequest(builder, text, id);
  const auto answer = co_await AskServer<wire::SearchInviteVoiceCallUsersResponse>(std::move(builder), request);
  std::vector<Ref<User>> users;
  for (auto* status : Entries(answer->result())) {
    // Entries without a user are skipped, so the list can be shorter than the answer.
    if (auto user = UserStatus::Read(*status).User) users.push_back(std::move(user));
  }
  co_return users;
}

// --- The microphone

bool VoiceCallManager::IsMuted() const { return _channel && _channel->IsMuted; }

void VoiceCallManager::SetMuted(bool isMuted) {
  // _call is not touched here: the change comes back as VoiceChannelUpdated, whose listener in
  // LoadAsync updates the call and starts the report.
  if (_channel) Module::Get<VoiceManager>().SetMuted(*_channel, isMuted);
}

void VoiceCallManager::ReportMuted() {
  if (!_call) return;
  (void)_changes.InTurn("muted", [this, callId = _call->Id]() -> Task<> {
    WireBuilder builder;
    // IsMuted() is read when the turn comes, so a report that had to wait sends the latest state.
    const auto request = wire::CreateUpdateVoiceCallMuteStatusRequest(builder, builder.Text(callId), IsMuted());
    const auto answer = co_await _session->Send<wire::UpdateVoiceCallMuteStatusResponse>(std::move(builder), request);
    if (answer->call()) Take(*answer->call());
  });
}

}  // namespace Vaziza::Inbox
