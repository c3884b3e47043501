/*
 * Sends each marketplace request to the server and turns the answer into the shop's records.
 * Reading methods ask directly, while buying, listing, removing, collecting and relisting run
 * through _spending.Once under a key made of the action and what it concerns. What an answer says
 * of goods and gold goes into the inventory before the result is returned, and where it says too
 * little the inventory is reloaded. GetListingMetadataAsync remembers floor prices in
 * _floorPrices, from which the analytics reports at the end take theirs.
 */
#include "shop/market/MarketplaceManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ItemNames.h"
#include "analytics/MarketplaceEvents.h"
#include "avatar/ClothingDescriptor.h"
#include "engine/DataAsset.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "items/ShopAttributes.h"
#include "net/WireRead.h"
#include "shop/IShopCatalogue.h"
#include "shop/MarketplaceConfiguration.h"
#include "social/UnseenIndicators.h"
#include "social/User.h"
#include "social/UserSupportManager.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

MODULE_CLASS(MarketplaceManager)

namespace market = fbs::networking::socket::shop::marketplace;
using flatbuffers::GetString;
using namespace Shop;

void MarketplaceManager::ReadFields(Engine::DataReader& fields) { FIELDS(_minMarketplacePrice, _maxMarketplacePrice); }

// What an answer brings, and the gold that it costs or earns.
static void Book(const Ref<const GameItem>& item, const std::optional<CurrencyCost>& gold) {
  auto* inventory = InventoryManager::Instance();
  // Without an inventory nothing is booked, yet the caller still returns its result.
  if (!inventory) return;
  if (item) inventory->TakeIn(std::vector{item});
  // The amount is signed: a purchase passes its cost times -1, a collection what it earned. Goods
  // and gold are independent, as a removed listing brings only goods and a collection only gold.
  if (gold) inventory->AddAmount(*gold);
}

// --- What there is

Task<MarketplaceItemsResponse> MarketplaceManager::GetMarketplaceItemsAsync(MarketplaceFilter filter, uint8_t page,
                                                                            std::string searchAfter) {
  WireBuilder builder;
  const auto request = filter.Serialize(builder, page, searchAfter);
  // The request is just an offset into the builder's buffer, so it must be complete before the
  // builder is moved away. Nothing can be added to it afterwards.
  const auto answer = co_await AskServer<market::GetMarketplaceItemsResponse>(std::move(builder), request);
  // GetString turns a missing index into an empty string, so the last field needs no check of its
  // own.
  co_return MarketplaceItemsResponse{ReadAll(answer->items(), MarketplaceItem::Read), answer->has_more(),
                                     GetString(answer->last_es_index())};
}

Task<MarketplaceListingsResponse> MarketplaceManager::GetListingsAsync(MarketplaceItem item, uint8_t page) {
  WireBuilder builder;
  // The item is dereferenced, so it has to be there. It is written while the arguments are
  // evaluated, before the request's own table begins, because flatbuffers cannot build one table
  // inside another.
  const auto request = market::CreateGetListingsRequest(builder, item.Item->Serialize(builder), page, item.IsNFI);
  const auto answer = co_await AskServer<market::GetListingsResponse>(std::move(builder), request);
  co_return MarketplaceListingsResponse{ReadAll(answer->listings(), MarketplaceListing::Read), answer->has_more()};
}

Task<ListingMetadata> MarketplaceManager::GetListingMetadataAsync(MarketplaceItem item) {
  WireBuilder builder;
  const auto request = market::CreateGetListingMetadataRequest(builder, item.Item->Serialize(builder), item.IsNFI);
  const auto answer = co_await AskServer<market::GetListingMetadataResponse>(std::move(builder), request);
  auto metadata = ListingMetadata::Read(*answer);
  // Each answer replaces the price known before, and it is stored ahead of the announcement, so a
  // listener that leads to a report already finds the new one.
  _floorPrices[item.Item->Id] = metadata.FloorPrice;
  // The signal holds references to the parameter and the local of this coroutine. A listener that
  // needs them after the announcement has to copy them.
  Signal::Announce(MarketplacePricesLearned{item, metadata});
  co_return metadata;
}

