/*
 * Brings a world in by stages: its manifest and the global scene first, then one active scene
 * after another. LoadGlobalSceneAsync has to finish before LoadActiveSceneAsync, which looks its
 * scene up in the manifest and passes the global bundle on to the new one. Manifest and bundles
 * all go through LoadFile, which downloads into the cache, reads on a worker thread and returns to
 * the main thread. A built scene is then searched for WorldSettings, which are applied to the
 * world.
 */
#include "world3d/WorldSceneManager.h"

#include <filesystem>
#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "content/ImageAsset.h"
#include "content/Md5.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "net/Url.h"
#include "rooms/JoinErrors.h"
#include "scripting/WorldScene.h"
#include "world3d/WorldBundle.h"
#include "world3d/WorldCache.h"
#include "world3d/WorldSettings.h"
#include "world3d/WorldTexts.h"

namespace Vaziza {

namespace {

// What an address has is kept for good. What can't be read is fetched once more: it may have been damaged on its way,
// and would be in the way for ever. What is too large stays: another copy would be as large.
template <class T>
Task<T> LoadFile(AssetType type, std::string address, std::function<T(const std::string& path)> read) {
  // An escaped address of 200 characters still serves as the file's name; one of 201 gives way to
  // its hash, whose length is fixed.
  constexpr size_t longestName = 200;
  const auto name = EscapeUrl(address);
  const auto path = "cache:///worlds/" + (name.size() <= longestName ? name : Md5::Hash(address));
  // A negative size is reported as 0, since the cast to an unsigned number would turn -1 into an
  // enormous total.
  const auto progress = [](int64_t size, int64_t received) {
    Signal::Dispatch(Signals::WorldDownloadProgress{.TotalSize = uint64_t(std::max<int64_t>(size, 0)),
                                                    .BytesRead = uint64_t(received)});
  };
  // Kept outside the handler because co_await may not stand in a catch block: the way back to the
  // main thread has to come after it.
  std::exception_ptr trouble;
  // Only a failed read leads to the second round. An exception from the download itself isn't
  // caught here and ends the load at once.
  for (int attempt = 0; attempt < 2; ++attempt) {
    co_await Module::Get<IDownloadManager>().DownloadAsync(address, path, nullptr, progress);
    Async::ThrowIfCancelled();
    std::optional<T> content;
    co_await Async::SwitchToWorkerThread();
    try {
      content = read(path);
      WorldCache::MarkUsed(Module::Get<IFileManager>().GetFullPath(path));
    } catch (const Error& error) {
      Log::Warning("World.Load: {} can't be read: {}", path, error.Message());
      trouble = std::current_exception();
    }
    co_await Async::SwitchToMainThread();
    // Asked again after the switch, so that a cancelled load ends here and its caller doesn't go
    // on to write into a manager that may be gone.
    Async::ThrowIfCancelled();
    if (content) co_return *std::move(content);
    // Comes before the deletion, so the file stays in the cache and no second attempt is made.
    if (ErrorAs<WorldTooLargeException>(trouble)) std::rethrow_exception(trouble);
    Module::Get<IFileManager>().Delete(path);
  }
  throw AssetLoadException(type, address, trouble);
}

}  // namespace

Task<> WorldSceneManager::LoadGlobalSceneAsync(std::string manifestAddress) {
  Log::Info("World.LoadManifest: {}", manifestAddress);
  _manifest = co_await LoadFile<WorldManifest>(AssetType::World, manifestAddress, [](auto& path) {
    // 4 << 20 is 4194304 bytes. The size is asked before the text is read, so a larger file never
    // gets into memory as a whole.
    constexpr int64_t mostBytes = 4 << 20;
    auto& files = Module::Get<IFileManager>();
    if (files.GetFileSize(path) > mostBytes) throw WorldTooLargeException("the manifest is too large");
    return WorldManifest::Read(files.ReadAllText(path));
  });
  // Set before anything is built, and also when the manifest names no global scene.
  _world.Version = _manifest.ApiVersionOrOldest();
  if (const auto* global = _manifest.Global()) {
    _global = co_await LoadBundle(*global, nullptr);
    // The order matters: UseSettings and LoadPictures search the nodes that Build makes, and
    // LoadTexts reads from the bundle just loaded.
    _global->Build(_world.Global(), _materials);
    UseSettings(_world.Global());
    LoadTexts();
    co_await LoadPictures();
  }
}

void WorldSceneManager::UseSettings(Lua::WorldScene& scene) const {
  scene.Root().ForEachBelow<WorldSettings>([&](auto& settings) { settings.Apply(_world); }, true);
}

// A place that can't be had stays empty: the others keep theirs.
Task<> WorldSceneManager::LoadPictures() {
  // A copy, because the loop below waits between pictures and shouldn't depend on the component
  // meanwhile. With several settings in the scene, the last one visited decides.
  std::vector<std::string> names;
  _world.Global().Root().ForEachBelow<WorldSettings>([&](auto& settings) { names = settings.loadingScreens; }, true);
  for (auto& name : names) {
    WorldBundle::RequireRoom(_world);
    Ref<Engine::Texture> picture;
    try {
      const auto file = _global->ReadText(name).value_or("");
      const ImageOptions options{.size = Vector2Int{2048, 2048}, .allowUpscale = false};  // no screen shows more
      picture = (co_await ImageAsset::LoadAsync(std::vector<uint8_t>(file.begin(), file.end()), options))->Texture();
    } catch (const OperationCancelled&) {
      // Caught ahead of Error, so that a cancelled load ends instead of passing for a bad picture.
      throw;
    } catch (const Error& error) {
      Log::Warning("World.Load: {} is no picture: {}", name, error.Message());
    }
    // Added even when it is null, to keep the places in step with the names: if the second of
    // three fails, the list holds a picture, null and a picture.
    _loadingScreens.push_back(std::move(picture));
  }
}

void WorldSceneManager::LoadTexts() {
  std::vector<WorldTexts::File> files;
  constexpr size_t mostLetters = 4 << 20, mostFiles = 200;
  size_t letters = 0;
  auto& paths = Member(_global->Declared(), "texts");
  for (size_t i = 0; i < ElementCount(paths); ++i) {
    std::string path;
    // An entry that is no string, or names a text the bundle doesn't have, is left out and doesn't
    // count towards the limits.
    auto text = Convert(Element(paths, i), path) ? _global->ReadText(path) : std::nullopt;
    if (!text) continue;
    // The letters add up over all files, and the number is compared before the new one is added:
    // 200 files pass, the 201st throws.
    if ((letters += text->size()) > mostLetters || files.size() == mostFiles) {
      throw WorldTooLargeException("its texts are too long");
    }
    // The file's bare name is the language's code: "texts/en.txt" gives "en".
    files.emplace_back(std::filesystem::path(path).stem().string(), *std::move(text));
  }
  _world.Part<WorldTexts>().Load(files);
}

Task<> WorldSceneManager::LoadActiveSceneAsync(ObjectId sceneId) {
  if (_manifest.Bundles.empty()) co_return;  // a world without places, where people only talk
  const auto* info = _manifest.Find(sceneId);
  if (!info) throw AssetLoadException(AssetType::Scene, sceneId.ToString());
  // Awaited before the world is touched, so a failed or cancelled load leaves the scene before and
  // its bundle as they were.
  auto bundle = co_await LoadBundle(*info, _global);
  auto& scene = _world.Open(info->Name);
  // Replaced before Build, so that an Instantiate during the build already looks in the new
  // bundle.
  _active = std::move(bundle);
  _active->Build(scene, _materials);
  UseSettings(scene);
}

// Not a coroutine itself: LoadFile takes the address and the reader by value, so its task needs
// neither info nor this call's locals later on.
Task<Ref<const WorldBundle>> WorldSceneManager::LoadBundle(const WorldManifest::BundleInfo& info,
                                                           Ref<const WorldBundle> shared) {
  Log::Info("World.LoadBundle: {}", info.Url);
  return LoadFile<Ref<const WorldBundle>>(info.Type, info.Url, [shared = std::move(shared)](auto& path) {
    // The shared bundle is copied, not moved, because a second attempt calls the same reader
    // again.
    return std::make_shared<const WorldBundle>(Module::Get<IFileManager>().GetFullPath(path), shared);
  });
}

Engine::Node* WorldSceneManager::Instantiate(ObjectId templateId) {
  return _active && _world.Active() ? _active->Instantiate(templateId, *_world.Active(), _materials) : nullptr;
}

}  // namespace Vaziza
