#pragma once

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

// When the user touched the world last: scripts may do some things only then.
class UserTouches {
 public:
  void Remember();
  static constexpr double Walk = 15;  // seconds: one can go somewhere meanwhile
  bool IsRecent(double seconds = Walk) const;
  bool Take(double seconds = Walk);  // whether there was one; it counts once
  bool TakeToCopy();                 // the same for the clipboard, beside all else
  bool areNeededToLeave = false;     // the user has been sent on without one
  std::function<bool()> mayOpenPages;  // now; none: at any time

 private:
  std::optional<double> _last;
  bool _mayCopy = false;
};

// Opens a link of the client for a world: pages as its own windows, what does more only after a touch, and nothing that
// concerns signing in. False: it wasn't followed.
bool FollowLinkFromWorld(Lua::ScriptWorld& world, const std::string& url);

// Whether a world may send the user to another place now: after a touch, while they walk by keys, or once without that.
// Whoever has come so is sent on after a touch only, or two worlds could throw somebody to and fro.
bool MaySendUserOn(Lua::ScriptWorld& world, const std::string& place);

}  // namespace Vaziza
