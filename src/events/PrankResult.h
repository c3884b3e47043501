#pragma once

namespace Vaziza {
class GameItem;
}

namespace Vaziza::Events {

class EventWallet;

struct PrankResult {
  bool Success = false;  // nobody noticed
  std::vector<Ref<GameItem>> ActionRewards{};
  int StageIndex = 0, NextPrankChance = 0;
  int64_t TicketsWon = 0, Tickets = 0;  // and in all
  int RanksAdvanced = 0, Rank = 0;
  int CurrentStreak = 0;
  float CurrentStreakBonus = 0;
  Ref<EventWallet> Wallet{};  // the user's, as it is then

  static PrankResult Read(const fbs::networking::socket::events::prank::PrankResponse& table);
};

}  // namespace Vaziza::Events
