/*
 * Carries frames between the main thread and a WebSocket that another thread reads. Link holds
 * what both need: Read puts frames into its queue under the lock, and Update swaps the queue out
 * and calls the handlers without holding it. Send and the destructor write straight to the socket.
 * Reading begins once ConnectAsync has succeeded, so until then Update finds nothing.
 */
#include "world3d/WorldConnection.h"

#include "core/Async.h"
#include "core/Log.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

namespace {

enum FrameType : uint16_t { Game = 1, Disconnect = 2 };

constexpr size_t HeaderSize = 6, GamePadding = 16;  // servers expect that many bytes more at the end

}  // namespace

// Shared by the connection, a pending ConnectAsync and Read, so it lasts until the last of them is
// done, even if the connection has gone before.
struct WorldConnection::Link {
  explicit Link(std::string url) : socket(WebSocket::Create(std::move(url), {.type = WebSocketType::World})) {}

  const Ref<WebSocket> socket;
  std::mutex lock;
  std::deque<std::string> received;
  size_t receivedSize = 0;
  bool hasEnded = false;  // nothing more will come
  bool isLeft = false;    // main thread: nobody wants it any more

  static Task<> Read(Ref<Link> self) {
    constexpr size_t mostReceived = 256 << 20;  // while the main thread takes nothing: the program may be paused
    while (auto frame = co_await self->socket->Read()) {
      std::lock_guard guard(self->lock);
      self->receivedSize += frame->size();
      self->received.push_back(std::move(*frame));
      // The loop still goes on until the socket gives nothing more; then hasEnded tells Update.
      if (self->receivedSize > mostReceived) self->socket->Close(WebSocketCloseCode::TooBig);
    }
    std::lock_guard guard(self->lock);
    self->hasEnded = true;
  }
};

WorldConnection::WorldConnection(std::string url) : _link(std::make_shared<Link>(std::move(url))) {}

WorldConnection::~WorldConnection() {
  // Comes first: a ConnectAsync that is still waiting sees it afterwards and starts no reading.
  _link->isLeft = true;
  _link->socket->Write(WriteFrame(Disconnect));
  _link->socket->Close();
}

Task<> WorldConnection::ConnectAsync() {
  const auto link = _link;  // this may go meanwhile
  co_await link->socket->ConnectAsync();
  if (link->isLeft) co_return link->socket->Close();  // whoever would read from it would do so for ever
  Async::RunInThread([link] { return Link::Read(link); });
}

std::string WorldConnection::WriteFrame(uint16_t type, std::span<const uint8_t> message, size_t padding) {
  std::string frame(HeaderSize + message.size() + padding, '\0');
  const uint32_t sequence = _sequence++;
  // Lowest byte first, whatever the device's own order: the number 258 is written as 2, 1, 0, 0.
  for (int i = 0; i < 4; ++i) frame[size_t(i)] = char(sequence >> (8 * i));
  for (int i = 0; i < 2; ++i) frame[size_t(4 + i)] = char(type >> (8 * i));
  std::ranges::copy(message, frame.begin() + HeaderSize);
  return frame;
}

void WorldConnection::Send(std::span<const uint8_t> message) {
  _link->socket->Write(WriteFrame(Game, message, GamePadding));
}

void WorldConnection::Update() {
  // A handler may destroy this. The frames and the link are held by local variables, and no member
  // is touched once life has expired.
  const std::weak_ptr<int> life = _life;
  const auto link = _link;
  std::deque<std::string> received;
  bool hasEnded = false;
  {
    std::lock_guard guard(link->lock);
    received.swap(link->received);
    link->receivedSize = 0;
    hasEnded = link->hasEnded;
  }
  // Only what passed while this was called counts: after a pause of the program the server's frames are still to come.
  constexpr double longestFrame = 1;
  const double now = Clock::Current().Seconds();
  if (!received.empty()) {
    _silence = 0;
    _lastUpdate = now;
  } else if (_lastUpdate) {
    // A pause of 60 seconds adds 1, so it takes more than 20 updates without a frame to reach the
    // timeout.
    _silence += std::min(now - std::exchange(*_lastUpdate, now), longestFrame);
  }
  for (auto& frame : received) {
    if (_wasRemoved) return;
    if (frame.size() < HeaderSize) {
      Log::Warning("GameClient: a frame of {} bytes", frame.size());
      continue;
    }
    const auto type = uint16_t(uint8_t(frame[4]) | uint8_t(frame[5]) << 8);
    if (type == Game) {
      if (OnMessage) OnMessage(std::span(reinterpret_cast<const uint8_t*>(frame.data()), frame.size()).subspan(HeaderSize));
    } else if (type == Disconnect) {
      _wasRemoved = true;
      if (OnRemoved) OnRemoved();
    } else {
      Log::Warning("GameClient: Unknown message type: {}", type);
    }
    if (life.expired()) return;
  }
  // The end is reported after the frames that came before it. A user who was sent away gets no
  // exception for the closing that follows.
  if (_wasRemoved) return;
  if (hasEnded) throw WebSocketException("Connection was closed");
  if (_silence > KeepAliveTimeout) throw WebSocketKeepAliveTimeoutException(_silence);
}

SocketDiagnostics WorldConnection::Diagnostics() const { return _link->socket->Diagnostics(); }

}  // namespace Vaziza
