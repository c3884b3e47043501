#pragma once
#include "loopback/server/Books.h"
#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"
#include "loopback/town/Worlds.h"

namespace Vaziza::Loopback {

class Feed;

// What the servers tell of the town's places: directories, profiles, reviews and settings. What users make and change
// is kept for as long as the server runs.
class Places {
 public:
  using Things = flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>;
  // How many are in a room, or watch it, and what has to happen when somebody has made a new one, furnished like
  // another, given one up or changed one.
  struct Neighbours {
    std::function<int(const std::string& roomId)> countPeople, countSpectators;
    std::function<bool(const std::string& roomId)> isLive;
    std::function<void(const std::string& roomId, const std::string& scene, const Account& owner)> addRoom;
    std::function<void(const std::string& roomId)> empty;       // who is there finds oneself in the first of the town
    std::function<void(const std::string& roomId)> closeRoom;   // for good
    std::function<void(Account& account, std::string_view reason, const Deal& deal)> bring;  // without being asked
    // Everything that is somebody's, or what is that user's. Gives what who asks gets back.
    using TakeDown = flatbuffers::Offset<Things>(Call& call, const std::string& roomId, const std::string& ownerId);
    std::function<TakeDown> takeDown;
    std::function<void(const std::string& roomId)> tellChange;  // those who are there
    std::function<void(const fbs::networking::socket::room::iso::ModerateRoomRequest& request)> moderate;
    std::function<Feed&()> feed;  // where reviews are
    std::function<bool(const Account& a, const Account& b)> areInOneCrew;
    // The id of the user who has invited others into that place; none: the invitation doesn't lead there.
    std::function<std::string(const std::string& invite, const std::string& id)> whoInvites;
  };
  Places(Server& server, const Rooms& rooms, Neighbours neighbours);
  ~Places();

  flatbuffers::Offset<fbs::room::RoomInfo> WriteInfo(Call& call, const std::string& roomId);
  bool HasVisited(const Account& account, const std::string& id) { return std::ranges::count(VisitedBy(account), id) > 0; }
  // A room of that user, furnished like the one of that scene.
  void AddRoom(std::string id, const std::string& scene, const std::string& name, const Account& owner);
  // Where somebody begins. It is called after them, in their language, until they give it a name of their own.
  void AddHome(std::string id, const Account& owner);
  void NameHome(const Account& owner);
  // In which the town's people speak to somebody there: that of the client, unless its user looks for rooms in others.
  std::string LanguageIn(std::string_view roomId, const Account& reader, const std::string& ofClient) const;
  nlohmann::json InfoOf(const std::string& roomId) { return InfoOf(Find(roomId)); }
  nlohmann::json InfoOfWorld(const std::string& ids);  // with a colon: what somebody rents there
  enum class Admission { Visitor, Spectator };
  Admission LetIn(const Account& visitor, const std::string& id, const Entry& entry);  // or refuses them
  bool IsOpenTo(const Account& visitor, const std::string& id);                   // without a word at the door
  bool IsBanned(const Account& visitor, const std::string& id) const;             // for now
  static constexpr int Forever = std::numeric_limits<int>::max();  // as clients say it
  void Ban(const std::string& userId, const std::string& id, int seconds = Forever);
  void EndMonths(bool areAllOver = false);  // of rented rooms: they are paid for, or closed until their owner does it
  enum class Task { Design, Moderate };
  std::vector<std::string> PeopleWith(Task task, const std::string& id);  // in that room: the ids of users
  bool May(const Account& who, Task task, const std::string& id);
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::iso::RoomBoost>>> WriteBoosts(
      Call& call, const std::string& roomId) const;
  void NoteVisit(const Account& visitor, const std::string& id);  // they may want to find it again
  void NoteEndOfVisit(const Account& visitor);
  // None: it is the common place that somebody wants to enter.
  std::optional<Worlds::Rented> LetIntoWorld(Call& call, const std::string& world, const std::string& instance,
                                             const Entry& entry);
  std::string NameOfWorld(const std::string& id) { return Find(id).world["info"]["room_address"]["display_name"]; }

 private:
  using Json = nlohmann::json;
  struct Place {
    std::string id, scene;
    Json room, world;  // the profiles, as anybody sees them
    std::string password{};
    Json products = Json::array();  // that its scripts may offer
    Json news = Json::array();      // what its maker says of each version, the latest first
    int visits = 0;                 // since the town's files were written
    std::string givenName{};        // by the town
    bool hasChosenLanguage = false;  // its owner
    bool isTowns = false;            // where its people speak whatever their guests do
  };
  struct Boost {
    std::string userId;
    Clock::Utc endsAt;
  };
  struct Opinion {  // of a user about a world
    bool follows = false, isFavorite = false;
    int liked = 0;
    std::string review{};
  };
  void ShowPicture(Place& place, const std::string& name) const;
  std::string NameAfter(const Account& owner) const;
  using Entries = std::vector<flatbuffers::Offset<fbs::room::directory::DirectoryEntry>>;

