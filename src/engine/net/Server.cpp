/*
 * Serves HTTP and web sockets on the loopback address, with all connections on one I/O thread.
 * Accept takes peers in a loop and starts a Serve coroutine for each, which reads a request and
 * looks its path up: among the socket routes if it asks for an upgrade, then the stream routes,
 * then the plain ones. A web socket takes the connection over and a stream uses it up, while a
 * plain answer may leave it open for the next request. The route tables have locks of their own,
 * so routes can be added while the thread looks them up.
 */
#include "engine/net/Server.h"

#include <curl/curl.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/empty_body.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/write.hpp>
#include <boost/beast/websocket/rfc6455.hpp>

#include "engine/EngineLog.h"
#include "engine/net/WebSocketAccept.h"

namespace Vaziza::Engine {

namespace beast = boost::beast;
namespace http = beast::http;
using boost::asio::ip::tcp;

namespace {

template <class Socket>
struct Closable final : IoThread::Connection {
  explicit Closable(Socket socket) : socket(std::move(socket)) {}
  // Closing makes pending operations complete with an error, so the coroutine that waits on the
  // socket comes to its end.
  void Abort() override {
    boost::system::error_code ignored;
    socket.close(ignored);
  }
  Socket socket;
};

template <class H>
class Routes {
 public:
  void Add(std::string path, H handler) {
    std::lock_guard guard(_lock);
    _handlers[std::move(path)] = std::move(handler);
  }
  // Gives back a copy, so the handler runs outside the lock; it is empty if nothing fits. With
  // "/", "/a/" and "/a/b" in the map, "/a/b" fits all three in that order and the last one stays,
  // while "/a/c" ends up with "/a/".
  H Find(std::string_view path) {
    std::lock_guard guard(_lock);
    H found;
    for (auto& [route, handler] : _handlers) {  // a longer one comes after those that it begins with
      if (path == route || (route.ends_with('/') && path.starts_with(route))) found = handler;
    }
    return found;
  }

 private:
  std::mutex _lock;
  std::map<std::string, H> _handlers;
};

ServerRequest ReadRequest(const http::request<http::string_body>& received) {
  ServerRequest request;
  request.method = std::string(received.method_string());
  std::string target(received.target());
  // For "/a%20b?x=1" this is 6, so the path becomes "/a b" and the query "x=1". Without a question
  // mark it is the whole length, and the query stays empty.
  auto query = std::min(target.find('?'), target.size());
  int length = 0;
  auto* path = curl_easy_unescape(nullptr, target.c_str(), static_cast<int>(query), &length);
  request.path.assign(path, length);
  curl_free(path);
  request.query = target.substr(std::min(query + 1, target.size()));
  for (auto& field : received) request.headers.emplace_back(std::string(field.name_string()), field.value());
  request.body = received.body();
  return request;
}

}  // namespace

HttpAnswer MakeAnswer(int status, std::string body, HttpHeaders headers) {
  HttpAnswer answer;
  answer.status = status;
  answer.headers = std::move(headers);
  answer.body = std::move(body);
  return answer;
}

struct Server::State {
  // With port 0 the system picks one, so the real number is read back from the acceptor.
  explicit State(uint16_t port)
      : acceptor(std::make_shared<Closable<tcp::acceptor>>(
            tcp::acceptor(thread.context, {boost::asio::ip::address_v4::loopback(), port}))),
        port(acceptor->socket.local_endpoint().port()) {}

  Task<> Accept() {
    auto open = acceptor;
    co_await SwitchTo(thread);
    thread.Add(open);
    while (true) {
      tcp::socket peer(thread.context);
      if ((co_await Io([&](auto done) { open->socket.async_accept(peer, done); })).error) co_return;
      // Not awaited, so that the loop accepts the next peer while this one is served.
      auto serving = Serve(std::move(peer));
    }
  }

