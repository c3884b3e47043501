/*
 * Runs HTTP exchanges on one thread around a libcurl multi handle and offers them to coroutines as
 * streams, whole answers or files. Begin moves a request onto that thread and starts an exchange;
 * curl's callbacks then collect the head and a bounded piece of the body, and wake the coroutine
 * that waits for them. The state of a running exchange is changed on that thread alone, so only
 * the queue of posted actions has a lock. Success, failure, timeout and cancellation all close an
 * exchange through its End, where the first outcome wins.
 */
#include "engine/net/Http.h"

#include <curl/curl.h>
#include <sys/socket.h>

#include <cassert>
#include <fstream>
#include <thread>

#include "engine/device/FileReplacement.h"
#include "engine/net/PrivateAddresses.h"

namespace Vaziza::Engine {

std::string_view FindHeader(const HttpHeaders& headers, std::string_view name) {
  for (auto& header : headers) {
    if (EqualsIgnoreCaseAscii(header.first, name)) return header.second;
  }
  return {};
}

// The thread that drives all exchanges: whatever touches them runs on it.
// Here the names of redirects have been looked up, too.
static curl_socket_t OpenSocket(void*, curlsocktype, curl_sockaddr* address) {
  // The address is the one about to be connected to, so a name that resolves into a refused range
  // is caught whatever its text looks like. CURL_SOCKET_BAD makes the connection fail.
  if (PrivateAddresses::AreRefused() && PrivateAddresses::Contain(address->addr)) return CURL_SOCKET_BAD;
  return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

class HttpThread final : public Scheduler {
 public:
  explicit HttpThread(std::string authorities) : authorities(std::move(authorities)) {
    // A local static is initialised once even if several clients are created at the same time, and
    // before this one asks for a multi handle.
    [[maybe_unused]] static const auto initialised = curl_global_init(CURL_GLOBAL_DEFAULT);
    assert(initialised == CURLE_OK);
    multi = curl_multi_init();
    // Started last, since Run uses the multi handle at once.
    _thread = std::jthread([this] { Run(); });
  }
  ~HttpThread() override { curl_multi_cleanup(multi); }

  void Post(std::function<void()> action) override;
  void End();

  const std::string authorities;
  CURLM* multi;
  std::map<CURL*, Ref<HttpExchange>> exchanges;  // those that run
  bool ends = false;

 private:
  void Run();
  bool RunPosted();

  std::mutex _lock;
  std::vector<std::function<void()>> _actions;
  // Set under the lock once `ends` holds and the queue is empty. From then on Post runs actions in
  // place, as nobody would fetch them.
  bool _ended = false;
  std::jthread _thread;
};

// While it runs, the thread's map owns it together with its reader. Timers and the stop callback
// hold it weakly, so they don't prolong its life.
class HttpExchange : public std::enable_shared_from_this<HttpExchange> {
 public:
  HttpExchange(Ref<HttpThread> thread, HttpRequest request) : thread(std::move(thread)), _request(std::move(request)) {}
  // curl doesn't copy the list of headers, so it may go only after the easy handle. End has
  // cleaned that up by now, because the map keeps a running exchange alive until then.
  ~HttpExchange() { curl_slist_free_all(_headers); }

  void Start(std::stop_token stop);
  void Finish(CURLcode code);
  void End(std::exception_ptr error);

  // An end counts as a head, and in HasPiece as a piece. Otherwise a reader would wait for ever
  // after a failure; it calls ThrowIfFailed next.
  bool HasHead() const { return _hasHead || _ended; }
  bool HasPiece() const { return !_piece.empty() || _ended; }
  // Used in a loop that tests the condition before and after each wait, as a wake-up says only
  // that something changed. One reader at a time may wait.
  struct Change {  // to be awaited: something more has come, or the end
    HttpExchange& exchange;
    bool IsDone() const { return false; }
    bool Start(Waiter& waiter) {
      assert(!exchange._reader);
      exchange._reader = &waiter;
      return true;
    }
    void Take() {}
  };
  std::string TakePiece();
  void ThrowIfFailed() const {
    if (_error) std::rethrow_exception(_error);
  }

  const Ref<HttpThread> thread;
  HttpHead head;

 private:
  // 262144 bytes for all header lines of an exchange together: the count is not reset between
  // redirects, and trailers add to it.
  static constexpr size_t LargestHead = 256 << 10;

  void SetUp();
  bool IsFollowed() const;  // this head belongs to a redirect or to an interim answer
  void WakeReader();
  void CheckStall();
  void TimeOut();
  Connection After(double seconds, void (HttpExchange::*action)());

  static size_t OnHeader(const char* data, size_t, size_t size, void* context);
  static size_t OnBody(const char* data, size_t, size_t size, void* context);
  static size_t OnRead(char* data, size_t, size_t size, void* context);
  static int OnSeek(void* context, curl_off_t offset, int origin);
  static int OnProgress(void* context, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent);

  HttpRequest _request;
  CURL* _easy = nullptr;
  curl_slist* _headers = nullptr;
  char _message[CURL_ERROR_SIZE] = {};

  std::ifstream _file;
  size_t _headSize = 0;
  std::string _piece;
  uint64_t _received = 0;
  curl_off_t _sent = 0;
  double _movedAt = 0;
  bool _hasHead = false, _paused = false, _ended = false;
  std::exception_ptr _error;

  Waiter* _reader = nullptr;
  Connection _timeout, _stall;
  std::optional<std::stop_callback<std::function<void()>>> _stop;
};

void HttpThread::Post(std::function<void()> action) {
  {
    std::lock_guard guard(_lock);
    if (!_ended) {
      _actions.push_back(std::move(action));
      // On the thread itself no wake-up is needed, because Run looks at the queue again before it
      // polls. From elsewhere, curl remembers a wake-up that comes before the poll, so none is
      // lost in between.
      if (Current() != this) curl_multi_wakeup(multi);
      return;
    }
  }
  action();  // the thread is gone, and every exchange has ended: there is nothing left to race for
}

void HttpThread::Run() {
  SetCurrent(this);
  while (true) {
    int count;
    curl_multi_perform(multi, &count);
    while (auto* message = curl_multi_info_read(multi, &count)) {
      // A reference of our own, because Finish removes the exchange from the map. The result is
      // read from the message before the call, since the message is no longer valid once the
      // handle has been removed.
      auto exchange = exchanges.at(message->easy_handle);
      exchange->Finish(message->data.result);
    }
    // Actions may have queued others or added handles, so curl gets its turn again before the
    // thread sleeps or ends.
    if (RunPosted()) continue;
    if (_ended) return;
    curl_multi_poll(multi, nullptr, 0, 60000, nullptr);
  }
}

bool HttpThread::RunPosted() {
  std::vector<std::function<void()>> actions;
  {
    std::lock_guard guard(_lock);
    actions.swap(_actions);
    // Decided under the same lock as Post's test: an action is either queued before this and run,
    // or sees `_ended` and runs in place. Readers woken by the last cancellations are thus still
    // resumed here.
    _ended = ends && actions.empty();
  }
  // Run without the lock, as actions may call Post themselves.
  for (auto& action : actions) action();
  return !actions.empty();
}

void HttpThread::End() {
  Post([this] {
    ends = true;
    // Each End erases its exchange from the map, so the loop comes to an end. The copied reference
    // keeps the exchange alive during the call.
    while (!exchanges.empty()) {
      auto exchange = exchanges.begin()->second;
      exchange->End(std::make_exception_ptr(OperationCancelled()));
    }
  });
  _thread.join();
}

void HttpExchange::Start(std::stop_token stop) {
  // Here and below, End is called before there is an easy handle or an entry in the map, which it
  // allows for. Begin then finds the exchange ended and throws.
  if (thread->ends || stop.stop_requested()) return End(std::make_exception_ptr(OperationCancelled()));
  if (!_request.file.empty()) {
    std::error_code unknown;  // what is no file may keep whoever reads it waiting for ever
    if (std::filesystem::is_regular_file(_request.file, unknown)) _file.open(_request.file, std::ios::binary);
    if (!_file.is_open()) {
      return End(std::make_exception_ptr(Error(fmt::format("Could not read '{}'", _request.file.string()))));
    }
  }
  SetUp();
  thread->exchanges.emplace(_easy, shared_from_this());
  curl_multi_add_handle(thread->multi, _easy);

  _movedAt = Clock::Current().Seconds();
  _stall = After(_request.stallTimeout, &HttpExchange::CheckStall);
  if (_request.timeout > 0) _timeout = After(_request.timeout, &HttpExchange::TimeOut);
  // A stop may be requested on any thread, or already during this construction, in which case the
  // callback runs at once. It therefore only posts, and End, which destroys the callback, runs
  // later on the thread.
  _stop.emplace(std::move(stop), [self = weak_from_this()] {
    if (auto exchange = self.lock()) {
      exchange->thread->Post([exchange] { exchange->End(std::make_exception_ptr(OperationCancelled())); });
    }
  });
}

void HttpExchange::SetUp() {
  _easy = curl_easy_init();
  // curl_easy_setopt is variadic and converts nothing: each value must already have the type that
  // curl reads for its option, such as long or curl_off_t.
  auto set = [this](CURLoption option, auto value) { curl_easy_setopt(_easy, option, value); };

  set(CURLOPT_URL, _request.address.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_REDIR_PROTOCOLS_STR, ToLowerAscii(_request.address).starts_with("https:") ? "https" : "http,https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 10L);
  set(CURLOPT_POSTREDIR, long{CURL_REDIR_POST_301 | CURL_REDIR_POST_302});  // what is sent goes there, too
  set(CURLOPT_OPENSOCKETFUNCTION, OpenSocket);
  set(CURLOPT_ACCEPT_ENCODING, "identity");  // bodies that peers pack all the same are unpacked
  if (!thread->authorities.empty()) set(CURLOPT_CAINFO, thread->authorities.c_str());

  // A file wins over method and body, and goes out as PUT. curl copies strings such as the
  // address, but not the body given as CURLOPT_POSTFIELDS, so _request must stay unchanged until
  // the handle is cleaned up.
  if (_file.is_open()) {
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(std::filesystem::file_size(_request.file)));
    set(CURLOPT_READFUNCTION, OnRead);
    set(CURLOPT_READDATA, this);
    set(CURLOPT_SEEKFUNCTION, OnSeek);
    set(CURLOPT_SEEKDATA, this);
  } else if (_request.method == "HEAD") {
    set(CURLOPT_NOBODY, 1L);
  } else if (_request.method == "POST" || !_request.body.empty()) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(_request.body.size()));
    set(CURLOPT_POSTFIELDS, _request.body.data());
    // CURLOPT_POSTFIELDS implies POST; this replaces just the verb, say with PATCH, and the body
    // is still sent.
    if (_request.method != "POST") set(CURLOPT_CUSTOMREQUEST, _request.method.c_str());
    // If a connection that was used before ends without an answer, curl sends the same again. The peer may have acted.
    set(CURLOPT_FRESH_CONNECT, 1L);
  } else if (_request.method != "GET") {
    set(CURLOPT_CUSTOMREQUEST, _request.method.c_str());
  }