  static constexpr auto VisitDeed = "visit", BanDeed = "banned from a room", BoostDeed = "boosted a room",
                        MonthDeed = "end of a room's month", LeaveDeed = "left a place",
                        NameDeed = "named a home";
  static constexpr size_t PageSize = 8;
  static constexpr int MostRented = 2, MostInside = 20;  // rooms, for each user; people
  void EndVisit(const std::string& visitorId);
  int64_t CountStay(const Account& visitor, const Place& place) const;  // in seconds, all visits together
  static int RentOf(const Place& place);  // in gold, for a month; 0: nothing is for rent there
  Json AsNow(Json info, const Account& reader);  // what is told of a world, or of a rented room
  template <class T>
  static std::vector<T> PageOf(const std::vector<T>& all, size_t first, size_t size, bool& hasMore) {
    const size_t begin = std::min(first, all.size()), end = std::min(begin + size, all.size());
    hasMore = end < all.size();
    return {all.begin() + ptrdiff_t(begin), all.begin() + ptrdiff_t(end)};
  }

  void ReadWorlds();  // in three dimensions: those that it doesn't know yet
  Place* TryFind(std::string_view id);  // none: it isn't there, or not any more
  Place& Find(std::string_view id);
  Account* OwnerOf(const Json& about) const;  // a room or what is rented; none: it is nobody's
  static bool IsOwner(const Place& place, const Account& account);
  Json* FindRented(const std::string& id);  // as a world; none: it isn't rented
  Json& RentedBy(const Account& account, const flatbuffers::String* id);
  static std::string PolicyOf(const Json& access);  // of a rented room: as the settings of any other room put it
  bool IsOpenTo(const Account& visitor, const std::string& id, const Entry& entry);
  bool IsInvited(const Account& visitor, const std::string& id, const Entry& entry);  // by those who look after it
  std::vector<Boost> BoostsOf(const std::string& id) const;  // that go on
  std::vector<const Account*> BannedFrom(const std::string& id) const;
  std::vector<std::string>& VisitedBy(const Account& account);
  std::vector<std::string> RoomsVisitedBy(const Account& account, size_t most);
  Json RoomOf(const Place& place, const Account& reader) const;
  Json WorldOf(const Place& place, const Account& reader);
  Json InfoOf(const Place& place) const;
  Json InfoFor(const Account& reader, const Place& place) const;
  void NameFriends(Json& info, const std::string& id, const Account& reader) const;  // who are there now
  static Json ProductOf(const Place& place, std::string_view id);  // none: it isn't for sale
  flatbuffers::Offset<fbs::room::RoomProfile> WriteProfile(Call& call, const Place& place);
  flatbuffers::Offset<fbs::world::WorldInfo> WriteWorld(Call& call, const Json& info);
  flatbuffers::Offset<fbs::room::directory::DirectoryEntry> WriteEntry(Call& call, const Place& place, bool asWorld);
  flatbuffers::Offset<fbs::room::directory::DirectoryEntry> WriteOpening(Call& call, const Place& place, int64_t starts,
                                                                        int64_t ends, std::string_view caption);
  Entries WriteEntries(Call& call, std::span<const std::string> scenes, bool asWorlds = false);
  std::vector<std::string> ScenesOf(const Account& reader, std::string_view section, std::string_view filter) const;

  class Sections;
  void AddTravel(Call& call, Sections& sections);
  void AddWorlds(Call& call, Sections& sections);
  Entries WriteRented(Call& call, const std::function<bool(const Json& info)>& isWanted);

  void AnswerDirectory();
  void AnswerLists();
  void AnswerSearch();
  void AnswerCreations();
  void AnswerRooms();
  void AnswerWorlds();
  void AnswerOwnedRooms();
  void OpenRented(Json& info);
  void EndMonth(Json& info);
  flatbuffers::Offset<Things> Close(Call& call, std::string id);  // for good: what was the user's in there
  void AnswerBans();

  Server& _server;
  const Rooms& _rooms;
  const Neighbours _neighbours;
  JsonTables _tables;
  std::vector<Place> _places, _worlds;  // the latter have three dimensions, and no room's profile
  std::vector<Json> _owned;  // rented rooms
  std::map<std::string, std::vector<Json>> _designs;  // clothes, by the id of who has made them
  std::map<std::pair<std::string, std::string>, Opinion> _opinions;  // by user and world
  std::map<std::string, std::vector<std::string>> _crewRooms;        // ids, by crew
  std::set<std::string> _reminders;  // user and entry
  std::map<std::string, std::vector<std::string>> _languages;  // of the rooms that users look for
  std::map<std::string, std::vector<Boost>> _boosts;  // by room or world
  std::map<std::string, std::map<std::string, Clock::Utc>> _banned;  // until when: users, by room or world
  std::map<std::string, std::set<std::string>> _invited;             // the same: who may come though it is closed
  std::map<std::string, std::vector<std::string>> _visited;  // places, the last one first, by user
  std::map<std::string, std::pair<std::string, Clock::Utc>> _inside;  // where users are, and since when
  std::map<std::pair<std::string, std::string>, int64_t> _stays;      // seconds, by user and place
};

}  // namespace Vaziza::Loopback
