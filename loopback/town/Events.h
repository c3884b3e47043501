#pragma once
#include "loopback/town/Belongings.h"
#include "loopback/town/Crews.h"

namespace Vaziza::Loopback {

constexpr auto EventTable = "fbs.events.Event";

inline Goods EventGoods(const std::string& id, int64_t amount = 1) { return {Goods::Type::Collectible, amount, id}; }
int64_t SecondsTo(Clock::Utc time);  // 0: it is over

// The event that runs in the town, and how accounts and crews stand in it: art/town/events.json. None does until somebody
// orders it (loopback/Orders.h), or they take turns. What accounts have for it lies among their belongings.
class Events {
 public:
  Events(Server& server, const Rooms& rooms, Belongings& belongings, Crews& crews);
  ~Events();
  // "style", "prank", "donate" or "studio", in the place of what runs; empty: that is over, and whoever took part is
  // rewarded. Everybody hears of it.
  void Begin(const std::string& kind);
  bool IsIn(const std::string& roomId) const;
  // Somebody has said or done something there. If there is a microphone, that is on the tape, and wins them tickets.
  void Hear(const Account& who, const std::string& roomId);
  std::string RulesIn(const std::string& roomId) const;  // what somebody there says to whoever comes; empty: they can see them
  std::set<std::string> HostsIn(const std::string& roomId) const;  // who wants something there: their ids
  bool IsVotedOnIn(const std::string& roomId, const std::string& username) const;  // nobody stands beside themselves
  // Whether somebody there stands before those who are voted on. The depth counts from the far end.
  bool HidesContestants(const std::string& roomId, double x, double z) const;
  std::function<void(const Account& to, const std::string& by, const std::string& text)> OnRemark = [](auto&...) {};
  std::function<void(const std::set<std::string>& hosts)> OnChange = [](auto&) {};  // they are those of the event before
  void TakeTurns() { _takeTurns = true; }  // an hour after one has ended the next begins
  void Live();

 private:
  using Json = nlohmann::json;
  struct Standing {
    int64_t tickets = 0, won = 0;                     // the last of the first, since the event began
    int64_t entryTickets = 0, judges = 0;             // for looks, when they were counted
    Clock::Utc judgedSince{};
    int energy = 0;                                   // when it was counted
    Clock::Utc energySince{}, partyEndsAt{}, bonusEndsAt{};  // the last: somebody else wants something, too
    float partyBonus = 0;
    std::map<std::pair<int, bool>, Json> boosts{};    // of themes, and of what was submitted for them
    std::map<int, Json> submitted{};                  // by theme: clothes
    std::set<int> claimed{};                          // chests
    // In the event's room (EventsRoom.cpp). None: as the town's file has it.
    std::optional<int> stage{}, combo{};
    int streak = 3, votes = 0;
    std::array<int, 3> given{};  // by track
  };
  void SetRunning(const std::string& kind);
  void Welcome(Account& account);  // who comes for the first time
  const Json& Running() const;     // refuses if nothing runs
  const Json& Find(const flatbuffers::String* id) const;
  Standing& Of(Account& account);
  Json& BoostOf(Standing& standing, int theme, bool isForEntry) const;
  int64_t CountNewVotes(const Standing& standing) const;
  int64_t CountEntryTickets(const Standing& standing) const;
  void CountVotes(Standing& standing);  // before other ones begin
  int CountEnergy(const Standing& standing) const;
  Json EnergyOf(const Standing& standing) const;
  Json WalletOf(Account& account);
  Json EventFor(Account& account);
  Json InfoFor(Account& account);
  Json RankOf(Account& account, int64_t tickets) const;
  std::map<std::string, int64_t> Tickets() const;  // by who has some
  std::vector<Json> CrewRanks() const;             // an fbs.events.Rank each, the best first
  Json CrewRankOf(const Account& account) const;   // null: they are in none
  Json Now(Json value) const;  // as much later as the event is old

  void Tell(Account& account);
  void Remark(const Account& to, const std::string& on) const;  // if somebody has something to say of it
  void UseEnergy(Account& account);
  int RunningTheme() const;  // refuses if none runs
  double BoostOf(Account& account);
  void Reward(Account& account, const Json& tier, const std::string& goal, std::optional<int> tickets = {});
  bool RewardRank(Account& account, const char* tiers, int64_t rank, const std::string& crew = {});  // false: it brings nothing
  void RewardRanks();
  Json Win(Account& account, double base, std::optional<double> boost, int times = 1);
  Json RoomFor(Account& account);
  Json OrderOf(Account& account, int track);
  Json PairOf(int number) const;
  static int ChanceAt(int stage);
  static double StreakBonus(const Standing& standing) { return standing.streak < 3 ? 0 : 0.1 * std::min(standing.streak, 10); }

  void AnswerReaders();
  void AnswerBuyers();
  void AnswerRoom();
  void TellElsewhere();
  template <class Response>
  flatbuffers::Offset<Response> Tell(Call& call, const Json& answer) {
    return call.Embed<Response>(_tables.Write(Response::GetFullyQualifiedName(), answer));
  }

  Server& _server;
  Belongings& _belongings;
  Crews& _crews;
  JsonTables _tables;
  Json _events;
  const Json* _running = nullptr;
  Clock::Utc _since{};     // that one runs, or none
  size_t _next = 0;        // whose turn it is
  bool _takeTurns = false;
  std::map<std::string, Standing> _standings{};  // by account, in the running event
};

}  // namespace Vaziza::Loopback
