/*
 * Takes a purchase from the button to the goods. PurchaseProduct notes it in the PurchaseJournal
 * and calls the store, OnCompleted files the paid transaction in _unconfirmed, Acknowledge sends
 * its receipt through BuyIap, and after a success the store gets its confirmation and TellOf
 * informs the rest of the program. Products carry two ids: Id goes into calls to the store, while
 * StoreId is the key for _waiting, the journal and the sales. A receipt leaves only in an active
 * session with a fitting user; until then the transaction stays in _unconfirmed, where
 * SessionBegin and the retry find it.
 */
#include "shop/IapManager.h"

#include "analytics/ShopTracker.h"
#include "base/Numbers.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "engine/DataAsset.h"
#include "engine/device/Plugins.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "items/Spending.h"
#include "l10n/strings/shop.h"
#include "net/RemoteEnvironment.h"
#include "net/WireRead.h"
#include "shop/CashShop.h"
#include "shop/IPremiumManager.h"
#include "shop/PurchaseIapResult.h"
#include "shop/ShopManager.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(IapManager)

namespace shop = fbs::networking::socket::shop;
using flatbuffers::GetString;
using Store = Engine::StorePlugin;

namespace {

// Compared with the start of Product::Id, not of StoreId, when TellOf finds no item in the shop
// for a product.
constexpr std::string_view PremiumPass = "vaziza_season_premium_pass";
// In milliseconds. The wait doubles from the first value with each failed attempt and stops
// growing at the second.
constexpr int FirstPause = 10'000, LongestPause = 600'000;

Store& TheStore() { return *Engine::Plugins::Current().store; }

void Tell(std::string message) { Signal::Announce(Signals::GenericError{std::move(message)}); }

// Built only to be logged, never thrown: OnFailed is a callback of the store, and the buyer's wait
// ends normally.
class IapPurchaseFailureException : public Error {
  using Error::Error;
};

class UnacknowledgedPurchaseException : public Error {
  using Error::Error;
};

// OnFailed leaves out Cancelled before it asks for a text, so the default serves Pending and
// whatever else the store reports.
std::string TextOf(Store::Failure failure) {
  switch (failure) {
    case Store::Failure::Unavailable: return Strings::purchases_disabled;
    case Store::Failure::NoProduct: return Strings::sold_out_message;
    default: return Strings::previous_purchases_failed_processed;
  }
}

}  // namespace

void IapManager::ProductIds::ReadFields(Engine::DataReader& fields) { FIELDS(id, storeId, testId); }

// The references let FIELDS see the two vectors under names without the underscore.
void IapManager::ReadFields(Engine::DataReader& fields) {
  auto &products = _consumables, &subscriptions = _subscriptions;
  FIELDS(products, subscriptions);
}

Task<> IapManager::LoadAsync(Ref<AsyncContext>) {
  auto& store = TheStore();
  // Both handlers must be in place before InitializeStore registers products, because a store may
  // hand over unfinished purchases as soon as it knows them.
  WhileLoaded(store.Completed.Add([this](auto& purchase) { OnCompleted(purchase); }));
  WhileLoaded(store.Failed.Add([this](auto& id, auto failure) { OnFailed(id, failure); }));
  // The order counts: _pause is 0 before the first session, and AcknowledgeAll skips refused
  // purchases, so both are reset before it runs. This is also where purchases go on that were held
  // back for want of a session or of the right user.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    _isSessionActive = true;
    _pause = FirstPause;
    for (auto& [transaction, purchase] : _unconfirmed) purchase.IsRefused = false;
    AcknowledgeAll();
    Async::Run([this] { return SynchroniseRemoteIapDefinitions(); });
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { _isSessionActive = false; });
  // Otherwise nobody could subscribe here again before the next start.
  ListenWhileLoaded<ServerMessage<fbs::networking::socket::user::PremiumSubExpiredEvent>>([this](auto&) {
    for (auto& product : _products) product.HasReceipt = product.IsSubscribed = false;
  });
  // Not awaited, so loading does not hang on the store. Whoever needs the products waits with
  // WhenInitialized.
  Async::Run([this] { return InitializeStore(); });
  co_return;
}

// --- What is sold

