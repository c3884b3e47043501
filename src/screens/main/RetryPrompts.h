#pragma once
#include "base/Task.h"

namespace Vaziza::UI {

// How the user wants to go on after something has failed.
struct RetryAnswer {
  bool GoesHome = false;     // instead of trying the same again
  bool ToNewServer = false;  // to another instance of that world
  bool AdminOverride = false;
  std::string Password{};
};

// Asks the user, in a way that fits the failure, and comes back when there may be another attempt. Every way of closing
// a question is an answer. Ends as cancelled where there is nothing to ask. Who gave a password already hears that it was
// wrong.
Task<RetryAnswer> WaitForRetry(int attempt, std::exception_ptr failure, bool canGoHome, bool gavePassword = false);

bool ShouldLogJoinFailure(const std::exception_ptr& failure);  // it is no fault of the room's or the user's

}  // namespace Vaziza::UI
