/*
 * Decides which enabled voice channel is the live one, keeps the VoiceEngine connected to it, and
 * turns mute, deafening, pause, silencing and distance into the engine's microphone and volumes.
 * Adding or removing a channel leads through Refresh to Activate, which leaves the former one and
 * has ConnectAsync try until it is in or no longer wanted. Listeners hear that a channel is active
 * only after that has succeeded. Signals go out in the middle of these steps and listeners may
 * change the choice, so the state is set before them and looked at again afterwards.
 */
#include "rooms/voice/VoiceManager.h"

#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "device/audio/Settings.h"
#include "rooms/voice/VoiceEngine.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(VoiceManager)

Task<> VoiceManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::AppPauseChanged>([this](auto& signal) {
    // A pause closes the microphone and turns the sound off, but the connection stays.
    _isPaused = signal.IsPaused;
    UpdateMicrophone();
    UpdateActiveChannelVolume();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { Activate(nullptr); });
  ListenWhileLoaded<Signals::MicrophoneFailed>([this](auto&) {
    // The copy keeps the channel alive while SetMuted sends its signal, whose listeners may leave
    // it.
    if (const auto active = _active) SetMuted(*active, true);
  });
  _proximityTicks = _proximity.OnTick.Add([this] { UpdateProximity(); });
  co_return;
}

void VoiceManager::Unload() {
  // First, while the engine and its subscriptions still exist, because leaving uses both.
  Activate(nullptr);
  _channels.clear();
  _engineEvents.clear();
  _engine = nullptr;
}

// --- Channels

Ref<VoiceChannel> VoiceManager::AddVoiceChannel(VoiceChannelSettings settings) {
  auto channel = std::make_shared<VoiceChannel>(std::move(settings));
  // Has to be in the list before Refresh, which may activate it at once.
  _channels.push_back(channel);
  Refresh();
  return channel;
}

void VoiceManager::RemoveChannel(const Ref<VoiceChannel>& channel) {
  // Compares with a copy, because the reference may point into _channels, whose elements are
  // shifted while erasing. A channel that is not in the list changes nothing.
  if (std::erase(_channels, Ref(channel)) > 0) Refresh();
}

std::vector<Ref<VoiceChannel>> VoiceManager::OrderedChannels() const {
  std::vector<Ref<VoiceChannel>> ordered;
  std::ranges::copy_if(_channels, std::back_inserter(ordered), &VoiceChannel::IsEnabled);
  // By type first, then by the highest priority: 5 and 1 become -5 and -1, so 5 comes first. The
  // wider integer keeps the negation from overflowing, and equal channels stay in the order in
  // which they were added.
  std::ranges::stable_sort(ordered, {},
                           [](auto& channel) { return std::pair(channel->Type, -int64_t(channel->Priority)); });
  return ordered;
}

bool VoiceManager::HasEnabledVoiceChannel(VoiceChannelType type) const {
  return std::ranges::any_of(_channels, [&](auto& channel) { return channel->IsEnabled && channel->Type == type; });
}

void VoiceManager::Refresh() {
  const auto ordered = OrderedChannels();
  Activate(ordered.empty() ? nullptr : ordered.front());
  // Asked for again, since listeners may have changed the channels during Activate.
  Signal::Dispatch(Signals::VoiceChannelsUpdated{OrderedChannels()});
}

// --- The connection

void VoiceManager::Activate(Ref<VoiceChannel> channel) {
  // The live channel is not joined a second time, so a Refresh that leaves the first place as it
  // was does not interrupt anybody.
  if (channel == _active) return;
  Leave();
  // Whoever heard that may have chosen another one already.
  if (_active || !channel || std::ranges::find(_channels, channel) == _channels.end()) return;
  _active = channel;
  if (!_engine) _engine = std::make_unique<VoiceEngine>();
  // The engine and its subscriptions are made once and serve all later channels, so they must look
  // at _active and not hold on to the channel of this call.
  if (_engineEvents.empty()) {
    _engineEvents.push_back(_engine->SpeakersUpdated.Add([this](auto& speakers) { OnSpeakers(speakers); }));
    _engineEvents.push_back(_engine->UserJoined.Add([this](auto& userId) {
      // Silencing and distance may have been known before the user came, so the engine is told at
      // once.
      UpdateUserVolume(userId);
      if (const auto active = _active) active->UserJoined.Send(userId);
    }));
    _engineEvents.push_back(_engine->ConnectionLost.Add([this] {
      // Kept because Leave empties _active, and only then does Activate take the same channel as a
      // new one and connect again.
      const auto lost = _active;
      Leave();
      if (lost) Activate(lost);
    }));
  }
  _connecting.Run([this, channel](Newest::Turn turn) { return ConnectAsync(turn, channel); });
}

