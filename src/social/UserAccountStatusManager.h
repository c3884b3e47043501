/*
 * Declares the module that holds the account status, empty until the servers have told it, and the
 * fetch that may be about to fill it.
 */
#pragma once
#include "social/IUserAccountStatusManager.h"

namespace Vaziza {

class ISession;

class UserAccountStatusManager final : public ModuleOf<UserAccountStatusManager, IUserAccountStatusManager> {
 public:
  Task<std::optional<UserAccountStatus>> LoadStatusAsync() override;
  Task<std::string> GenerateVerifyAgeUrl() override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // The coroutine of a fetch captures this, so unloading has to cancel it.
  void Unload() override { Forget(); }

 private:
  Ref<AsyncContext> Fetch();
  void Update(UserAccountStatus status);
  void Forget();

  INJECT(ISession, _session);
  std::optional<UserAccountStatus> _status;
  Ref<AsyncContext> _fetching;
};

}  // namespace Vaziza
