#pragma once
#include "core/Newest.h"
#include "world3d/WorldConnection.h"
#include "world3d/WorldSceneManager.h"

namespace Vaziza {

// One visit to a world: its scenes and scripts, and its server, which says what is there and who. Main thread.
class GameClient {
 public:
  static constexpr double LoadSceneTimeout = 5;  // seconds for the server to name the first scene

  explicit GameClient(Engine::Scene& scene);
  ~GameClient();

  // Over when the world's server has named the scene: it may still be on its way. Cancel it before this goes.
  Task<> LoadAsync(std::string manifestUrl, std::string realmServerUrl);

  Lua::ScriptWorld& World() { return _world; }
  const WorldSceneManager& Scenes() const { return _scenes; }
  uint32_t SessionId() const { return _sessionId; }  // of the user; 0 until the server has given it
  bool IsSpectator() const { return _isSpectator; }

  std::function<void(int sceneIndex)> OnLoading;  // a scene is coming, once until OnLoaded; -1: nobody knows its place
  std::function<void()> OnLoaded;
  // It goes on without its server; whoever hears of it ends it. Not while it is loading: that fails.
  std::function<void(std::exception_ptr)> OnLost;
  std::function<void()> OnRemoved;  // the server has sent the user away

 private:
  void ReceiveMessages();
  void CheckTime();
  void Lose(std::exception_ptr error);
  void HandleMessage(std::span<const uint8_t> bytes);
  void Handle(const fbs::game::StartSession& message);
  void Handle(const fbs::game::PreloadScene& message);
  void Handle(const fbs::game::LoadScene& message);
  void Handle(const fbs::game::InstantiateObject& message);
  void Handle(const fbs::game::DestroyObject& message);
  void BeginLoading(ObjectId sceneId);
  void EndLoading();

  Lua::ScriptWorld _world;
  WorldSceneManager _scenes{_world};
  std::unique_ptr<WorldConnection> _connection;
  std::optional<TaskSource<>> _connecting;  // until the server has named a scene
  std::optional<double> _connectedAt;
  Newest _preload;
  bool _isLoading = false, _isGlobalLoaded = false, _isSpectator = false;
  uint32_t _sessionId = 0;
  std::vector<Connection> _phases;
};

}  // namespace Vaziza
