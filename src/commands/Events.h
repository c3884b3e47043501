/*
 * Plain values that say which event, season or mission page to show and carry what it needs,
 * without any behaviour of their own.
 */
#pragma once
#include "commands/AppCommand.h"
#include "core/signals/Types.h"

// Commands that lead to events, seasons and missions.
namespace Vaziza {

namespace Events {
struct DonateOrder;
// The fixed underlying type makes this declaration enough to hold a track by value; Track{} below
// is then the value zero.
enum class DonateTrack : uint8_t;
}  // namespace Events

struct RouteToDonateEvent {
  Ref<User> Bot;
  Ref<const Events::DonateOrder> DonateOrder;
  Events::DonateTrack Track{};
};
struct RouteToPrankEvent {
  Ref<Vaziza::User> User;
};
struct RouteToStyleVoting {
  std::string JudgeId;
};
struct OpenEventInfo {};
struct RouteToMissionSelection {
  std::string CampaignId;
  bool IsClosingDisabled = false;
};
struct RouteToActiveMission {
  std::string UserCampaignId;
};
struct RouteToSeasonQuests {
  std::string QuestId{};
};
struct RouteToSeasonPhone {
  enum class StoryPhonePage { Apps, Rewards, Requests };
  StoryPhonePage Page = StoryPhonePage::Rewards;
};

}  // namespace Vaziza
