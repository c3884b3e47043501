/*
 * Declares the module that remembers the player's status and whether a room is on display, from
 * which the status of presence follows.
 */
#pragma once
#include "core/Timers.h"
#include "device/IUserActivityManager.h"
#include "social/PlayerStatus.h"

namespace Vaziza {

class UserActivityManager final : public ModuleOf<UserActivityManager, IUserActivityManager> {
 public:
  using PlayerStatus = VirtualWorld::PlayerStatus;

  UserActivityManager();
  void UserInteractedWithTheApp() override;
  void SetRoomDisplayed(bool isDisplayed) override;
  PlayerStatus CurrentPlayerStatus() const { return _status; }
  void SetCurrentPlayerStatus(PlayerStatus status);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // OnReady captures this, so the timer must not outlast the module's loaded time.
  void Unload() override { _away.Stop(); }

 private:
  // AFK never comes from here, so going back to this status is what ends it.
  PlayerStatus StatusOfPresence() const { return _isRoomDisplayed ? PlayerStatus::None : PlayerStatus::OnPhone; }

  bool _isRoomDisplayed = false;
  PlayerStatus _status = PlayerStatus::None;
  CallsDebouncer _away{180};
};

}  // namespace Vaziza
