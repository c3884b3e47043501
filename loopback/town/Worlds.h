#pragma once
#include <filesystem>
#include <nlohmann/json_fwd.hpp>
#include <thread>

#include "engine/net/Server.h"
#include "loopback/town/Channels.h"
#include "loopback/town/WorldCrowd.h"

namespace Vaziza::Loopback {

struct Entry;

// Worlds in three dimensions, by the names of their folders below content/packed-worlds/. They have a server of their
// own, as everywhere: it names a scene, begins it once the client has it, and tells who else is there.
class Worlds {
 public:
  // Without channels nobody speaks there.
  Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk = {}, Channels* channels = nullptr);
  ~Worlds();

  std::string ManifestOf(const std::string& world);  // its address, as it is packed now; refuses if there is no such world
  // Below, a place is a world where all meet, or one that somebody has rented: each has its own people.
  std::string SocketOf(const std::string& place) const;
  Ref<WorldCrowd> Find(const std::string& place) const;  // none: there is no such place, or nobody has ever been there
  std::vector<Ref<WorldCrowd>> All() const;
  int CountPeople(const std::string& place) const;
  void Close(const std::string& rented);  // whoever is there finds oneself outside

  std::function<std::string(const std::string& world)> NameOf;  // none: it is called what the visitor calls it
  struct Rented {
    std::string id{}, title{};
    uint32_t places = 0;
    std::set<std::string> keepers{};  // users who may moderate there
    bool isOfFriend = false;
    flatbuffers::Offset<fbs::world::WorldInfo> info{};
  };
  // Refuses whoever may not come in, and knows what is rented.
  std::function<std::optional<Rented>(Call& call, const std::string& world, const std::string& instance, const Entry& entry)> LetIn;
  // Somebody has been let in. The address is a finished table.
  std::function<void(Call& call, const std::string& instance, const std::string& address)> HearEntry;

 private:
  struct World {
    std::string manifest{};  // its last address
    Ref<WorldCrowd> crowd{};
  };

  nlohmann::json Read(const std::string& world);  // as it is packed now: its manifest; null: there is none

  Server& _server;
  const std::filesystem::path _folder;
  const WorldCrowd::Talk _talk;
  std::map<std::string, World> _worlds;
  std::map<std::string, Ref<WorldCrowd>> _rented;  // by id
  std::map<std::string, std::string> _last;        // the instances in which users were last
  Engine::Server _sockets;
  std::jthread _life;
};

}  // namespace Vaziza::Loopback
