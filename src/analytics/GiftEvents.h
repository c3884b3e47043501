/*
 * Describes a sent gift by overriding the name and the property list of the event interface.
 */
#pragma once
#include "analytics/IAnalyticsManager.h"

namespace Vaziza {

struct GiftSent final : IAnalyticsEvent {
  std::string gift_id, gift_name, gift_rarity;
  std::optional<std::string> gift_recipient_id, gift_recipient;
  std::string gift_item_content;  // names of what is in it

  std::string_view Name() const override { return "Gift_Sent"; }
  Properties GetProperties() const override {
    Properties properties{{"gift_id", gift_id},
                          {"gift_name", gift_name},
                          {"gift_item_content", gift_item_content},
                          {"gift_rarity", gift_rarity}};
    // An unknown recipient is left out, not sent as empty text. Id and name are tested separately,
    // so one can come without the other.
    if (gift_recipient_id) properties.emplace_back("gift_recipient_id", *gift_recipient_id);
    if (gift_recipient) properties.emplace_back("gift_recipient", *gift_recipient);
    return properties;
  }
};

}  // namespace Vaziza
