/*
 * Shows the mute and deafen buttons to a user who can join the active voice channel, and draws
 * them from the manager's connection state. A press runs the manager's own toggle and changes
 * nothing in the view, so the new look comes with the next SetUpUI. The button for the sound
 * settings is left alone by it.
 */
#include "screens/room/voice/UIRoomInfoVoiceControls.h"

#include "commands/Places.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoVoiceControls, UIView)

void UIRoomInfoVoiceControls::Bind() {
  BindPress(*_muteButton, [this] { Toggle(&IRoomChannelManager::ToggleMute); });
  BindPress(*_deafenButton, [this] { Toggle(&IRoomChannelManager::ToggleDeafen); });
  BindPress(*_optionsButton, [] { ScheduleCommand(OpenSoundSettings()); });
}

void UIRoomInfoVoiceControls::SetUpUI() {
  auto* channels = Module::TryGet<IRoomChannelManager>();
  const auto active = channels ? channels->ActiveChannel() : nullptr;
  const bool isSpectating = User::Local() && User::Local()->IsSpectator;
  const bool canJoin =
      !isSpectating && active && active->IsVoiceChannel() && channels->CanJoinChannel(active->Id, true);
  _muteButton->SetDisplay(canJoin);
  _deafenButton->SetDisplay(canJoin);
  if (!canJoin) return;
  const auto& connection = channels->ConnectionState();
  const bool isConnected = channels->IsConnectedToVoice();
  // In a live broadcast the microphone is for speakers; in other voice channels the button is
  // enabled for whoever can join.
  _muteButton->SetEnabled(!active->IsLiveBroadcast() || connection.IsSpeaker);
  // Without a connection both buttons look switched off, whatever the flags say.
  _muteButton->EnableInClassList("room-info-voice-controls-muted", connection.IsMuted || !isConnected);
  _deafenButton->EnableInClassList("room-info-voice-controls-deafened", connection.IsDeafened || !isConnected);
}

void UIRoomInfoVoiceControls::Toggle(Task<> (IRoomChannelManager::*toggle)()) {
  RunAsync([toggle](Ref<AsyncContext>) { return (Module::Get<IRoomChannelManager>().*toggle)(); }, {.modal = false});
}

}  // namespace Vaziza::UI