Task<> IapManager::InitializeStore() {
  const auto& environment = RemoteEnvironment::Current;
  // With no known environment this is false, and the test ids are registered.
  const bool isProduction = environment && environment->HostPrefix() == "production" && !TheStore().IsTest();
  std::vector<Store::Definition> definitions;
  auto add = [&](const std::vector<ProductIds>& products, Store::ProductKind kind) {
    for (auto& ids : products) definitions.push_back({ids.id, isProduction ? ids.storeId : ids.testId, kind});
  };
  add(_consumables, Store::ProductKind::Consumable);
  add(_subscriptions, Store::ProductKind::Subscription);
  bool hasStore = false;
  try {
    co_await Add(std::move(definitions));
    hasStore = true;
    Log::Info("IAP: IapManager initialized");
  } catch (const Engine::PluginError& error) {
    Log::Info("IAP: {}", error.Message());
  }
  _isInitialized = true;  // without a store, too: then nothing costs money here
  CrashManager::SetMetaData("iap_initialized", hasStore);
  Signal::Announce(Shop::StoreProductsChanged());
  // SessionBegin asks for the same, but that call returns at once while _products is empty, and
  // this one does so without a session. Whichever of the two comes second does the work.
  if (hasStore) co_await SynchroniseRemoteIapDefinitions();
}

// Appends only what Register returns. If it throws, _products stays as it was and the caller
// handles the error.
Task<> IapManager::Add(std::vector<Store::Definition> definitions) {
  auto products = co_await TheStore().Register(std::move(definitions));
  _products.insert(_products.end(), products.begin(), products.end());
}

// Gives up after 25 waits of 200 ms, about 5 seconds, and returns normally even then, so a caller
// still has to look at IsStoreInitialized.
Task<> IapManager::WhenInitialized() const {
  for (int i = 0; i < 25 && !_isInitialized; ++i) co_await Async::Delay(200);
}

// What the servers sell that this program has never heard of.
Task<> IapManager::SynchroniseRemoteIapDefinitions() {
  const auto now = Clock::Current().UtcNow();
  // Only a run that added products sets the time, so the 15 minutes do not hold back another
  // attempt after an error or an answer with nothing new.
  const bool isRecent = _definitionsAddedAt && now - *_definitionsAddedAt < std::chrono::minutes(15);
  if (!_isSessionActive || _products.empty() || isRecent) co_return;
  WireBuilder builder;
  const auto request = shop::CreateGetIAPDefinitionsRequest(builder);
  std::vector<Store::Definition> added;
  try {
    const auto answer = co_await AskServer<shop::GetIAPDefinitionsResponse>(std::move(builder), request);
    for (auto* definition : Entries(answer->definitions())) {
      const auto storeId = GetString(definition->product_id());
      if (GetProduct(storeId)) continue;
      using enum fbs::shop::IAPDefinitionType;
      // A type that is neither of the two named here is registered as consumable.
      const auto kind = definition->type() == NonConsumable  ? Store::ProductKind::NonConsumable
                        : definition->type() == Subscription ? Store::ProductKind::Subscription
                                                             : Store::ProductKind::Consumable;
      added.push_back({GetString(definition->id()), storeId, kind});
    }
    if (added.empty()) co_return;
    const auto count = added.size();
    co_await Add(std::move(added));
    Log::Info("IAP: synchronisation succeeded with {} new products", count);
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const Error& error) {
    Log::Info("IAP: could not load IAP definitions because of server error = ({})", error.Message());
    co_return;
  }
  _definitionsAddedAt = now;
  Signal::Announce(Shop::StoreProductsChanged());
}

// Returns a copy, which stays valid when Add lets _products grow during a co_await. An unknown id
// gives an empty optional.
std::optional<Store::Product> IapManager::GetProduct(std::string_view productId) const {
  const auto found = std::ranges::find(_products, productId, &Product::StoreId);
  return found == _products.end() ? std::nullopt : std::optional(*found);
}

std::optional<Store::Product> IapManager::FindActiveSubscriptionInfo() const {
  const auto found = std::ranges::find_if(_products, [](auto& product) {
    return product.Kind == Store::ProductKind::Subscription && product.IsSubscribed;
  });
  return found == _products.end() ? std::nullopt : std::optional(*found);
}

// --- Buying

Task<> IapManager::PurchaseProduct(std::string productId, std::string saleId, std::string description) {
  const auto product = GetProduct(productId);
  if (!product) {
    Log::Info("IAP: IapManager.PurchaseSale: failed to find {} for sale {}", productId, saleId);
    Tell(Strings::purchases_disabled);
    Signal::Announce(Shop::InAppPurchaseFlowEnded());
    co_return;
  }
  const auto& user = User::Local();
  // Written before the store is called, since OnCompleted reads user and sale back from the
  // journal, perhaps only after a restart. Without a user the id is empty, and Acknowledge then
  // accepts whoever is logged in.
  PurchaseJournal::Begin(productId, {user ? user->Id : "", saleId});
  co_await WaitFor(productId, [&] { TheStore().Buy(product->Id, description); });
}

