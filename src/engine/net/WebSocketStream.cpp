/*
 * Runs web sockets for both ends on top of Beast. A WebSocketStream is a handle that forwards to a
 * shared WebSocketLink, which does its socket work on one I/O thread. Connect parses the address,
 * has the host looked up on a detached thread, tries the endpoints in turn and then does the
 * handshakes; Accept starts from a socket that is already connected. Afterwards Receive reads,
 * while messages and the closing frame line up behind each other through _lastWrite. Whatever ends
 * the link goes through End, which keeps the first reason for all who ask later.
 */
#include "engine/net/WebSocketStream.h"

#include <curl/curl.h>
#include <netdb.h>

#include <boost/asio/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <cstring>

#include "engine/net/WebSocketAccept.h"

namespace Vaziza::Engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using State = WebSocketStream::State;

namespace {

// All web sockets of the client share one thread, which ends with the program.
IoThread& ClientThread() {
  struct Thread {
    bool tls = OPENSSL_init_ssl(0, nullptr) != 0;  // made first, so that it outlives the thread
    IoThread io;
  };
  static Thread thread;
  return thread.io;
}

// Once both ends have said goodbye, or the peer broke the protocol, Beast waits for it to hang up, which some never do.
struct Socket : tcp::socket {
  explicit Socket(tcp::socket&& socket) : tcp::socket(std::move(socket)) {}
};
template <class Handler>
void HangUp(Socket& socket, Handler&& handler) {
  boost::system::error_code ignored;
  socket.shutdown(tcp::socket::shutdown_both, ignored);
  // Posted and not called directly, since a completion handler must not run inside the function
  // that starts the operation. It reports success even if the shutdown failed, as the connection
  // is over either way.
  asio::post(socket.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), beast::error_code()));
}
// Beast finds this through argument-dependent lookup. Socket is a type of its own so that this
// overload fits better than the library's for a plain TCP socket.
template <class Handler>
void async_teardown(beast::role_type, Socket& socket, Handler&& handler) {
  HangUp(socket, std::forward<Handler>(handler));
}
template <class Handler>
void async_teardown(beast::role_type, asio::ssl::stream<Socket>& stream, Handler&& handler) {
  // Goes straight to the TCP socket beneath, without the closing exchange of TLS, which would
  // again wait for the peer.
  HangUp(stream.next_layer(), std::forward<Handler>(handler));
}

struct Place {
  bool isSecure;
  std::string host, port, hostHeader, target;
};

Place ParseAddress(const std::string& address) {
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
  auto get = [&](CURLUPart part) {
    char* text = nullptr;
    // A part that is missing, or an address that could not be parsed, gives an empty string. That
    // is how a bad address reaches the test of the host below.
    std::string result = curl_url_get(url.get(), part, &text, 0) == CURLUE_OK ? text : "";
    curl_free(text);
    return result;
  };
  // The flag lets schemes through that this build of libcurl has no support for, which may include
  // ws and wss.
  curl_url_set(url.get(), CURLUPART_URL, address.c_str(), CURLU_NON_SUPPORT_SCHEME);
  auto scheme = get(CURLUPART_SCHEME), host = get(CURLUPART_HOST), port = get(CURLUPART_PORT);
  if (host.empty() || (scheme != "ws" && scheme != "wss")) {
    throw WebSocketFailure(WebSocketError::UnsupportedProtocol, "Not the address of a web socket");
  }
  Place place{scheme == "wss", host, port, port.empty() ? host : host + ":" + port, get(CURLUPART_PATH)};
  // The resolver and the certificate check want the bare IPv6 address, while the host header,
  // already made above, keeps its brackets.
  if (place.host.starts_with('[')) place.host = host.substr(1, host.size() - 2);
  if (port.empty()) place.port = place.isSecure ? "443" : "80";
  if (auto query = get(CURLUPART_QUERY); !query.empty()) place.target += "?" + query;
  return place;
}

