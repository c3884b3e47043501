/*
 * Asks the catalogue about an item of two types in turn, and checks that its name and key come
 * back unchanged.
 */
#include "items/ItemDetails.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopFixture.h"

namespace Vaziza {

struct CatalogueTest : ShopFixture {};

TEST_F(CatalogueTest, WhatTheShopDoesNotKnowStaysWhatItIs) {
  SignInAnew();
  for (auto type : {GameItemType::Collectible, GameItemType::LuckyTokens}) {
    SCOPED_TRACE(fbs::item::EnumNameGameItemType(type));
    const GameItem biscuit{.Id = "biscuit", .Type = type, .Amount = 12, .Text = "A Biscuit"};
    const auto asked = std::make_shared<const GameItem>(biscuit);
    // Empty at first, so that the assertion below fails if no item is told.
    Ref<const GameItem> told;
    Do([&]() -> Task<> { told = (co_await Module::Get<IShopCatalogue>().GetItemDetailsAsync(asked)).Item; });
    ASSERT_TRUE(told);
    EXPECT_EQ(told->DisplayName(), "A Biscuit");
    EXPECT_EQ(told->Key(), asked->Key());
  }
}

}  // namespace Vaziza
