#pragma once
#include "base/EnumNames.h"
#include "core/signals/Types.h"
#include "engine/Handle.h"
#include "social/PlayerStatus.h"
#include "social/UserNameBadge.h"

namespace Vaziza {
class AudioShader;
namespace Engine {
class Node;
}
}  // namespace Vaziza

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
  std::optional<Color> BackgroundColorOverride{}, FontColorOverride{};  // of the bubble
  std::optional<Ref<AudioShader>> SoundOverride{};                      // in place of the usual one; maybe none
};

// A bot of a world has said something. It is no player, and speaks where the world says.
struct BotChatEvent {
  Ref<User> From;
  IPlayer* To = nullptr;  // of a whisper
  std::string Message{};
  Clock::Utc ReceivedAt{};
  bool IsWhisper = false;
  std::string OriginalMessage{};
  Engine::Handle<Engine::Node> Transform{};
  std::optional<Color> BackgroundColorOverride{}, FontColorOverride{};
  std::optional<Ref<AudioShader>> SoundOverride{};
};

// The local user has said something to a bot.
struct PlayerToBotChatEvent {
  IPlayer* From;
  Ref<User> To;
  std::string Message;
  Clock::Utc ReceivedAt;
};

// Something to be read above a place, said by nobody who is there.
struct ChatBubbleEvent {
  std::string Name{}, Message{};  // without a name the message keeps its tags
  Clock::Utc ReceivedAt{};
  Engine::Handle<Engine::Node> Transform{};
  std::optional<Color> BackgroundColorOverride{}, FontColorOverride{};
  std::optional<Ref<AudioShader>> SoundOverride{};
};

// What somebody who is no player, such as a bot, is doing.
struct ChatIndicatorEvent {
  PlayerStatus Status;
  Engine::Handle<Engine::Node> Transform{};
};

}  // namespace Vaziza::VirtualWorld