  auto add = [this](std::string line) {
    std::erase_if(line, [](char c) { return c == '\r' || c == '\n'; });  // a value must not add headers of its own
    _headers = curl_slist_append(_headers, line.c_str());
  };
  // curl takes "Name:" as an order to leave a header out, and "Name;" as one to send it without a
  // value. An empty value thus needs the semicolon.
  for (auto& [name, value] : _request.headers) add(value.empty() ? name + ";" : fmt::format("{}: {}", name, value));
  if (FindHeader(_request.headers, "Content-Type").empty()) add("Content-Type:");  // nothing instead of a wrong one
  add("Expect:");  // no waiting for leave to send a long body
  set(CURLOPT_HTTPHEADER, _headers);

  set(CURLOPT_HEADERFUNCTION, OnHeader);
  set(CURLOPT_HEADERDATA, this);
  set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
  set(CURLOPT_WRITEFUNCTION, OnBody);
  set(CURLOPT_WRITEDATA, this);
  set(CURLOPT_NOPROGRESS, 0L);
  set(CURLOPT_XFERINFOFUNCTION, OnProgress);
  set(CURLOPT_XFERINFODATA, this);
  set(CURLOPT_ERRORBUFFER, _message);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // ending an exchange does not wait for the look-up of a name
  set(CURLOPT_BUFFERSIZE, static_cast<long>(HttpStream::PieceSize));
  // Ends the exchange early if the peer states a greater length. OnBody counts for itself, which
  // covers answers that state none.
  if (_request.largestBody) set(CURLOPT_MAXFILESIZE_LARGE, static_cast<curl_off_t>(*_request.largestBody));
}

