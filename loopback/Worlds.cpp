/*
 * Serves the packed worlds: the constructor makes a crowd for each folder with a manifest, and no
 * world is added later. A client first sends a ConnectWorldRequest and gets the addresses of the
 * manifest and of a socket; through the socket it then reaches the crowd of that world. A thread
 * has the crowds show life at intervals until the destructor stops it.
 */
#include "loopback/Worlds.h"

#include <condition_variable>
#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "base/Text.h"
#include "loopback/Doors.h"

namespace Vaziza::Loopback {

namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

Worlds::Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk, Channels* channels)
    : _server(server), _folder(content / "packed-worlds") {
  // Without the folder there are no worlds, and neither the route, the answer nor the thread below
  // is set up.
  if (!exists(_folder)) return;
  for (auto& entry : std::filesystem::directory_iterator(_folder)) {
    const auto name = entry.path().filename().string();
    const auto manifest = ReadManifest(name);
    if (manifest.is_null()) continue;  // of a world that was thrown away the build leaves the folder
    std::vector<WorldCrowd::Scene> scenes;
    for (auto& bundle : manifest["bundles"]) {
      if (bundle["type"] == "Scene") scenes.push_back({bundle["name"], bundle["id"]});
    }
    _worlds[name] = {.crowd = std::make_shared<WorldCrowd>(server, std::move(scenes), talk)};
  }
  _sockets.RouteSocket("/", [this](Engine::WebSocketStream stream, const Engine::ServerRequest& request) -> Task<> {
    const auto found = _worlds.find(request.path.substr(1));
    // An unknown world gets a task that is over at once. This function is no coroutine itself: it
    // copies what it needs from the request and hands on the crowd's task.
    if (found == _worlds.end()) return []() -> Task<> { co_return; }();
    const auto parts = Split(request.query, '&');  // who comes, and into which scene
    return found->second.crowd->Serve(std::move(stream), std::string(parts[0]), std::string(parts.size() > 1 ? parts[1] : ""));
  });
  server.Answer([this, channels](Call& call, const world::ConnectWorldRequest& request) {
    const std::string id = GetString(request.address()->id());
    // A world that does not exist passes this check and is refused by ManifestOf below.
    if (const auto* crowd = Find(id); crowd && crowd->IsBanned(call.account->id)) {
      throw Closed("You are banned from this room");
    }
    // The part after the question mark is what the route above takes apart: "42&hall" is account
    // 42 going to "hall".
    const auto manifest = call.Text(ManifestOf(id)), socket = call.Text(fmt::format("{}?{}&{}", SocketOf(id), call.account->id, GetString(request.deeplink())));
    constexpr uint32_t limit = 30;
    const auto name = NameOf ? NameOf(id) : GetString(request.address()->display_name());
    const auto address = fbs::room::CreateRoomAddress(call.out, call.Text(id), request.address()->type(), 0,
                                                      call.Text(name), call.Text(id + "-1"));
    const auto voices = channels ? channels->Enter(call, id) : 0;
    const auto instance = fbs::world::CreateWorldInstance(call.out, call.Text(id + "-1"), limit, false, 0, voices);
    return world::CreateConnectWorldResponse(call.out, address, manifest, socket, instance);
  });
  _life = std::jthread([this](std::stop_token stop) {
    constexpr auto interval = std::chrono::seconds(10);  // clients leave after 20 without a frame
    std::mutex lock;
    std::unique_lock guard(lock);
    std::condition_variable_any changed;
    // The wait gives false when the interval has passed and true once a stop is requested, which
    // also wakes it early. The mutex guards no data; the wait just needs one.
    while (!changed.wait_for(guard, stop, interval, [&] { return stop.stop_requested(); })) {
      for (auto& [name, world] : _worlds) world.crowd->ShowLife();
    }
  });
}

Worlds::~Worlds() {
  // Assigning an empty thread stops and joins the old one, so ShowLife no longer runs when the
  // crowds end.
  _life = {};
  for (auto& [name, world] : _worlds) world.crowd->End();
}

nlohmann::json Worlds::ReadManifest(const std::string& world) const {
  const auto file = ReadFile(_folder / world / "manifest.json");
  if (file.empty()) return {};
  auto manifest = ParseJson(file);
  for (auto& bundle : manifest["bundles"]) {
    const std::string name = bundle["url"];
    // The manifest names each file relative to its folder; clients need the full address.
    bundle["url"] = _server.Address(fmt::format("/content/packed-worlds/{}/{}", world, name));
  }
  return manifest;
}

std::string Worlds::ManifestOf(const std::string& world) {
  const auto found = _worlds.find(world);
  // The manifest is read anew each time, so a world packed again is noticed. An unknown world
  // gives null here and is refused, which is why found can be used further down.
  const auto manifest = found == _worlds.end() ? nlohmann::json() : ReadManifest(world);
  if (manifest.is_null()) throw Refusal{"There is no such world"};
  // Clients keep what an address had: another content needs another one.
  const auto text = manifest.dump();
  const auto address = fmt::format("/worlds/{}/{:x}/manifest.json", world, std::hash<std::string>()(text));
  // A page is added only when the address differs from the last one, and it keeps its own copy of
  // the text.
  if (std::exchange(found->second.manifest, address) != address) _server.ServePage(address, [text](auto&) { return text; });
  return _server.Address(address);
}

WorldCrowd* Worlds::Find(const std::string& world) const {
  const auto found = _worlds.find(world);
  return found == _worlds.end() ? nullptr : found->second.crowd.get();
}

int Worlds::CountPeople(const std::string& world) const {
  const auto* crowd = Find(world);
  return crowd ? crowd->Count() : 0;
}

}  // namespace Vaziza::Loopback
