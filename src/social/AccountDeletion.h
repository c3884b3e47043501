#pragma once
#include "net/LoginCredentials.h"

namespace Vaziza {

// An account is deleted some time after its user has shown who they are, and begun it.
struct AccountDeletion {
  using State = fbs::user::AccountDeletionState;

  std::string Id;
  State Current = State::Cancelled;
  std::optional<Clock::Utc> DeletedAt{};
};

Task<std::optional<AccountDeletion>> GetAccountDeletionAsync();  // none: nobody has thought of it
Task<AccountDeletion> CreateAccountDeletionAsync();
Task<AccountDeletion> UpdateAccountDeletionAsync(std::string id, AccountDeletion::State state,
                                                 std::optional<LoginCredentials> credentials = {});

}  // namespace Vaziza
