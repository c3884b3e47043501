#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// Furniture that somebody has filled for others to draw from, at a price. It draws by the odds that it tells, one thing
// each time, until it is empty. What is in one, and what it has earned, belongs to nobody until it is taken out.
class Machines {
 public:
  struct Neighbours {
    std::function<void(const std::string& roomId, const std::string& entityId)> tellChange;  // its sign is another
    std::function<bool(const std::string& roomId, const std::string& entityId, const Account& who)> isOwner;
    // As news tell it: the room's address, and what kind of furniture it is.
    std::function<nlohmann::json(const std::string& roomId, const std::string& entityId)> whereabouts;
    std::function<Account*(const std::string& roomId)> findBuyer;  // who lives here, and likes to try; may be none
    std::function<void(double seconds, std::function<void()> action)> later;
  };
  Machines(Server& server, const Rooms& rooms, Belongings& belongings, Neighbours neighbours);

  Rooms::Signs SignsIn(const std::string& roomId, const Account& viewer) const;
  void TakeDown(const std::string& roomId, const std::string& entityId);  // its owner gets everything
  nlohmann::json EarningsOf(const Account& owner) const;  // fbs.user.PinnedActivityGrabToClaim, of each that has some
  std::vector<Goods> Contents() const;  // of all that users have filled
  void LetSomebodySpin();               // wherever they can

 private:
  using State = fbs::shop::UserGrabState;
  struct Odds {
    fbs::item::ItemRarity rarity{};
    uint32_t percent = 0;
  };
  struct Spin {
    std::string id, userId;
    Goods paid, won;
    int64_t at = 0;
  };
  struct Machine {
    std::string id, roomId, entityId, instanceId, ownerId, title{};
    Goods price{Goods::Type::Gold, 200};
    std::vector<Odds> odds{};
    std::vector<Goods> items{}, earned{};
    State state = State::Disabled;
    uint64_t version = 0;
    std::vector<Spin> spins{};            // the newest first
    std::set<std::string> watchers{};     // who has looked at it
  };

  void ReadMachines(const Rooms& rooms);
  void Answer();
  Machine& Find(const flatbuffers::String* id);                 // refuses if there is none
  Machine& FindOwn(const Call& call, const flatbuffers::String* id);
  void Fill(Account& owner, Machine& machine, std::vector<Goods> items);
  int64_t Count(const Machine& machine, fbs::item::ItemRarity rarity) const;
  std::vector<Odds> OddsOfRest(const Machine& machine) const;
  const Goods& Draw(const Machine& machine) const;
  fbs::item::ItemRarity RarityOf(const Goods& goods) const;
  int64_t Tax() const { return _tax; }
  void Tell(const Machine& machine, const Spin* spin = nullptr);  // whoever has looked at it
  void TellOwner(const Machine& machine);
  flatbuffers::Offset<fbs::shop::UserGrab> Write(Call& call, const Machine& machine);
  flatbuffers::Offset<fbs::shop::UserGrabSpinRecord> Write(Call& call, const Spin& spin);

  Server& _server;
  Belongings& _belongings;
  const Neighbours _neighbours;
  int64_t _tax = 0;  // percent
  std::deque<Machine> _machines;
};

}  // namespace Vaziza::Loopback