Task<MarketplaceFeatured> MarketplaceManager::GetFeaturedContentAsync() {
  WireBuilder builder;
  const auto request = market::CreateGetFeaturedContentRequest(builder);
  const auto answer = co_await AskServer<market::GetFeaturedContentResponse>(std::move(builder), request);
  co_return MarketplaceFeatured{ReadAll(answer->hot_items(), MarketplaceItem::Read),
                                ReadAll(answer->gachas(), MarketplaceGacha::Read)};
}

Task<NewlyAvailableItems> MarketplaceManager::GetNewlyAvailableItems(std::string gachaId) {
  WireBuilder builder;
  const auto request = market::CreateGetNewlyAvailableItemsRequest(builder, builder.Text(gachaId));
  const auto answer = co_await AskServer<market::GetNewlyAvailableItemsResponse>(std::move(builder), request);
  co_return NewlyAvailableItems{MarketplaceGacha::Read(Needed(answer->gacha())),
                                ReadAll(answer->items(), MarketplaceItem::Read)};
}

Task<MarketplaceItemsResponse> MarketplaceManager::GetHotItemsAsync(uint8_t page) {
  WireBuilder builder;
  const auto request = market::CreateGetHotItemsRequest(builder, page);
  const auto answer = co_await AskServer<market::GetHotItemsResponse>(std::move(builder), request);
  // LastElasticSearchIndex stays empty here, since hot items are paged by number alone.
  co_return MarketplaceItemsResponse{ReadAll(answer->items(), MarketplaceItem::Read), answer->has_more()};
}

Task<std::optional<BuyListingResult>> MarketplaceManager::BuyListingAsync(Ref<const MarketplaceListing> listing) {
  // The lambda is a coroutine that reads this and listing from its closure even after the await,
  // so the closure has to live until the task has ended. The action is part of the key, which
  // keeps "buy 7" apart from "remove 7".
  return _spending.Once("buy " + listing->Id, [this, listing]() -> Task<std::optional<BuyListingResult>> {
    WireBuilder builder;
    const auto request = market::CreateBuyListingRequest(builder, builder.Text(listing->Id));
    const auto answer = co_await AskServer<market::BuyListingResponse>(std::move(builder), request);
    const auto* result = answer->result();
    // There are three outcomes. Without a result the inventory is reloaded and the caller gets
    // nullopt; with a result that lacks the item it is reloaded too, but the cost is still booked;
    // with both, goods and gold are booked from the answer.
    if (!result || !result->item()) ReloadInventory();  // it may have come all the same
    if (!result) co_return std::nullopt;
    // If the server does not say what was paid, the price of the listing counts. A cost of 250 is
    // then booked as -250.
    BuyListingResult bought{result->item() ? GameItem::Read(*result->item()) : nullptr,
                            result->currency_cost() ? CurrencyCost::Read(result->currency_cost()) : listing->Price};
    Book(bought.Item, bought.Cost.MultipliedBy(-1));
    // The report may have to wait for the support details, so it is started as a task of its own
    // instead of being awaited. ReportPurchase takes its parameters by value, which lets it
    // outlast this coroutine.
    Async::Run([this, listing, bought] { return ReportPurchase(listing, bought); });
    co_return bought;
  });
}

// --- What the user sells

Task<Ref<const MarketplaceConfiguration>> MarketplaceManager::GetConfigurationAsync() {
  // The configuration is part of the shop features, so the catalogue is asked and no marketplace
  // request is sent.
  const auto features = co_await Module::Get<IShopCatalogue>().GetShopFeaturesAsync();
  co_return features->Marketplace;
}

Task<MyListingsData> MarketplaceManager::GetMyListingsAsync(MyListingFilter filter, std::string query, uint8_t page) {
  WireBuilder builder;
  const auto request = market::CreateGetMyListingsRequest(builder, filter, page, builder.Text(query));
  const auto answer = co_await AskServer<market::GetMyListingsResponse>(std::move(builder), request);
  // The inner braces fill MyListingsClaimingInfo, so every page brings the uncollected count and
  // sum anew.
  co_return MyListingsData{ReadAll(answer->listings(), MyListing::Read),
                           {answer->uncollected_listings_count(), CurrencyCost::Read(answer->uncollected_sum())},
                           answer->has_more()};
}

