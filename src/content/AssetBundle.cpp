#include "content/AssetBundle.h"

#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"

namespace Vaziza {

namespace {

constexpr std::string_view BundleExtension = ".android.bundle";

std::vector<uint8_t> ReadFile(const std::string& path, const NativeZipArchive& bundle, const std::string& file) {
  constexpr std::array<uint8_t, 2> ZipMark{'P', 'K'};
  auto begin = Module::Get<IFileManager>().ReadBytes(path, 0, ZipMark.size());
  if (!std::ranges::equal(begin, ZipMark)) throw Error("Failed to load asset bundle");
  auto content = bundle.ReadAllBytes(file);
  if (!content) throw Error("Failed to load asset from bundle");
  return std::move(*content);
}

}  // namespace

Task<std::unique_ptr<Asset>> AssetBundle::LoadAsync(AssetAttribute attribute, std::string assetId, int version,
                                                    std::string fileId, Maker make) {
  if (version == 0) throw AssetLoadException(attribute.Type, assetId);
  if (fileId.empty()) fileId = assetId;
  auto address = fmt::format("{}{}/{}/{}{}", CdnUrl, assetId, version, fileId, BundleExtension);
  auto id = ObjectId::FromHash(version, HashBuilder::Hash(address));
  auto path = fmt::format("cache:///bundles/{}{}", id.ToString(), BundleExtension);
  try {
    co_await Module::Get<IDownloadManager>().DownloadAsync(address, path);
    co_await Async::SwitchToWorkerThread();
    NativeZipArchive bundle(Module::Get<IFileManager>().GetFullPath(path));
    std::vector<uint8_t> file;
    try {
      file = ReadFile(path, bundle, fmt::format("Assets/{}{}", fileId, attribute.Extension));
    } catch (const Error&) {  // damaged, or no bundle at all: the next attempt loads it anew
      Module::Get<IFileManager>().Delete(path);
      throw;
    }
    co_return make(file, bundle);
  } catch (const OperationCancelled&) {
    throw;
  } catch (...) {
    throw AssetLoadException(attribute.Type, assetId, std::current_exception());
  }
}

}  // namespace Vaziza
