#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "net/Changes.h"
#include "net/ISession.h"
#include "social/ILocalUser.h"
#include "social/inbox/VoiceCall.h"

namespace Vaziza {
class VoiceChannel;
}

namespace Vaziza::Inbox {

enum class VoiceCallState { Disabled, NotJoined, Joined, Ended };
enum class LeaveVoiceCallReason { UserHangedUp, SessionEnded, SwitchedCall, ServerTriggered, EnabledRoomVoice };

// Brings the user into calls, one at a time, and out again. A call is heard instead of a room; before one takes the
// place of the other, the user is asked, and whoever says no ends the work that wanted it.
class VoiceCallManager final : public ModuleOf<VoiceCallManager> {
 public:
  using Call = Ref<const VoiceCall>;

  bool IsAvailable() const { return _localUser->IsAdult(); }  // without, all of these throw
  const Call& CurrentCall() const { return _call; }           // none: the user is in none
  const Ref<VoiceChannel>& CurrentChannel() const { return _channel; }
  VoiceCallState StateOf(const VoiceCall& call) const;

  Task<Call> Create(std::string conversationId);  // and enters it
  Task<Call> Join(std::string callId, bool force = false);
  Task<Call> Fetch(std::string callId);
  Task<> Leave(std::string callId, LeaveVoiceCallReason reason = LeaveVoiceCallReason::UserHangedUp);
  void HangUp(std::string callId, LeaveVoiceCallReason reason = LeaveVoiceCallReason::UserHangedUp);  // for good
  Task<Call> Invite(std::string callId, std::vector<std::string> userIds);
  Task<std::vector<Ref<User>>> SearchInvitees(std::string callId, std::string query);

  bool IsMuted() const;
  void SetMuted(bool isMuted);

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  struct Pause {  // the session of a call has ended, but not the call
    std::string callId;
    bool isMuted;
  };
  struct Participation {  // what is told when it ends
    double begin = 0;
    std::set<std::string> participants{}, invited{};
    int roomInvites = 0;
  };

  template <class Response, class Write>
  Task<Call> Enter(std::string what, bool force, Write write);
  Task<> MakeWay(std::string what, bool force);
  Call Begin(const fbs::inbox::VoiceCall& record, std::string token, bool isMuted);
  void End(LeaveVoiceCallReason reason);
  Task<> Resume();
  Call Take(const fbs::inbox::VoiceCall& record);
  void OnUpdated(const fbs::networking::socket::inbox::VoiceCallUpdatedEvent& event);
  Task<> AskToSwitchToRoom();
  void ReportMuted();

  INJECT(ISession, _session);
  INJECT(ILocalUser, _localUser);
  Call _call;
  Ref<VoiceChannel> _channel;  // of the call
  std::optional<Pause> _paused;
  std::map<std::string, std::string> _running;  // by call: its conversation
  Participation _participation;
  bool _hasRoomVoice = false, _mayAskAboutRoom = true;  // once in each
  Newest _question, _resuming;
  Newest _ended;  // tells that a call is over
  CallsDebouncer _reportSoon{0.3f};
  Changes _changes;
};

}  // namespace Vaziza::Inbox
