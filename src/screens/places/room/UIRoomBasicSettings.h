#pragma once
#include "rooms/RoomProfile.h"
#include "rooms/directory/DirectoryRecords.h"
#include "screens/places/room/RoomPicture.h"
#include "ui/UIView.h"

namespace Vaziza {
struct WorldProfile;
}

namespace Vaziza::UI {

class UILabel;
class UISettingElement;
class UISettingToggle;
class UITextField;
class UITextFieldCounter;
class UIUserSuggestions;

// The form for what a room is called, how it is and who may come in. It writes into the profile that it is given; who
// keeps that saves it.
class UIRoomBasicSettings : public UIView {
  VIEW(UIRoomBasicSettings)

 public:
  struct Options {
    bool Layout = false, Category = true, Spectators = false, Privileges = false;
  };
  // With a world it is about somebody's room in there; its record has the people who look after it.
  void BindRoomProfile(Ref<RoomProfile> profile, Options options, Ref<const WorldProfile> world = nullptr);
  std::function<void()> OnChange;
  bool IsValid() const;  // the name and the description have the right length

  // Sends the picture that was picked. The keys are empty if there is none.
  struct PictureKeys {
    std::string Thumbnail{}, Image{};
  };
  Task<PictureKeys> UploadPictureAsync();

  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void ShowValues();
  void Changed();
  void PickPicture();
  void LoadCategories();
  Task<> FetchCategories();
  void OpenLayout();
  void OpenCategory();
  void OpenLanguage();
  void OpenMaxVisitors();
  void OpenAccess();
  void OpenOwnedRoomAccess();
  void OpenSpectating();
  bool CanBeDesigned() const;  // by those whom the owner names
  void OpenModerators();
  void OpenBanned();

  BIND(UIImage, _roomThumbnail);
  BIND(Engine::VisualElement, _pickPicture);
  BIND(UITextField, _nameField);
  BIND(UITextFieldCounter, _nameTextFieldCounter);
  BIND(UITextField, _descriptionField);
  BIND(UITextFieldCounter, _descriptionTextFieldCounter);
  BIND(UISettingElement, _layoutButton);
  BIND(UILabel, _layoutLabel);
  BIND(UISettingElement, _categoryButton);
  BIND(UILabel, _categoryLabel);
  BIND(UISettingElement, _languageButton);
  BIND(UILabel, _languageLabel);
  BIND(UISettingElement, _maxVisitorsButton);
  BIND(UILabel, _maxVisitorsLabel);
  BIND(UISettingElement, _accessButton);
  BIND(UILabel, _accessLabel);
  BIND(UISettingElement, _spectatingButton);
  BIND(UILabel, _spectatingLabel);
  BIND(UISettingToggle, _adultsOnly);
  BIND(UISettingElement, _moderatorsButton);
  BIND(UILabel, _moderatorsLabel);
  BIND(UISettingElement, _bannedButton);
  BIND(UILabel, _bannedLabel);

  Ref<RoomProfile> _roomProfile;
  Ref<RoomProfile> _savedProfile;  // who looks after the room changes at once, and others hear of it
  Ref<const WorldProfile> _world;  // none: the room stands for itself
  std::vector<RoomCategoriesMapping> _mappings;
  RoomPicture _picture;  // that was picked; empty: none
  Ref<UIUserSuggestions> _userSuggestions;
};

}  // namespace Vaziza::UI
