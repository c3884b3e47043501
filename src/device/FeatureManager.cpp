/*
 * Keeps the features of the session's user: each SessionMetadata replaces the list, and SessionEnd
 * empties it.
 */
#include "device/FeatureManager.h"

#include "core/signals/AppSignals.h"

namespace Vaziza {

MODULE_CLASS(FeatureManager)

Task<> FeatureManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& signal) {
    _features.clear();
    auto* features = signal.User ? signal.User->features() : nullptr;
    // Without a user or a feature list the pointer is null, and the list stays empty.
    for (flatbuffers::uoffset_t i = 0; features && i < features->size(); ++i) {
      _features.push_back(features->Get(i)->content_type());
    }
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { _features.clear(); });
  co_return;
}

}  // namespace Vaziza
