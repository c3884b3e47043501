/*
 * Buys, opens, gives, recycles, sells and claims for the user, and answers what the market, the
 * user's listings and the inbox hold. The constructor ties the words of each order to a coroutine,
 * which asks the managers how things stand, throws an Error with the reason if the order can't be
 * met, and sends its request only then. Two memories last from one order to the next: `know
 * market` fills _market, without which `buy listing` finds nothing, and claimed gifts fill
 * _opened, from which `exchange` takes. Both are emptied when the session ends.
 */
#include "headless/GoodsOrders.h"

#include <nlohmann/json.hpp>

#include "avatar/Pet.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "headless/ReadAllPages.h"
#include "items/Container.h"
#include "items/GameItemExtensions.h"
#include "items/IContainers.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/ShopAttributes.h"
#include "items/Spending.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "screens/items/ItemInfoPurchaseButtonState.h"
#include "shop/CashShop.h"
#include "shop/DailyRewards.h"
#include "shop/Gacha.h"
#include "shop/GachaButton.h"
#include "shop/IAPSaleV2.h"
#include "shop/IDailyRewards.h"
#include "shop/IGachaManager.h"
#include "shop/IShopCatalogue.h"
#include "shop/IShopManager.h"
#include "shop/ItemCollection.h"
#include "shop/ItemCollectionReward.h"
#include "shop/MarketplaceConfiguration.h"
#include "shop/PaymentCard.h"
#include "shop/Settings.h"
#include "shop/market/MarketplaceManager.h"
#include "social/User.h"
#include "social/inbox/IInboxManager.h"

