#pragma once

namespace Vaziza {
class GameItem;
class Outfit;
class User;
struct Crew;
}  // namespace Vaziza

namespace Vaziza::Events {

// Somebody's place among others: a user's, a crew's, or that of a look, which has both a user and an outfit.
struct EventRank {
  Ref<Vaziza::User> User{};
  Ref<const Vaziza::Crew> Crew{};
  int64_t Rank = 0, Tickets = 0;
  std::string IconUrl{};
  Ref<const Outfit> EntryOutfit{};

  static std::optional<EventRank> Read(const fbs::events::Rank* table);  // none of none
};

struct EventLeaderboard {  // one page
  std::vector<EventRank> Ranks{};
  std::optional<EventRank> LocalRank{};
  uint64_t LocalTicketsToNextRank = 0;

  static EventLeaderboard Read(const fbs::networking::socket::events::GetLeaderboardResponseV2& table);
};

struct LocalEventRanks {  // of the user, of their crew, and of what they submitted
  std::optional<EventRank> User{}, Crew{}, Entry{};

  static LocalEventRanks Read(const fbs::networking::socket::events::GetLocalRanksResponse& table);
};

struct TierReward {
  uint32_t Min = 0, Max = 0;  // ranks; who only takes part reaches it with so many tickets
  std::vector<Ref<GameItem>> Rewards{};
  std::string IconUrl{};
};

struct TierRank {  // where one stands between the rewards
  uint64_t Rank = 0, TicketsToNext = 0, Tickets = 0;
  std::vector<TierReward> Rewards{};

  static TierRank Read(const fbs::networking::socket::events::GetTierRewardsResponseV2& table);
};

}  // namespace Vaziza::Events