void VoiceManager::Leave() {
  _connecting.Cancel();
  _proximity.Stop();
  _distanceVolumes.clear();
  // Emptied before anything is announced, so listeners find no active channel. Cancelling above
  // makes a join under way give up at its next check.
  const auto left = std::exchange(_active, nullptr);
  if (!left) return;
  _engine->Leave();
  SetConnected(false);
  // A channel whose join never succeeded was not announced as active, so its end is not announced
  // either.
  if (!std::exchange(left->_isActive, false)) return;
  left->Deactivated.Send();
  Signal::Dispatch(Signals::VoiceChannelUpdated{left, VoiceChannelProperty::Active});
}

Task<> VoiceManager::ConnectAsync(Newest::Turn turn, Ref<VoiceChannel> channel) {
  constexpr int longestPause = 30;
  // Waits 1, 2, 4, 8, 16 and then 30 seconds between attempts, without giving up.
  for (int pause = 1;; pause = std::min(pause * 2, longestPause)) {
    const bool isIn =
        co_await _engine->JoinAsync(channel->ChannelId, User::Local() ? User::Local()->Id : "", channel->Token);
    // Another channel may have been chosen during each wait, and after that nothing here may touch
    // the state.
    if (!turn.IsNewest()) co_return;
    if (isIn) break;
    co_await Async::Delay(pause * 1000);
    if (!turn.IsNewest()) co_return;
  }
  SetConnected(true);
  _scriber.Reset(Clock::Current().UtcNow());
  UpdateActiveChannelVolume();
  if (channel->IsProximity) _proximity.Start();
  // Set before both announcements, so that whoever hears them finds the channel active.
  channel->_isActive = true;
  channel->Activated.Send();
  Signal::Dispatch(Signals::VoiceChannelUpdated{channel, VoiceChannelProperty::Active});
}

void VoiceManager::SetConnected(bool isConnected) {
  if (std::exchange(_isConnected, isConnected) == isConnected) return;
  CrashManager::SetMetaData("voice_connected", isConnected);
  // After the new value is stored, as the microphone depends on it.
  UpdateMicrophone();
  Signal::Dispatch(Signals::VoiceConnectionChanged{isConnected});
}

// --- Speaking and hearing

// The only place where it opens.
void VoiceManager::UpdateMicrophone() {
  CrashManager::SetMetaData("voice_muted", !_active || _active->IsMuted);
  CrashManager::SetMetaData("voice_speaker", _active && _active->IsSpeaker);
  if (!_engine) return;
  const auto* user = Module::TryGet<ILocalUser>();
  // All of these have to hold at once, and without a local user it stays closed. It has to be
  // called again whenever the connection, the mute or the pause changes.
  _engine->SetMicrophoneOpen(_isConnected && _active && _active->IsSpeaker && !_active->IsMuted && !_isPaused && user &&
                             user->IsAdult());
}

void VoiceManager::SetMuted(VoiceChannel& channel, bool isMuted) {
  // Setting the same value again ends here, so a listener that answers the signal with it sets off
  // no further one. Muting a channel that is not the active one leaves the microphone as it is.
  if (std::exchange(channel.IsMuted, isMuted) == isMuted) return;
  UpdateMicrophone();
  Signal::Dispatch(Signals::VoiceChannelUpdated{channel.shared_from_this(), VoiceChannelProperty::Muted});
}