Task<Ref<const MyListing>> MarketplaceManager::CreateListingAsync(Ref<const GameItem> item, CurrencyCost price,
                                                                  std::string expiredListingId) {
  // Two expired listings of the same item get different keys, while two attempts to list one item
  // afresh share theirs.
  const auto key = "list " + (expiredListingId.empty() ? item->Key().ToString() : expiredListingId);
  return _spending.Once(key, [=, this]() -> Task<Ref<const MyListing>> {
    WireBuilder builder;
    const auto offered = item->Serialize(builder);
    const auto cost = price.Serialize(builder);
    // The text must be written before the request's table is begun. A null offset makes
    // flatbuffers leave the field out, which marks a new listing.
    const auto expired =
        expiredListingId.empty() ? flatbuffers::Offset<flatbuffers::String>() : builder.Text(expiredListingId);
    const auto request = market::CreateCreateListingRequest(builder, offered, cost, expired);
    const auto answer = co_await AskServer<market::CreateListingResponse>(std::move(builder), request);
    auto listing = MyListing::Read(Needed(answer->listing()));
    // The second argument names what leaves the inventory. It is one piece, however many the item
    // stands for: of a stack of 5, 4 remain.
    if (expiredListingId.empty()) TakeIn({}, std::vector<Ref<const GameItem>>{item->WithAmount(1)});
    // The report comes after the inventory is up to date and runs inside Guarded, as the listing
    // exists whatever becomes of the report.
    Guarded([&] { ReportListing(*listing); });
    co_return listing;
  });
}

Task<Ref<const GameItem>> MarketplaceManager::RemoveListingAsync(std::string listingId) {
  return _spending.Once("remove " + listingId, [listingId]() -> Task<Ref<const GameItem>> {
    WireBuilder builder;
    const auto request = market::CreateRemoveListingRequest(builder, builder.Text(listingId));
    const auto answer = co_await AskServer<market::RemoveListingResponse>(std::move(builder), request);
    if (!answer->item()) {  // the goods may be back all the same
      // The reload is not awaited, so the caller may get its null before the inventory is current
      // again.
      ReloadInventory();
      co_return nullptr;
    }
    Ref<const GameItem> item = GameItem::Read(*answer->item());
    Book(item, std::nullopt);
    co_return item;
  });
}

Task<std::optional<CurrencyCost>> MarketplaceManager::CollectGoldFromListingAsync(std::string listingId) {
  return _spending.Once("collect " + listingId, [=, this] { return Collect({listingId}); });
}

Task<std::optional<CurrencyCost>> MarketplaceManager::CollectAllGoldAsync() {
  return _spending.Once("collect all", [this] { return Collect({}); });
}

// All of them, if none is named.
Task<std::optional<CurrencyCost>> MarketplaceManager::Collect(std::vector<std::string> ids) {
  const bool all = ids.empty();
  WireBuilder builder;
  const auto request = market::CreateCollectListingsPaymentRequest(builder, builder->CreateVectorOfStrings(ids), all);
  const auto answer = co_await AskServer<market::CollectListingsPaymentResponse>(std::move(builder), request);
  // Collecting everything clears the count, and collecting one listing lowers it by one but not
  // below zero: 3 becomes 2, and 0 stays 0. It happens once an answer is there, even if that names
  // no sum.
  Indicators::Update([all](auto& unseen) {
    unseen.UnseenMyMarketplaceListings = all ? 0 : std::max(unseen.UnseenMyMarketplaceListings - 1, 0);
  });
  if (!answer->currency_earned()) {  // servers need not say how much it was
    ReloadInventory();
    co_return std::nullopt;
  }
  const auto earned = CurrencyCost::Read(answer->currency_earned());
  Book(nullptr, earned);
  co_return earned;
}

