/*
 * Shows the pages of the shop with fixed contents and without servers. GalleryShop loads
 * SampleShop, one module that answers for eight interfaces, and then puts the page that was asked
 * for into a navigation controller. The module has to be loaded before a page is made, because
 * MakePage itself looks up services through Module::Get. The answers are built anew at most calls
 * and mostly ignore their arguments; what the module remembers between calls is the purchase that
 * was begun last and the one sale made at its start.
 */
#include "core/Async.h"
#include "core/Dates.h"
#include "core/ModuleLoader.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "screens/cash/UICashShop.h"
#include "screens/cash/UICashShopVault.h"
#include "screens/cash/UILuckyWheel.h"
#include "screens/cash/UIPremiumOverview.h"
#include "screens/cash/UISubscriptionPlans.h"
#include "screens/shop/UISavedItems.h"
#include "screens/shop/UIShop.h"
#include "screens/shop/UIShopFreeOffer.h"
#include "screens/shop/UIShopOffers.h"
#include "screens/shop/UITabbedShop.h"
#include "shop/CashShop.h"
#include "shop/DailyRewards.h"
#include "shop/Gacha.h"
#include "shop/IAPSaleV2.h"
#include "shop/IDailyRewards.h"
#include "shop/IIapManager.h"
#include "shop/IPremiumManager.h"
#include "shop/IShopCatalogue.h"
#include "shop/IShopManager.h"
#include "shop/ItemCollection.h"
#include "shop/ItemCollectionReward.h"
#include "shop/MarketplaceConfiguration.h"
#include "shop/Offerwalls.h"
#include "shop/PaymentCard.h"
#include "shop/PurchaseSignals.h"
#include "shop/ShopPage.h"
#include "shop/Subscription.h"
#include "shop/Wishlist.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

