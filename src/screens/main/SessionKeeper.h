#pragma once
#include "core/Newest.h"
#include "net/LoginCredentials.h"

namespace Vaziza::UI {

// What the user sees of the way to the servers: signs them in, takes a lost or ended session up again, and says so
// where that takes time or goes wrong.
class SessionKeeper {
 public:
  void Connect(LoginCredentials credentials);         // for the first time
  void RestoreConnection(std::exception_ptr reason);  // that was lost
  void Reconnect(std::exception_ptr reason);          // after the end of a session; there may be nothing to tell
  void Cancel() { _attempt.Cancel(); }
  static Task<> SignOut();

 private:
  void Attempt(std::function<void()> connect, std::exception_ptr reason);

  Newest _attempt;
  int _count = 0;           // of attempts since there was a session
  int _losses = 0;          // of the connection, since there was one
  bool _hasSaidSo = false;  // in the error popup, which others use too
};

}  // namespace Vaziza::UI
