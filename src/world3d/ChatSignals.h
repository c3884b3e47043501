#pragma once

// What happens in the channels of a world. Players are named by their sessions.
namespace Vaziza::Signals {

struct ChannelCreatedEvent {
  uint64_t ChannelId;
};
struct ChannelDestroyedEvent {
  uint64_t ChannelId;
};
struct PlayerJoinedChannelEvent {
  uint32_t PlayerId;
  uint64_t ChannelId;
};
struct PlayerLeftChannelEvent {
  uint32_t PlayerId;
  uint64_t ChannelId;
};
struct VoiceStateChangedEvent {
  uint32_t PlayerId;
};
struct SpectatorChangedChannelEvent {  // who only watches listens to another one
  uint64_t OldChannelId, NewChannelId;
};
struct SpectatorToggledDeafenedEvent {};
struct SlowModeChangedEvent {
  bool Enabled;
};

}  // namespace Vaziza::Signals