// On a thread of its own, which nobody waits for: it may take long and cannot be stopped.
using Endpoints = std::vector<tcp::endpoint>;
void LookUp(std::string host, std::string port, TaskSource<Endpoints> result) {
  std::thread([host = std::move(host), port = std::move(port), result = std::move(result)]() mutable {
    addrinfo hints{}, *found = nullptr;
    // Without a socket type, getaddrinfo may list the same address several times, once for each
    // type.
    hints.ai_socktype = SOCK_STREAM;
    if (int error = getaddrinfo(host.c_str(), port.c_str(), &hints, &found)) {
      result.Fail(std::make_exception_ptr(WebSocketFailure(WebSocketError::NativeError, gai_strerror(error))));
      return;
    }
    Endpoints endpoints;
    for (auto* each = found; each; each = each->ai_next) {
      auto& endpoint = endpoints.emplace_back();
      // The size comes first, then the raw bytes, which carry the family. So IPv4 and IPv6
      // addresses take the same path.
      endpoint.resize(each->ai_addrlen);
      std::memcpy(endpoint.data(), each->ai_addr, each->ai_addrlen);
    }
    freeaddrinfo(found);
    result.Finish(std::move(endpoints));
  }).detach();
}

// The order matters. A declined upgrade also counts as a failed handshake, and the end of a stream
// belongs to the same category as the HTTP errors further down, so the particular codes are tested
// before the wider groups.
WebSocketError CodeOf(boost::system::error_code error) {
  if (error == asio::error::eof || error == asio::error::connection_reset || error == asio::error::broken_pipe ||
      error == asio::ssl::error::stream_truncated || error == beast::http::error::end_of_stream) {
    return WebSocketError::ConnectionClosedPrematurely;
  }
  if (error == websocket::error::upgrade_declined) return WebSocketError::NotAWebSocket;
  if (error == websocket::condition::handshake_failed) return WebSocketError::HeaderError;
  if (error == websocket::condition::protocol_violation || error == websocket::error::message_too_big ||
      error == websocket::error::buffer_overflow) {
    return WebSocketError::Faulted;
  }
  if (error.category() == make_error_code(beast::http::error::bad_version).category()) {
    return WebSocketError::NotAWebSocket;
  }
  return WebSocketError::NativeError;
}

}  // namespace

// Lives on its thread; only the state is read elsewhere.
class WebSocketLink final : public IoThread::Connection, public std::enable_shared_from_this<WebSocketLink> {
 public:
  WebSocketLink(IoThread& thread, WebSocketOptions options)
      : _thread(thread), _options(std::move(options)), _socket(thread.context) {}

  State GetState() const { return _state; }
  Task<> Connect(std::string address, HttpHeaders headers, std::stop_token stop);
  Task<> Accept(tcp::socket socket, beast::http::request<beast::http::string_body> request);
  Task<WebSocketMessage> Receive();
  Task<> Send(std::string bytes);
  void Close(int status, std::string description);
  void Leave();
  void Abort() override { End(State::Aborted, std::make_exception_ptr(OperationCancelled())); }

 private:
  using Plain = websocket::stream<Socket>;
  using Secure = websocket::stream<asio::ssl::stream<Socket>>;

  Task<> Open(std::string address, HttpHeaders headers);
  // The timer's message may arrive after its attempt is over, when _socket already serves another
  // endpoint. The number then no longer matches and nothing is closed: the limit of attempt 1
  // finds _attempt at 2 or more.
  void GiveUp(int attempt) {
    boost::system::error_code ignored;
    if (attempt == _attempt) _socket.close(ignored);
  }
  Task<> SendClose(int status, std::string description);
  void SetOptions();
  void End(State state, std::exception_ptr reason);
  void Settle(IoResult result);
  // Throws even if this result is fine, because a timeout, a stop or an abort may have ended the
  // link while the work was under way.
  void Check(IoResult result) {
    Settle(result);
    if (_reason) std::rethrow_exception(_reason);
  }

  // Starts the work on the stream, whichever kind it is.
  template <class Work>
  auto OnStream(Work work) {
    // Needs _stream to be filled, so it can only be used after the TCP connection stands. The
    // visit picks the plain or the secure stream, and callers write one generic lambda for both.
    return Io([this, work](auto done) { std::visit([&](auto& stream) { work(stream, done); }, *_stream); });
  }

  IoThread& _thread;
  const WebSocketOptions _options;
  std::atomic<State> _state = State::None;
  std::exception_ptr _reason;  // why it ended
  TaskSource<Endpoints> _lookup;
  tcp::socket _socket;  // until the stream has it
  int _attempt = 0;     // to reach one of the peer's addresses
  std::optional<asio::ssl::context> _tls;
  std::optional<std::variant<Plain, Secure>> _stream;
  std::mutex _lock;
  std::deque<std::string> _unwritten;  // in the order in which Send was called, under the lock
  // Finishes when the last write in line is through. Each newcomer puts its own task here and
  // waits for the one it replaced.
  Task<> _lastWrite;
};

