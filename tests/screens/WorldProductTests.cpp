/*
 * Checks how the sheet for a world's product answers the world that opened it, with a shop and an
 * empty inventory that the tests control. Opening asks the shop for the product; the callback then
 * hears true or false, at the end of a purchase or as soon as it is clear that there will be none.
 */
#include "items/IInventoryManager.h"
#include "screens/room/UIWorldProduct.h"
#include "shop/WorldProductManager.h"
#include "support/LoadedModules.h"
#include "ui/TouchTest.h"

namespace Vaziza::UI {

namespace {

struct Stall final : ModuleOf<Stall, IWorldProductManager> {
  Task<std::optional<WorldProduct>> GetWorldProductAsync(std::string worldId, std::string productId) override {
    if (productId == "mermaid") co_return std::nullopt;
    co_return WorldProduct{.WorldId = worldId, .ProductId = productId, .Name = productId};
  }
  // Nothing is bought until the test finishes this source, so a purchase can be kept under way
  // while other things happen.
  Task<bool> BuyWorldProductAsync(PurchasingWorldProduct, CurrencyCost) override { return bought.GetTask(); }
  TaskSource<bool> bought;
};
MODULE_CLASS(Stall)

struct Purse final : ModuleOf<Purse, IInventoryManager> {
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(); }
  Ref<Item> Find(const ItemKey&) const override { return nullptr; }
};
MODULE_CLASS(Purse)

using WorldProducts = TouchTest;

}  // namespace

// Worlds rely on the answer: they hand over what was bought.
TEST_F(WorldProducts, AreAnsweredForWhenTheirOwnPurchaseHasEnded) {
  const LoadedModules<Stall, Purse> modules{frames};
  std::vector<std::string> answers;
  auto offer = [&](std::string product) {
    // The callback outlives this call, so it keeps its own copy of the product.
    UIWorldProduct::Open({"world", product}, [&answers, product](bool isBought) {
      answers.push_back(product + (isBought ? " is bought" : " is not"));
    });
  };
  offer("cake");
  const Ref<UIWorldProduct> sheet = UIWorldProduct::Instance();
  root.Add(sheet);
  const auto button = sheet->Q("_buyProduct");
  ASSERT_TRUE(frames.RunUntil([&] { return button->EnabledInHierarchy(); }));
  Tap(*button);
  // The cake's purchase is still under way, so tea is turned down at once, without a frame being
  // run.
  offer("tea");
  EXPECT_EQ(answers, std::vector<std::string>{"tea is not"});
  sheet->Dispose();  // the user looks elsewhere
  sheet->RemoveFromHierarchy();
  // Closing the sheet answers nothing yet, as the purchase may still succeed.
  EXPECT_EQ(answers.size(), 1u);
  Stall::Instance()->bought.Finish(true);
  frames.Run(5);
  EXPECT_EQ(answers, (std::vector<std::string>{"tea is not", "cake is bought"}));
}

// The answer may be there before the sheet is.
TEST_F(WorldProducts, ThatAreNotForSaleOpenNothing) {
  const LoadedModules<Stall, Purse> modules{frames};
  std::vector<bool> answers;
  UIWorldProduct::Open({"world", "mermaid"}, [&](bool isBought) { answers.push_back(isBought); });
  EXPECT_TRUE(frames.RunUntil([&] { return !answers.empty(); }));
  EXPECT_EQ(answers, std::vector{false});
  EXPECT_FALSE(UIWorldProduct::HasInstance());
}

}  // namespace Vaziza::UI