// A 302 with a Location is passed over, while a 304 without one is an answer for the reader. Of
// the sequence 100, 302, 200 only the last head is kept.
bool HttpExchange::IsFollowed() const {
  bool isRedirect = head.status >= 300 && head.status < 400 && !FindHeader(head.headers, "Location").empty();
  return head.status < 200 || isRedirect;
}

size_t HttpExchange::OnHeader(const char* data, size_t, size_t size, void* context) {
  auto* self = static_cast<HttpExchange*>(context);
  // Returning anything but the size makes curl fail with CURLE_WRITE_ERROR, which Finish reports
  // as an answer that is too long.
  if ((self->_headSize += size) > LargestHead) return 0;
  auto line = Trim({data, size});
  if (self->_hasHead) return size;  // a trailer
  if (line.starts_with("HTTP/")) {
    // A new status line begins another head, so the headers of an interim answer or a redirect are
    // dropped.
    self->head.headers.clear();
  } else if (!line.empty()) {
    // Both limits keep substr in range for a line without a colon, which becomes a name with an
    // empty value. "X-A: b" has its colon at 3 and gives "X-A" and "b".
    auto colon = std::min(line.find(':'), line.size());
    self->head.headers.emplace_back(line.substr(0, colon), Trim(line.substr(std::min(colon + 1, line.size()))));
  } else {
    long status = 0;
    curl_easy_getinfo(self->_easy, CURLINFO_RESPONSE_CODE, &status);
    self->head.status = static_cast<int>(status);
    if (self->IsFollowed()) return size;
    long redirects = 0;
    const char* place = nullptr;  // where they led, for those who look for more beside it
    curl_easy_getinfo(self->_easy, CURLINFO_REDIRECT_COUNT, &redirects);
    curl_easy_getinfo(self->_easy, CURLINFO_EFFECTIVE_URL, &place);
    // Put first because FindHeader returns the first match, ahead of a Content-Location from the
    // peer.
    if (redirects > 0 && place) self->head.headers.insert(self->head.headers.begin(), {"Content-Location", place});
    if (FindHeader(self->head.headers, "Content-Encoding").empty()) {  // else nobody knows how long it will be
      self->head.contentLength = Parse<uint64_t>(FindHeader(self->head.headers, "Content-Length")).value_or(0);
    }
    self->_hasHead = true;
    self->_movedAt = Clock::Current().Seconds();
    self->WakeReader();
  }
  return size;
}