  Task<> Serve(tcp::socket peer) {
    ++peers;
    // Counts the peer out by whichever way the coroutine ends; IsAlone relies on that.
    const Vaziza::Connection left([this] { --peers; });
    auto connection = std::make_shared<Closable<tcp::socket>>(std::move(peer));
    auto& socket = connection->socket;
    boost::system::error_code ignored;
    socket.set_option(tcp::no_delay(true), ignored);
    thread.Add(connection);
    // Outlives the single request: what was read beyond the end of one belongs to the next.
    beast::flat_buffer buffer;
    for (bool goesOn = true; goesOn;) {
      http::request_parser<http::string_body> parser;
      // 64 << 20 is 67108864 bytes. A longer body makes the read fail, which ends the connection
      // without an answer.
      parser.body_limit(64 << 20);
      if ((co_await Io([&](auto done) { http::async_read(socket, buffer, parser, done); })).error) break;
      auto request = ReadRequest(parser.get());
      if (beast::websocket::is_upgrade(parser.get())) {
        if (auto handler = socketHandlers.Find(request.path)) {
          // The socket is about to be moved away, so this wrapper must no longer stand for it. The
          // link registers itself with the thread instead.
          thread.Remove(connection);
          co_return co_await ServeSocket(std::move(handler), std::move(socket), parser.release(), std::move(request));
        }
      }
      if (auto handler = streamHandlers.Find(request.path)) {
        co_await Stream(socket, handler(request), parser.get().version());
        break;
      }
      auto answer = Answer(request);
      if (answer.status == 0) break;  // there is none: the connection ends
      http::response<http::string_body> response(static_cast<http::status>(answer.status), parser.get().version());
      for (auto& [name, value] : answer.headers) response.set(name, value);
      response.keep_alive(parser.get().keep_alive());
      response.body() = std::move(answer.body);
      response.prepare_payload();
      // Only after prepare_payload, so that Content-Length still tells the size that a GET would
      // have brought.
      if (request.method == "HEAD") response.body().clear();
      auto written = co_await Io([&](auto done) { http::async_write(socket, response, done); });
      goesOn = !written.error && response.keep_alive();
    }
    thread.Remove(connection);
  }

  Task<> Stream(tcp::socket& socket, HttpAnswer answer, unsigned version) {
    http::response<http::empty_body> head(static_cast<http::status>(answer.status), version);
    for (auto& [name, value] : answer.headers) head.set(name, value);
    // The head carries no length, so the end of the connection is the end of the body.
    head.keep_alive(false);
    http::response_serializer<http::empty_body> serializer(head);
    auto written = co_await Io([&](auto done) { http::async_write_header(socket, serializer, done); });
    while (!written.error && !answer.body.empty()) {
      written = co_await Io([&](auto done) { boost::asio::async_write(socket, boost::asio::buffer(answer.body), done); });
    }
  }

  Task<> ServeSocket(SocketHandler handler, tcp::socket socket, http::request<http::string_body> upgrade,
                     ServerRequest request) {
    try {
      auto link = co_await AcceptWebSocket(thread, std::move(socket), std::move(upgrade));
      co_await handler(WebSocketStream(std::move(link)), std::move(request));
    } catch (const WebSocketFailure&) {  // clients come and go
    }
  }

  // An exception from a handler becomes a logged 500, so it costs one answer and not the
  // connection.
  HttpAnswer Answer(const ServerRequest& request) {
    try {
      if (auto handler = handlers.Find(request.path)) return handler(request);
      return MakeAnswer(404);
    } catch (...) {
      LogException(std::current_exception());
      return MakeAnswer(500);
    }
  }

  Routes<Handler> handlers;
  Routes<SocketHandler> socketHandlers;
  Routes<Handler> streamHandlers;
  std::atomic<int> peers = 0;
  IoThread thread;  // ends before what it uses
  Ref<Closable<tcp::acceptor>> acceptor;
  const uint16_t port;
};

// The port is bound while the state is made: a port that is taken throws here, and Port is valid
// as soon as the constructor returns.
Server::Server(uint16_t port) : _state(std::make_unique<State>(port)) { auto accepting = _state->Accept(); }
Server::~Server() = default;

uint16_t Server::Port() const { return _state->port; }
bool Server::IsAlone() const { return _state->peers == 0; }
std::string Server::Address(std::string_view path, std::string_view scheme) const {
  return fmt::format("{}://127.0.0.1:{}{}", scheme, Port(), path);
}
void Server::Route(std::string path, Handler handler) { _state->handlers.Add(std::move(path), std::move(handler)); }
void Server::RouteSocket(std::string path, SocketHandler handler) {
  _state->socketHandlers.Add(std::move(path), std::move(handler));
}

void Server::RouteStream(std::string path, Handler handler) {
  _state->streamHandlers.Add(std::move(path), std::move(handler));
}

}  // namespace Vaziza::Engine
