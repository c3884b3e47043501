#pragma once

namespace Vaziza {

class ITrackableCell;
struct AdMetadata;

namespace UI {

class UICollection;

// Tells the cells of a list when the user has seen the advertisement in them: at least half of it, for a second. Cells
// say when they come and go.
class AdsTracker {
 public:
  explicit AdsTracker(UICollection& collection);
  ~AdsTracker();

  void OnCellDisplay(ITrackableCell& cell);
  void OnCellEndedDisplaying(ITrackableCell& cell);
  void NotifyUpdatesPerformed() { UpdateTrackedCells(); }

 private:
  struct DisplayAd {
    ITrackableCell* cell;
    Ref<const AdMetadata> ad;
    Connection timer;
  };
  void UpdateTrackedCells();

  UICollection& _collection;
  std::vector<DisplayAd> _trackedAds;  // that can be seen now
  std::set<ITrackableCell*> _trackedCells;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
