#pragma once
#include "engine/net/Server.h"

namespace Vaziza::Loopback {

// Passes on what somebody says to all others in the same channel. Nobody gets in without a key.
class VoiceRelay {
 public:
  // Of whom one has blocked the other: they don't hear each other, wherever they meet.
  using AreApart = std::function<bool(const std::string& userId, const std::string& otherId)>;
  explicit VoiceRelay(AreApart areApart) : _areApart(std::move(areApart)) {}

  std::string MakeKey(std::string channelId, std::string userId);
  Task<> Serve(Engine::WebSocketStream stream, Engine::ServerRequest request);

 private:
  struct Place {
    std::string channelId, userId;
  };
  struct Listener {
    Place place;
    Engine::WebSocketStream stream;
  };
  static Task<> Tell(Ref<Listener> listener, std::string message);
  std::vector<Ref<Listener>> OthersWith(const Listener& listener);

  const AreApart _areApart;
  std::mutex _lock;
  std::map<std::string, Place> _keys;
  std::vector<Ref<Listener>> _listeners;
};

}  // namespace Vaziza::Loopback
