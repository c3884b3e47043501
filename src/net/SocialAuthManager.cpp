/*
 * Gets an access token from a social network and returns it as login credentials. Snapchat's
 * plugin hands over the token directly. For Facebook and Google, Authenticate opens a web page and
 * waits on an Attempt, OnSocialAuthProviderResponse completes that Attempt with a code, and the
 * code is then exchanged for the token by a request of its own. One Attempt at a time is pending
 * in _attempt, recognised by its state.
 */
#include "net/SocialAuthManager.h"

#include "base/Guid.h"
#include "core/AsyncContext.h"
#include "core/Log.h"
#include "engine/DataAsset.h"
#include "engine/device/Plugins.h"
#include "l10n/strings/net.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

MODULE_CLASS(SocialAuthManager)

namespace http = fbs::networking::http;

// Takes its strings by value, since a coroutine may outlive the caller's arguments while it is
// suspended.
static Task<std::string> ExchangeCodeForAccessToken(http::AnyLoginType loginType, std::string clientId,
                                                    std::string redirectUri, std::string code) {
  using http::SocialLoginType;
  // Whatever isn't Google goes out as Facebook. Authenticate lets no other type get here, because
  // ClientId is empty for the rest.
  auto type = loginType == http::AnyLoginType::LoginGoogle ? SocialLoginType::Google : SocialLoginType::Facebook;
  WireBuilder builder;
  auto client = builder.Text(clientId), redirect = builder.Text(redirectUri), secret = builder.Text(code);
  auto request = http::CreateExchangeCodeForAccessTokenRequest(builder, type, client, redirect, secret);
  try {
    auto answer = co_await HttpManager::Send<http::ExchangeCodeForAccessTokenResponse>(std::move(builder), request);
    auto token = flatbuffers::GetString(answer->access_token());
    if (token.empty()) throw WireError("There is no token in the answer");
    co_return token;
  } catch (const AsyncCancelException&) {
    // Passed on unchanged, or the last handler would log a cancelled login and report it as an
    // unknown error.
    throw;
  } catch (const ConnectionException&) {
    throw SocialAuthException(Strings::no_internet_error);
  } catch (const HttpException&) {
    throw SocialAuthException(Strings::unknown_server_error);
  } catch (...) {
    Log::Exception(std::current_exception());
    throw SocialAuthException(Strings::unknown_error);
  }
}

// Its own program on the device asks the user, and answers with the token itself.
static Task<LoginCredentials> AuthenticateWithSnapchat() {
  LoginCredentials credentials;
  credentials.LoginType = http::AnyLoginType::LoginSnapchat;
  try {
    credentials.AccessToken = co_await Engine::Plugins::Current().snapchatLogin->Login();
  } catch (const Engine::PluginError& error) {
    // The plugin's message goes to the log alone. The token stays empty, so a failed plugin and an
    // empty answer end in the same exception below.
    Log::Warning("SocialAuthManager.Authenticate: {}", error.Message());
  }
  if (credentials.AccessToken.empty()) throw SocialAuthException(Strings::unknown_error);
  co_return credentials;
}

void SocialAuthManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(_facebookClientId, _googleClientId, _redirectUri);
}

Task<> SocialAuthManager::LoadAsync(Ref<AsyncContext>) { co_return; }
void SocialAuthManager::Unload() {
  // Emptying _attempt first means that an answer arriving after this finds nobody waiting. The
  // suspended Authenticate holds its own reference to the Attempt.
  if (auto attempt = std::exchange(_attempt, nullptr)) {
    attempt->code.FailLater(std::make_exception_ptr(AsyncCancelException()));
  }
}

const std::string& SocialAuthManager::ClientId(AnyLoginType loginType) const {
  // Static because the method returns a reference, which must stay valid after the call.
  static const std::string none;
  return loginType == AnyLoginType::LoginFacebook ? _facebookClientId
         : loginType == AnyLoginType::LoginGoogle ? _googleClientId
                                                  : none;
}

