/*
 * Adds up the seconds a user spends in each kind of place and logs every finished day as one
 * analytics event. A view that comes on the screen opens a visit and its leaving closes it; in
 * between, a pause or the end of the session books what has run so far. The totals live in
 * Settings::TimeSpent rather than in the object, so they outlast the program. Past days are
 * reported only when a session begins, before counting starts.
 */
#include "app/TimeSpentManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "app/Settings.h"
#include "core/signals/AppSignals.h"
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "ui/pages/UINavigationController.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(TimeSpentManager)

namespace {

using Day = TimeSpent::Day;
using Date = std::chrono::sys_days;

using Place = std::pair<std::string_view, double Day::*>;
constexpr Place Pages[] = {{"UICloset", &Day::ClosetSeconds},
                           {"UIRoomDirectory", &Day::DirectorySeconds},
                           {"UIRoomNotJoined", &Day::VwNotJoinedSectonds},
                           {"UIShopFeatured", &Day::DropsFeaturedSeconds},
                           {"UIShopItems", &Day::DropsInStockSeconds}};
// With all that is opened there: whoever reads a conversation is among their messages.
constexpr Place Stacks[] = {{"UIFeed", &Day::FeedSeconds},
                            {"UIInbox", &Day::InboxSeconds},
                            {"UIProfile", &Day::ProfileSeconds},
                            {"UIShop", &Day::ShopSeconds}};

// Tells which totals a view counts towards; an empty result means it is not timed. A room marked
// IsHome gives two, so the same minute is in both and the totals must not be summed. A navigation
// stack is judged by its first page alone: a page opened on top of UIInbox still counts as inbox
// time.
std::vector<double Day::*> PlacesOf(const UI::UIView& view) {
  if (view.ClassName() == "UIRoom") {
    const auto* room = VirtualWorld::Room::Current();
    std::vector places{room && room->Is3D() ? &Day::WorldSeconds : &Day::Room2DSeconds};
    if (room && room->Info() && room->Info()->IsHome) places.push_back(&Day::HomeSeconds);
    return places;
  }
  const bool isStack = view.ClassListContains(UI::UINavigationController::UssNavigationView);
  const auto* first = &view;
  if (isStack) {
    const auto pages = view.ElementAt(0)->Children();
    // Null for an empty stack or a first element that is no UIView; the loop below then matches
    // nothing.
    first = pages.empty() ? nullptr : dynamic_cast<const UI::UIView*>(pages.front().get());
  }
  for (auto& [name, seconds] : isStack ? std::span<const Place>(Stacks) : Pages) {
    if (first && name == first->ClassName()) return {seconds};
  }
  return {};
}

Date Today() { return std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow()); }

}  // namespace

Task<> TimeSpentManager::LoadAsync(Ref<AsyncContext>) {
  // The order matters: another user's totals go before anything is reported, and counting starts
  // last. Views that are already open then count from this moment, not from when they appeared.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto& begin) {
    if (begin.FirstSession) Settings::TimeSpent.Set(TimeSpent());  // another user's
    ReportPastDays();
    SetCounting(true);
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { SetCounting(false); });
  ListenWhileLoaded<Signals::AppPauseChanged>([this](auto& change) { SetCounting(!change.IsPaused && User::Local()); });
  WhileLoaded(UI::UIView::LuaDisplayBegin.Add([this](UI::UIView& view) { Begin(view); }));
  WhileLoaded(UI::UIView::LuaDisplayEnd.Add([this](UI::UIView& view) { End(view); }));
  co_return;
}

// The places are settled here and stay the same until the view ends. While nothing is being
// counted the start time is only provisional, since SetCounting replaces it.
void TimeSpentManager::Begin(const UI::UIView& view) {
  if (auto places = PlacesOf(view); !places.empty()) _visits[&view] = {std::move(places), Clock::Current().Seconds()};
}

// The visit is removed even while counting is off; its time was booked when counting stopped.
void TimeSpentManager::End(const UI::UIView& view) {
  const auto ended = _visits.extract(&view);
  if (ended && _isCounting) Add(ended.mapped(), true);
}

// Books open visits when counting stops and restarts their clocks either way. A view opened at 100
// s, paused at 130, resumed at 200 and closed at 210 gets 30 + 10 = 40 seconds. The early return
// keeps a second stop, such as a pause followed by Unload, from booking the pause itself.
void TimeSpentManager::SetCounting(bool isCounting) {
  if (std::exchange(_isCounting, isCounting) == isCounting) return;
  for (auto& [view, visit] : _visits) {
    if (!isCounting) Add(visit, false);
    visit.Since = Clock::Current().Seconds();
  }
}

// Books the time since visit.Since under the current UTC day, whichever day it began on. The
// closet's visit counter rises only when the view really ends, so a pause does not make two visits
// of one.
void TimeSpentManager::Add(const Visit& visit, bool isOver) {
  auto spent = Settings::TimeSpent.Get().value_or(TimeSpent());
  auto today = std::ranges::find(spent.Entries, ExactTime(Today()), &Day::Date);
  if (today == spent.Entries.end()) today = spent.Entries.insert(today, Day{.Date = Today()});
  for (auto place : visit.Seconds) {
    (*today).*place += Clock::Current().Seconds() - visit.Since;
    if (isOver && place == &Day::ClosetSeconds) ++today->ClosetVisits;
  }
  Settings::TimeSpent.Set(std::move(spent));
}

void TimeSpentManager::ReportPastDays() {
  auto spent = Settings::TimeSpent.Get().value_or(TimeSpent());
  std::ranges::sort(spent.Entries, {}, &Day::Date);
  // The predicate also does the logging: erase_if asks it once for each day, so a past day is sent
  // and dropped in the same pass, oldest first. Today's entry stays and keeps growing.
  std::erase_if(spent.Entries, [](const Day& day) {
    if (day.Date >= Today()) return false;
    Analytics::Log(Analytics::SessionSpentTime{.date = ToIsoText(day.Date).substr(0, 10),
                                               .time_spent_worlds_minutes = day.WorldSeconds / 60,
                                               .time_spent_rooms_minutes = day.Room2DSeconds / 60,
                                               .time_spent_home_minutes = day.HomeSeconds / 60,
                                               .time_spent_directory_minutes = day.DirectorySeconds / 60,
                                               .time_spent_messenger_minutes = day.InboxSeconds / 60,
                                               .time_spent_newsfeed_minutes = day.FeedSeconds / 60,
                                               .time_spent_shop_minutes = day.ShopSeconds / 60,
                                               .time_spent_profile_minutes = day.ProfileSeconds / 60,
                                               .time_spent_closet_minutes = day.ClosetSeconds / 60,
                                               .visits_closet = day.ClosetVisits,
                                               .time_spent_drop_featured_minutes = day.DropsFeaturedSeconds / 60,
                                               .time_spent_drop_in_stock_minutes = day.DropsInStockSeconds / 60,
                                               .time_spent_vw_not_joined_minutes = day.VwNotJoinedSectonds / 60});
    return true;
  });
  Settings::TimeSpent.Set(std::move(spent));
}

}  // namespace Vaziza
