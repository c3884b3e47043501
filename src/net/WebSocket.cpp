/*
 * Carries whole messages over one WebSocketStream and records how the connection began and ended.
 * Write only queues; a single chain of WriteAfter and WriteNext sends the queue in order, with a
 * pause after each message. Read hands out incoming messages until the end, which it reports as an
 * empty optional. The queue, the writing flag and the diagnostics are shared between threads under
 * `_lock`.
 */
#include "net/WebSocket.h"

#include "core/AsyncContext.h"
#include "core/Log.h"
#include "net/Gzip.h"
#include "net/NetworkExceptions.h"
#include "net/NetworkReachability.h"

namespace Vaziza {

using Engine::WebSocketError;
using Engine::WebSocketFailure;

Ref<WebSocket> WebSocket::Create(std::string url, Options options) {
  // The comparison is exact, so "WSS:" is refused. Without a colon the whole address counts as the
  // scheme and is refused too.
  std::string scheme = url.substr(0, url.find(':'));
  if (scheme != "ws" && scheme != "wss") throw Error("Unsupported protocol: " + scheme);
  return Ref<WebSocket>(new WebSocket(std::move(url), options));
}

WebSocket::WebSocket(std::string url, Options options)
    : _url(std::move(url)),
      _options(options),
      _stream({.largestMessage = options.largestMessage, .closeTimeout = 1, .authorities = {}}) {
  _diagnostics.SocketType = options.type;
}

Task<> WebSocket::ConnectAsync() {
  // Keeps the socket alive while the coroutine waits, even if its owner lets go.
  auto self = shared_from_this();
  auto context = AsyncContext::CurrentOrNone();
  Engine::HttpHeaders headers;
  if (_options.enableGzipCompression) headers.emplace_back("Accept-Encoding", "gzip");
  std::string problem;
  try {
    co_await _stream.Connect(_url, std::move(headers), context ? context->CancellationToken() : std::stop_token());
    std::lock_guard guard(_lock);
    _diagnostics.ConnectedAt = Clock::Current().UtcNow();
    co_return;
  } catch (const OperationCancelled&) {
    throw AsyncCancelException();
  } catch (const WebSocketFailure& failure) {
    // Recorded before the exceptions below take their copy of the diagnostics.
    End(WebSocketCloseCode::Abnormal, failure.code);
    problem = failure.Message();
  }
  if (!NetworkReachabilityProvider::CanReach(_url)) throw ConnectionNotFoundException(Diagnostics());
  throw ConnectionErrorException(problem, Diagnostics());
}

bool WebSocket::Write(const std::string& message, std::string id) {
  std::lock_guard guard(_lock);
  if (!IsConnected() || message.empty()) return false;
  _unwritten.push_back({std::move(id), message});
  // Only the write that finds the flag unset starts the chain; later ones just join the queue.
  // True therefore means queued, not sent.
  if (!std::exchange(_isWriting, true)) WriteAfter(0);
  return true;
}

std::vector<WebSocket::Unwritten> WebSocket::TakeUnwritten() {
  std::lock_guard guard(_lock);
  // The flag stays set if a write is due: WriteNext then finds the queue empty and resets it.
  auto unwritten = std::exchange(_unwritten, {});
  return {std::move_iterator(unwritten.begin()), std::move_iterator(unwritten.end())};
}

void WebSocket::WriteAfter(double seconds) {
  // The timer holds a weak reference, so a pending write doesn't keep an abandoned socket alive.
  _nextWrite = Clock::Current().After(seconds, [weak = weak_from_this()] {
    if (auto self = weak.lock()) (void)WriteNext(std::move(self));
  });
}

// The peer may have it or not if that fails; the reader notices the end of the connection.
Task<> WebSocket::Send(std::string message) {
  try {
    co_await _stream.Send(std::move(message));
  } catch (const Error&) {
  }
}

Task<> WebSocket::WriteNext(Ref<WebSocket> self) {
  while (true) {
    Task<> sending;
    {
      std::lock_guard guard(self->_lock);
      if (self->_unwritten.empty() || !self->IsConnected()) {
        self->_isWriting = false;
        co_return;
      }
      // Started under the lock, which Close also needs to take the remaining messages. What Close
      // sends thus comes after this one.
      sending = self->Send(std::move(self->_unwritten.front().message));  // none may overtake it
      self->_unwritten.pop_front();
    }
    co_await std::move(sending);
    if (self->_options.writeInterval <= 0) continue;
    std::lock_guard guard(self->_lock);
    // The pause follows the last message too, and only then is the queue found empty. With 0.01, a
    // message written 3 ms after the previous one has gone out still waits for the other 7 ms.
    co_return self->WriteAfter(self->_options.writeInterval);
  }
}

Task<std::optional<std::string>> WebSocket::Read() {
  auto self = shared_from_this();
  try {
    auto message = co_await _stream.Receive();
    if (message.type == Engine::WebSocketMessage::Type::Close) {
      auto code = WebSocketCloseCode(message.closeStatus);
      // A status without a name here, such as 4000, is kept as Undefined.
      End(NameOf(code).empty() ? WebSocketCloseCode::Undefined : code);
    } else if (_options.enableGzipCompression && IsGzip(message.bytes)) {  // servers may do without it
      co_return Gunzip(message.bytes, _options.largestMessage);
    } else {
      co_return std::move(message.bytes);
    }
  } catch (const WebSocketFailure& failure) {
    bool isGone = failure.code == WebSocketError::ConnectionClosedPrematurely;
    // NotSet leaves the close code open for a later End, while the error is recorded at once.
    End(isGone ? WebSocketCloseCode::Away : WebSocketCloseCode::NotSet, failure.code);
  } catch (const OperationCancelled&) {
    End(WebSocketCloseCode::NotSet);
  } catch (const GzipException& refused) {
    Log::Warning("WebSocket.Read: a message cannot be decompressed. {}", refused.Message());
    Close(refused.IsTooLong ? WebSocketCloseCode::TooBig : WebSocketCloseCode::InvalidData);
  }
  co_return std::nullopt;
}

// Each field keeps its first value by itself. After Close(Normal), a Read that fails leaves the
// code at 1000 but can still add its error. The mutex isn't recursive, so callers must not hold
// `_lock`.
void WebSocket::End(WebSocketCloseCode code, std::optional<WebSocketError> error) {
  std::lock_guard guard(_lock);
  if (_diagnostics.CloseCode == WebSocketCloseCode::NotSet) _diagnostics.CloseCode = code;
  if (!_diagnostics.SocketError) _diagnostics.SocketError = error;
  if (!_diagnostics.DisconnectedAt) _diagnostics.DisconnectedAt = Clock::Current().UtcNow();
}

void WebSocket::Close(WebSocketCloseCode code) {
  End(code);
  // The rest goes out without pauses, and its sending begins before the stream is told to close.
  for (auto& [id, message] : TakeUnwritten()) (void)Send(std::move(message));
  _stream.Close(static_cast<int>(code));
}

SocketDiagnostics WebSocket::Diagnostics() const {
  std::lock_guard guard(_lock);
  return _diagnostics;
}

}  // namespace Vaziza
