#pragma once
#include "base/EnumNames.h"
#include "engine/net/WebSocketStream.h"

namespace Vaziza {

enum class WebSocketType { Session, World, Unknown };
ENUM_NAMES(WebSocketType, Session, World, Unknown)

enum class WebSocketCloseCode {
  NotSet = 0, Normal = 1000, Away = 1001, ProtocolError = 1002, UnsupportedData = 1003, Undefined = 1004,
  NoStatus = 1005, Abnormal = 1006, InvalidData = 1007, PolicyViolation = 1008, TooBig = 1009,
  MandatoryExtension = 1010, ServerError = 1011, TlsHandshakeFailure = 1015,
};
ENUM_NAMES(WebSocketCloseCode, NotSet, Normal, Away, ProtocolError, UnsupportedData, Undefined, NoStatus, Abnormal,
           InvalidData, PolicyViolation, TooBig, MandatoryExtension, ServerError, TlsHandshakeFailure)

// What errors tell of a connection. Never its address, which carries the session's token.
struct SocketDiagnostics {
  WebSocketType SocketType = WebSocketType::Unknown;
  std::optional<Engine::WebSocketError> SocketError;  // of the failure that ended it
  WebSocketCloseCode CloseCode = WebSocketCloseCode::NotSet;
  std::optional<Clock::Utc> ConnectedAt, DisconnectedAt;
};

// A connection for whole binary messages, used once. Shared: its owner may let go of it while it still works.
// Everything may be called from any thread.
class WebSocket : public std::enable_shared_from_this<WebSocket> {
 public:
  struct Options {
    WebSocketType type = WebSocketType::Unknown;
    bool enableGzipCompression = false;  // the peer compresses each message, whole; ours go out as they are
    double writeInterval = 0.01;         // seconds between two messages: peers do not expect more of one client
    size_t largestMessage = 64 << 20;    // decompressed, too
  };

  static Ref<WebSocket> Create(std::string url, Options options);  // ws or wss

  Task<> ConnectAsync();  // ends early when the current context is cancelled
  bool IsConnected() const { return _stream.GetState() == Engine::WebSocketStream::State::Open; }
  // Never waits. False, and dropped, while there is no connection. With an id it may be taken back.
  bool Write(const std::string& message, std::string id = {});
  struct Unwritten {
    std::string id, message;
  };
  std::vector<Unwritten> TakeUnwritten();  // what never began to go out, in order
  // The next message; none once the connection has ended and all that came before is read. One caller at a time.
  Task<std::optional<std::string>> Read();
  // What was written before still goes out, unless it was taken back. The first code given stays.
  void Close(WebSocketCloseCode code = WebSocketCloseCode::Normal);
  SocketDiagnostics Diagnostics() const;

 private:
  WebSocket(std::string url, Options options);
  void End(WebSocketCloseCode code, std::optional<Engine::WebSocketError> error = std::nullopt);
  void WriteAfter(double seconds);  // under the lock
  Task<> Send(std::string message);
  static Task<> WriteNext(Ref<WebSocket> self);

  const std::string _url;
  const Options _options;
  Engine::WebSocketStream _stream;
  mutable std::mutex _lock;
  SocketDiagnostics _diagnostics;
  std::deque<Unwritten> _unwritten;
  bool _isWriting = false;
  Connection _nextWrite;
};

}  // namespace Vaziza
