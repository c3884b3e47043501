/*
 * Turns cells coming and going, overlays opening and closing, and the feed being hidden into
 * milliseconds per look. A cell that fills the viewport makes its look active. Timers add their
 * time, when they stop, to the stat of the look they were started for, and a commit hands over the
 * running totals of that look, not just the last stretch. A timer runs exactly while it holds a
 * look id, so stopping one twice adds nothing.
 */
#include "screens/feed/looks/FeedLooksDwellTracker.h"

#include "ui/VisualElementExtensions.h"

namespace Vaziza {

void FeedLooksDwellTracker::OnCellDisplay(const Ref<Engine::VisualElement>& cell, std::string lookId) {
  _cells.push_back({cell, std::move(lookId)});
  CheckForVisibleCells();
}

void FeedLooksDwellTracker::OnCellDisplayEnd(const Engine::VisualElement& cell) {
  std::erase_if(_cells, [&](auto& tracked) {
    auto element = tracked.element.lock();
    return !element || element.get() == &cell;
  });
  CheckForVisibleCells();
}

void FeedLooksDwellTracker::CheckForVisibleCells() {
  auto viewport = _viewport.lock();
  if (!viewport) return;
  // This goes over a copy, since SetActive can call the commit callback, which could add or remove
  // cells during the loop.
  for (auto& [element, lookId] : std::vector(_cells)) {
    auto cell = element.lock();
    if (cell && UI::IntersectsWith(*cell, viewport->WorldBound(), 0.9f)) SetActive(lookId);
  }
}

void FeedLooksDwellTracker::SetActive(const std::string& lookId) {
  if (lookId.empty() || (lookId == _activeLookId && !_isPaused)) return;
  // An overlay still open over the look that is being left stops here, as the watch does, so that
  // their time is already in the stat that CommitActive hands over.
  for (auto* overlay : {&_comments, &_inspector}) {
    if (overlay->lookId == _activeLookId) Stop(*overlay);
  }
  Stop(_watch);
  CommitActive();
  if (lookId != _activeLookId) ++StatOf(lookId).Impressions;
  _activeLookId = lookId;
  _isPaused = false;
  Start(_active, lookId);
  UpdateWatch();
}

void FeedLooksDwellTracker::Pause() {
  if (_activeLookId.empty() || _isPaused) return;
  Stop(_watch);
  CommitActive();
  _isPaused = true;
  Stop(_comments);
  Stop(_inspector);
}

void FeedLooksDwellTracker::Resume() {
  if (_activeLookId.empty() || !_isPaused) return;
  _isPaused = false;
  Start(_active, _activeLookId);
  UpdateWatch();
}

void FeedLooksDwellTracker::ReportTap(const std::string& lookId, int count) {
  if (!lookId.empty() && count != 0) StatOf(lookId).TapCount += count;
}

void FeedLooksDwellTracker::ReportFollowed(const std::string& lookId, bool value) {
  if (!lookId.empty()) StatOf(lookId).Followed = value;
}

DwellStat& FeedLooksDwellTracker::StatOf(const std::string& lookId) {
  return _stats.try_emplace(lookId, DwellStat{.PostId = lookId}).first->second;
}

void FeedLooksDwellTracker::Start(Timer& timer, const std::string& lookId) {
  timer.lookId = lookId;
  timer.start = Clock::Current().Seconds();
}

void FeedLooksDwellTracker::Stop(Timer& timer) {
  auto lookId = std::exchange(timer.lookId, "");
  // Started at 10.0 s and stopped at 12.5 s, a timer adds 2500 to the field that total points to.
  if (!lookId.empty()) StatOf(lookId).*timer.total += (Clock::Current().Seconds() - timer.start) * 1000;
}

void FeedLooksDwellTracker::Open(Timer& overlay, const std::string& lookId) {
  Stop(overlay);
  Start(overlay, lookId);
  UpdateWatch();
}

void FeedLooksDwellTracker::Close(Timer& overlay) {
  Stop(overlay);
  UpdateWatch();
}

void FeedLooksDwellTracker::UpdateWatch() {
  const bool isWatched = !_activeLookId.empty() && !_isPaused && _comments.lookId != _activeLookId &&
                         _inspector.lookId != _activeLookId;
  if (!isWatched) {
    Stop(_watch);
  } else if (_watch.lookId.empty()) {
    // A watch that already runs is left alone: starting it again would lose the time since its
    // start.
    Start(_watch, _activeLookId);
  }
}

void FeedLooksDwellTracker::CommitActive() {
  // A stretch in which no time has passed is not reported. The id is copied because Stop empties
  // it.
  const bool isNew = _active.lookId.empty() || Clock::Current().Seconds() <= _active.start;
  auto lookId = _active.lookId;
  Stop(_active);
  if (!isNew && _commit) _commit(StatOf(lookId));
}

}  // namespace Vaziza
