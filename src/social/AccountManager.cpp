#include "social/AccountManager.h"

#include "core/Dates.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "l10n/strings/social.h"
#include "net/LoginTypes.h"
#include "net/LookAnew.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "social/Registration.h"
#include "social/RegistrationStatus.h"
#include "social/User.h"
#include "social/UserManager.h"

namespace Vaziza {

MODULE_CLASS(AccountManager)

namespace user = fbs::networking::socket::user;
using fbs::user::AnyRegistrationType;

namespace {

std::string Explain(user::AddRegistrationError reason) {
  if (reason == user::AddRegistrationError::CANNOT_UNLINK_OTHER_ACCOUNT) return Strings::phone_already_in_use;
  return Strings::unknown_error;
}

Task<std::optional<CurrencyCostDescriptor>> LoadPrice(Received<fbs::item::CurrencyCost> price) {
  if (!price) co_return std::nullopt;
  auto currencies = co_await LoadCurrencies({CurrencyCost::Read(price.get())});
  co_return currencies.empty() ? std::nullopt : std::optional(std::move(currencies.front()));
}

void Update(const fbs::user::RegistrationStatus* status) {
  if (status) Module::Get<UserManager>().UpdateRegistrationStatus(*status);
}

}  // namespace

Task<> AccountManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) _unanswered.reset();
  });
  co_return;
}

AddRegistrationException::AddRegistrationException(user::AddRegistrationError reason)
    : Error(Explain(reason)), Reason(reason) {}

// --- Ways to sign in

// Only the answer to a change tells how the user signs in now. If it got lost, the same is asked for once more: that
// changes nothing else.
template <class F>
static std::invoke_result_t<F&> AskOnceMore(F ask) {
  try {
    co_return co_await ask();
  } catch (const NoAnswerException&) {
  }
  try {
    co_return co_await ask();
  } catch (const ServerErrorException&) {  // perhaps because it has been done
    throw NoAnswerException();
  }
}

template <class F>
Task<Received<user::AddRegistrationResponse>> AccountManager::AddRegistration(AnyRegistrationType type, F write) {
  const auto ask = [type, write]() -> Task<Received<user::AddRegistrationResponse>> {
    WireBuilder builder;
    const auto content = write(builder).Union();
    auto request = user::CreateAddRegistrationRequest(builder, type, content);
    auto answer = co_await AskServer<user::AddRegistrationResponse>(std::move(builder), request);
    Update(answer->registration_status());
    co_return answer;
  };
  return _changes.InTurn("registration", [ask] { return AskOnceMore(ask); });
}

Task<bool> AccountManager::AddEmailRegistrationAsync(Text email, Text password) {
  auto answer = co_await AddRegistration(AnyRegistrationType::RegistrationEmailAndPassword, [=](WireBuilder& builder) {
    const auto emailText = builder.Text(email), passwordText = builder.Text(password);
    return fbs::user::CreateRegistrationEmailAndPassword(builder, emailText, passwordText);
  });
  co_return answer->registration_status() != nullptr;
}

Task<bool> AccountManager::ChangeEmailAsync(Text email, bool marketingOptedIn) {
  auto answer = co_await AddRegistration(AnyRegistrationType::RegistrationEmail, [=](WireBuilder& builder) {
    return fbs::user::CreateRegistrationEmail(builder, builder.Text(email), marketingOptedIn);
  });
  co_return answer->registration_status() != nullptr;
}

Task<bool> AccountManager::SetPasswordAsync(Text password) {
  auto answer = co_await AddRegistration(AnyRegistrationType::RegistrationPassword, [=](WireBuilder& builder) {
    return fbs::user::CreateRegistrationPassword(builder, builder.Text(password));
  });
  co_return answer->registration_status() && answer->registration_status()->has_password();
}

Task<bool> AccountManager::ConnectSocialMediaAccount(AnyLoginType service, Text token) {
  const auto type = GetInfo(service).AnyRegistrationType;
  if (!type) co_return false;
  auto answer = co_await AddRegistration(*type, [=](WireBuilder& builder) {
    return fbs::user::CreateRegistrationGoogle(builder, builder.Text(token));  // all services have the same table
  });
  co_return answer->registration_status() != nullptr;
}

Task<bool> AccountManager::AddPhoneNumberRegistration(Text phoneNumber, Text accessToken) {
  auto answer = co_await AddRegistration(AnyRegistrationType::RegistrationPhoneNumber, [=](WireBuilder& builder) {
    const auto number = builder.Text(phoneNumber), token = builder.Text(accessToken);
    return fbs::user::CreateRegistrationPhoneNumber(builder, number, token, true);
  });
  if (answer->error() != user::AddRegistrationError::NONE) throw AddRegistrationException(answer->error());
  co_return answer->registration_status() != nullptr;
}

Task<bool> AccountManager::DisconnectSocialMediaAccount(AnyLoginType service) {
  const auto type = GetInfo(service).RegistrationType;
  if (!type) co_return false;
  const auto ask = [type]() -> Task<bool> {
    WireBuilder builder;
    auto request = user::CreateRemoveRegistrationRequest(builder, *type);
    auto answer = co_await AskServer<user::RemoveRegistrationResponse>(std::move(builder), request);
    Update(answer->registration_status());
    co_return answer->registration_status() != nullptr;
  };
  co_return co_await _changes.InTurn("registration", [ask] { return AskOnceMore(ask); });
}

static Task<> SendPasswordChange(std::string before, std::string now) {
  WireBuilder builder;
  const auto nowText = builder.Text(now), beforeText = builder.Text(before);
  auto request = user::CreateSetPasswordRequestV2(builder, nowText, beforeText);
  co_await AskServer<user::SetPasswordResponse>(std::move(builder), request);
}

