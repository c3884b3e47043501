#pragma once
#include "content/Asset.h"
#include "core/ProfilerCounter.h"
#include "core/SharedAsyncTask.h"

namespace Vaziza {

struct AssetStats {
  static constexpr std::string_view Category = "Asset";
  static inline ProfilerCounter TotalSize{Category, "Total Size"};  // bytes
  static inline ProfilerCounter TotalRefs{Category, "Total Refs"};
  static inline ProfilerCounter CachedSize{Category, "Cache Size"};  // bytes
  static inline ProfilerCounter CachedRefs{Category, "Cache Refs"};
  static inline ProfilerCounter Loading{Category, "Loading"};
  static inline ProfilerCounter WaitForLoad{Category, "Wait For Load"};
  static void Reset();
};

// The assets that are here or on their way, and who uses them. It lives as long as any of them is used.
class AssetCache : public std::enable_shared_from_this<AssetCache> {
 public:
  using Loader = std::function<Task<std::unique_ptr<Asset>>()>;

  explicit AssetCache(Scheduler& main) : _main(&main) {}

  AsyncTask<Ref<Asset>> Load(AssetType type, ObjectId id, std::string address, Loader loader);
  Ref<Asset> TryGet(ObjectId id);
  Ref<Asset> Add(std::unique_ptr<Asset> asset, AssetType type, std::optional<ObjectId> id);
  void Empty();
  void Close();  // keeps nothing from now on
  void EnableCaching(AssetType type, bool enable);
  std::string DumpMemorySummary();

  std::atomic<int64_t> size = 128 << 20, maxAssetSize = 16 << 20;

 private:
  struct Entry {
    const AssetType type;
    const ObjectId id;
    std::optional<SharedAsyncTask<Ref<Asset>>> load;
    std::unique_ptr<Asset> asset;
    int64_t size = 0;  // as it was counted
    int references = 0;
    uint64_t releasedAt = 0;  // its place among the released, if it stands there
  };
  using Assets = std::vector<std::unique_ptr<Asset>>;

  // All of these run under the lock. What dies is collected and destroyed outside it, since more may go with it.
  bool IsFound(const Entry& entry) const;
  Ref<Asset> Take(const Ref<Entry>& entry);
  void Fill(Entry& entry, std::unique_ptr<Asset> asset);
  void SetSize(Entry& entry, int64_t size);
  void LeaveCache(Entry& entry);
  void Drop(Entry& entry, Assets& dead);
  void Shrink(int64_t budget, Assets& dead);

  static Task<Ref<Asset>> Run(Ref<AssetCache> self, Ref<Entry> entry, std::string address, Loader loader);
  void Abandon(const Ref<Entry>& entry);
  void Release(const Ref<Entry>& entry);
  void Destroy(Assets dead);

  Scheduler* const _main;
  std::mutex _lock;
  std::unordered_map<ObjectId, Ref<Entry>> _entries;
  std::map<uint64_t, Ref<Entry>> _released;  // the oldest first
  uint64_t _lastRelease = 0;
  int64_t _releasedSize = 0;
  std::set<AssetType> _uncached;
  bool _closed = false;
};

}  // namespace Vaziza