void VoiceManager::SetDeafened(VoiceChannel& channel, bool isDeafened) {
  if (std::exchange(channel._isDeafened, isDeafened) == isDeafened) return;
  UpdateActiveChannelVolume();
  Signal::Dispatch(Signals::VoiceChannelUpdated{channel.shared_from_this(), VoiceChannelProperty::Deafened});
}

void VoiceManager::UpdateActiveChannelVolume() {
  if (!_active || !_engine) return;
  const auto& setting =
      _active->Type == VoiceChannelType::VW ? Settings::VoiceChannelsVolume : Settings::VoiceCallsVolume;
  // Being deafened or paused only turns the sound off; the setting is kept and applies again
  // afterwards.
  _engine->SetVolume(_active->IsDeafened() || _isPaused ? 0 : setting.Get());
}

void VoiceManager::SilenceUser(const std::string& userId, bool isSilenced) {
  if (isSilenced) _silenced.insert(userId);
  else _silenced.erase(userId);
  UpdateUserVolume(userId);
}

void VoiceManager::UpdateUserVolume(const std::string& userId) {
  const auto distance = _distanceVolumes.find(userId);
  const float volume = distance == _distanceVolumes.end() ? 1 : distance->second;
  // Silencing goes before distance without replacing it: somebody at 0.4 is set to 0 and gets 0.4
  // back later. Without a known distance the volume is full.
  if (_engine) _engine->SetUserVolume(userId, _silenced.contains(userId) ? 0 : volume);
}

void VoiceManager::UpdateProximity() {
  const auto* room = VirtualWorld::Room::Current();
  const auto* self = room ? room->LocalPlayer() : nullptr;
  if (!self) return;
  // The sound is gone at the first distance and full at the second. With 10 and 2, somebody at 4
  // gets (4 - 10) / (2 - 10) = 0.75; beyond 10 it is held at 0, and nearer than 2 at 1. Equal
  // distances would divide by zero, so everybody gets 0 then.
  const float silent = room->ProximityChatMinVolumeDistance, full = room->ProximityChatMaxVolumeDistance;
  for (auto* player : room->Players()) {
    const auto user = player->User();
    if (!user || player->IsLocal()) continue;
    float volume = 0;
    if (player->IsInSameScene(*self) && silent != full) {
      const float distance = Length(player->VoicePosition() - self->VoicePosition());
      volume = std::clamp((distance - silent) / (full - silent), 0.0f, 1.0f);
    }
    // Begins with 1, which UpdateUserVolume assumes for somebody without an entry, so the engine
    // is told only of real changes.
    auto& known = _distanceVolumes.try_emplace(user->Id, 1.0f).first->second;
    if (known == volume) continue;
    known = volume;
    UpdateUserVolume(user->Id);
  }
}

void VoiceManager::OnSpeakers(const std::vector<SpeakingUser>& all) {
  if (!_active || !_isConnected) return;
  std::vector<SpeakingUser> speakers;
  std::ranges::copy_if(all, std::back_inserter(speakers), &SpeakingUser::IsSpeaking);
  const bool isOtherHeard =
      std::ranges::any_of(speakers, [](auto& speaker) { return !User::Local() || speaker.Id != User::Local()->Id; });
  // The user's own voice does not count, or speaking alone would look like hearing somebody.
  if (isOtherHeard) _lastHeard = Clock::Current().Seconds();
  std::vector<VoiceScriber::Speaker> named;
  for (auto& speaker : speakers) {
    const auto user = User::Find(speaker.Id);
    named.push_back({speaker.Id, user ? user->Name : ""});
  }
  _scriber.UpdateSpeakers(std::move(named), Clock::Current().UtcNow());
  Signal::Dispatch(Signals::VoiceSpeakersUpdated{std::move(speakers), _active->IsMuted, _active});
}

bool VoiceManager::IsAnyoneHeard() const {
  constexpr double pauseForBreath = 1;
  // Bridges short gaps: 0.6 seconds after the last voice it is still true, after 1.2 no longer.
  return _isConnected && !_active->IsDeafened() && Clock::Current().Seconds() - _lastHeard < pauseForBreath;
}

}  // namespace Vaziza
