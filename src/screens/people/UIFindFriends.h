#pragma once
#include "social/UserLists.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class FindFriendsProvider;
class UIButton;
class UICollectionCells;
class UITextField;

// People whom the user may want to follow: those whom the servers suggest, and those of the phone book, who may be
// invited if they are not there yet.
class UIFindFriends : public UINavigationView {
  VIEW(UIFindFriends)

 public:
  enum class UIFindFriendsMode { Default, Registration };
  static Ref<UIFindFriends> Instantiate(UIFindFriendsMode mode = UIFindFriendsMode::Default,
                                        bool skipContactsSync = false);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Load(bool skipContactsSync);
  Task<> CheckContacts();
  void Show(FriendSuggestionType type);
  void OpenContacts();

  BIND(UITextField, _search);
  BIND(UICollectionCells, _cells);
  BIND(VisualElement, _bottomContainer);
  BIND(UIButton, _next);
  BIND(UIButton, _done);
  UIFindFriendsMode _mode = UIFindFriendsMode::Default;
  FriendSuggestionType _type = FriendSuggestionType::Recommended;
  bool _isContactSyncEnabled = false;
  Ref<FindFriendsProvider> _provider;
  Connection _listening;
};

Ref<UIView> MakeContactsPage();  // those of the phone book who are there
void OpenGrantContactsPermission();  // where the system asks for it

}  // namespace Vaziza::UI
