#pragma once
#include <filesystem>
#include <nlohmann/json_fwd.hpp>
#include <thread>

#include "engine/net/Server.h"
#include "loopback/Channels.h"
#include "loopback/WorldCrowd.h"

namespace Vaziza::Loopback {

// Worlds in three dimensions, by the names of their folders below content/packed-worlds/. They have a server of their
// own, as everywhere: it names a scene, begins it once the client has it, and tells who else is there.
class Worlds {
 public:
  // Without channels nobody speaks there.
  Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk = {}, Channels* channels = nullptr);
  ~Worlds();

  std::string ManifestOf(const std::string& world);  // its address, as it is packed now; refuses if there is no such world
  std::string SocketOf(const std::string& world) const { return _sockets.Address("/" + world, "ws"); }
  WorldCrowd* Find(const std::string& world) const;  // none: there is no such world
  int CountPeople(const std::string& world) const;

  std::function<std::string(const std::string& world)> NameOf;  // none: it is called what the visitor calls it

 private:
  struct World {
    std::string manifest{};  // its last address
    Ref<WorldCrowd> crowd{};
  };

  nlohmann::json ReadManifest(const std::string& world) const;  // null: there is none

  Server& _server;
  const std::filesystem::path _folder;
  std::map<std::string, World> _worlds;
  Engine::Server _sockets;
  std::jthread _life;
};

}  // namespace Vaziza::Loopback