namespace Vaziza {

// Nothing is deducted here: it only asks the inventory, so that an order fails with the price in
// its message before a request goes out.
void MustPay(const CurrencyCost& cost) {
  if (!Module::Get<IInventoryManager>().CanPay(cost)) throw Error(fmt::format("that costs {} {}", cost.Amount, cost.CurrencyId()));
}

// The inventory has no boxes but those that came since somebody last asked for them.
Task<IInventoryManager::ItemList> ReadBelongings() {
  // The order of steps matters: the inventory has to be loaded before its items are read. Without
  // a connection the boxes are left out. A server's error costs only the boxes, while any other
  // exception goes on to the caller.
  auto& inventory = Module::Get<InventoryManager>();
  co_await inventory.WhenLoaded();
  std::vector<Ref<ContainerItem>> boxes;
  try {
    if (Module::Get<ISession>().IsConnected()) boxes = co_await inventory.FetchContainerItemsAsync();
  } catch (const ServerErrorException& error) {
    Log::Warning("Nobody knows which boxes the user has: {}", error.Message());
  }
  // This is a copy, so the boxes are added to the answer and not to the inventory's own list.
  auto all = *inventory.Items();
  all.insert(all.end(), boxes.begin(), boxes.end());
  co_return all;
}

// Looks twice: first at what the inventory holds already, and only if nothing there fits does it
// ask for the boxes as well. The result is null if the second look fails too, and callers have to
// check for that or use OwnedItem.
Task<Ref<Item>> FindOwnedItem(std::string id, int32_t count, std::function<bool(const Item&)> condition) {
  // A pet fits by its own id or by the id of its stack, anything else by its descriptor. The count
  // must be available in one entry: for a count of 3, two entries with 2 each don't fit. An empty
  // condition lets everything pass.
  const auto isMeant = [&](const Ref<Item>& item) {
    const auto* pet = dynamic_cast<const PetItem*>(item.get());
    const bool isPet = pet && (pet->Id() == id || (pet->Info && pet->Info->StackId == id));
    return (isPet || item->DescriptorId() == id) && item->AvailableCount() >= count && (!condition || condition(*item));
  };
  auto& inventory = Module::Get<InventoryManager>();
  co_await inventory.WhenLoaded();
  const auto known = inventory.Items();
  if (const auto found = std::ranges::find_if(*known, isMeant); found != known->end()) co_return *found;
  const auto all = co_await ReadBelongings();
  const auto found = std::ranges::find_if(all, isMeant);
  co_return found == all.end() ? nullptr : *found;
}

// The same search for callers that can't go on without the item: null becomes an Error that names
// the id, so the result needs no check.
Task<Ref<Item>> OwnedItem(std::string id, int32_t count, std::function<bool(const Item&)> condition) {
  auto item = co_await FindOwnedItem(id, count, std::move(condition));
  if (!item) throw Error(fmt::format("the user has no {} for that", id));
  co_return item;
}

namespace {

// The button on an item's page.
void MustBeForSale(const ItemInfoConfiguration& about, int32_t amount, std::optional<Clock::Utc> lastPurchase = {}) {
  using ButtonState = UI::ItemInfoPurchaseButtonState;
  // The page's own rules decide, for this amount and this moment. Thus an order is refused for the
  // same reasons for which the button would be off, such as a purchase that was made too recently
  // for it.
  const auto button = ButtonState::Of(about, amount, Clock::Current().UtcNow(), lastPurchase);
  // Without a cost there is nothing to buy. The button's title is told as the reason only if the
  // button is off and has one.
  if (!button.Cost) throw Error(button.Enabled || button.Title.empty() ? "that is not for sale" : button.Title);
  // Without a quantity picker only one can be bought at a time, so an amount of 2 is refused even
  // if the user could pay for both.
  const int32_t most = button.EnableQuantityPicker ? ButtonState::MaxAmount(about) : 1;
  if (!button.Enabled || amount > most) throw Error("so many can't be bought now");
  MustPay(*button.Cost);
}

Task<> BuyItem(std::string id, int32_t amount) {
  // The amount goes into the item itself, so what is checked below and what the shop is asked for
  // are the same.
  const auto item = GameItem::Of(co_await LoadDescriptor<ItemDescriptor>(id), {.Count = amount});
  const auto attributes = GetShopAttributes(*item);
  if (!attributes || attributes->Exclude) throw Error("that is not for sale");
  MustBeForSale(ItemInfoConfiguration::ForShop(item), amount);
  if (!co_await Module::Get<IShopManager>().BuyItem(item)) throw Error("the shop gave nothing");
}

// Buys by position: the section within the collection, then the offer within the section.
Task<> BuyOffer(std::string collectionId, size_t section, size_t place, int32_t amount) {
  using enum fbs::networking::socket::shop::BuyItemCollectionOfferCodeType;
  const Ref<const Shop::ItemCollection> collection = co_await Module::Get<IShopCatalogue>().GetItemCollectionAsync(collectionId);
  // A missing collection and a missing offer both end here. This has to come before section and
  // place are used as plain indexes below.
  const auto offer = collection ? collection->FindOffer(section, place) : nullptr;
  if (!offer) throw Error("there is no such offer");
  const int32_t sectionIndex = static_cast<int32_t>(section), offerIndex = static_cast<int32_t>(place);
  const auto offers = Shop::CollectionOfferItem::Of(collection->Sections[section], sectionIndex, collection->SaleType);
  const auto item = std::make_shared<const Shop::CollectionOfferItem>(offers[place]);
  const auto about = ItemInfoConfiguration::ForCollectionItem({item, collection});
  if (!about) throw Error("there is nothing in that offer");
  // Only limited sales look up when this offer was last bought. For others the button is worked
  // out without any such time.
  const bool isLimited = collection->SaleType != fbs::shop::LimitedSaleType::None;
  MustBeForSale(*about, amount,
                isLimited ? Settings::GetLimitedItemPurchaseDateTime(collection->Id, sectionIndex, offerIndex) : std::nullopt);
  const auto bought = co_await Module::Get<IShopManager>().RequestBuyOfferAsync(collection, sectionIndex, offerIndex, amount);
  // Any code but Success and SoldOut is told as a sale that has ended.
  if (bought.Code != Success) throw Error(bought.Code == SoldOut ? "that is sold out" : "that sale has ended");
}

Task<> BuySale(std::string id) {
  auto& shop = Module::Get<IShopManager>();
  const auto sale = co_await shop.GetIapSale(id);
  if (!sale || !sale->HasStarted() || sale->HasEnded()) throw Error("there is no such sale now");
  // Takes the first way to pay that has a cost in some currency or is free. Ways with neither are
  // for real money, and a sale that has only those is refused.
  const auto method = std::ranges::find_if(sale->PaymentMethods, [](auto& each) { return each->Cost || each->IsFree(); });
  if (method == sale->PaymentMethods.end()) throw Error("that sale is for money only");
  // A free method may have no cost, so there may be nothing to check.
  if ((*method)->Cost) MustPay(*(*method)->Cost);
  // Asked last, with no waiting between this and the purchase, so no other order can begin one in
  // between.
  if (shop.PurchaseInProgress()) throw Error("something else is being bought");
  co_await shop.MakePurchase(*method, id);
}

// Several buttons may offer the same number of spins at different costs. The first that is free or
// that the user can pay for is pressed.
Task<> Spin(std::string gachaId, int32_t count) {
  auto& machines = Module::Get<IGachaManager>();
  const auto gacha = co_await machines.GetGachaAsync(gachaId);
  if (!gacha || !gacha->HasStarted()) throw Error("there is no such machine now");
  auto buttons = Shop::GachaButton::ButtonsFor(*gacha);
  std::erase_if(buttons, [&](auto& each) {
    return each.Spins != count || each.Type == Shop::GachaButton::ButtonType::Ad;  // nobody is here to watch films
  });
  if (buttons.empty()) throw Error("there is no button for so many spins");
  const auto payable = std::ranges::find_if(buttons, [](auto& each) {
    return !each.Cost || Module::Get<IInventoryManager>().CanPay(each.Cost->Cost);
  });
  // If none was payable, each button has a cost, since one without would have been chosen. So the
  // first cost can be read, and MustPay throws with it before the end iterator would be used.
  if (payable == buttons.end()) MustPay(buttons.front().Cost->Cost);
  co_await machines.RequestSpinGachaAsync(gachaId, *payable);
}

Task<> SpinWheel() {
  auto& rewards = Module::Get<IDailyRewards>();
  // NextSpin is copied out, as the wheel that was awaited may be gone after this line.
  const auto next = (co_await rewards.GetLuckyWheel())->NextSpin;
  if (!next.IsOpen()) throw Error("the wheel can't be turned yet");
  if (!next.IsFree()) throw Error("the next turn is for a film");
  co_await rewards.SpinLuckyWheel(next.Type);
}

// Gives one copy of a reward back to the machine it belongs to. Four things must hold: the machine
// allows it, the item is among its rewards, the user owns one that is not in use, and its rarity
// is accepted.
Task<> Swap(std::string gachaId, std::string itemId) {
  auto& machines = Module::Get<IGachaManager>();
  const Ref<const Shop::Gacha> gacha = co_await machines.GetGachaAsync(gachaId);
  if (!gacha || !gacha->IsSwappable()) throw Error("nothing of that machine can be exchanged");
  const auto rarities = co_await machines.GetSwappableRarities(gacha->SwapRewardsId);
  // Some rewards have no item, which is why that is checked before the id.
  const auto isReward = [&](const Shop::GachaReward& reward) { return reward.Item && reward.Item->Id == itemId; };
  if (!std::ranges::any_of(gacha->Rewards, isReward)) throw Error("that is no reward of that machine");
  const Ref<const GameItem> given = (co_await OwnedItem(itemId))->ToGameItem(1);
  if (!IsSwappableInGacha(*given, rarities)) throw Error("that can't be exchanged");
  co_await machines.SwapGachaRewardsAsync(gacha->SwapRewardsId, gachaId, {given});
}

// Given to the search as its condition, so that something else with the same id isn't taken for
// the box.
bool IsBox(const Item& item) { return item.Type() == ItemType::Container; }

Task<> Open(std::string id) {
  const Ref<const GameItem> box = (co_await OwnedItem(id, 1, IsBox))->ToGameItem(1);
  // A gift box needs somebody who receives it: Give passes that user along, while this order has
  // none to pass.
  if (IsGift(*box)) throw Error("that is for somebody else");
  co_await Module::Get<IContainers>().UseContainerAsync(box);
}

// Where one picks a gift for somebody: the servers may tell of them nowhere else.
Task<Ref<Item>> FindGiftBox(std::string id) {
  // Collects the ids that have been seen, to notice when a page brings nothing new.
  std::set<std::string> known;
  for (int page = 0;; ++page) {
    const auto more = co_await Module::Get<IShopCatalogue>().GetGiftPage(page);
    const auto before = known.size();
    for (auto& item : more.Items) {
      if (item->DescriptorId() == id) co_return item;
      known.insert(item->DescriptorId());
    }
    // If page 0 brings A and B and page 1 brings A and B again, the set still has 2 ids and the
    // search ends, whatever HasMore says. An empty page ends it in the same way. Without this the
    // loop might go on for ever.
    if (!more.HasMore || known.size() == before) break;  // some lists begin anew with each page
  }
  co_return nullptr;
}

Task<> Give(std::string userId, std::string id) {
  if (User::Local()->Id == userId) throw Error("nobody gives themselves anything");
  // What the user owns comes first, and the gift pages are only read if there is none. Either way
  // the box has to pass the same gift check below.
  auto owned = co_await FindOwnedItem(id, 1, IsBox);
  if (!owned) owned = co_await FindGiftBox(id);
  if (!owned) throw Error(fmt::format("the user has no {} for that", id));
  const Ref<const GameItem> box = owned->ToGameItem(1);
  if (!IsGift(*box)) throw Error("only gift boxes can be given");
  co_await Module::Get<IContainers>().UseContainerAsync(box, userId);
}

Task<> Recycle(std::string id, int32_t amount) {
  // The condition is part of the search, so an entry that can't be recycled is passed over for
  // another with the same id that can.
  const auto owned = co_await OwnedItem(id, amount, [](auto& item) { return item.IsRecyclable(); });
  const Ref<const GameItem> item = owned->ToGameItem(amount);
  co_await Module::Get<IShopManager>().SellItems({item});
  // Announced only after the sale went through: if SellItems throws, nobody is told that the item
  // is gone.
  Signal::Announce(Signals::ItemDeleted{item});
}

// --- The marketplace

using Shop::MyListing;
using MyListings = std::vector<Ref<const MyListing>>;

// Listings of every state are read, for the callers look at the state themselves: expired ones can
// be listed again, uncollected ones claimed. Pages go by number here, so the string is ignored;
// ReadGifts does it the other way round.
Task<MyListings> ReadMyListings() {
  return ReadAllPages<const MyListing>([](std::string, int page) -> Task<Page<const MyListing>> {
    using enum MarketplaceManager::MyListingFilter;
    auto more = co_await Module::Get<MarketplaceManager>().GetMyListingsAsync(All, "", uint8_t(page));
    co_return PageOf(std::move(more.Listings), more.HasMore);
  });
}

Task<std::vector<Ref<const Shop::MarketplaceListing>>> ReadListings(Shop::MarketplaceItem item) {
  using Listing = const Shop::MarketplaceListing;
  // The item is moved into the lambda because this function is no coroutine: it returns the task
  // at once, and its own parameter may be gone while pages are still being read.
  return ReadAllPages<Listing>([item = std::move(item)](std::string, int page) -> Task<Page<Listing>> {
    auto more = co_await Module::Get<MarketplaceManager>().GetListingsAsync(item, uint8_t(page));
    co_return PageOf(std::move(more.Listings), more.HasMore);
  });
}

// Gives null if there is no such listing, which IsUncollected takes as a plain no.
Ref<const MyListing> Find(const MyListings& listings, const std::string& id) {
  const auto found = std::ranges::find(listings, id, [](auto& listing) { return listing->Id; });
  return found == listings.end() ? nullptr : *found;
}

// Servers need not have any limits: they may refuse a price themselves.
Task<Ref<const Shop::MarketplaceConfiguration>> FindPriceLimits() {
  // Shared by this coroutine and the one started below, so it lives as long as either needs it.
  struct Search {
    Ref<const Shop::MarketplaceConfiguration> found;
    bool isOver = false;
  };
  const auto search = std::make_shared<Search>();
  Async::Run([search]() -> Task<> {
    // The connection ends with the coroutine, whether the request succeeded or threw. So the wait
    // below comes to an end in both cases, and `found` stays null after a failure.
    const Connection end([search] { search->isOver = true; });
    // The search is handed over as a parameter, which the coroutine keeps in its own frame. A
    // capture would live in the lambda, and that is a temporary.
    co_await InBackground("sell", [](Ref<Search> search) -> Task<> {
      search->found = co_await Module::Get<MarketplaceManager>().GetConfigurationAsync();
    }(search));
  });
  co_await WaitFor([search] { return search->isOver; });
  co_return search->found;
}

// `what` is either the id of an item the user owns or the id of one of their expired listings,
// which is then put up again. An owned item wins, and the listings are only read if there is none.
Task<> Sell(std::string what, int32_t price) {
  auto& market = Module::Get<MarketplaceManager>();
  const auto configuration = co_await FindPriceLimits();
  const auto owned = co_await FindOwnedItem(what, 1, CanBeGivenAway);
  const auto expired = owned ? nullptr : Find(co_await ReadMyListings(), what);
  if (!owned && !expired) throw Error(fmt::format("the user has no {} for that", what));
  if (expired && expired->Status != Shop::MyListingStatus::Expired) throw Error("that is listed already");
  // An expired listing still carries its item, so the inventory isn't needed for it.
  const Ref<const GameItem> item = owned ? owned->ToGameItem(1) : expired->Item;
  // Without a configuration the limits are default ones. A limit that names no gold price isn't
  // checked at all.
  const auto limits = configuration ? configuration->ConstraintsFor(item->Rarity) : Shop::ListingPriceConstraints();
  const auto least = Shop::FirstGoldPrice(limits.MinPrices), most = Shop::FirstGoldPrice(limits.MaxPrices);
  // Both ends are allowed: with limits of 100 and 500, the prices 100 and 500 pass while 99 and
  // 501 are refused.
  if ((least && price < least->Amount) || (most && price > most->Amount)) throw Error("nobody may ask that price for it");
  // The id of the expired listing goes along if that is what is put up again; a new listing has an
  // empty one.
  co_await market.CreateListingAsync(item, {CurrencyCost::CurrencyType::Gold, price}, expired ? expired->Id : "");
}

// Null is allowed and means no, so the result of Find can be passed on unchecked.
bool IsUncollected(const Ref<const MyListing>& listing) {
  return listing && listing->Status == Shop::MyListingStatus::Uncollected;
}

// Servers need not answer what came back, or how much was earned.
Task<> TakeBack(std::string listingId) {
  using enum Shop::MyListingStatus;
  // Sold covers both states after a sale, whether or not the gold has been fetched.
  const auto isSold = [](auto& listing) { return listing->Status == Uncollected || listing->Status == Collected; };
  const auto listing = Find(co_await ReadMyListings(), listingId);
  if (!listing) throw Error("there is no such listing");
  if (isSold(listing)) throw Error("that is sold");
  if (co_await Module::Get<MarketplaceManager>().RemoveListingAsync(listingId)) co_return;
  // An answer of false proves nothing, so the listings are read again: if this one is gone, it was
  // taken back after all. If it is still there, the order fails.
  if (Find(co_await ReadMyListings(), listingId)) throw Error("that is sold");
}

Task<> ClaimListing(std::string listingId) {
  if (!IsUncollected(Find(co_await ReadMyListings(), listingId))) throw Error("there is nothing to claim");
  if (co_await Module::Get<MarketplaceManager>().CollectGoldFromListingAsync(listingId)) co_return;
  // As in TakeBack, the state decides when the answer was false: a listing that is no longer
  // uncollected has been claimed.
  if (IsUncollected(Find(co_await ReadMyListings(), listingId))) throw Error("that can't be claimed now");
}

Task<> ClaimListings() {
  if (!std::ranges::any_of(co_await ReadMyListings(), IsUncollected)) throw Error("there is nothing to claim");
  if (co_await Module::Get<MarketplaceManager>().CollectAllGoldAsync()) co_return;
  // One listing that is still uncollected is enough to make the order fail, even if others were
  // paid out.
  if (std::ranges::any_of(co_await ReadMyListings(), IsUncollected)) throw Error("that can't be claimed now");
}

// --- What waits to be claimed

Task<> ClaimCard(std::string id) {
  const auto shop = co_await Module::Get<IShopManager>().GetCashShop();
  const auto card = shop ? shop->PaymentCard : nullptr;
  // Either of the card's two ids will do. UserState is read only after IsOwned has said yes, and
  // the checks below rely on that too.
  const bool isMeant = card && card->IsOwned() && (card->VazizaId == id || card->UserState->CardId == id);
  if (!isMeant) throw Error("the user has no such card");
  if (!card->UserState->IsClaimable()) throw Error("that card has nothing for today");
  // Whichever id was given, the request names the card by CardId.
  co_await Module::Get<IShopManager>().ClaimPaymentCardAsync(card->UserState->CardId);
}

Task<> ClaimDaily(size_t place) {
  const auto list = co_await Module::Get<IDailyRewards>().GetDailyVideoRewardList();
  // Places count from 0 in this list: with 3 gifts, 0 to 2 are found and 3 is refused. The check
  // must come before the list is indexed.
  if (place >= list->Rewards.size()) throw Error("there is no such gift today");
  const auto& reward = list->Rewards[place];
  if (reward->IsClaimed) throw Error("that has been claimed");
  if (!reward->IsFree) throw Error("that is for a film");
  if (!co_await Module::Get<IDailyRewards>().ClaimDailyVideoReward(reward)) throw Error("that can't be claimed now");
}

Task<> ClaimBox(std::string gachaId) {
  const auto gacha = co_await Module::Get<IGachaManager>().GetGachaAsync(gachaId);
  // A machine that doesn't exist and one with nothing unseen end in the same error.
  const auto unseen = gacha ? gacha->UnseenBlindboxRewards() : Shop::GachaItems();
  if (unseen.empty()) throw Error("there is nothing to look at");
  co_await Module::Get<IGachaManager>().OpenBlindboxGachaRewardsAsync(gachaId, {unseen.begin(), unseen.end()});
}

Task<std::vector<Ref<const Inbox::Gift>>> ReadGifts() {
  using Inbox::Gift;
  auto all = co_await ReadAllPages<const Gift>([](std::string last, int) -> Task<Page<const Gift>> {
    auto page = co_await Module::Get<Inbox::IGifts>().GetGiftsAsync(std::move(last), true);
    co_return PageOf(std::move(page.Gifts), !page.IsEnd);
  });
  // Redeemed gifts are dropped, so they are neither told nor claimed a second time.
  std::erase_if(all, [](auto& gift) { return gift->IsRedeemed; });
  co_return all;
}

OrderedJson Write(const GameItem& item) { return {{"item", item.Id}, {"count", item.Amount}}; }

}  // namespace

GoodsOrders::GoodsOrders(Changes& turns) : OrdersInTurn(turns) {
  AddShop();
  AddLuck();
  AddMarket();
  AddGifts();
  // What was seen or opened counts only for the session in which it happened. Orders that are
  // waiting at that moment may find both empty when they go on, which `buy listing` and Exchange
  // allow for.
  _listening = Signal::AddListener<Signals::SessionEnd>([this](auto&) {
    _market.clear();
    _opened.clear();
  });
}

// The numbers are positions among the words after the order's name: `buy offer` takes the
// collection, section, place and amount in that order. The words are handed over by value, so the
// coroutines own them while they wait.
void GoodsOrders::AddShop() {
  Do("buy item", [](auto words) { return BuyItem(words.Given(0), words.Amount(1)); });
  Do("buy offer", [](auto words) {
    return BuyOffer(words.Given(0), words.Place(1), words.Place(2), words.Amount(3));
  });
  Do("buy sale", [](auto words) { return BuySale(words.Given(0)); });
  Do("open", [](auto words) { return Open(words.Given(0)); });
  Do("give", [](auto words) { return Give(words.Given(0), words.Given(1)); });
  Do("recycle", [](auto words) { return Recycle(words.Given(0), words.Amount(1)); });
  Do("claim card", [](auto words) { return ClaimCard(words.Given(0)); });
  Do("claim daily", [](auto words) { return ClaimDaily(words.Place(0)); });
}

void GoodsOrders::AddLuck() {
  Do("spin", [](auto words) { return Spin(words.Given(0), words.Amount(1)); });
  Do("spin wheel", [](auto) { return SpinWheel(); });
  Do("swap", [](auto words) { return Swap(words.Given(0), words.Given(1)); });
  Do("claim box", [](auto words) { return ClaimBox(words.Given(0)); });
}

void GoodsOrders::AddMarket() {
  Do("buy listing", [this](auto words) -> Task<> {
    const auto found = _market.find(words.Given(0));
    if (found == _market.end()) throw Error("nobody has seen such a listing");
    // A reference of its own keeps the listing alive if _market is emptied or changed during the
    // purchase.
    const auto listing = found->second;
    // The price is the one that was seen last; nothing is asked again before the purchase.
    MustPay(listing->Price);
    if (!co_await Module::Get<MarketplaceManager>().BuyListingAsync(listing)) throw Error("somebody else was faster");
  });
  Do("sell", [](auto words) { return Sell(words.Given(0), words.Amount(1)); });
  Do("take-back", [](auto words) { return TakeBack(words.Given(0)); });
  Do("claim listing", [](auto words) { return ClaimListing(words.Given(0)); });
  Do("claim listings", [](auto) { return ClaimListings(); });
  Ask("know market", [this](auto words) { return KnowMarket(words.Given(0)); });  // `buy listing` may come right after it
  Answer("know listings", {OrderScope::Account}, [](std::string) { return KnowListings(); });
}

Task<std::string> GoodsOrders::KnowMarket(std::string itemId) {
  const auto item = GameItem::Of(co_await LoadDescriptor<ItemDescriptor>(itemId), {});
  auto all = OrderedJson::array();
  // Numbered copies are only looked for if the plain search told of nothing. The user's own
  // listings don't count: if they are all that the first round finds, the second still runs.
  for (const bool isNumbered : {false, true}) {  // copies of an edition are listed each by itself
    const auto wanted = Shop::MarketplaceItem::Of(item, isNumbered);
    for (auto& listing : co_await ReadListings(wanted)) {
      // Own listings are neither told nor remembered, so they can't be bought by their id.
      if (listing->Seller && listing->Seller->IsLocal()) continue;
      // A listing seen again replaces the older one, and with it the price. Those from earlier
      // questions about other items stay.
      _market.insert_or_assign(listing->Id, listing);
      all.push_back({{"id", listing->Id},
                     {"item", listing->Item ? listing->Item->Id : itemId},
                     {"price", listing->Price.Amount}});
    }
    if (!all.empty()) break;
  }
  co_return TellInOrder(all);
}

// Tells of listings in every state, so sold and expired ones appear too, each with its state by
// name.
Task<std::string> GoodsOrders::KnowListings() {
  auto all = OrderedJson::array();
  for (auto& listing : co_await ReadMyListings()) {
    all.push_back({{"id", listing->Id},
                   {"item", listing->Item ? listing->Item->Id : ""},
                   {"price", listing->Price.Amount},
                   {"state", fbs::shop::EnumNameMyListingStatus(listing->Status)}});
  }
  co_return TellInOrder(all);
}

// --- Gifts

void GoodsOrders::AddGifts() {
  Do("claim gift", [this](auto words) { return ClaimGift(words.Given(0)); });
  Do("claim gifts", [this](auto) -> Task<> {
    const auto redeemed = co_await Module::Get<Inbox::IGifts>().RedeemAllGiftsAsync();
    if (redeemed.RedeemedGifts.empty()) throw Error("there is nothing to claim");
    // Appended, so that gifts opened earlier can still be exchanged.
    _opened.insert(_opened.end(), redeemed.GiftablesMap.begin(), redeemed.GiftablesMap.end());
  });
  Do("exchange", [this](auto words) { return Exchange(words.Given(0), words.Given(1)); });
  Answer("know gifts", {OrderScope::Account}, [](std::string) -> Task<std::string> {
    auto all = OrderedJson::array();
    for (auto& gift : co_await ReadGifts()) {
      auto items = OrderedJson::array();
      for (auto& item : gift->Rewards) items.push_back(Write(*item));
      // A gift without a sender is told with an empty user.
      all.push_back({{"id", gift->Id}, {"user", gift->Sender ? gift->Sender->Id : ""}, {"items", items}});
    }
    co_return TellInOrder(all);
  });
}

Task<> GoodsOrders::ClaimGift(std::string giftId) {
  // The gift is fetched before it is redeemed, because ReadGifts leaves out redeemed ones and
  // IsGiftable is still asked of it afterwards.
  const auto gifts = co_await ReadGifts();
  const auto gift = std::ranges::find(gifts, giftId, [](auto& each) { return each->Id; });
  if (gift == gifts.end()) throw Error("there is no such gift");
  const auto rewards = co_await Module::Get<Inbox::IGifts>().RedeemGiftAsync(giftId);
  // Only what comes out of giftable gifts is remembered; the rest can't be found by Exchange.
  if ((*gift)->IsGiftable()) _opened.emplace_back(giftId, rewards);
}

// Exchanges one copy of one item out of a gift that was opened in this session, then lowers what
// is remembered, so that no more can be exchanged than came out.
Task<> GoodsOrders::Exchange(std::string giftId, std::string itemId) {
  const auto gift = std::ranges::find(_opened, giftId, [](auto& each) { return each.first; });
  if (gift == _opened.end()) throw Error("no such gift has been opened");
  const auto item = std::ranges::find(gift->second, itemId, [](auto& each) { return each->Id; });
  if (item == gift->second.end() || (*item)->Amount < 1 || !(*item)->IsExchangeable()) throw Error("that can't be exchanged");
  co_await Module::Get<Inbox::IGifts>().ExchangeGiftsAsync({{giftId, {(*item)->WithAmount(1)}}});
  // Searched anew, because the list may have been emptied or have grown during the wait, and the
  // iterators from above would no longer hold. If the gift is gone, there is nothing left to
  // lower.
  const auto now = std::ranges::find(_opened, giftId, [](auto& each) { return each.first; });
  if (now == _opened.end()) co_return;
  for (auto& each : now->second) {
    // The entry is replaced by one with a smaller amount. From 3 it goes to 2; from 1 it goes to 0
    // and is removed below.
    if (each->Id == itemId) each = each->WithAmount(each->Amount - 1);
  }
  std::erase_if(now->second, [](auto& each) { return each->Amount < 1; });
}

}  // namespace Vaziza
