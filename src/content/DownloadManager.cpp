/*
 * Brings files from an address to a path and lets equal requests share one download. DownloadAsync
 * repeats Attempt until it succeeds or the retries run out, and may turn to another host in
 * between. Attempt joins a download in flight, leaves a present file alone or starts a new
 * download, which waits in a queue for a DownloadWorker. One lock guards the queue and the map of
 * running downloads; both lie in an object that running downloads keep alive too.
 */
#include "content/DownloadManager.h"

#include "content/Asset.h"
#include "content/IFileManager.h"
#include "content/Md5.h"
#include "content/Unreachable.h"
#include "core/SharedAsyncTask.h"
#include "engine/DataAsset.h"
#include "engine/net/Http.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

MODULE_CLASS(DownloadManager)

namespace {

constexpr std::string_view ContentHost = "https://cdn-", OriginHost = "https://s3-";

// The storage behind the content service has the same files, under names in lower case.
std::string AtOrigin(std::string address) {
  if (!address.starts_with(ContentHost)) return address;
  // Lower case changes no length, so the size of ContentHost still covers the prefix. An address
  // already at the origin does not start with it and comes back unchanged on later retries.
  return ToLowerAscii(address).replace(0, ContentHost.size(), OriginHost);
}

bool IsPresent(const std::string& path) {
  auto& files = Module::Get<IFileManager>();
  // GetFileSize throws for a missing file, hence the order. An empty file counts as absent.
  return files.DoesExist(path) && files.GetFileSize(path) > 0;
}

}  // namespace

std::string DownloadPathOf(std::string_view address) { return "cache:///http/" + ToUpperAscii(Md5::Hash(address)); }

void DownloadStats::Reset() {
  for (auto* counter : {&QueueWaitCount, &QueueRunCount, &DownloadCount, &WaitCount, &HttpRequests}) {
    counter->SetValue(0);
  }
}

// Those in flight, by address and path.
struct DownloadManager::Downloads {
  using Shared = SharedAsyncTask<VoidResult>;

  std::mutex lock;
  std::map<std::pair<std::string, std::string>, Shared> running;
  std::unique_ptr<AsyncQueue<DownloadWorker, DownloadWork>> queue;  // none while the module is not loaded

  // Not a coroutine: the lock is let go when the task is returned, not held until the download
  // ends.
  Task<> Enqueue(DownloadWork work) {
    std::lock_guard guard(lock);
    if (!queue) throw AsyncCancelException();
    return queue->EnqueueAsync(std::move(work));
  }
  void End(const DownloadWork& work) {
    std::optional<Shared> ended;  // goes after the lock
    std::lock_guard guard(lock);
    auto found = running.find({work.address, work.path});
    // The manager's destructor may have taken the entry out already.
    if (found == running.end()) return;
    ended = std::move(found->second);
    running.erase(found);
    DownloadStats::DownloadCount.SetValue(static_cast<int64_t>(running.size()));
  }
  static Task<VoidResult> Run(Ref<Downloads> self, DownloadWork work) {
    auto ended = Connection([&] { self->End(work); });  // before the callers hear of it: they may try again
    co_await self->Enqueue(work);
    co_return VoidResult();
  }
};

bool IsUnreachable(const std::exception_ptr& error) {
  if (auto* asset = ErrorAs<AssetLoadException>(error)) return asset->Inner && IsUnreachable(asset->Inner);
  if (ErrorAs<DownloadNotAvailableException>(error)) return true;
  if (ErrorAs<NoAnswerException>(error) || ErrorAs<ServerErrorException>(error)) return true;
  auto* failure = ErrorAs<Engine::HttpError>(error);
  return failure && failure->cause != Engine::HttpError::Cause::Content;
}

DownloadManager::DownloadManager() : _downloads(std::make_shared<Downloads>()) {}
DownloadManager::~DownloadManager() {  // what was given up before it began is still there, and would keep itself
  decltype(_downloads->running) running;
  std::lock_guard guard(_downloads->lock);
  running.swap(_downloads->running);
}

void DownloadManager::ReadFields(Engine::DataReader& fields) {
  // Queue size and retry count take effect in LoadAsync, so they have to be read before it.
  FIELDS(_queueSize, _maxNumberRetries, _minRequestTime, _retryDelay);
}

