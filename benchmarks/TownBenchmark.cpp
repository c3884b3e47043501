/*
 * Measures how long many clients wait for answers while a loopback server runs the town. Residents
 * connect over web sockets, and a coroutine for each matches incoming messages to the requests
 * noted under their ids. The benchmark's thread sends requests on a fixed timetable, so slow
 * answers do not thin out the load. Afterwards the waits are gathered, sorted and reported as
 * median, 99th percentile and longest. The server stops answering and the streams are closed
 * before the residents are destroyed.
 */
#include <benchmark/benchmark.h>

#include <fstream>

#include "engine/net/WebSocketStream.h"
#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"
#include "net/Envelope.h"
#include "net/Gzip.h"

namespace Vaziza {

namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
using Loopback::Account;

namespace {

double Now() { return Clock::Current().Seconds(); }

// One of many who do something each second, and how long the answers took.
struct Resident {
  Account* account = nullptr;
  Engine::WebSocketStream stream{};
  std::atomic<bool> isIn = false;
  // Guards the requests under way and the waits, which the receiving coroutine and the benchmark's
  // thread both change. The count needs no lock, as the coroutine does not touch it.
  std::mutex lock{};
  std::map<std::string, double> asked{};
  std::vector<double> waits{};
  int count = 0;

  Task<> Live(std::string address) {
    try {
      co_await stream.Connect(address);
      isIn = true;
      while (true) {
        const auto frame = co_await stream.Receive();
        if (frame.type == Engine::WebSocketMessage::Type::Close) co_return;
        // Allows at most 64 MiB of unpacked data.
        const auto message = Gunzip(frame.bytes, 64 << 20);
        const auto* read = flatbuffers::GetRoot<fbs::networking::socket::ServerMessage>(message.data());
        std::lock_guard guard(lock);
        const auto found = asked.find(flatbuffers::GetString(read->id()));
        // A message with an id that nobody here is waiting for is no answer, so it does not count
        // as a wait.
        if (found == asked.end()) continue;
        waits.push_back(Now() - found->second);
        asked.erase(found);
      }
    } catch (const Error&) {
    }
  }

  template <class F>
  void Ask(F write) {
    WireBuilder builder;
    const auto request = write(static_cast<flatbuffers::FlatBufferBuilder&>(builder));
    const auto id = fmt::to_string(++count);
    auto message = WriteRequest(std::move(builder), request, id);
    {
      std::lock_guard guard(lock);
      // Noted before sending, or a quick answer could arrive before its id is known. Building the
      // message is already done and does not count towards the wait.
      asked[id] = Now();
    }
    (void)stream.Send(std::move(message.Payload));
  }

