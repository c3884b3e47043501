#include "screens/start/PlazaManager.h"

#include "commands/UrlPreProcessor.h"
#include "core/signals/AppSignals.h"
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

const PlazaManager::Settings& PlazaManager::Tuning() { return Module::Get<PlazaManager>()._settings; }

Task<> PlazaManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::DeepLinkActivated>([this](auto& activated) {
    const auto code = activated.Link.Query.find("code");
    if (activated.Link.Path == "/referral" && code != activated.Link.Query.end()) ReferralCode = code->second;
  });
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { ReferralCode.clear(); });
  co_return;
}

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
  auto outfits = Module::Get<VirtualWorld::AvatarManager>().PlazaItems().Outfits;
  for (size_t i = outfits.size(); i > 1; --i) std::swap(outfits[i - 1], outfits[Engine::RandomIndex(i)]);
  return outfits;
}

}  // namespace Vaziza