namespace {

using Kind = Shop::PaymentMethod::Kind;
using Rarity = ItemRarity;

// The name serves as the id too, so samples that must differ need different names, as "Hat 0" and
// "Hat 1". Everything made here is furniture by type, whatever it is called.
Ref<const GameItem> Thing(std::string name, Rarity rarity, int32_t amount = 1) {
  return std::make_shared<GameItem>(
      GameItem{.Id = name, .Type = GameItemType::Furniture, .Amount = amount, .Text = name, .Rarity = rarity});
}
// Gold as an item, for lists of rewards; GoldCost below gives it as a price. FindCurrency has to
// know gold, since its result is dereferenced here.
Ref<const GameItem> Gold(int32_t amount) { return GameItem::Of(*FindCurrency({CurrencyCost::CurrencyType::Gold, amount})); }
CurrencyCost GoldCost(int32_t amount) { return {CurrencyCost::CurrencyType::Gold, amount}; }
// A method for the store carries a product id, while one for the web carries its price in cents:
// 449 is $4.49.
Ref<const Shop::PaymentMethod> Store(std::string product) {
  return std::make_shared<const Shop::PaymentMethod>(Shop::PaymentMethod::WithProductId(std::move(product)));
}
Ref<const Shop::PaymentMethod> Web(int cents) {
  return std::make_shared<const Shop::PaymentMethod>(Shop::PaymentMethod{.MethodType = Kind::PaymentMethodWeb, .WebUsdPrice = cents});
}

// All that the shop's pages ask, answered at once.
class SampleShop final : public ModuleOf<SampleShop, IShopCatalogue, IShopManager, IIapManager, IPremiumManager,
                                         IDailyRewards, IOfferwallManager, IWishlist, IInventoryManager> {
 public:
  // --- What there is
  Task<Ref<const Shop::ShopFeatures>> GetShopFeaturesAsync() override {
    // Wheel and daily videos are both switched on, and the marketplace gets a default
    // configuration instead of null.
    co_return std::make_shared<const Shop::ShopFeatures>(Shop::ShopFeatures{
        .LuckyWheelEnabled = true, .DailyVideosEnabled = true, .ConceptsUrl = "vaziza://shop", .IdeasUrl = "vaziza://shop",
        .Marketplace = std::make_shared<const Shop::MarketplaceConfiguration>()});
  }
  Task<Ref<const Shop::TokenShop>> GetTokenShopAsync() override { co_return nullptr; }
  Task<Ref<Shop::ShopPage>> GetShopPageAsync(Page page) override {
    using fbs::shop::ShopPageLinkCategory, fbs::shop::ShopPageLinkStyle;
    // Taken once, so the times of all the links are measured from the same moment.
    const auto now = Clock::Current().UtcNow();
    // Both times are seconds from now, and a negative start has already passed. With 8049 a link
    // opens in 2 hours, 14 minutes and 9 seconds.
    const auto link = [&](std::string title, int startsIn, int expiresIn, bool isBig) {
      return std::make_shared<Shop::ShopPageLink>(Shop::ShopPageLink{
          .LinkId = title, .Title = title, .Category = ShopPageLinkCategory::ItemCollection,
          .Style = isBig ? ShopPageLinkStyle::Big : ShopPageLinkStyle::Small, .BackgroundColor = Color(0.3f, 0.2f, 0.5f, 1),
          .StartsAt = now + std::chrono::seconds(startsIn), .ExpiresAt = now + std::chrono::seconds(expiresIn)});
    };
    auto result = std::make_shared<Shop::ShopPage>(Shop::ShopPage{.PageId = page});
    // Two big links and two small ones: the first is open for almost two days more (172000
    // seconds), the second is still to come, the third ends in two and a half hours, and the last
    // has a very long title and 15 minutes left.
    result->Links = {link("The Midnight Ball", -5, 172000, true), link("Marshmallow Night", 8049, 90000, true),
                     link("Lemonade Beach", -5, 9000, false),
                     link("The Lemon Garden Behind the House Where Nobody Ever Counted the Lemons", -5, 900, false)};
    result->Links[0]->Badges = {Shop::ShopBadge::New, Shop::ShopBadge::Event};
    // The third link is the limited one, with a price, three pieces left and an emphasized timer.
    // The indexes below depend on the order of the list above.
    result->Links[2]->Cost = GoldCost(450);
    result->Links[2]->SaleType = fbs::shop::LimitedSaleType::LimitedStockItem;
    result->Links[2]->Stock = 3;
    result->Links[2]->TimerEmphasis = true;
    // The largest amount that int32_t can hold, and so the longest price that a link can be given
    // here.
    result->Links[3]->Cost = GoldCost(2147483647);
    const auto entry = std::make_shared<const Shop::ShopPageOfferEntry>();
    result->Offers = {std::make_shared<Shop::ShopPageOffer>()};
    // The same entry three times. It is const, so sharing one object does no harm.
    result->Offers[0]->Entries = {entry, entry, entry};
    // The storefront has no tabs of items; each other page gets these three.
    if (page != Page::Storefront) result->ItemTabs = {{"hats", "Hats"}, {"hair", "Hair"}, {"shoes", "Footwear"}};
    co_return result;
  }
  Task<std::vector<Ref<Shop::ShopItemEntry>>> GetShopItemTabAsync(Page, std::string) override {
    std::vector<Ref<Shop::ShopItemEntry>> entries;
    // Page and tab are ignored, so every tab holds the same thousand hats, enough for a long
    // scroll.
    for (int i = 0; i < 1000; ++i) {
      entries.push_back(std::make_shared<Shop::ShopItemEntry>());
      // The rarities go round from 1 to 6: hat 5 has 6, and hat 6 begins again with 1. The value 0
      // does not occur.
      entries.back()->Item = Thing(fmt::format("Hat {}", i), Rarity(1 + i % 6));
    }
    co_return entries;
  }
  Task<Shop::ShopPageOfferDetails> FetchShopOfferDetails(Page, std::string) override { co_return {}; }
  Task<Ref<Shop::ItemCollection>> GetItemCollectionAsync(std::string) override {
    // Every id gets this collection. It expires 47 hours after the call, so asking again moves the
    // end.
    auto collection = std::make_shared<Shop::ItemCollection>(Shop::ItemCollection{
        .Id = "ball", .Title = "The Midnight Ball", .Explanation = "Everybody came dressed as somebody else.",
        .BackgroundColor = Color(0.3f, 0.2f, 0.5f, 1), .ExpirationTime = Clock::Current().UtcNow() + std::chrono::hours(47),
        .SaleType = fbs::shop::LimitedSaleType::LimitedStockItem});
    for (auto title : {"For the head", "For the rest"}) {
      Shop::ItemCollectionSection section{.Title = title, .Description = "Worn once."};
      for (int i = 0; i < 7; ++i) {
        // Price and stock run against each other: the first offer costs 2400 with none remaining,
        // the last 600 with six. Both sections repeat the same names, and so the same item ids.
        auto offer = std::make_shared<Shop::ItemCollectionSectionOffer>();
        offer->Rewards = {Thing(fmt::format("Night Queen {}", i), Rarity(1 + i % 6))};
        offer->Cost = GoldCost(2400 - i * 300);
        offer->LimitedStockRemaining = uint32_t(i);
        section.Offers.push_back(offer);
      }
      collection->Sections.push_back(section);
    }
    co_return collection;
  }
  Task<> SetDropNotificationAsync(Ref<Shop::ShopPageLink> link, bool enable) override {
    // Changes the very link that the caller holds, so its page can see the new state at once. The
    // next GetShopPageAsync builds new links, and the mark is gone.
    link->IsNotificationSet = enable;
    co_return;
  }
  Task<Links> GetCurrenciesShopLinks(std::vector<CurrencyCost>) override { co_return {}; }
  Task<Shop::GiftPage> GetGiftPage(int) override { co_return {}; }
  // There is no co_return here, so this is a plain function and no coroutine: the error is thrown
  // at the call itself, not when a task is awaited.
  Task<ItemDetails> GetItemDetailsAsync(Ref<const GameItem>) override { throw Error("none"); }
  Task<IShopCatalogue::Items> SearchItemsAsync(std::string, int) override { co_return {}; }

  // --- The till
  Ref<const Shop::Purchase> PurchaseInProgress() const override { return purchase; }
  Task<> MakePurchase(Ref<const Shop::PaymentMethod> method, std::string saleId, Drop, std::string) override {
    // Stored before the signal goes out, so a listener that asks PurchaseInProgress gets the same
    // purchase. Nothing in this class ends it: it stays in progress until another one replaces it.
    purchase = std::make_shared<const Shop::Purchase>(Shop::Purchase{method, saleId});
    Signal::Dispatch(Shop::PurchaseInProgress{purchase});
    co_return;
  }
  void UpgradeSubscription(std::string, Ref<const Shop::IapItem>) override {}
  const std::vector<Ref<Shop::IAPSaleV2>>& Sales() const override { return sales; }
  Task<Ref<const Shop::CashShop>> GetCashShop() override {
    auto shop = std::make_shared<Shop::CashShop>();
    // The product is its price written as text, and GetProduct turns "4.99" into "$4.99". Members
    // get a tenth on top by integer division: 280 for a pack of 2800.
    const auto pack = [](int32_t gold, std::string product, Ref<const Shop::PaymentMethod> first) {
      auto item = std::make_shared<Shop::IapItem>();
      item->ProductId = product;
      item->IconUrl = "addressables://Gold";
      item->Reward = GoldCost(gold);
      item->PremiumRewards = {Gold(gold / 10)};
      item->StoreMethod = Store(product);
      // The list is made with both methods, and an empty first one is taken out again. The pack of
      // 2800 can be paid on the web or in the store, the pack of 500 only in the store.
      item->PaymentMethods = {first, item->StoreMethod};
      if (!first) item->PaymentMethods.erase(item->PaymentMethods.begin());
      return item;
    };
    // Where there is a web price, it is below that of the store: 449 cents against 4.99, and 899
    // against 9.99.
    shop->IapItems = {pack(500, "0.99", nullptr),    pack(2800, "4.99", Web(449)),   pack(6000, "9.99", Web(899)),
                      pack(13000, "19.99", nullptr), pack(35000, "49.99", nullptr), pack(75000, "99.99", nullptr)};
    shop->SubscriptionItems = {pack(1500, "2.99", nullptr), pack(6000, "9.99", nullptr), pack(15000, "19.99", nullptr)};
    // The bars cost five percent more than the gold they are named for: 525 for 500, and 1050 for
    // 1,000.
    shop->GoldBarOffers = {{Thing("Gold bar, 500", Rarity::Legendary), GoldCost(525), "addressables://Gold"},
                           {Thing("Gold bar, 1,000", Rarity::Legendary), GoldCost(1050), "addressables://Gold"}};
    // Thirty days at 50 gold make 1500, and with the fixed 500 the card comes to 2000. Its store
    // id is again a price, so GetProduct can answer for it.
    shop->PaymentCard = std::make_shared<Shop::PaymentCard>(Shop::PaymentCard{
        .StoreId = "2.99", .DurationDays = 30, .FixedRewards = {Gold(500)}, .DailyRewards = {Gold(50)}, .Title = "Gold card",
        .ImageUrl = "addressables://Gold", .BadgeText = "x4"});
    co_return shop;
  }
  // Relies on the constructor having filled the list, since front() needs at least one sale.
  Task<Ref<Shop::IAPSaleV2>> GetIapSale(std::string) override { co_return sales.front(); }
  Task<Shop::ClaimPaymentCardResult> ClaimPaymentCardAsync(std::string) override { co_return {}; }
  Task<> LogSaleImpression(ShopTracking::SaleAnalyticsData) override { co_return; }
  void ReportPurchaseButtonTap(const Shop::PaymentMethod&) override {}
  // Hands back what was asked for: nothing is paid, and the balance in Find stays as it is.
  Task<Ref<const GameItem>> BuyItem(Ref<const GameItem> item) override { co_return item; }
  Task<Shop::BoughtOffer> RequestBuyOfferAsync(Ref<const Shop::ItemCollection>, int, int, int) override { co_return {}; }
  Task<std::string> SellItems(IShopManager::Items) override { co_return ""; }
  Task<> SellGoldBars(IShopManager::Items) override { co_return; }

  // The store reports that it is ready from the start, so no page has to wait for it.
  bool IsStoreInitialized() const override { return true; }
  const std::vector<Product>& GetAllProducts() const override { return products; }
  std::optional<Product> GetProduct(std::string_view id) const override {
    // A product is made up for any id but the empty one, though the list of all products is empty.
    // "9.99" gives the text "$9.99" and the price 9.99; an id that is no number gets the price 0.
    if (id.empty()) return std::nullopt;
    return Product{.Id = std::string(id), .StoreId = std::string(id), .PriceText = fmt::format("${}", id), .Price = Parse<double>(id).value_or(0)};
  }
  std::optional<Product> FindActiveSubscriptionInfo() const override { return std::nullopt; }
  // Both calls to the store refuse by returning false, so no real purchase can begin here.
  bool PurchaseProduct(const std::string&, const std::string&, const std::string&) override { return false; }
  bool UpgradeSubscription(const std::string&, const std::string&) override { return false; }

  // --- Members
  bool IsSubscriptionActiveOrPending() const override { return false; }
  bool HasFeature(fbs::shop::AnySubscriptionFeature) const override { return false; }
  std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const override { return {}; }
  Ref<const Vaziza::ActiveSubscriptionInfo> ActiveSubscriptionInfo() const override { return nullptr; }
  Task<Ref<const Vaziza::ActiveSubscriptionInfo>> GetAndCacheActiveSubscriptionAsync() override { co_return nullptr; }
  // What a membership would bring is listed all the same, and alike for every id.
  Task<Ref<const SubscriptionFeatures>> GetSubscriptionFeaturesAsync(std::string) override {
    co_return std::make_shared<const SubscriptionFeatures>(SubscriptionFeatures{
        .FeatureInfos = {{"addressables://Gold", "Gold every month", "From 1,500, as much as you choose"},
                         {"addressables://Gold", "The Vaziza+ badge", "On your profile, if you like"},
                         {"addressables://Gold", "More gold with every pack", "A tenth on top"}}});
  }

  // --- Every day
  Task<Ref<Shop::LuckyWheel>> GetLuckyWheel() override {
    auto wheel = std::make_shared<Shop::LuckyWheel>();
    // Eight rewards that rise in steps of 20, from 20 to 160 gold.
    for (int i = 0; i < 8; ++i) wheel->Rewards.push_back(Gold(20 * (i + 1)));
    // While isWheelOpen is false the next spin lies 90 seconds ahead of each call, so asking again
    // starts the wait anew. With true the wheel could be spun at once.
    wheel->NextSpin.Time = Clock::Current().UtcNow() + std::chrono::seconds(isWheelOpen ? 0 : 90);
    co_return wheel;
  }
  Task<Shop::LuckyWheelSpinResult> SpinLuckyWheel(fbs::shop::LuckyWheelSpinType) override { co_return {}; }
  Task<Ref<Shop::DailyVideoRewardList>> GetDailyVideoRewardList() override {
    auto list = std::make_shared<Shop::DailyVideoRewardList>();
    for (int i = 0; i < 7; ++i) {
      // The seven days show each state: 0 and 1 are claimed, 2 is free, and the rest are neither.
      // The gold rises from 20 to 80.
      list->Rewards.push_back(std::make_shared<Shop::DailyVideoReward>(
          Shop::DailyVideoReward{.Item = Gold(20 + i * 10), .IsFree = i == 2, .IsClaimed = i < 2, .Index = i}));
    }
    co_return list;
  }
  Task<bool> ClaimDailyVideoReward(Ref<Shop::DailyVideoReward>) override { co_return false; }
  const Offerwalls& SupportedOfferwalls() const override { return offerwalls; }
  bool AreOfferwallsLoaded() const override { return true; }
  void LoadOfferwallsIfNotLoaded() override {}
  bool IsVideoAdPlaying() const override { return false; }
  // A new service for each call, which is enough because NoFilms keeps no state.
  Ref<Shop::Offerwalls::VideoAdService> GetVideoAdService() override { return std::make_shared<NoFilms>(); }

  // --- What the user has, and wants
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(); }
  Ref<Item> Find(const ItemKey& key) const override {
    // Callers have to expect null for every key but this one.
    if (key.Id != "Gold") return nullptr;
    return std::make_shared<CurrencyItem>(std::make_shared<CurrencyDescriptor>(CurrencyCost::CurrencyType::Gold), 12480);
  }
  Task<> AddToWishlist(Ref<const GameItem>) override { co_return; }
  Task<> RemoveFromWishlist(Ref<const GameItem>) override { co_return; }
  Task<bool> CheckIfItemIsOnWishlist(Ref<const GameItem>) override { co_return false; }
  bool IsItemOnWishlist(const GameItem&) const override { return false; }
  Task<Shop::WishlistResponse> GetWishlist(Shop::WishlistQuery) override {
    Shop::WishlistResponse response;
    // Six wishes, one of each rarity from 1 to 6. The wish has its number as its id, while the
    // item in it goes by its name.
    for (int i = 0; i < 6; ++i) {
      response.Items.push_back(std::make_shared<const Shop::WishlistItem>(Shop::WishlistItem{
          .Id = fmt::to_string(i), .Item = Thing(fmt::format("Plum kimono {}", i), Rarity(1 + i % 6)), .MinPrice = GoldCost(650)}));
    }
    co_return response;
  }

