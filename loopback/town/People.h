#pragma once
#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// Those who live in the town, as accounts like any other: their profiles, who follows whom, and what has happened
// around the user. What users change stays changed.
class People {
 public:
  using Posts = std::vector<flatbuffers::Offset<fbs::feed::Post>>;
  struct Neighbours {
    std::function<Posts(Call& call, const std::string& userId)> postsOf;  // which suggestions show
    std::function<nlohmann::json(const Account& reader, const std::string& postId)> postNow;  // null: it isn't there
    std::function<std::vector<std::string>(const Account& account)> partnersOf;  // with whom they write, the latest first
    std::function<bool(const Account& account)> isMember;                 // has subscribed
    std::function<nlohmann::json(const Account& account)> soldBy;         // what they haven't been paid for; null: nothing
    std::function<nlohmann::json(const Account& account)> earnedBy;       // their machines: a list
  };
  People(Server& server, const Rooms& rooms, Neighbours neighbours);
  using Accounts = std::vector<Account*>;
  void Add(Account& account);  // can be found from now on
  Accounts FindByName(const Account& me, const std::string& text) const;

 private:

  void Read(const Rooms& rooms);
  nlohmann::json Read(const fbs::item::GameItem& thing) const;
  void AddResident(nlohmann::json entry);
  Account& AddPerson(const nlohmann::json& user);
  std::string UserOf(const Account& account);  // a finished fbs.user.User
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::user::UserStatus>>> WriteAll(
      Call& call, const Accounts& accounts);
  Accounts Where(const std::function<bool(const Account& account)>& isLike) const;
  Accounts StrangersTo(const Account& me) const;  // whom one might want to follow
  Accounts ContactsOf(const Account& me) const;   // those of them whose numbers one has
  void AnswerBackgrounds();
  void AnswerLists();
  void AnswerSearch();
  void AnswerActivity();
  void AnswerShowcases();
  void AnswerWishes();
  void AnswerInvitations();

  Server& _server;
  const Neighbours _neighbours;
  JsonTables _tables;
  Accounts _all, _locals;  // in the order of the town; those who try the client out
  std::vector<nlohmann::json> _backgrounds;
  std::map<std::string, std::string> _clothes;  // as JSON, by item
  std::map<std::string, nlohmann::json> _said;  // what the house says of an item
  std::vector<nlohmann::json> _wishable;  // as wishes
  std::map<std::string, std::vector<nlohmann::json>> _showcases, _wishes;  // by the user's id, the newest first
  std::vector<std::string> _activities, _pinned;  // as JSON, the newest first
  std::set<std::pair<std::string, std::string>> _seen;  // who has seen which reminder
};

}  // namespace Vaziza::Loopback
