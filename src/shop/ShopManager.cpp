/*
 * Runs purchases, the list of sales, the cash shop and item trades against the server. Payments go
 * through Begin, which marks one purchase as in progress until it ends; claims, item purchases and
 * selling go straight to _spending under keys built from their content. An answer's items and
 * wallet are passed to TakeIn, and its sales to UpdateSales, which replaces the whole list. Sales
 * are fetched when a session begins, and cleared with the cash shop when the user leaves.
 */
#include "shop/ShopManager.h"

#include "analytics/ShopTracker.h"
#include "base/Numbers.h"
#include "commands/Account.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "engine/DataAsset.h"
#include "engine/Random.h"
#include "items/AskServer.h"
#include "items/Container.h"
#include "items/GameItemExtensions.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ShopAttributes.h"
#include "net/LookAnew.h"
#include "net/WireRead.h"
#include "shop/CashShop.h"
#include "shop/CatalogueSignals.h"
#include "shop/GachaManager.h"
#include "shop/IIapManager.h"
#include "shop/ItemCollection.h"
#include "shop/ItemCollectionReward.h"
#include "shop/SaleGroups.h"
#include "shop/Settings.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(ShopManager)

namespace shop = fbs::networking::socket::shop;
using flatbuffers::GetString;

void ShopManager::ReadFields(Engine::DataReader& fields) {
  auto& saleImpressionSampleRate = SaleImpressionSampleRate;
  FIELDS(saleImpressionSampleRate);
}

Task<> ShopManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    _giftingUserId.reset();
    _showingSales.Run([this]() -> Task<> { co_await InBackground("ShopManager.ShowSales", ShowSales()); });
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    _giftingUserId.reset();
    _showingSales.Cancel();
    // A session can end without the user leaving; sales and cash shop then stay, and only the
    // gifting user and a popup under way are given up.
    if (!end.UserLeft()) return;
    _cashShop = nullptr;
    UpdateSales(nullptr);
  });
  co_return;
}

// --- One purchase at a time

Task<> ShopManager::Begin(Shop::Purchase purchase, std::function<Task<>()> pay) {
  const auto own = std::make_shared<const Shop::Purchase>(std::move(purchase));
  SetPurchase(own);
  // Whatever becomes of it, even if it never runs.
  const auto end = std::make_shared<Connection>([this, own] {
    // Compared by address, so a late end can't clear a purchase that began afterwards, even one
    // with equal content. A second call does nothing.
    if (_purchase == own) SetPurchase(nullptr);
  });
  return _spending.Once(fmt::format("purchase {}", fmt::ptr(own.get())), [pay = std::move(pay), end]() -> Task<> {
    // Closes when the body is left, by return or by exception, instead of waiting until the last
    // copy of this function is destroyed.
    const Connection close([end] { end->Close(); });
    co_await pay();
  });
}

void ShopManager::SetPurchase(Ref<const Shop::Purchase> purchase) {
  _purchase = std::move(purchase);
  Signal::Announce(Shop::PurchaseInProgress{_purchase});
}

// Picks one of three ways to pay. A web method with an empty RemotePath goes on to the ProductId
// test and, without a product, to BuyRegularSale. Only that last way is awaited, so its errors
// reach the caller; the other two return once they have begun.
Task<> ShopManager::MakePurchase(Ref<const Shop::PaymentMethod> method, std::string saleId, Drop drop,
                                 std::string description) {
  if (_purchase) co_return;  // the second of two taps: all buttons are disabled by now
  const Shop::Purchase purchase{method, saleId};
  if (method->IsWeb() && !method->RemotePath.empty()) {
    (void)Begin(purchase, [this, path = method->RemotePath] { return PayOnTheWeb(path); });
  } else if (method->ProductId) {
    (void)Begin(purchase, [=] {
      return Module::Get<IIapManager>().PurchaseProduct(*method->ProductId, saleId, description);
    });
  } else {
    co_await Begin(purchase, [=, this] { return BuyRegularSale(saleId, method, drop); });
  }
}

void ShopManager::UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) {
  if (_purchase) return;
  (void)Begin({to->StoreMethod}, [=] { return Module::Get<IIapManager>().UpgradeSubscription(fromProductId, to); });
}

