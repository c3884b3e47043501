/*
 * Keeps one entry per id, through which callers share a loaded asset or a load that is still
 * running. Load starts or joins a load, Run fills the entry, and Take hands out pointers whose end
 * calls Release. Release then either keeps the asset among the released ones, ordered by time, or
 * drops it. The maps, counts and sizes are guarded by _lock; the helpers Take, Fill, SetSize,
 * LeaveCache, Drop and Shrink expect it to be held. Dropped assets are collected in a list and
 * destroyed after unlocking, on the main thread.
 */
#include "content/AssetCache.h"

#include <malloc.h>

#include "l10n/NumberText.h"

namespace Vaziza {

void AssetStats::Reset() {
  for (auto* counter : {&TotalSize, &TotalRefs, &CachedSize, &CachedRefs, &Loading, &WaitForLoad}) counter->SetValue(0);
}

// Without caching, an id may stand for several assets, and only the last one is found.
bool AssetCache::IsFound(const Entry& entry) const {
  auto found = _entries.find(entry.id);
  return found != _entries.end() && found->second.get() == &entry;
}

Ref<Asset> AssetCache::Take(const Ref<Entry>& entry) {
  // Counts the separate pointers made here, not their copies, which share one deleter. The first
  // one takes the entry out of the released ones, so Shrink cannot drop an asset in use.
  if (entry->references++ == 0) LeaveCache(*entry);
  AssetStats::TotalRefs.Increment();
  // The deleter does not delete: it gives the asset back, and it keeps cache and entry alive until
  // then.
  return Ref<Asset>(entry->asset.get(), [self = shared_from_this(), entry](Asset*) { self->Release(entry); });
}

void AssetCache::Fill(Entry& entry, std::unique_ptr<Asset> asset) {
  // An entry that cannot be found leaves the id of its asset empty, so change _entries before
  // calling this.
  if (IsFound(entry)) asset->_id = entry.id;
  entry.asset = std::move(asset);
  SetSize(entry, entry.asset->EstimatedSizeInBytes);
}

void AssetCache::SetSize(Entry& entry, int64_t newSize) {
  // Adds the difference: from 100 to 130 bytes, the total grows by 30.
  AssetStats::TotalSize.Add(newSize - std::exchange(entry.size, newSize));
}

void AssetCache::LeaveCache(Entry& entry) {
  // A releasedAt of 0 means not among the released ones; erase then finds nothing.
  if (!_released.erase(std::exchange(entry.releasedAt, 0))) return;
  _releasedSize -= entry.size;
  AssetStats::CachedSize.SetValue(_releasedSize);
  AssetStats::CachedRefs.SetValue(static_cast<int64_t>(_released.size()));
}

void AssetCache::Drop(Entry& entry, Assets& dead) {
  // Holds the entry until the end of the function, since the map may have had the last reference
  // to it.
  auto self = IsFound(entry) ? _entries.extract(entry.id).mapped() : nullptr;
  // Must come before the size is set to 0, because it subtracts that size from _releasedSize.
  LeaveCache(entry);
  SetSize(entry, 0);
  dead.push_back(std::move(entry.asset));
}

void AssetCache::Shrink(int64_t budget, Assets& dead) {
  while (!_released.empty() && _releasedSize > budget) {
    auto oldest = _released.begin()->second;
    Drop(*oldest, dead);
  }
}

void AssetCache::Release(const Ref<Entry>& entry) {
  Assets dead;
  {
    std::lock_guard guard(_lock);
    AssetStats::TotalRefs.Decrement();
    // Another thread may have taken the entry between the end of the last pointer and the lock; it
    // is then still in use.
    if (--entry->references > 0) return;
    // Measured again, as the estimate may have changed during use.
    SetSize(*entry, entry->asset->EstimatedSizeInBytes);
    bool isKept = !_closed && IsFound(*entry) && !_uncached.contains(entry->type) && entry->size > 0 &&
                  entry->size <= std::min(maxAssetSize.load(), size.load());
    if (isKept) {
      // Makes room first: with a size of 100 and an entry of 30, the others shrink to 70 at most.
      // The check above keeps this budget from being negative.
      Shrink(size - entry->size, dead);
      entry->releasedAt = ++_lastRelease;
      _released.emplace(entry->releasedAt, entry);
      _releasedSize += entry->size;
      AssetStats::CachedSize.SetValue(_releasedSize);
      AssetStats::CachedRefs.SetValue(static_cast<int64_t>(_released.size()));
    } else {
      Drop(*entry, dead);
    }
  }
  Destroy(std::move(dead));
}

void AssetCache::Destroy(Assets dead) {
  if (dead.empty() || Scheduler::Current() == _main) return;
  // The shared pointer lets the lambda be copied, which a list of unique pointers would not allow.
  _main->Post([dead = std::make_shared<Assets>(std::move(dead))] { dead->clear(); });
}

AsyncTask<Ref<Asset>> AssetCache::Load(AssetType type, ObjectId id, std::string address, Loader loader) {
  std::optional<SharedAsyncTask<Ref<Asset>>> load;
  Ref<Asset> loaded;
  {
    std::lock_guard guard(_lock);
    auto& entry = _entries[id];
    // For an uncached type a new entry takes the place of the old one, whose users keep their
    // asset until they release it.
    if (!entry || _uncached.contains(type)) entry = std::make_shared<Entry>(type, id);
    if (entry->asset) {
      loaded = Take(entry);
    } else {
      if (!entry->load) {
        auto self = shared_from_this();
        auto run = [=] {
          return AsyncTask<Ref<Asset>>::CreateFromSystemTaskOnMain([=] { return Run(self, entry, address, loader); });
        };
        entry->load.emplace(run, nullptr, [=](std::exception_ptr) { self->Abandon(entry); });
      }
      load = entry->load;
    }
  }
  // Connects after unlocking, since Run and Abandon take the same lock.
  return loaded ? AsyncTask<Ref<Asset>>::Completed(loaded) : load->Connect();
}

Task<Ref<Asset>> AssetCache::Run(Ref<AssetCache> self, Ref<Entry> entry, std::string address, Loader loader) {
  auto asset = co_await loader();
  co_await Async::SwitchToMainThread();  // also to destroy it there
  Async::ThrowIfCancelled();
  if (!asset) throw AssetNotFoundException(entry->type, address);
  asset->OnAfterLoad();

  std::optional<SharedAsyncTask<Ref<Asset>>> load;  // refers to the entry: the two would keep each other
  std::lock_guard guard(self->_lock);
  load.swap(entry->load);
  // A newer entry under this id stays. An incomplete asset is taken out instead, so that Fill
  // gives it no id and Release does not keep it.
  if (asset->IsComplete) self->_entries.try_emplace(entry->id, entry);  // it may have been abandoned a moment ago
  else if (self->IsFound(*entry)) self->_entries.erase(entry->id);
  self->Fill(*entry, std::move(asset));
  co_return self->Take(entry);
}

// The load has failed, or all have left it: whoever asks next begins anew.
void AssetCache::Abandon(const Ref<Entry>& entry) {
  std::optional<SharedAsyncTask<Ref<Asset>>> load;
  std::lock_guard guard(_lock);
  // The load got through after all; the asset now belongs to its users.
  if (entry->asset) return;
  load.swap(entry->load);
  if (IsFound(*entry)) _entries.erase(entry->id);
}

// Does not wait: an asset that is still loading counts as absent.
Ref<Asset> AssetCache::TryGet(ObjectId id) {
  std::lock_guard guard(_lock);
  auto found = _entries.find(id);
  return found != _entries.end() && found->second->asset ? Take(found->second) : nullptr;
}

Ref<Asset> AssetCache::Add(std::unique_ptr<Asset> asset, AssetType type, std::optional<ObjectId> id) {
  Assets dead;
  Ref<Asset> added;
  {
    std::lock_guard guard(_lock);
    auto entry = std::make_shared<Entry>(type, id.value_or(ObjectId()));
    if (id) {
      auto previous = std::exchange(_entries[*id], entry);
      // A previous asset in use is left alone and dropped at its last release, as its entry is no
      // longer found. Drop does not touch the new entry, which already has the place.
      if (previous && previous->releasedAt) Drop(*previous, dead);
    }
    Fill(*entry, std::move(asset));
    added = Take(entry);
  }
  Destroy(std::move(dead));
  return added;
}

void AssetCache::Empty() {
  Assets dead;
  {
    std::lock_guard guard(_lock);
    // No sum of sizes is as low as -1, so this goes on until nothing is left.
    Shrink(-1, dead);
  }
  Destroy(std::move(dead));
  malloc_trim(0);  // otherwise the gaps that they leave stay with the program, more of them after each room
}

void AssetCache::Close() {
  {
    std::lock_guard guard(_lock);
    // Set before emptying, so that assets released later are dropped and not kept.
    _closed = true;
  }
  Empty();
}

void AssetCache::EnableCaching(AssetType type, bool enable) {
  {
    std::lock_guard guard(_lock);
    if (enable) {
      _uncached.erase(type);
    } else {
      _uncached.insert(type);
    }
  }
  // This empties the cache of other types as well.
  if (!enable) Empty();
}

std::string AssetCache::DumpMemorySummary() {
  std::map<std::string, int64_t> groups;
  {
    std::lock_guard guard(_lock);
    // Assets without a place in _entries, such as those added without an id, are not in these
    // sums.
    for (auto& [id, entry] : _entries) {
      auto state = !entry->asset ? "Loading" : entry->releasedAt ? "Cached" : "Loaded";
      groups[fmt::format("{}.{}", NameOf(entry->type), state)] += entry->size;
    }
  }
  std::vector<std::string> lines;
  for (auto& [name, bytes] : groups) lines.push_back(fmt::format("{}: {}", name, ToSizeInBytes(bytes)));
  return fmt::format("{}", fmt::join(lines, ", "));
}

}  // namespace Vaziza