bool SocialAuthManager::DoesPlatformSupport(AnyLoginType loginType) const {
  bool isSocial = loginType >= AnyLoginType::LoginFacebook && loginType <= AnyLoginType::LoginGoogle;
  // A social type counts as supported once it has a client id: with _googleClientId empty,
  // LoginGoogle gives false. Types outside the range need none.
  return !isSocial || !ClientId(loginType).empty();
}

std::string SocialAuthManager::GetOAuthUrl(const Attempt& attempt) const {
  bool isFacebook = attempt.loginType == AnyLoginType::LoginFacebook;
  return fmt::format(
      "{}?client_id={}&redirect_uri={}&response_type=code&scope={}&state={}",
      isFacebook ? "https://www.facebook.com/v22.0/dialog/oauth" : "https://accounts.google.com/o/oauth2/v2/auth",
      attempt.clientId, _redirectUri, isFacebook ? "public_profile,email" : "email%20profile", attempt.state);
}

Task<LoginCredentials> SocialAuthManager::Authenticate(AnyLoginType loginType) {
  if (loginType == AnyLoginType::LoginSnapchat) co_return co_await AuthenticateWithSnapchat();
  // Copies, so that the exchange after the wait names the same client and redirect address as the
  // page did, which OAuth requires.
  auto clientId = ClientId(loginType), redirectUri = _redirectUri;
  if (clientId.empty()) {
    throw Error(fmt::format("{} not implemented on this platform", EnumNameAnyLoginType(loginType)));
  }
  if (!OpenOAuthUrl) {
    Log::Error("SocialAuthManager.Authenticate: nothing here opens pages");
    throw SocialAuthException(Strings::unknown_error);
  }
  // A new attempt replaces a pending one, whose Authenticate then ends with AsyncCancelException.
  if (_attempt) _attempt->code.FailLater(std::make_exception_ptr(AsyncCancelException()));
  auto attempt = _attempt = std::make_shared<Attempt>(loginType, clientId, Guid::New().ToString());
  auto context = AsyncContext::CurrentOrNone();
  // Lets the caller's context end the wait. Without a context the stop token is empty and can't
  // fire.
  CancelsSource cancels(context ? context->CancellationToken() : std::stop_token(), attempt->code);
  // Comes after _attempt is set, so even an answer given during this call finds its Attempt.
  OpenOAuthUrl(GetOAuthUrl(*attempt));
  auto code = co_await attempt->code.GetTask();
  LoginCredentials credentials;
  credentials.LoginType = loginType;
  credentials.AccessToken = co_await ExchangeCodeForAccessToken(loginType, clientId, redirectUri, std::move(code));
  co_return credentials;
}

void SocialAuthManager::OnSocialAuthProviderResponse(const Query& query) {
  auto value = [&](const char* name) {
    auto found = query.find(name);
    return found == query.end() ? std::string() : found->second;
  };
  // An answer with a foreign state leaves the pending attempt alone. If attempt A was replaced by
  // B, a late answer for A is dropped and B goes on waiting.
  if (!_attempt || value("state") != _attempt->state) {
    return Log::Warning("SocialAuthManager.OnSocialAuthProviderResponse: nobody asked for this one");
  }
  // Taken out before it is completed, so a repeated answer is ignored and the code that resumes
  // may start another attempt.
  auto attempt = std::exchange(_attempt, nullptr);
  if (auto code = value("code"); !code.empty()) {
    attempt->code.Finish(std::move(code));
  } else {
    std::string message = !value("error").empty()                  ? value("error")
                          : value("error_reason") == "user_denied" ? Strings::cancelled
                                                                   : Strings::authorization_error;
    attempt->code.Fail(std::make_exception_ptr(SocialAuthException(std::move(message))));
  }
}

}  // namespace Vaziza
