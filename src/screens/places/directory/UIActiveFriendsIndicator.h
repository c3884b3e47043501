#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;

// Which friends are in a place: the first faces, and a name or how many.
class UIActiveFriendsIndicator : public UIView {
  VIEW(UIActiveFriendsIndicator)

 public:
  void BindActiveFriends(int count, std::span<const Ref<User>> topFriends);

 private:
  BIND(Engine::VisualElement, _faces);
  BIND(UILabel, _activeFriendsLabel);
};

}  // namespace Vaziza::UI
