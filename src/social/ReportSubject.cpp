#include "social/ReportSubject.h"

#include "l10n/strings/social.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "social/feed/Comment.h"
#include "social/feed/Post.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/VoiceCall.h"

namespace Vaziza {

using Type = IReportSubject::ReportedContentType;

namespace {

std::string Join(std::string_view first, std::string_view second) { return fmt::format("{}:{}", first, second); }

std::string WorldId(std::string_view worldId, const std::optional<std::string>& ownedRoomId) {
  return ownedRoomId.value_or("").empty() ? std::string(worldId) : Join(worldId, *ownedRoomId);
}

std::optional<std::string> IdOf(const Ref<User>& user) { return user ? std::optional(user->Id) : std::nullopt; }
std::optional<std::string> OwnedRoomOf(const WorldInfo& world) {
  return world.OwnedRoom ? std::optional(world.OwnedRoom->Id) : std::nullopt;
}

ReportReason::List ReasonsFor(Type type) {
  switch (type) {
    case Type::Profile: return ReportReason::UserReportReasons();
    case Type::Message:
    case Type::InboxMessage: return ReportReason::ConversationContentReportReasons();
    default: return ReportReason::DefaultContentReportReasons();
  }
}

}  // namespace

ReportSubject::ReportSubject(Type contentType, LocalizedString title, std::string contentId, Text userId)
    : _contentType(contentType),
      _title(title),
      _contentId(std::move(contentId)),
      _userId(std::move(userId)),
      _possibleReasons(ReasonsFor(contentType)) {}

ReportSubject::Subject ReportSubject::Create(Type contentType, LocalizedString title, std::string contentId,
                                             Text userId, Texts chats, bool canHaveVoiceHint) {
  Subject subject(new ReportSubject(contentType, title, std::move(contentId), std::move(userId)));
  subject->_chats = std::move(chats);
  subject->_canHaveVoiceHint = canHaveVoiceHint;
  return subject;
}

ReportSubject::Subject ReportSubject::CreateUserSubject(std::string userId) {
  return Create(Type::Profile, Strings::report_account, userId, userId);
}
ReportSubject::Subject ReportSubject::CreatePostSubject(Text userId, std::string postId) {
  return Create(Type::Post, Strings::report_post, std::move(postId), std::move(userId));
}
ReportSubject::Subject ReportSubject::CreateCommentSubject(Text userId, std::string_view postId,
                                                           std::string_view commentId) {
  return Create(Type::Comment, Strings::report_comment, Join(postId, commentId), std::move(userId));
}
ReportSubject::Subject ReportSubject::CreateConversationSubject(Text userId, std::string conversationId) {
  return Create(Type::Message, Strings::report_conversation, std::move(conversationId), std::move(userId));
}
ReportSubject::Subject ReportSubject::CreateInboxMessageSubject(Text userId, Texts messages, std::string messageId) {
  return Create(Type::InboxMessage, Strings::report_inbox_message, std::move(messageId), std::move(userId),
                std::move(messages));
}
ReportSubject::Subject ReportSubject::CreateMediaMessageSubject(Text userId, Texts messages,
                                                                std::string_view messageId, std::string_view mediaId) {
  return Create(Type::MessageMedia, Strings::report_inbox_message, Join(messageId, mediaId), std::move(userId),
                std::move(messages));
}
ReportSubject::Subject ReportSubject::CreateVWMessageSubject(Text userId, std::string message, std::string roomId) {
  return Create(Type::VWMessage, Strings::report_vw_message, std::move(roomId), std::move(userId),
                {std::move(message)});
}
ReportSubject::Subject ReportSubject::CreateTipJarMessageSubject(Text userId, std::string_view messageId,
                                                                 std::string_view roomId) {
  return Create(Type::TipJarMessage, Strings::report_tip_message, Join(roomId, messageId), std::move(userId));
}
ReportSubject::Subject ReportSubject::CreateRoomSubject(Text userId, std::string roomId, bool canHaveVoiceHint) {
  return Create(Type::Room, Strings::report_room, std::move(roomId), std::move(userId), {}, canHaveVoiceHint);
}
ReportSubject::Subject ReportSubject::CreateVoiceSubject(Text userId, std::string roomId) {
  return Create(Type::Voice, Strings::report_voice, std::move(roomId), std::move(userId), {}, true);
}
ReportSubject::Subject ReportSubject::CreateWorldSubject(Text userId, std::string_view worldId,
                                                         const Text& ownedRoomId, bool canHaveVoiceHint) {
  return Create(Type::World, Strings::report_world, WorldId(worldId, ownedRoomId), std::move(userId), {},
                canHaveVoiceHint);
}
ReportSubject::Subject ReportSubject::CreateWorldVoiceSubject(Text userId, std::string_view worldId,
                                                              const Text& ownedRoomId) {
  return Create(Type::WorldVoice, Strings::report_world_voice, WorldId(worldId, ownedRoomId), std::move(userId), {},
                true);
}
ReportSubject::Subject ReportSubject::CreateVoiceCallSubject(Text userId, std::string callId) {
  return Create(Type::VoiceCall, Strings::report_call, std::move(callId), std::move(userId), {}, true);
}

// --- From what the client knows

ReportSubject::Subject ReportSubject::FromPost(const UserPost& post) {
  return CreatePostSubject(IdOf(post.Author), post.Id);
}
ReportSubject::Subject ReportSubject::FromComment(const Comment& comment) {
  return CreateCommentSubject(comment.AuthorId, comment.PostId(), comment.Id);
}
ReportSubject::Subject ReportSubject::FromConversation(const Inbox::Conversation& conversation) {
  const auto& members = conversation.RecentMembers;
  return CreateConversationSubject(IdOf(members.empty() ? nullptr : members.front()), conversation.Id);
}
ReportSubject::Subject ReportSubject::FromRoom(const RoomInfo& room, bool canHaveVoiceHint) {
  return CreateRoomSubject(IdOf(room.Owner), room.Id, canHaveVoiceHint);
}
ReportSubject::Subject ReportSubject::FromVoiceRoom(const RoomInfo& room) {
  return CreateVoiceSubject(IdOf(room.Owner), room.Id);
}
ReportSubject::Subject ReportSubject::FromRoomVoicePlayer(const User& user, const RoomInfo& room) {
  return CreateVoiceSubject(user.Id, room.Id);
}
ReportSubject::Subject ReportSubject::FromTipMessage(const fbs::room::TipJarRecentTip& tip, std::string_view roomId) {
  const auto tipper = tip.tipper() ? std::optional(flatbuffers::GetString(tip.tipper()->id())) : std::nullopt;
  return CreateTipJarMessageSubject(tipper, flatbuffers::GetString(tip.id()), roomId);
}
ReportSubject::Subject ReportSubject::FromWorld(const WorldInfo& world, Text ownerId, bool canHaveVoiceHint) {
  return CreateWorldSubject(std::move(ownerId), world.Id, OwnedRoomOf(world), canHaveVoiceHint);
}
ReportSubject::Subject ReportSubject::FromWorldVoice(const WorldInfo& world, Text ownerId) {
  return CreateWorldVoiceSubject(std::move(ownerId), world.Id, OwnedRoomOf(world));
}
ReportSubject::Subject ReportSubject::FromVoiceCall(const Inbox::VoiceCall& call) {
  const auto other = std::ranges::find_if(call.Participants, [](auto& user) { return !user->IsLocal(); });
  return CreateVoiceCallSubject(IdOf(other == call.Participants.end() ? nullptr : *other), call.Id);
}

}  // namespace Vaziza
