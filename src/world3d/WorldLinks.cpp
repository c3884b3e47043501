/*
 * Decides what a world's scripts may do by when the user last touched something. Remember notes a
 * touch, and FollowLinkFromWorld and MaySendUserOn use it up through Take, so one touch pays for
 * one such step. What MaySendUserOn leaves in SentUserTo makes the next world need a touch from
 * the start.
 */
#include "world3d/WorldLinks.h"

#include "commands/DeepLink.h"
#include "core/Log.h"
#include "scripting/ScriptWorld.h"
#include "world3d/InputActions.h"
#include "world3d/WorldManager.h"

namespace Vaziza {

void UserTouches::Remember() {
  _last = Clock::Current().Seconds();
  _mayCopy = true;
}
bool UserTouches::IsRecent(double seconds) const { return _last && Clock::Current().Seconds() - *_last < seconds; }
bool UserTouches::Take(double seconds) {
  const bool isRecent = IsRecent(seconds);
  _last.reset();
  return isRecent;
}

// Leaves _last alone, so copying doesn't use up the touch for Take. The right to copy is spent
// only if the touch is recent.
bool UserTouches::TakeToCopy() { return IsRecent() && std::exchange(_mayCopy, false); }

bool FollowLinkFromWorld(Lua::ScriptWorld& world, const std::string& url) {
  const auto link = DeepLinkParser::Parse(url);
  if (!link) return false;
  constexpr std::string_view never[] = {"/social-auth"},
                             afterTouch[] = {"/block-user", "/call", "/channel", "/promo", "/room", "/user-grab",
                                             "/user-grab-claim", "/user-grab-setup", "/web-close", "/web-open"};
  auto isOneOf = [&](auto& paths) { return std::ranges::find(paths, link->Path) != std::end(paths); };
  // Take stands last in the condition: links that are refused anyway, or that need no touch, don't
  // use one up.
  if (link->IsSingularLink || isOneOf(never) || (isOneOf(afterTouch) && !world.Part<UserTouches>().Take())) {
    Log::Warning("World.Link: {} is not for worlds to follow now", link->Path);
    return false;
  }
  auto& mayOpen = world.Part<UserTouches>().mayOpenPages;
  return (!mayOpen || mayOpen()) && DeepLinkProcessor::Process(*link);
}

bool MaySendUserOn(Lua::ScriptWorld& world, const std::string& place) {
  auto& touches = world.Part<UserTouches>();
  constexpr double longestWay = 300;  // seconds
  const bool isAsked = touches.Take(longestWay) || world.Part<Lua::InputActions>().AreAnyPressed();
  // Without a touch or a key the first call passes and sets the flag; the second is refused.
  if (!isAsked && std::exchange(touches.areNeededToLeave, true)) return false;
  if (auto* worlds = WorldManager::Instance()) worlds->SentUserTo = isAsked ? std::nullopt : std::optional(place);
  return true;
}

}  // namespace Vaziza
