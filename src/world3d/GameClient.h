#pragma once
#include "core/Newest.h"
#include "net/WireBuilder.h"
#include "social/PlayerStatus.h"
#include "world3d/Player.h"
#include "world3d/WorldConnection.h"
#include "world3d/WorldSceneManager.h"

namespace Vaziza {

namespace Engine {
class SceneCamera;
}
class PoseExchange;

// One visit to a world: its scenes and scripts, and its server, which says what is there and who. Main thread.
class GameClient {
 public:
  static constexpr double LoadSceneTimeout = 5;  // seconds for the server to name the first scene

  explicit GameClient(Engine::Scene& scene);
  ~GameClient();
  static GameClient* Of(const Lua::ScriptWorld& world);  // none: its scripts run without a server
  static size_t Count();                                 // of those that there are
  static GameClient* WithMark(const void* mark);         // of an element; none: it is no world's

  // Over when the world's server has named the scene: it may still be on its way. Cancel it before this goes.
  Task<> LoadAsync(std::string manifestUrl, std::string realmServerUrl);
  // What the server says after that waits until the screens are there: scripts use them as soon as they run.
  void Hold() { _isHeld = true; }
  void GoOn();
  void Leave();  // says goodbye; the scenes stay until this goes

  Lua::ScriptWorld& World() { return _world; }
  const WorldSceneManager& Scenes() const { return _scenes; }
  // Through which the user sees the active scene; may be none.
  static Engine::SceneCamera* MainCameraOf(const Lua::ScriptWorld& world);
  Engine::SceneCamera* MainCamera() const { return MainCameraOf(_world); }
  uint32_t SessionId() const { return _sessionId; }  // of the user; 0 until the server has given it
  bool IsSpectator() const { return _isSpectator; }
  bool IsLoading() const { return _isLoading; }

  // --- Who is there, in the order in which they came
  const std::vector<Ref<Player>>& Players() const { return _players; }
  Ref<Player> LocalPlayer() const { return FindPlayer(_sessionId); }  // none for spectators
  Ref<Player> FindPlayer(uint32_t sessionId) const;
  Ref<Player> FindPlayer(const User* user) const;
  std::vector<Ref<Player>> PlayersIn(const Lua::WorldScene& scene) const;
  Event<Player&> PlayerJoined, PlayerLeft;
  Event<Lua::WorldScene&, Player&> PlayerJoinedScene, PlayerLeftScene;
  std::function<bool(const std::string& userId)> IsModerator;  // of this place

  // --- The user
  void ModerateWorld(const User& user, fbs::game::WorldModerationAction action, int seconds);  // the most: without end
  void SendChangePlayerStatusIndicatorRequest(VirtualWorld::PlayerStatus status);
  template <class T>
  void Send(WireBuilder builder, flatbuffers::Offset<T> content) {
    SendContent(std::move(builder), fbs::game::AnyGameMessageTraits<T>::enum_value, content.Union());
  }
  void SendMessage(const std::string& bytes);  // a finished one; lost without a connection
  // What the server says of chat and voices, for those who keep them.
  Event<const fbs::game::GameMessage&> ChatMessage;

  // --- A scene may keep the loading screen up for a while, until it says that it is ready.
  void ExtendLoadingScreen();
  void MarkLoaded();

  // --- For the room around it
  std::function<void(int sceneIndex)> OnLoading;  // a scene is coming, once until OnLoaded; -1: nobody knows its place
  std::function<void()> OnLoaded;
  // It goes on without its server; whoever hears of it ends it. Not while it is loading: that fails.
  std::function<void(std::exception_ptr)> OnLost;
  std::function<void()> OnRemoved;  // the server has sent the user away
  std::function<void(uint32_t)> OnSpectatorCount;

 private:
  void ReceiveMessages();
  void Receive(std::span<const uint8_t> bytes);
  void CheckTime();
  void Lose(std::exception_ptr error);
  void HandleMessage(std::span<const uint8_t> bytes);
  void Handle(const fbs::game::AddPlayer& message);
  void Handle(const fbs::game::RemovePlayer& message);
  void Handle(const fbs::game::UpdatePlayer& message);
  void Handle(const fbs::game::UpdateOutfit& message);
  void Handle(const fbs::game::PlayerCharacterChanged& message);
  void Handle(const fbs::game::PlayerIndicatorChanged& message);
  void Handle(const fbs::game::PlayerJoinedScene& message);
  void Handle(const fbs::game::PlayerLeftScene& message);
  void Handle(const fbs::game::UpdateSpectatorCount& message);
  void Handle(const fbs::game::StartSession& message);
  void Handle(const fbs::game::PreloadScene& message);
  void Handle(const fbs::game::LoadScene& message);
  void Handle(const fbs::game::InstantiateObject& message);
  void Handle(const fbs::game::DestroyObject& message);
  void SendContent(WireBuilder builder, fbs::game::AnyGameMessage type, flatbuffers::Offset<void> content);
  void RemoveFrom(Lua::WorldScene* scene, const Ref<Player>& player);
  void BeginLoading(ObjectId sceneId);
  void EndLoading();

  Lua::ScriptWorld _world;
  WorldSceneManager _scenes{_world};
  std::unique_ptr<WorldConnection> _connection;
  std::optional<TaskSource<>> _connecting;  // until the server has named a scene
  std::optional<double> _connectedAt;
  Newest _preload;
  bool _isHeld = false, _isLoading = false, _isGlobalLoaded = false, _isSpectator = false;
  std::vector<std::string> _waiting;  // what came while it was held
  bool _isWaiting = false;
  std::optional<double> _extendedUntil;  // when the loading screen goes anyway
  const std::unique_ptr<PoseExchange> _poses;
  uint32_t _sessionId = 0;
  std::vector<Ref<Player>> _players;
  std::vector<std::pair<uint32_t, Ref<Player>>> _inScenes;  // by the number of the scene
  std::vector<Connection> _phases;
};

}  // namespace Vaziza
