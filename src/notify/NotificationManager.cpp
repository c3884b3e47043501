/*
 * Queues notifications and shows them as their turns come, in places that screens lend. Queue puts
 * one into _waiting; ShowNext takes the first that may go, and Show makes its view, adds it to a
 * place and remembers it weakly in _shown. When a view is done, RemoveEnded runs a frame later,
 * clears it away and calls ShowNext again, which keeps the queue going. A lent place that goes
 * passes its views on through _moving to the next one lent in the same frame.
 */
#include "notify/NotificationManager.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "engine/DataAsset.h"
#include "engine/ui/StyleSheet.h"
#include "notify/Notification.h"
#include "notify/UINotification.h"

namespace Vaziza {

MODULE_CLASS(NotificationManager)

using Engine::VisualElement;

void NotificationManager::Times::ReadFields(Engine::DataReader& fields) {
  FIELDS(stay, movement);
  if (stay <= 0) throw Error("A notice has to stay for a while, or it would never leave");
}

void NotificationManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(_queueSize, _toasts, _banners, _bannersSuppressionDuration);
}

Task<> NotificationManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::AlertNotificationSignal>([this](auto& alert) { Queue(Toast::Alert(alert.Message)); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends without the user leaving keeps the queue.
    if (end.UserLeft()) _waiting.clear();
  });
  ListenWhileLoaded<Signals::SuppressBannersRequest>([this](auto&) { _suppressedSince = Clock::Current().Seconds(); });
  co_return;
}

void NotificationManager::Unload() {
  _waiting.clear();
  for (auto& weak : _shown) {
    if (auto view = weak.lock()) view->Dispose();
  }
  _shown.clear();
  _moving.clear();
  _places.clear();
  if (_ownPlace) std::exchange(_ownPlace, nullptr)->RemoveFromHierarchy();
}

// --- Where

Connection NotificationManager::ShowIn(Ref<VisualElement> banners, Ref<VisualElement> toasts) {
  // Place holds both elements weakly, so lending them doesn't keep a closed screen alive.
  auto place = std::make_shared<const Place>(banners, toasts);
  _places.push_back(place);
  for (auto& view : std::exchange(_moving, {})) {
    PlaceFor(std::dynamic_pointer_cast<UI::UIBanner>(view) != nullptr)->Add(view);
  }
  return Connection([place] {
    if (auto* manager = Instance()) manager->Leave(place);
  });
}

// Whoever lends the next place in this frame gets what is shown: a call rings on while the window takes another shape.
void NotificationManager::Leave(const Ref<const Place>& place) {
  std::erase(_places, place);
  const auto banners = place->Banners.lock(), toasts = place->Toasts.lock();
  for (auto& weak : _shown) {
    const auto view = weak.lock();
    if (!view || view->HasEnded() || !view->Parent()) continue;
    if (view->Parent() == banners.get() || view->Parent() == toasts.get()) _moving.push_back(view);
  }
  if (_moving.empty()) return;
  // _moving holds them strongly, which keeps them alive while they are in no hierarchy.
  for (auto& view : _moving) view->RemoveFromHierarchy();
  Async::RunNextFrameOnMainThread([] {
    auto* manager = Instance();
    if (!manager) return;
    // What ShowIn hasn't taken by now is given up. ShowIn empties _moving, so views that found a
    // new place aren't touched.
    for (auto& view : std::exchange(manager->_moving, {})) view->Dispose();
  });
}

Ref<VisualElement> NotificationManager::PlaceFor(bool isBanner) const {
  if (_places.empty()) return nullptr;
  return (isBanner ? _places.back()->Banners : _places.back()->Toasts).lock();
}

// Whoever signs in or registers has no main screen yet.
Ref<VisualElement> NotificationManager::GetOwnPlace() {
  const auto root = Screen::Root();
  // Made on demand, and taken away by RemoveEnded once nothing is shown.
  if (!_ownPlace && root) {
    _ownPlace = Engine::Make<VisualElement>();
    _ownPlace->SetName("_notifications");
    _ownPlace->SetPicking(Engine::PickingMode::Ignore);
    _ownPlace->AddStyleSheet(Engine::StyleSheet::Load("src/screens/shared/Notices.css"));
    root->Add(_ownPlace);
  }
  return _ownPlace;
}

// --- When

void NotificationManager::SetPaused(bool isPaused) {
  _isPaused = isPaused;
  ShowNext();
}