  void DoSomething(const std::vector<std::string>& rooms, const std::string& post) {
    // The count is that of the requests sent so far, so a resident starts by entering a room. Of
    // eight requests, the last three (5, 6 and 7) are steps on the floor.
    switch (count % 8) {
      case 0: {
        // The hash keeps a resident in the same room whenever this case comes round again.
        const auto& id = rooms[std::hash<std::string>()(account->id) % rooms.size()];
        return Ask([&](auto& out) {
          // FlatBuffers does not allow a string to be written while a table is open, so the text
          // comes before the builder.
          const auto text = out.CreateString(id);
          room::ConnectRoomRequestBuilder request(out);
          request.add_room_id(text);
          return request.Finish();
        });
      }
      case 1: return Ask([](auto& out) { return feed::CreateGetTimelineRequest(out); });
      case 2: return Ask([](auto& out) { return inbox::CreateGetConversationsRequestV2(out); });
      case 3: return Ask([&](auto& out) { return feed::CreateLikePostRequest(out, out.CreateString(post), count % 16 < 8); });
      case 4: return Ask([&](auto& out) { return user::CreateGetUserProfileRequest(out, out.CreateString(account->id)); });
      default:
        return Ask([&](auto& out) {
          const auto to = fbs::geometry::CreateVec3(out, float(count % 5), 0, 1);
          const auto way = out.CreateVector(&to, 1);
          const auto here = out.CreateString("room");
          room::iso::FloorHitRequestBuilder request(out);
          request.add_locations(way);
          request.add_room_id(here);
          return request.Finish();
        });
    }
  }
};

}  // namespace

// So many clients on this machine, each of whom does something every second for ten seconds, in the rooms of the town:
// how long they wait for an answer. So many languages are spoken. The server writes down what they do, as with ./run.
// Addresses of this machine alone.
static void TownAnswers(benchmark::State& state) {
  const auto content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  const auto memory = std::filesystem::temp_directory_path() / fmt::format("town-benchmark-{}", getpid());
  Loopback::Server server;
  std::vector<std::unique_ptr<Resident>> residents;
  for (int i = 0; i < state.range(0); ++i) {
    residents.push_back(std::make_unique<Resident>());
    residents.back()->account = &server.AddAccount(fmt::format("somebody_{}", i), "");
    residents.back()->account->isNew = true;
  }
  // Optional, so that the town can be taken down by hand while the server it refers to still
  // exists.
  std::optional<Loopback::Town> town;
  town.emplace(server, content);
  server.Remember(std::make_unique<Loopback::Memory>(memory));
  std::vector<std::string> rooms;
  for (auto& entry : nlohmann::json::parse(std::ifstream(content / "server/town/rooms.json"))) {
    rooms.push_back(entry["fbs.room.RoomProfile"]["info"]["address"]["id"]);
  }
  constexpr const char* languages[] = {"en", "ar", "de", "es",    "fr", "id", "it",
                                       "ja", "ko", "pl", "pt-br", "ru", "tr", "zh"};
  // With 1 as the second argument everybody speaks the first language; with 14 the residents take
  // turns through the list. The argument must not exceed the 14 entries.
  for (size_t i = 0; auto& each : residents) {
    (void)each->Live(fmt::format("ws://127.0.0.1:{}/session?userId={}&udid={}&locale={}", server.Port(),
                                 each->account->id, server.SignIn(*each->account),
                                 languages[i++ % size_t(state.range(1))]));
  }
  while (!std::ranges::all_of(residents, [](auto& each) { return each->isIn.load(); })) usleep(10'000);
  const auto post = town->NewestPost();
  std::vector<double> waits;
  for (auto _ : state) {
    constexpr int seconds = 10;
    const double begin = Now();
    for (int second = 0; second < seconds; ++second) {
      for (size_t i = 0; i < residents.size(); ++i) {
        // Spreads the residents evenly over the second: with 200 of them, they are due 5 ms apart,
        // and number 100 half a second in. Whoever is late goes at once, so delays do not add up.
        const double due = begin + second + double(i) / double(residents.size());
        if (const double wait = due - Now(); wait > 0) usleep(useconds_t(wait * 1e6));
        residents[i]->DoSomething(rooms, post);
      }
    }
    // Gives the last requests a second to be answered. What is still open after that makes the run
    // fail.
    sleep(1);
    for (auto& each : residents) {
      std::lock_guard guard(each->lock);
      std::ranges::copy(std::exchange(each->waits, {}), std::back_inserter(waits));
      if (!each->asked.empty()) state.SkipWithError("requests stayed without an answer");
    }
  }
  std::ranges::sort(waits);
  // Picks by rank and turns seconds into milliseconds: of 2000 waits, 0.99 gives 0.99 * 1999, cut
  // to index 1979.
  auto at = [&](double part) { return waits.empty() ? 0 : waits[size_t(part * double(waits.size() - 1))] * 1000; };
  state.counters["median_ms"] = at(0.5);
  state.counters["99th_ms"] = at(0.99);
  state.counters["longest_ms"] = at(1);
  server.StopAnswering();
  town.reset();
  for (auto& each : residents) each->stream.Close();
  // Time for the receiving coroutines to notice the end, since they use members of the residents,
  // which are destroyed on return.
  sleep(1);
  std::filesystem::remove(memory);
}
// One iteration already takes about eleven seconds: ten of requests and one of waiting.
BENCHMARK(TownAnswers)->Args({200, 1})->Args({200, 14})->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace Vaziza
