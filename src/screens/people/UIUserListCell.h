#pragma once
#include "social/UserStatus.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UILabel;
class UIUserFollowButton;
class UIUserThumbnail;

// A line of somebody, with what can be done about them at its end. A tap opens their profile.
class UIUserListCell : public UIRecyclableCell {
  VIEW(UIUserListCell)

 public:
  void Show(const UserStatus& status, std::function<void()> onRemove = nullptr);  // none: there is no such button
  void ShowRemoving(bool isRemoving);  // its button waits for an answer
  std::function<void(const Ref<User>& user)> OnPress;  // instead of the profile
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void Press();

  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
  BIND(UIUserFollowButton, _button);
  BIND(Engine::VisualElement, _deleteButton);
  Ref<User> _user;
  Connection _removing;
};

// Somebody who is not known yet
class UIUserSkeletonCell : public UIView {
  VIEW(UIUserSkeletonCell)
};

}  // namespace Vaziza::UI
