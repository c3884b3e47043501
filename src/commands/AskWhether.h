#pragma once
#include "commands/AppCommand.h"

namespace Vaziza {

// A question that a manager has for the user:
//
//   if (!co_await AskUser({Strings::unfollow_user, text, Strings::unfollow})) co_return;
struct AskWhether {
  std::string Title, Text, Yes;  // the button that says yes
  bool IsDestructive = true;
  bool HasNo = true;
  std::function<void(Task<bool>)> Answer{};  // takes what waits for the user
};

// False if the user says no, closes the question, or nobody can be asked. It closes with the work that asks.
Task<bool> AskUser(AskWhether question);

// Something that the user has to know, with one button below it. It closes with the work that tells.
Task<> TellUser(std::string title, std::string text, std::string ok);

}  // namespace Vaziza
