#pragma once
#include "core/Log.h"
#include "core/ModuleLoader.h"
#include "device/SettingsStore.h"
#include "engine/net/Http.h"
#include "loopback/server/Faults.h"
#include "loopback/server/Relay.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

// The real session against the loopback server, with what it says written down in order: its signals, and its state.
struct SessionFixture : testing::Test {
  SessionFixture();
  ~SessionFixture() override;
  void TearDown() override { server.StopAnswering(); }  // what answers write into goes before the server

  void SignIn(std::string username = "ada", std::string password = Password);
  void Begin();  // and waits for the session
  // Frames go by until it is said, each so much longer than usual; false if it never is.
  bool Until(std::string_view line, double secondsEach = 0);
  void LoseConnection();  // after a silence of 90 s, in which whatever is asked fails
  // Does what asks for something that is carried out, though nobody says so. Afterwards there is a session again.
  void LoseAnswer(const std::function<Task<>()>& ask, const std::atomic<int>& carriedOut);
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

  template <class Response, class Request>
  Ref<AsyncContext> Ask(flatbuffers::Offset<Request> (*write)(WireBuilder& builder), std::string name) {
    return Async::Run([this, write, name]() -> Task<> {
      WireBuilder builder;
      auto request = write(builder);
      try {
        co_await session->Send<Response>(std::move(builder), request);
        heard.push_back(name + " answered");
      } catch (const Error& error) {
        heard.push_back(fmt::format("{} {}", name, error.Name()));
      }
    });
  }
  Ref<AsyncContext> AskForToken(std::string name = "token") {
    using namespace fbs::networking::socket::user;
    return Ask<CreateWebLoginTokenResponse, CreateWebLoginTokenRequest>(
        [](WireBuilder& builder) { return CreateCreateWebLoginTokenRequest(builder, builder.Text("/")); }, name);
  }

  static constexpr const char* Password = "open sesame";  // of everybody
  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  Engine::HttpClient http;
  Loopback::Server server;
  Loopback::Relay relay{server.Port()};
  ModuleLoader loader;
  Session* session = nullptr;
  std::vector<std::string> heard;

 private:
  template <class S>
  void Hear(std::string (*say)(const S& signal)) {
    _listening.push_back(Signal::AddListener<S>([this, say](auto& signal) { heard.push_back(say(signal)); }));
  }
  std::vector<Connection> _listening;
  std::atomic<bool> _isSecretLogged = false;
};

}  // namespace Vaziza
