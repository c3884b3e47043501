#pragma once
#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// What there is to be owned, what everybody begins with, and what they have put up and taken down in rooms. How things
// and money change hands stands in Books.h.
class Belongings {
 public:
  using Deploy = fbs::networking::socket::room::iso::DeployRoomStructuresRequest;
  using Source = fbs::networking::socket::notification::InventoryChangeSource;

  Belongings(Server& server, const Rooms& rooms);

  void Welcome(Account& account);  // gives them what the town has for them
  void MoveIn(Account& owner, const std::string& roomId, std::string_view room);  // what stands there is theirs
  // A thing as the town's files have it: an fbs.item.GameItem. Refuses what nobody knows.
  const nlohmann::json& ItemOf(const std::string& id) const;
  bool IsForEverybody(const std::string& id) const;  // nobody has to own it
  static void DressPet(nlohmann::json& info);  // in those of its things that it wears
  // For answers, with all that the client has to know of it.
  flatbuffers::Offset<fbs::item::GameItem> Write(Call& call, const Goods& goods);
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Write(
      Call& call, const std::vector<Goods>& goods);
  // What may be in a container, and how many of it somebody has; none for all other things.
  flatbuffers::Offset<fbs::container::ContainerDetails> WriteContents(Call& call, const Goods& goods);
  // What comes and goes by itself: an exchange, of which the account's clients are told. Those who asked for something
  // get it with their answer instead, or it would count twice.
  void Bring(Account& account, std::string_view reason, const Deal& deal, Source source = Source::ServerReward);

  void Change(Account& account, const Deploy& request, bool isOwner);  // only owners choose what is behind a room
  struct TakenDown {
    std::vector<std::string> pieces;  // their ids
    std::vector<Goods> returned;      // to whoever has asked; others have theirs back, too
  };
  // What is one owner's, or everybody's.
  TakenDown TakeDown(const Account& account, const std::string& roomId, const std::string& ownerId);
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
  std::string Find(const std::string& roomId, std::string_view room, const std::string& id);  // a finished buffer
  // The middle of a piece, in tiles; none: it isn't there.
  std::optional<std::pair<float, float>> PlaceOf(const std::string& roomId, std::string_view room, const std::string& id);
  const Rooms::Changes& ChangesOf(const std::string& roomId) { return _changes[roomId]; }
  std::vector<Bounds> ObstaclesIn(const std::string& roomId, std::string_view room);  // as pieces tell their place
  std::vector<std::string> TeleportersIn(const std::string& roomId, std::string_view room);  // finished buffers
  std::function<bool(const Account& account)> IsMember = [](auto&) { return true; };  // the shop knows who has subscribed

 private:
  void TellOwner(const Account& owner);  // that others have moved something of theirs
  using Things = std::map<std::string, Goods>;  // by their keys
  struct Collection {
    std::string id, name, icon;
    Things things{};
    nlohmann::json Record() const;
  };
  std::set<std::string> PiecesIn(const std::string& roomId, std::string_view room);  // their ids, also of what was taken away
  void ReadItems();
  void AnswerInventory();
  flatbuffers::Offset<fbs::networking::socket::user::GetInventoryResponse> WriteInventory(
      Call& call, fbs::networking::socket::user::InventoryRequestType wanted);
  void AnswerCollections();
  std::vector<Collection>& CollectionsOf(const Account& account);
  static nlohmann::json ViewOf(const Call& call, const Things& things);

  Server& _server;
  const Rooms& _rooms;
  JsonTables _tables;
  std::map<std::string, nlohmann::json> _items, _wallets;  // by id; by the user name, and "else"
  std::map<std::string, nlohmann::json> _contents;          // fbs.container.ContainerDetails, by container
  std::map<std::string, std::string> _told;                // finished fbs.item.GameItem of things like all others
  std::set<std::string> _petClothes;
  std::vector<Goods> _common, _many, _odd;  // with which people begin
  std::map<std::string, std::string> _descriptors;         // finished fbs.item.GameItemDescriptor, by item
  std::map<std::string, Rooms::Changes> _changes;          // by room
  std::map<std::string, Things> _marked, _hidden;                     // by account
  std::map<std::string, std::vector<Collection>> _collections;  // by account
  nlohmann::json _firstCollections, _collectionIcons;
};

}  // namespace Vaziza::Loopback
