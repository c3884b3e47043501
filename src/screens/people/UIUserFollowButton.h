#pragma once
#include "social/UserStatus.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

class UILabel;

// Says how the local user stands to somebody, and changes it. What happens to that elsewhere shows here too.
class UIUserFollowButton : public UIButton {
  ELEMENT(UIUserFollowButton)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  UIUserFollowButton();
  void BindUserStatus(const UserStatus& status, ScreenContext from = ScreenContext::None,
                      std::optional<std::string> lookId = {});
  UserFollowState FollowState() const { return _state; }

 protected:
  void OnCreated() override;

 private:
  void Show(UserFollowState state);
  void Press();

  const Ref<UILabel> _label;
  Ref<User> _user;
  UserFollowState _state = UserFollowState::None;
  std::function<void()> _press = [this] { Press(); };
  ScreenContext _from = ScreenContext::None;
  std::optional<std::string> _lookId;
  Connection _listening;
};

}  // namespace Vaziza::UI
