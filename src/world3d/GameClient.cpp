/*
 * Carries one visit to a world between its server and its scripts. What the connection receives is
 * pushed into the script world's game, comes back through OnMessage and is then handled by type.
 * Messages are taken in before the scripts of a frame, while poses and time limits are dealt with
 * at its end. While _connecting is set, a failure belongs to LoadAsync; afterwards it goes to
 * OnLost. Leave ends all of this but keeps the scenes.
 */
#include "world3d/GameClient.h"

#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/DrawingPace.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "net/NetworkExceptions.h"
#include "net/WireReader.h"
#include "rooms/JoinErrors.h"
#include "scripting/WorldScene.h"
#include "world3d/ChatService.h"
#include "world3d/PoseExchange.h"

namespace Vaziza {

namespace game = fbs::game;

namespace {

// Keyed by the address of the script world, so that static lookups find the client from any
// script's world. The constructor enters it and the destructor takes it out.
std::map<const Lua::ScriptWorld*, GameClient*>& Clients() {
  static std::map<const Lua::ScriptWorld*, GameClient*> clients;
  return clients;
}

std::string_view TextOf(std::span<const uint8_t> bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
std::span<const uint8_t> BytesOf(const std::string& text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// The buffer is verified before its type is read, so malformed bytes just name no scene.
bool NamesScene(std::span<const uint8_t> bytes) {
  flatbuffers::Verifier verifier(bytes.data(), bytes.size());
  return verifier.VerifyBuffer<game::GameMessage>() &&
         flatbuffers::GetRoot<game::GameMessage>(bytes.data())->content_type() == game::AnyGameMessage::PreloadScene;
}

}  // namespace

GameClient::GameClient(Engine::Scene& scene) : _world(scene), _poses(std::make_unique<PoseExchange>(*this)) {
  Clients()[&_world] = this;
  _world.OnMessage = [this](auto bytes) { HandleMessage(bytes); };
  _world.OnTooMuch = [this](auto* what) { Lose(std::make_exception_ptr(WorldTooLargeException(what))); };
  _world.Part<ChatService>().Follow(*this);
  constexpr double longest = 0.75;  // seconds of a frame, so that users get their turn, too; sample worlds take 0.01
  scene.Drawing().pace = std::make_shared<Engine::DrawingPace>(longest);
  auto& loop = Engine::FrameLoop::Current();
  _phases.push_back(loop.InsertBefore(Engine::Phase::Update, "Scripts", "World", [this] { ReceiveMessages(); }));
  _phases.push_back(loop.Add(Engine::Phase::EndOfFrame, "World", [this] {
    _poses->Tell();
    CheckTime();
  }));
}

GameClient::~GameClient() {
  // Has to come before the rest: it drops the frame callbacks, which hold this client.
  Leave();
  _world.OnMessage = nullptr;
  Clients().erase(&_world);
}

GameClient* GameClient::Of(const Lua::ScriptWorld& world) {
  const auto found = Clients().find(&world);
  return found == Clients().end() ? nullptr : found->second;
}

size_t GameClient::Count() { return Clients().size(); }

GameClient* GameClient::WithMark(const void* mark) {
  // The mark is only compared as an address and not read through, so a pointer to something else
  // simply finds nothing.
  const auto found = Clients().find(static_cast<const Lua::ScriptWorld*>(mark));
  return found == Clients().end() ? nullptr : found->second;
}

// May run twice, as the destructor calls it again: by then the lists are empty, and EndLoading
// reports OnLoaded only if a loading screen was still up.
void GameClient::Leave() {
  _phases.clear();
  _preload.Cancel();
  _connection = nullptr;
  _waiting.clear();
  EndLoading();
}

// --- The way in

Task<> GameClient::LoadAsync(std::string manifestUrl, std::string realmServerUrl) {
  _connectedAt.reset();
  auto named = _connecting.emplace().GetTask();  // it may be as soon as there is a connection
  co_await _scenes.LoadGlobalSceneAsync(std::move(manifestUrl));
  // Lose may have emptied _connecting while the global scene was loading. Waiting for the task
  // then brings its error out here, before a connection is opened.
  if (!_connecting) co_await std::move(named);  // what has come took too much
  _connection = std::make_unique<WorldConnection>(std::move(realmServerUrl));
  _connection->OnMessage = [this](std::span<const uint8_t> bytes) { Receive(bytes); };
  _connection->OnRemoved = [this] {
    // Being sent away before a scene is named makes LoadAsync fail; later it is an event for the
    // room.
    if (_connecting) Lose(std::make_exception_ptr(ConnectionErrorException("ERR_REMOVED", _connection->Diagnostics())));
    else if (OnRemoved) OnRemoved();
  };
  co_await Async::Wait(_connection->ConnectAsync());
  // The time limit counts from here, so neither the global scene nor the connecting uses it up.
  _connectedAt = Clock::Current().Seconds();
  co_await Async::Wait(std::move(named));
}

void GameClient::GoOn() {
  // Both flags must be down before the replay, or Receive would put the messages back into the
  // queue.
  _isHeld = _isWaiting = false;
  for (auto& message : std::exchange(_waiting, {})) Receive(BytesOf(message));
}

void GameClient::Receive(std::span<const uint8_t> bytes) {
  if (_isWaiting) {
    _waiting.emplace_back(TextOf(bytes));
    return;
  }
  const Lua::Message message{int32_t(bytes.size()), bytes.data()};
  lm_Game_PushMessage(_world.GetGame(), &message);
  // The message that names the scene still gets through, and only those after it wait. If A,
  // PreloadScene and B arrive while held, B alone is kept until GoOn.
  _isWaiting = _isHeld && NamesScene(bytes);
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
  const double now = Clock::Current().Seconds();
  if (_extendedUntil && now >= *_extendedUntil) EndLoading();
  // Applies only between being connected and hearing of the first scene.
  if (!_connecting || !_connectedAt || now - *_connectedAt < LoadSceneTimeout) return;
  Lose(std::make_exception_ptr(ConnectionErrorException("ERR_TIMEOUT", _connection->Diagnostics())));
}

void GameClient::Lose(std::exception_ptr error) {
  // Taken out first, so that whatever the callbacks below send finds no connection and is dropped.
  const auto connection = std::move(_connection);
  if (const auto* known = ErrorAs<Error>(error)) {
    Log::Info("GameClient.Disconnect: Game client disconnected: {} - {}", known->Name(), known->Message());
  }
  // Emptied before it is failed, so an error is told once: to whoever awaits LoadAsync, or else to
  // OnLost.
  if (auto connecting = std::exchange(_connecting, std::nullopt)) {
    connecting->FailLater(error);
  } else if (OnLost) {
    OnLost(error);
  }
}

void GameClient::SendContent(WireBuilder builder, game::AnyGameMessage type, flatbuffers::Offset<void> content) {
  const auto message = game::CreateGameMessage(builder, type, content);
  SendMessage(std::move(builder).Finish(message));
}

void GameClient::SendMessage(const std::string& bytes) {
  if (_connection) _connection->Send(BytesOf(bytes));
}

// --- Loading screens

void GameClient::BeginLoading(ObjectId sceneId) {
  // A further scene named while the screen is up doesn't announce loading again.
  if (std::exchange(_isLoading, true)) return;
  if (OnLoading) OnLoading(_scenes.Manifest().SceneIndex(sceneId));
}

void GameClient::EndLoading() {
  _extendedUntil.reset();
  if (std::exchange(_isLoading, false) && OnLoaded) OnLoaded();
}

void GameClient::ExtendLoadingScreen() {
  constexpr double longest = 10;
  // Each call counts anew from now: called at second 3 and again at 8, the screen may stay until
  // 18.
  if (_isLoading) _extendedUntil = Clock::Current().Seconds() + longest;
}

// At the end of this frame: others of the scene may still be beginning.
void GameClient::MarkLoaded() {
  // Zero is already past for CheckTime, which then ends the loading. Without an extension there is
  // nothing to shorten.
  if (_extendedUntil) _extendedUntil = 0;
}

Engine::SceneCamera* GameClient::MainCameraOf(const Lua::ScriptWorld& world) {
  const auto* scene = world.Active();
  for (auto* camera : world.GetScene().Cameras()) {
    if (camera->Owner().Tag() != "MainCamera" || !world.Has(*camera)) continue;
    // While there is no active scene, any tagged camera of this world will do; otherwise it must
    // lie below the active scene's root.
    if (!scene || camera->Owner().IsBelow(scene->Root())) return camera;
  }
  return nullptr;
}

// --- People

Ref<Player> GameClient::FindPlayer(uint32_t sessionId) const {
  const auto found = std::ranges::find(_players, sessionId, [](auto& player) { return player->Id(); });
  return found == _players.end() ? nullptr : *found;
}

// Who comes back may be there twice for a moment: the latest counts.
Ref<Player> GameClient::FindPlayer(const User* user) const {
  // New players are appended, so the search runs from the back. A null user ends it at once.
  for (size_t i = _players.size(); user && i-- > 0;) {
    if (_players[i]->User().get() == user) return _players[i];
  }
  return nullptr;
}

std::vector<Ref<Player>> GameClient::PlayersIn(const Lua::WorldScene& scene) const {
  std::vector<Ref<Player>> players;
  for (auto& [id, player] : _inScenes) {
    if (id == scene.Id()) players.push_back(player);
  }
  return players;
}

// --- What the user does

void GameClient::ModerateWorld(const User& user, game::WorldModerationAction action, int seconds) {
  const auto player = FindPlayer(&user);
  if (!player) return;
  constexpr int forever = std::numeric_limits<int>::max();
  WireBuilder builder;
  // The largest int means without end and travels as 0; 60 stays 60.
  const auto request = game::CreateModerateWorldRequest(builder, player->Id(), action, seconds == forever ? 0 : seconds);
  Send(std::move(builder), request);
}

void GameClient::SendChangePlayerStatusIndicatorRequest(VirtualWorld::PlayerStatus status) {
  using VirtualWorld::PlayerStatus;
  WireBuilder builder;
  const auto request = game::CreateUpdatePlayerIndicator(builder, status == PlayerStatus::Voice    ? game::IndicatorStatus::Voice
                                                                  : status == PlayerStatus::Typing ? game::IndicatorStatus::Typing
                                                                                                   : game::IndicatorStatus::None);
  Send(std::move(builder), request);
}

}  // namespace Vaziza