  struct NoFilms final : Shop::Offerwalls::VideoAdService {
    void PreloadVideoAd() override {}
    void StopLoadingAdToPlay() override {}
    // None of the callbacks is called, so whoever waits for a film to end, or to fail, hears
    // nothing.
    void ShowVideoAd(Shop::Offerwalls::VideoAdPlacement, std::function<void()>, std::function<void()>,
                     std::function<void(const Shop::Offerwalls::VideoAdError&)>, Shop::VideoAdSource) override {}
  };
  // The sale is made once and kept, because Sales returns a reference to the list. Its 23 hours
  // therefore run from the making of the module and not from each call.
  SampleShop() {
    auto sale = std::make_shared<Shop::IAPSaleV2>();
    sale->SaleId = "beach";
    sale->Rewards = {Thing("Kiosk", Rarity::Epic), Thing("Melon chair", Rarity::Rare), Thing("Flamingo", Rarity::Rare), Gold(1000)};
    sale->PaymentMethods = {Store("4.99")};
    sale->EndsAt = Clock::Current().UtcNow() + std::chrono::hours(23);
    sales = {sale};
  }
  std::vector<Ref<Shop::IAPSaleV2>> sales;
  std::vector<Product> products;
  Offerwalls offerwalls;
  // Null until the first MakePurchase.
  Ref<const Shop::Purchase> purchase;
  bool isWheelOpen = false;
};
MODULE_CLASS(SampleShop)

}  // namespace

