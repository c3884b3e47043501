#include "loopback/Worlds.h"

#include <condition_variable>
#include <fstream>
#include <nlohmann/json.hpp>

#include "core/ObjectId.h"

namespace Vaziza::Loopback {

namespace game = fbs::game;
namespace world = fbs::networking::socket::world;
using Builder = flatbuffers::FlatBufferBuilder;
using flatbuffers::GetString;

namespace {

constexpr size_t HeaderSize = 6;
enum FrameType : uint16_t { Game = 1, Disconnect = 2 };

template <class T>
std::string Write(Builder& out, flatbuffers::Offset<T> content) {
  out.Finish(game::CreateGameMessage(out, game::AnyGameMessageTraits<T>::enum_value, content.Union()));
  return {reinterpret_cast<const char*>(out.GetBufferPointer()), out.GetSize()};
}

std::string Frame(uint32_t sequence, std::string_view message) {
  const uint16_t type = Game;
  std::string frame(HeaderSize, '\0');
  std::memcpy(frame.data(), &sequence, sizeof sequence);
  std::memcpy(frame.data() + sizeof sequence, &type, sizeof type);
  return frame.append(message);
}

// Whether the client has the scene that it was told to fetch.
bool IsReady(std::string_view frame) {
  if (frame.size() <= HeaderSize) return false;
  const std::string message(frame.substr(HeaderSize));
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(message.data()), message.size());
  return verifier.VerifyBuffer<game::GameMessage>() &&
         flatbuffers::GetRoot<game::GameMessage>(message.data())->content_type() ==
             game::AnyGameMessage::PreloadSceneDone;
}

}  // namespace

Worlds::Worlds(Server& server, const std::filesystem::path& content) {
  const auto folder = content / "packed-worlds";
  if (!exists(folder)) return;
  for (auto& entry : std::filesystem::directory_iterator(folder)) {
    const auto name = entry.path().filename().string();
    std::ifstream file(entry.path() / "manifest.json");
    auto manifest = nlohmann::json::parse(file);
    for (auto& bundle : manifest["bundles"]) {
      const auto path = fmt::format("/content/packed-worlds/{}/{}", name, bundle["url"].get<std::string>());
      bundle["url"] = server.Address(path);
      if (bundle["type"] == "Scene") _state->firstScenes[name] = bundle["id"];  // the last one: the hall of the harbour
    }
    // Clients keep what an address had: another content needs another one.
    const auto text = manifest.dump();
    const auto address = fmt::format("/worlds/{}/{:x}/manifest.json", name, std::hash<std::string>()(text));
    server.ServePage(address, [text](auto&) { return text; });
    _manifests[name] = server.Address(address);
  }
  _sockets.RouteSocket("/", [state = _state](Engine::WebSocketStream stream, const Engine::ServerRequest& request) {
    return Serve(state, std::move(stream), request.path.substr(1));
  });
  server.Answer([this](Call& call, const world::ConnectWorldRequest& request) {
    const std::string id = GetString(request.address()->id());
    const auto manifest = call.Text(ManifestOf(id)), socket = call.Text(SocketOf(id));
    constexpr uint32_t limit = 30;
    const auto address = fbs::room::CreateRoomAddress(call.out, call.Text(id), request.address()->type(), 0,
                                                      call.Text(GetString(request.address()->display_name())),
                                                      call.Text(id + "-1"));
    const auto instance = fbs::world::CreateWorldInstance(call.out, call.Text(id + "-1"), limit);
    return world::CreateConnectWorldResponse(call.out, address, manifest, socket, instance);
  });
  _life = std::jthread([state = _state](std::stop_token stop) {
    constexpr auto interval = std::chrono::seconds(10);  // clients leave after 20 without a frame
    std::mutex lock;
    std::unique_lock guard(lock);
    std::condition_variable_any changed;
    while (!changed.wait_for(guard, stop, interval, [&] { return stop.stop_requested(); })) ShowLife(*state);
  });
}

// Connections go before the server whose they are.
Worlds::~Worlds() {
  _life = {};
  std::vector<Ref<Visitor>> visitors;
  std::lock_guard guard(_state->lock);
  _state->isOver = true;
  visitors.swap(_state->visitors);
}

std::string Worlds::ManifestOf(const std::string& world) const {
  const auto found = _manifests.find(world);
  if (found == _manifests.end()) throw Refusal{"There is no such world"};
  return found->second;
}

void Worlds::Tell(Visitor& visitor, const std::string& message) {
  [](Ref<Visitor> to, std::string frame) -> Task<> {
    try {
      co_await to->stream.Send(std::move(frame));
    } catch (const Engine::WebSocketFailure&) {  // they have left
    }
  }(visitor.shared_from_this(), Frame(++visitor.sequence, message));
}

void Worlds::ShowLife(State& state) {
  std::lock_guard guard(state.lock);
  for (auto& visitor : state.visitors) {
    Builder out;
    Tell(*visitor, Write(out, game::CreateSyncTimeResponse(out)));
  }
}

Task<> Worlds::Serve(Ref<State> state, Engine::WebSocketStream stream, std::string world) {
  const auto visitor = std::make_shared<Visitor>();
  visitor->stream = std::move(stream);
  {
    std::lock_guard guard(state->lock);
    const auto scene = state->firstScenes.find(world);
    if (state->isOver || scene == state->firstScenes.end()) co_return;
    visitor->session = ++state->lastSession;
    state->visitors.push_back(visitor);
    Builder out;
    const auto id = ObjectId::FromText(scene->second);
    Tell(*visitor, Write(out, game::CreatePreloadScene(
                                  out, game::CreateObjectId(out, int(id.A()), int(id.B()), int(id.C())))));
  }
  while (true) {
    const auto frame = co_await visitor->stream.Receive();
    if (frame.type == Engine::WebSocketMessage::Type::Close) break;
    if (!IsReady(frame.bytes)) continue;
    constexpr uint32_t firstScene = 1, firstNetworkId = 1000;
    std::lock_guard guard(state->lock);
    Builder start, load;
    Tell(*visitor, Write(start, game::CreateStartSession(start, visitor->session)));
    Tell(*visitor, Write(load, game::CreateLoadScene(load, firstScene, firstNetworkId)));
  }
  std::lock_guard guard(state->lock);
  std::erase(state->visitors, visitor);
}

}  // namespace Vaziza::Loopback
