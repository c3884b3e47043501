/*
 * Asks through the command executor and waits for the answer.
 */
#include "commands/AskWhether.h"

namespace Vaziza {

Task<bool> AskUser(AskWhether question) {
  std::optional<Task<bool>> answer;
  question.Answer = [&](Task<bool> task) { answer.emplace(std::move(task)); };
  ExecuteCommand(std::move(question));
  // Stays empty, and so gives false, unless Answer was called before ExecuteCommand returned.
  co_return answer && co_await std::move(*answer);
}

Task<> TellUser(std::string title, std::string text, std::string ok) {
  co_await AskUser({std::move(title), std::move(text), std::move(ok), false, false});
}

}  // namespace Vaziza
