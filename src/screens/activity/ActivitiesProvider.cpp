/*
 * Fetches the activities page by page, gives each entry its group and builds the cells that show
 * them. The group is settled once, when the page comes; Bind compares it with that of the entry
 * above to place the headings. Entries are const and shared, so a later change, be it a new follow
 * state, an answered request or an opened reminder, replaces the entry by a changed copy through
 * UpdateItem.
 */
#include "screens/activity/ActivitiesProvider.h"

#include "core/Dates.h"
#include "l10n/strings/screens/activity.h"
#include "screens/activity/Settings.h"
#include "screens/activity/UIActivityCell.h"
#include "screens/people/UIUserListCell.h"
#include "social/UserProfile.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

namespace {

// What is said to lie ahead is of today: clocks differ.
ActivityGroup GroupOf(Clock::Utc time, Clock::Utc now, Clock::Utc lastOpen) {
  using std::chrono::days;
  // Checked first, so it wins over the date: what came yesterday after the last opening is New,
  // not ThisWeek.
  if (time > lastOpen) return ActivityGroup::New;
  if (LocalDate(time) >= LocalDate(now)) return ActivityGroup::Today;
  // Today goes by the local date, this week by elapsed time: at 01:00 an activity of 23:00 that
  // isn't New is ThisWeek, though only two hours old.
  return time >= now - days(7) ? ActivityGroup::ThisWeek : ActivityGroup::Older;
}

LocalizedString HeadingOf(ActivityGroup group) {
  switch (group) {
    case ActivityGroup::New: return Strings::_new;
    case ActivityGroup::Today: return Strings::today;
    case ActivityGroup::ThisWeek: return Strings::this_week;
    case ActivityGroup::Older: return Strings::older;
    default: return LocalizedString::None;
  }
}

}  // namespace

ActivitiesProvider::ActivitiesProvider()
    : _followListening(Signal::AddListener<Signals::UserProfileFollowStateUpdated>([this](auto& update) {
        const bool follows =
            update.FollowState == UserFollowState::Following || update.FollowState == UserFollowState::Friends;
        ChangeActivities(update.User, [&](Activity& activity) { activity.IsFollowing = follows; });
      })) {}

Task<ActivitiesProvider::Result> ActivitiesProvider::FetchPageAsync(PageRequest page) {
  auto response = co_await GetActivitiesAsync(page.Index);
  const auto now = Clock::Current().UtcNow();
  // Must be read before it is set below, or nothing up to now would be New. A stored time ahead of
  // the clock counts as now: with 10:00 stored and 09:00 on the clock, an activity of 09:30 is
  // New.
  const auto lastOpen = std::min<Clock::Utc>(Settings::LastActivityTabOpen.Get(), now);
  std::vector<Ref<const ActivityEntry>> entries;
  if (page.Index == 0) {
    for (auto& pinned : response.PinnedActivities) {
      entries.push_back(std::make_shared<const ActivityEntry>(std::move(pinned), ActivityGroup::Pinned));
    }
  }
  for (auto& activity : response.Activities) {
    const auto group = GroupOf(activity.Time, now, lastOpen);
    entries.push_back(std::make_shared<const ActivityEntry>(std::move(activity), group));
  }
  // Bind needs the entries of a group side by side. The order of ActivityGroup is that of the
  // list, and a stable sort keeps the order of the response within a group.
  std::ranges::stable_sort(entries, {}, &ActivityEntry::Group);
  Settings::LastActivityTabOpen.Set(std::chrono::time_point_cast<Vaziza::ExactTime::duration>(now));
  // True only for an empty first page; an empty later one says nothing about the list as a whole.
  Loaded.Send(page.Index == 0 && entries.empty());
  co_return PrefetchResult(std::move(entries), response.HasMore);
}

std::string ActivitiesProvider::IdOf(const Ref<const ActivityEntry>& entry) const {
  const auto* activity = entry ? std::get_if<Activity>(&entry->What) : nullptr;
  return activity ? activity->Id : "";
}

// --- Cells

static const PinnedActivityFollowRequestsCount* RequestsIn(const ActivityEntry& entry) {
  const auto* pinned = std::get_if<PinnedActivity>(&entry.What);
  return pinned ? std::get_if<PinnedActivityFollowRequestsCount>(pinned) : nullptr;
}

// AsyncCellForIndex makes the view for this number, and Bind casts it by the same test without a
// check, so the three must agree.
int ActivitiesProvider::TypeForCellAtIndex(int index) { return RequestsIn(*Items()[size_t(index)]) ? 1 : 0; }

