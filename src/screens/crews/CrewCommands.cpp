/*
 * Connects the commands about crews to the pages they open in full screen. A command that carries
 * only an id first fetches the profile and then runs the command that carries the crew itself, so
 * both end in OpenCrew. The table at the end ties each command type to its function.
 */
#include "commands/People.h"
#include "screens/crews/UICrewEvents.h"
#include "screens/crews/UICrewProfile.h"
#include "screens/crews/UICrewsList.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "social/crews/CrewManager.h"

namespace Vaziza {

static void OpenCrew(IGame& game, const RouteToCrewProfile& command) {
  game.OpenInFullScreen({.View = UI::UICrewProfile::Instantiate(command.Crew)});
}

static void OpenCrewById(const RouteToCrewProfileWithId& command, UICommandExecutor& executor) {
  // The id is part of the key, so requests for different crews have different keys.
  executor.RunOnce("crew " + command.CrewId, [command](Ref<AsyncContext>) -> Task<> {
    const auto profile = co_await ForPage(Module::Get<CrewManager>().GetCrewProfile(command.CrewId));
    ExecuteCommand(RouteToCrewProfile{profile->Crew});
  });
}

static void OpenCrews(IGame& game, const RouteToJoinCrew&) {
  game.OpenInFullScreen({.View = UI::UIView::Instantiate<UI::UICrewsList>()});
}

static void OpenCrewEvent(IGame& game, const RouteToCrewEventDetails& command) {
  // Result is dereferenced without a check, so whoever sends this command must have set it.
  game.OpenInFullScreen({.View = UI::UICrewEventDetails::Instantiate(command.Crew, *command.Result)});
}

COMMANDS(OnGame<RouteToCrewProfile>(OpenCrew), On<RouteToCrewProfileWithId>(OpenCrewById),
         OnGame<RouteToJoinCrew>(OpenCrews), OnGame<RouteToCrewEventDetails>(OpenCrewEvent))

}  // namespace Vaziza
