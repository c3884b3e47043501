#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// The town's crews, who is in them and who would like to be: art/town/crews.json. Their rooms are in Places.h.
class Crews {
 public:
  struct Team {
    nlohmann::json crew;  // an fbs.crew.Crew
    std::set<std::string> members;
    std::string Id() const { return crew["id"]; }
  };
  struct Neighbours {
    std::function<void(const Team& team)> hearTeam;  // that is another one now; without members: it is no more
    std::function<void(double seconds, std::function<void()> action)> later;
    std::vector<std::string> people;  // who live here: their ids
  };
  Crews(Server& server, const Rooms& rooms, Neighbours neighbours);
  void Welcome(const Account& account);  // some are in one from the beginning
  void SetRank(Account& account, const std::string& rank);  // in their crew; NONE: they are sent out
  void LetAsk(const Account& account);                      // somebody would like to be in their crew
  std::vector<Team> Teams() const;
  std::optional<Team> TeamOf(const Account& account) const;
  bool IsInvited(const Account& account, const std::string& crewId) const;
  bool AreInOne(const Account& a, const Account& b) const;
  // What one did in an event that is over: an fbs.networking.socket.events.CrewEventResult, and the tickets of its members.
  void Note(const std::string& crewId, nlohmann::json result, const std::map<std::string, int64_t>& tickets);

 private:
  using Json = nlohmann::json;
  using Rank = fbs::crew::CrewRank;
  struct Crew {
    Json record;  // an fbs.crew.CrewProfile, as anybody sees it
    std::vector<std::pair<std::string, Rank>> members{};  // by their ids
    std::vector<std::string> requests{}, invited{};       // the same
    int others = 0;  // who count, but whom nobody has met
    Json results = Json::array();
    std::string Id() const { return record["crew"]["id"]; }
    Team AsTeam() const;
    Rank RankOf(const std::string& userId) const;
    void Forget(const std::string& userId);  // in whichever way they stand to it
    void Put(const std::string& userId, Rank rank);
  };

  Crew& Find(const flatbuffers::String* id);
  Crew* CrewOf(const Account& account);  // none: they are in none
  Crew& OwnCrew(const Account& account, Rank atLeast);
  flatbuffers::Offset<fbs::crew::Crew> Write(Call& call, const Crew& crew);
  flatbuffers::Offset<fbs::crew::CrewProfile> WriteProfile(Call& call, const Crew& crew);
  std::vector<flatbuffers::Offset<fbs::user::User>> WriteUsers(Call& call, std::span<const std::string> ids);
  void Settle(const std::string& userId);                  // they have found one: the others needn't wait for them
  void Tell(const std::string& userId);                    // which crew they are in now, and as what
  void Tell(const Crew& crew, const std::string& userId, const Account* by = nullptr);  // where something has changed between them
  void TellOfRequests(const Crew& crew);                   // those who may let somebody in
  void TellOfMember(const Crew& crew, const Account& newcomer, const Account* by = nullptr);  // who let them in, if anybody
  // Those who live here come where they are asked to, and let others in. Two are curious about what is new.
  std::vector<std::string> Curious() const;  // who could
  void LetJoin(double after, const std::string& crewId, const std::string& personId);
  void LetAnswer(const std::string& crewId, const std::string& userId);
  static void Change(Json& record, const flatbuffers::String* name, const flatbuffers::String* description, bool isOpen,
                     Json flag);
  static std::vector<std::pair<std::string, uint64_t>> ShareOut(const Crew& crew, const Json& result);  // by member
  void AnswerQuestions();
  void AnswerMembers();
  void AnswerChanges();
  void AnswerEvents();

  Server& _server;
  const Neighbours _neighbours;
  JsonTables _tables;
  std::deque<Crew> _crews;
  struct Standing {
    std::string username, crewId;
    Rank rank;
  };
  std::vector<Standing> _standings;
};

}  // namespace Vaziza::Loopback
