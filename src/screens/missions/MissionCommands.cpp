/*
 * Turns two route commands into fullscreen sheets, one to choose a campaign and one for a mission
 * under way. Each handler looks up its id in what MissionsManager holds at that moment, and does
 * nothing if the id isn't there.
 */
#include "commands/Events.h"
#include "commands/PopupCommands.h"
#include "events/missions/MissionsManager.h"
#include "screens/main/CommandTable.h"
#include "screens/missions/UIMissionsQuesting.h"
#include "screens/missions/UIMissionsSelect.h"

namespace Vaziza {

static void Open(Ref<UI::UIView> view) {
  ScheduleCommand(OpenFullscreen{
      .View = view, .NavControllerStyle = UI::PopupNavControllerStyle::Default, .Config = UI::PopupConfig::FullscreenSheet()});
}

static void OpenSelection(const RouteToMissionSelection& command) {
  // Weak, so that remembering the view doesn't keep it alive.
  static Weak<UI::UIView> open;  // one at a time
  const auto& offers = Module::Get<MissionsManager>().AvailableCampaigns();
  const auto offer = std::ranges::find(offers, command.CampaignId, &CampaignSelection::CampaignId);
  const auto before = open.lock();
  // A view that was closed may live on while something still holds it, so a disposed one doesn't
  // block the next.
  if (offer == offers.end() || (before && !before->IsDisposed())) return;
  const auto view = UI::UIMissionsSelect::Instantiate(*offer, command.IsClosingDisabled);
  open = view;
  Open(view);
}

static void OpenMission(const RouteToActiveMission& command) {
  const auto& missions = Module::Get<MissionsManager>().Campaigns();
  const auto mission = std::ranges::find(missions, command.UserCampaignId, &CampaignV2::UserCampaignId);
  // Unlike the selection, this may be opened more than once.
  if (mission != missions.end()) Open(UI::UIMissionsQuesting::Instantiate(*mission));
}

COMMANDS(On<RouteToMissionSelection>(OpenSelection), On<RouteToActiveMission>(OpenMission))

}  // namespace Vaziza
