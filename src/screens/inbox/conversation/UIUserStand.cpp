/*
 * Makes a stand from its view, loads the user into the figure, and hooks up presses when a handler
 * is given.
 */
#include "screens/inbox/conversation/UIUserStand.h"

#include "ui/images/UIUserThumbnail.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserStand, UIView)

Ref<UIUserStand> UIUserStand::Instantiate(const Ref<User>& user, std::function<void(const Ref<User>& user)> onPress) {
  auto stand = UIView::Instantiate<UIUserStand>();
  stand->_figure->Load(user);
  if (onPress) stand->_figure->SetUserClickListener(std::move(onPress));
  return stand;
}

}  // namespace Vaziza::UI
