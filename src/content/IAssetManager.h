#pragma once
#include "content/Asset.h"

namespace Vaziza {

// Loads each asset once, however many ask for it, and keeps what nobody uses any more until it takes too much room.
// Any thread may call everything.
//
//   auto emote = co_await _assetManager->LoadAssetAsync<EmoteAsset>(id);
class IAssetManager {
 public:
  using Loader = std::function<Task<std::unique_ptr<Asset>>()>;

  virtual ~IAssetManager() = default;

  // The loader begins on the main thread, in a context of its own, which is cancelled when all who wait have left.
  template <class T, class F>
  Task<Ref<T>> LoadAssetAsync(std::string address, F loader) {
    Loader load = [loader = std::move(loader)]() -> Task<std::unique_ptr<Asset>> { co_return co_await loader(); };
    co_return Require<T>(co_await LoadAsync(T::Attribute.Type, address, std::move(load)), address);
  }
  template <class T>
  Task<Ref<T>> LoadAssetAsync(std::string address) {
    return LoadAssetAsync<T>(address, [address] { return T::LoadAsync(address); });
  }

  // None unless it is here already.
  template <class T>
  Ref<T> TryGetAsset(ObjectId id) {
    return std::dynamic_pointer_cast<T>(TryGet(id));
  }
  template <class T>
  Ref<T> TryGetAsset(std::string_view address) {
    return TryGetAsset<T>(GetObjectId(T::Attribute.Type, address));
  }

  // Shares an asset that the caller made. Without an address it cannot be found, and dies with its last reference.
  template <class T>
  Ref<T> AddAsset(std::unique_ptr<T> asset, std::string_view address) {
    constexpr auto type = T::Attribute.Type;
    return std::static_pointer_cast<T>(Add(std::move(asset), type, GetObjectId(type, address)));
  }
  template <class T>
  Ref<T> AddAsset(std::unique_ptr<T> asset) {
    return std::static_pointer_cast<T>(Add(std::move(asset), T::Attribute.Type, {}));
  }

  static ObjectId GetObjectId(AssetType type, std::string_view address);

  virtual void DisposeCache() = 0;
  virtual void EnableCaching(AssetType type, bool enable) = 0;  // switched off, it empties the whole cache
  void EnableCaching(bool enable) { EnableCaching(AssetType::Image, enable); }
  virtual int64_t CacheSize() const = 0;  // in bytes, like the next one
  virtual void SetCacheSize(int64_t size) = 0;
  virtual int64_t MaxCachedAssetSize() const = 0;  // larger ones are not kept
  virtual void SetMaxCachedAssetSize(int64_t size) = 0;
  virtual std::string DumpMemorySummary() = 0;  // "Image.Cached: 1.5MB, Image.Loaded: 20KB"

 protected:
  virtual Task<Ref<Asset>> LoadAsync(AssetType type, std::string address, Loader loader) = 0;
  virtual Ref<Asset> TryGet(ObjectId id) = 0;
  virtual Ref<Asset> Add(std::unique_ptr<Asset> asset, AssetType type, std::optional<ObjectId> id) = 0;

 private:
  template <class T>
  static Ref<T> Require(const Ref<Asset>& asset, const std::string& address) {
    auto typed = std::dynamic_pointer_cast<T>(asset);
    if (!typed) throw AssetLoadException(T::Attribute.Type, address);  // somebody loaded another class under it
    return typed;
  }
};

}  // namespace Vaziza
