/*
 * Looks up, dismisses and cancels work in the two maps by key. They hold weak pointers, so entries
 * can outlast their work and must be locked before use.
 */
#include "net/Changes.h"

#include "core/signals/AppSignals.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

Changes::Changes()
    : _listening(Signal::AddListener<Signals::SessionEnd>([this](auto& signal) {
        if (!ErrorAs<ConnectionException>(signal.Exception)) Cancel();  // somebody else may sign in
      })) {}

bool Changes::IsRunning(const std::string& key) const {
  for (auto* changes : {&_once, &_inTurn}) {
    auto found = changes->find(key);
    auto change = found != changes->end() ? found->second.lock() : nullptr;
    // Work that has ended may still be held by someone, hence the second test.
    if (change && !change->hasEnded) return true;
  }
  return false;
}

void Changes::Dismiss(const std::string& key) {
  auto found = _once.find(key);
  if (auto change = found != _once.end() ? found->second.lock() : nullptr) change->Dismiss();
}

void Changes::Cancel() {
  for (auto* changes : {&_once, &_inTurn}) {
    // Emptied first, so that work started during the cancelling enters a fresh map.
    for (auto& [key, weak] : std::exchange(*changes, {})) {
      if (auto change = weak.lock()) change->context->Cancel();
    }
  }
}

}  // namespace Vaziza
