#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class BannedUsersProvider;
class UICollection;
class UICollectionCells;
class UILabel;
class UIScrollView;

// Who may not come into a room any more, with a way back. Of a world, owners may add others here.
class UIBannedUsers : public UIView {
  VIEW(UIBannedUsers)

 public:
  static Ref<UIBannedUsers> Instantiate(std::string roomId, std::string worldId);  // no world: a room by itself
  const Ref<UIScrollView>& ScrollView() const;
  std::function<void()> OnLifted;  // a ban
  void ForgetCallbacks() override;

 protected:
  void OnDisplayBegin() override;

 private:
  void Ban();

  BIND(Engine::VisualElement, _addCell);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _bannedUsers);
  std::string _roomId, _worldId;
  Ref<BannedUsersProvider> _provider;
};

class UIBannedUserCell : public UIView {
  VIEW(UIBannedUserCell)

 public:
  void BindUser(const Ref<User>& user, std::function<void()> unban);

 private:
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _userName);
  BIND(UIButton, _unbanButton);
};

}  // namespace Vaziza::UI
