/*
 * Stands behind the free functions of shop/Showcase.h and remembers the keys of what the local
 * user displays. Looking at the user's own showcase fills the set, and each change that the server
 * has answered adjusts it. Changes go through the wishes, which call Send. IsInShowcase reads the
 * set alone and asks nobody, so before the first look it knows only of changes made here.
 */
#include "shop/ShowcaseManager.h"

#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "shop/Showcase.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(ShowcaseManager)

namespace user = fbs::networking::socket::user;

Task<> ShowcaseManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends without the user leaving keeps the set.
    if (end.UserLeft()) _shown.clear();
  });
  co_return;
}

Task<std::vector<Ref<GameItem>>> ShowcaseManager::GetShowcaseAsync(std::string userId) {
  WireBuilder builder;
  auto request = user::CreateGetStorefrontRequest(builder, builder.Text(userId));
  auto answer = co_await AskServer<user::GetStorefrontResponse>(std::move(builder), request);
  auto items = GameItem::Read(answer->storefront_listings());
  // Somebody else's showcase must not replace the set. The local user is looked up after the wait,
  // so it is whoever is there when the answer comes.
  if (const auto& local = User::Local(); local && local->Id == userId) {
    _shown.clear();
    for (auto& item : items) _shown.insert(item->Key());
  }
  co_return items;
}

Task<> ShowcaseManager::Change(Ref<const GameItem> item, bool isShown) {
  auto key = item->Key().ToString();
  // Wishes are kept by item, and two for the same item are equal if both show it or both hide it.
  return _wishes.Want(std::move(key), {std::move(item), isShown});
}

bool ShowcaseManager::IsInShowcase(const GameItem& item) const { return _shown.contains(item.Key()); }

Task<> ShowcaseManager::Send(Wish wish) {
  const auto& [item, isShown] = wish;
  WireBuilder builder;
  const auto changed = item->Serialize(builder);
  if (isShown) {
    auto request = user::CreateAddStorefrontListingRequest(builder, changed);
    co_await AskServer<user::AddStorefrontListingResponse>(std::move(builder), request);
    // Only after the answer, so a request that throws leaves the set as it was.
    _shown.insert(item->Key());
  } else {
    auto request = user::CreateRemoveStorefrontListingRequest(builder, changed);
    co_await AskServer<user::RemoveStorefrontListingResponse>(std::move(builder), request);
    _shown.erase(item->Key());
  }
  Signal::Announce(Signals::ShowcaseChanged{item, isShown});
}

Task<std::vector<Ref<GameItem>>> GetShowcaseAsync(std::string userId) {
  return Module::Get<ShowcaseManager>().GetShowcaseAsync(std::move(userId));
}
Task<> ChangeShowcaseAsync(Ref<const GameItem> item, bool isShown) {
  return Module::Get<ShowcaseManager>().Change(std::move(item), isShown);
}
bool IsInShowcase(const GameItem& item) {
  // May be asked while there is no manager: then nothing counts as displayed.
  const auto* showcase = ShowcaseManager::Instance();
  return showcase && showcase->IsInShowcase(item);
}

}  // namespace Vaziza
