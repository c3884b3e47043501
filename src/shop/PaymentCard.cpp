/*
 * Reads payment cards and the user's progress with them from server tables, and adds up what a
 * card brings over its whole term. PaymentCard::Read refuses a card whose reward lists are empty
 * or don't begin with a currency, and TotalRewards relies on that when it takes the first fixed
 * reward without a check.
 */
#include "shop/PaymentCard.h"

#include "base/Numbers.h"
#include "core/Dates.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

std::optional<UserPaymentCardState> UserPaymentCardState::Read(const fbs::shop::UserPaymentCardState* table) {
  if (!table) return std::nullopt;
  return UserPaymentCardState{GetString(table->card_id()), table->state(), ToDateTimeRelative(table->expires_in()),
                              ToDateTimeRelative(table->next_reset_in())};
}

Ref<PaymentCard> PaymentCard::Read(const fbs::shop::PaymentCard& table) {
  auto card = std::make_shared<PaymentCard>();
  card->VazizaId = GetString(table.vaziza_id());
  card->StoreId = GetString(table.store_id());
  card->DurationDays = table.duration();
  card->FixedRewards = ReadRewards(table.fixed_rewards());
  if (card->FixedRewards.empty()) throw Error("Payment card doesn't have FixedRewards set");
  card->DailyRewards = ReadRewards(table.daily_rewards());
  if (card->DailyRewards.empty()) throw Error("Payment card doesn't have DailyRewards set");
  // Must come after both checks for emptiness, since front() of an empty vector is undefined.
  for (auto* rewards : {&card->FixedRewards, &card->DailyRewards}) {
    const auto& first = *rewards->front();
    if (!first.IsCurrency()) throw Error(fmt::format("Payment card brings {}, which is no currency", first.Id));
  }
  card->Title = GetString(table.title());
  card->ImageUrl = GetString(table.image_url());
  card->DailyResetHours = table.reset_hours();
  card->BadgeText = GetString(table.badge_text());
  card->UserState = UserPaymentCardState::Read(table.state());
  return card;
}

// Amounts are added whatever their type. With 300 at once and 50 and 10 on each of 30 days it is
// 300 + 60 * 30 = 2100. The sum is a double, so that it can't overflow before Saturate brings it
// into range.
Ref<GameItem> PaymentCard::TotalRewards() const {
  auto sum = [](const Rewards& rewards) {
    double amount = 0;
    for (auto& reward : rewards) amount += reward->Amount;
    return amount;
  };
  return FixedRewards.front()->WithAmount(Saturate<int32_t>(sum(FixedRewards) + sum(DailyRewards) * DurationDays));
}

}  // namespace Vaziza::Shop
