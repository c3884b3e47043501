/*
 * Fills the sounds of the interface from an asset and prepares them in the background, one after
 * the other.
 */
#include "device/audio/Sounds.h"

#include "core/Async.h"

namespace Vaziza {

MODULE_CLASS(Sounds)

// The first press is to be heard at once.
Task<> Sounds::LoadAsync(Ref<AsyncContext>) {
  Async::Run([sounds = _all]() -> Task<> {
    for (auto& sound : sounds) {
      if (sound) co_await AudioShader::PrepareAsync(sound);
    }
  });
  // Does not wait for the sounds: the module may count as loaded while they are still being
  // prepared.
  co_return;
}

void Sounds::ReadFields(Engine::DataReader& fields) {
  // These names are references into _all, so what is read here is also what LoadAsync goes
  // through.
  FIELDS(_hapticsSlider, _hapticsLight, _buttonClick, _longPressComplete, _settingsToggleOn, _settingsToggleOff, _alert,
         _toast, _like, _tradeLocked, _readyToRefresh, _pullToRefresh, _walkable, _nonWalkable, _joinRoom, _screenshot,
         _gachaSpin1x, _gachaSpin10x, _drumRoll, _cardFlip, _blindboxCardFlip, _blindboxPurchase,
         _blindboxRewardFlipComplete, _eventBubblePop, _donateReady, _donateConfirmed);
}

}  // namespace Vaziza
