#pragma once
#include "events/season/Season.h"
#include "events/season/SeasonQuest.h"

// What the season's manager tells, and what worlds ask of the telephone.
namespace Vaziza::Signals {

struct SeasonTierUpdate {
  Ref<const SeasonSectionTier> Tier;  // none: the final reward, or it is no longer there
  bool IsFinal = false;
};
struct SeasonUpdated {
  std::optional<SeasonTierUpdate> TierClaimed{};  // just now
  bool ForceUpdate = false;  // views are to be built anew
};
struct SeasonPhoneAlwaysOnScreenChanged {};
struct SeasonRequestsUpdated {  // after one was claimed
  Ref<const SeasonRequests> Requests;
};

struct SeasonTierPurchaseCompleted {};

struct SeasonPassUIOpened {};  // the telephone
struct SeasonPassUIClosed {};

struct ShowStoryPassOnboarding {
  std::string OnboardingId{};
};
struct ShowStoryPassPhonePage {
  std::string PageId;  // as in links
};
struct StoryPassOnboardingFinished {
  std::string OnboardingId{};
};
struct ShowSeasonPhoneIntro {
  CutsceneSpeaker Speaker;
};

}  // namespace Vaziza::Signals
