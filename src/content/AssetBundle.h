#pragma once
#include "content/Asset.h"
#include "content/NativeZipArchive.h"

namespace Vaziza {

// Assets that the content service keeps as bundles: zip files with everything below "Assets/", one for each version of
// an item. They are downloaded once, into the cache. Some come with the program, at builtin:///cdn/items/ID/VERSION.
class AssetBundle {
 public:
  using Maker = std::unique_ptr<Asset> (*)(std::span<const uint8_t> file, const NativeZipArchive& bundle);

  static inline std::string CdnUrl;  // where the service keeps items, with a slash at the end; set by the application

  // The file is called after the asset unless it has a name of its own. The asset is made on a worker; OnAfterLoad is
  // the place for textures and the like.
  template <class T>
  static Task<std::unique_ptr<Asset>> LoadAsync(std::string assetId, int version, std::string fileId = {}) {
    Maker make = [](auto file, auto& bundle) -> std::unique_ptr<Asset> { return std::make_unique<T>(file, bundle); };
    return LoadAsync(T::Attribute, std::move(assetId), version, std::move(fileId), make);
  }

 private:
  static Task<std::unique_ptr<Asset>> LoadAsync(AssetAttribute attribute, std::string assetId, int version,
                                                std::string fileId, Maker make);
};

}  // namespace Vaziza
