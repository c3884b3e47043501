#pragma once
#include <filesystem>
#include <thread>

#include "engine/net/Server.h"
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// Worlds in three dimensions, by the names of their folders below content/packed-worlds/. They have a server of their
// own, as everywhere: it names a scene, and begins it once the client has it. Nobody meets anybody there yet.
class Worlds {
 public:
  Worlds(Server& server, const std::filesystem::path& content);
  ~Worlds();

  std::string ManifestOf(const std::string& world) const;  // its address; refuses if there is no such world
  std::string SocketOf(const std::string& world) const { return _sockets.Address("/" + world, "ws"); }

 private:
  struct Visitor : std::enable_shared_from_this<Visitor> {
    Engine::WebSocketStream stream;
    uint32_t session = 0, sequence = 0;  // of the last frame
  };
  struct State {
    std::mutex lock;
    std::map<std::string, std::string> firstScenes;  // ids, by world
    std::vector<Ref<Visitor>> visitors;
    uint32_t lastSession = 0;
    bool isOver = false;
  };
  static Task<> Serve(Ref<State> state, Engine::WebSocketStream stream, std::string world);
  static void Tell(Visitor& visitor, const std::string& message);
  static void ShowLife(State& state);

  std::map<std::string, std::string> _manifests;  // addresses, by world
  const Ref<State> _state = std::make_shared<State>();
  Engine::Server _sockets;
  std::jthread _life;
};

}  // namespace Vaziza::Loopback
