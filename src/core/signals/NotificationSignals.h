#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

enum class ShareContentType { UserProfile, Room, World, FeedPost, InviteLink };

}  // namespace Vaziza

// Sharing, notifications and popups.
namespace Vaziza::Signals {

struct ShareText {  // through the system
  std::string Text;
  Rect SourceRect{};  // on the screen: where the user asked for it
  std::optional<ShareContentType> ContentType{};
};
struct SendSms {
  std::string PhoneNumber, Message;
};

struct NotificationQueued {
  Ref<Notifications::Notification> Notification;
};
struct NotificationDisplayed {
  Ref<Notifications::Notification> Notification;
};
struct NotificationsCleared {};
struct SuppressBannersRequest {};  // the user swiped one away: hold the next ones

// Whoever shows one of these keeps its lease as long as the popup is there: then comes the next one.
struct ShowFindFriendsPopup {
  Ref<const void> Lease{};
};
struct ShowWhatsNewPopup {
  std::string PostId;
  Ref<const void> Lease{};
};
struct DisplayedUIPopupClosed {};  // by its own control

}  // namespace Vaziza::Signals
