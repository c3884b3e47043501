#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UICollectionCells;
class UITextField;

// A page on which the user looks for somebody, to be chosen with a tap.
class UISimpleUserSearch : public UINavigationView {
  VIEW(UISimpleUserSearch)

 public:
  std::function<void(const Ref<User>& user)> OnUserTap;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UITextField, _search);
  BIND(UICollectionCells, _cells);
};

Task<Ref<User>> PickUserAsync();  // with that page; none if it is closed

}  // namespace Vaziza::UI