Ref<UIView> ActivitiesProvider::AsyncCellForIndex(int index) {
  if (TypeForCellAtIndex(index) == 1) return UIView::Instantiate<UIFollowRequestCountActivityCell>();
  return UIView::Instantiate<UIActivityCell>();
}

void ActivitiesProvider::Bind(UIView& view, int index) {
  const auto& entry = *Items()[size_t(index)];
  // Holds the entry rather than the index, which shifts when rows above are removed, and a weak
  // pointer, so that a cell doesn't keep the provider alive.
  const auto leaveOutDot = [weak = weak_from_this(), entry = Items()[size_t(index)]] {
    if (const auto self = std::static_pointer_cast<ActivitiesProvider>(weak.lock())) self->LeaveOutDot(entry);
  };
  if (const auto* requests = RequestsIn(entry)) {
    auto& cell = static_cast<UIFollowRequestCountActivityCell&>(view);
    cell.OnOpened = leaveOutDot;
    return cell.BindRequests(*requests);
  }
  auto& cell = static_cast<UIActivityCell&>(view);
  const bool isFirst = index == 0 || Items()[size_t(index) - 1]->Group != entry.Group;
  cell.SetHeading(isFirst ? HeadingOf(entry.Group) : LocalizedString::None);
  if (const auto* pinned = std::get_if<PinnedActivity>(&entry.What)) {
    auto line = ActivityLine::Of(*pinned);
    if (line.IsNew) {
      line.OnPress = [leaveOutDot, open = std::move(line.OnPress)] {
        if (open) open();
        leaveOutDot();
      };
    }
    return cell.BindLine(line);
  }
  const auto& activity = std::get<Activity>(entry.What);
  cell.BindActivity(activity);
  cell.OnFollowRequestAnswered = [weak = weak_from_this(), user = activity.User](bool accepted) {
    const auto self = std::static_pointer_cast<ActivitiesProvider>(weak.lock());
    if (self) self->TakeAnswer(user, accepted);
  };
}

void ActivitiesProvider::LeaveOutDot(const Ref<const ActivityEntry>& entry) {
  // Compares pointers: once the entry was replaced by a changed copy, a late press finds nothing
  // and changes nothing.
  const auto found = std::ranges::find(Items(), entry);
  if (found == Items().end()) return;
  UpdateItem(int(found - Items().begin()), [](const Ref<const ActivityEntry>& entry) {
    auto seen = *entry;
    // Kinds of reminder without IsNew are passed over at compile time. The entry has to be a
    // reminder, as std::get throws for an activity.
    std::visit([](auto& pinned) { if constexpr (requires { pinned.IsNew; }) pinned.IsNew = false; },
               std::get<PinnedActivity>(seen.What));
    return std::make_shared<const ActivityEntry>(std::move(seen));
  });
}

// Who was let in has become a follower, who may be followed back. Of the others nothing stays.
void ActivitiesProvider::TakeAnswer(const Ref<User>& user, bool accepted) {
  if (accepted) {
    return ChangeActivities(user, [](Activity& activity) {
      // ChangeActivities reaches each activity of this user, so their likes and comments have to
      // be left out here.
      if (activity.ActivityType != ActivityType::FollowRequest) return;
      activity.IsFollower = true;
      activity.ActivityType = ActivityType::Followed;
    });
  }
  // Backwards, so that a removal doesn't shift the indexes still to be visited.
  for (int i = int(Items().size()); i-- > 0;) {
    const auto* activity = std::get_if<Activity>(&Items()[size_t(i)]->What);
    if (!activity || activity->User != user || activity->ActivityType != ActivityType::FollowRequest) continue;
    RemoveItem(i);
    if (i < int(Items().size())) UpdateItem(i, [](auto next) { return next; });  // it may begin its group now
  }
}

void ActivitiesProvider::ChangeActivities(const Ref<User>& user, const std::function<void(Activity&)>& change) {
  for (int i = 0; i < int(Items().size()); ++i) {
    const auto* activity = std::get_if<Activity>(&Items()[size_t(i)]->What);
    if (!activity || activity->User != user) continue;
    UpdateItem(i, [&](Ref<const ActivityEntry> entry) {
      auto changed = *entry;
      change(std::get<Activity>(changed.What));
      return std::make_shared<const ActivityEntry>(std::move(changed));
    });
  }
}

Ref<UIView> ActivitiesProvider::SkeletonCell() { return UIView::Instantiate<UIUserSkeletonCell>(); }
Ref<UIView> ActivitiesProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::empty_activites_screen); }

}  // namespace Vaziza::UI