Task<RelistItemsResponse> MarketplaceManager::RelistAllItems() {
  return _spending.Once("relist all", []() -> Task<RelistItemsResponse> {
    WireBuilder builder;
    const auto request = market::CreateRelistAllItemsRequest(builder);
    const auto answer = co_await AskServer<market::RelistAllItemsResponse>(std::move(builder), request);
    // Both numbers are passed on as they come, say 5 requested and 3 relisted. Nothing is booked,
    // so the inventory stays as it was.
    co_return RelistItemsResponse{answer->num_requested(), answer->num_relisted()};
  });
}

// --- Analytics

std::optional<int> MarketplaceManager::KnownFloorPrice(const std::string& itemId) const {
  // Nothing is returned both for an item never asked about and for one whose last answer had no
  // price. Using find keeps the lookup from adding an entry, which operator[] would do.
  const auto found = _floorPrices.find(itemId);
  return found != _floorPrices.end() && found->second ? std::optional(found->second->Amount) : std::nullopt;
}

static std::optional<std::string> CategoryOf(const ItemDescriptor* descriptor) {
  // A dynamic_cast of a null pointer gives null, so an item without a descriptor ends at nullopt
  // like one that is neither clothing nor furniture.
  if (auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor)) return AnalyticsName(clothing->ClothingType);
  if (auto* piece = dynamic_cast<const FurnitureDescriptor*>(descriptor)) return AnalyticsName(piece->FurnitureType);
  return std::nullopt;
}

void MarketplaceManager::ReportListing(const MyListing& listing) const {
  const auto& item = *listing.Item;
  // Kept in a local for the whole call, because CategoryOf gets only the raw pointer.
  const auto descriptor = item.Descriptor();
  // Here item_unique tells whether the item is an NFI, while ReportPurchase sends the number of
  // the copy under the same name.
  Analytics::Log(Analytics::MarketplaceListedItem{
      .item_price = listing.Price.Amount,
      .item_currency = std::string(AnalyticsName(ToGameItemType(listing.Price.Type))),
      .item_id = item.Id,
      .item_unique = item.IsNFI(),
      .item_name = descriptor ? std::optional(descriptor->Name) : std::nullopt,
      .item_type = std::string(AnalyticsName(item.Type)),
      .item_category = CategoryOf(descriptor.get()),
      .item_rarity = std::string(AnalyticsName(item.Rarity)),
      .item_floor_price = KnownFloorPrice(item.Id)});
}

Task<> MarketplaceManager::ReportPurchase(Ref<const MarketplaceListing> listing, BuyListingResult result) const {
  // Without the item there is nothing to describe, so such a purchase is not reported even though
  // it was booked.
  if (!result.Item) co_return;
  const auto& item = *result.Item;
  // Support details are loaded only for a local user with a support manager at hand. Otherwise
  // buyer stays null, and spending and age are reported as 0.
  auto* support = User::Local() ? UserSupportManager::Instance() : nullptr;
  const auto buyer = support ? co_await support->LoadSupportDetailsAsync() : nullptr;
  const auto descriptor = item.Descriptor();
  // Points into the item's metadata, which result keeps alive. It is null for anything but a
  // numbered copy, and item_unique is then left empty.
  const auto* copy = item.Metadata && item.Metadata->NFIItemData ? &*item.Metadata->NFIItemData : nullptr;
  Analytics::Log(Analytics::MarketplaceCompletedPurchase{
      .item_price = result.Cost.Amount,
      .item_currency = std::string(AnalyticsName(ToGameItemType(result.Cost.Type))),
      .item_id = item.Id,
      .item_unique = copy ? std::optional(copy->Number) : std::nullopt,
      .item_name = descriptor ? std::optional(descriptor->Name) : std::nullopt,
      .item_rarity = std::string(AnalyticsName(item.Rarity)),
      .item_floor_price = KnownFloorPrice(item.Id),
      .seller_id = listing->Seller ? listing->Seller->Id : "",
      .seller_username = listing->Seller ? listing->Seller->Name : "",
      .buyer_ltv = buyer ? buyer->TotalSpend : 0,
      .buyer_age = buyer ? buyer->DaysSinceAccountCreation() : 0});
}

}  // namespace Vaziza
