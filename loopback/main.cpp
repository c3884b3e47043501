#include <unistd.h>

#include <iostream>

#include "base/Arguments.h"
#include "engine/device/FileReplacement.h"
#include "loopback/Faults.h"
#include "loopback/Relay.h"
#include "loopback/Town.h"

// vaziza-loopback [--port PORT] [--content FOLDER] [--environments FILE]
//
// Serves until it is ended by a signal. Orders on the standard input make it misbehave: the name of a fault, "cut
// BYTES", "hang up", "stall" or "go on".
namespace Vaziza::Loopback {

static void Obey(Server& server, Relay& relay, const std::string& order) {
  if (order == "stall" || order == "go on") {
    relay.Stall(order == "stall");
  } else if (order == "hang up") {
    relay.HangUp();
  } else if (order.starts_with("cut ")) {
    relay.CutAfter(Parse<size_t>(std::string_view(order).substr(4)).value_or(0));
  } else if (order == "survey") {
    PushSurvey(server);
  } else if (order.starts_with("open ")) {
    PushLink(server, std::string_view(order).substr(5));
  } else if (order.starts_with("notice")) {
    auto find = [&](const char* name) -> Account& { return *server.FindAccount(&Account::username, name); };
    PushNotice(server, find("ada"), find("ben"), "Have a look at this", order.substr(std::min<size_t>(order.size(), 7)));
  } else {
    Inject(server, order);
  }
}

static int Run(std::map<std::string, std::string> options) {
  auto port = Parse<uint16_t>(options.contains("--port") ? options["--port"] : "8700");
  if (!port) throw Error("--port needs a number");
  Server server(*port);
  Relay relay(server.Port());
  server.AddAccount("ada", "ada");
  server.AddAccount("ben", "ben");
  server.AddAccount("cleo", "cleo").privilege = fbs::user::Privilege::Admin;
  std::optional<Town> town;
  if (options.contains("--content")) {
    server.ServeFiles(options["--content"]);
    server.KnowItems(options["--content"] + "/server/items");
    town.emplace(server, options["--content"]);
  }
  if (options.contains("--environments")) {
    Engine::FileReplacement file(options["--environments"]);
    file.Write(server.Environments(relay.Port()));
    file.Commit();
  }
  fmt::print("serving at port {}, through the relay at port {}\n", server.Port(), relay.Port());
  std::fflush(stdout);
  for (std::string order; std::getline(std::cin, order);) {
    try {
      Obey(server, relay, order);
    } catch (const Error& error) {
      fmt::print("{}; there are: cut BYTES, hang up, stall, go on, notice LINK, survey, open LINK, {}\n", error.Message(),
                 fmt::join(FaultNames(), ", "));
      std::fflush(stdout);
    }
  }
  while (true) pause();
}

}  // namespace Vaziza::Loopback

int main(int count, char** arguments) {
  try {
    return Vaziza::Loopback::Run(
        Vaziza::Arguments(count, arguments).Values({"--port", "--content", "--environments"}));
  } catch (const std::exception& error) {
    fmt::print(stderr, "vaziza-loopback: {}\n", error.what());
    return 1;
  }
}
