/*
 * Checks small shop rules that need no server: how prices and odds are written, which payment card
 * is kept, which spin buttons a user is offered and how sales are grouped. For the buttons, Purse
 * plays the inventory, and Describe turns the resulting list into one line of text, so that a
 * single comparison covers number, order, price and rarity. The gacha test changes one purse and
 * one gacha step by step, so its expectations depend on the order of the lines.
 */
#include "items/IInventoryManager.h"
#include "items/Odds.h"
#include "loopback/server/JsonTables.h"
#include "shop/CashShop.h"
#include "shop/Gacha.h"
#include "shop/GachaButton.h"
#include "shop/PaymentCard.h"
#include "shop/PaymentMethod.h"
#include "shop/SaleGroups.h"
#include "shop/UserGrab.h"

namespace Vaziza::Shop {

using fbs::item::CurrencyType;

namespace {

struct Purse : IInventoryManager {
  std::map<CurrencyType, int> balances;

  Ref<const ItemList> Items() const override { return std::make_shared<const ItemList>(); }
  // Compares the key with one made from each currency in the purse. A currency without an entry
  // gives null, which is what the first gacha check meets with its empty purse.
  Ref<Item> Find(const ItemKey& key) const override {
    for (auto& [type, amount] : balances) {
      if (key == ItemKey::Make({type})) {
        return std::make_shared<CurrencyItem>(std::make_shared<const CurrencyDescriptor>(type), amount);
      }
    }
    return nullptr;
  }
};

// Writes spins and the number of the button's type, then cost and rarity where there are any: "1:
// 2 30 Gold, 3: 2 90 Gold".
std::string Describe(const std::vector<GachaButton>& buttons) {
  std::string text;
  for (auto& [spins, cost, type, ad, rarity] : buttons) {
    text += fmt::format("{}{}: {}", text.empty() ? "" : ", ", spins, static_cast<int>(type));
    if (cost) text += fmt::format(" {} {}", cost->Cost.Amount, EnumNameCurrencyType(cost->Cost.Type));
    if (rarity != ItemRarity::None) text += fmt::format(" {}", EnumNameItemRarity(rarity));
  }
  return text;
}

}  // namespace

TEST(Prices, AreWrittenShortly) {
  const std::pair<int, const char*> prices[] = {{0, "N/A"}, {499, "$4.99"}, {500, "$5"}, {1050, "$10.5"}, {5, "$0.05"}};
  for (auto& [cents, text] : prices) {
    EXPECT_EQ((PaymentMethod{.MethodType = PaymentMethod::Kind::PaymentMethodWeb, .WebUsdPrice = cents}).DisplayWebUsdPrice(), text);
  }
}

// Whatever else the shop has doesn't depend on it.
TEST(PaymentCards, AreLeftOutIfTheyBringNoMoney) {
  // The hat stands first on purpose: taking simply the first card would fail here. Both cards
  // bring Gold daily, so the fixed rewards make the difference.
  const auto bytes = Loopback::JsonTables().Write("fbs.shop.CashShop", nlohmann::json::parse(R"({"iaps": {"payment_cards": [
      {"vaziza_id": "hat", "fixed_rewards": [{"type": "Clothing", "id": "hat"}], "daily_rewards": [{"type": "Gold"}]},
      {"vaziza_id": "spoons", "fixed_rewards": [{"type": "CustomCurrency", "id": "spoons"}], "daily_rewards": [{"type": "Gold"}]}
      ]}})"));
  const auto shop = CashShop::Read(*flatbuffers::GetRoot<fbs::shop::CashShop>(bytes.data()));
  ASSERT_TRUE(shop->PaymentCard);
  EXPECT_EQ(shop->PaymentCard->VazizaId, "spoons");
}

TEST(Odds, HaveAsManyDecimalsAsTheSmallestChanceNeeds) {
  EXPECT_EQ(OddsText(50, 100), "0.50");
  EXPECT_EQ(OddsText(1, 100), "0.01");
  EXPECT_EQ(OddsText(125, 1000), "0.125");
  EXPECT_EQ(OddsText(1, 100'000), "0.00001");
  // A total of zero must not end in a division by zero.
  EXPECT_EQ(OddsText(1, 0), "0.00");

  // 30 and 50 make 80; the missing 20 go to the last entry, which becomes 70.
  std::vector<RarityProbabilityPair> odds{{ItemRarity::Rare, 30}, {ItemRarity::Common, 50}};
  RecalculateTo100Percent(odds);
  EXPECT_EQ(odds.back().Probability, 70u);
}

TEST(Gachas, OfferWhatTheUserCanPay) {
  const auto gold = [](int amount) {
    return CurrencyCostDescriptor{{CurrencyType::Gold, amount}, std::make_shared<const CurrencyDescriptor>(CurrencyType::Gold)};
  };
  Gacha gacha;
  gacha.Costs = {gold(30)};
  Purse purse;
  EXPECT_EQ(Describe(GachaButton::ButtonsFor(gacha, purse)), "1: 2 30 Gold");
  // 100 Gold pays for three spins at 30 each, since a fourth would make 120.
  purse.balances[CurrencyType::Gold] = 100;
  EXPECT_EQ(Describe(GachaButton::ButtonsFor(gacha, purse)), "1: 2 30 Gold, 3: 2 90 Gold");
  // 1000 Gold would pay for 33 spins, but the second button stops at 10.
  purse.balances[CurrencyType::Gold] = 1000;
  EXPECT_EQ(Describe(GachaButton::ButtonsFor(gacha, purse)), "1: 2 30 Gold, 10: 2 300 Gold");
  // The Rare reward due in 5 spins now sets the second button, for 150 Gold. The Mythical one
  // would take 50 spins and 1500 Gold, more than the purse holds.
  gacha.PityRewards = {{ItemRarity::Rare, 5, 0}, {ItemRarity::Mythical, 50, 0}};
  EXPECT_EQ(Describe(GachaButton::ButtonsFor(gacha, purse)), "1: 2 30 Gold, 5: 2 150 Gold Rare");
  gacha.NumFreeSpins = 1;
  EXPECT_EQ(Describe(GachaButton::ButtonsFor(gacha, purse)), "1: 0");
}

TEST(Sales, StandWithTheirGroup) {
  auto sale = [](std::string id, std::string group, bool isDefault = false) {
    auto made = std::make_shared<IAPSaleV2>();
    made->SaleId = std::move(id);
    made->GroupId = std::move(group);
    made->IsGroupDefault = isDefault;
    return made;
  };
  // "a" and "c" share a group, where the mark makes "c" the default although it comes later. "b"
  // names no group, so it stands alone and is its own default.
  const Ref<IAPSaleV2> sales[] = {sale("a", "small"), sale("b", ""), sale("c", "small", true)};
  const auto groups = GroupSales(sales);
  ASSERT_EQ(groups.size(), 2u);
  EXPECT_EQ(groups[0].Entries.size(), 2u);
  EXPECT_EQ(groups[0].DefaultSale()->SaleId, "c");
  EXPECT_EQ(groups[1].DefaultSale()->SaleId, "b");
}

}  // namespace Vaziza::Shop
