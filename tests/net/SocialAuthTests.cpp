/*
 * Runs SocialAuthManager against a loopback server and checks how a login attempt ends.
 * Authenticate() starts an attempt and puts its token, error message or cancellation in `heard`.
 * The hook that would open the address keeps the attempt's state instead, and a test hands it back
 * through OnSocialAuthProviderResponse with a code or an error. A code then goes to the server,
 * which gives a token for the right one alone.
 */
#include "engine/DataAsset.h"
#include "engine/device/Plugins.h"
#include "l10n/LoadedStrings.h"
#include "l10n/strings/net.h"
#include "net/SessionFixture.h"
#include "net/SocialAuthManager.h"

namespace Vaziza {

namespace http = fbs::networking::http;

namespace {

struct SocialAuthTest : SessionFixture {
  SocialAuthTest() {
    auto file = folder.path / "SocialAuthManager.json";
    // Google is the one provider with a client id here, which the last test relies on.
    WriteFile(file, R"({"googleClientId": "our-id"})");
    Engine::DataReader::ReadFile(file, [&](auto& fields) { manager.ReadFields(fields); });
    // The state is whatever follows the 7 characters of "&state=", so it has to be the last
    // parameter of the address.
    manager.OpenOAuthUrl = [this](auto& address) { state = address.substr(address.find("&state=") + 7); };
    // The token names the client id of the request, which shows that "our-id" from the config has
    // reached the server.
    server.Answer([](Call& call, const http::ExchangeCodeForAccessTokenRequest& request) {
      if (request.code()->str() != "right") throw Loopback::Refusal{"What is this?"};
      return http::CreateExchangeCodeForAccessTokenResponse(call.out,
                                                            call.Text("token of " + request.client_id()->str()));
    });
  }
  void Authenticate(http::AnyLoginType type = http::AnyLoginType::LoginGoogle) {
    Async::Run([this, type]() -> Task<> {
      try {
        heard.push_back((co_await manager.Authenticate(type)).AccessToken);
      } catch (const SocialAuthException& error) {
        heard.push_back(error.Message());
      } catch (const AsyncCancelException&) {
        heard.push_back("cancelled");
      }
    });
    // Tests of the web login answer right after this, so `state` must be set within these two
    // frames.
    frames.Run(2);
  }
  using Call = Loopback::Call;
  LoadedStrings strings{frames};
  SocialAuthManager manager;
  std::string state;
};

}  // namespace

TEST_F(SocialAuthTest, ExchangesTheCodeOfItsOwnAttempt) {
  Authenticate();
  // Neither a missing nor a foreign state may end the attempt; only the third response matches.
  manager.OnSocialAuthProviderResponse({{"code", "somebody else's"}});
  manager.OnSocialAuthProviderResponse({{"code", "somebody else's"}, {"state", "guessed"}});
  manager.OnSocialAuthProviderResponse({{"code", "right"}, {"state", state}});
  EXPECT_TRUE(Until("token of our-id"));
  manager.OnSocialAuthProviderResponse({{"code", "right"}, {"state", state}});  // it is over
  EXPECT_EQ(Heard().size(), 1u);
}

TEST_F(SocialAuthTest, AnErrorIsNoToken) {
  Authenticate();
  manager.OnSocialAuthProviderResponse({{"code", "wrong"}, {"state", state}});
  // The server's own words, "What is this?", are not passed on; the general message takes their
  // place.
  EXPECT_TRUE(Until(Strings::unknown_error.Format()));
  Authenticate();
  manager.OnSocialAuthProviderResponse({{"error", "access_denied"}, {"state", state}});
  EXPECT_TRUE(Until("access_denied"));
  Authenticate();
  manager.OnSocialAuthProviderResponse({{"error_reason", "user_denied"}, {"state", state}});
  EXPECT_TRUE(Until(Strings::cancelled.Format()));
}

TEST_F(SocialAuthTest, SnapchatIsAskedOnTheDevice) {
  struct Snapchat final : Engine::SnapchatLoginPlugin {
    Task<std::string> Login() override { co_return "its token"; }
  };
  Engine::Plugins plugins;
  Authenticate(http::AnyLoginType::LoginSnapchat);  // it is not there
  EXPECT_TRUE(Until(Strings::unknown_error.Format()));
  plugins.snapchatLogin = std::make_unique<Snapchat>();
  Authenticate(http::AnyLoginType::LoginSnapchat);
  EXPECT_TRUE(Until("its token"));
}

TEST_F(SocialAuthTest, OneAttemptAtATimeAndOnlyWhatIsSetUp) {
  Authenticate();
  // One of the two attempts is cancelled at once and Unload() ends the other, hence two entries in
  // all.
  Authenticate();
  EXPECT_TRUE(Until("cancelled"));
  manager.Unload();
  frames.Run(2);
  EXPECT_EQ(Heard().size(), 2u);
  EXPECT_TRUE(manager.DoesPlatformSupport(http::AnyLoginType::LoginGoogle));
  EXPECT_TRUE(manager.DoesPlatformSupport(http::AnyLoginType::LoginPhoneNumber));
  for (auto type :
       {http::AnyLoginType::LoginFacebook, http::AnyLoginType::LoginApple, http::AnyLoginType::LoginSnapchat}) {
    EXPECT_FALSE(manager.DoesPlatformSupport(type));
  }
}

}  // namespace Vaziza
