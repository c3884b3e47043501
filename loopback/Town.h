#pragma once
#include <nlohmann/json.hpp>
#include <thread>

#include "loopback/Rooms.h"
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// The rooms of the town and those who live there. They walk about, talk when they like to, and answer.
class Town {
 public:
  Town(Server& server, std::filesystem::path content);
  ~Town();

 private:
  struct Person {
    std::string key, id, username, displayName, likesTo;
    std::vector<Worn> outfit;
    std::vector<std::string> greets, alone, goodbyes;
    std::map<std::string, std::vector<std::string>> answers;  // by the sort of remark
  };
  struct Guest {
    const Person* person;
    double x = 0, z = 0;  // tiles from the near corner
    std::string seat;     // the furniture; empty: they stand
    int anchor = 0;
    std::string animation;
    fbs::geometry::IsoDirection direction{};
  };
  struct Place {
    std::string key, id, name, ownerId, picture;
    int width = 0, depth = 0;
    std::vector<Guest> guests;
    std::map<std::string, std::pair<double, double>> visitors;  // where users are, by their ids
  };
  struct Plan {  // something that happens later
    double at;
    std::function<void()> action;
  };

  void ReadPeople();
  void ReadPlaces();
  void Answer();
  Place& FindPlace(const fbs::networking::socket::room::ConnectRoomRequest& request);
  Place* PlaceOf(const Account& account);
  void Leave(const Account& account);
  flatbuffers::Offset<fbs::room::RoomInfo> Write(Call& call, const Place& place);
  flatbuffers::Offset<fbs::avatar::Avatar> Write(Call& call, const Place& place, const Guest& guest);
  flatbuffers::Offset<fbs::avatar::Avatar> Write(Call& call, const Place& place, const Account& account);
  void Say(Place& place, const std::string& userId, const std::string& text);
  void Reply(Place& place, const std::string& text);
  void Live();
  void Stir(Place& place);  // somebody there does something
  template <class F>
  void Tell(const Place& place, F write, const Account* except = nullptr);
  void Later(double seconds, std::function<void()> action);
  const std::string& Pick(const std::vector<std::string>& lines);

  Server& _server;
  const Rooms _rooms;
  std::vector<Person> _people;
  std::vector<Place> _places;
  nlohmann::json _remarks;
  Server::Handlers _others;  // what the server answered before
  std::vector<Plan> _plans;
  std::map<const void*, size_t> _told;  // which line comes next
  std::jthread _life;
};

}  // namespace Vaziza::Loopback
