/*
 * Tries the bookkeeping of goods on bare accounts, with no server running. Exchange takes from an
 * account what a deal pays and adds what it gets, or throws a Refusal and leaves the account as it
 * was.
 */
#include <gtest/gtest.h>

#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

using nlohmann::json;
using enum Goods::Type;

static int64_t Count(const Account& account, const Goods& goods) { return CountFree(account, goods); }

TEST(Books, EverythingChangesHandsOrNothing) {
  Account ada;
  const Goods lamp(json{{"id", "lamp"}, {"type", "Furniture"}}), gold(Gold, 0);
  Exchange(ada, "begins", {.gets = {{Gold, 100}, {CustomCurrency, 7, "lemons"}}});
  Exchange(ada, "buys", {.pays = {json{{"type", "Gold"}, {"amount", 40}}}, .gets = {lamp}});
  EXPECT_EQ(Count(ada, gold), 60);
  EXPECT_EQ(Count(ada, lamp), 1);

  // With 60 gold and one lamp, 31 + 31 = 62 is too much although either alone would do, and the
  // third deal wants two lamps.
  const Deal impossible[] = {
      {.pays = {{Gold, 61}}, .gets = {lamp}},
      {.pays = {{Gold, 31}, {Gold, 31}}, .gets = {lamp}},  // together too much
      {.pays = {{Gold, 10}, lamp, lamp}},
      {.pays = {{Gold, -10}}},
      {.gets = {{Gold, -10}}},
      {.pays = {json{{"type", "CustomCurrency"}, {"custom_currency_id", "napkins"}, {"amount", 1}}}},
  };
  for (auto& deal : impossible) EXPECT_THROW(Exchange(ada, "can't", deal), Refusal);
  EXPECT_EQ(Count(ada, gold), 60);
  EXPECT_EQ(Count(ada, lamp), 1);

  // The one lamp is now in use, so none is free to be sold.
  SetInUse(ada, lamp, 1);
  EXPECT_THROW(Exchange(ada, "sells what stands in a room", {.pays = {lamp}}), Refusal);
}

TEST(Books, WhatIsOneOfAKindChangesHandsAsItIs) {
  Account ada, ben;
  const json dragon{{"id", "dragon"}, {"type", "Pet"}, {"pet_info", {{"stack_id", "a"}, {"name", "Marzipan"}}}};
  const json other{{"id", "dragon"}, {"type", "Pet"}, {"pet_info", {{"stack_id", "b"}, {"name", "The other"}}}};
  Exchange(ada, "hatches", {.gets = {dragon, other}});
  const json named{{"id", "dragon"}, {"type", "Pet"}, {"pet_info", {{"stack_id", "a"}}}};  // as requests do it
  // What Exchange hands back is the pet as ada had it, with its name, though the request had given
  // no more than the stack_id.
  Exchange(ben, "trades", {.gets = Exchange(ada, "trades", {.pays = {named}})});
  ASSERT_EQ(ben.owns.size(), 1u);
  EXPECT_EQ(ben.owns.begin()->second.goods.about["pet_info"]["name"], "Marzipan");
  EXPECT_FALSE(Has(ada, {dragon}));
  EXPECT_TRUE(Has(ada, {other}));
}

}  // namespace Vaziza::Loopback
