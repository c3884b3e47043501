/*
 * Loads an asset on a worker, from the files shipped with the program if it is there, otherwise
 * from a bundle that is downloaded into the cache. Both ways end in the same maker, which gets the
 * bytes of the file and an archive, empty for shipped files. A failed download ends the load at
 * once, while a bundle that cannot be used is deleted and fetched a second time.
 */
#include "content/AssetBundle.h"

#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"

namespace Vaziza {

namespace {

constexpr std::string_view BundleExtension = ".android.bundle";

// What comes with the program is the same in all sizes.
std::optional<std::vector<uint8_t>> ReadShipped(std::string_view fileId, int version, std::string_view extension) {
  try {
    // The part from "@" on is cut off: "chair@2x" in version 7 is looked up as "chair/7" plus the
    // extension. Without an "@", find gives npos and the whole id stays.
    return Module::Get<IFileManager>().ReadAllBytes(
        fmt::format("builtin:///cdn/items/{}/{}{}", fileId.substr(0, fileId.find('@')), version, extension));
  } catch (const FileNotFoundException&) {
    return std::nullopt;
  }
}

std::vector<uint8_t> ReadFile(const std::string& path, const NativeZipArchive& bundle, const std::string& file) {
  constexpr std::array<uint8_t, 2> ZipMark{'P', 'K'};
  // Looks at the first two bytes before the archive is asked for anything, so that a file that is
  // no zip fails here with a plain error.
  auto begin = Module::Get<IFileManager>().ReadBytes(path, 0, ZipMark.size());
  if (!std::ranges::equal(begin, ZipMark)) throw Error("Failed to load asset bundle");
  auto content = bundle.ReadAllBytes(file);
  if (!content) throw Error("Failed to load asset from bundle");
  return std::move(*content);
}

}  // namespace

Task<std::unique_ptr<Asset>> AssetBundle::LoadAsync(AssetAttribute attribute, std::string assetId, int version,
                                                    std::string fileId, Maker make) {
  co_await Async::SwitchToWorkerThread();
  if (fileId.empty()) fileId = assetId;
  if (auto shipped = ReadShipped(fileId, version, attribute.Extension)) {
    co_return make(*shipped, NativeZipArchive(std::vector<uint8_t>()));
  }
  // Version 0 can come with the program but has no bundle to download.
  if (version == 0) throw AssetLoadException(attribute.Type, assetId);
  auto address = fmt::format("{}{}/{}/{}{}", CdnUrl, assetId, version, fileId, BundleExtension);
  // The name in the cache comes from the whole address, so versions and differently named files of
  // one asset do not overwrite each other.
  auto id = ObjectId::FromHash(version, HashBuilder::Hash(address));
  auto path = fmt::format("cache:///bundles/{}{}", id.ToString(), BundleExtension);
  for (bool isSecondTry = false;; isSecondTry = true) {
    try {
      co_await Module::Get<IDownloadManager>().DownloadAsync(address, path);
    } catch (const OperationCancelled&) {
      // Passed on as it is, so that a caller can tell cancelling from a failed load.
      throw;
    } catch (...) {
      throw AssetLoadException(attribute.Type, assetId, std::current_exception());
    }
    try {
      co_await Async::SwitchToWorkerThread();
      NativeZipArchive bundle(Module::Get<IFileManager>().GetFullPath(path));
      // A maker that throws counts as a damaged bundle too, and leads to the second try.
      co_return make(ReadFile(path, bundle, fmt::format("Assets/{}{}", fileId, attribute.Extension)), bundle);
    } catch (...) {
      Module::Get<IFileManager>().Delete(path);  // a damaged copy would fail for ever
      if (isSecondTry) throw AssetLoadException(attribute.Type, assetId, std::current_exception());
    }
  }
}

}  // namespace Vaziza
