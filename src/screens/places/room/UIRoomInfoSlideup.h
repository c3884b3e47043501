#pragma once
#include "core/Newest.h"
#include "screens/places/room/RoomOptions.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza {
class ILocationInfo;
class RoomInfo;
class WorldInfo;
struct RoomPrivilege;
}  // namespace Vaziza

namespace Vaziza::UI {

class UIActiveFriendsIndicator;
class UIBottomDrawer;
class UILabel;
class UIScrollView;
class UITranslatableLabel;

// What there is to know of a room, or of somebody's room in a world, and what can be done with it.
class UIRoomInfoSlideup : public UINavigationView, public IPanelConfigurator {
  VIEW(UIRoomInfoSlideup)

 public:
  static Ref<UIRoomInfoSlideup> Instantiate(Ref<const ILocationInfo> place);
  AppCommand OpenCommand();

  std::string_view PanelClass() const override { return "panel-controller-place"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Setup(Ref<const ILocationInfo> place);
  void Load();
  void LoadIfMissing();
  void ShowPlace();
  void ShowRoom();   // once its profile is there
  void ShowWorld();  // the same
  void ShowButtons();
  void ShowPeople(const std::vector<RoomPrivilege>& people, bool canHaveOptions);
  RoomState State() const;
  const std::string& OwnId() const;  // of the room, also in a world

  void Enter();
  void OpenOwner();
  void ShowOptions();
  void Do(RoomOption option);
  void Edit();
  void ToggleFavorite();
  void Run(std::function<Task<>()> action, LocalizedString toast);
  Task<> AskAndRenew();
  void TellGone();  // the servers know the world, but not the room
  Task<> AskAndCancel();
  Task<> AskAndDelete();
  Task<> AskAndPickUp(bool isAll);

  BIND(UIImage, _roomImage);
  BIND(UIBottomDrawer, _drawer);
  BIND(UIScrollView, _scrollView);
  BIND(UIActiveFriendsIndicator, _friends);
  BIND(UILabel, _roomName);
  BIND(UILabel, _roomOwner);
  BIND(UILabel, _avatarCount);
  BIND(Engine::VisualElement, _spectators);
  BIND(UILabel, _spectatorCount);
  BIND(UITranslatableLabel, _description);
  BIND(UILabel, _categoryBadgeLabel);
  BIND(UILabel, _dateBadgeLabel);
  BIND(UILabel, _expirationDateBadgeLabel);
  BIND(UILabel, _languageBadgeLabel);
  BIND(UILabel, _moderatorsLabel);
  BIND(Engine::VisualElement, _usersContainer);
  BIND(Engine::VisualElement, _failed);
  BIND(UIButton, _retry);
  BIND(Engine::VisualElement, _closeButton);
  BIND(Engine::VisualElement, _starButton);
  BIND(Engine::VisualElement, _shareButton);
  BIND(Engine::VisualElement, _reportButton);
  BIND(Engine::VisualElement, _optionsButton);
  BIND(Engine::VisualElement, _bottomContainer);
  BIND(UIButton, _enterRoomButton);
  BIND(UIButton, _editButton);

  Ref<const ILocationInfo> _place;  // one of the two that follow
  Ref<const RoomInfo> _room;
  Ref<WorldInfo> _world;
  Ref<RoomProfile> _roomProfile;
  Ref<WorldProfile> _worldProfile;
  Newest _loading;
  Countdown _expiration;
  bool _shouldUpdateDirectory = false;
  std::vector<Connection> _listening;
};

Task<bool> ConfirmCancelSubscription(const WorldInfo& room);

}  // namespace Vaziza::UI
