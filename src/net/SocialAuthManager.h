#pragma once
#include "net/LoginCredentials.h"

namespace Vaziza {

// Why signing in with an outside account came to nothing. What the provider itself says about it is the message.
class SocialAuthException : public Error {
 public:
  enum class Reason { Provider, Cancelled, Authorization, NoInternet, Server, Unknown };

  explicit SocialAuthException(Reason reason, std::string message = {}) : Error(std::move(message)), reason(reason) {}
  std::string_view Name() const override { return "SocialAuthException"; }
  const Reason reason;
};

// Signs in with an account of another service: its page opens in the browser, leads back here by an app link with a code,
// and our servers exchange that for a token. Only services with a client id among this module's settings are offered.
class SocialAuthManager final : public ModuleOf<SocialAuthManager> {
 public:
  using AnyLoginType = fbs::networking::http::AnyLoginType;
  using Query = std::map<std::string, std::string>;

  bool DoesPlatformSupport(AnyLoginType loginType) const;

  // Ends with what the session needs, or with a SocialAuthException. Another attempt cancels this one.
  Task<LoginCredentials> Authenticate(AnyLoginType loginType);
  // The app link came back. Anybody can open one: without the secret of the attempt under way it is ignored.
  void OnSocialAuthProviderResponse(const Query& query);

  // How a page is opened. The commands of the application set it.
  std::function<void(const std::string& address)> OpenOAuthUrl;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  struct Attempt {
    AnyLoginType loginType;
    std::string clientId, state;
    TaskSource<std::string> code;
  };

  const std::string& ClientId(AnyLoginType loginType) const;
  std::string GetOAuthUrl(const Attempt& attempt) const;

  std::string _facebookClientId, _googleClientId;
  std::string _redirectUri = "https://vaziza.example/social-auth";  // known to the services
  Ref<Attempt> _attempt;
};

}  // namespace Vaziza
