/*
 * Plain records for an item that is offered and one that is bought; the EVENT line in each gives
 * the event's name and the fields that go with it.
 */
#pragma once
#include "analytics/AnalyticsEvent.h"

// What users sell to each other.
namespace Vaziza::Analytics {

struct MarketplaceListedItem {
  int item_price;
  std::string item_currency, item_id;
  // Here just whether the item is unique; the purchase below has a number under the same name, so
  // the two can't be compared directly.
  bool item_unique;
  std::optional<std::string> item_name;
  std::string item_type;
  std::optional<std::string> item_category;
  std::string item_rarity;
  // Absent is not the same as a price of 0.
  std::optional<int> item_floor_price;
  EVENT("Marketplace_ListedItem", item_price, item_currency, item_id, item_unique, item_name, item_type, item_category,
        item_rarity, item_floor_price)
};

struct MarketplaceCompletedPurchase {
  int item_price;
  std::string item_currency, item_id;
  std::optional<int> item_unique;  // its number
  std::optional<std::string> item_name;
  std::string item_rarity;
  std::optional<int> item_floor_price;
  std::string seller_id, seller_username;
  int buyer_ltv, buyer_age;  // dollars, days
  EVENT("Marketplace_CompletedPurchase", item_price, item_currency, item_id, item_unique, item_name, item_rarity,
        item_floor_price, seller_id, seller_username, buyer_ltv, buyer_age)
};

}  // namespace Vaziza::Analytics
