/*
 * Shows the latest announcement and how many more are unread, and hides itself when there is no
 * title. BindTimeline fills it from a loaded timeline, and a press leads to the list of
 * announcements.
 */
#include "screens/feed/UIFeedHeader.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/feed.h"
#include "social/feed/FeedRecords.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedHeader, UIView)

std::string NameOf(AnnouncementType type) {
  switch (type) {
    case AnnouncementType::Post: return Strings::announcement_post;
    case AnnouncementType::Event: return Strings::announcement_event;
    case AnnouncementType::Contest: return Strings::announcement_contest;
    case AnnouncementType::None: break;
  }
  // Reached for None and for a value outside the enum. BindTimeline hides the label when the name
  // is empty.
  return {};
}

void UIFeedHeader::Bind() {
  SetDisplay(false);
  BindPress(*this, [this] {
    // This changes the look alone. The next BindTimeline sets it again from UnreadCount.
    EnableInClassList("feed-header__announcements--unseen", false);
    ScheduleCommand(RouteToAnnouncements{});
  });
}

void UIFeedHeader::BindTimeline(const Timeline& timeline) {
  SetDisplay(!timeline.LatestTitle.empty());
  const auto type = NameOf(timeline.LatestType);
  _typeLabel->SetDisplay(!type.empty());
  _typeLabel->SetPrelocalizedText(type);
  _titleLabel->SetEmojiPrelocalizedText(timeline.LatestTitle);
  // The latest one is already on show and is not counted again: 4 unread give 3 more, while 1 or 0
  // give the text for seeing all.
  if (timeline.UnreadCount > 1) _unreadLabel->SetText(Strings::plus_num_more, timeline.UnreadCount - 1);
  else _unreadLabel->SetText(Strings::see_all);
  EnableInClassList("feed-header__announcements--unseen", timeline.UnreadCount > 0);
}

}  // namespace Vaziza::UI
