#pragma once
#include "world/Room.h"
#include "world3d/GameClient.h"

namespace Vaziza {

struct WorldConnectResult;

// A world as the rest of the client sees it: the room in which the user is.
class WorldRoom final : public VirtualWorld::Room {
 public:
  static WorldRoom& Instantiate(const WorldConnectResult& place);  // nothing is loaded yet
  static WorldRoom* Current();  // none: the user is in no world
  static WorldRoom* Of(const Lua::ScriptWorld& world);  // none: its scripts run without a room

  explicit WorldRoom(const VirtualSceneSettings& settings);
  ~WorldRoom() override;

  GameClient& Client() const { return *_client; }
  std::function<void()> OnCountsChanged;  // how many people are there, or watch
  void ModerateWorld(const User& user, fbs::game::WorldModerationAction action, int seconds) {
    _client->ModerateWorld(user, action, seconds);
  }

  bool Is3D() const override { return true; }
  VirtualWorld::IPlayer* LocalPlayer() const override;
  std::vector<VirtualWorld::IPlayer*> Players() const override;
  void BuildNavigation() override {}  // worlds bring theirs
  std::unique_ptr<IGestureHandler> CreateGestureHandler() override;
  Ref<EmoteItem> LoopingEmote() const override { return _loopingEmote; }
  float IndicatorOpacity() const override;
  bool SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) override;
  void PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) override;
  void StopEmote(bool userSelected) override;
  void SidebarPlayerTapped(VirtualWorld::IPlayer& player) override;
  void Dispose() override;

  // Scripts may answer to what the user does on the client's own screens.
  Event<const std::string&, bool> EmoteSelected;  // and whether it goes on; empty: no more
  Event<Player&> PlayerTapped;                    // in the list of those who are there
  Event<> Reset, FocusGained, FocusLost;          // the screen shows the world again, or something else

 protected:
  void UpdateWorldBounds() override;
  void LetDraw(Engine::SceneCamera& camera, bool draws) override;
  void OnUpdate() override;
  void OnLateUpdate() override;

 private:
  void Describe(const WorldConnectResult& place);
  void UseSettings();
  void ShowLoading(int scene);
  void FollowEmote();

  std::unique_ptr<GameClient> _client;
  Ref<EmoteItem> _loopingEmote;
  bool _playsEmote = false;
  enum class End { None, Lost, Failed, TooLarge, Removed } _end = End::None;  // that is due
  bool _hasBegun = false;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
