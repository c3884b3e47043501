#pragma once
#include "loopback/Belongings.h"

namespace Vaziza::Loopback {

// The town's crews, who is in them and who would like to be: art/town/crews.json. Their rooms are in Places.h.
class Crews {
 public:
  Crews(Server& server, const Rooms& rooms);
  void SetRank(Account& account, const std::string& rank);  // in their crew; NONE: they are sent out
  void LetAsk(const Account& account);                      // somebody would like to be in their crew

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
    Rank RankOf(const std::string& userId) const;
    void Forget(const std::string& userId);  // in whichever way they stand to it
    void Put(const std::string& userId, Rank rank);
  };

  Crew& Find(const flatbuffers::String* id);
  Crew* CrewOf(const Account& account);  // none: they are in none
  Crew& OwnCrew(const Account& account, Rank atLeast);
  void Settle();  // those of whom the town says how they stand, once they have an account
  flatbuffers::Offset<fbs::crew::Crew> Write(Call& call, const Crew& crew);
  flatbuffers::Offset<fbs::crew::CrewProfile> WriteProfile(Call& call, const Crew& crew);
  std::vector<flatbuffers::Offset<fbs::user::User>> WriteUsers(Call& call, std::span<const std::string> ids);
  void Tell(const std::string& userId);  // which crew they are in now, and as what
  static void Change(Json& record, const flatbuffers::String* name, const flatbuffers::String* description, bool isOpen,
                     Json flag);
  void AnswerQuestions();
  void AnswerMembers();
  void AnswerChanges();
  void AnswerEvents();

  Server& _server;
  JsonTables _tables;
  std::deque<Crew> _crews;
  struct Standing {
    std::string username, crewId;
    Rank rank;
  };
  std::vector<Standing> _standings;
};

}  // namespace Vaziza::Loopback
