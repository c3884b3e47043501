#pragma once

namespace Vaziza {

// Where an outfit of the day was handed in.
enum class SubmitOotdSource {
  ClosetCameraFinishButton, ClosetCameraSharingFinishButton, FeedPostShared, FeedDiscoverTabBanner, ClosetButton,
  DeepLink,
};
std::string_view AnalyticsName(SubmitOotdSource source);

}  // namespace Vaziza
