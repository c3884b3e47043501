#pragma once
#include "engine/net/WebSocketStream.h"

namespace Vaziza::Engine {

struct ServerRequest {
  std::string method, path, query;  // the path unescaped
  HttpHeaders headers;
  std::string body;
};

HttpAnswer MakeAnswer(int status, std::string body = {}, HttpHeaders headers = {});

// A small server for HTTP and web sockets that only this machine can reach: what the client runs against when no other
// is configured, and the peer of many tests. Handlers run on the server's thread. A path that ends in a slash stands
// for all below it; the longest one that fits is asked.
class Server {
 public:
  using Handler = std::function<HttpAnswer(const ServerRequest&)>;
  using SocketHandler = std::function<Task<>(WebSocketStream, ServerRequest)>;  // the connection ends with it

  explicit Server(uint16_t port = 0);  // 0: any that is free
  ~Server();

  uint16_t Port() const;
  bool IsAlone() const;  // nobody is connected, not even silently
  std::string Address(std::string_view path, std::string_view scheme = "http") const;
  void Route(std::string path, Handler handler);
  void RouteSocket(std::string path, SocketHandler handler);
  void RouteStream(std::string path, Handler handler);  // the answer's body comes again and again, as long as somebody listens

 private:
  struct State;
  std::unique_ptr<State> _state;
};

}  // namespace Vaziza::Engine