Task<> IapManager::UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) {
  const auto from = GetProduct(fromProductId), product = GetProduct(to->ProductId);
  if (!from || !product) {
    Tell(Strings::purchases_disabled);
    Signal::Announce(Shop::InAppPurchaseFlowEnded());
    co_return;
  }
  // Set before the store is called: by this OnCompleted tells a change of plan from an ordinary
  // purchase.
  _planChange = to;
  // Only a dearer plan is charged at once. From a price of 5 to 10 gives ChargeProratedPrice; from
  // 10 to 5, or to another plan at 10, gives Deferred.
  const auto mode = product->Price > from->Price ? Store::ReplacementMode::ChargeProratedPrice
                                                 : Store::ReplacementMode::Deferred;
  co_await WaitFor(to->ProductId, [&] { TheStore().ChangePlan(from->Id, product->Id, mode); });
}

// The entry has to be in _waiting before start runs. If the store reports the end from within that
// call, End would otherwise find nothing and the wait would never finish. The task is taken first
// because the source is then moved into the map.
Task<> IapManager::WaitFor(std::string productId, std::function<void()> start) {
  TaskSource<> end;
  auto ended = end.GetTask();
  _waiting.insert_or_assign(productId, std::move(end));
  start();
  co_await Async::Wait(std::move(ended));
}

// Does nothing if nobody waits, as with a purchase that the store hands over by itself. The entry
// leaves the map before Finish, so code that resumes there can wait for the same product again.
void IapManager::End(const std::string& productId) {
  if (auto waiting = _waiting.extract(productId)) waiting.mapped().Finish();
}

void IapManager::OnFailed(const std::string& id, Store::Failure failure) {
  Log::Info("IAP: Purchase of {} failed due to {}", id, static_cast<int>(failure));
  // The store reports failures by Id, but the journal, _planChange and _waiting go by StoreId,
  // hence the translation.
  const auto product = std::ranges::find(_products, id, &Product::Id);
  if (product == _products.end()) return;
  const auto productId = product->StoreId;
  if (failure != Store::Failure::Pending) PurchaseJournal::Cancel(productId);  // or an earlier one may still come
  if (_planChange && _planChange->ProductId == productId) _planChange = nullptr;
  if (failure != Store::Failure::Cancelled) {  // who closed the store's question knows
    Tell(TextOf(failure));
    Log::Exception(std::make_exception_ptr(IapPurchaseFailureException("Failed to purchase: " + productId)));
  }
  Signal::Announce(Shop::InAppPurchaseFlowEnded());
  End(productId);
}

// Keeps at most one subscription marked: if B is bought while A is active, B gets both flags and A
// loses them. FindActiveSubscriptionInfo then returns B without asking the store again. Other
// kinds of product are left alone.
void IapManager::RememberPlan(const std::string& productId) {
  const auto bought = GetProduct(productId);
  if (!bought || bought->Kind != Store::ProductKind::Subscription) return;
  for (auto& product : _products) {
    if (product.Kind == bought->Kind) product.HasReceipt = product.IsSubscribed = product.StoreId == productId;
  }
}

void IapManager::OnCompleted(const Store::Purchase& purchase) {
  RememberPlan(purchase.StoreId);
  // A change of plan skips _unconfirmed and BuyIap and is confirmed at once. _planChange is
  // emptied before the signals go out, so their listeners find no change under way.
  if (_planChange && _planChange->ProductId == purchase.StoreId) {  // the servers hear of it from the store
    const auto plan = std::exchange(_planChange, nullptr);
    TheStore().Confirm(purchase.TransactionId);
    Signal::Announce(Shop::SubscriptionPurchased{.Iap = plan, .IsUpgrade = true});
    Signal::Announce(Shop::InAppPurchaseFlowEnded{true, plan});
    return End(purchase.StoreId);
  }
  // A transaction that comes again replaces its entry, which also clears IsRefused and so allows a
  // new attempt in the same session.
  _unconfirmed[purchase.TransactionId] = {purchase,
                                          PurchaseJournal::Complete(purchase.StoreId, purchase.TransactionId)};
  Acknowledge(purchase.TransactionId);
}

// --- Handing it to the servers

void IapManager::AcknowledgeAll() {
  for (auto& [transaction, purchase] : _unconfirmed) {
    if (!purchase.IsRefused) Acknowledge(transaction);
  }
}

