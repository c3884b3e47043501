/*
 * Fetches the user's subscription from the servers, keeps it, and tells listeners when it changes.
 * A new session, a purchase or an expiry starts Refresh, which goes through
 * GetAndCacheActiveSubscriptionAsync to Set, the place where fetched state is stored and
 * ActiveSubscriptionChanged is sent. Refresh then brings the app icon and the outfit in line with
 * the result. The getters read only what is cached and never ask the servers.
 */
#include "shop/PremiumManager.h"

#include "analytics/IAnalyticsManager.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "device/AppIcon.h"
#include "items/AskServer.h"
#include "items/OutfitManager.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "shop/PurchaseSignals.h"

namespace Vaziza {

MODULE_CLASS(PremiumManager)

namespace shop = fbs::networking::socket::shop;

Task<> PremiumManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { Refresh(); });
  ListenWhileLoaded<Shop::SubscriptionPurchased>([this](auto&) { Refresh(); });
  // One of them has run out. Others may go on.
  ListenWhileLoaded<ServerMessage<fbs::networking::socket::user::PremiumSubExpiredEvent>>([this](auto&) { Refresh(); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends while the user stays keeps the cached subscription, and the next
    // SessionBegin refreshes it.
    if (!end.UserLeft()) return;
    // Comes before the clearing, since a refresh still under way would store the subscription of
    // the user who has left.
    _refreshing.Cancel();
    const bool wasKnown = std::exchange(_isKnown, false);
    // The exchange has to stand first: after a true wasKnown, the || would skip it and _info would
    // stay. Listeners are told only if there was something to forget.
    if (std::exchange(_info, nullptr) || wasKnown) Signal::Dispatch(Shop::ActiveSubscriptionChanged());
  });
  co_return;
}

void PremiumManager::Unload() { _refreshing.Cancel(); }

void PremiumManager::Refresh() {
  _refreshing.Run([this]() -> Task<> {
    co_await KeepAsking("PremiumManager.Refresh", [this] { return Async::Wait(GetAndCacheActiveSubscriptionAsync()); });
    const bool isSubscribed = IsSubscriptionActiveOrPending();
    CrashManager::SetMetaData("subscriber", isSubscribed);
    if (const auto icons = AppIconProvider::Provide()) {
      // The other icons are for subscribers, so whoever is none goes back to the default one. This
      // precedes the analytics below, which then report the icon after the change.
      if (!isSubscribed && icons->GetCurrentAppIcon() != AppIcon::Default) icons->SetAppIcon(AppIcon::Default);
      if (auto* analytics = Module::TryGet<IAnalyticsManager>()) {
        analytics->SetUserProperty("app_icon_type",
                                   std::string(AppIconExtensions::AnalyticsName(icons->GetCurrentAppIcon())));
      }
    }
    if (auto* outfits = OutfitManager::Instance()) outfits->ValidateLocalUserOutfit();  // it may have been for members
  });
}

void PremiumManager::Set(Ref<const Vaziza::ActiveSubscriptionInfo> info) {
  // The first answer is always signalled, even if it is null, because "unknown" becomes "none".
  // Later the pointers are compared, not the contents: a second null is silent, while a newly
  // built info counts as a change.
  const bool wasKnown = std::exchange(_isKnown, true);
  if (wasKnown && info == _info) return;
  _info = std::move(info);
  Signal::Dispatch(Shop::ActiveSubscriptionChanged());
}

Task<Ref<const ActiveSubscriptionInfo>> PremiumManager::GetAndCacheActiveSubscriptionAsync() {
  WireBuilder builder;
  const auto request = shop::CreateGetUserSubscriptionStatusRequest(builder);
  const auto answer = co_await AskServer<shop::GetUserSubscriptionStatusResponse>(std::move(builder), request);
  if (!answer->subscription()) {
    // Stored before the defaults are asked for, so that the absence is known even if that request
    // fails.
    Set(nullptr);
    auto defaults = co_await GetSubscriptionFeaturesAsync("");
    _defaults = std::move(defaults);
    co_return nullptr;
  }
  auto info = std::make_shared<Vaziza::ActiveSubscriptionInfo>();
  info->Subscription = Subscription::Read(*answer->subscription());
  info->Features = *co_await GetSubscriptionFeaturesAsync(info->Subscription.ProductId);
  for (auto* extra : Entries(answer->extra_subs())) {
    auto subscription = Subscription::Read(*extra);
    const auto features = co_await GetSubscriptionFeaturesAsync(subscription.ProductId);
    info->ExtraSubscriptions.push_back({std::move(subscription), *features});
  }
  // Only a complete info is stored. If a request for features throws, the earlier one stays in
  // place.
  Set(info);
  co_return info;
}

Task<Ref<const SubscriptionFeatures>> PremiumManager::GetSubscriptionFeaturesAsync(std::string productId) {
  WireBuilder builder;
  // An empty id leaves the product out of the request. That is how the features for users without
  // a subscription are asked for.
  const auto product = productId.empty() ? 0 : builder.Text(productId);
  const auto request =
      shop::CreateGetSubscriptionFeatureInfoListRequest(builder, fbs::shop::SubscriptionTier::NONE, product);
  co_return SubscriptionFeatures::Read(
      *co_await AskServer<shop::GetSubscriptionFeatureInfoListResponse>(std::move(builder), request));
}

bool PremiumManager::IsSubscriptionActiveOrPending() const {
  return _info && _info->Subscription.IsActiveOrPending();
}

bool PremiumManager::HasFeature(fbs::shop::AnySubscriptionFeature feature) const {
  return _info && _info->Features.Has(feature);
}

// Falls back to the defaults, and to an empty list until those have come.
std::vector<Ref<const ProfileBackground>> PremiumManager::ProfileBackgrounds() const {
  if (_info) return _info->Features.ProfileBackgrounds;
  return _defaults ? _defaults->ProfileBackgrounds : std::vector<Ref<const ProfileBackground>>();
}

}  // namespace Vaziza
