/*
 * Keeps the two age verification flags of the account and tells the app when they change. A
 * beginning session drops the old copy and fetches a new one; an ending session drops it and
 * cancels the fetch. The answer to a fetch and the events pushed by the servers both go through
 * Update, which compares them with the copy held and dispatches the difference. LoadStatusAsync
 * hands out that copy, or waits for a fetch to bring it.
 */
#include "social/UserAccountStatusManager.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "net/ISession.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(UserAccountStatusManager)

namespace user = fbs::networking::socket::user;

namespace {

UserAccountStatus Read(const fbs::user::UserAccountStatus* status) {
  return {Needed(status).verify_age_required(), status->verify_age_completed()};
}

}  // namespace

Task<> UserAccountStatusManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    Forget();
    _fetching = Fetch();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { Forget(); });
  ListenWhileLoaded<ServerMessage<user::UserAccountStatusUpdatedEvent>>(
      [this](auto& message) { Update(Read(message.Content->status())); });
  co_return;
}

void UserAccountStatusManager::Forget() {
  // Without the cancel, a late answer for the previous account would fill _status again after the
  // reset; Fetch checks for it right after its wait.
  AsyncContext::Cancel(_fetching);
  _status.reset();
}

Ref<AsyncContext> UserAccountStatusManager::Fetch() {
  return Async::Run([this](Ref<AsyncContext> context) -> Task<> {
    try {
      WireBuilder builder;
      auto request = user::CreateGetUserAccountStatusRequest(builder);
      auto answer = co_await _session->Send<user::GetUserAccountStatusResponse>(std::move(builder), request);
      context->ThrowIfCancelled();  // somebody else may have signed in meanwhile
      Update(Read(answer->status()));
    } catch (const OperationCancelled&) {
    } catch (const Error& error) {
      Log::Warning("UserAccountStatus.Fetch: {}", error.Message());
    }
  });
}

void UserAccountStatusManager::Update(UserAccountStatus status) {
  using enum UserAccountStatusProperty;
  const auto before = std::exchange(_status, status);
  UserAccountStatusProperty updates{};
  // The first status counts as a change of everything, even if both flags are false. After that,
  // going from false/false to true/false reports VerifyAgeRequired alone, and the same status
  // again dispatches nothing.
  if (!before) updates = All;
  if (before && before->VerifyAgeRequired != status.VerifyAgeRequired) updates |= VerifyAgeRequired;
  if (before && before->VerifyAgeCompleted != status.VerifyAgeCompleted) updates |= VerifyAgeCompleted;
  if (updates != UserAccountStatusProperty()) Signal::Dispatch(Signals::UserAccountStatusUpdated{status, updates});
}

Task<std::optional<UserAccountStatus>> UserAccountStatusManager::LoadStatusAsync() {
  if (_status) co_return _status;
  // A completed fetch that left no status has failed or was cancelled, so another one starts;
  // callers who come while one is running share it.
  if (!_fetching || _fetching->IsCompleted()) _fetching = Fetch();
  // A new session may replace _fetching during the wait, so this holds on to the fetch it waits
  // for. The result can still be empty afterwards.
  const auto fetching = _fetching;
  co_await Async::Wait(fetching->WhenCompleted());
  co_return _status;
}

Task<std::string> UserAccountStatusManager::GenerateVerifyAgeUrl() {
  WireBuilder builder;
  auto request = user::CreateGenerateVerifyAgeUrlRequest(builder);
  auto answer = co_await _session->Send<user::GenerateVerifyAgeUrlResponse>(std::move(builder), request);
  co_return flatbuffers::GetString(answer->verify_age_url());
}

}  // namespace Vaziza
