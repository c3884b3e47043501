#pragma once
#include "commands/AppCommand.h"
#include "core/signals/Types.h"
#include "engine/Handle.h"

// What menus offer for posts, comments and users.
namespace Vaziza {

class RoomInfo;
class TextPost;
class UserPost;

struct EditPost {
  Ref<UserPost> Post;
};
struct EditReview {
  Ref<TextPost> Post;
};
struct UpdatePostPinStatus {  // pins it, or takes it off
  Ref<UserPost> Post;
};
struct UpdatePostHiddenFromProfileStatus {
  Ref<UserPost> Post;
  bool Hide;
};
struct EnableComments {  // servers know the flag as the one that hides them
  Ref<UserPost> Post;
  bool DoEnable;
};
struct PromotePost {
  Ref<UserPost> Post;
  bool DoPromote;
};
struct DeletePost {  // asks first
  Ref<UserPost> Post;
};
struct ReportPost {
  Ref<UserPost> Post;
};
struct ShowNotInterested {
  Ref<UserPost> Post;
  bool IsOverStage = false;  // where the look has the whole page
};
struct UpdateCommentPinStatus {
  Ref<Vaziza::Comment> Comment;
};
struct DeleteComment {
  Ref<Vaziza::Comment> Comment;
};
struct ReportComment {
  Ref<Vaziza::Comment> Comment;
};
struct ReportUser {
  Ref<Vaziza::User> User;
};
struct ReportRoomUserVoice {
  Ref<Vaziza::User> User;
  Ref<const Vaziza::RoomInfo> RoomInfo;
};
struct ReportWorldUserVoice {
  Ref<Vaziza::User> User;
  Ref<const Vaziza::WorldInfo> WorldInfo;
};
struct Moderate {  // one of them
  Ref<Vaziza::User> User{};
  Ref<UserPost> Post{};
  Ref<Vaziza::Comment> Comment{};
};
struct ModerateUserWithAction {  // in the current room
  Ref<Vaziza::User> User;
  fbs::networking::socket::room::iso::RoomModerationAction Action;
  std::chrono::seconds Duration;
};
struct ModerateOwnedRoom {
  Engine::Handle<VirtualWorld::Room> Room;
  Ref<Vaziza::User> User;
  fbs::game::WorldModerationAction Action;
  std::chrono::seconds Duration;
};

}  // namespace Vaziza
