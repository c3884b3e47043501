/*
 * Opens the registration view, supplies the outfits people wear around it and finds the referral
 * code a newcomer came with. Signals bring that code, either from a deep link or from the link
 * behind the installation, and FindReferralCode gives the latter a limited time to arrive. After
 * that, or once a session begins, later news about the installation is ignored.
 */
#include "screens/start/PlazaManager.h"

#include "analytics/AnalyticsProvider.h"
#include "commands/DeepLink.h"
#include "commands/UrlPreProcessor.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "engine/Random.h"
#include "net/HttpManager.h"
#include "net/RemoteEnvironment.h"
#include "net/WireRead.h"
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
    // A deep link replaces a code that is already there, while the installation link below only
    // fills an empty one.
    if (activated.Link.Path == "/referral" && code != activated.Link.Query.end()) ReferralCode = code->second;
  });
  ListenWhileLoaded<Analytics::AttributionDeeplinkResolved>([this](auto& resolved) {
    // The first answer settles it, even if it holds no referral.
    if (std::exchange(_isInstallLinkKnown, true)) return;
    const auto link = DeepLinkParser::Parse(resolved.DeeplinkUrl);
    if (link && link->Path == "/referral" && ReferralCode.empty()) ReferralCode = resolved.Passthrough.value_or("");
  });
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    ReferralCode.clear();
    // Otherwise a late answer could fill in the code again that was just cleared.
    _isInstallLinkKnown = true;
  });
  co_return;
}

Task<std::string> PlazaManager::FindReferralCode() {
  constexpr int patience = 2'000, pause = 50;  // milliseconds
  const auto& environment = RemoteEnvironment::Current;
  const bool hasServices = environment && !environment->Analytics().empty();
  // At most 40 rounds of 50 ms. It doesn't wait at all without analytics services, or when a code
  // or an answer is there already.
  for (int waited = 0; hasServices && !_isInstallLinkKnown && ReferralCode.empty() && waited < patience; waited += pause) {
    co_await Async::Delay(pause);
  }
  // After giving up, too, so that a late answer can't change the code the caller was given.
  _isInstallLinkKnown = true;
  co_return ReferralCode;
}

void PlazaManager::Unload() {
  _isOpen = _isInstallLinkKnown = false;
  UserGotRejectedBecauseOfAge = false;
}

Task<Ref<UI::UIView>> PlazaManager::InstantiateAsync() {
  // Set before the view loads, so IsOpen is true meanwhile; a failure or cancellation takes it
  // back.
  _isOpen = true;
  try {
    co_return co_await UI::UIPlazaRegistration::InstantiateAsync();
  } catch (...) {
    _isOpen = false;
    throw;
  }
}

std::vector<Outfit> PlazaManager::Outfits() const {
  auto& avatars = Module::Get<VirtualWorld::AvatarManager>();
  auto outfits = avatars.PlazaItems().Outfits;
  if (outfits.empty()) {  // the square is never without people
    std::generate_n(std::back_inserter(outfits), _settings.characterAmount,
                    [&] { return avatars.CreatorItems().GetRandomOutfit(fbs::user::Gender::Unknown); });
  }
  // Shuffles from the back: the last of the first i outfits changes places with one drawn from
  // those i.
  for (size_t i = outfits.size(); i > 1; --i) std::swap(outfits[i - 1], outfits[Engine::RandomIndex(i)]);
  return outfits;
}

Task<std::vector<Outfit>> PlazaManager::LoadRegistrationOutfitsAsync() {
  namespace http = fbs::networking::http;
  WireBuilder builder;
  const auto request = http::CreateGetRegistrationOutfitsRequest(builder);
  const auto answer = co_await HttpManager::Send<http::GetRegistrationOutfitsResponse>(std::move(builder), request);
  std::vector<Outfit> outfits;
  for (auto* clothing : Entries(answer->outfits())) outfits.push_back(Outfit::Read(clothing, nullptr));
  co_return outfits;
}

}  // namespace Vaziza