size_t HttpExchange::OnBody(const char* data, size_t, size_t size, void* context) {
  auto* self = static_cast<HttpExchange*>(context);
  self->_movedAt = Clock::Current().Seconds();
  // With 70000 bytes held, 16384 more would make 86384, above the 81920 of a piece, so curl has to
  // keep them. They are not yet added to `_received`, or they would be counted twice.
  if (self->_piece.size() + size > HttpStream::PieceSize) {  // it comes again once the reader has caught up
    self->_paused = true;
    return CURL_WRITEFUNC_PAUSE;
  }
  self->_received += size;
  if (self->_request.largestBody && self->_received > *self->_request.largestBody) return CURL_WRITEFUNC_ERROR;
  self->_piece.append(data, size);
  self->WakeReader();
  return size;
}

size_t HttpExchange::OnRead(char* data, size_t, size_t size, void* context) {
  auto& file = static_cast<HttpExchange*>(context)->_file;
  file.read(data, static_cast<std::streamsize>(size));
  // Reaching the end sets the fail bit but not the bad bit, so the last, shorter read still
  // counts. The next one returns 0, which tells curl that the file is done.
  return file.bad() ? CURL_READFUNC_ABORT : static_cast<size_t>(file.gcount());
}

int HttpExchange::OnSeek(void* context, curl_off_t offset, int) {  // to send it again, to where a redirect leads
  auto& file = static_cast<HttpExchange*>(context)->_file;
  // The earlier read to the end has left the fail bit set, and seekg would fail with it.
  file.clear();
  return file.seekg(offset) ? CURL_SEEKFUNC_OK : CURL_SEEKFUNC_FAIL;
}

