#pragma once
#include "base/EnumNames.h"
#include "core/signals/Types.h"
#include "social/UserNameBadge.h"

namespace Vaziza::VirtualWorld {

enum class ChatMessageType { Default, Self, Moderator, Owner, Bot, Staff, RoomBoost, Tip, System };
ENUM_NAMES(ChatMessageType, Default, Self, Moderator, Owner, Bot, Staff, RoomBoost, Tip, System)

// Somebody has said something in the room. Speakers are there while the signal is dispatched; their names last.
struct ChatEvent {
  IPlayer* From = nullptr;
  std::string FromName{};
  UserNameBadge FromBadge = UserNameBadge::None;
  IPlayer* To = nullptr;  // of a whisper
  std::string ToName{};
  UserNameBadge ToBadge = UserNameBadge::None;
  ChatMessageType Type = ChatMessageType::Default;
  std::string Message{};
  Clock::Utc ReceivedAt{};
  bool IsWhisper = false;
  std::string ReactionId{}, Language{}, OriginalMessage{};  // mostly empty; the last one before it was translated
};

}  // namespace Vaziza::VirtualWorld
