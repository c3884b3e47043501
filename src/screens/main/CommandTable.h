#pragma once
#include "commands/AppCommand.h"
#include "ui/IGame.h"

// Who carries out a command says so in its own area, in a source file:
//
//   static Ref<UI::UIView> OpenShop(const RouteToShop& command) { ... }
//
//   COMMANDS(On<RouteToShop>(OpenShop),
//            OnGame<OpenInShop>([](IGame& game, auto& command) { game.OpenInShop(command.View); }))
namespace Vaziza {

class UICommandExecutor;

// Answers with the view that it opened at once, if any.
using CommandHandler = std::function<Ref<UI::UIView>(const AppCommand& command, UICommandExecutor& executor)>;
const CommandHandler* FindCommandHandler(std::type_index type);  // none: there is nothing that carries it out
bool CanCarryOut(const AppCommand& command);                     // menus leave out what isn't there

struct CommandEntry {
  std::type_index Type;
  CommandHandler Handler;
};

struct RegisteredCommands {
  RegisteredCommands(std::initializer_list<CommandEntry> entries);
};
#define COMMANDS(...) COMMANDS_AS(__COUNTER__, __VA_ARGS__)
#define COMMANDS_AS(number, ...) COMMANDS_NAMED(number, __VA_ARGS__)
#define COMMANDS_NAMED(number, ...) static const RegisteredCommands s_commands##number{__VA_ARGS__};

// The function takes the command, and the executor if it needs it. It may return the view that it opened.
template <class Command, class F>
CommandEntry On(F function) {
  return {typeid(Command), [function](const AppCommand& command, UICommandExecutor& executor) -> Ref<UI::UIView> {
            auto call = [&]() -> decltype(auto) {
              if constexpr (std::invocable<const F&, const Command&, UICommandExecutor&>) {
                return function(*command.As<Command>(), executor);
              } else {
                return function(*command.As<Command>());
              }
            };
            if constexpr (std::is_void_v<decltype(call())>) {
              call();
              return nullptr;
            } else {
              return call();
            }
          }};
}

bool IsGameThere(const AppCommand& command);  // says so in the log if not

// For the main screen. Without one there is nothing to do.
template <class Command, class F>
CommandEntry OnGame(F function) {
  auto entry = On<Command>([function](const Command& command) { return function(*IGame::Instance, command); });
  return {entry.Type, [handler = entry.Handler](const AppCommand& command, UICommandExecutor& executor) {
            return IsGameThere(command) ? handler(command, executor) : nullptr;
          }};
}
}  // namespace Vaziza
