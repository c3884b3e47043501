#include <benchmark/benchmark.h>

#include "engine/net/Server.h"

namespace Vaziza::Engine {

// 200 requests over loopback, so many at once: what starting the client and filling a screen with pictures ask for.
static void HttpRequests(benchmark::State& state) {
  Server server;
  server.Route("/", [body = std::string(10000, 'x')](auto&) { return MakeAnswer(200, body); });
  HttpClient client;
  MainQueue main;
  HttpRequest request;
  request.address = server.Address("/");
  for (auto _ : state) {
    int left = 200, done = 0;
    auto work = [&]() -> Task<> {
      while (left-- > 0) {
        if ((co_await client.Send(request)).body.size() == 10000) ++done;
      }
    };
    std::vector<Task<>> tasks;
    for (int i = 0; i < state.range(0); ++i) tasks.push_back(work());
    while (!std::ranges::all_of(tasks, &Task<>::IsDone)) main.RunOnce();
    if (done != 200) state.SkipWithError("requests failed");
  }
}
BENCHMARK(HttpRequests)->Arg(1)->Arg(6)->Arg(50)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace Vaziza::Engine
