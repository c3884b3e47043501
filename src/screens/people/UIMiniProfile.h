#pragma once
#include "commands/People.h"
#include "ui/UIView.h"

namespace Vaziza {

class User;
struct MiniProfile;
struct OpenMiniProfile;
struct UserStatus;
enum class UserProfileMode;

namespace UI {

class UIExpandableText;
class UIImage;
class UILabel;

// The card of somebody who was tapped, in a sheet: who that is, and what can be done at once.
class UIMiniProfile : public UIView {
  VIEW(UIMiniProfile)

 public:
  static Ref<UIMiniProfile> Instantiate(const OpenMiniProfile& options);
  static Ref<UIView> Open(const OpenMiniProfile& options);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SetUp(const OpenMiniProfile& options);
  void Show(Ref<const MiniProfile> profile);
  void ShowNames();
  void Close();
  void OpenProfile(UserProfileMode mode);
  void JoinTheirRoom();
  void ShowWhetherBlocked();
  void ShowVoiceActions();

  BIND(UIImage, _portrait);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
  BIND(UILabel, _roomLabel);
  BIND(UIExpandableText, _bio);
  BIND(Engine::VisualElement, _details);
  BIND(Engine::VisualElement, _close);
  BIND(Engine::VisualElement, _more);
  BIND(Engine::VisualElement, _whisper);
  BIND(Engine::VisualElement, _message);
  BIND(Engine::VisualElement, _join);
  BIND(Engine::VisualElement, _profile);
  BIND(Engine::VisualElement, _reactionsMainContainer);
  BIND(Engine::VisualElement, _reactionsGift);
  BIND(Engine::VisualElement, _reactionsTip);
  BIND(Engine::VisualElement, _avatar);
  BIND(Engine::VisualElement, _voiceActions);
  Ref<User> _user;
  Ref<const MiniProfile> _miniProfile;  // none before it has come
  bool _isInVw = false, _forceProfileInModal = false;
  bool _isAsked = false;  // to speak, a moment ago
};

// To the room where somebody is. Who is there as well stays: they would be taken out of it, and in again.
void GoWhereTheyAre(const UserStatus& status);

}  // namespace UI

}  // namespace Vaziza