Task<> AccountManager::ChangePasswordAsync(Text oldPassword, Text newPassword) {
  return _changes.InTurn("registration", [=, this]() -> Task<> {
    const auto unanswered = std::exchange(_unanswered, std::nullopt);
    try {
      try {
        co_return co_await SendPasswordChange(oldPassword, newPassword);
      } catch (const ServerErrorException&) {
        if (!unanswered || unanswered->Before != oldPassword) throw;
      }
      co_await SendPasswordChange(unanswered->Now, newPassword);  // the old one had been changed already
    } catch (const NoAnswerException&) {
      _unanswered = {oldPassword, newPassword};
      throw;
    }
  });
}

Task<VerificationCode> AccountManager::RequestVerificationCode(Text phoneNumber) {
  WireBuilder builder;
  auto request = user::CreateSendVerificationCodeRequest(builder, builder.Text(phoneNumber));
  auto answer = co_await AskServer<user::SendVerificationCodeResponse>(std::move(builder), request);
  const auto wait = std::chrono::seconds(answer->next_retry_in());
  co_return VerificationCode{answer->status(), Clock::Current().UtcNow() + wait};
}

Task<std::optional<std::string>> AccountManager::VerifyPhoneNumber(Text phoneNumber, Text code) {
  WireBuilder builder;
  const auto number = builder.Text(phoneNumber), codeText = builder.Text(code);
  auto request = user::CreateVerifyPhoneNumberRequest(builder, number, codeText);
  try {
    auto answer = co_await AskServer<user::VerifyPhoneNumberResponse>(std::move(builder), request);
    co_return OptionalText(answer->access_token());
  } catch (const ServerErrorException&) {
    co_return std::nullopt;
  }
}

Task<bool> AccountManager::SendVerificationEmailAsync(Text email) {
  WireBuilder builder;
  auto request = user::CreateSendVerificationEmailRequest(builder, builder.Text(email));
  co_return (co_await AskServer<user::SendVerificationEmailResponse>(std::move(builder), request))->success();
}

// --- The user name

static Task<> LookAtOwnName() { co_await Module::Get<UserManager>().GetUserProfileAsync(User::Local()->Id); }

Task<ChangeUsernameInfo> AccountManager::GetChangeUsernameInfoAsync() {
  if (_changes.IsRunning(LookingAnew)) co_await LookAnew(_changes, LookAtOwnName);
  WireBuilder builder;
  auto request = user::CreateGetChangeUsernameInfoRequest(builder);
  auto answer = co_await AskServer<user::GetChangeUsernameInfoResponse>(std::move(builder), request);
  auto next = co_await LoadPrice({answer, answer->next_change_price()});
  auto full = co_await LoadPrice({answer, answer->full_change_price()});
  co_return ChangeUsernameInfo{OptionalText(answer->reserved_username()),
                               FromTicks(answer->reserved_username_until(), UnixEpochInTicks), std::move(next),
                               std::move(full)};
}

Task<CheckUsernameResult> AccountManager::CheckChangeUsernameAsync(Text username) {
  WireBuilder builder;
  auto request = user::CreateCheckChangeUsernameRequest(builder, builder.Text(username));
  auto answer = co_await AskServer<user::CheckChangeUsernameResponse>(std::move(builder), request);
  auto price = co_await LoadPrice({answer, answer->change_price()});
  co_return CheckUsernameResult{answer->response_code(), std::move(price)};
}

Task<ChangeUsernameResponseCodeType> AccountManager::ChangeUsernameAsync(Text username, CurrencyCost cost) {
  return _spending.Once("name " + username, [=, this]() -> Task<ChangeUsernameResponseCodeType> {
    WireBuilder builder;
    const auto name = builder.Text(username);
    auto request = user::CreateChangeUsernameRequest(builder, name, cost.Serialize(builder));
    auto change = AskServer<user::ChangeUsernameResponse>(std::move(builder), request);
    auto answer = co_await OrLookAnew(_changes, std::move(change), LookAtOwnName);
    co_return answer->response_code();
  });
}

// --- The rest

Task<> AccountManager::SetUserBirthday(Text birthday) {
  WireBuilder builder;
  const auto id = builder.Text(User::Local()->Id), date = builder.Text(birthday);
  auto request = user::CreateSetBirthdayRequest(builder, id, date);
  return _session->Send(std::move(builder), request);
}

Task<> AccountManager::AcknowledgeWarningAsync() {
  WireBuilder builder;
  auto request = user::CreateAckWarningMessageRequest(builder, builder.Text(User::Local()->Id));
  return _session->Send(std::move(builder), request);
}

Task<> AccountManager::UpdateGenderAsync(fbs::user::Gender gender) {
  return _changes.InTurn("gender", [=]() -> Task<> {
    WireBuilder builder;
    auto request = user::CreateUpdateGenderRequest(builder, gender);
    co_await AskServer<user::UpdateGenderResponse>(std::move(builder), request);
    User::Local()->UpdateGender(gender);
  });
}

Task<bool> AccountManager::UpdateAdIdentifiersAsync(AdIdentifiers identifiers) {
  WireBuilder builder;
  const auto& [device, aid, gaid, idfa, idfv, asid] = identifiers;
  const flatbuffers::Offset<flatbuffers::String> texts[] = {builder.Text(device), builder.Text(aid),
                                                            builder.Text(gaid),   builder.Text(idfa),
                                                            builder.Text(idfv),   builder.Text(asid)};
  auto request = user::CreateSetAdIdentifiersRequest(builder, texts[0], texts[1], texts[2], texts[3], texts[4],
                                                     texts[5]);
  co_return (co_await AskServer<user::SetAdIdentifiersResponse>(std::move(builder), request))->success();
}

}  // namespace Vaziza
