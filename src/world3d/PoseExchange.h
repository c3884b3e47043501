#pragma once
#include "world3d/characters/Character.h"

namespace Vaziza {

class GameClient;

// How people see each other move: each client tells what the user's own figure does, and the world's server passes it
// on. Only to servers that know of it: those begin by telling users of themselves.
class PoseExchange {
 public:
  explicit PoseExchange(GameClient& client) : _client(client) {}
  void Hear(std::string_view message);
  void Tell();  // at the end of every frame

 private:
  bool HasChanged(const CharacterPose& pose) const;

  GameClient& _client;
  bool _isWanted = false;
  Engine::Handle<Character> _told;  // whose pose that was
  CharacterPose _last;
};

}  // namespace Vaziza
