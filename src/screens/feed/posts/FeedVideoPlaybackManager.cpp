/*
 * Keeps at most one film of a list playing. Cells report their media through OnDisplay and
 * OnDisplayEnd; that, scrolling or showing the list schedules an election, in which Elect measures
 * the media and Play pauses the old film and starts the new one. Media are held as bare pointers,
 * so each must be reported as ended before it is destroyed.
 */
#include "screens/feed/posts/FeedVideoPlaybackManager.h"

#include "screens/feed/posts/UIPostMediaContent.h"

namespace Vaziza::UI {

FeedVideoPlaybackManager::FeedVideoPlaybackManager(UICollection& collection) : _collection(collection) {
  _listening.push_back(collection.ScrollView()->RegisterValueChangedCallback([this](auto&) { ElectSoon(); }));
  _listening.push_back(collection.RegisterCallback<DisplayChangedEvent>([this](DisplayChangedEvent& event) {
    if (event.IsDisplayed) ElectSoon();
    else Play(nullptr);
  }));
}

FeedVideoPlaybackManager::~FeedVideoPlaybackManager() { Play(nullptr); }

void FeedVideoPlaybackManager::OnDisplay(UIPostMediaContent& media) {
  if (std::ranges::find(_visible, &media) == _visible.end()) _visible.push_back(&media);
  ElectSoon();
}

void FeedVideoPlaybackManager::OnDisplayEnd(UIPostMediaContent& media) {
  std::erase(_visible, &media);
  if (_playing == &media) Play(nullptr);
  ElectSoon();
}

// Starts nothing: it notes which one plays and pauses the one before.
void FeedVideoPlaybackManager::Choose(UIPostMediaContent& media) {
  if (auto* before = std::exchange(_playing, &media); before && before != &media) before->PauseVideo();
}

void FeedVideoPlaybackManager::ElectSoon() {
  // Many scroll events before the scheduled moment share one election.
  if (_election) return;
  _election = _collection.Schedule([this] {
    _election = {};
    Elect();
  });
}

void FeedVideoPlaybackManager::Elect() {
  if (!_collection.IsDisplayed()) return;
  const Rect list = _collection.ScrollView()->WorldBound();
  UIPostMediaContent* best = nullptr;
  float most = 0;
  for (auto* media : _visible) {
    const Rect place = media->WorldBound();
    // In a list from 0 to 800, a film from -100 to 300 counts 300 and one from 310 to 810 counts
    // 490, so the second wins. Outside the list the result is zero or less, and on a tie the
    // earlier one stays.
    const float seen = std::min(place.Max().y, list.Max().y) - std::max(place.y, list.y);
    if (seen <= most || !media->HasVideo()) continue;
    most = seen;
    best = media;
  }
  Play(best);
}

void FeedVideoPlaybackManager::Play(UIPostMediaContent* media) {
  if (media == _playing) return;
  if (auto* before = std::exchange(_playing, media)) before->PauseVideo();
  if (media) media->PlayVideo();
}

}  // namespace Vaziza::UI
