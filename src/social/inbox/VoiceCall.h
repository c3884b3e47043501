#pragma once

namespace Vaziza {
class User;
}

namespace Vaziza::Inbox {

// A call between the members of a conversation, and whom they invite, as the servers last told it.
struct VoiceCall {
  explicit VoiceCall(const fbs::inbox::VoiceCall& record);

  bool IsMuted(const std::string& userId) const { return MutedIds.contains(userId); }
  bool HasParticipant(const std::string& userId) const { return Has(Participants, userId); }
  bool IsInvited(const std::string& userId) const { return Has(Invited, userId); }
  Ref<User> Host() const;  // none: has left
  bool HasEnded() const { return EndedAt.has_value(); }

  std::string Id, ConversationId;
  std::vector<Ref<User>> Participants, Invited;
  std::set<std::string> MutedIds;
  Clock::Utc CreatedAt;
  std::optional<Clock::Utc> EndedAt;

 private:
  static bool Has(const std::vector<Ref<User>>& users, const std::string& userId);
  std::string _hostId;
};

}  // namespace Vaziza::Inbox

namespace Vaziza::Signals {

struct VoiceCallUpdated {  // any that the user could be in
  Ref<const Inbox::VoiceCall> Call;
};
struct ActiveVoiceCallChanged {  // the one that the user is in
  Ref<const Inbox::VoiceCall> Call;  // may be none
};
struct VoiceCallInvitedUsers {  // by the local user
  Ref<const Inbox::VoiceCall> Call;
  std::vector<std::string> InvitedUserIds;
};

}  // namespace Vaziza::Signals
