#pragma once
#include "content/IFileManager.h"
#include "core/ModuleLoader.h"
#include "engine/device/Folders.h"
#include "engine/net/Server.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

// The modules of content loading, with folders of the test's own and a server to load from.
class ContentFixture : public testing::Test {
 protected:
  ContentFixture() {
    auto& folders = Engine::Folders::Current();
    folders.cache = folder.path / "cache";
    folders.persistent = folder.path / "persistent";
    std::vector<std::unique_ptr<Module>> modules;
    for (auto name : {"FileManager", "DownloadManager", "AssetManager", "Images"}) {
      modules.push_back(ModuleClass::Make(name));
    }
    loader = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Await([&] { return loader->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  ~ContentFixture() override {
    Await([&] { return loader->UnloadModulesAsync(); });
    Engine::Folders::Current() = _folders;
  }

  template <class F, class T = decltype(std::declval<F>()().Take())>
  T Await(F work) {
    return frames.Await(std::move(work), [this](auto& condition) { return RunUntil(condition); });
  }
  bool RunUntil(const std::function<bool()>& condition) {  // 50 ms a frame, so that pauses are short
    return frames.RunUntil([&] {
      frames.clock.Advance(0.05);
      return condition();
    });
  }

  TemporaryFolder folder;
  AsyncFrames frames;
  Engine::Server server;
  Engine::HttpClient http;
  std::unique_ptr<ModuleLoader> loader;

 private:
  const Engine::Folders _folders = Engine::Folders::Current();
};

}  // namespace Vaziza
