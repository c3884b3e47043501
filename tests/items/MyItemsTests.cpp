/*
 * Checks choosing among one's own items and what recycling them would bring. The first test drives
 * a MyItemsContext through a series of changes and counts its notifications, so its steps build on
 * each other. The second is a table of which list allows choosing in which mode. The recycling
 * test registers priced descriptors with a loaded DescriptorManager, then groups and sums the
 * items made from them.
 */
#include "items/MyItems.h"

#include "avatar/ClothingDescriptor.h"
#include "items/DescriptorManager.h"
#include "items/Item.h"
#include "items/ModulesFixture.h"
#include "items/MyItemsContext.h"
#include "items/Recycling.h"

namespace Vaziza {

namespace {

Ref<GameItem> MakeItem(std::string id, int32_t amount, ItemRarity rarity = ItemRarity::Common) {
  auto item = std::make_shared<GameItem>();
  item->Id = std::move(id);
  item->Type = GameItemType::Furniture;
  item->Amount = amount;
  item->Rarity = rarity;
  return item;
}

// Find returns null for each key, so to KeepAvailable nothing that was chosen is still owned.
struct Inventory final : IInventoryManager {
  std::map<ItemKey, Ref<Item>> owned;
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(); }
  Ref<Item> Find(const ItemKey&) const override { return nullptr; }
};

}  // namespace

TEST(MyItemsContext, KeepsWhatIsChosen) {
  MyItemsContext context;
  int changes = 0;
  const auto counting = context.OnItemSelectionChanged.Add([&] { ++changes; });
  const auto lamp = MakeItem("lamp", 5), rug = MakeItem("rug", 1, ItemRarity::Epic);
  // Adding nothing and taking from an item that is not chosen both leave the selection as it is,
  // so no notification goes out.
  context.ChangeItemSelection(lamp, 0);
  context.ChangeItemSelection(lamp, -1);
  EXPECT_EQ(changes, 0);
  context.ChangeItemSelection(lamp, 3);
  context.ChangeItemSelection(lamp, -1);
  context.ChangeItemSelection(rug, 1);
  // The lamp went up by 3 and down by 1, which leaves 2. With the one rug that makes 3 items in 2
  // stacks.
  EXPECT_EQ(context.SelectedAmount(lamp->Key()), 2);
  EXPECT_EQ(context.ItemCount(), 3);
  EXPECT_EQ(context.StackCount(), 2u);
  EXPECT_EQ(context.SelectedItems().front()->Id, "rug");
  // Choosing works on amounts of its own and leaves the item it was given untouched.
  EXPECT_EQ(lamp->Amount, 5);
  // Taking 7 when only 2 are chosen removes the stack instead of leaving a negative amount.
  context.ChangeItemSelection(lamp, -7);
  EXPECT_EQ(context.StackCount(), 1u);
  context.KeepAvailable(Inventory());  // somebody has sold the rug meanwhile
  EXPECT_EQ(context.StackCount(), 0u);
  // The five are: lamp +3, lamp -1, rug +1, lamp removed, rug dropped by KeepAvailable.
  EXPECT_EQ(changes, 5);
}

TEST(MyItems, ListsLetChooseWhatCanGo) {
  using enum MyItemsSection;
  struct Case {
    MyItemsSection section;
    MyItemsType page;
    MyItemsMode mode;
    bool isAllowed;
  };
  // The same list can differ by mode and by page: NonTradable clothing may go into showcases but
  // not into a trade, and Locked items may go to the marketplace from the Misc page but not from
  // Furniture.
  for (auto& [section, page, mode, isAllowed] : std::vector<Case>{
           {Tradable, MyItemsType::Clothing, MyItemsMode::TradePicker, true},
           {NonTradable, MyItemsType::Clothing, MyItemsMode::TradePicker, false},
           {NonTradable, MyItemsType::Clothing, MyItemsMode::ShowcasesPicker, true},
           {Locked, MyItemsType::Furniture, MyItemsMode::MarketplacePicker, false},
           {Locked, MyItemsType::Misc, MyItemsMode::MarketplacePicker, true},
           {InGrab, MyItemsType::Clothing, MyItemsMode::Browser, false},
           {InEvent, MyItemsType::Clothing, MyItemsMode::TradePicker, false}}) {
    EXPECT_EQ(AllowsSelection(section, page, mode), isAllowed) << int(section) << " " << int(page) << " " << int(mode);
  }
}

struct RecyclingTest : ModulesFixture {
  // A thing that the shop takes back for so much.
  Ref<const GameItem> Make(std::string id, int32_t amount, ItemRarity rarity, CurrencyCost price) {
    // The local descriptor is copied so that the shop attributes can be set on it. Remember goes
    // through the IDescriptors module, so Load<DescriptorManager>() has to come before the first
    // call.
    auto descriptor = std::make_shared<ClothingDescriptor>(*ClothingDescriptor::MakeLocal(id, id, ClothingType::Hat, "humanoid"));
    descriptor->SetShopAttributes(ShopAttributes{.SellPrice = price, .Rarity = rarity});
    Module::Get<IDescriptors>().Remember(descriptor);
    return GameItem::Of(descriptor, {.Count = amount});
  }
};

TEST_F(RecyclingTest, SumsHaveRoomForYears) {
  Load<DescriptorManager>();
  using enum fbs::item::CurrencyType;
  const std::vector<Ref<const GameItem>> items{
      Make("tees", 2'000'000'000, ItemRarity::Common, {Bubbles, 5}), Make("hat", 1, ItemRarity::Epic, {Gold, 40}),
      Make("coat", 2, ItemRarity::Epic, {Bubbles, 100}), Make("free", 1, ItemRarity::Common, {Bubbles, 0})};
  // Common comes before Epic here. Tees and the free item share the first row, 2,000,000,000 + 1,
  // and the free one is counted although it earns nothing.
  const auto rows = GroupByRarity(items);
  ASSERT_EQ(rows.size(), 2u);
  EXPECT_EQ(rows[0].Count, 2'000'000'001);
  EXPECT_EQ(rows[0].Names.size(), 2u);
  ASSERT_EQ(rows[1].Earnings.size(), 2u);
  EXPECT_TRUE(rows[1].Earnings[0].IsBubbles());
  const auto totals = EarningsFrom(items);
  ASSERT_EQ(totals.size(), 2u);
  EXPECT_EQ(totals[0].Amount, 40);  // what is rarest comes first
  // 2,000,000,000 × 5 for the tees plus 2 × 100 for the coats is 10,000,000,200, more than 32 bits
  // hold. ToCost has to fit an int32_t and stops at its maximum.
  EXPECT_EQ(totals[1].Amount, 10'000'000'200);
  EXPECT_EQ(totals[1].ToCost().Amount, std::numeric_limits<int32_t>::max());
  EXPECT_TRUE(IsDear(*items[1]));
  EXPECT_FALSE(IsDear(*items[0]));
}

}  // namespace Vaziza
