#pragma once

namespace Vaziza {

// What somebody did with a look in the feed. Times are in milliseconds.
struct DwellStat {
  std::string PostId;
  double TotalMs = 0;
  int Impressions = 0, TapCount = 0;
  double CommentsMs = 0, OutfitInspectorMs = 0;
  bool Followed = false;     // its creator, from there
  double ActiveWatchMs = 0;  // with nothing in front of it
};

}  // namespace Vaziza
