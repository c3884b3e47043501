#pragma once
#include "net/LoginCredentials.h"

namespace Vaziza {

// Exchanges what the user shows for the id and token of a session. Fails with one of the errors about signing in.
Task<LoginCredentials> SignIn(LoginCredentials credentials);

}  // namespace Vaziza
