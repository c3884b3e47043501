#pragma once
#include "social/UserLists.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UILabel;
class UIUserFollowButton;
class UIUserThumbnail;

// Somebody whom the user may know, and why.
class UIFriendSuggestionCell : public UIRecyclableCell {
  VIEW(UIFriendSuggestionCell)

 public:
  void BindFriendSuggestion(const FriendSuggestion& suggestion, bool isContactNamePrimary = false);
  bool OpensMiniProfile = false;  // instead of the whole one
  std::function<void(const Ref<User>& user)> OnRemoved;  // the servers won't suggest them again
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void Open();
  void Remove();

  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(UILabel, _caption);
  BIND(UIUserFollowButton, _follow);
  BIND(VisualElement, _remove);
  Ref<User> _user;
};

}  // namespace Vaziza::UI
