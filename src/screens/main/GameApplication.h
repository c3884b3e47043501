#pragma once
#include "app/MobileApplication.h"
#include "net/LoginCredentials.h"

namespace Vaziza {

class ApplicationHost;
class AudioShader;
namespace Signals {
struct SessionEnd;
}
namespace UI {
class Game;
}  // namespace UI

// The client: between its start and the first screen, and whenever a user comes or goes. The main screen is there as
// long as somebody is signed in, or on the way; otherwise the way in.
class GameApplication final : public UIApplicationOf<GameApplication, MobileApplication> {
 public:
  GameApplication(ApplicationHost& host, std::string environments);  // the file that lists them
  ~GameApplication() override;

  void LoadGame(LoginCredentials credentials);
  void OpenRegistration();  // without the main screen
  static void PlayDefaultMusic();  // where there is no other
  Environments RemoteEnvironments() override;

 protected:
  Task<> StartAsync(Ref<AsyncContext> context) override;
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<> UnloadAsync(bool restarting) override;
  bool CheckLandscape() override;
  void OnOrientationChanged() override;

 private:
  void Listen();
  void UnloadGame();
  void OnSessionBegin();
  void OnSessionEnd(const Signals::SessionEnd& end);

  const std::string _environments;
  Ref<AudioShader> _music;
  Ref<UI::Game> _game;
  Ref<AsyncContext> _openingRegistration;
  std::optional<LoginCredentials> _nextAccount;  // after the user has signed out
  bool _isGameLoaded = false;  // there has been a session since it was made
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
