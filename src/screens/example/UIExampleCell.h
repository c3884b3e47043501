#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// One of them, who has turned away.
class UIExampleCell : public UIView {
  VIEW(UIExampleCell)

 public:
  static Ref<UIExampleCell> Instantiate(const Ref<User>& user, std::function<void()> onUnblock);

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(Engine::VisualElement, _unblock);
};

}  // namespace Vaziza::UI
