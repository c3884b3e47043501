/*
 * Asks the servers for what the shop shows, from whole pages to single items, and turns the
 * answers into the shop's own objects. The usual path is a request built in a WireBuilder, a wait
 * for AskServer and a Read of the answer. Features and the token shop are kept after the first
 * success, while the other requests are made anew at each call. Some results are also announced by
 * signal, for those who show the same thing elsewhere.
 */
#include "shop/ShopCatalogue.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "base/Numbers.h"
#include "items/AskServer.h"
#include "items/ItemDetails.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "shop/CashShop.h"
#include "shop/CatalogueSignals.h"
#include "shop/GachaManager.h"
#include "shop/ItemCollection.h"
#include "shop/MarketplaceConfiguration.h"
#include "shop/ShopPage.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(ShopCatalogue)

namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

// Stock updates come unasked and are only passed on. GetString copies the ids, so the signal
// doesn't point to them in the message.
Task<> ShopCatalogue::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<shop::ItemCollectionStockUpdateEvent>>([](auto& message) {
    auto& stock = *message.Content;
    Signal::Dispatch(Shop::ItemCollectionStockUpdate{GetString(stock.item_collection_id()), stock.section_idx(),
                                                     stock.offer_idx(), stock.stock(),
                                                     stock.total_collection_stock()});
  });
  co_return;
}

// --- What is asked once

Task<Ref<const Shop::ShopFeatures>> ShopCatalogue::GetShopFeaturesAsync() {
  // Calls made before the first answer has come each send a request of their own. If one fails,
  // nothing is kept and the next call asks again.
  if (_features) co_return _features;
  WireBuilder builder;
  const auto request = shop::CreateGetShopFeaturesRequest(builder);
  const auto answer = co_await AskServer<shop::GetShopFeaturesResponse>(std::move(builder), request);
  Shop::ShopFeatures features{answer->lucky_wheel_enabled(), answer->daily_videos_enabled(),
                              answer->video_ads_enabled(), answer->offer_walls_enabled(),
                              GetString(answer->concepts_url()), GetString(answer->ideas_url())};
  // A missing marketplace leaves the field as it was made, so look before using it.
  if (answer->marketplace()) features.Marketplace = Shop::MarketplaceConfiguration::Read(*answer->marketplace());
  co_return _features = std::make_shared<const Shop::ShopFeatures>(std::move(features));
}

Task<Ref<const Shop::TokenShop>> ShopCatalogue::GetTokenShopAsync() {
  if (_tokenShop) co_return _tokenShop;
  WireBuilder builder;
  const auto request = shop::CreateGetTokenShopRequest(builder);
  const auto answer = co_await AskServer<shop::GetTokenShopResponse>(std::move(builder), request);
  co_return _tokenShop = std::make_shared<const Shop::TokenShop>(GetString(answer->room_boost_token_ic_id()),
                                                                 GetString(answer->room_voice_token_ic_id()));
}

// --- Pages

Task<Ref<Shop::ShopPage>> ShopCatalogue::GetShopPageAsync(Page page) {
  // Null means either that nobody is signed in, in which case nothing is asked, or that the
  // servers have no such page.
  if (!User::Local()) co_return nullptr;
  WireBuilder builder;
  const auto request = shop::CreateGetShopPageRequest(builder, builder.Text(ToRawId(page)));
  const auto answer = co_await AskServer<shop::GetShopPageResponse>(std::move(builder), request);
  if (!answer->page()) co_return nullptr;
  const auto read = Shop::ShopPage::Read(*answer, page);
  Signal::Announce(Shop::ShopPageUpdated{read});
  co_return read;
}

Task<std::vector<Ref<Shop::ShopItemEntry>>> ShopCatalogue::GetShopItemTabAsync(Page page, std::string tabId) {
  WireBuilder builder;
  // Both strings are finished before the table of the request is begun, as FlatBuffers doesn't
  // allow a string to be written inside an open table.
  const auto pageId = builder.Text(ToRawId(page)), tab = builder.Text(tabId);
  const auto request = shop::CreateGetShopItemTabRequest(builder, pageId, tab);
  const auto answer = co_await AskServer<shop::GetShopItemTabResponse>(std::move(builder), request);
  co_return ReadAll(answer->entries(), [&](const fbs::shop::ShopItemEntry& entry) {
    return Shop::ShopItemEntry::Read(entry, page, tabId);
  });
}

Task<Shop::ShopPageOfferDetails> ShopCatalogue::FetchShopOfferDetails(Page page, std::string offerId) {
  WireBuilder builder;
  const auto pageId = builder.Text(ToRawId(page)), offer = builder.Text(offerId);
  const auto request = shop::CreateGetShopOfferDetailsRequest(builder, pageId, offer);
  const auto answer = co_await AskServer<shop::GetShopOfferDetailsResponse>(std::move(builder), request);
  // This points into the memory of the answer, which therefore has to live until the gachas are
  // read, beyond the wait in between.
  const auto* gachas = Needed(answer->details()).gachas();
  co_await Shop::LoadSpinCurrencies({Entries(gachas).begin(), Entries(gachas).end()});
  co_return {ReadAll(gachas, Shop::Gacha::Read)};
}

