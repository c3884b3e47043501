/*
 * Puts the module interface for assets in front of an AssetCache, which holds the entries and does
 * the work. The LoadAsync that takes a context makes this cache, so it has to run before the other
 * methods, which use _cache without a check.
 */
#pragma once
#include "content/AssetCache.h"
#include "content/IAssetManager.h"

namespace Vaziza {

class AssetManager final : public ModuleOf<AssetManager, IAssetManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { _cache->Close(); }

  void DisposeCache() override { _cache->Empty(); }
  void EnableCaching(AssetType type, bool enable) override { _cache->EnableCaching(type, enable); }
  int64_t CacheSize() const override { return _cache->size; }
  void SetCacheSize(int64_t size) override { _cache->size = size; }
  int64_t MaxCachedAssetSize() const override { return _cache->maxAssetSize; }
  void SetMaxCachedAssetSize(int64_t size) override { _cache->maxAssetSize = size; }
  std::string DumpMemorySummary() override { return _cache->DumpMemorySummary(); }

 protected:
  Task<Ref<Asset>> LoadAsync(AssetType type, std::string address, Loader loader) override;
  Ref<Asset> TryGet(ObjectId id) override { return _cache->TryGet(id); }
  Ref<Asset> Add(std::unique_ptr<Asset> asset, AssetType type, std::optional<ObjectId> id) override {
    return _cache->Add(std::move(asset), type, id);
  }

 private:
  // Shared, as the cache may outlive the module while its assets are still used.
  Ref<AssetCache> _cache;
};

}  // namespace Vaziza
