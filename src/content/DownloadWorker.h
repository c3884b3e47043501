#pragma once
#include "content/IDownloadManager.h"

namespace Vaziza {

struct DownloadTracking {  // since the last reset
  std::atomic<int64_t> bytes = 0, downloads = 0;
};

struct DownloadWork {
  std::string address, path;
  MD5HashProvider hashProvider;
  DownloadProgressDelegate progress;
  int64_t minRequestTime = 0;  // between the requests of one worker, in milliseconds
  Ref<DownloadTracking> tracking;
};

// Does one download after the other.
class DownloadWorker {
 public:
  Task<> DoWork(DownloadWork work);
  std::string ToString() const;

 private:
  Task<> Download(DownloadWork work);
  void SetState(std::string_view state, std::string_view address);

  double _lastRequest = -1e9;
  mutable std::mutex _lock;
  std::string _state;
};

}  // namespace Vaziza
