/*
 * Plain requests that name a person, conversation, post or crew, either by an object already at
 * hand or by text such as an id, and say how to show it.
 */
#pragma once
#include "commands/AppCommand.h"
#include "commands/PopupConfig.h"
#include "core/signals/Types.h"
#include "engine/Handle.h"

// Commands that lead to users, conversations, the feed and crews.
namespace Vaziza {

struct Crew;
struct CrewEventResult;
struct EmojiData;
// An enum class without a stated type is an int, so this declaration suffices to hold it by value.
enum class UserProfileMode;

struct RouteToUserProfile {
  Ref<Vaziza::User> User;
  bool OpenProfileTab = false;  // for the local user
  UserProfileMode Mode{};
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
};
struct RouteToUserProfileWithUsername {
  std::string Username;
  bool MiniProfile = false;
};
// Needs no loaded user, unlike RouteToUserProfile, so it can be made from an id alone. The same
// goes for the crew commands below.
struct RouteToUserProfileWithId {
  std::string UserId;
  bool MiniProfile = false;
};
struct RouteToConversation {
  std::string ConversationId;
};
struct RouteToConversationWithUser {
  std::string UserName{}, UserId{};  // one of them
  std::string InitialMessage{};
};
struct RouteToCrewProfile {
  Ref<const Vaziza::Crew> Crew;
};
struct RouteToCrewProfileWithId {
  std::string CrewId;
};
struct RouteToJoinCrew {};
struct RouteToCrewEventDetails {
  Ref<const Vaziza::Crew> Crew;
  Ref<const CrewEventResult> Result;
};
struct RouteToPost {
  std::string PostId;
};
struct RouteToPostComment {
  std::string PostId, CommentId;
};
struct RouteToHashtag {
  std::string Hashtag;
};
struct RouteToCreatePost {
  Ref<Vaziza::WorldInfo> World{};  // whose page shows it, too
  bool BeginsWithText = false;
};
struct RouteToFollowing {};
struct RouteToFindFriends {};
struct ConfirmBlockingUser {
  std::string UserId, Message{};
};
struct OpenFollowSenderPrompt {
  Ref<User> Sender;
};
struct RouteToVoiceCall {
  std::string CallId, ConversationId{};
};

// IsInVw starts as true, so whoever opens this from elsewhere has to say so.
struct OpenMiniProfile {
  Ref<Vaziza::User> User;
  bool IsInVw = true;
  Weak<Engine::VisualElement> ParentView{};
  bool ForceModalProfile = false;
};
struct OpenPetModal {
  Ref<User> Owner;
};
// The view is held weakly and may be gone when the command is carried out, so check it before use.
struct OpenConversation {
  Weak<UI::UIView> View;  // from where
  Ref<User> Receiver;
  std::string InitialMessage{};
  bool Popup = false;
  bool Disable = false;
  std::function<void()> OnFinished{};
};
struct OpenEmojiPicker {
  std::function<void(const EmojiData&)> OnEmojiSelected;
};
// Both views are weak and, like the room, may be left out; only the user has no default.
struct ShowUserOptions {
  Ref<Vaziza::User> User;
  Engine::Handle<VirtualWorld::Room> Room{};
  Weak<Engine::VisualElement> ParentView{}, Origin{};
};

}  // namespace Vaziza