Task<> ShopManager::BuyRegularSale(std::string saleId, Ref<const Shop::PaymentMethod> method, Drop drop) {
  const auto sale = std::ranges::find(_sales, saleId, &Shop::IAPSaleV2::SaleId);
  // Copied before the request, because the answer replaces _sales and the sale may be gone from
  // it. A sale that isn't listed is tracked and announced with no rewards.
  const auto rewards = sale == _sales.end() ? Shop::Rewards() : (*sale)->Rewards;
  WireBuilder builder;
  const auto id = builder.Text(saleId);
  const auto request = shop::CreateBuySaleRequest(builder, id, method->Serialize(builder));
  auto buying = AskServer<shop::BuySaleResponse>(std::move(builder), request);
  const auto answer = co_await OrLookAnew(_spending, std::move(buying), [this] { return FetchSales(); });
  // What the user gets is read from the answer; the rewards listed with the sale serve only
  // tracking and the signal.
  TakeIn(Shop::ReadRewards(answer->purchased_items()), {}, answer->wallet());
  UpdateSales(answer->iap_sales());
  ShopTracker::TrackSalePurchase(saleId, *method, rewards, std::nullopt, drop ? std::optional(*drop) : std::nullopt);
  Signal::Announce(Shop::SalePurchased{rewards});
}

// The servers push what was bought there. It ends when the user is back, or has never left.
Task<> ShopManager::PayOnTheWeb(std::string path) {
  constexpr int timeToLeave = 5'000;
  TaskSource<> back;
  auto returned = back.GetTask();
  const auto hasLeft = std::make_shared<bool>(false);
  // Set up before the page is opened, or a loss of focus right after the command would be missed.
  // If the user leaves and returns before the delay is over, back is already finished and the wait
  // ends at once.
  const auto listening = Signal::AddListener<Signals::AppFocusChanged>([=](auto& change) mutable {
    if (change.HasFocus) back.Finish();
    else *hasLeft = true;
  });
  ExecuteCommand(RouteToWebPage{.Path = path, .RequiresLogin = true, .ForceExternalBrowser = true});
  co_await Async::Delay(timeToLeave);
  if (*hasLeft) co_await Async::Wait(std::move(returned));
  co_await FetchSales();  // without what was bought
}

// --- Sales

Task<bool> ShopManager::FetchSales() {
  WireBuilder builder;
  const auto request = shop::CreateGetIAPSalesRequest(builder);
  const auto answer = co_await AskServer<shop::GetIAPSalesResponse>(std::move(builder), request);
  UpdateSales(answer->sales());
  co_return answer->should_show_auto_popup();
}

Task<> ShopManager::ShowSales() {
  if (!co_await Async::Wait(FetchSales())) co_return;
  co_await Module::Get<IIapManager>().WhenInitialized();  // or none of them could be paid for
  const auto groups = Shop::GroupSales(_sales);
  const auto sale = groups.empty() ? nullptr : groups.front().DefaultSale();
  // With no groups, sale is null and isn't found, so it's never dereferenced. Otherwise the entry
  // in _sales supplies the reference for the popup.
  const auto own = std::ranges::find(_sales, sale);
  if (own != _sales.end() && Shop::IsValid(*sale)) Signal::Dispatch(Shop::ShowSalePopup{*own});
}

// Replaces the list instead of merging, so a sale absent from the answer is gone. Iterators and
// references into _sales don't survive this call.
void ShopManager::UpdateSales(const WireSales* sales) {
  _sales = ReadAll(sales, Shop::IAPSaleV2::Read);
  Signal::Announce(Shop::IAPSalesChanged());
}

// A match of both product and sale id wins wherever it stands; else the first sale with the
// product is returned. Given sales s1 and s2 for product p, asking for p and s2 returns s2, p and
// s9 returns s1, and q with s1 returns null.
ShopManager::Sale ShopManager::FindSale(std::string_view productId, const std::string& saleId) const {
  Sale other;
  for (auto& sale : _sales) {
    if (sale->IAPId() != productId) continue;
    if (sale->SaleId == saleId) return sale;
    if (!other) other = sale;
  }
  return other;
}

Task<ShopManager::Sale> ShopManager::GetIapSale(std::string saleId) {
  WireBuilder builder;
  const auto request = shop::CreateGetIAPSaleRequest(builder, builder.Text(saleId));
  const auto answer = co_await AskServer<shop::GetIAPSaleResponse>(std::move(builder), request);
  if (!answer->sale()) co_return nullptr;
  const auto sale = Shop::IAPSaleV2::Read(*answer->sale());
  // A sale that fails the first check gets a second one after the store is initialized; one that
  // passes is returned without waiting.
  if (!Shop::IsValid(*sale)) co_await Module::Get<IIapManager>().WhenInitialized();
  co_return Shop::IsValid(*sale) ? sale : nullptr;
}

