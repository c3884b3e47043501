#pragma once
#include "loopback/JsonTables.h"
#include "loopback/Rooms.h"
#include "loopback/Server.h"

namespace Vaziza::Loopback {

class Feed;

// What the servers tell of the town's places: directories, profiles, reviews and settings. What users make and change
// is kept for as long as the server runs.
class Places {
 public:
  // How many are in a room, and what has to happen when somebody has made a new one, furnished like another, given one
  // up or changed one.
  struct Town {
    std::function<int(const std::string& roomId)> countPeople;
    std::function<void(const std::string& roomId, const std::string& scene, const Account& owner)> addRoom;
    std::function<void(const std::string& roomId)> closeRoom;   // who is there finds oneself in the first of the town
    std::function<void(const std::string& roomId)> tellChange;  // those who are there
    std::function<void(const fbs::networking::socket::room::iso::ModerateRoomRequest& request)> moderate;
    std::function<Feed&()> feed;  // where reviews are
  };
  Places(Server& server, const Rooms& rooms, Town town);

  flatbuffers::Offset<fbs::room::RoomInfo> WriteInfo(Call& call, const std::string& roomId);
  // A room of that user, furnished like the one of that scene.
  void AddRoom(std::string id, const std::string& scene, const std::string& name, const Account& owner);
  nlohmann::json InfoOf(const std::string& roomId) { return InfoOf(Find(roomId)); }
  std::string NameOfWorld(const std::string& id) { return Find(id).world["info"]["room_address"]["display_name"]; }

 private:
  using Json = nlohmann::json;
  struct Place {
    std::string id, scene;
    Json room, world;  // the profiles, as anybody sees them
    std::set<std::string> banned{};
    Json products = Json::array();  // that its scripts may offer
  };
  struct Opinion {  // of a user about a world
    bool follows = false, isFavorite = false;
    int liked = 0;
    std::string review{};
  };
  static void ShowPicture(Place& place, const std::string& picture);  // whose address goes on with "-small" or not
  using Entries = std::vector<flatbuffers::Offset<fbs::room::directory::DirectoryEntry>>;

  static constexpr size_t PageSize = 8;
  static constexpr int RentPrice = 50;  // in gold, for a month
  static Json ToJson(const Account& account);
  void Refresh(Json& entry) const;  // and all that is in it
  template <class T>
  static std::vector<T> PageOf(const std::vector<T>& all, size_t first, size_t size, bool& hasMore) {
    const size_t begin = std::min(first, all.size()), end = std::min(begin + size, all.size());
    hasMore = end < all.size();
    return {all.begin() + ptrdiff_t(begin), all.begin() + ptrdiff_t(end)};
  }

  void ReadWorlds(const Rooms& rooms);  // in three dimensions
  Place& Find(std::string_view id);
  Json& FindOwned(const std::string& id);  // a rented room, as a world
  Json RoomOf(const Place& place, const Account& reader) const;
  Json WorldOf(const Place& place, const Account& reader);
  Json InfoOf(const Place& place) const;
  void NameFriends(Json& info, const Account& reader) const;  // of whoever reads it
  static Json ProductOf(const Place& place, std::string_view id);  // none: it isn't for sale
  flatbuffers::Offset<fbs::room::RoomProfile> WriteProfile(Call& call, const Place& place);
  flatbuffers::Offset<fbs::world::WorldInfo> WriteWorld(Call& call, const Json& info);
  flatbuffers::Offset<fbs::room::directory::DirectoryEntry> WriteEntry(Call& call, const Place& place, bool asWorld);
  flatbuffers::Offset<fbs::room::directory::DirectoryEntry> WriteOpening(Call& call, const Place& place, int64_t starts,
                                                                        int64_t ends, std::string_view caption);
  Entries WriteEntries(Call& call, std::span<const std::string> scenes, bool asWorlds = false);
  std::vector<std::string> ScenesOf(std::string_view section, std::string_view filter) const;

  void AnswerDirectory();
  void AnswerSearch();
  void AnswerRooms();
  void AnswerWorlds();
  void AnswerOwnedRooms();

  Server& _server;
  const Town _town;
  JsonTables _tables;
  std::vector<Place> _places, _worlds;  // the latter have three dimensions, and no room's profile
  std::vector<Json> _owned;  // rented rooms
  std::map<std::string, std::vector<Json>> _designs;  // clothes, by the id of who has made them
  std::map<std::pair<std::string, std::string>, Opinion> _opinions;  // by user and world
  std::map<std::string, std::vector<std::string>> _crewRooms;        // ids, by crew
  std::set<std::string> _reminders;  // user and entry
};

}  // namespace Vaziza::Loopback