int HttpExchange::OnProgress(void* context, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
  auto* self = static_cast<HttpExchange*>(context);
  // Sending counts as movement too, so a long upload does not run into the stall timeout while the
  // answer is still to come.
  if (std::exchange(self->_sent, sent) != sent) self->_movedAt = Clock::Current().Seconds();
  if (self->_request.sent) *self->_request.sent = static_cast<uint64_t>(sent);
  return 0;
}

std::string HttpExchange::TakePiece() {
  auto piece = std::exchange(_piece, {});
  // The flag is cleared first, because curl_easy_pause may call OnBody before it returns, and that
  // may pause again. After the end there is no handle left to continue.
  if (std::exchange(_paused, false) && !_ended) {
    _movedAt = Clock::Current().Seconds();
    curl_easy_pause(_easy, CURLPAUSE_CONT);
  }
  return piece;
}

// Posted, because libcurl may be in the middle of a call.
void HttpExchange::WakeReader() {
  if (auto* reader = std::exchange(_reader, nullptr)) thread->Post([reader] { reader->Resume(); });
}

void HttpExchange::Finish(CURLcode code) {
  if (code == CURLE_OK) return End(nullptr);
  long status = 0;
  curl_easy_getinfo(_easy, CURLINFO_RESPONSE_CODE, &status);
  auto cause = HttpError::Cause::Connection;
  std::string message = *_message ? _message : curl_easy_strerror(code);
  if (code == CURLE_OPERATION_TIMEDOUT) {
    cause = HttpError::Cause::Timeout;
  } else if (code == CURLE_WRITE_ERROR || code == CURLE_FILESIZE_EXCEEDED) {  // what our own limits lead to
    cause = HttpError::Cause::Content;
    message = "The answer is too long";
  } else if (code == CURLE_TOO_MANY_REDIRECTS || (code == CURLE_UNSUPPORTED_PROTOCOL && status != 0)) {
    cause = HttpError::Cause::Content;
  }
  End(std::make_exception_ptr(HttpError(cause, static_cast<int>(status), std::move(message))));
}

void HttpExchange::End(std::exception_ptr error) {
  // Later calls change nothing, so a cancellation after a timeout leaves the timeout as the error.
  // End must not be called from within a curl callback, as it removes and destroys the handle.
  if (std::exchange(_ended, true)) return;
  _error = std::move(error);
  _timeout.Close();
  _stall.Close();
  _stop.reset();
  // Erasing from the map may drop the last other reference, and WakeReader still needs the object.
  auto self = shared_from_this();
  if (_easy) {
    curl_multi_remove_handle(thread->multi, _easy);
    thread->exchanges.erase(_easy);
    curl_easy_cleanup(std::exchange(_easy, nullptr));
  }
  WakeReader();
}

void HttpExchange::TimeOut() {
  End(std::make_exception_ptr(HttpError(HttpError::Cause::Timeout, head.status, "The peer took too long")));
}

void HttpExchange::CheckStall() {
  // A check that was already posted can arrive after End has closed the timer.
  if (_ended) return;
  auto now = Clock::Current().Seconds();
  if (_paused) _movedAt = now;  // the peer waits for us
  // One timer is set anew for what is left, instead of at every byte. With a timeout of 40 and the
  // last byte at second 25, the check at 40 leaves 25, so the next comes at 65.
  auto left = _movedAt + _request.stallTimeout - now;
  if (left <= 0) return TimeOut();
  _stall = After(left, &HttpExchange::CheckStall);
}

Connection HttpExchange::After(double seconds, void (HttpExchange::*action)()) {
  return Clock::Current().After(seconds, [self = weak_from_this(), action] {
    if (auto exchange = self.lock()) exchange->thread->Post([exchange, action] { (exchange.get()->*action)(); });
  });
}

