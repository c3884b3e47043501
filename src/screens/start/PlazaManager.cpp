#include "screens/start/PlazaManager.h"

#include "engine/Random.h"
#include "screens/start/UIPlazaRegistration.h"
#include "world2d/AvatarManager.h"

namespace Vaziza {

MODULE_CLASS(PlazaManager)

void PlazaManager::Settings::ReadFields(Engine::DataReader& fields) {
  FIELDS(waitTimeToStartPickUIFade, fadeInDurationForPickUI, pickUIDownscale, pickUIScaleDuration, handIconRotateAmount,
         handIconRotateDuration, characterAmount, idleTimeRange, delaytoMoveAfterEmoteRange, sitTimeRange,
         panWaitTimeRange, delayWhenIdleToEmoteTime, initialZoomDuration, panningSpeed, birdFlySpeed);
}

const PlazaManager::Settings& PlazaManager::Tuning() { return Instance()->_settings; }

void PlazaManager::Unload() {
  _isOpen = false;
  UserGotRejectedBecauseOfAge = false;
}

Task<Ref<UI::UIView>> PlazaManager::InstantiateAsync() {
  _isOpen = true;
  try {
    co_return co_await UI::UIPlazaRegistration::InstantiateAsync();
  } catch (...) {
    _isOpen = false;
    throw;
  }
}

std::vector<Outfit> PlazaManager::Outfits() const {
  auto outfits = VirtualWorld::AvatarManager::Instance()->PlazaItems().Outfits;
  for (size_t i = outfits.size(); i > 1; --i) std::swap(outfits[i - 1], outfits[Engine::RandomIndex(i)]);
  return outfits;
}

}  // namespace Vaziza
