#pragma once

namespace Vaziza {
class GameItem;
class Outfit;
}  // namespace Vaziza

namespace Vaziza::Events {

class EventWallet;

// A look that users vote on, and from where to where it walks.
struct StyleContestant {
  uint32_t EntryId = 0;
  Ref<const Vaziza::Outfit> Outfit{};
  Vector3 StartPosition{}, EndPosition{};

  static StyleContestant Read(const fbs::events::style::StyleContestant* table);  // throws of none
};
using StylePair = std::array<StyleContestant, 2>;

struct StyleVote {  // what came of it, and who comes next
  std::array<std::string, 2> Usernames{};
  std::array<int, 2> Percents{};
  bool IsFirstWinner = false;
  int64_t TicketsWon = 0, Tickets = 0;
  int RanksAdvanced = 0, Rank = 0, Combo = 0;
  uint32_t CurrentBaseTickets = 0;
  std::vector<Ref<GameItem>> ActionRewards{};
  StylePair Next{};  // without looks if there is nobody else
  Ref<EventWallet> Wallet{};  // the user's, as it is then

  static StyleVote Read(const fbs::networking::socket::events::style::JudgeContestantsResponse& table);
};

}  // namespace Vaziza::Events
