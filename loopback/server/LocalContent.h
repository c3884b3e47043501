#pragma once
#include "engine/Handle.h"
#include "engine/device/Folders.h"
#include "engine/net/Http.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"
#include "net/WireReader.h"

namespace Vaziza {

struct FurnitureDescriptor;
namespace VirtualWorld {
class Room2D;
}

namespace Loopback {

// For tests and tools: a server with the content that was built beside this program, to which the client in this
// process belongs as long as this lives. It begins without any files of its own, and leaves none.
class LocalContent {
 public:
  LocalContent();
  ~LocalContent();
  static const LocalContent* Current();  // may be none

  // As servers send it to who comes in.
  Received<fbs::networking::socket::room::iso::ConnectRoomResponse> Connect(std::string_view room) const;
  Task<Engine::Handle<VirtualWorld::Room2D>> EnterAsync(std::string_view room, bool designing = false) const;
  Ref<const FurnitureDescriptor> ReadFurniture(const std::string& id) const;

 private:
  const Engine::Folders _folders = Engine::Folders::Current();

 public:
  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  Engine::HttpClient http;
  Server server;
  Rooms rooms{build / "content", server.Address("/content/legacy/")};
};

}  // namespace Loopback

}  // namespace Vaziza
