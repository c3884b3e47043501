/*
 * Plain requests to the main screen: some carry the view to be shown and where it goes, others are
 * empty because their type says it all.
 */
#pragma once
#include "commands/AppCommand.h"
#include "core/signals/Types.h"

// Commands to the main screen.
namespace Vaziza {

enum class Appearance;
enum class FeedTab;
enum class UserProfileMode;

struct OpenInInbox {
  Ref<UI::UIView> View;
};
struct OpenInShop {
  Ref<UI::UIView> View;
};
struct OpenInFeed {
  Ref<UI::UIView> View;
};
struct ShowGifts {};
struct RouteToInbox {};
struct RouteToFeed {
  std::optional<FeedTab> Tab{};
};
struct RouteToRoomDirectory {};
struct ShowVirtualWorld {};
struct OpenHamburgerMenu {};
struct CloseHamburgerMenu {};
struct ShowUniversalSearch {};
struct PushToCurrentNavigationStack {
  Ref<UI::UIView> Content;
};
// Mode starts as the value zero, whatever its name. The types bear their namespace because a
// member of the same name would hide them.
struct PushUserProfileToCurrentNavigationStack {
  Ref<Vaziza::User> User;
  UserProfileMode Mode{};
};
struct ClosePopupsAndPush {
  Ref<UI::UIView> Content;
};
struct EnterEditor {};  // of the current room
struct ExitEditor {};
struct PlayAlertSound {};
struct ChangeAppearance {
  Vaziza::Appearance Appearance;
};

}  // namespace Vaziza
