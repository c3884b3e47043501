/*
 * Declares the manager that runs downloads through a queue of workers, with the counters that show
 * them in a profiler. LoadAsync makes the queue from the settings that ReadFields takes in, and
 * Unload takes it away; without a queue, new downloads are cancelled.
 */
#pragma once
#include "content/DownloadWorker.h"
#include "core/AsyncQueue.h"

namespace Vaziza {

struct DownloadStats {
  static constexpr std::string_view Category = "Download";
  static inline ProfilerCounter QueueWaitCount{Category, "Queue Wait"};
  static inline ProfilerCounter QueueRunCount{Category, "Queue Run"};
  static inline ProfilerCounter DownloadCount{Category, "Download"};
  static inline ProfilerCounter WaitCount{Category, "Wait"};  // calls that joined a download
  static inline ProfilerCounter HttpRequests{Category, "Http Requests"};
  static void Reset();
};

class DownloadManager final : public ModuleOf<DownloadManager, IDownloadManager> {
 public:
  DownloadManager();
  ~DownloadManager() override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

  Task<> DownloadAsync(std::string address, std::string path, MD5HashProvider hashProvider = nullptr,
                       DownloadProgressDelegate progress = nullptr) override;
  bool IsDownloading(std::string_view address) const;

  void ResetTracking() override;
  int64_t TrackedBytes() const override { return _tracking->bytes; }
  int64_t TrackedDownloads() const { return _tracking->downloads; }
  int64_t TrackedTime() const;  // in milliseconds; 0 before the first reset
  std::string DebugDump() override;

  // Zero until LoadAsync sets it. It is read again after a failed attempt, so a change also
  // reaches calls under way.
  std::atomic<int32_t> MaxRetries = 0;

 private:
  struct Downloads;
  Task<> Attempt(DownloadWork work);

  int32_t _queueSize = 6;
  int32_t _maxNumberRetries = 3;
  int64_t _minRequestTime = 250;  // milliseconds, like the next one
  int32_t _retryDelay = 1000;

  // Goes along with the work, so that workers can count without the manager.
  Ref<DownloadTracking> _tracking = std::make_shared<DownloadTracking>();
  // Negative stands for no reset yet.
  std::atomic<double> _trackedSince = -1;
  const Ref<Downloads> _downloads;
};

}  // namespace Vaziza
