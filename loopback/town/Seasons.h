#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// The season and the missions of art/town/season.json, and how far everybody is with them.
class Seasons {
 public:
  Seasons(Server& server, const Rooms& rooms, Belongings& belongings);
  ~Seasons();

  // What users do takes them further with what they have been asked for, by the "steps" of the file: what they did, in
  // which room, and with which thing. The same thing counts once.
  void Note(const Account& who, std::string_view deed, std::string_view room = {}, std::string_view thing = {});

  // Each of these is told to the account's clients.
  void Advance(const Account& account);               // the next request that isn't done yet, one step
  void EndMissionDay(const Account& account);         // the next one opens, and all of it is done
  void GiveXp(const Account& account, int64_t xp);
  void BeginAnew(const Account& account);  // another season, with fewer tiers
  void Live();                             // time has passed
  bool BeginPass(const Account& account, const std::string& product);  // that was paid for; false: it is no pass

 private:
  using Json = nlohmann::json;
  using SeasonTable = flatbuffers::Offset<fbs::season::Season>;
  struct Player {
    Clock::Utc since{}, today{};  // from when the season's times run, and those of the day
    std::set<std::string> counted{};  // requests, and the things that have brought them one step further
    Json season{}, requests{};    // as this player sees them: fbs.season.Season, GetSeasonQuestsResponse
    int64_t finalsClaimed = 0;
    int round = 0;  // so many seasons went by
  };

  Player& Of(const Account& account);
  void Begin(Player& player, const Account& account);
  static void ChooseCall(Player& player);
  Player& Playing(const Account& account, std::string_view seasonId);  // refuses if that season isn't on
  static bool HasSeason(const Account& account) { return account.username != "cleo"; }
  static bool KnowsPhone(const Player& player);
  // If the clock was ahead when the season began, it has just begun until that day.
  static int64_t AgeOf(const Player& player) { return std::max<int64_t>(SecondsSince(player.since), 0); }
  static void Gain(Player& player, int64_t xp);
  static std::vector<Goods> TakeRewards(Player& player, Json& tier);  // that are open, of both kinds
  static std::vector<Goods> TakeFinalRewards(Player& player);
  SeasonTable WriteSeason(Call& call, const Player& player);
  flatbuffers::Offset<fbs::season::QuestGroup> WriteRequests(Call& call, const Player& player, const char* group);
  void Tell(const Account& account);
  // --- Steps (SeasonsSteps.cpp)
  struct Quest {
    Json* record = nullptr;  // none: there is none of that id, or nobody can do anything for it now
    Json* campaign = nullptr;
  };
  Quest FindOpen(const Account& account, const std::string& id);
  void Step(const Account& account, const std::string& id);
  void Notice(const Account& account, const Json& quest, const Json* campaign);  // that it counts
  void LetStep();
  void TellMission(const Account& account, const Json& campaign);
  void AnswerSeason();
  void AnswerRequests();

  // --- Missions
  struct Missions {
    Json running = Json::array(), offered = Json::array();  // fbs.mission.CampaignV2, CampaignSelection
  };
  Missions& MissionsOf(const Account& account);
  void EndMissions(Missions& missions) const;  // whose time is up
  static void OpenDays(Json& campaign, int64_t since);  // one after the other
  static std::string LinkTo(const Missions& missions);  // none if there are none
  Json Activate(const Json& offer, const std::string& trackId) const;
  void AnswerMissions();

  Server& _server;
  Belongings& _belongings;
  JsonTables _tables;
  Json _town;
  std::map<std::string, Player> _players;     // by the account's id
  std::map<std::string, Missions> _missions;  // the same
  std::map<std::string, Clock::Utc> _noticed;  // by account and request: when they last saw how far they are
};

}  // namespace Vaziza::Loopback
