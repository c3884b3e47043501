/*
 * Keeps a copy of the whole clothes table on disk, downloads it only when its hash no longer fits,
 * and reads the descriptors from that copy.
 */
#include "items/DescriptorTable.h"

#include "avatar/ClothingDescriptor.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

Task<IDescriptors::List> LoadAllClothes() {
  const std::string path = "persistent:///cdn/item-descriptors/en/avatar_items.fb", hashPath = path + ".xz.md5";
  const auto address = RemoteEnvironment::Current->DescriptorUrl() + "item-descriptors/en/avatar_items.fb.xz";
  auto& files = Module::Get<IFileManager>();
  const auto findHash = [&files, path, hashPath]() -> std::optional<std::string> {
    // A hash without its table is no use, so both must be there to be compared.
    const bool isThere = files.DoesExist(path) && files.DoesExist(hashPath);
    return isThere ? std::optional(files.ReadAllText(hashPath)) : std::nullopt;
  };
  try {
    // Not modified is a success here: the copy on disk is current and is read below.
    co_await Module::Get<IDownloadManager>().DownloadAsync(address, path, findHash);
  } catch (const DownloadNotModifiedException&) {
  }
  try {
    using Table = fbs::clothing::ClothingDescriptor;
    co_return ReadDescriptorTable<ClothingDescriptor, Table>(files.ReadAllText(path), false);
  } catch (const std::exception&) {  // the next time it comes whole again
    files.Delete(path);
    files.Delete(hashPath);
    throw;
  }
}

}  // namespace Vaziza