void WebSocketLink::End(State state, std::exception_ptr reason) {
  // Only the first call counts. Closing the sockets below makes pending work fail with errors of
  // its own, and these must not replace the real cause.
  if (_reason) return;
  _reason = std::move(reason);
  _state = state;
  boost::system::error_code ignored;
  _socket.close(ignored);
  if (_stream) std::visit([&](auto& stream) { beast::get_lowest_layer(stream).close(ignored); }, *_stream);
  _thread.Remove(shared_from_this());
  // Wakes an Open that still waits for the host's address. Closing sockets cannot do that, since
  // the lookup runs on a thread of its own.
  _lookup.Fail(_reason);
}

// Ends the connection if the work on it failed.
void WebSocketLink::Settle(IoResult result) {
  if (result.error == websocket::error::closed) {
    End(State::Closed, std::make_exception_ptr(WebSocketFailure(WebSocketError::InvalidState, "It is closed")));
  } else if (result.error) {
    End(State::Aborted, std::make_exception_ptr(WebSocketFailure(CodeOf(result.error), result.error.message())));
  }
}

Task<> WebSocketLink::Connect(std::string address, HttpHeaders headers, std::stop_token stop) {
  // Keeps the link alive while the coroutine is suspended, even if its stream is destroyed
  // meanwhile.
  auto self = shared_from_this();
  // One limit for lookup, attempts and handshakes together. It holds the link weakly, so that a
  // waiting timer does not keep it alive, and posts, because End belongs on the link's thread.
  auto timeout = Clock::Current().After(_options.connectTimeout, [&thread = _thread, weak = weak_from_this()] {
    thread.Post([weak] {
      auto error = WebSocketFailure(WebSocketError::NativeError, "The peer took too long");
      if (auto link = weak.lock()) link->End(State::Aborted, std::make_exception_ptr(std::move(error)));
    });
  });
  co_await SwitchTo(_thread);
  // Tested on the link's thread, so of two calls at the same time only one can find None.
  if (_state != State::None) throw WebSocketFailure(WebSocketError::InvalidState, "A web socket connects once");
  _state = State::Connecting;
  _thread.Add(self);

  // The callback runs on the thread that asks for the stop, or right here if that has already
  // happened, so it only posts the abort.
  std::stop_callback stopping(std::move(stop), [&] { _thread.Post([self] { self->Abort(); }); });
  try {
    co_await Open(std::move(address), std::move(headers));
  } catch (...) {
    // Does nothing if the link has already ended. After a timeout the caller therefore gets "The
    // peer took too long" and not the error of the socket that was closed for it.
    End(State::Aborted, std::current_exception());
  }
  if (_reason) std::rethrow_exception(_reason);
  _state = State::Open;
}

Task<> WebSocketLink::Open(std::string address, HttpHeaders headers) {
  auto place = ParseAddress(address);
  LookUp(place.host, place.port, _lookup);
  const auto endpoints = co_await _lookup.GetTask();
  // Stays the result if the lookup brought no endpoints.
  IoResult result{asio::error::host_not_found};
  for (auto& endpoint : endpoints) {
    _socket = tcp::socket(_thread.context);
    // Each but the last has a share of the time: where IPv6 leads nowhere, the others still get their turn.
    Vaziza::Connection limit;
    if (&endpoint != &endpoints.back()) {
      // With 30 seconds and three endpoints the first two get 10 each. The last is bound only by
      // the limit that Connect has set.
      limit = Clock::Current().After(_options.connectTimeout / static_cast<double>(endpoints.size()),
                                     [&thread = _thread, weak = weak_from_this(), attempt = ++_attempt] {
                                       thread.Post([weak, attempt] {
                                         if (auto link = weak.lock()) link->GiveUp(attempt);
                                       });
                                     });
    }
    result = co_await Io([&](auto done) { _socket.async_connect(endpoint, done); });
    ++_attempt;
    // If the link has ended meanwhile, going on would open a new socket that nobody closes any
    // more.
    if (!result.error || _reason) break;
  }
  Check(result);
  _socket.set_option(tcp::no_delay(true));

  if (place.isSecure) {
    _tls.emplace(asio::ssl::context::tls_client);
    _tls->set_verify_mode(asio::ssl::verify_peer);
    if (_options.authorities.empty()) {
      _tls->set_default_verify_paths();
    } else {
      _tls->load_verify_file(_options.authorities);
    }
    auto& tls = _stream.emplace(std::in_place_type<Secure>, Socket(std::move(_socket)), *_tls);
    auto& secure = std::get<Secure>(tls).next_layer();
    // Verifying the peer only proves that the certificate comes from a known authority; this also
    // demands that it was made out for the host. It has to be set before the handshake, as does
    // the name on the next line, by which a server with several hosts picks its certificate.
    secure.set_verify_callback(asio::ssl::host_name_verification(place.host));
    SSL_set_tlsext_host_name(secure.native_handle(), place.host.c_str());
    Check(co_await Io([&](auto done) { secure.async_handshake(asio::ssl::stream_base::client, done); }));
  } else {
    _stream.emplace(std::in_place_type<Plain>, Socket(std::move(_socket)));
  }

  // Called while Beast composes the upgrade request. It refers to the headers in this coroutine,
  // which stay until the handshake is done. A name that is already set gets the new value.
  auto decorate = [&](websocket::request_type& request) {
    for (auto& [name, value] : headers) request.set(name, value);
  };
  std::visit([&](auto& stream) { stream.set_option(websocket::stream_base::decorator(decorate)); }, *_stream);
  Check(co_await OnStream([&](auto& stream, auto done) {
    stream.async_handshake(place.hostHeader, place.target, done);
  }));
  SetOptions();
}

