/*
 * Checks rules behind the shop and item pages by calling them directly with made-up items, without
 * a page, modules or frames. Two tests build the configuration of an item and read from it the
 * state of the buy button and the labels; the others look at the names of filter choices and at
 * what is left of a price after tax. The tests share no state, so each can be run alone.
 */
#include "items/ItemMetaData.h"
#include "l10n/strings/screens.h"
#include "screens/items/FilterChoices.h"
#include "screens/items/ItemInfoPurchaseButtonState.h"
#include "screens/items/ItemInfoTexts.h"
#include "shop/ItemCollection.h"
#include "shop/MarketplaceConfiguration.h"

namespace Vaziza::UI {

TEST(ItemPage, SaysWhetherAnOfferCanBeBought) {
  using enum fbs::shop::LimitedSaleType;
  // A fixed time, so that what is over, not yet begun or just bought comes out the same in every
  // run.
  const auto now = Clock::Utc(std::chrono::days(20'000));
  const auto hour = std::chrono::hours(1);
  struct Case {
    const char* what;
    fbs::shop::LimitedSaleType type;
    Clock::Utc starts;
    std::optional<Clock::Utc> ends;
    uint32_t stock;
    std::optional<Clock::Utc> lastPurchase;
    std::optional<uint32_t> left;  // for this user
    bool isEnabled, hasPicker;
    std::string title;
    bool isUnlimited = false;
  };
  // An empty start lies long before now, so that sale has begun. Five seconds after a purchase the
  // title is 15, what remains of a wait of twenty seconds. Limited stock has no quantity picker
  // even while it can be bought.
  const Case cases[] = {
      {"plain", None, {}, {}, 0, {}, {}, true, true, Strings::buy},
      {"the last ones", LimitedStockItem, {}, {}, 3, {}, {}, true, false, Strings::buy},
      {"sold out", LimitedStockItem, {}, {}, 0, {}, {}, false, false, Strings::sold_out},
      {"there are more of those than of the others", LimitedStockItem, {}, {}, 0, {}, {}, true, false, Strings::buy, true},
      {"over", LimitedTimeItem, {}, now - hour, 0, {}, {}, false, false, Strings::sale_ended},
      {"bought five seconds ago", LimitedStockItem, {}, {}, 3, now - std::chrono::seconds(5), {}, false, false, "15"},
      {"not yet", None, now + hour, {}, 0, {}, {}, false, false, Strings::coming_soon},
      {"as many as one may", None, {}, {}, 0, {}, 0, false, false, Strings::sale_ended},
      {"one more", None, {}, {}, 0, {}, 1, true, true, Strings::buy},
  };
  for (auto& each : cases) {
    SCOPED_TRACE(each.what);
    auto lamp = std::make_shared<GameItem>();
    lamp->Id = "lamp";
    auto offer = std::make_shared<Shop::ItemCollectionSectionOffer>();
    offer->Cost = CurrencyCost{CurrencyCost::CurrencyType::Gold, 20};
    offer->Rewards = {lamp};
    offer->LimitedStockRemaining = each.stock;
    // No value means no limit at all. A 0 is something else: there is a limit and it is used up,
    // so the sale counts as ended.
    if (each.left) {
      offer->Limit = Shop::MaxPurchasableConfiguration{.Period = fbs::shop::MaxPurchasePeriod::Lifetime, .PurchasesRemaining = *each.left};
    }
    auto collection = std::make_shared<Shop::ItemCollection>();
    collection->SaleType = each.type;
    collection->StartTime = each.starts;
    collection->ExpirationTime = each.ends;
    // The last argument says whether the stock counts for this item. Where it is false, a
    // remaining stock of 0 does not mean sold out.
    const auto item = std::make_shared<const Shop::CollectionOfferItem>(offer, 0, 0, each.type == LimitedStockItem && !each.isUnlimited);
    const auto about = ItemInfoConfiguration::ForCollectionItem({item, collection});
    const auto state = ItemInfoPurchaseButtonState::Of(*about, 2, now, each.lastPurchase);
    EXPECT_EQ(state.Enabled, each.isEnabled);
    EXPECT_EQ(state.EnableQuantityPicker, each.hasPicker);
    EXPECT_EQ(state.Title, each.title);
    // Two lamps at 20 each make 40. The cost is read only where one can buy, so the other states
    // need not have one.
    if (each.isEnabled) EXPECT_EQ(state.Cost->Amount, 40);
  }
}

TEST(ItemPage, LabelsWhatIsSpecial) {
  using Kind = ItemInfoTextLabel::Kind;
  using Gacha = ItemInfoConfiguration::GachaItemInfo;
  const auto kinds = [](auto about) {
    std::vector<Kind> found;
    // Keeps the order in which the labels come, since the comparisons below check that too.
    for (auto& label : EnumerateItemLabels(about, nullptr)) found.push_back(label.Type);
    return found;
  };
  auto item = std::make_shared<GameItem>();
  item->Type = GameItemType::Furniture;
  EXPECT_EQ(kinds(ItemInfoConfiguration{.Item = item}), std::vector{Kind::AccountBoundItem});  // nobody may trade it

  // A copy, so that the metadata added here doesn't reach the first item.
  auto numbered = std::make_shared<GameItem>(*item);
  auto metadata = std::make_shared<ItemMetaData>();
  metadata->IsNFITemplate = true;
  numbered->Metadata = metadata;
  EXPECT_EQ(kinds(ItemInfoConfiguration{.Item = numbered}), (std::vector{Kind::Nfi, Kind::AccountBoundItem}));
  // Nothing else is said of what is still a secret.
  const Gacha secret{.BonusRewardType = Gacha::BonusType::SecretReward};
  // The same item had two labels a moment ago; as a secret reward it shows neither of them.
  EXPECT_EQ(kinds(ItemInfoConfiguration{.Item = numbered, .Details = secret}), std::vector{Kind::SecretItem});
}

TEST(ItemFilters, NameClothesAsUsersDo) {
  using enum ClothingType;
  const auto choices = FilterChoices::Of(MyItemsFilterType::ClothingType, false, {Hat, Skirt, Shirt});
  // The choice for everything comes first, then one name for each type given; a Shirt goes by the
  // name of top.
  EXPECT_EQ(choices->Texts, (std::vector<std::string>{Strings::all, Strings::accessory_hat, Strings::bottom_skirts, Strings::top}));
}

TEST(Marketplace, TakesItsPartOfAPrice) {
  const Shop::MarketplaceConfiguration market{.TaxPercentage = 15};
  // What is left is rounded down: 85 percent of 2 is 1.7 and gives 1, and 1441 gives 1224 from
  // 1224.85. The last price is the largest int32_t; times 85 it no longer fits into 32 bits, so
  // the calculation needs a wider type.
  const std::pair<int32_t, int32_t> prices[] = {{0, 0}, {1, 0}, {2, 1}, {20, 17}, {1441, 1224}, {2'147'483'647, 1'825'361'099}};
  for (auto& [price, left] : prices) EXPECT_EQ(market.AfterTax(price), left) << price;
}

}  // namespace Vaziza::UI
