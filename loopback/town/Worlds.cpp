/*
 * Lets clients into packed worlds and carries their connections there. A connect request first
 * refreshes the manifest, then settles whether the visitor joins the common crowd or a rented one,
 * and answers with a socket address naming place, scene and user. When the client opens that
 * socket, the route takes those parts out of the address again and hands the stream to the crowd.
 * Requests, sockets and the life thread share the maps of crowds, which the latter two read under
 * the server's lock.
 */
#include "loopback/town/Worlds.h"

#include <condition_variable>
#include <nlohmann/json.hpp>
#include <ranges>

#include "base/Json.h"
#include "base/Text.h"
#include "loopback/server/JsonTables.h"
#include "loopback/town/Doors.h"
#include "net/Url.h"

namespace Vaziza::Loopback {

namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

Worlds::Worlds(Server& server, const std::filesystem::path& content, WorldCrowd::Talk talk, Channels* channels)
    : _server(server), _folder(content / "packed-worlds"), _talk(std::move(talk)) {
  // Without the folder neither route, answer nor thread is set up, and the destructor then finds
  // an empty thread and no crowds.
  if (!exists(_folder)) return;
  for (auto& entry : std::filesystem::directory_iterator(_folder)) Read(entry.path().filename().string());
  _sockets.RouteSocket("/", [this](Engine::WebSocketStream stream, const Engine::ServerRequest& request) -> Task<> {
    const auto parts = Split(request.path, '/');  // behind the first one a place, and a scene of it
    Ref<WorldCrowd> crowd;
    _server.Exclusively([&] { crowd = Find(std::string(parts[1])); });
    // An unknown place gets a task that ends at once, so nobody serves the stream.
    if (!crowd) return []() -> Task<> { co_return; }();
    return crowd->Serve(std::move(stream), request.query, std::string(parts.size() > 2 ? parts[2] : ""));
  });
  server.Answer([this, channels](Call& call, const world::ConnectWorldRequest& request) {
    const std::string id = GetString(request.address()->id());
    // This comes before every _worlds.at(id) below: it refuses unknown worlds and makes the entry
    // for known ones.
    const auto manifest = call.Text(ManifestOf(id));
    auto wanted = GetString(request.address()->instance_id()), scene = std::string();
    auto& last = _last[call.account->id];
    // If "hall" is a scene of the world, an instance id of "hall" becomes the scene, and the
    // user's last instance becomes the wanted one, empty if there was none.
    if (_worlds.at(id).crowd->HasScene(wanted)) {  // a gate leads there, and stays in the same place
      scene = wanted;
      wanted = last;
    }
    const auto rented = LetIn ? LetIn(call, id, wanted, Entry::Of(request)) : std::nullopt;
    // For the world "park" the place is "park" and the instance "park-1"; a rented one uses its
    // own id for both.
    const auto place = rented ? rented->id : id, instance = rented ? rented->id : id + "-1";
    last = instance;
    if (rented) {
      auto& crowd = _rented[place];
      // The first to enter a rented place makes its crowd, later ones join it, and the keepers are
      // set anew each time.
      if (!crowd) crowd = _worlds.at(id).crowd->Another(place);
      crowd->SetKeepers(rented->keepers);
    }
    const auto socket = call.Text(fmt::format("{}/{}?{}", SocketOf(place), EscapeUrl(scene), call.account->id));
    constexpr uint32_t limit = 30;
    const auto name = rented ? rented->title : NameOf ? NameOf(id) : GetString(request.address()->display_name());
    const auto where = JsonTables().Write("fbs.room.RoomAddress", {{"id", id}, {"type", int(request.address()->type())},
                                                                   {"display_name", name}, {"instance_id", instance}});
    auto& crowd = *(rented ? _rented.at(place) : _worlds.at(id).crowd);
    crowd.SetAddress(where);
    crowd.Expect(call.account->id);
    if (HearEntry) HearEntry(call, instance, where);
    // FlatBuffers can't nest tables while one is being built, so address, voices and instance are
    // finished before the response.
    const auto address = call.Embed<fbs::room::RoomAddress>(where);
    const auto voices = channels ? channels->Enter(call, instance) : 0;
    const auto described =
        fbs::world::CreateWorldInstance(call.out, call.Text(instance), rented ? rented->places : limit, bool(rented), 0, voices,
                                        rented && rented->isOfFriend, rented ? rented->info : 0);
    return world::CreateConnectWorldResponse(call.out, address, manifest, socket, described);
  });
  // The wait ends early only when a stop is requested; a timeout gives false and runs another
  // round. Crowds are copied under the lock but called outside it, and the copied references keep
  // one alive that is closed meanwhile.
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
  // Assigning an empty thread requests the stop and joins, so no round is running when the crowds
  // end.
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

// Runs again for each manifest request, so a world packed anew reaches its crowd without a
// restart. A name with a slash gives the same null as a missing or empty manifest.
nlohmann::json Worlds::Read(const std::string& world) {
  const auto file = world.contains('/') ? std::string() : ReadFile(_folder / world / "manifest.json");
  if (file.empty()) return {};  // of a world that was thrown away the build leaves the folder
  auto manifest = ParseJson(file);
  std::vector<WorldCrowd::Scene> scenes;
  for (auto& bundle : manifest["bundles"]) {
    // Copied first, because the next line overwrites the url with the full address.
    const std::string name = bundle["url"];
    bundle["url"] = _server.Address(fmt::format("/content/packed-worlds/{}/{}", EscapeUrl(world), EscapeUrl(name)));
    if (bundle["type"] != "Scene") continue;
    // Without a spawn point all four numbers, x, y, z and turn, are 0; a list with fewer than four
    // throws.
    const auto at = bundle.value("spawn", std::vector<float>(4));
    scenes.push_back({bundle["name"], bundle["id"], {bundle["name"], at.at(0), at.at(1), at.at(2), at.at(3)}});
  }
  auto& crowd = _worlds[world].crowd;
  // An existing crowd only takes the new scenes, so the people in it stay.
  if (crowd) crowd->Take(std::move(scenes));
  else crowd = std::make_shared<WorldCrowd>(_server, world, std::move(scenes), _talk);
  return manifest;
}

std::string Worlds::ManifestOf(const std::string& world) {
  const auto manifest = Read(world);
  if (manifest.is_null()) throw Refusal{"There is no such world"};
  // Clients keep what an address had: another content needs another one.
  const auto text = manifest.dump();
  const auto place = fmt::format("{:x}/manifest.json", std::hash<std::string>()(text));
  const auto address = fmt::format("/worlds/{}/{}", world, place);
  // The exchange stores the new address and yields the old one, so a page is added only when the
  // hash has changed, as on the first call. The page keeps its own copy of the text.
  if (std::exchange(_worlds.at(world).manifest, address) != address) {
    _server.ServePage(address, [text](auto&) { return text; });
  }
  return _server.Address(fmt::format("/worlds/{}/{}", EscapeUrl(world), place));
}

std::string Worlds::SocketOf(const std::string& place) const { return _sockets.Address("/" + EscapeUrl(place), "ws"); }

Ref<WorldCrowd> Worlds::Find(const std::string& place) const {
  const auto world = _worlds.find(place);
  // A packed world wins over a rented place with the same id.
  if (world != _worlds.end()) return world->second.crowd;
  const auto rented = _rented.find(place);
  return rented == _rented.end() ? nullptr : rented->second;
}

int Worlds::CountPeople(const std::string& place) const {
  const auto crowd = Find(place);
  return crowd ? crowd->Count() : 0;
}

}  // namespace Vaziza::Loopback
