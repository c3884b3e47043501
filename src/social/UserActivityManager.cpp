/*
 * Works out the status of the local player from interaction, pauses, speech and a timer, and hands
 * it to the player in the current room. An interaction, or the local user being heard, sets the
 * status of presence and starts _away, which ends in AFK.
 */
#include "social/UserActivityManager.h"

#include "core/signals/AppSignals.h"
#include "core/signals/VoiceSignals.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(UserActivityManager)

UserActivityManager::UserActivityManager() {
  _away.OnReady = [this] { SetCurrentPlayerStatus(PlayerStatus::AFK); };
}

Task<> UserActivityManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::AppPauseChanged>(
      [this](auto& signal) { SetCurrentPlayerStatus(signal.IsPaused ? PlayerStatus::AFK : StatusOfPresence()); });
  ListenWhileLoaded<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    // User::Local() is tested first because the lambda dereferences it for the speakers in the
    // list.
    const bool isHeard = User::Local() && std::ranges::any_of(signal.Speakers, [](const SpeakingUser& speaker) {
                           return speaker.Id == User::Local()->Id && speaker.IsSpeaking();
                         });
    if (isHeard) UserInteractedWithTheApp();
  });
  co_return;
}

void UserActivityManager::UserInteractedWithTheApp() {
  SetCurrentPlayerStatus(StatusOfPresence());
  _away.Start();
}

void UserActivityManager::SetRoomDisplayed(bool isDisplayed) {
  _isRoomDisplayed = isDisplayed;
  SetCurrentPlayerStatus(StatusOfPresence());
}

void UserActivityManager::SetCurrentPlayerStatus(PlayerStatus status) {
  // The exchange stores the status before anything can return, so it is remembered even when there
  // is no room or player to receive it. A repeated status stops here.
  if (std::exchange(_status, status) == status) return;
  auto* room = VirtualWorld::Room::Current();
  auto* player = room ? room->LocalPlayer() : nullptr;
  if (!player) return;
  player->SetStatus(status);
  if (auto user = player->User()) user->SetSpeaking(status == PlayerStatus::Voice);
}

}  // namespace Vaziza