// An offer without a price of its own costs what its first thing does, and servers need not have described that yet.
static Task<> LoadPrices(Ref<const Shop::ItemCollection> collection) {
  // Collects the first reward of each offer that has no cost, if it has an id but no descriptor.
  // Offers without rewards are passed over, and with nothing to collect no request is sent.
  std::vector<std::string> ids;
  for (auto& section : collection->Sections) {
    for (auto& offer : section.Offers) {
      const auto* item = offer->Cost || offer->Rewards.empty() ? nullptr : offer->Rewards.front().get();
      if (item && !item->Id.empty() && !item->Descriptor()) ids.push_back(item->Id);
    }
  }
  if (!ids.empty()) co_await LoadDescriptors<ItemDescriptor>(std::move(ids));
}

Task<Ref<Shop::ItemCollection>> ShopCatalogue::GetItemCollectionAsync(std::string collectionId) {
  if (!User::Local()) co_return nullptr;
  WireBuilder builder;
  const auto request = shop::CreateGetItemCollectionRequest(builder, builder.Text(collectionId));
  const auto answer = co_await AskServer<shop::GetItemCollectionResponse>(std::move(builder), request);
  if (!answer->ic()) co_return nullptr;
  auto collection = std::make_shared<Shop::ItemCollection>(Shop::ItemCollection::Read(*answer->ic()));
  // LoadPrices gets a Ref of its own, which keeps the collection alive while it waits. The caller
  // gets the collection only after this wait.
  co_await InBackground("ShopCatalogue.LoadPrices", LoadPrices(collection));
  co_return collection;
}

Task<> ShopCatalogue::SetDropNotificationAsync(Ref<Shop::ShopPageLink> link, bool enable) {
  // The key contains the id of the link, so changes to different links don't share a turn. Link
  // and wish are captured by value, since the task may run when this method has long returned.
  return _changes.InTurn("notice of " + link->LinkId, [link, enable]() -> Task<> {
    WireBuilder builder;
    const auto request = user::CreateSetContentNotificationRequest(builder, user::ContentNotificationType::Drop,
                                                                   builder.Text(link->LinkId), enable);
    co_await AskServer<user::SetContentNotificationResponse>(std::move(builder), request);
    // Set only once the servers have answered. If the request throws, the link keeps its old state
    // and neither the signal nor the log entry follows, which is why success is always true there.
    link->IsNotificationSet = enable;
    Signal::Announce(Shop::ShopPageLinkUpdated{link});
    Analytics::Log(
        Analytics::ChangedDropNotificationSettings{.content_type = std::string(link->AnalyticsContentType()),
                                                   .drop_id = link->LinkId,
                                                   .drop_content_id = link->AnalyticsContentId(),
                                                   .status = enable ? "enabled" : "disabled",
                                                   .success = true});
  });
}

// --- Currencies, gifts, items

Task<IShopCatalogue::Links> ShopCatalogue::GetCurrenciesShopLinks(std::vector<CurrencyCost> currencies) {
  WireBuilder builder;
  std::vector<flatbuffers::Offset<fbs::item::CurrencyCost>> wanted;
  for (auto& currency : currencies) wanted.push_back(currency.Serialize(builder));
  const auto request = shop::CreateGetCurrencyShopRequest(builder, builder->CreateVector(wanted));
  const auto answer = co_await AskServer<shop::GetCurrencyShopResponse>(std::move(builder), request);
  std::map<std::string, Links> byCurrency;
  for (auto* shop : Entries(answer->currencies())) {
    // If the servers name a currency twice, try_emplace keeps the links of the first.
    byCurrency.try_emplace(CurrencyCost::Read(shop->currency()).CurrencyId(), Shop::ShopPageLink::Read(shop->pages()));
  }
  Links links;
  for (auto& currency : currencies) {
    // Links follow the order of the question, not of the answer: asked for gold and gems, those
    // for gold come first even if gems were answered first. A currency without an answer gets an
    // empty list from operator[] and adds nothing. One asked for twice brings its links twice.
    const auto& found = byCurrency[currency.CurrencyId()];
    links.insert(links.end(), found.begin(), found.end());
  }
  co_return links;
}

Task<Shop::GiftPage> ShopCatalogue::GetGiftPage(int page) {
  WireBuilder builder;
  // A negative page counts as the first. Without max, -1 would become 4294967295 in the cast.
  const auto request = shop::CreateGetGiftPageRequest(builder, static_cast<uint32_t>(std::max(page, 0)));
  co_return Shop::GiftPage::Read(*co_await AskServer<shop::GetGiftPageResponse>(std::move(builder), request));
}

// The item in the result is never null: where the answer has none, or one without an id, a copy of
// the one asked about takes its place.
Task<ItemDetails> ShopCatalogue::GetItemDetailsAsync(Ref<const GameItem> item) {
  WireBuilder builder;
  const auto request = shop::CreateGetItemDetailsRequest(builder, item->Serialize(builder));
  auto details = ItemDetails::Read(*co_await AskServer<shop::GetItemDetailsResponse>(std::move(builder), request));
  // Of currencies and of what belongs to an event the shop knows nothing.
  if (!details.Item || details.Item->Id.empty()) details.Item = std::make_shared<GameItem>(*item);
  co_return details;
}

Task<IShopCatalogue::Items> ShopCatalogue::SearchItemsAsync(std::string query, int page) {
  WireBuilder builder;
  // The page travels in one byte, so 300 is sent as 255 and doesn't wrap round to 44.
  const auto request = shop::CreateSearchItemsRequest(builder, builder.Text(query), Saturate<uint8_t>(page));
  const auto answer = co_await AskServer<shop::SearchItemsResponse>(std::move(builder), request);
  co_return Shop::ReadRewards(answer->items());
}

}  // namespace Vaziza
