#pragma once
#include "social/inbox/Streaks.h"

namespace Vaziza {

class User;
struct Crew;

namespace Inbox {

using fbs::inbox::ConversationType;
class Message;

// A conversation: of two, of a group, of a crew, or with the support. There is one object for each: InboxManager brings
// it up to date, and tells of it with ConversationUpdated.
class Conversation {
 public:
  static constexpr std::string_view UnnamedGroup = "#Me Group";  // the name of groups without one

  explicit Conversation(std::string id) : Id(std::move(id)) {}
  void Update(const fbs::inbox::Conversation& record, bool hasVoiceCalls);

  const std::string Id;
  std::string Name, OwnerId;
  ConversationType Type = ConversationType::Group;
  std::vector<Ref<User>> RecentMembers;  // without the local user, if there are two
  std::vector<std::string> MemberIds, AdminsIds, InvitedIds;
  int32_t MemberCount = 0, MaxMemberCount = 0, UnreadCount = 0;
  Ref<Message> LastMessage, LatestPinnedMessage;
  Ref<const Vaziza::Crew> Crew;
  bool HasActiveTrade = false, IsPinned = false, IsMuted = false, IsAlert = false;
  bool IsJoined = false;  // otherwise it is a request
  std::string ActiveVoiceCallId;
  std::optional<Streaks::StreakInfo> StreakInfo;

  std::string From() const;  // its title, without tags
  bool IsGroup() const { return Type == ConversationType::Group || Type == ConversationType::Crew; }
  bool IsPinnedAlert() const { return IsAlert && UnreadCount > 0; }
  int Order() const { return IsPinnedAlert() ? 0 : Crew ? 1 : IsPinned ? 2 : 3; }  // in lists, before the time
  Ref<User> Partner() const { return IsGroup() || RecentMembers.empty() ? nullptr : RecentMembers.front(); }
  std::string NumOfMembers() const { return fmt::format("{}/{}", MemberCount, MaxMemberCount); }
  bool IsLocalUserAtRisk() const;  // it is up to them to keep the streak

  bool IsAdmin(const std::string& userId) const;
  bool IsOwner(const std::string& userId) const { return OwnerId == userId; }
  bool IsInvited(const std::string& userId) const;
  bool CanPromote(const std::string& userId, const std::string& whom) const;
  bool CanDemote(const std::string& userId, const std::string& whom) const;
  bool CanRemove(const std::string& userId, const std::string& whom) const;
  bool CanAddUsers(const std::string& userId) const { return IsOwner(userId) || IsAdmin(userId); }
  bool IsLastAdmin(const std::string& userId) const { return AdminsIds.size() == 1 && IsAdmin(userId); }
};

std::string_view AnalyticsName(ConversationType type);

}  // namespace Inbox

}  // namespace Vaziza
