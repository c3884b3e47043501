/*
 * Joins a room from a coroutine that looks every 100 ms whether another join is still under way;
 * the game is checked again afterwards, as it may have gone meanwhile.
 */
#include "app/IGame.h"
#include "core/Async.h"
#include "core/Log.h"
#include "ui/commands/CommandHandlers.h"

namespace Vaziza {

void JoinRoom(const RouteToRoom& command) {
  Async::Run([command]() -> Task<> {
    if (!command.InviteId.empty()) {
      Log::Warning("UICommandExecutor.RouteToRoom: UserManager is missing: the room is joined without the invite");
    }
    while (IGame::Instance && IGame::Instance->IsJoiningRoom()) co_await Async::Delay(100);
    if (IGame::Instance) IGame::Instance->JoinRoom(command, nullptr);
  });
}

}  // namespace Vaziza
