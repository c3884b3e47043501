#pragma once
#include "device/audio/AudioShader.h"

namespace Vaziza {

// The sounds of the interface: AVManager::Instance()->PlaySound(Sounds::ButtonClick()). None before the catalogue is
// loaded; playing none does nothing.
class Sounds final : public ModuleOf<Sounds> {
  std::deque<Ref<AudioShader>> _all;

#define SOUND(Name, field)                                                             \
 public:                                                                               \
  static Ref<AudioShader> Name() { return IsLoaded() ? Instance()->field : nullptr; }  \
                                                                                       \
 private:                                                                              \
  Ref<AudioShader>& field = _all.emplace_back();

  SOUND(HapticsSlider, _hapticsSlider)  // each step of a slider
  SOUND(HapticsLight, _hapticsLight)  // presses that are felt
  SOUND(ButtonClick, _buttonClick)  // presses that are heard
  SOUND(LongPressComplete, _longPressComplete)
  SOUND(ToggleOn, _settingsToggleOn)
  SOUND(ToggleOff, _settingsToggleOff)
  SOUND(Alert, _alert)
  SOUND(Toast, _toast)  // a notification shows up
  SOUND(Like, _like)
  SOUND(TradeLocked, _tradeLocked)
  SOUND(ReadyToRefresh, _readyToRefresh)  // a list is pulled far enough
  SOUND(PullToRefresh, _pullToRefresh)  // and let go
  SOUND(Walkable, _walkable)  // a tap in a room, where the avatar can go
  SOUND(NonWalkable, _nonWalkable)  // and where it cannot
  SOUND(JoinRoom, _joinRoom)
  SOUND(Screenshot, _screenshot)  // worlds use it
  SOUND(GachaSpin1x, _gachaSpin1x)
  SOUND(GachaSpin10x, _gachaSpin10x)
  SOUND(DrumRoll, _drumRoll)
  SOUND(CardFlip, _cardFlip)
  SOUND(BlindboxCardFlip, _blindboxCardFlip)
  SOUND(BlindboxPurchase, _blindboxPurchase)
  SOUND(BlindboxRewardFlipComplete, _blindboxRewardFlipComplete)
  SOUND(EventBubblePop, _eventBubblePop)  // somebody is pranked, or lets go of something
  SOUND(DonateReady, _donateReady)  // the user has what a bot asks for
  SOUND(DonateConfirmed, _donateConfirmed)
#undef SOUND

 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void ReadFields(Engine::DataReader& fields) override;
  std::string_view Category() const override { return "Assets"; }
};

}  // namespace Vaziza
