/*
 * Keeps the latest answer about backdrops and checks ids against it. A fetch replaces the whole
 * answer, and its caller shares that read-only object with the cache. Until the first fetch, and
 * after a session end with UserLeft(), both checks say false, so false can also mean that nothing
 * is known.
 */
#include "rooms/BackdropsManager.h"

#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/GameItem.h"

namespace Vaziza {

MODULE_CLASS(BackdropsManager)

namespace service = fbs::networking::socket::shop::backdrop;

Task<> BackdropsManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends without UserLeft() keeps the lists, and the checks go on answering from
    // them.
    if (end.UserLeft()) _cached = nullptr;
  });
  co_return;
}

Task<Ref<const BackdropsManager::AvailableBackdrops>> BackdropsManager::GetAvailableBackdropsAsync() {
  WireBuilder builder;
  const auto request = service::CreateGetAvailableBackdropsRequest(builder);
  const auto answer = co_await AskServer<service::GetAvailableBackdropsResponse>(std::move(builder), request);
  _cached = std::make_shared<AvailableBackdrops>(
      AvailableBackdrops{.FromCurrentSubscriptionTier = GameItem::Read(answer->from_current_subscription_tier()),
                         .SubscriptionLocked = GameItem::Read(answer->subscription_locked()),
                         .Owned = GameItem::Read(answer->owned()),
                         .Free = GameItem::Read(answer->free())});
  co_return _cached;
}

static bool Has(const BackdropsManager::Items& items, const std::string& id) {
  return std::ranges::find(items, id, &GameItem::Id) != items.end();
}

bool BackdropsManager::IsOwnedBackdrop(const std::string& id) const { return _cached && Has(_cached->Owned, id); }
bool BackdropsManager::IsBackdropLocked(const std::string& id) const {
  // An id that is in both lists counts as owned, not as locked.
  return _cached && Has(_cached->SubscriptionLocked, id) && !IsOwnedBackdrop(id);
}

}  // namespace Vaziza