// Does not switch threads, so it has to be called on the link's own.
Task<> WebSocketLink::Accept(tcp::socket socket, beast::http::request<beast::http::string_body> request) {
  auto self = shared_from_this();
  _thread.Add(self);
  _stream.emplace(std::in_place_type<Plain>, Socket(std::move(socket)));
  Check(co_await OnStream([&](auto& stream, auto done) { stream.async_accept(request, done); }));
  SetOptions();
  _state = State::Open;
}

void WebSocketLink::SetOptions() {
  std::chrono::duration<double> closeTimeout(_options.closeTimeout);
  // Beast applies its handshake timeout to closing as well. As the opening handshake is over by
  // now, the value bounds only the closing one. There is no idle timeout, so a quiet connection
  // stays open.
  websocket::stream_base::timeout timeout{std::chrono::duration_cast<std::chrono::nanoseconds>(closeTimeout),
                                          websocket::stream_base::none(), false};
  std::visit(
      [&](auto& stream) {
        stream.set_option(timeout);
        stream.read_message_max(_options.largestMessage);
        stream.binary(true);
        stream.auto_fragment(false);  // one frame a message
      },
      *_stream);
}

Task<WebSocketMessage> WebSocketLink::Receive() {
  auto self = shared_from_this();
  co_await SwitchTo(_thread);
  if (_state == State::None || _state == State::Connecting) {
    throw WebSocketFailure(WebSocketError::InvalidState, "The web socket is not connected");
  }

  WebSocketMessage message{};
  if (!_reason) {
    auto buffer = asio::dynamic_buffer(message.bytes);
    // Settles and does not check, because a regular close must come out as a message and not as an
    // exception.
    Settle(co_await OnStream([&](auto& stream, auto done) { stream.async_read(buffer, done); }));
  }
  if (_state == State::Closed) {
    // Only work on the stream can lead to Closed, so there is a stream to ask. Later calls skip
    // the read and come here again.
    auto reason = std::visit([](auto& stream) { return stream.reason(); }, *_stream);
    message.type = WebSocketMessage::Type::Close;
    message.bytes = std::string(reason.reason.data(), reason.reason.size());
    message.closeStatus = reason.code == websocket::close_code::none ? 1005 : reason.code;
    co_return message;
  }
  if (_reason) std::rethrow_exception(_reason);
  bool isText = std::visit([](auto& stream) { return stream.got_text(); }, *_stream);
  message.type = isText ? WebSocketMessage::Type::Text : WebSocketMessage::Type::Binary;
  co_return message;
}

Task<> WebSocketLink::Send(std::string bytes) {
  auto self = shared_from_this();
  {
    std::lock_guard guard(_lock);
    // Queued before the switch of threads, so that the order is that of the calls.
    _unwritten.push_back(std::move(bytes));
  }
  co_await SwitchTo(_thread);
  TaskSource<> done;
  // Beast allows one write at a time, so each waits for the one before it.
  if (auto before = std::exchange(_lastWrite, done.GetTask())) co_await std::move(before);
  {
    // Callers on this thread are here at once and overtake others: each writes what was to be sent first.
    std::lock_guard guard(_lock);
    // If "a" is queued from outside and "b" on this thread before "a" has arrived, the call for
    // "b" comes first and writes "a"; the other then writes "b".
    bytes = std::move(_unwritten.front());
    _unwritten.pop_front();
  }
  IoResult result{asio::error::not_connected};
  if (_state == State::Open || _state == State::CloseSent) {
    result = co_await OnStream([&](auto& stream, auto done) { stream.async_write(asio::buffer(bytes), done); });
  }
  // Must be reached even if nothing was written, or all later writes would wait forever. Therefore
  // the errors are thrown only below.
  done.Finish();
  if (_reason) std::rethrow_exception(_reason);
  if (result.error) throw WebSocketFailure(WebSocketError::InvalidState, "The web socket is not open");
}

