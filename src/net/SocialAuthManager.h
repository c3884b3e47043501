#pragma once
#include "net/LoginCredentials.h"

namespace Vaziza {

// Signing in with an outside account came to nothing. The message is for the user.
class SocialAuthException : public Error {
 public:
  using Error::Error;
};

// Signs in with an account of another service: its page opens in the browser, leads back here by an app link with a
// code, and our servers exchange that for a token. Only services with a client id among this module's settings are
// offered.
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
