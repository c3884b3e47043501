/*
 * Declares the manager behind IExampleManager; BlockedUsers hands out a reference to the member
 * itself, so its content changes under the reader whenever SetUsers runs.
 */
#pragma once
#include "screens/example/IExampleManager.h"

namespace Vaziza {

class ISession;

class ExampleManager final : public ModuleOf<ExampleManager, IExampleManager> {
 public:
  const std::vector<Ref<User>>& BlockedUsers() const override { return _users; }
  Task<> LoadBlockedUsers() override;
  Task<> Unblock(std::string userId) override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // Sends no ExampleChanged, unlike SetUsers.
  void Unload() override { _users.clear(); }

 private:
  void SetUsers(std::vector<Ref<User>> users);

  INJECT(ISession, _session);
  std::vector<Ref<User>> _users;
};

}  // namespace Vaziza
