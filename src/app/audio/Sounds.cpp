/*
 * Fills one module with a fixed list of named sounds from its data; a sound that is not in this
 * list is not read here.
 */
#include "app/audio/Sounds.h"

namespace Vaziza {

MODULE_CLASS(Sounds)

void Sounds::ReadFields(Engine::DataReader& fields) {
  FIELDS(_hapticsSlider, _hapticsLight, _buttonClick, _longPressComplete, _settingsToggleOn, _settingsToggleOff, _alert,
         _toast, _like, _tradeLocked, _readyToRefresh, _pullToRefresh, _walkable, _nonWalkable, _joinRoom, _screenshot,
         _gachaSpin1x, _gachaSpin10x, _drumRoll, _cardFlip, _blindboxCardFlip, _blindboxPurchase,
         _blindboxRewardFlipComplete);
}

}  // namespace Vaziza
