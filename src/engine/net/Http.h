#pragma once
#include <filesystem>
#include <stop_token>

namespace Vaziza::Engine {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;
std::string_view FindHeader(const HttpHeaders& headers, std::string_view name);  // in any case; empty if absent

struct HttpRequest {
  std::string address;
  std::string method = "GET";
  HttpHeaders headers;
  std::string body;
  std::filesystem::path file;  // is the body, read while it is sent; the method is PUT
  Ref<std::atomic<uint64_t>> sent;  // if somebody wants to know: how much of the body the peer has so far
  double timeout = 0;        // seconds for the whole exchange; 0: as long as something moves
  double stallTimeout = 40;  // seconds without a byte of either body, or until the answer's head is there
  std::optional<uint64_t> largestBody;  // of the answer; by default 64 MiB in memory, 2 GiB in a file
};

struct HttpHead {
  int status = 0;
  HttpHeaders headers;
  uint64_t contentLength = 0;  // as the peer says; 0: not known
};
struct HttpAnswer : HttpHead {
  std::string body;
};

// What keeps an answer from being read to its end. A status that says no is an answer like any other.
class HttpError : public Error {
 public:
  enum class Cause {
    Connection,  // nobody there, not who we asked for, or gone before the end
    Timeout,
    Content,  // an answer that cannot be taken: too long, or redirected without end or to where we don't follow
  };

  HttpError(Cause cause, int status, std::string message) : Error(std::move(message)), cause(cause), status(status) {}

  const Cause cause;
  const int status;  // 0: it did not come that far
};

// An answer whose head is there and whose body arrives as it is read: the peer has to wait for the reader. Dropping it
// ends the exchange.
class HttpStream {
 public:
  static constexpr size_t PieceSize = 81920;

  HttpStream(HttpStream&&) noexcept = default;
  HttpStream& operator=(HttpStream&& other) noexcept {
    std::swap(_exchange, other._exchange);
    return *this;
  }
  ~HttpStream();

  const HttpHead& Head() const;
  Task<std::string> Read();  // the next piece; empty at the end

 private:
  friend class HttpClient;
  explicit HttpStream(Ref<class HttpExchange> exchange);
  Ref<HttpExchange> _exchange;
};

// All HTTP of the program: http and https, certificates checked, redirects followed to such addresses only, and never
// from https to http. Everything may be called from any thread. Stopping an exchange ends it with OperationCancelled.
class HttpClient {
 public:
  using PieceHandler = std::function<void(const HttpHead&, std::string_view)>;

  explicit HttpClient(std::string authorities = {});  // a file of certificates to trust in place of the system's
  ~HttpClient();  // what still runs ends as cancelled
  static HttpClient& Current();

  Task<HttpAnswer> Send(HttpRequest request, std::stop_token stop = {});
  Task<HttpStream> Open(HttpRequest request, std::stop_token stop = {});
  // Hands the body over in pieces, on a thread of its own.
  Task<HttpHead> Fetch(HttpRequest request, PieceHandler handler, std::stop_token stop = {});
  // Only a whole answer with status 200 replaces the file.
  Task<HttpHead> Download(HttpRequest request, std::filesystem::path file, std::stop_token stop = {});

 private:
  Ref<class HttpThread> _thread;
};

}  // namespace Vaziza::Engine
