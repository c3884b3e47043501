#pragma once

namespace Vaziza {

// The hash of the copy that the caller holds already, or none: the server is asked only for something else.
using MD5HashProvider = std::function<std::optional<std::string>()>;
using DownloadProgressDelegate = std::function<void(int64_t contentLength, int64_t bytesReceived)>;

class DownloadException : public Error {
 public:
  explicit DownloadException(std::string_view address);  // without what may be secret in it
};

class DownloadNotFoundException : public DownloadException {
 public:
  using DownloadException::DownloadException;
};

class DownloadNotAvailableException : public DownloadException {
 public:
  using DownloadException::DownloadException;
};

class DownloadUnauthorizedException : public DownloadException {
 public:
  using DownloadException::DownloadException;
};

// The copy that the caller holds is the current one.
class DownloadNotModifiedException : public Error {
 public:
  using Error::Error;
};

std::string DownloadPathOf(std::string_view address);  // where pictures and single answers from the web are kept

// Fetches content files into virtual paths. Any thread may ask.
class IDownloadManager {
 public:
  virtual ~IDownloadManager() = default;

  // Ends when the file is in place, whole; until then the path holds what it held. Failures are tried again some times.
  // Without a hash provider a file that is there already is good enough. With one, the hash of what came is put beside
  // it, in "(path).md5". Files named ".xz" are unpacked, unless the path is named so, too: then only the hash is called
  // after the packed file, "(path).xz.md5". The hash provider is called on a worker, the progress on the main thread.
  virtual Task<> DownloadAsync(std::string address, std::string path, MD5HashProvider hashProvider = nullptr,
                               DownloadProgressDelegate progress = nullptr) = 0;

  virtual void ResetTracking() = 0;
  virtual int64_t TrackedBytes() const = 0;  // received since then
  virtual std::string DebugDump() = 0;  // what is being downloaded, a line each
};

}  // namespace Vaziza
