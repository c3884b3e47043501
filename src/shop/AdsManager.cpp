/*
 * Reports clicks and impressions of advertisements to the server. Each report is a task of its own
 * that the caller doesn't wait for, so its answer isn't passed on.
 */
#include "shop/AdsManager.h"

#include "core/Async.h"
#include "items/AskServer.h"
#include "net/InBackground.h"
#include "shop/AdMetadata.h"

namespace Vaziza {

MODULE_CLASS(AdsManager)

namespace room = fbs::networking::socket::room;

void AdsManager::LogAdClick(const Ref<const AdMetadata>& ad, bool isLink) {
  // Captures a Ref of its own, as the caller's may be gone before the task ends. It must not be
  // null.
  Async::Run([ad, isLink]() -> Task<> {
    WireBuilder builder;
    const auto request = room::CreateLogAdClickRequest(builder, ad->Serialize(builder), isLink);
    co_await InBackground("AdsManager.LogAdClick", AskServer<room::LogAdClickResponse>(std::move(builder), request));
  });
}

void AdsManager::LogAdImpression(const Ref<const AdMetadata>& ad) {
  Async::Run([ad]() -> Task<> {
    WireBuilder builder;
    const auto request = room::CreateLogAdImpressionRequest(builder, ad->Serialize(builder));
    auto logging = AskServer<room::LogAdImpressionResponse>(std::move(builder), request);
    co_await InBackground("AdsManager.LogAdImpression", std::move(logging));
  });
}

}  // namespace Vaziza