Task<> ShopManager::LogSaleImpression(ShopTracking::SaleAnalyticsData sale) {
  if (!_saleImpressionsLogged.insert(sale.SaleId).second) co_return;
  WireBuilder builder;
  const auto request = shop::CreateLogIAPSaleImpressionRequest(builder, builder.Text(sale.SaleId),
                                                               ToIAPSaleImpressionSource(sale.Source));
  bool isLogged = false;
  // Runs on every way out, cancellation included, so a sale whose logging failed can be tried
  // again. isLogged is declared earlier because the closure still reads it on destruction.
  const Connection forget([&] {
    if (!isLogged) _saleImpressionsLogged.erase(sale.SaleId);
  });
  auto logging = AskServer<shop::LogIAPSaleImpressionResponse>(std::move(builder), request);
  isLogged = co_await InBackground("ShopManager.LogSaleImpression", std::move(logging));
  if (!isLogged) co_return;
  // The server hears of each impression, analytics only of a sample: at a rate of 25 the indexes 0
  // to 24 pass, at 0 none does.
  if (Engine::RandomIndex(100) < SaleImpressionSampleRate) ShopTracker::TrackSaleImpression(sale);
}

// --- The cash shop

Task<Ref<const Shop::CashShop>> ShopManager::GetCashShop() {
  WireBuilder builder;
  const auto request = shop::CreateGetCashShopRequest(builder);
  try {
    const auto answer = co_await AskServer<shop::GetCashShopResponse>(std::move(builder), request);
    const auto& table = Needed(answer->cash_shop());
    UpdateSales(table.iaps() ? table.iaps()->iap_sales_v2() : nullptr);
    _cashShop = Shop::CashShop::Read(table);
    // Keeps this answer's shop alive over the co_await below, during which _cashShop may be reset
    // or replaced.
    const auto cashShop = _cashShop;
    std::vector<std::string> currencies;
    for (auto* items : {&cashShop->IapItems, &cashShop->SubscriptionItems}) {
      for (auto& item : *items) {
        if (item->Reward) currencies.push_back(item->Reward->CurrencyId());
      }
    }
    if (const auto& card = cashShop->PaymentCard) {
      for (auto* rewards : {&card->FixedRewards, &card->DailyRewards}) currencies.push_back(rewards->front()->Id);
    }
    co_await LoadDescriptors<CurrencyDescriptor>(std::move(currencies));  // as what they are shown
    co_return cashShop;
  } catch (const AsyncCancelException&) {
    // Cancellation has to reach the caller; any other Error counts as having no cash shop.
    throw;
  } catch (const Error& error) {
    Log::Warning("There is no cash shop: {}", error.Message());
    co_return nullptr;
  }
}

Task<Ref<const Shop::IapItem>> ShopManager::FindIapItem(std::string productId) {
  // A product missing from the last known shop leads to a fresh request, so null is returned only
  // after asking the server.
  if (auto known = _cashShop ? _cashShop->Find(productId) : nullptr) co_return known;
  const auto cashShop = co_await GetCashShop();
  co_return cashShop ? cashShop->Find(productId) : nullptr;
}

Task<Shop::ClaimPaymentCardResult> ShopManager::ClaimPaymentCardAsync(std::string cardId) {
  return _spending.Once("claim " + cardId, [cardId]() -> Task<Shop::ClaimPaymentCardResult> {
    WireBuilder builder;
    const auto request = shop::CreateClaimPaymentCardRequest(builder, builder.Text(cardId));
    const auto answer = co_await AskServer<shop::ClaimPaymentCardResponse>(std::move(builder), request);
    Shop::ClaimPaymentCardResult result{Shop::ReadRewards(answer->rewards()),
                                        Shop::UserPaymentCardState::Read(answer->user_state())};
    TakeIn(result.Rewards);
    co_return result;
  });
}

void ShopManager::ReportPurchaseButtonTap(const Shop::PaymentMethod& method) {
  const auto* store = Module::TryGet<IIapManager>();
  // The tap is tracked even without a store, a ProductId or a known product: the price is then 0
  // and the currency code empty.
  const auto product = store && method.ProductId ? store->GetProduct(*method.ProductId) : std::nullopt;
  ShopTracker::TrackPurchaseButtonTap(method, product ? product->Price : 0, product ? product->CurrencyCode : "");
}

// --- With what the game has

Task<Ref<const GameItem>> ShopManager::BuyItem(Ref<const GameItem> item) {
  using Bought = Ref<const GameItem>;
  return _spending.Once(fmt::format("buy {} {}", item->Amount, item->Key().ToString()), [item]() -> Task<Bought> {
    WireBuilder builder;
    const auto request = shop::CreateBuyItemRequest(builder, item->Serialize(builder));
    const auto answer = co_await AskServer<shop::BuyItemResponse>(std::move(builder), request);
    // An answer without an item doesn't throw: the inventory is reloaded, nothing is tracked and
    // the caller gets null.
    if (!answer->item()) {
      ReloadInventory();
      co_return nullptr;
    }
    const Bought bought = GameItem::Read(*answer->item());
    TakeIn(std::span(&bought, 1), {}, answer->wallet());
    ShopTracker::TrackItemPurchase(*bought);
    co_return bought;
  });
}