Task<> DownloadManager::LoadAsync(Ref<AsyncContext>) {
  auto queue = std::make_unique<AsyncQueue<DownloadWorker, DownloadWork>>(_queueSize, &DownloadStats::QueueWaitCount,
                                                                          &DownloadStats::QueueRunCount);
  std::lock_guard guard(_downloads->lock);
  _downloads->queue = std::move(queue);
  MaxRetries = _maxNumberRetries;
  co_return;
}

void DownloadManager::Unload() {
  decltype(_downloads->queue) queue;
  // The old queue is destroyed after the lock is released, since End needs the lock for downloads
  // that finish meanwhile.
  std::lock_guard guard(_downloads->lock);
  queue.swap(_downloads->queue);
}

Task<> DownloadManager::DownloadAsync(std::string address, std::string path, MD5HashProvider hashProvider,
                                      DownloadProgressDelegate progress) {
  DownloadWork work{std::move(address), std::move(path), std::move(hashProvider), std::move(progress), _minRequestTime,
                    _tracking};
  // With 3 retries there are up to 4 attempts: after failures 0, 1 and 2 it waits and goes on,
  // failure 3 is thrown.
  for (int retries = 0;; ++retries) {
    std::exception_ptr error;
    try {
      co_return co_await Attempt(work);
    } catch (const OperationCancelled&) {
      throw;
    } catch (const DownloadNotModifiedException&) {
      // The file at the path is still current, so trying again would bring nothing new.
      throw;
    } catch (const DownloadNotFoundException&) {
      error = std::current_exception();
      // The address is part of the key in the map, so the next attempt is a download of its own.
      work.address = AtOrigin(work.address);
    } catch (const DownloadNotAvailableException&) {
      error = std::current_exception();
      work.address = AtOrigin(work.address);
    } catch (...) {
      error = std::current_exception();
    }
    if (retries >= MaxRetries) std::rethrow_exception(error);
    // Stands outside the handlers because co_await is not allowed in a catch block.
    co_await Async::Delay(_retryDelay);
  }
}

Task<> DownloadManager::Attempt(DownloadWork work) {
  if (work.address.empty() || work.path.empty()) throw DownloadNotFoundException(work.address);
  std::optional<Downloads::Shared> download;
  {
    // Looking up and adding under one lock keeps two callers from both starting the same download.
    std::lock_guard guard(_downloads->lock);
    auto& running = _downloads->running;
    auto key = std::pair(work.address, work.path);
    if (auto found = running.find(key); found != running.end()) {
      DownloadStats::WaitCount.Increment();
      // The download goes on with the hashProvider and progress of the call that started it.
      download = found->second;
    } else if (work.hashProvider || !IsPresent(work.path)) {
      // With a hashProvider even a present file is asked for, since the server may answer that it
      // is unchanged. The lambda owns its copies, as the download may outlast this call.
      auto run = [work, downloads = _downloads] { return Downloads::Run(downloads, work); };
      auto onWorker = [](auto function) { return Async::RunInThread(std::move(function)); };
      download.emplace([=] { return AsyncTask<VoidResult>::CreateFromSystemTask(run, onWorker); });
      running.emplace(key, *download);
      DownloadStats::DownloadCount.SetValue(static_cast<int64_t>(running.size()));
    }
  }
  // No download means that the file was there. The wait is outside the lock, which End takes.
  if (download) co_await download->Connect().ToTask();
}

bool DownloadManager::IsDownloading(std::string_view address) const {
  std::lock_guard guard(_downloads->lock);
  return std::ranges::any_of(_downloads->running, [&](auto& download) { return download.first.first == address; });
}

void DownloadManager::ResetTracking() {
  // Downloads under way share these counters, so one that ends after the reset counts in full.
  _tracking->bytes = 0;
  _tracking->downloads = 0;
  _trackedSince = Clock::Current().Seconds();
}

int64_t DownloadManager::TrackedTime() const {
  double since = _trackedSince;
  return since < 0 ? 0 : SaturateRounded<int64_t>((Clock::Current().Seconds() - since) * 1000);
}

std::string DownloadManager::DebugDump() {
  std::lock_guard guard(_downloads->lock);
  return _downloads->queue ? _downloads->queue->DebugDump() : "";
}

}  // namespace Vaziza
