/*
 * Measures how fast a signed-in client gets a batch of answers from a server in the same process.
 * The environments and the session's settings are written to a temporary folder first; then a
 * module loader brings up the session, which connects. An iteration starts the batch as coroutines
 * and runs frames until the last one has ended. Unloading needs frames too, so it is done before
 * the loop and the runtime go out of scope.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "base/Json.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/ModuleLoader.h"
#include "device/SettingsStore.h"
#include "engine/DataAsset.h"
#include "engine/FrameLoop.h"
#include "engine/net/Http.h"
#include "loopback/server/Server.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

// So many requests under way at once, all answered by the loopback server: each way through builder, envelope, socket,
// gzip, checks and the frame loop. Without the pause that the client otherwise makes between two messages.
static void SessionRequests(benchmark::State& state) {
  Log::SetLevel(LogLevel::Error);
  auto folder = std::filesystem::temp_directory_path() / fmt::format("vaziza-benchmark-{}", getpid());
  std::filesystem::create_directories(folder);
  // Declared before the server, the settings and the loader, so it is destroyed after them.
  Connection removal([&] { std::filesystem::remove_all(folder); });
  Loopback::Server server;
  server.AddAccount("ada", "ada");
  std::ofstream(folder / "environments.json") << server.Environments();
  std::ofstream(folder / "Session.json") << R"({"writeInterval": 0})";

  Engine::FrameLoop frames;
  AsyncRuntime runtime;
  Engine::HttpClient http;
  SettingsStore settings(folder);
  RemoteEnvironment::Current = RemoteEnvironment::Load(folder / "environments.json").front();
  std::vector<std::unique_ptr<Module>> modules;
  modules.push_back(std::make_unique<Session>());
  // The session has to get its fields while this function still holds it: the next statement moves
  // the list into the loader.
  Engine::DataReader::ReadFile(folder / "Session.json", [&](auto& fields) { modules[0]->ReadFields(fields); });
  ModuleLoader loader({}, std::move(modules));
  Async::Run([&](Ref<AsyncContext> context) { return loader.LoadModulesAsync(context); });
  while (!loader.IsLoaded()) frames.RunFrame();
  auto& session = *Session::Instance();
  session.Connect(LoginCredentials::Session(server.FindAccount(&Loopback::Account::username, "ada")->id,
                                            server.SignIn(*server.FindAccount(&Loopback::Account::username, "ada"))));
  while (session.State() == SessionState::Connecting) frames.RunFrame();

  for (auto _ : state) {
    int answered = 0, ended = 0;
    // The coroutine reaches its captures through this closure, so the closure and both counters
    // must live until the last request has ended. The wait below sees to that.
    auto ask = [&]() -> Task<> {
      WireBuilder builder;
      auto request = user::CreateCreateWebLoginTokenRequest(builder, builder.Text("/"));
      try {
        co_await session.Send<user::CreateWebLoginTokenResponse>(std::move(builder), request);
        ++answered;
      } catch (const Error&) {
      }
      // Failures count here as well, or the wait for the batch would not end after a failed
      // request.
      ++ended;
    };
    for (int i = 0; i < state.range(0); ++i) (void)ask();
    while (ended < state.range(0)) frames.RunFrame();
    if (answered != ended) state.SkipWithError("requests failed");
  }
  // With batches of 100, 50 iterations count as 5000 items.
  state.SetItemsProcessed(state.iterations() * state.range(0));
  Async::Run([&] { return loader.UnloadModulesAsync(); });
  while (Session::IsLoaded()) frames.RunFrame();
  RemoteEnvironment::Current = nullptr;
}
BENCHMARK(SessionRequests)->Arg(100)->Arg(10000)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace Vaziza
