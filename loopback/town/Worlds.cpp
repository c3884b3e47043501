#include "loopback/town/Worlds.h"

#include <condition_variable>
#include <nlohmann/json.hpp>
#include <ranges>

#include "base/Json.h"
#include "base/Text.h"
#include "loopback/server/JsonTables.h"
#include "loopback/town/Doors.h"

namespace Vaziza::Loopback {

namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

Worlds::Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk, Channels* channels)
    : _server(server), _folder(content / "packed-worlds") {
  if (!exists(_folder)) return;
  for (auto& entry : std::filesystem::directory_iterator(_folder)) {
    const auto name = entry.path().filename().string();
    const auto manifest = ReadManifest(name);
    if (manifest.is_null()) continue;  // of a world that was thrown away the build leaves the folder
    std::vector<WorldCrowd::Scene> scenes;
    for (auto& bundle : manifest["bundles"]) {
      if (bundle["type"] != "Scene") continue;
      const auto at = bundle.value("spawn", std::vector<float>(4));
      scenes.push_back({bundle["name"], bundle["id"], {bundle["name"], at.at(0), at.at(1), at.at(2), at.at(3)}});
    }
    _worlds[name] = {.crowd = std::make_shared<WorldCrowd>(server, name, std::move(scenes), talk)};
  }
  _sockets.RouteSocket("/", [this](Engine::WebSocketStream stream, const Engine::ServerRequest& request) -> Task<> {
    Ref<WorldCrowd> crowd;
    _server.Exclusively([&] { crowd = Find(request.path.substr(1)); });
    if (!crowd) return []() -> Task<> { co_return; }();
    const auto parts = Split(request.query, '&');  // who comes, and into which scene
    return crowd->Serve(std::move(stream), std::string(parts[0]), std::string(parts.size() > 1 ? parts[1] : ""));
  });
  server.Answer([this, channels](Call& call, const world::ConnectWorldRequest& request) {
    const std::string id = GetString(request.address()->id());
    const auto manifest = call.Text(ManifestOf(id));
    auto wanted = GetString(request.address()->instance_id()), scene = std::string();
    auto& last = _last[call.account->id];
    if (_worlds.at(id).crowd->HasScene(wanted)) {  // a gate leads there, and stays in the same place
      scene = wanted;
      wanted = last;
    }
    const auto rented = LetIn ? LetIn(call, id, wanted, Entry::Of(request)) : std::nullopt;
    const auto place = rented ? rented->id : id, instance = rented ? rented->id : id + "-1";
    last = instance;
    if (rented) {
      auto& crowd = _rented[place];
      if (!crowd) crowd = _worlds.at(id).crowd->Another(place);
      crowd->SetKeepers(rented->keepers);
    }
    const auto socket = call.Text(fmt::format("{}?{}&{}", SocketOf(place), call.account->id, scene));
    constexpr uint32_t limit = 30;
    const auto name = rented ? rented->title : NameOf ? NameOf(id) : GetString(request.address()->display_name());
    const auto where = JsonTables().Write("fbs.room.RoomAddress", {{"id", id}, {"type", int(request.address()->type())},
                                                                   {"display_name", name}, {"instance_id", instance}});
    (rented ? _rented.at(place) : _worlds.at(id).crowd)->SetAddress(where);
    const auto address = call.Embed<fbs::room::RoomAddress>(where);
    const auto voices = channels ? channels->Enter(call, instance) : 0;
    const auto described =
        fbs::world::CreateWorldInstance(call.out, call.Text(instance), rented ? rented->places : limit, bool(rented), 0, voices,
                                        rented && rented->isOfFriend, rented ? rented->info : 0);
    return world::CreateConnectWorldResponse(call.out, address, manifest, socket, described);
  });
  _life = std::jthread([this](std::stop_token stop) {
    constexpr auto interval = std::chrono::seconds(10);  // clients leave after 20 without a frame
    std::mutex lock;
    std::unique_lock guard(lock);
    std::condition_variable_any changed;
    while (!changed.wait_for(guard, stop, interval, [&] { return stop.stop_requested(); })) {
      std::vector<Ref<WorldCrowd>> crowds;
      _server.Exclusively([&] { crowds = All(); });
      for (auto& crowd : crowds) crowd->ShowLife();
    }
  });
}

Worlds::~Worlds() {
  _life = {};
  for (auto& crowd : All()) crowd->End();
}

std::vector<Ref<WorldCrowd>> Worlds::All() const {
  std::vector<Ref<WorldCrowd>> all;
  for (auto& world : _worlds | std::views::values) all.push_back(world.crowd);
  std::ranges::copy(_rented | std::views::values, std::back_inserter(all));
  return all;
}

void Worlds::Close(const std::string& rented) {
  const auto found = _rented.find(rented);
  if (found == _rented.end()) return;
  found->second->SendAway();
  _rented.erase(found);
}

nlohmann::json Worlds::ReadManifest(const std::string& world) const {
  const auto file = ReadFile(_folder / world / "manifest.json");
  if (file.empty()) return {};
  auto manifest = ParseJson(file);
  for (auto& bundle : manifest["bundles"]) {
    const std::string name = bundle["url"];
    bundle["url"] = _server.Address(fmt::format("/content/packed-worlds/{}/{}", world, name));
  }
  return manifest;
}

std::string Worlds::ManifestOf(const std::string& world) {
  const auto found = _worlds.find(world);
  const auto manifest = found == _worlds.end() ? nlohmann::json() : ReadManifest(world);
  if (manifest.is_null()) throw Refusal{"There is no such world"};
  // Clients keep what an address had: another content needs another one.
  const auto text = manifest.dump();
  const auto address = fmt::format("/worlds/{}/{:x}/manifest.json", world, std::hash<std::string>()(text));
  if (std::exchange(found->second.manifest, address) != address) _server.ServePage(address, [text](auto&) { return text; });
  return _server.Address(address);
}

Ref<WorldCrowd> Worlds::Find(const std::string& place) const {
  const auto world = _worlds.find(place);
  if (world != _worlds.end()) return world->second.crowd;
  const auto rented = _rented.find(place);
  return rented == _rented.end() ? nullptr : rented->second;
}

int Worlds::CountPeople(const std::string& place) const {
  const auto crowd = Find(place);
  return crowd ? crowd->Count() : 0;
}

}  // namespace Vaziza::Loopback
