#include <unistd.h>

#include <csignal>
#include <iostream>

#include "base/Arguments.h"
#include "engine/EngineLog.h"
#include "engine/device/FileReplacement.h"
#include "loopback/Orders.h"
#include "loopback/server/Memory.h"

// vaziza-loopback [--port PORT] [--content FOLDER] [--environments FILE] [--memory FILE] [--patience SECONDS]
//
// Serves until it is ended by a signal, and does what it is told on the standard input: "help" says what there is. With
// patience, it also ends by itself, once its input has ended and nobody has been connected for so long.
namespace Vaziza::Loopback {

static int Run(std::map<std::string, std::string> options) {
  auto port = Parse<uint16_t>(options.contains("--port") ? options["--port"] : "8700");
  if (!port) throw Error("--port needs a number");
  const auto patience = Parse<int>(options.contains("--patience") ? options["--patience"] : "0");
  if (!patience) throw Error("--patience needs a number");
  std::signal(SIGPIPE, SIG_IGN);  // the terminal that it was started from may have gone
  Server server(*port);
  constexpr int further = 10'000;  // clients that were there before find it again
  Relay relay(server.Port(), *port > 0 && *port < further ? uint16_t(*port + further) : 0);
  std::optional<Town> town;
  server.Exclusively([&] {  // clients of the last time may be back already, and wait until they are known again
    auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
    auto &cleo = server.AddAccount("cleo", "cleo"), &dora = server.AddAccount("dora", "dora");
    auto& rich = server.AddAccount("rich", "rich");
    cleo.privilege = fbs::user::Privilege::Admin;
    ada.starterRoom = "sunday-in-bed";
    ben.starterRoom = "tiger-library";
    cleo.starterRoom = "vinyl-evening";
    dora.starterRoom = "marshmallow-night";
    rich.starterRoom = "lemon-garden";
    std::unique_ptr<Memory> memory;
    if (options.contains("--memory")) {
      memory = std::make_unique<Memory>(options["--memory"]);
      JsonTables::BeginAt(memory->Began());
    }
    dora.suspension = {.reason = "Too many drum solos",
                       .until = Clock::Utc(std::chrono::seconds(JsonTables::Beginning()) + std::chrono::hours(1))};
    if (options.contains("--content")) {
      server.ServeFiles(options["--content"]);
      server.KnowItems(options["--content"] + "/server/items");
      town.emplace(server, options["--content"]);
    }
    if (memory) {
      WelcomeOldNewcomers(server, std::filesystem::path(options["--memory"]).replace_filename("newcomers"));
      server.Remember(std::move(memory));
      if (town) town->LetEventsTakeTurns();
    }
  });
  if (options.contains("--environments")) {
    Engine::FileReplacement file(options["--environments"]);
    file.Write(server.Environments(relay.Port()));
    file.Commit();
  }
  auto say = [](const std::string& text) {
    fmt::print("{}\n", text);
    std::fflush(stdout);
  };
  say(fmt::format("serving at port {}, through the relay at port {}", server.Port(), relay.Port()));
  Orders orders(server, relay, town ? &*town : nullptr);
  for (std::string order; std::getline(std::cin, order);) {
    try {
      if (order == "help") say(Orders::Help());
      else orders.Obey(order);
    } catch (const std::exception& error) {
      say(fmt::format("{}; \"help\" says what there is", error.what()));
    }
  }
  while (*patience <= 0) pause();
  constexpr int longest = 3600;  // with what a full disk hasn't taken yet
  for (int alone = 0;; sleep(1)) {
    alone = server.IsAlone() ? alone + 1 : 0;
    if (alone <= *patience) continue;
    server.Exclusively([&] {  // who has been answered is known here; whoever comes now starts the next one
      if (!server.IsAlone()) return;
      const bool isSaved = server.HasSavedMemory();
      if (!isSaved && alone <= longest) return;
      if (!isSaved) Engine::LogWarning("The disk took nothing for an hour: what waited for it is lost");
      std::_Exit(0);
    });
  }
}

}  // namespace Vaziza::Loopback

int main(int count, char** arguments) {
  try {
    return Vaziza::Loopback::Run(
        Vaziza::Arguments(count, arguments).Values(
            {"--port", "--content", "--environments", "--memory", "--patience"}));
  } catch (const std::exception& error) {
    fmt::print(stderr, "vaziza-loopback: {}\n", error.what());
    return 1;
  }
}
