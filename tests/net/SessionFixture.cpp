/*
 * Sets up a loaded Session between a loopback server and the test, and gives tests the steps for
 * signing in, waiting and losing the connection. The constructor points the environment at the
 * relay, loads the module and then registers listeners that write each signal as a line into
 * heard. Until runs frames until a line is there. The destructor unloads in reverse and checks
 * that nothing is left running and no secret was logged.
 */
#include "net/SessionFixture.h"

#include <fmt/ranges.h>

#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

std::string NameOf(const std::exception_ptr& error) {
  auto text = Describe(error);
  return text.substr(0, text.find(':'));
}

}  // namespace

SessionFixture::SessionFixture() {
  Log::SetLevel(LogLevel::Warning);
  server.AddAccount("ada", Password);
  server.AddAccount("ben", Password);
  auto file = folder.path / "environments.json";
  WriteFile(file, server.Environments(relay.Port()));
  // Made with the relay's port, so that the tests can cut or stall the session's connection there.
  RemoteEnvironment::Current = RemoteEnvironment::Load(file).front();

  std::vector<std::unique_ptr<Module>> modules;
  modules.push_back(std::make_unique<Session>());
  loader = ModuleLoader({}, std::move(modules));
  Async::Run([&](Ref<AsyncContext> context) { return loader.LoadModulesAsync(context); });
  // Loading goes on over several frames; the instance is fetched only after it is done.
  frames.RunUntil([&] { return loader.IsLoaded(); });
  session = Session::Instance();

  using namespace Signals;
  Hear<SessionBegin>([](auto& signal) { return std::string(signal.FirstSession ? "first begin" : "begin"); });
  Hear<SessionEnd>([](auto& signal) {
    return fmt::format("end {}{}{}", NameOf(signal.Exception), signal.Background ? " background" : "",
                       signal.IsFailedAutoRestore ? " not restored" : "");
  });
  Hear<SessionConnectionLost>([](auto& signal) { return "lost " + Describe(signal.Exception); });
  Hear<SessionConnectionRestored>([](auto&) { return std::string("restored"); });
  auto check = [this](auto, std::string_view line) {
    // Only noted here; the destructor turns it into a failure.
    if (line.contains("token-") || line.contains(Password)) _isSecretLogged = true;
  };
  _listening.push_back(Log::ListenToLines(check));
  _listening.push_back(Engine::ListenToLog(check));
}

SessionFixture::~SessionFixture() {
  Async::Run([&] { return loader.UnloadModulesAsync(); });
  frames.RunUntil([&] { return !Session::IsLoaded(); });
  // Checked while the members still exist, since running tasks may refer to them.
  EXPECT_TRUE(frames.RunUntil([&] { return !AsyncContext::AnyRunning(); })) << "some module doesn't end what it began";
  RemoteEnvironment::Current = nullptr;
  Log::SetLevel(LogLevel::Info);
  EXPECT_FALSE(_isSecretLogged);
}

void SessionFixture::SignIn(std::string username, std::string password) {
  LoginCredentials credentials;
  credentials.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
  credentials.Username = std::move(username);
  credentials.Password = std::move(password);
  session->Connect(credentials);
}

void SessionFixture::Begin() {
  SignIn();
  // Lines are compared whole, so a "first begin" would not do. A failed ASSERT leaves Begin, but
  // not the test that called it.
  ASSERT_TRUE(Until("begin"));
  Heard();
}

bool SessionFixture::Until(std::string_view line, double secondsEach) {
  // Lines heard earlier count as well, and none are removed. Where an old one could match, Heard
  // has to be called first.
  bool isHeard = frames.RunUntil([&] {
    frames.clock.Advance(secondsEach);
    return std::ranges::find(heard, line) != heard.end();
  });
  if (!isHeard) ADD_FAILURE() << "heard only: " << fmt::format("{}", fmt::join(heard, ", "));
  return isHeard;
}

void SessionFixture::LoseConnection() {
  relay.Stall(true);  // or a sign of life might come in that moment
  frames.clock.Advance(90);
  EXPECT_TRUE(frames.RunUntil([&] { return !session->IsConnected(); }));
  relay.Stall(false);
}

void SessionFixture::LoseAnswer(const std::function<Task<>()>& ask, const std::atomic<int>& carriedOut) {
  // Taken before asking, so that even a very quick server is noticed.
  const int before = carriedOut;
  Loopback::Inject(server, "lose");
  const auto asking = Async::Run(ask);
  // The connection may only be lost after the server has acted; otherwise the request might never
  // have arrived.
  EXPECT_TRUE(frames.RunUntil([&] { return carriedOut > before; }));
  LoseConnection();
  EXPECT_TRUE(frames.RunUntil([&] { return asking->IsCompleted(); }));
  frames.TakeErrors();  // of others who got none
  session->Reconnect();
  EXPECT_TRUE(Until("restored"));
}

}  // namespace Vaziza
