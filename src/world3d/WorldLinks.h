#pragma once

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

// When the user touched the world last: scripts may do some things only then.
class UserTouches {
 public:
  void Remember();
  bool IsRecent() const;  // one can walk somewhere meanwhile
  bool Take();            // whether there was one; it counts once

 private:
  std::optional<double> _last;
};

// Opens a link of the client for a world. Pages open at any time, what does more only after a touch, and nothing that
// concerns signing in. False: it wasn't followed.
bool FollowLinkFromWorld(Lua::ScriptWorld& world, const std::string& url);

}  // namespace Vaziza