// Expects the transaction to be in _unconfirmed. Without a session, without a user or with a
// different payer it only ends the wait of the buyer; the entry stays for a later AcknowledgeAll.
// The task gets copies of purchase and known, because a success erases the entry that these names
// refer to.
void IapManager::Acknowledge(const std::string& transactionId) {
  const auto& [purchase, known, isRefused] = _unconfirmed.at(transactionId);
  const auto& user = User::Local();
  if (!_isSessionActive || !user || (!known.UserId.empty() && known.UserId != user->Id)) {
    return End(purchase.StoreId);  // it waits for the one who has paid
  }
  (void)_changes.Once(transactionId, [this, purchase, known] { return AcknowledgeAsync(purchase, known); });
}

Task<> IapManager::AcknowledgeAsync(Store::Purchase purchase, PurchaseJournal::Entry known) {
  // Nothing else on this path calls End, so the wait from WaitFor hangs on this guard, whether the
  // servers accept, refuse or fail. It ends with the first attempt, not with the last retry.
  const Connection end([this, product = purchase.StoreId] { End(product); });
  // The sale is looked up before the servers stop offering it. Of what this device knows nothing about it is the best
  // guess: products and sales may have the same price, and so the same product.
  auto* manager = ShopManager::Instance();
  // A journal entry with a user but no sale is known to be an ordinary purchase and is not looked
  // up. With a sale id that sale is sought; with neither, any sale of the product will do.
  const bool mayBeSale = !known.SaleId.empty() || known.UserId.empty();
  const auto sale = manager && mayBeSale ? manager->FindSale(purchase.StoreId, known.SaleId) : nullptr;
  // A noted sale id is kept even if the sale itself is no longer found; TellOf then works with a
  // null sale.
  const auto saleId = known.SaleId.empty() && sale ? sale->SaleId : known.SaleId;
  const auto result = co_await BuyIap(purchase, saleId);
  if (result.Success) {
    // Confirmed only now, as a store does not hand over a confirmed purchase again, and the
    // receipt would be lost if the servers had not yet accepted it.
    TheStore().Confirm(purchase.TransactionId);
    PurchaseJournal::Forget(purchase.TransactionId);
    _unconfirmed.erase(purchase.TransactionId);
    co_return co_await TellOf(purchase, saleId, sale, result);
  }
  if (result.Error) {
    if (_pause == FirstPause) {  // passes by itself, as does the wait: no popup is left behind the rewards
      Signal::Announce(Signals::AlertNotificationSignal{Strings::purchase_processing_error});
    }
    // Waits for the present pause and doubles it for the next: 10, 20, 40, 80, 160 and 320
    // seconds, then 600 instead of 640. The pause is shared by all purchases, and AcknowledgeAll
    // tries each that is not refused, not just this one.
    _retrying.Run([this, pause = std::exchange(_pause, std::min(_pause * 2, LongestPause))]() -> Task<> {
      co_await Async::Delay(pause);
      AcknowledgeAll();
    });
  } else {
    Tell(Strings::purchase_something_went_wrong);
    // The servers have answered, so the timer would only bring the same refusal. The entry is kept
    // for the next session.
    _unconfirmed.at(purchase.TransactionId).IsRefused = true;
  }
  Signal::Announce(Shop::InAppPurchaseFlowEnded());
}

// Has three outcomes: Success, a refusal with neither Success nor Error set, and Error when no
// usable answer came. AcknowledgeAsync retries only the last of them.
Task<Shop::PurchaseIapResult> IapManager::BuyIap(Store::Purchase purchase, std::string saleId) {
  WireBuilder builder;
  // FlatBuffers does not allow a string or vector to be built inside an open table, so the texts
  // come before the pair and the pairs before the request.
  const auto receipt = builder.Text(purchase.Receipt);
  std::vector<flatbuffers::Offset<shop::IAPIdSaleIdPair>> sales;
  if (!saleId.empty()) {
    const auto product = builder.Text(purchase.StoreId), sale = builder.Text(saleId);
    sales.push_back(shop::CreateIAPIdSaleIdPair(builder, product, sale));
  }
  const auto request = shop::CreateBuyIAPRequest(builder, receipt, builder->CreateVector(sales));
  try {
    const auto answer = co_await AskServer<shop::BuyIAPResponse>(std::move(builder), request);
    Shop::PurchaseIapResult result{.Rewards = Shop::ReadRewards(answer->additional_items()),
                                   .UsdAmount = answer->usd_purchased_value(),
                                   .ShowRewardScreen = answer->show_reward_screen(),
                                   .ReceivedFallbackGold = answer->received_fallback_gold()};
    // Wallet and sales are taken over before the refusal is looked at, so they follow the answer
    // even when the receipt is turned down.
    TakeIn(result.Rewards, {}, answer->wallet());
    if (auto* manager = ShopManager::Instance()) manager->UpdateSales(answer->iap_sales());
    const auto refusal = GetString(answer->receipt_redeemed_error());
    result.Success = refusal.empty();
    if (!result.Success) {  // somebody has paid: who looks after the shop has to know, but not the receipt
      Log::Warning("IAP: Purchase not acknowledged: {}", refusal);
      Log::Exception(std::make_exception_ptr(
          UnacknowledgedPurchaseException("Purchase not acknowledged: " + purchase.TransactionId)));
    }
    co_return result;
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const Error& error) {
    Log::Warning("IAP: Purchase not acknowledged: {}", error.Message());
    if (dynamic_cast<const NoAnswerException*>(&error)) ReloadInventory();  // they may have given it
    co_return Shop::PurchaseIapResult{.Error = std::current_exception()};
  }
}

