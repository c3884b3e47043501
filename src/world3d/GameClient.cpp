#include "world3d/GameClient.h"

#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "net/NetworkExceptions.h"
#include "net/WireReader.h"
#include "scripting/WorldScene.h"

namespace Vaziza {

namespace game = fbs::game;

namespace {

ObjectId ReadId(const game::ObjectId* id) {
  return id ? ObjectId(uint32_t(id->a()), uint32_t(id->b()), uint32_t(id->c())) : ObjectId();
}

Vector3 ReadVector(const fbs::geometry::Vec3* v) { return v ? Vector3{v->x(), v->y(), v->z()} : Vector3(); }

}  // namespace

GameClient::GameClient(Engine::Scene& scene) : _world(scene) {
  _world.OnMessage = [this](auto bytes) { HandleMessage(bytes); };
  auto& loop = Engine::FrameLoop::Current();
  _phases.push_back(loop.InsertBefore(Engine::Phase::Update, "Scripts", "World", [this] { ReceiveMessages(); }));
  _phases.push_back(loop.Add(Engine::Phase::EndOfFrame, "World", [this] { CheckTime(); }));
}

GameClient::~GameClient() {
  _phases.clear();
  _world.OnMessage = nullptr;
  EndLoading();
}

Task<> GameClient::LoadAsync(std::string manifestUrl, std::string realmServerUrl) {
  co_await _scenes.LoadGlobalSceneAsync(std::move(manifestUrl));
  _connection = std::make_unique<WorldConnection>(std::move(realmServerUrl));
  _connection->OnMessage = [this](std::span<const uint8_t> bytes) {
    const Lua::Message message{int32_t(bytes.size()), bytes.data()};
    lm_Game_PushMessage(_world.GetGame(), &message);
  };
  _connection->OnRemoved = [this] {
    if (_connecting) Lose(std::make_exception_ptr(ConnectionErrorException("ERR_REMOVED", _connection->Diagnostics())));
    else if (OnRemoved) OnRemoved();
  };
  _connectedAt.reset();
  auto named = _connecting.emplace().GetTask();  // it may be as soon as there is a connection
  co_await Async::Wait(_connection->ConnectAsync());
  _connectedAt = Clock::Current().Seconds();
  co_await Async::Wait(std::move(named));
}

void GameClient::ReceiveMessages() {
  if (!_connection) return;
  try {
    _connection->Update();
  } catch (const WebSocketException&) {
    Lose(std::current_exception());
  }
}

// Once all that this frame brought has been handled.
void GameClient::CheckTime() {
  if (!_connecting || !_connectedAt || Clock::Current().Seconds() - *_connectedAt < LoadSceneTimeout) return;
  Lose(std::make_exception_ptr(ConnectionErrorException("ERR_TIMEOUT", _connection->Diagnostics())));
}

void GameClient::Lose(std::exception_ptr error) {
  const auto connection = std::move(_connection);
  if (const auto* known = ErrorAs<Error>(error)) {
    Log::Info("GameClient.Disconnect: Game client disconnected: {} - {}", known->Name(), known->Message());
  }
  if (auto connecting = std::exchange(_connecting, std::nullopt)) {
    connecting->FailLater(error);
  } else if (OnLost) {
    OnLost(error);
  }
}

void GameClient::HandleMessage(std::span<const uint8_t> bytes) {
  const auto message = ReadBuffer<game::GameMessage>({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  switch (message->content_type()) {
    case game::AnyGameMessage::StartSession: return Handle(*message->content_as_StartSession());
    case game::AnyGameMessage::PreloadScene: return Handle(*message->content_as_PreloadScene());
    case game::AnyGameMessage::LoadScene: return Handle(*message->content_as_LoadScene());
    case game::AnyGameMessage::InstantiateObject: return Handle(*message->content_as_InstantiateObject());
    case game::AnyGameMessage::DestroyObject: return Handle(*message->content_as_DestroyObject());
    case game::AnyGameMessage::ChatRequest:
    case game::AnyGameMessage::ChangeVoiceStateRequest:
    case game::AnyGameMessage::OverrideVoiceStateRequest:
      if (_connection) _connection->Send(bytes);
      return;
    default: return;
  }
}

void GameClient::Handle(const game::StartSession& message) {
  _sessionId = message.session_id();
  _isSpectator = message.is_spectator();
}

void GameClient::Handle(const game::PreloadScene& message) {
  const auto sceneId = ReadId(message.asset_id());
  BeginLoading(sceneId);
  _preload.Run([this, sceneId](Newest::Turn turn) -> Task<> {
    std::exception_ptr trouble;
    try {
      co_await _scenes.LoadActiveSceneAsync(sceneId);
    } catch (...) {
      trouble = std::current_exception();
    }
    if (!turn.IsNewest() || !_connection) co_return;
    if (trouble) co_return Lose(trouble);  // there is nothing to be in
    WireBuilder builder;
    const auto id = game::CreateObjectId(builder, int(sceneId.A()), int(sceneId.B()), int(sceneId.C()));
    const auto done = game::CreatePreloadSceneDone(builder, id);
    const auto bytes = std::move(builder).Finish(
        game::CreateGameMessage(builder, game::AnyGameMessage::PreloadSceneDone, done.Union()));
    _connection->Send(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
  });
  if (auto connecting = std::exchange(_connecting, std::nullopt)) connecting->Finish();
}

// One message may stand for both scenes: their ids then follow each other.
void GameClient::Handle(const game::LoadScene& message) {
  uint32_t nextNetworkId = message.base_network_id();
  if (message.scene_id() == 0 || !_isGlobalLoaded) {
    _isGlobalLoaded = true;
    _world.Global().Load(_world.Global().Root(), nextNetworkId);
  }
  if (message.scene_id() == 0) return;
  const auto end = Connection([this] { EndLoading(); });  // even if it fails
  if (auto* scene = _world.Active()) scene->Load(scene->Root(), nextNetworkId);
}

void GameClient::Handle(const game::InstantiateObject& message) {
  if (!_world.Active() || !message.prefab_id()) return;
  auto* node = _scenes.Instantiate(ReadId(message.prefab_id()));
  if (!node) return;
  node->SetPosition(ReadVector(message.postion()) + _world.VirtualOffset);
  node->SetRotation(Quaternion::Euler(ReadVector(message.rotation())));
  uint32_t nextNetworkId = message.network_id();
  _world.Active()->Load(*node, nextNetworkId);
}

void GameClient::Handle(const game::DestroyObject& message) {
  if (auto* node = _world.TryGetNetworkObject<Engine::Node>(message.network_id())) node->Destroy();
}

void GameClient::BeginLoading(ObjectId sceneId) {
  if (std::exchange(_isLoading, true)) return;
  if (OnLoading) OnLoading(_scenes.Manifest().SceneIndex(sceneId));
}

void GameClient::EndLoading() {
  if (std::exchange(_isLoading, false) && OnLoaded) OnLoaded();
}

}  // namespace Vaziza
