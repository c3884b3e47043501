/*
 * Declares the row of friends and the cell it is made of. The list needs a call of Refresh before
 * it shows anybody.
 */
#pragma once
#include "social/UserStatus.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;
class UIUserThumbnail;

// The friends of the user side by side, after a way to find more.
class UIFriendsList : public UIView {
  VIEW(UIFriendsList)

 public:
  std::function<void(const Ref<User>&)> OnUserClicked;
  void Refresh();
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _addFriends);
  BIND(UICollectionCells, _friends);
  // None until the first Refresh, which is how Refresh tells making it from reloading it.
  Ref<UICollectionPagedProvider> _provider;
};

class UIFriendCell : public UIRecyclableCell {
  VIEW(UIFriendCell)

 public:
  void Show(const Ref<User>& user);
  std::function<void(const Ref<User>&)> OnPress;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  // Null until Show; OnPress gets whatever is here at the press.
  Ref<User> _user;
};

}  // namespace Vaziza::UI
