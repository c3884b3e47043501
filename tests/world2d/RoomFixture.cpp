#include "world2d/RoomFixture.h"

namespace Vaziza::VirtualWorld {

RoomFixture::RoomFixture() {
  auto& folders = Engine::Folders::Current();
  folders.cache = folder.path / "cache";
  folders.persistent = folder.path / "persistent";
  server.ServeFiles(build / "content");
  RemoteEnvironment::Current = RemoteEnvironment::Instantiate("Test", server.Address("/content/legacy/"), "", "");
  const std::string classes[] = {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders",
                                 "VirtualSceneManager", "Scenes", "DescriptorManager", "FurnitureManager"};
  _modules = ModuleLoader::FromClasses(classes);
  Await([this] { return _modules->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
}

RoomFixture::~RoomFixture() {
  Await([this] { return _modules->UnloadModulesAsync(); });
  RemoteEnvironment::Current = nullptr;
  Engine::Folders::Current() = _folders;
}

Room2D& RoomFixture::Enter(std::string_view name, bool designing) {
  WireBuilder out;
  const auto answer = rooms.Connect(out, name);
  const auto response = ReadBuffer<Room2D::ConnectRoomResponse>(std::move(out).Finish(answer));
  return *Await([&] {
    return Room2D::InstantiateAsync({response, response->room()}, Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room"),
                                    designing, response);
  });
}

}  // namespace Vaziza::VirtualWorld
