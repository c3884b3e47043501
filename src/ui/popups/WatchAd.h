#pragma once
#include "shop/Offerwalls.h"

namespace Vaziza::UI {

// Shows a film that somebody pays for, and whatever goes wrong with it. True if it was watched to its end: then the
// servers give the reward that it is for.
//
//   if (!co_await WatchAd(VideoAdPlacement::LuckyWheel(), Shop::VideoAdSource::LuckyWheel)) co_return;
Task<bool> WatchAd(Shop::Offerwalls::VideoAdPlacement placement, Shop::VideoAdSource source);

}  // namespace Vaziza::UI
