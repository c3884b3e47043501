/*
 * Keeps one entry with a timer for each advertisement in sight and tells the cell when the time
 * has run out. New cells, layout changes and scrolling all lead to UpdateTrackedCells, which
 * compares what is in sight with what is tracked and adds or removes entries.
 */
#include "ui/AdsTracker.h"

#include "core/Async.h"
#include "ui/ITrackableCell.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

namespace {

constexpr double SecondsUntilSeen = 1;

Engine::Routine WaitForImpression(ITrackableCell* cell, Ref<const AdMetadata> ad) {
  co_await Engine::Seconds(SecondsUntilSeen);
  cell->OnAdViewed(ad);
}

}  // namespace

AdsTracker::AdsTracker(UICollection& collection) : _collection(collection) {
  _listening.push_back(
      collection.RegisterCallback<Engine::GeometryChangedEvent>([this](Engine::GeometryChangedEvent& event) {
        if (event.newRect.width != 0 && event.newRect.height != 0) UpdateTrackedCells();
      }));
  _listening.push_back(
      collection.ScrollView()->RegisterCallback<Engine::FloatChangeEvent>([this] { UpdateTrackedCells(); }));
}

AdsTracker::~AdsTracker() = default;

void AdsTracker::OnCellDisplay(ITrackableCell& cell) {
  if (cell.IsAd() && _trackedCells.insert(&cell).second) UpdateTrackedCells();
}

void AdsTracker::OnCellEndedDisplaying(ITrackableCell& cell) {
  _trackedCells.erase(&cell);
  // The routine holds a bare pointer to the cell, so the entry with its timer has to go together
  // with the cell.
  std::erase_if(_trackedAds, [&](auto& tracked) { return tracked.cell == &cell; });
}

void AdsTracker::UpdateTrackedCells() {
  const Rect visible = _collection.ScrollView()->WorldBound();
  for (auto* cell : _trackedCells) {
    auto* view = dynamic_cast<Engine::VisualElement*>(cell);
    const auto ad = cell->AdMetadata();
    auto tracked = std::ranges::find(_trackedAds, ad, &DisplayAd::ad);
    const bool isTracked = tracked != _trackedAds.end();
    const bool isVisible = ad && view && IntersectsWith(*view, visible, 0.5f);
    if (isVisible && !isTracked) {
      // The entry stays after the ad was reported, so it is not reported again until it has left
      // the sight and come back.
      _trackedAds.push_back({cell, ad, Async::StartRoutine(WaitForImpression(cell, ad))});
    } else if (!isVisible && isTracked) {
      _trackedAds.erase(tracked);
    }
  }
}

}  // namespace Vaziza::UI
