/*
 * Lists the fields that the settings asset can fill, and loads that asset, or gives out the
 * defaults when this fails.
 */
#include "screens/gacha/cards/GachaBoxCardSettings.h"

#include "core/Log.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

void GachaBoxCardSettings::ReadFields(Engine::DataReader& fields) {
  FIELDS(commonFlipTime, commonScaleUpTime, commonScaleDownTime, flipTime, rareFlipTime, scaleUpTime, scaleDownTime,
         additionalWaitForEffects, revealScale, revealFlipCount, secretRevealFlipAcceleration, secretRevealMaxSpeed,
         secretRevealDecelerationMod, secretScaleUpScale, secretScaleUpTime, secretPostScaleUpWaitTime, secretScaleDownTime,
         secretBackgroundFadeTime, secretSpinSoundWaitDelay, rareCardReveal, shootingStarSound, secretRisingCardSound,
         secretSpinningSound, secretPreRevealSound, secretPreRevealLoopSound,
         secretPostRevealSound, secretPostRevealLoopSound);
}

Ref<const GachaBoxCardSettings> GachaBoxCardSettings::Current() {
  try {
    return Engine::DataAsset::Load<GachaBoxCardSettings>(Scenes::Instance()->gachaCardSettings);
  } catch (const Error& error) {
    // An Error while loading costs no more than a warning: the caller gets a fresh object with the
    // values from the header, in which the sounds are null, and the cards can still turn over.
    Log::Warning("How cards turn over: {}", error.Message());
    return std::make_shared<const GachaBoxCardSettings>();
  }
}

}  // namespace Vaziza::UI
