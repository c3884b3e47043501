#pragma once
#include "social/DwellStat.h"

namespace Vaziza {

namespace Engine {
class VisualElement;
}

// Measures how long and how closely a user looks at the looks of the feed, which fill the screen one at a time.
// Whenever a stretch of viewing ends, the callback gets all that is known of that look until then.
class FeedLooksDwellTracker {
 public:
  using Commit = std::function<void(const DwellStat&)>;
  explicit FeedLooksDwellTracker(Weak<Engine::VisualElement> viewport, Commit commit = nullptr)
      : _viewport(std::move(viewport)), _commit(std::move(commit)) {}

  // A cell with that look appears or goes. The look counts as viewed while nearly all of the cell is in the viewport.
  void OnCellDisplay(const Ref<Engine::VisualElement>& cell, std::string lookId);
  void OnCellDisplayEnd(const Engine::VisualElement& cell);
  void SetActive(const std::string& lookId);
  bool IsActive(const std::string& lookId) const { return lookId == _activeLookId; }

  void Pause();  // the feed is hidden
  void Resume();

  void CommentsOpen(const std::string& lookId) { Open(_comments, lookId); }
  void CommentsClose() { Close(_comments); }
  void OutfitInspectorOpen(const std::string& lookId) { Open(_inspector, lookId); }
  void OutfitInspectorClose() { Close(_inspector); }
  void ReportTap(const std::string& lookId, int count = 1);
  void ReportFollowed(const std::string& lookId, bool value = true);

 private:
  struct Timer {
    double DwellStat::*total;
    std::string lookId{};  // none: it does not run
    double start = 0;
  };

  DwellStat& StatOf(const std::string& lookId);
  void CheckForVisibleCells();
  void Start(Timer& timer, const std::string& lookId);
  void Stop(Timer& timer);
  void Open(Timer& overlay, const std::string& lookId);
  void Close(Timer& overlay);
  void UpdateWatch();
  void CommitActive();

  struct Cell {
    Weak<Engine::VisualElement> element;
    std::string lookId;
  };
  Weak<Engine::VisualElement> _viewport;
  Commit _commit;
  std::vector<Cell> _cells;
  std::unordered_map<std::string, DwellStat> _stats;
  std::string _activeLookId;
  bool _isPaused = false;
  Timer _active{&DwellStat::TotalMs};
  Timer _watch{&DwellStat::ActiveWatchMs}, _comments{&DwellStat::CommentsMs}, _inspector{&DwellStat::OutfitInspectorMs};
};

}  // namespace Vaziza
