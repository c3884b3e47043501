#pragma once
#include "loopback/town/Inbox.h"

namespace Vaziza::Loopback {

// Calls of conversations. Whoever lives in the town and is called comes after a moment, and writes, having no voice. Who
// has left the conversation leaves its call, too.
class Calls {
 public:
  struct Neighbours {
    std::function<bool(const std::string& userId)> isResident;
    std::function<std::vector<Account*>(const Account& who, const std::string& name)> findPeople;
    std::function<std::string()> greeting;  // of those who live there
    std::function<void(double seconds, std::function<void()> action)> later;
  };
  Calls(Server& server, Inbox& inbox, Neighbours neighbours);
  ~Calls();
  void Ring(const Account& account, const std::string& conversationId);  // by somebody who lives in the town
  void Remove(const Account& account);                                   // from the call in which they are

 private:
  struct VoiceCall {
    std::string id, conversationId, hostId;
    std::vector<std::string> participants{}, invited{};
    std::set<std::string> admitted{};     // to the group, by an invitation
    std::set<std::string> muted{};
    Clock::Utc createdAt = Clock::Current().UtcNow();
    std::optional<Clock::Utc> endedAt{};
    bool wasGreeted = false;
    std::map<std::string, Clock::Utc> enteredAt{}, calledAt{}, lostAt{};  // who has no connection just now
    std::map<std::string, std::string> devices{};  // their sessions
  };
  VoiceCall& Find(const Call& call, const flatbuffers::String* id);  // if it is one of theirs
  VoiceCall* FindRunning(const std::string& conversationId);
  VoiceCall& Begin(const Account& host, const std::string& conversationId);
  void Invite(VoiceCall& call, const Account& host, const std::string& userId);
  bool KeepHere(const std::string& userId);  // who lives in the town is online while they talk; false: somebody else
  void Enter(VoiceCall& call, const std::string& userId, const std::string& session = {});
  void LetGreet(VoiceCall& call);  // somebody of the town those who have called, or are called
  void Leave(VoiceCall& call, const std::string& userId);
  bool EndIfDeserted(VoiceCall& call);
  void End(const nlohmann::json& told);
  void Watch(const std::string& callId);
  void KeepMembers(VoiceCall& call);
  // The reason is for those who were in it until now.
  void TellOthers(const VoiceCall& voiceCall, const std::string& userId, std::string_view reason = {});
  void TellOthers(const VoiceCall& voiceCall, const Call& asking);  // also the other devices of whoever asks
  std::string KeyFor(const VoiceCall& call, const std::string& userId);
  flatbuffers::Offset<fbs::inbox::VoiceCall> Write(Call& call, const VoiceCall& voiceCall);

  Server& _server;
  Inbox& _inbox;
  const Neighbours _neighbours;
  std::deque<VoiceCall> _calls;
};

}  // namespace Vaziza::Loopback
