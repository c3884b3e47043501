#pragma once
#include "loopback/JsonTables.h"
#include "loopback/Rooms.h"
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// What everybody owns, a few of each thing, and what they have put up and taken down in rooms since the server started.
class Belongings {
 public:
  using Deploy = fbs::networking::socket::room::iso::DeployRoomStructuresRequest;

  Belongings(Server& server, const Rooms& rooms);

  void Change(const Account& account, const Deploy& request);
  // What comes of it when somebody uses a piece in a room of art/furniture.
  struct Effect {
    std::string newState{};
    uint8_t roll = 0;  // of a dice
    struct Destination {
      std::string room, piece;  // both empty: wherever it leads
    };
    std::optional<Destination> destination{};
  };
  Effect Use(const std::string& roomId, std::string_view room,
             const fbs::networking::socket::room::iso::FurnitureUseRequest& request);
  // The middle of a piece, in tiles; none: it isn't there.
  std::optional<std::pair<float, float>> PlaceOf(const std::string& roomId, std::string_view room, const std::string& id);
  const Rooms::Changes& ChangesOf(const std::string& roomId) { return _changes[roomId]; }
  std::vector<std::string> TeleportersIn(const std::string& roomId, std::string_view room);  // finished buffers

 private:
  using Things = std::map<std::string, std::string>;  // the types of items, by their ids
  struct Collection {
    std::string id, name, icon;
    Things things{};
    nlohmann::json Record() const;
  };
  std::string Find(const std::string& roomId, std::string_view room, const std::string& id);  // a finished buffer
  void AnswerInventory();
  void AnswerCollections();
  static nlohmann::json ViewOf(const Things& things);

  Server& _server;
  const Rooms& _rooms;
  JsonTables _tables;
  std::map<std::string, Rooms::Changes> _changes;                     // by room
  std::map<std::pair<std::string, std::string>, uint32_t> _deployed;  // by account and item
  std::map<std::string, Things> _marked, _hidden;                     // by account
  std::map<std::string, std::vector<Collection>> _collections;
};

}  // namespace Vaziza::Loopback
