/*
 * Decides anew what music plays whenever the room, a voice connection, the current call or the
 * music volume changes. The listeners set up in the constructor all lead to one static method,
 * which reads the present state from the managers and remembers nothing itself. A second method
 * gives back a function that restores what was heard at the time of the call.
 */
#include "screens/main/GameMusic.h"

#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/audio/AVManager.h"
#include "device/audio/Settings.h"
#include "rooms/RoomInfo.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/main/GameApplication.h"
#include "world/Room.h"

namespace Vaziza::UI {

GameMusic::GameMusic() {
  _listening.push_back(Signal::AddListener<Signals::RoomChanged>([](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::VoiceConnectionChanged>([](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::RoomChannelsConnectionChanged>([](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::ActiveVoiceCallChanged>([](auto&) { Update(); }));
  _listening.push_back(Signal::AddListener<Signals::MusicVolumeChanged>([](auto& signal) {
    // This has to be cleared before Update, which reads it.
    if (signal.Volume > 0) Settings::IsMusicMutedOnStartup = false;
    Update();
  }));
}

// The first case that fits wins: a call, then a 3D world, then the default music, silence or the
// room's own.
void GameMusic::Update() {
  auto* audio = AVManager::Instance();
  const auto* room = VirtualWorld::Room::Current();
  if (!audio) return;
  const auto* calls = Inbox::VoiceCallManager::Instance();
  const auto* channels = Module::TryGet<IRoomChannelManager>();
  const bool isInCall = calls && calls->CurrentCall(), isInWorld = room && room->Is3D();
  const bool isSpeaking = !isInCall && !isInWorld && channels && channels->IsConnectedToVoice();
  // Set before the returns below, so that the flag is also cleared when a call or a world begins.
  audio->SetIsInVoice(isSpeaking);
  if (isInCall) return audio->StopMusic(true);
  if (isInWorld) return;
  const std::string url = room && room->Info() ? room->Info()->MusicUrl : "";
  if (url.empty() && !isSpeaking) return GameApplication::PlayDefaultMusic();
  // An empty address gets this far only while the user is connected to voice: then there is
  // silence in place of the default music.
  if (url.empty() || Settings::IsMusicMutedOnStartup) return audio->StopMusic(true);
  audio->PlayMusic(url);
}

// The request is taken now; the audio manager is looked up again when the function runs, as it may
// be gone by then.
std::function<void()> GameMusic::Remember() {
  return [before = Module::Get<AVManager>().GetResumeMusicRequest(true)] {
    auto* audio = AVManager::Instance();
    if (!audio) return;
    if (before) audio->PlayMusic(*before);
    else audio->StopMusic(true);
  };
}

}  // namespace Vaziza::UI
