#pragma once
#include "avatar/Look.h"
#include "social/UserProfileMode.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIBottomDrawer.h"

namespace Vaziza {

class User;
struct UserProfile;

namespace UI {

class UIButton;
class UICharacterPicker;
class UIImage;
class UILabel;
class UILiveAvatar;
class UIProfileDetails;
class UIProfilePages;
class UIUserThumbnail;

// The page about a user: the avatar on its stage, on the edge of a sheet with all that this user tells. Without
// anything said it is the local user's own, as the main screen keeps it.
class UIProfile : public UINavigationView, public IPanelConfigurator {
  VIEW(UIProfile)

 public:
  static Ref<UIProfile> Instantiate(const Ref<User>& user, UserProfileMode mode = UserProfileMode::Default);
  std::string_view PanelClass() const override { return "panel-controller-profile"; }

  void Reset() override;  // its tab was chosen again
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  // What lies below the avatar. All drawers and buttons follow from it.
  enum class Stage {
    Content,
    Menu,  // what they wear; of the local user, what can be changed
    Character,  // backgrounds and poses
  };

  void SetUser(const Ref<User>& user, bool isMainTab);
  void Refresh(bool isAwaited = false);
  void RefreshDetails();
  void Show(Ref<const UserProfile> profile, bool isAwaited);
  void ShowCharacter();  // as it is, or as it would be
  void OpenPicker();
  void ChangeCharacter();
  void SaveCharacter();
  void Go(Stage stage);
  void GoBack();
  bool IsRoot();
  UIBottomDrawer& DrawerOf(Stage stage) const;
  void OnDrawerChanged(Stage stage, DrawerStateChange change);
  void FitDrawer(Stage stage);
  void PlaceAvatar();
  void PlaceCreatePost();
  void UpdateTopBar();
  void UpdateSizes();
  void FollowWindow();
  void OnWheel(Engine::WheelEvent& event);
  void OnKey(Engine::KeyDownEvent& event);
  bool MoveSheet(float way);  // up, if there is more below
  void ShowMore();
  void EditProfile();

  BIND(UIImage, _background);
  BIND(UIBottomDrawer, _profileDrawer);
  BIND(UIProfileDetails, _details);
  BIND(UIProfilePages, _pages);
  BIND(UIBottomDrawer, _menuDrawer);
  BIND(UIBottomDrawer, _characterDrawer);
  BIND(Engine::VisualElement, _avatarContainer);
  BIND(UILiveAvatar, _avatar);
  BIND(Engine::VisualElement, _figure);
  BIND(Engine::VisualElement, _profileButtons);
  BIND(Engine::VisualElement, _back);
  BIND(Engine::VisualElement, _collapse);
  BIND(Engine::VisualElement, _hamburgerButton);
  BIND(Engine::VisualElement, _phone);
  BIND(Engine::VisualElement, _more);
  BIND(Engine::VisualElement, _rotate);
  BIND(UIButton, _save);
  BIND(Engine::VisualElement, _expandedTopBar);
  BIND(Engine::VisualElement, _expandedBack);
  BIND(UIUserThumbnail, _expandedPortrait);
  BIND(UILabel, _expandedNameLabel);
  BIND(Engine::VisualElement, _expandedMore);
  BIND(Engine::VisualElement, _createPostButton);
  Ref<User> _user;
  Ref<const UserProfile> _profile;  // none before it has come
  Ref<UIView> _failed;  // in place of a profile that did not come
  Ref<UICharacterPicker> _picker;    // while it is used
  Stage _stage = Stage::Content;
  bool _isMainTab = true, _closesWithMenu = false, _wasLandscape = false;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
