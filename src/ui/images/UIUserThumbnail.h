#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class User;
struct Crew;
struct UserStatus;
enum class UserFigure : int32_t;

namespace UI {

class UIImage;

// A cell that shows a user.
template <class T>
class IUserCell {
 public:
  virtual ~IUserCell() = default;
  virtual void BindUser(const Ref<T>& user) = 0;
};

// A picture of a user, a crew, or up to four users. A tap on it goes to the owner's action; without one it is for what
// lies around. A single user may also stand there: the element's lower edge is the ground, or what somebody leans on.
//
//   <UIUserThumbnail name="_who" figure="Waving"/>
class UIUserThumbnail : public UIView, public IUserCell<User> {
  VIEW(UIUserThumbnail)

 public:
  static Ref<UIUserThumbnail> Instantiate();

  void Load(const Ref<User>& user, fbs::geometry::IsoDirection direction = fbs::geometry::IsoDirection::FrontRight,
            bool lowPriority = false);
  void Load(const std::string& userId);  // looks the user up first
  void Load(const Ref<const Crew>& crew);
  void Load(std::span<const Ref<User>> users);
  void BindUser(const Ref<User>& user) override { Load(user); }
  void SetFigure(UserFigure figure);  // of a single user, also the one who is there
  void LoadIcon(std::string_view className);  // in place of a picture
  void Unload();

  void SetUserClickListener(std::function<void(const Ref<User>&)> action);
  void SetCrewClickListener(std::function<void(const Ref<const Crew>&)> action);

  void SetBadge(fbs::user::ActivityType activity);
  void ClearBadge();
  bool ShowOnlineIndicator() const { return _showOnlineIndicator; }
  void SetShowOnlineIndicator(bool show);

 protected:
  void OnCreated() override;
  void OnDispose() override;

 private:
  enum class ImageType { None, User, Crew, Group };

  void SetType(ImageType type);
  void LoadUserImage();
  void UpdateOnlineIndicator();
  void ShowWhetherActive();
  void OnPress();
  void UpdatePicking();

  ImageType _imageType = ImageType::None;
  UserFigure _figure{};
  fbs::geometry::IsoDirection _direction = fbs::geometry::IsoDirection::FrontRight;
  bool _lowPriority = false;
  Ref<VisualElement> _imageContainer, _badge, _onlineIndicator;
  Ref<UIImage> _image;
  Ref<User> _user;
  Ref<const Crew> _crew;
  std::string _shownClass, _userBeingLoaded;
  int _changes = 0;  // who is looked up is shown only if nothing else was meanwhile
  bool _showOnlineIndicator = true;
  std::function<void(const Ref<User>&)> _userClickAction;
  std::function<void(const Ref<const Crew>&)> _crewClickAction;
  Connection _userUpdates;
};

}  // namespace UI

}  // namespace Vaziza
