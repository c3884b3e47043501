#include "commands/AskWhether.h"

namespace Vaziza {

Task<bool> AskUser(AskWhether question) {
  std::optional<Task<bool>> answer;
  question.Answer = [&](Task<bool> task) { answer.emplace(std::move(task)); };
  ExecuteCommand(std::move(question));
  co_return answer && co_await std::move(*answer);
}

}  // namespace Vaziza
