#pragma once
#include "commands/AppCommand.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class RoomProfile;
struct Crew;
struct WorldProfile;
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UIHint;
class UIRoomBasicSettings;

// A page around the form for rooms, with the button that takes it over. Nothing changes before.
class RoomSettingsPage : public UINavigationView, public IPanelConfigurator {
 public:
  AppCommand OpenCommand();
  std::string_view PanelClass() const override { return "panel-controller-place"; }

 protected:
  void Bind() override;
  void UpdateButton();
  virtual Task<> SaveAsync() = 0;  // the page closes afterwards

  BIND(UIRoomBasicSettings, _basicSettings);
  BIND(Engine::VisualElement, _closeButton);
  BIND(Engine::VisualElement, _saveButton);
  Ref<RoomProfile> _roomProfile;
  Ref<WorldProfile> _world;  // for somebody's room in it
  bool _canSaveUnchanged = false, _isChanged = false;

 private:
  void Save();
  void PlacePicture();
};

// For a room that is there.
class UIRoomSettings : public RoomSettingsPage {
  VIEW(UIRoomSettings)

 public:
  static Ref<UIRoomSettings> Instantiate(const RoomProfile& room);
  static Ref<UIRoomSettings> Instantiate(const Ref<WorldProfile>& ownedRoom);

 protected:
  Task<> SaveAsync() override;
};

// For one that is to be made. Afterwards the user is in it.
class UICreateRoom : public RoomSettingsPage {
  VIEW(UICreateRoom)

 public:
  static Ref<UICreateRoom> Instantiate(Ref<const Crew> crew = nullptr);  // whose room it will be
  static Ref<UICreateRoom> InstantiateForOwnedRoom(const Ref<WorldProfile>& world);

 protected:
  Task<> SaveAsync() override;

 private:
  Task<> CreateOwnedRoomAsync();

  BIND(UIHint, _hint);
  BIND(Engine::VisualElement, _price);
  BIND(UICurrency, _createRoomPrice);
};

// What it means to have a room by the month, before the first one.
class UICreateOwnedRoomInfo : public UIView {
  VIEW(UICreateOwnedRoomInfo)

 public:
  static Ref<UICreateOwnedRoomInfo> Instantiate(std::function<void()> getStarted = nullptr);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UIButton, _getStartedButton);
};

}  // namespace Vaziza::UI
