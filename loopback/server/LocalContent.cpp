/*
 * Turns the client in this process to a server of its own by changing what is global: the current
 * folders and the current RemoteEnvironment. The destructor puts the folders back and clears the
 * rest, so two of these must not overlap. Rooms and furniture are written by a WireBuilder and
 * read back from its bytes.
 */
#include "loopback/server/LocalContent.h"

#include <unistd.h>

#include "engine/DataAsset.h"
#include "net/RemoteEnvironment.h"
#include "world2d/Room2D.h"

namespace Vaziza::Loopback {

static const LocalContent* s_current = nullptr;

const LocalContent* LocalContent::Current() { return s_current; }

LocalContent::LocalContent() {
  s_current = this;
  static int count = 0;
  // Process 77 gets vaziza-77-1, then vaziza-77-2, so neither programs nor objects share a folder.
  const auto name = fmt::format("vaziza-{}-{}", getpid(), ++count);
  auto& folders = Engine::Folders::Current();
  folders.cache = std::filesystem::temp_directory_path() / name / "cache";
  folders.persistent = folders.cache.parent_path() / "persistent";
  server.ServeFiles(build / "content");
  RemoteEnvironment::Current = RemoteEnvironment::Instantiate("Local", server.Address("/content/legacy/"), "", "");
}

LocalContent::~LocalContent() {
  s_current = nullptr;
  RemoteEnvironment::Current = nullptr;
  std::error_code ignored;
  // Has to come before the folders are put back, or it would remove the parent of the cache that
  // the client had before. With an error code, a failure doesn't throw out of the destructor.
  std::filesystem::remove_all(Engine::Folders::Current().cache.parent_path(), ignored);
  Engine::Folders::Current() = _folders;
}

Received<fbs::networking::socket::room::iso::ConnectRoomResponse> LocalContent::Connect(std::string_view room) const {
  WireBuilder out;
  const auto answer = rooms.Connect(out, room);
  return ReadBuffer<VirtualWorld::Room2D::ConnectRoomResponse>(std::move(out).Finish(answer));
}

Task<Engine::Handle<VirtualWorld::Room2D>> LocalContent::EnterAsync(std::string_view room, bool designing) const {
  const auto response = Connect(room);
  return VirtualWorld::Room2D::InstantiateAsync({response, response->room()},
                                                Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room"), designing,
                                                response);
}

Ref<const FurnitureDescriptor> LocalContent::ReadFurniture(const std::string& id) const {
  WireBuilder out;
  const auto item = rooms.WriteItem(out, id);
  const auto table = ReadBuffer<fbs::item::GameItemDescriptor>(std::move(out).Finish(item));
  return FurnitureDescriptor::Read(*table->descriptor_as_furniture_FurnitureDescriptor());
}

}  // namespace Vaziza::Loopback
