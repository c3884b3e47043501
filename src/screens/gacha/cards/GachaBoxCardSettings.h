#pragma once
#include "device/audio/AudioShader.h"
#include "items/ItemTypes.h"

namespace Vaziza::UI {

// How cards turn over, as designers have set it. Times are in seconds, speeds in degrees.
struct GachaBoxCardSettings final : Engine::DataAsset {
  float commonFlipTime = 0.2f, commonScaleUpTime = 0.25f, commonScaleDownTime = 0.4f;
  float flipTime = 0.4f, rareFlipTime = 0.35f, scaleUpTime = 0.25f, scaleDownTime = 0.4f, additionalWaitForEffects = 0.15f;
  float revealScale = 1.6f;  // at the height of the moment

  // Secrets spin until it is known what they are.
  int revealFlipCount = 10;
  float secretRevealFlipAcceleration = 1.2f, secretRevealMaxSpeed = 30, secretRevealDecelerationMod = 2;
  float secretScaleUpScale = 2, secretScaleUpTime = 0.5f, secretPostScaleUpWaitTime = 0.5f, secretScaleDownTime = 0.4f;
  float secretBackgroundFadeTime = 0.75f, secretSpinSoundWaitDelay = 0.5f;

  Ref<AudioShader> rareCardReveal, shootingStarSound, secretRisingCardSound, secretSpinningSound;
  Ref<AudioShader> secretPreRevealSound, secretPreRevealLoopSound;    // while it waits to be turned
  Ref<AudioShader> secretPostRevealSound, secretPostRevealLoopSound;  // while one looks at it

  static Ref<const GachaBoxCardSettings> Current();  // the defaults, if there is no such file

 protected:
  void ReadFields(Engine::DataReader& fields) override;
};

}  // namespace Vaziza::UI
