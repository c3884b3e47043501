/*
 * Records that ask for a short message on the screen. Some carry finished text, others a name, a
 * world or the state of an icon, so that their wording is not up to the sender.
 */
#pragma once
#include "commands/AppCommand.h"
#include "core/signals/Types.h"

// Commands that show a toast or a banner.
namespace Vaziza {

enum class RoomInfoPlayerIconsTint;
enum class RoomInfoPlayerMicrophoneIcon;

struct ShowConfirmationToast {
  std::string Message;
  bool ShouldClearQueue = false;
  // Empty unless the sender sets it, and calling an empty std::function throws, so test it first.
  std::function<void()> OnClick{};
};
struct ShowContentShareToast {
  std::string Message;
};
struct ShowIconTextToast {
  std::string Message, IconClass;
};
struct ShowUserMutedToast {
  std::string UserName;
};
struct ShowUserUnmutedToast {
  std::string UserName;
};
struct ShowMicIconDescriptionToast {
  RoomInfoPlayerMicrophoneIcon Icon;
  RoomInfoPlayerIconsTint Tint;
  std::string UserName{};
  bool IsLocalPlayer = false;
};
struct ShowDeafenedIconDescriptionToast {
  RoomInfoPlayerIconsTint Tint;
};
struct ShowWorldReviewBanner {
  Ref<const WorldInfo> World;
};
struct ShowNoPermissionsToJoinChannelToast {};
struct ShowLiveSessionToast {
  std::string Message;
};

}  // namespace Vaziza
