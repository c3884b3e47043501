/*
 * Derives the tint and the microphone icon of somebody in a room from that person's part in the
 * voice channel, then maps each to a style class and the tint also to a colour. Being silenced by
 * the local user overrides everything else, except for the local user.
 */
#include "rooms/RoomInfoPlayerIcons.h"

#include "device/Palettes.h"

namespace Vaziza {

using Icon = RoomInfoPlayerMicrophoneIcon;
using Tint = RoomInfoPlayerIconsTint;

Tint PlayerVoice::Tint() const {
  using enum RoomInfoPlayerIconsTint;
  if (IsHidden()) return Silenced;
  if (User.IsSpeaker && !User.IsDeafened && !User.IsMuted) return IsLive ? SpeakingLive : SpeakingVoice;
  // Reached by those who are not heard now. A muted speaker gets CanSpeakLive in a broadcast but
  // Default in an ordinary channel.
  return User.IsSpeaker && IsLive ? CanSpeakLive : Default;
}

Icon PlayerVoice::MicrophoneIcon() const {
  // In a broadcast only speakers get past this. In an ordinary channel, people other than the
  // local user also need CanJoin.
  if (!CanSpeak() || (!IsLive && !CanJoin && !IsLocal)) return Icon::Disabled;
  return User.IsMuted || IsAway ? Icon::Muted : Icon::Unmuted;
}

std::string_view UssClassName(Tint tint) {
  switch (tint) {
    case Tint::SpeakingLive: return "room-info-player-cell-icons-speaking-live";
    case Tint::SpeakingVoice: return "room-info-player-cell-icons-speaking-voice";
    case Tint::Silenced: return "room-info-player-cell-icons-silenced";
    case Tint::CanSpeakLive: return "room-info-player-cell-icons-can-speak-live";
    case Tint::Default: return "room-info-player-cell-icons-default";
  }
  // Only for a value outside the enum. Without a default case, compilers can warn when a new value
  // is not handled.
  return {};
}

std::string_view UssClassName(Icon icon) {
  switch (icon) {
    case Icon::Disabled: return "room-info-player-cell-mute-icon-disabled";
    case Icon::Muted: return "room-info-player-cell-mute-icon-muted";
    case Icon::Unmuted: return "room-info-player-cell-mute-icon-unmuted";
  }
  return {};
}

Color TintColor(Tint tint) {
  switch (tint) {
    case Tint::SpeakingLive: return UI::Basic::Live;
    case Tint::SpeakingVoice: return UI::Accents::Secondary;
    case Tint::Silenced: return UI::Basic::Destructive;
    case Tint::CanSpeakLive: return UI::Granite::Bonito();
    case Tint::Default: return UI::Granite::Salmon();
  }
  return {};
}

}  // namespace Vaziza
