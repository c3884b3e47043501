/*
 * Turns two route commands into opening the season's telephone: one at the page it carries, the
 * other at Requests.
 */
#include "commands/Events.h"
#include "screens/main/CommandTable.h"

namespace Vaziza {

using enum RouteToSeasonPhone::StoryPhonePage;

COMMANDS(OnGame<RouteToSeasonPhone>([](IGame& game, auto& command) { game.OpenSeasonPhone(command.Page); }),
         OnGame<RouteToSeasonQuests>([](IGame& game, auto&) { game.OpenSeasonPhone(Requests); }))

}  // namespace Vaziza
