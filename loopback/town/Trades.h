#pragma once
#include "loopback/town/Belongings.h"
#include "loopback/town/Inbox.h"

namespace Vaziza::Loopback {

// Two people who swap. What they offer lies on the table and belongs to nobody until both have agreed. Any change takes
// both agreements back, so that one which comes too late counts for nothing. Who lives here swaps as art/town says.
class Trades {
 public:
  using Later = std::function<void(double seconds, std::function<void()> action)>;
  Trades(Server& server, const Rooms& rooms, Belongings& belongings, Inbox& inbox, Later later);
  std::vector<Goods> OnTables() const;
  void CancelAll(Account& account);

 private:
  using Json = nlohmann::json;
  using State = fbs::inbox::TraderState;
  struct Side {
    std::string id;  // whose
    std::vector<Goods> offer{};
    State state = State::NONE;
  };
  struct Trade {
    Side mine, theirs;  // of whoever began, and of the other one
    bool hasGreeted = false, hasChangedMind = false;  // who lives here
    Side& Of(const std::string& id) { return mine.id == id ? mine : theirs; }
    Side& Other(const std::string& id) { return mine.id == id ? theirs : mine; }
    bool IsBetween(const std::string& a, const std::string& b) const {
      return (mine.id == a && theirs.id == b) || (mine.id == b && theirs.id == a);
    }
    bool IsAgreed() const { return mine.state >= State::Accepted && theirs.state >= State::Accepted; }
  };

  Trade* Find(const std::string& a, const std::string& b);
  Trade& Needed(const Call& call, const flatbuffers::String* partnerId);
  Json Offer(Trade& trade, Account& account, const std::vector<Goods>& wanted);  // what has changed
  void Set(Trade& trade, Account& account, State state);
  void Remove(const Trade& trade);
  flatbuffers::Offset<fbs::inbox::Trade> Write(Call& call, const Trade& trade);
  // To the other one, and to other devices of whoever did it.
  void Tell(const Call& call, const Trade& trade, std::string_view step, Json changes = {});
  void Answer();

  const Json* HabitsOf(const std::string& userId) const;  // none: that one doesn't live here
  void Expect(const Trade& trade);  // who lives here thinks about it
  void Act(const std::string& residentId, const std::string& userId);

  Server& _server;
  Belongings& _belongings;
  Inbox& _inbox;
  const Later _later;
  std::map<std::string, Json> _habits;  // of those who live here, by their ids; "": of all others
  std::set<std::string> _haveGoods;  // who of them has brought something along
  std::deque<Trade> _trades;
};

}  // namespace Vaziza::Loopback
