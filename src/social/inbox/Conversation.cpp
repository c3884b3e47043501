/*
 * Turns a server record into the state of one conversation and answers questions about its title,
 * streak and permissions from that state. Update overwrites what the record before it left, so the
 * other methods reflect the latest record alone and send no requests. They rely on what Update
 * prepares: a direct conversation without the local user in RecentMembers, and messages that may
 * be null.
 */
#include "social/inbox/Conversation.h"

#include "core/RichText.h"
#include "l10n/strings/social/inbox.h"
#include "net/WireRead.h"
#include "social/Crew.h"
#include "social/User.h"
#include "social/inbox/Message.h"

namespace Vaziza::Inbox {

using flatbuffers::GetString;

namespace {

bool Contains(const std::vector<std::string>& ids, const std::string& id) {
  return std::ranges::find(ids, id) != ids.end();
}

// None if there is none, or if it cannot be read: the conversation is there all the same.
Ref<Message> ReadMessage(const fbs::inbox::Message* record) {
  if (!record) return nullptr;
  try {
    return std::make_shared<Message>(*record);
  } catch (const Error& error) {
    LogSkipped(record->GetFullyQualifiedName(), error);
    return nullptr;
  }
}

}  // namespace

// Sets every field but Id, so whatever the new record lacks is cleared and not carried over.
void Conversation::Update(const fbs::inbox::Conversation& record, bool hasVoiceCalls) {
  Name = GetString(record.name());
  Type = record.type();
  MemberCount = record.member_count();
  MaxMemberCount = record.max_member_count();
  Crew = Vaziza::Crew::Read(record.crew());
  HasActiveTrade = record.has_active_trade();
  UnreadCount = record.unread_count();
  IsAlert = record.is_alert();
  RecentMembers = User::GetAll(record.recent_members());
  // Needs Type from this same record, set above. Once the local user is out, front() is the other
  // person, on which From and Partner rely.
  if (Type == ConversationType::Direct) std::erase_if(RecentMembers, [](auto& user) { return user->IsLocal(); });
  MemberIds = Texts(record.member_ids());
  AdminsIds = Texts(record.admin_ids());
  InvitedIds = Texts(record.invited_ids());
  OwnerId = GetString(record.owner_id());
  // A crew's conversation counts as pinned whatever the record says.
  IsPinned = record.is_pinned() || Type == ConversationType::Crew;
  IsMuted = record.muted();
  IsJoined = record.did_join();
  const auto* last = record.last_message();
  // Where there are no voice calls, a call as the last message is dropped. LastMessage is then
  // null although the record has one.
  const bool isHidden = last && last->type() == MessageType::VoiceCall && !hasVoiceCalls;
  LastMessage = isHidden ? nullptr : ReadMessage(last);
  LatestPinnedMessage = ReadMessage(record.latest_pinned_message());
  ActiveVoiceCallId = hasVoiceCalls ? GetString(record.active_voice_call_id()) : "";
  // Emptied first, or a streak that has ended would stay when the record no longer brings one.
  StreakInfo.reset();
  if (record.streak_info()) StreakInfo.emplace(*record.streak_info());
}

std::string Conversation::From() const {
  switch (Type) {
    case ConversationType::Support: return Strings::vaziza_support;
    case ConversationType::Crew:
      // Crew can be null even for this type; then the general crew title below serves.
      if (Crew) return RichTextUtils::RemoveAllTags(Crew->Name);
      [[fallthrough]];
    case ConversationType::CrewInvite: return Strings::crew_chat;
    case ConversationType::Direct:
      return RecentMembers.empty() ? std::string(Strings::unknown) : RecentMembers.front()->ShownName();
    default: break;
  }
  // A blank name or the placeholder counts as no name. The members' names then stand in, such as
  // "Ann, Bob", and with no recent members the title is empty.
  if (!Trim(Name).empty() && Name != UnnamedGroup) return RichTextUtils::RemoveAllTags(Name);
  std::string names;
  for (auto& member : RecentMembers) names += (names.empty() ? "" : ", ") + member->ShownName();
  return names;
}

bool Conversation::IsLocalUserAtRisk() const {
  if (!StreakInfo || StreakInfo->Status != Streaks::StreakStatus::AtRisk) return false;
  // Only an own message newer than the streak's last update relieves the user. With an update at
  // 12:00, their message of 12:00 leaves them at risk and one of 12:01 does not. No message, or a
  // hidden call, also leaves them at risk.
  return !LastMessage || !LastMessage->Sender.IsLocal() || LastMessage->Received <= StreakInfo->UpdatedAt;
}

bool Conversation::IsAdmin(const std::string& userId) const { return Contains(AdminsIds, userId); }
bool Conversation::IsInvited(const std::string& userId) const { return Contains(InvitedIds, userId); }

bool Conversation::CanPromote(const std::string& userId, const std::string& whom) const {
  return CanAddUsers(userId) && !IsAdmin(whom);
}
bool Conversation::CanDemote(const std::string& userId, const std::string& whom) const {
  // The owner may demote any admin, other admins anyone but the owner. Somebody who is no admin
  // cannot be demoted, even by the owner.
  return IsAdmin(whom) && (IsOwner(userId) || (IsAdmin(userId) && !IsOwner(whom)));
}
bool Conversation::CanRemove(const std::string& userId, const std::string& whom) const {
  return IsOwner(userId) || (IsAdmin(userId) && !IsOwner(whom));
}

std::string_view AnalyticsName(ConversationType type) {
  switch (type) {
    case ConversationType::Group: return "group";
    case ConversationType::Crew: return "crew";
    case ConversationType::Direct: return "1:1";
    default: return "unknown";
  }
}

}  // namespace Vaziza::Inbox