// The shop's pages with something in them, for preview: GalleryShop page=cash
class GalleryShop : public UIView {
  VIEW(GalleryShop)

 public:
  // Only stores the name. It is read when MakePage runs, after the modules have loaded; a later
  // change does not replace the page.
  void SetPage(std::string page) { _page = std::move(page); }

 protected:
  void Bind() override {
    RunAsync([this](Ref<AsyncContext> context) -> Task<> {
      // Must come first: the pages and MakePage find the samples through the modules that are
      // loaded here.
      co_await _modules->LoadModulesAsync(context);
      // The view may have been disposed of during the wait, and then no page is made.
      if (!IsDisposed()) Add(UINavigationController::InstantiateView(co_await MakePage()));
    }, {.modal = false});
  }

 private:
  // Chooses the page by its name; an empty or unknown one gives the shop itself. The vault and the
  // wheel are handed their data when they are made, so it is fetched here first.
  Task<Ref<UIView>> MakePage() {
    if (_page == "cash") co_return UICashShop::Instantiate({});
    if (_page == "vault") co_return UICashShopVault::Instantiate((co_await Module::Get<IShopManager>().GetCashShop())->GoldBarOffers);
    if (_page == "plus") co_return Instantiate<UIPremiumOverview>();
    if (_page == "plans") co_return Instantiate<UISubscriptionPlans>();
    if (_page == "wheel") co_return UILuckyWheel::Instantiate(co_await Module::Get<IDailyRewards>().GetLuckyWheel());
    // The id is that of the sample collection, though GetItemCollectionAsync would answer any
    // other in the same way.
    if (_page == "collection") co_return UIShopOffers::Instantiate("ball");
    if (_page == "clothes") co_return UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Clothes);
    if (_page == "saved") co_return UISavedItems::Instantiate(UISavedItems::SavedMode::Shop);
    co_return Instantiate<UIShop>();
  }
  static std::unique_ptr<ModuleLoader> LoadSamples() {
    std::vector<std::unique_ptr<Module>> modules;
    // Added with push_back because a braced list would have to copy its elements, and a unique_ptr
    // cannot be copied. The empty vector below says that this loader has no others beneath it.
    modules.push_back(std::make_unique<SampleShop>());
    return std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
  }
  // Made together with the view, so it is there before Bind needs it, and owned by the view, so
  // the loader goes when the gallery does.
  std::unique_ptr<ModuleLoader> _modules = LoadSamples();
  std::string _page;
};
VIEW_CLASS(GalleryShop, UIView, {"page", &GalleryShop::SetPage})

}  // namespace Vaziza::UI
