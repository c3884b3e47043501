/*
 * Carries out a single download over HTTP. DoWork wraps Download, which keeps a distance between
 * requests, opens the stream, checks the status and passes the pieces to a file, through a decoder
 * if the content is to be unpacked. The file is committed only when everything has arrived,
 * followed by its hash if the caller works with hashes. The state text is shared with whoever
 * calls ToString, hence the lock.
 */
#include "content/DownloadWorker.h"

#include "content/DownloadManager.h"
#include "content/IFileManager.h"
#include "content/IsFilm.h"
#include "content/Lzma.h"
#include "content/Md5.h"
#include "core/Async.h"
#include "engine/device/FileReplacement.h"
#include "engine/net/Http.h"

namespace Vaziza {

namespace {

constexpr std::string_view PackedSuffix = ".xz", HashSuffix = ".md5";
constexpr uint64_t LargestFile = 256 << 20, LargestFilm = 2ull << 30;

// What errors may show of an address: its query may hold a signature, and a password may stand before the host.
std::string WithoutSecrets(std::string_view address) {
  address = address.substr(0, address.find_first_of("?#"));
  auto scheme = address.find("://");
  auto host = scheme == address.npos ? 0 : scheme + 3;
  // The last @ counts, since a password may contain one. The search stops at the first slash after
  // the host, so an @ in the path stays.
  auto password = address.substr(host, address.find('/', host) - host).rfind('@');
  auto shown = password == address.npos ? host : host + password + 1;
  return fmt::format("{}{}", address.substr(0, host), address.substr(shown));
}

// Only 200 goes on to the body. DownloadAsync passes the 304 on at once, while 404 and unlisted
// codes such as 500 make it try the origin next, if the address has one.
void ThrowIfRefused(int status, const DownloadWork& work) {
  switch (status) {
    case 200: return;
    case 304: throw DownloadNotModifiedException(work.path);
    case 401:
    case 403: throw DownloadUnauthorizedException(work.address);
    case 404: throw DownloadNotFoundException(work.address);
    default: throw DownloadNotAvailableException(work.address);
  }
}

void WriteHash(IFileManager& files, const std::string& path, const std::string& hash) {
  try {
    auto file = files.Create(path);
    file.Write(hash);
    file.Commit();
  } catch (const std::exception&) {  // the next request will be for whatever there is
  }
}

}  // namespace

DownloadException::DownloadException(std::string_view address) : Error(WithoutSecrets(address)) {}

void DownloadWorker::SetState(std::string_view state, std::string_view address) {
  std::lock_guard guard(_lock);
  _state = fmt::format("{}: {}", state, WithoutSecrets(address));
}

std::string DownloadWorker::ToString() const {
  std::lock_guard guard(_lock);
  return _state;
}

Task<> DownloadWorker::DoWork(DownloadWork work) {
  auto idle = Connection([this] {
    std::lock_guard guard(_lock);
    _state.clear();
  });
  try {
    co_await Download(work);
  } catch (const Engine::HttpError& error) {
    if (error.cause != Engine::HttpError::Cause::Timeout) throw;
    // As this type, a timeout makes DownloadAsync turn to the origin; other HttpErrors are retried
    // at the same address.
    throw DownloadNotAvailableException(work.address);
  }
}

Task<> DownloadWorker::Download(DownloadWork work) {
  SetState("Default", work.address);
  auto& files = Module::Get<IFileManager>();
  bool isPacked = work.address.ends_with(PackedSuffix) && !work.path.ends_with(PackedSuffix);
  // The hash is of the bytes as received, so its name shows the packed form: x.xz unpacked to x
  // has x.xz.md5, while a plain x has x.md5.
  auto hashPath = fmt::format("{}{}{}", work.path, isPacked ? PackedSuffix : "", HashSuffix);

  Engine::HttpRequest request;
  request.address = work.address;
  request.largestBody = IsFilm(work.address) ? LargestFilm : LargestFile;
  if (auto hash = work.hashProvider ? work.hashProvider() : std::nullopt) {
    request.headers = {{"if-none-match", fmt::format("\"{}\"", *hash)}};
  }
  auto passed = (Clock::Current().Seconds() - _lastRequest) * 1000;
  // With 250 ms wanted and 100 passed it waits 150. The first request finds _lastRequest far in
  // the past, and the large negative result is cut to the range of int.
  if (auto wait = SaturateRounded<int>(static_cast<double>(work.minRequestTime) - passed); wait > 0) {
    co_await Async::Delay(wait);
  }
  _lastRequest = Clock::Current().Seconds();

  SetState("SendAsync", work.address);
  auto running = DownloadStats::HttpRequests.IncrementAndAutoDecrement();
  auto stream = co_await Engine::HttpClient::Current().Open(request, AsyncContext::Current().CancellationToken());
  // Before Create, so that a refused request touches no file.
  ThrowIfRefused(stream.Head().status, work);

  SetState("ReadResponse", work.address);
  auto file = files.Create(work.path);
  Md5 hash;
  std::optional<LzmaDecoder> unpacking;
  if (isPacked) unpacking.emplace([&file](std::string_view bytes) { file.Write(bytes); });
  auto length = static_cast<int64_t>(stream.Head().contentLength);
  int64_t received = 0;
  while (true) {
    auto piece = co_await stream.Read();
    if (piece.empty()) break;
    received += static_cast<int64_t>(piece.size());
    hash.Update(piece);
    unpacking ? unpacking->Write(piece) : file.Write(piece);
    if (length > 0 && work.progress) {
      // Counts bytes as received, so that a packed file also ends at length.
      Async::RunNextFrameOnMainThread([progress = work.progress, length, received] { progress(length, received); });
    }
  }
  // A cancelled download stops here at the latest, before the old hash or content is touched.
  Async::ThrowIfCancelled();
  if (unpacking) unpacking->Finish();

  // In this order, so that a hash never stands beside a content that it is not of.
  if (work.hashProvider) files.Delete(hashPath);
  file.Commit();
  if (work.hashProvider) WriteHash(files, hashPath, hash.Finish());
  work.tracking->bytes += received;
  ++work.tracking->downloads;
}

}  // namespace Vaziza