Task<Shop::BoughtOffer> ShopManager::RequestBuyOfferAsync(Ref<const Shop::ItemCollection> collection, int sectionIndex,
                                                          int offerIndex, int amount) {
  const auto key = fmt::format("buy {} of {}/{} of {}", amount, sectionIndex, offerIndex, collection->Id);
  return _spending.Once(key, [=]() -> Task<Shop::BoughtOffer> {
    WireBuilder builder;
    // The wire has 16 bits for each index and 8 for the amount, so one request can't ask for more
    // than 255.
    const auto request = shop::CreateBuyItemCollectionOfferRequestV2(
        builder, builder.Text(collection->Id), Saturate<uint16_t>(sectionIndex), Saturate<uint16_t>(offerIndex),
        Saturate<uint8_t>(amount));
    const auto answer = co_await AskServer<shop::BuyItemCollectionOfferResponseV2>(std::move(builder), request);
    Shop::BoughtOffer bought{answer->code(), {}};
    const auto* success = answer->success();
    if (!success) co_return bought;

    // The offer's own rewards come first, even if empty; bonus parts follow with their type, and
    // empty ones are left out. Without success the list stays empty and only the code is returned.
    bought.Rewards.push_back({Shop::ReadRewards(success->rewards())});
    const auto* bonus = success->gacha_bonus_rewards();
    for (auto& reward : Shop::ReadBonusRewards(bonus ? bonus->bonus_rewards() : nullptr)) {
      if (!reward.Rewards.empty()) {
        bought.Rewards.push_back({{reward.Rewards.begin(), reward.Rewards.end()}, reward.Type});
      }
    }
    Shop::Rewards all;
    for (auto& part : bought.Rewards) all.insert(all.end(), part.Rewards.begin(), part.Rewards.end());
    TakeIn(all, {}, success->wallet());
    if (collection->SaleType != fbs::shop::LimitedSaleType::None) {
      Settings::SaveLimitedItemPurchase(collection->Id, sectionIndex, offerIndex);
    }
    // The spin currencies are loaded first, so that listeners of GachaUpdated can show them.
    if (bonus && bonus->gacha()) {
      co_await Shop::LoadSpinCurrencies({bonus->gacha()});
      Guarded([&] { Signal::Announce(Shop::GachaUpdated{Shop::Gacha::Read(*bonus->gacha())}); });
    }
    co_return bought;
  });
}

Task<std::string> ShopManager::SellItems(Items items) {
  std::string key = "sell";
  // Selling 2 of x and 1 of y gives "sell 2 x 1 y", so the order of items counts. The key must be
  // complete before items is moved below.
  for (auto& item : items) key += fmt::format(" {} {}", item->Amount, item->Key().ToString());
  return _spending.Once(std::move(key), [items = std::move(items)]() -> Task<std::string> {
    WireBuilder builder;
    const auto request = shop::CreateSellItemsRequest(builder, GameItem::Serialize(items, builder));
    const auto answer = co_await AskServer<shop::SellItemsResponse>(std::move(builder), request);
    TakeIn({}, items, answer->wallet());
    co_return GetString(answer->deeplink_url());
  });
}

Task<> ShopManager::SellGoldBars(Items items) {
  co_await SellItems(items);
  ShopTracker::TrackSoldGoldBars(items);
}

std::optional<CurrencyCost> ShopManager::GetRecyclePrice(const GameItem& item) const {
  const auto attributes = GetShopAttributes(item);
  // A price of 0 or less counts as not recyclable, just like a missing one.
  if (!attributes || !attributes->SellPrice || attributes->SellPrice->Amount <= 0) return std::nullopt;
  return attributes->SellPrice;
}

Task<Ref<const GameItem>> ShopManager::RecycleAsync(Ref<const GameItem> item) {
  const auto price = GetRecyclePrice(*item);
  if (!price) co_return nullptr;
  try {
    co_await SellItems({item});
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const Error&) {
    // A failed sale ends in null, so the caller can't tell it from an item without a price.
    ReportError(std::current_exception());
    co_return nullptr;
  }
  Signal::Announce(Signals::ItemDeleted{item});
  // Worked out from the price of a single item, not read from the answer: 5 for each of 3 items
  // makes 15. SellItems has already passed on the new wallet.
  co_return GameItem::Of(co_await LoadCurrency(price->MultipliedBy(item->Amount)));
}

Task<Ref<const GameItem>> ShopManager::FindOwnedContainerAsync(Ref<const GameItem> item) {
  auto* inventory = InventoryManager::Instance();
  if (!inventory) co_return nullptr;
  for (auto& container : co_await inventory->FetchContainerItemsAsync()) {
    // The amount is 1, however many of the container are owned.
    if (container->DescriptorId() == item->Id) co_return container->ToGameItem(1);
  }
  co_return nullptr;
}

}  // namespace Vaziza
