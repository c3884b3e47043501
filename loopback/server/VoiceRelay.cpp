/*
 * Relays voice between listeners of one channel. MakeKey ties a fresh key to a channel and a user;
 * Serve looks the key up, enters the connection among the listeners, tells both sides who is
 * there, and passes on messages until the socket closes. One lock guards keys and listeners.
 */
#include "loopback/server/VoiceRelay.h"

#include "base/Guid.h"

namespace Vaziza::Loopback {

std::string VoiceRelay::MakeKey(std::string channelId, std::string userId) {
  std::lock_guard guard(_lock);
  const auto key = Guid::New().ToString();
  _keys[key] = {std::move(channelId), std::move(userId)};
  return key;
}

// Takes both by value: the coroutine may still be sending after its caller has gone on or the
// listener has left the list.
Task<> VoiceRelay::Tell(Ref<Listener> listener, std::string message) {
  try {
    co_await listener->stream.Send(std::move(message));
  } catch (const Engine::WebSocketFailure&) {  // they have left
  }
}

// Hands out a copy, so that nobody sends while holding the lock.
std::vector<Ref<VoiceRelay::Listener>> VoiceRelay::OthersWith(const Listener& listener) {
  std::lock_guard guard(_lock);
  std::vector<Ref<Listener>> others;
  for (auto& other : _listeners) {
    if (other.get() != &listener && other->place.channelId == listener.place.channelId) others.push_back(other);
  }
  return others;
}

Task<> VoiceRelay::Serve(Engine::WebSocketStream stream, Engine::ServerRequest request) {
  constexpr std::string_view scheme = "Bearer ";
  const std::string key(Engine::FindHeader(request.headers, "Authorization"));
  const auto listener = std::make_shared<Listener>();
  {
    std::lock_guard guard(_lock);
    // The smaller length keeps substr from throwing on a missing or short header: "" stays "", and
    // "Bearer abc" gives "abc".
    const auto found = _keys.find(key.substr(std::min(scheme.size(), key.size())));
    if (found == _keys.end()) co_return;
    listener->place = found->second;
    listener->stream = std::move(stream);
    _listeners.push_back(listener);
  }
  const Connection leaving([&] {  // also if the connection breaks
    std::lock_guard guard(_lock);
    std::erase(_listeners, listener);
  });
  const std::string& self = listener->place.userId;
  (void)Tell(listener, 'J' + self);
  for (auto& other : OthersWith(*listener)) {
    (void)Tell(other, 'J' + self);
    (void)Tell(listener, 'J' + other->place.userId);
  }
  // For "ada" this is V, a byte of 3, then ada, with the sound behind it. The length has one byte,
  // which limits how long an id can be.
  const std::string head = std::string("V") + char(self.size()) + self;
  while (true) {
    const auto message = co_await listener->stream.Receive();
    if (message.type == Engine::WebSocketMessage::Type::Close) break;
    for (auto& other : OthersWith(*listener)) {
      // Asked anew for each message, so a block counts in the middle of a talk.
      if (!_areApart(self, other->place.userId)) (void)Tell(other, head + message.bytes);
    }
  }
}

}  // namespace Vaziza::Loopback
