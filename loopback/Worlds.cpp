#include "loopback/Worlds.h"

#include <condition_variable>
#include <fstream>
#include <nlohmann/json.hpp>

#include "base/Text.h"
#include "loopback/Doors.h"

namespace Vaziza::Loopback {

namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

Worlds::Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk, Channels* channels) {
  const auto folder = content / "packed-worlds";
  if (!exists(folder)) return;
  for (auto& entry : std::filesystem::directory_iterator(folder)) {
    const auto name = entry.path().filename().string();
    std::ifstream file(entry.path() / "manifest.json");
    if (!file) continue;  // of a world that was thrown away the build leaves the folder
    auto manifest = nlohmann::json::parse(file);
    std::vector<WorldCrowd::Scene> scenes;
    for (auto& bundle : manifest["bundles"]) {
      const auto path = fmt::format("/content/packed-worlds/{}/{}", name, bundle["url"].get<std::string>());
      bundle["url"] = server.Address(path);
      if (bundle["type"] == "Scene") scenes.push_back({bundle["name"], bundle["id"]});
    }
    // Clients keep what an address had: another content needs another one.
    const auto text = manifest.dump();
    const auto address = fmt::format("/worlds/{}/{:x}/manifest.json", name, std::hash<std::string>()(text));
    server.ServePage(address, [text](auto&) { return text; });
    _worlds[name] = {server.Address(address), std::make_shared<WorldCrowd>(server, std::move(scenes), talk)};
  }
  _sockets.RouteSocket("/", [this](Engine::WebSocketStream stream, const Engine::ServerRequest& request) -> Task<> {
    const auto found = _worlds.find(request.path.substr(1));
    if (found == _worlds.end()) return []() -> Task<> { co_return; }();
    const auto parts = Split(request.query, '&');  // who comes, and into which scene
    return found->second.crowd->Serve(std::move(stream), std::string(parts[0]), std::string(parts.size() > 1 ? parts[1] : ""));
  });
  server.Answer([this, channels](Call& call, const world::ConnectWorldRequest& request) {
    const std::string id = GetString(request.address()->id());
    if (const auto* crowd = Find(id); crowd && crowd->IsBanned(call.account->id)) {
      throw Closed("You are banned from this room");
    }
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
    while (!changed.wait_for(guard, stop, interval, [&] { return stop.stop_requested(); })) {
      for (auto& [name, world] : _worlds) world.crowd->ShowLife();
    }
  });
}

Worlds::~Worlds() {
  _life = {};
  for (auto& [name, world] : _worlds) world.crowd->End();
}

std::string Worlds::ManifestOf(const std::string& world) const {
  const auto found = _worlds.find(world);
  if (found == _worlds.end()) throw Refusal{"There is no such world"};
  return found->second.manifest;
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
