#pragma once
#include "shop/Rewards.h"

namespace Vaziza::Shop {

// How far somebody is with a card that they have bought.
struct UserPaymentCardState {
  std::string CardId{};
  fbs::shop::PaymentCardState State{};  // whether today's reward waits
  Clock::Utc ExpiresAt{}, NextResetAt{};

  static std::optional<UserPaymentCardState> Read(const fbs::shop::UserPaymentCardState* table);  // none for none
  bool HasExpired() const { return Clock::Current().UtcNow() >= ExpiresAt; }
  bool IsClaimable() const {
    return State == fbs::shop::PaymentCardState::Claimable || Clock::Current().UtcNow() >= NextResetAt;
  }
};

// Brings something at once, and then something more on each of so many days.
struct PaymentCard {
  std::string VazizaId{}, StoreId{};  // ours, and the store's
  int32_t DurationDays = 0;
  Rewards FixedRewards{}, DailyRewards{};  // neither is ever empty, and the first of each is a currency
  std::string Title{}, ImageUrl{}, BadgeText{};
  int32_t DailyResetHours = 0;
  std::optional<UserPaymentCardState> UserState{};  // none: the user has none

  static Ref<PaymentCard> Read(const fbs::shop::PaymentCard& table);  // throws for one that brings no currency
  Ref<GameItem> TotalRewards() const;  // all together, as if it were more of the first
  bool IsOwned() const { return UserState && !UserState->HasExpired(); }
  void UpdateUserState(std::optional<UserPaymentCardState> state) { UserState = std::move(state); }
};

struct ClaimPaymentCardResult {
  Shop::Rewards Rewards;
  std::optional<UserPaymentCardState> UpdatedUserState{};
};

}  // namespace Vaziza::Shop