bool NotificationManager::AreBannersSuppressed() const {
  // With 10 seconds, a request at 100 holds back banners until just before 110; another one at 105
  // moves that to 115.
  return _suppressedSince && Clock::Current().Seconds() - *_suppressedSince < _bannersSuppressionDuration;
}

void NotificationManager::Queue(Ref<Notification> notification) {
  if (notification->ClearsQueue) {
    _waiting.clear();
    const auto place = PlaceFor(notification->IsBanner());
    for (auto& weak : _shown) {
      auto view = weak.lock();
      // Without a lent place every shown view goes, otherwise only those in the place where the
      // new one will stand.
      if (view && (!place || view->Parent() == place.get())) view->Dispose();
    }
    RemoveEnded();
  }
  while (std::ssize(_waiting) >= _queueSize) _waiting.pop_front();
  // With a _queueSize of 8, the ninth has pushed out the oldest by now, unshown.
  _waiting.push_back(notification);
  Signal::Announce(Signals::NotificationQueued{std::move(notification)});
  ShowNext();
}

void NotificationManager::ShowNext() {
  const auto banners = PlaceFor(true);
  // What somebody just did is answered below a call or a question, which stay for long.
  auto hasTurn = [&](const Ref<Notification>& next) {
    // A banner waits for every view in the banners' place, a toast only for those that don't stay
    // long. So while one that stays long is up, a toast may overtake a banner that came before it.
    // Without a place for banners, every living view counts.
    return std::ranges::none_of(_shown, [&](auto& weak) {
      const auto view = weak.lock();
      return view && (!banners || view->Parent() == banners.get()) && (next->IsBanner() || !view->StaysLong());
    });
  };
  bool hasDropped = false;
  while (!_isPaused) {
    const auto found = std::ranges::find_if(_waiting, hasTurn);
    if (found == _waiting.end()) break;
    const auto next = std::move(*found);
    // Out of the queue before other code runs: IsObsolete or a listener may call Queue, which
    // would make found invalid.
    _waiting.erase(found);
    const bool isObsolete = next->IsObsolete && next->IsObsolete();
    // Obsolete and suppressed ones are dropped for good, not put off, and the loop tries the next.
    if (!isObsolete && !(next->IsBanner() && AreBannersSuppressed()) && Show(next)) return;
    hasDropped = true;
  }
  // With nothing shown there is no RemoveEnded to come, so the signal is sent from here.
  if (hasDropped && _shown.empty()) Signal::Announce(Signals::NotificationsCleared());
}

bool NotificationManager::Show(const Ref<Notification>& notification) {
  auto place = PlaceFor(notification->IsBanner());
  // Only toasts fall back on the manager's own place; a banner without a lent one is dropped.
  if (!place && !notification->IsBanner()) place = GetOwnPlace();
  if (!place) {
    Log::Warning("NotificationManager.Show: there is no place for it");
    return false;
  }
  Ref<UI::UINotification> view;
  Guarded([&] { view = notification->MakeView(); });
  if (!view) return false;
  const auto& times = notification->IsBanner() ? _banners : _toasts;
  view->SetUp(times.movement, notification->Duration > 0 ? notification->Duration : times.stay, Connection([] {
                Async::RunNextFrameOnMainThread([] {  // it may be about to be destroyed
                  if (auto* manager = Instance()) manager->RemoveEnded();
                });
              }));
  notification->_view = view;
  _shown.push_back(view);
  UI::PlaySound(Sounds::Toast());
  place->Add(view);
  Signal::Announce(Signals::NotificationDisplayed{notification});
  return true;
}

void NotificationManager::RemoveEnded() {
  // Moves the living to the front; references that have expired count as ended too.
  const auto ended = std::ranges::partition(_shown, [](auto& weak) {
    const auto view = weak.lock();
    return view && !view->HasEnded();
  });
  if (ended.empty()) return;
  // Copied out and erased first, as Dispose may run code that comes back to _shown.
  const std::vector<Weak<UI::UINotification>> gone(ended.begin(), ended.end());
  _shown.erase(ended.begin(), ended.end());
  for (auto& weak : gone) {
    if (auto view = weak.lock()) {
      view->Dispose();
      view->RemoveFromHierarchy();
    }
  }
  if (_shown.empty()) {
    if (_ownPlace) std::exchange(_ownPlace, nullptr)->RemoveFromHierarchy();
    // Sent before ShowNext, so also between two notices, even if others wait.
    Signal::Announce(Signals::NotificationsCleared());
  }
  ShowNext();
}

}  // namespace Vaziza
