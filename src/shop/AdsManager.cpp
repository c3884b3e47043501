#include "shop/AdsManager.h"

#include "core/Async.h"
#include "items/AskServer.h"
#include "shop/AdMetadata.h"

namespace Vaziza {

MODULE_CLASS(AdsManager)

namespace room = fbs::networking::socket::room;

// Nobody waits for either: what is lost is reported, and that is all.
void AdsManager::LogAdClick(const Ref<const AdMetadata>& ad, bool isLink) {
  Async::Run([ad, isLink]() -> Task<> {
    WireBuilder builder;
    const auto request = room::CreateLogAdClickRequest(builder, ad->Serialize(builder), isLink);
    co_await AskServer<room::LogAdClickResponse>(std::move(builder), request);
  });
}

void AdsManager::LogAdImpression(const Ref<const AdMetadata>& ad) {
  Async::Run([ad]() -> Task<> {
    WireBuilder builder;
    const auto request = room::CreateLogAdImpressionRequest(builder, ad->Serialize(builder));
    co_await AskServer<room::LogAdImpressionResponse>(std::move(builder), request);
  });
}

}  // namespace Vaziza
