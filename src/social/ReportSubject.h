#pragma once
#include "social/ReportReason.h"
#include "social/User.h"

namespace Vaziza {

class Comment;
class RoomInfo;
class UserPost;
class WorldInfo;

namespace Inbox {
class Conversation;
struct VoiceCall;
}

// What users can report. Whoever offers it dispatches Signals::OpenReport with the subject.
class ReportSubject final : public IReportSubject {
  using Text = std::optional<std::string>;
  using Texts = std::vector<std::string>;
  using Subject = Ref<ReportSubject>;

 public:
  // The first parameter is who did it, if that is known.
  static Subject CreateUserSubject(std::string userId);
  static Subject CreatePostSubject(Text userId, std::string postId);
  static Subject CreateCommentSubject(Text userId, std::string_view postId, std::string_view commentId);
  static Subject CreateConversationSubject(Text userId, std::string conversationId);
  static Subject CreateInboxMessageSubject(Text userId, Texts messages, std::string messageId);
  static Subject CreateMediaMessageSubject(Text userId, Texts messages, std::string_view messageId,
                                           std::string_view mediaId);
  static Subject CreateVWMessageSubject(Text userId, std::string message, std::string roomId);
  static Subject CreateTipJarMessageSubject(Text userId, std::string_view messageId, std::string_view roomId);
  static Subject CreateRoomSubject(Text userId, std::string roomId, bool canHaveVoiceHint);
  static Subject CreateVoiceSubject(Text userId, std::string roomId);
  static Subject CreateWorldSubject(Text userId, std::string_view worldId, const Text& ownedRoomId,
                                    bool canHaveVoiceHint);
  static Subject CreateWorldVoiceSubject(Text userId, std::string_view worldId, const Text& ownedRoomId);
  static Subject CreateVoiceCallSubject(Text userId, std::string callId);

  static Subject FromUser(const User& user) { return CreateUserSubject(user.Id); }
  static Subject FromPost(const UserPost& post);
  static Subject FromComment(const Comment& comment);
  static Subject FromConversation(const Inbox::Conversation& conversation);
  static Subject FromRoom(const RoomInfo& room, bool canHaveVoiceHint);
  static Subject FromVoiceRoom(const RoomInfo& room);
  static Subject FromRoomVoicePlayer(const User& user, const RoomInfo& room);
  static Subject FromTipMessage(const fbs::room::TipJarRecentTip& tip, std::string_view roomId);
  static Subject FromWorld(const WorldInfo& world, Text ownerId, bool canHaveVoiceHint);
  static Subject FromWorldVoice(const WorldInfo& world, Text ownerId);
  static Subject FromWorldVoiceUser(const User& user, const WorldInfo& world) { return FromWorldVoice(world, user.Id); }
  static Subject FromVoiceCall(const Inbox::VoiceCall& call);

  ReportedContentType ContentType() const override { return _contentType; }
  const std::string& ContentID() const override { return _contentId; }
  const Text& UserID() const override { return _userId; }
  const Texts& Chats() const override { return _chats; }
  LocalizedString Title() const override { return _title; }
  ReportReason::List PossibleReasons() const override { return _possibleReasons; }
  bool ShowsInstructions() const override { return _contentType == ReportedContentType::Profile; }
  bool CanHaveVoiceHint() const { return _canHaveVoiceHint; }  // it may be about what was spoken there

 private:
  ReportSubject(ReportedContentType contentType, LocalizedString title, std::string contentId, Text userId);
  static Subject Create(ReportedContentType contentType, LocalizedString title, std::string contentId, Text userId,
                        Texts chats = {}, bool canHaveVoiceHint = false);

  ReportedContentType _contentType;
  LocalizedString _title;
  std::string _contentId;
  Text _userId;
  Texts _chats;
  ReportReason::List _possibleReasons;
  bool _canHaveVoiceHint = false;
};

}  // namespace Vaziza