void WebSocketLink::Close(int status, std::string description) {
  auto open = State::Open;
  // Only the first call on an open link gets through; in other states it does nothing. Messages
  // queued before still go out, as Send also writes in CloseSent.
  if (_state.compare_exchange_strong(open, State::CloseSent)) auto closing = SendClose(status, std::move(description));
}

Task<> WebSocketLink::SendClose(int status, std::string description) {
  auto self = shared_from_this();
  co_await SwitchTo(_thread);
  asio::steady_timer limit(_thread.context);
  auto allow = [&](std::chrono::duration<double> time) {
    // Setting a new time cancels the wait before it, whose handler then gets an error and leaves
    // the link alone. With a closeTimeout of 5 the queue has 10 seconds and the closing itself 5
    // new ones.
    limit.expires_after(std::chrono::duration_cast<std::chrono::nanoseconds>(time));
    limit.async_wait([weak = weak_from_this()](boost::system::error_code cancelled) {
      auto error = WebSocketFailure(WebSocketError::NativeError, "The peer takes nothing any more");
      if (auto link = cancelled ? nullptr : weak.lock()) link->End(State::Aborted, std::make_exception_ptr(std::move(error)));
    });
  };
  const std::chrono::duration<double> closeTimeout(_options.closeTimeout);
  allow(2 * closeTimeout);  // the farewell has to wait for what was sent before, which may never get through
  TaskSource<> done;
  if (auto before = std::exchange(_lastWrite, done.GetTask())) co_await std::move(before);
  allow(closeTimeout);
  // Beast has a limit of its own. If it passes just when the peer answers, whoever still reads fails an assertion.
  const auto none = websocket::stream_base::none();
  std::visit([&](auto& stream) { stream.set_option(websocket::stream_base::timeout{none, none, false}); }, *_stream);
  // A control frame holds 125 bytes at most, and the status takes two of them, which leaves 123.
  websocket::close_reason reason(static_cast<websocket::close_code>(status), description.substr(0, 123));
  auto result = co_await OnStream([&](auto& stream, auto done) { stream.async_close(reason, done); });
  // A successful close has no error, so it is passed on as "closed" to put the link into that
  // state.
  Settle(result.error ? result : IoResult{websocket::error::closed});
  done.Finish();
}

void WebSocketLink::Leave() {
  // In CloseSent the farewell is still on its way, and SendClose keeps the link alive until it is
  // done or its time is up.
  if (_state == State::Connecting || _state == State::Open) {
    _thread.Post([self = shared_from_this()] { self->Abort(); });
  }
}

Task<Ref<WebSocketLink>> AcceptWebSocket(IoThread& thread, tcp::socket socket,
                                         beast::http::request<beast::http::string_body> request) {
  auto link = std::make_shared<WebSocketLink>(thread, WebSocketOptions());
  co_await link->Accept(std::move(socket), std::move(request));
  co_return link;
}

WebSocketStream::WebSocketStream(WebSocketOptions options)
    : _link(std::make_shared<WebSocketLink>(ClientThread(), std::move(options))) {}

WebSocketStream::~WebSocketStream() {
  // A stream that was moved from has no link. Its other methods must not be called.
  if (_link) _link->Leave();
}

WebSocketStream::State WebSocketStream::GetState() const { return _link->GetState(); }
Task<> WebSocketStream::Connect(std::string address, HttpHeaders headers, std::stop_token stop) {
  return _link->Connect(std::move(address), std::move(headers), std::move(stop));
}
Task<WebSocketMessage> WebSocketStream::Receive() { return _link->Receive(); }
Task<> WebSocketStream::Send(std::string bytes) { return _link->Send(std::move(bytes)); }
void WebSocketStream::Close(int status, std::string description) { _link->Close(status, std::move(description)); }

}  // namespace Vaziza::Engine
