#include "world3d/WorldLinks.h"

#include "commands/DeepLink.h"
#include "core/Log.h"
#include "scripting/ScriptWorld.h"

namespace Vaziza {

void UserTouches::Remember() { _last = Clock::Current().Seconds(); }
bool UserTouches::IsRecent() const {
  constexpr double walk = 15;
  return _last && Clock::Current().Seconds() - *_last < walk;
}
bool UserTouches::Take() {
  const bool isRecent = IsRecent();
  _last.reset();
  return isRecent;
}

bool FollowLinkFromWorld(Lua::ScriptWorld& world, const std::string& url) {
  const auto link = DeepLinkParser::Parse(url);
  if (!link) return false;
  constexpr std::string_view never[] = {"/social-auth"},
                             afterTouch[] = {"/block-user", "/call", "/channel", "/promo", "/room", "/user-grab",
                                             "/user-grab-claim", "/user-grab-setup", "/web-close", "/web-open"};
  auto isOneOf = [&](auto& paths) { return std::ranges::find(paths, link->Path) != std::end(paths); };
  if (link->IsSingularLink || isOneOf(never) || (isOneOf(afterTouch) && !world.Part<UserTouches>().Take())) {
    Log::Warning("World.Link: {} is not for worlds to follow now", link->Path);
    return false;
  }
  return bool(DeepLinkProcessor::Process(*link));
}

}  // namespace Vaziza