namespace {

HttpClient* s_current = nullptr;

// Thread and request are taken by value, so they live in the coroutine's frame across its waits.
Task<Ref<HttpExchange>> Begin(Ref<HttpThread> thread, HttpRequest request, std::stop_token stop) {
  co_await SwitchTo(*thread);
  auto exchange = std::make_shared<HttpExchange>(thread, std::move(request));
  exchange->Start(std::move(stop));
  while (!exchange->HasHead()) co_await HttpExchange::Change{*exchange};
  exchange->ThrowIfFailed();
  co_return exchange;
}

Task<std::string> ReadPiece(Ref<HttpExchange> exchange) {
  co_await SwitchTo(*exchange->thread);
  while (!exchange->HasPiece()) co_await HttpExchange::Change{*exchange};
  // A failure comes before any piece still held. After a success the last piece is handed out
  // first, and the next call returns the empty string that marks the end.
  exchange->ThrowIfFailed();
  co_return exchange->TakePiece();
}

}  // namespace

HttpStream::HttpStream(Ref<HttpExchange> exchange) : _exchange(std::move(exchange)) {}

HttpStream::~HttpStream() {
  // A stream that has been moved from has no exchange. For one read to its end, the posted End
  // does nothing.
  if (!_exchange) return;
  auto& thread = *_exchange->thread;
  thread.Post([exchange = std::move(_exchange)] { exchange->End(std::make_exception_ptr(OperationCancelled())); });
}

// Needs no lock on other threads, because OnHeader leaves the head alone once `_hasHead` is set.
const HttpHead& HttpStream::Head() const { return _exchange->head; }
Task<std::string> HttpStream::Read() { return ReadPiece(_exchange); }

HttpClient::HttpClient(std::string authorities) : _thread(std::make_shared<HttpThread>(std::move(authorities))) {
  s_current = this;
}

HttpClient::~HttpClient() {
  // Joins the thread, so a client must not be destroyed on it, for instance from a PieceHandler.
  _thread->End();
  if (s_current == this) s_current = nullptr;
}

HttpClient& HttpClient::Current() {
  assert(s_current);
  return *s_current;
}

Task<HttpStream> HttpClient::Open(HttpRequest request, std::stop_token stop) {
  co_return HttpStream(co_await Begin(_thread, std::move(request), std::move(stop)));
}

Task<HttpHead> HttpClient::Fetch(HttpRequest request, PieceHandler handler, std::stop_token stop) {
  // Copied so that nothing after the first wait reaches for the client itself.
  auto thread = _thread;
  co_await SwitchTo(*thread);  // or every piece would wait for the next frame
  HttpStream stream(co_await Begin(thread, std::move(request), std::move(stop)));
  while (true) {
    auto piece = co_await stream.Read();
    if (piece.empty()) co_return stream.Head();
    // Runs on the thread of all exchanges: a slow handler holds up the others, too. If it throws,
    // the stream is destroyed and ends the exchange.
    handler(stream.Head(), piece);
  }
}

Task<HttpAnswer> HttpClient::Send(HttpRequest request, std::stop_token stop) {
  if (!request.largestBody) request.largestBody = 64 << 20;
  HttpAnswer answer;
  auto collect = [&answer](const HttpHead&, std::string_view piece) { answer.body += piece; };
  // Assigns only the HttpHead part, so the body collected meanwhile stays.
  static_cast<HttpHead&>(answer) = co_await Fetch(std::move(request), collect, std::move(stop));
  co_return answer;
}

Task<HttpHead> HttpClient::Download(HttpRequest request, std::filesystem::path file, std::stop_token stop) {
  auto thread = _thread;
  co_await SwitchTo(*thread);
  // The suffix matters: 2 << 30 is 2147483648, more than a 32-bit int holds.
  if (!request.largestBody) request.largestBody = 2ull << 30;
  FileReplacement replacement(std::move(file));
  auto write = [&replacement](const HttpHead& head, std::string_view piece) {
    // Bodies of other answers, such as a 404 page, are read to the end but not written. If Fetch
    // throws, Commit is not reached.
    if (head.status == 200) replacement.Write(piece);
  };
  auto head = co_await Fetch(std::move(request), write, std::move(stop));
  if (head.status == 200) replacement.Commit();
  co_return head;
}

}  // namespace Vaziza::Engine
