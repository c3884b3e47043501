#pragma once
#include "world/ChatEvent.h"

namespace Vaziza::UI {

// A line in the history of a chat.
struct ChatHistoryMessage {
  Ref<User> From;
  UserNameBadge FromBadge = UserNameBadge::None;
  Ref<User> To{};  // of a whisper or a tip; none: the room
  VirtualWorld::ChatMessageType Type{};
  std::string Message{}, OriginalMessage{}, Language{};
  std::string ReactionId{};  // an emoji that stands for the message
  bool IsWhisper = false;
  bool IsFriendJoin = false;
  int UnheardId = 0;  // the room hasn't repeated it yet

  static ChatHistoryMessage Of(const VirtualWorld::ChatEvent& event);
  static ChatHistoryMessage Of(const VirtualWorld::BotChatEvent& event);
  static ChatHistoryMessage Of(const VirtualWorld::PlayerToBotChatEvent& event);
  static ChatHistoryMessage OfFriendWhoJoined(const Ref<User>& user);
};

// Who speaks to whom, and what: with tags, mentions as links whose address begins with "@".
struct ChatHistoryTexts {
  std::string Prefix{}, Message{}, OriginalMessage{};
};
ChatHistoryTexts Format(const ChatHistoryMessage& line);

// Lines are coloured alike in the history and above heads.
void SetChatClasses(Engine::VisualElement& element, VirtualWorld::ChatMessageType type, bool isWhisper);

}  // namespace Vaziza::UI
