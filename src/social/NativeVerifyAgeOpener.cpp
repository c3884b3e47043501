#include "social/NativeVerifyAgeOpener.h"

#include "core/Async.h"
#include "net/InBackground.h"
#include "social/IUserManager.h"
#include "social/User.h"

namespace Vaziza {

void NativeVerifyAgeOpener::OpenVerifyAgeFlow(std::string verifyAgeUrl) {
  Async::Run([url = std::move(verifyAgeUrl)]() -> Task<> {
    ++s_flows;
    Connection ended([] { --s_flows; });
    VerifyAgeResult result;
    try {
      result = co_await Engine::Plugins::Current().verifyAge->VerifyAge(url);
    } catch (const OperationCancelled&) {
      co_return;  // the user has left the pages
    }
    if (result == VerifyAgeResult::Success) {
      auto* users = Module::TryGet<IUserManager>();
      if (users && User::Local()) {  // brings what is new
        co_await InBackground("NativeVerifyAgeOpener.Reload", users->GetUserProfileAsync(User::Local()->Id));
      }
    }
    s_isElsewhere = result == VerifyAgeResult::CannotDetermine;
    if (!s_isElsewhere) Signal::Dispatch(Signals::AgeVerificationEnded{result});
  });
}

// Who is under 18 may be old enough to go on as before.
void NativeVerifyAgeOpener::HearFromServers(bool isOfAge) {
  const Connection ended([] { s_isElsewhere = false; });
  if (s_isElsewhere && isOfAge) Signal::Dispatch(Signals::AgeVerificationEnded{VerifyAgeResult::Success});
}

}  // namespace Vaziza
