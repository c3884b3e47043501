#pragma once
#include "core/ModuleLoader.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/net/Http.h"
#include "engine/window/Window.h"
#include "loopback/Rooms.h"
#include "loopback/Server.h"
#include "net/RemoteEnvironment.h"
#include "net/WireReader.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"
#include "world2d/Room2D.h"

namespace Vaziza::VirtualWorld {

// The client's rooms, with a server that has the content of this build.
class RoomFixture : public testing::Test {
 protected:
  RoomFixture();
  ~RoomFixture() override;

  // Runs the work in a context of its own, while frames go by.
  template <class F, class T = decltype(std::declval<F>()().Take())>
  T Await(F work) {
    TaskSource<T> source;
    auto context = Async::Run([=]() mutable -> Task<> {
      try {
        if constexpr (std::is_void_v<T>) {
          co_await work();
          source.Finish();
        } else {
          source.Finish(co_await work());
        }
      } catch (...) {
        source.Fail(std::current_exception());
      }
    });
    auto task = source.GetTask();
    if (!frames.RunUntil([&] { return task.IsDone(); }, 10'000)) throw std::runtime_error("the work has not ended");
    return task.Take();
  }
  Room2D& Enter(std::string_view name, bool designing = false);

  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  TemporaryFolder folder;
  AsyncFrames frames;
  Engine::ManualWindow window{{390, 844}};
  Engine::GraphicsDevice device{window};
  Engine::HttpClient http;
  Loopback::Server server;
  Loopback::Rooms rooms{build / "content", server.Address("/content/legacy/")};

 private:
  const Engine::Folders _folders = Engine::Folders::Current();
  std::unique_ptr<ModuleLoader> _modules;
};

}  // namespace Vaziza::VirtualWorld
