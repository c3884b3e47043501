/*
 * A view around one user thumbnail, made ready for use by its factory; reacting to presses is
 * optional.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UIUserThumbnail;

// Somebody on a lit tile.
class UIUserStand : public UIView {
  VIEW(UIUserStand)

 public:
  static Ref<UIUserStand> Instantiate(const Ref<User>& user, std::function<void(const Ref<User>& user)> onPress = {});

 private:
  BIND(UIUserThumbnail, _figure);
};

}  // namespace Vaziza::UI
