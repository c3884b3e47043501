/*
 * Loads the offerwalls on first demand and tells them who the user is. The session and the first
 * demand may come in either order; both end in Identify, which waits until it has the two.
 */
#include "shop/offerwalls/OfferwallManager.h"

#include "core/signals/AppSignals.h"
#include "shop/ShopSignals.h"

namespace Vaziza {

MODULE_CLASS(OfferwallManager)

void OfferwallManager::ReadFields(Engine::DataReader& fields) {
  auto& offerwalls = _offerwalls;
  FIELDS(offerwalls);
}

Task<> OfferwallManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& metadata) {
    const auto* user = metadata.User ? metadata.User->local_user() : nullptr;
    _userId = user ? flatbuffers::GetString(user->id()) : "";
    Identify();
  });
  ListenWhileLoaded<Signals::VideoAdStateChanged>([this](auto& change) { _isVideoAdPlaying = change.IsPlaying; });
  co_return;
}

void OfferwallManager::LoadOfferwallsIfNotLoaded() {
  // The flag is set before anything loads, so a nested call returns at once.
  if (std::exchange(_areLoaded, true)) return;
  for (auto& offerwall : _offerwalls) offerwall->Load();
  Identify();
}

void OfferwallManager::Identify() {
  // A repeated session with the same user is ignored, while a new user is told to all offerwalls.
  if (!_areLoaded || !_userId || _userId == _toldUserId) return;
  _toldUserId = _userId;
  for (auto& offerwall : _offerwalls) offerwall->SetUserIdentity(*_userId);
}

Ref<Shop::Offerwalls::VideoAdService> OfferwallManager::GetVideoAdService() {
  LoadOfferwallsIfNotLoaded();
  for (auto& offerwall : _offerwalls) {
    if (auto films = std::dynamic_pointer_cast<Shop::Offerwalls::VideoAdService>(offerwall)) return films;
  }
  return nullptr;
}

}  // namespace Vaziza
