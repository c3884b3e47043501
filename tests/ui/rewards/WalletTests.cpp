/*
 * Runs wallet bars against an inventory whose gold the tests set by hand. The fixture loads that
 * inventory as a module before a wallet is made, and notes the currency of each tap message in a
 * string. A test changes the gold, dispatches the inventory signal where the wallet has to notice,
 * runs frames for the layout, and then reads amounts, taps or style classes.
 */
#include "items/CurrencyDescriptor.h"
#include "items/IInventoryManager.h"
#include "social/UnseenIndicators.h"
#include "ui/TouchTest.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

namespace {

using enum CurrencyCost::CurrencyType;
using namespace Indicators;

struct Inventory final : ModuleOf<Inventory, IInventoryManager, IUnseenIndicatorsManager> {
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(); }
  // Builds a new item on every call, so a wallet sees changed gold only if it asks again. Keys
  // other than "Gold" get an amount of 1.
  Ref<Item> Find(const ItemKey& key) const override {
    return std::make_shared<CurrencyItem>(std::make_shared<CurrencyDescriptor>(Gold), key.Id == "Gold" ? gold : 1);
  }
  const UnseenIndicators& Unseen() const override { return unseen; }
  void Update(const std::function<void(UnseenIndicators&)>&) override {}
  void SeeShopItem(ShopTab, std::string) override {}
  int32_t gold = 10;
  // Gifts are new from the start, which the test of the dot relies on.
  UnseenIndicators unseen{.NewDailyGifts = true};
};

class Wallets : public TouchTest {
 protected:
  Wallets() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Inventory>());
    inventories = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return inventories->LoadModulesAsync(context); }));
  }
  // The views leave the tree first, while the inventory they read from is still loaded.
  ~Wallets() override {
    root.Clear();
    Finish(Async::Run([this] { return inventories->UnloadModulesAsync(); }));
  }
  Ref<UIWallet> Show(const WalletConfig& config) {
    auto wallet = UIWallet::Instantiate(config);
    root.Add(wallet);
    frames.Run(2);
    return wallet;
  }
  // Emptying the log on the way out means that a result holds only what this one tap caused; ""
  // says that no message was sent.
  std::string Tapped(const Engine::VisualElement& element) {
    Tap(element);
    return std::exchange(log, {});
  }

  std::unique_ptr<ModuleLoader> inventories;
  std::string log;
  // Name and id are joined without a gap, so a custom currency "stars" reads
  // "CustomCurrencystars". Declared after the log, so it is destroyed before the string it writes
  // to.
  Connection taps = Signal::AddListener<WalletTap>([this](const WalletTap& tap) {
    log += fmt::format("{}{}", fbs::item::EnumNameCurrencyType(tap.CurrencyType), tap.CustomCurrencyId);
  });
};

}  // namespace

TEST_F(Wallets, KeepTheirOrderAndFollowTheInventory) {
  auto wallet = Show(WalletConfig::Gold());
  // Going from gold alone to the default, and then to the default again, must neither pile up
  // children nor change their order.
  wallet->Configure(WalletConfig::Default());
  wallet->Configure(WalletConfig::Default());
  ASSERT_EQ(wallet->ChildCount(), 4);  // gold, a gap, bubbles, the button
  auto gold = std::dynamic_pointer_cast<UICurrency>(wallet->ElementAt(0));
  EXPECT_EQ(gold->Amount(), 10);
  // Setting the field tells nobody; the wallet reads the amount again because of the signal.
  Inventory::Instance()->gold = 12;
  Signal::Dispatch(Signals::InventoryUpdated{});
  EXPECT_EQ(gold->Amount(), 12);
  // While this is held, even a fresh configuration goes on showing 12. Closing it lets 512 through
  // without another signal.
  auto surprise = UIWallet::KeepSurprise();
  Inventory::Instance()->gold = 512;
  wallet->Configure(WalletConfig::Default());  // as pages do that have something new to show
  gold = std::dynamic_pointer_cast<UICurrency>(wallet->ElementAt(0));
  EXPECT_EQ(gold->Amount(), 12);
  surprise.Close();
  EXPECT_EQ(gold->Amount(), 512);
}

TEST_F(Wallets, TapsAskForMore) {
  auto wallet = Show({{{Bubbles, 1}}});
  // With a single currency there is no gap, so the button is child 1 here and not child 3.
  const auto add = wallet->ElementAt(1);
  EXPECT_EQ(Tapped(*add), "Bubbles");
  // The same button stays in use in an empty wallet, and then asks for gold.
  wallet->ClearAllCurrencies();
  frames.Run();
  EXPECT_EQ(Tapped(*add), "Gold");
  wallet->SetCurrencies(std::array<CurrencyCost, 2>{{{Gold, 1}, {CustomCurrency, 1, "stars"}}});
  frames.Run();
  EXPECT_FALSE(wallet->ShouldShowAdd());
  EXPECT_EQ(Tapped(*wallet->ElementAt(0)), "");
  EXPECT_EQ(Tapped(*wallet->ElementAt(2)), "CustomCurrencystars");
}

TEST_F(Wallets, LeaveRoomForTheButtonsBesideThem) {
  auto page = Add<UIView>();
  page->AddToClassList("row");
  auto wallet = UIWallet::Instantiate(WalletConfig::Default());
  page->Add(wallet);
  // The one wallet is kept through all four calls, so the last one also shows that the class is
  // taken off again: a billion fits into 390 but not into 300, and 10 fits into both.
  const auto isLong = [&](int32_t gold, float width) {
    page->Style().SetWidth(width);
    Inventory::Instance()->gold = gold;
    Signal::Dispatch(Signals::InventoryUpdated{});
    frames.Run(2);
    return wallet->ClassListContains("wallet--long");
  };
  EXPECT_FALSE(isLong(10, 390));
  EXPECT_FALSE(isLong(1'000'000'000, 390));
  EXPECT_TRUE(isLong(1'000'000'000, 300));
  EXPECT_FALSE(isLong(10, 300));

  Inventory::Instance()->gold = 1'000'000'000;  // from the first look on
  auto next = Add<UIView>();
  next->AddToClassList("row");
  next->Style().SetWidth(300);
  auto full = UIWallet::Instantiate(WalletConfig::Default());
  next->Add(full);
  // No signal is sent for this wallet; it has to find out from its first layout that it is too
  // long.
  frames.Run(2);
  EXPECT_TRUE(full->ClassListContains("wallet--long"));
}

TEST_F(Wallets, ADotTellsOfGifts) {
  auto wallet = Engine::Make<UIWallet>();
  wallet->SetShowUnseenIndicator(true);
  UIView::BindHierarchy(wallet.get());
  root.Add(wallet);
  auto dot = wallet->Q({}, "unread-indicator-bordered");
  EXPECT_TRUE(dot->IsDisplayed());
  // The inventory still reports new gifts, so the dot goes out by what the message carries.
  Signal::Dispatch(UnseenIndicatorsUpdated{{}, UnseenIndicatorsProperty::DailyGifts});
  EXPECT_FALSE(dot->IsDisplayed());
}

}  // namespace Vaziza::UI
