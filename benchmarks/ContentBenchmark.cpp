/*
 * Loads 1,000 pictures through the asset cache, twenty at a time, and checks that the cache stays
 * within its size. The setup starts the real file, download and asset modules against a temporary
 * cache folder and writes the same encoded photo there under 1,000 names. The run lambda drives
 * all asynchronous work by running frames on this thread until it completes. Modules are unloaded
 * before the folder is removed.
 */
#include <benchmark/benchmark.h>

#include <unistd.h>

#include "content/AssetManager.h"
#include "content/IFileManager.h"
#include "content/ImageAsset.h"
#include "content/ImageUtils.h"
#include "core/ModuleLoader.h"
#include "engine/FrameLoop.h"
#include "engine/device/FileReplacement.h"
#include "engine/device/Folders.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"

namespace Vaziza {

namespace {

constexpr int Pictures = 1000, AtOnce = 20;

std::vector<uint8_t> MakePhoto() {
  Engine::Picture picture{256, 256, std::vector<Color32>(256 * 256)};
  for (int i = 0; auto& pixel : picture.pixels) {
    pixel = {uint8_t(i % 256), uint8_t(i / 256), uint8_t(i * i >> 12), 255};
    ++i;
  }
  auto png = picture.ToPng();
  return ImageUtils::Encode({reinterpret_cast<const uint8_t*>(png.data()), png.size()}, ImageEncoding::WebP, 256);
}

// A long list that somebody scrolls through: twice as many pictures as the cache has room for, each released again.
void ShowPicturesThroughTheCache(benchmark::State& state) {
  Engine::ManualWindow window({1080, 2340});
  Engine::GraphicsDevice device(window);
  Engine::FrameLoop loop;
  AsyncRuntime runtime;
  // The process id keeps the folders of benchmarks that run at the same time apart.
  Engine::Folders::Current().cache = fmt::format("/tmp/vaziza-benchmark-{}", getpid());
  std::vector<std::unique_ptr<Module>> modules;
  for (auto name : {"FileManager", "DownloadManager", "AssetManager"}) modules.push_back(ModuleClass::Make(name));
  ModuleLoader loader({}, std::move(modules));
  // Blocks until the work is done, so lambdas handed to it may capture locals by reference.
  // Released device objects are destroyed after each frame, or they would pile up during a long
  // load.
  auto run = [&](std::function<Task<>()> work) {
    auto context = Async::Run(std::move(work));
    while (!context->IsCompleted()) {
      loop.RunFrame();
      device.DestroyReleased();
    }
  };
  run([&] { return loader.LoadModulesAsync(AsyncContext::Current().shared_from_this()); });

  auto& files = Module::Get<IFileManager>();
  auto photo = MakePhoto();
  auto nameOf = [](int i) { return fmt::format("cache:///pictures/{}.webp", i); };
  for (int i = 0; i < Pictures; ++i) {
    auto file = files.Create(nameOf(i));
    file.Write({reinterpret_cast<const char*>(photo.data()), photo.size()});
    file.Commit();
  }

  int64_t mostCached = 0;
  for (auto _ : state) {
    int next = 0;
    // The coroutines use the captures of this lambda, which live in the lambda and not in their
    // frames. It must therefore outlive all twenty, which it does because run returns after the
    // last has finished.
    auto show = [&]() -> Task<> {
      while (next < Pictures) {
        // The number is taken before the coroutine suspends, so the twenty share one counter
        // without loading a picture twice in a pass.
        co_await ImageAsset::LoadAsync(nameOf(next++));
        mostCached = std::max(mostCached, AssetStats::CachedSize.Value());
      }
    };
    run([&]() -> Task<> {
      std::vector<Task<>> shows;
      for (int i = 0; i < AtOnce; ++i) shows.push_back(show());
      for (auto& each : shows) co_await std::move(each);
    });
  }
  if (mostCached > Module::Get<IAssetManager>().CacheSize()) state.SkipWithError("the cache exceeds its bound");
  // The flag multiplies the count by the iterations and divides by the time, which gives pictures
  // per second.
  state.counters["pictures"] = benchmark::Counter(Pictures, benchmark::Counter::kIsIterationInvariantRate);
  state.counters["cached MiB"] = static_cast<double>(mostCached >> 20);
  run([&] { return loader.UnloadModulesAsync(); });
  std::filesystem::remove_all(Engine::Folders::Current().cache);
}
BENCHMARK(ShowPicturesThroughTheCache)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

}  // namespace Vaziza