// The user has it: whatever fails here changes nothing any more.
Task<> IapManager::TellOf(Store::Purchase purchase, std::string saleId, Ref<const Shop::IAPSaleV2> sale,
                          Shop::PurchaseIapResult result) {
  ShopTracker::StorePurchase tracked{.Result = result,
                                     .ProductId = purchase.StoreId,
                                     .Receipt = purchase.Receipt,
                                     .Signature = purchase.Signature,
                                     .IsKnownToStore = GetProduct(purchase.StoreId).has_value()};
  const auto* premium = Module::TryGet<IPremiumManager>();
  const bool isSubscriber = premium && premium->IsSubscriptionActiveOrPending();
  if (!saleId.empty()) {
    // Without the sale at hand, what the servers say they gave has to do. Otherwise a subscriber
    // is shown all rewards of the sale, and others only the regular ones.
    const auto rewards = !sale ? result.Rewards : isSubscriber ? sale->AllRewards() : sale->Rewards;
    Signal::Announce(Shop::SalePurchased{rewards, result.ReceivedFallbackGold});
    const auto method = Shop::PaymentMethod::WithProductId(purchase.StoreId);
    ShopTracker::TrackSalePurchase(saleId, method, rewards, result.UsdAmount / 100.0);
    // Summed in 64 bits and only then narrowed, so large amounts saturate instead of wrapping.
    // Rewards of 500 gold, 1200 gold and an item of another type count as 1700.
    int64_t gold = 0;
    for (auto& reward : rewards) gold += reward->Type == GameItemType::Gold ? reward->Amount : 0;
    tracked.Gained = {CurrencyType::Gold, Saturate<int32_t>(static_cast<double>(gold))};
    if (sale) tracked.Sale = ToAnalyticsData(*sale, ShopTracking::IapSaleSource::Other, saleId);
    co_return ShopTracker::TrackPurchase(tracked);
  }

  auto* manager = ShopManager::Instance();
  auto item = manager ? co_await manager->FindIapItem(purchase.StoreId) : nullptr;
  const auto product = GetProduct(purchase.StoreId);
  if (!item && product && product->Id.starts_with(PremiumPass)) item = Shop::IapItem::OfPremiumPass(purchase.StoreId);
  if (item && item->IsSubscription) {
    Signal::Announce(Shop::SubscriptionPurchased{.Iap = item, .ShouldShowRewardScreen = result.ShowRewardScreen});
  } else if (item) {
    auto rewards = item->AllRegularPurchaseRewards();
    const auto isPremium = [&](auto& reward) { return std::ranges::count(item->PremiumRewards, reward) > 0; };
    // The list may hold rewards meant for subscribers; they are taken out so that nobody else is
    // told of goods they did not get. If nothing is left, the reward screen stays closed.
    if (!isSubscriber) std::erase_if(rewards, isPremium);
    Signal::Announce(Shop::IapProductPurchased{rewards, result.ShowRewardScreen && !rewards.empty(), item});
  }
  Signal::Announce(Shop::InAppPurchaseFlowEnded{true, item});
  // Subscriptions, premium passes and products without an item end here and are not tracked by
  // this method.
  if (!item || item->IsSubscription || item->IsPremiumPass) co_return;
  if (item->Reward) tracked.Gained = *item->Reward;
  if (!item->VazizaId.empty()) tracked.ProductId = item->VazizaId;
  ShopTracker::TrackPurchase(tracked);
}

}  // namespace Vaziza
