#pragma once
#include <stop_token>

#include "engine/net/Http.h"

namespace Vaziza::Engine {

enum class WebSocketError {
  Unknown = -1,
  Success,
  InvalidMessageType,
  Faulted,  // the peer broke the protocol, or its message is too long
  NativeError,
  NotAWebSocket,
  UnsupportedVersion,
  UnsupportedProtocol,
  HeaderError,
  ConnectionClosedPrematurely,
  InvalidState,
};

class WebSocketFailure : public Error {
 public:
  WebSocketFailure(WebSocketError code, std::string message) : Error(std::move(message)), code(code) {}
  const WebSocketError code;
};

struct WebSocketMessage {
  enum class Type { Text, Binary, Close } type;
  std::string bytes;    // of a whole message; for Close what the peer says about it
  int closeStatus = 0;  // 1005: the peer gave none
};

struct WebSocketOptions {
  size_t largestMessage = 64 << 20;
  double connectTimeout = 30;  // seconds, for all of it
  double closeTimeout = 5;     // for the peer's part in closing
  std::string authorities;     // a file of certificates to trust in place of the system's
};

// One connection, used once, by either end. Everything may be called from any thread; one Receive at a time. Whoever
// lets go of it without closing leaves without a word.
class WebSocketStream {
 public:
  enum class State { None, Connecting, Open, CloseSent, Closed, Aborted };

  explicit WebSocketStream(WebSocketOptions options = {});
  ~WebSocketStream();
  WebSocketStream(WebSocketStream&&) noexcept = default;
  WebSocketStream& operator=(WebSocketStream&& other) noexcept {
    std::swap(_link, other._link);
    return *this;
  }

  State GetState() const;

  // ws or wss, whose certificate is checked. Errors never tell the address: it may carry secrets.
  Task<> Connect(std::string address, HttpHeaders headers = {}, std::stop_token stop = {});
  // After the last one comes a message of type Close, as often as it is asked for.
  Task<WebSocketMessage> Receive();
  Task<> Send(std::string bytes);                           // one binary message; they leave in order
  void Close(int status = 1000, std::string description = {});  // does not wait

 private:
  friend class Server;
  explicit WebSocketStream(Ref<class WebSocketLink> link) : _link(std::move(link)) {}
  Ref<WebSocketLink> _link;
};

}  // namespace Vaziza::Engine
