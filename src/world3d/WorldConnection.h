#pragma once
#include "net/WebSocket.h"

namespace Vaziza {

// The way to a world's own server. Both ends send frames: a number that counts up, a type, and for the type Game what
// the world's game has to say. Main thread.
class WorldConnection {
 public:
  static constexpr double KeepAliveTimeout = 20;  // seconds without a frame

  explicit WorldConnection(std::string url);
  ~WorldConnection();  // says goodbye
  WorldConnection(const WorldConnection&) = delete;

  Task<> ConnectAsync();
  void Send(std::span<const uint8_t> message);  // lost if there is no connection

  // Hands over what has come since, in order; to be called in every frame. Throws a WebSocketException once the server
  // is gone or silent, unless it has sent the user away. A handler may destroy the connection.
  void Update();
  std::function<void(std::span<const uint8_t> message)> OnMessage;  // the bytes last as long as the call
  std::function<void()> OnRemoved;                                  // the server sends the user away
  SocketDiagnostics Diagnostics() const;

 private:
  struct Link;
  std::string WriteFrame(uint16_t type, std::span<const uint8_t> message = {}, size_t padding = 0);

  const Ref<Link> _link;
  const Ref<int> _life = std::make_shared<int>();  // ends with this
  uint32_t _sequence = 1;
  double _silence = 0;                // seconds, in which frames went by here
  std::optional<double> _lastUpdate;  // none until the first frame has come
  bool _wasRemoved = false;
};

}  // namespace Vaziza
