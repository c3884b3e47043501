#pragma once
#include "social/User.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;

// The page with those who want to follow the user.
class UIFollowRequest : public UINavigationView {
  VIEW(UIFollowRequest)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(VisualElement, _people);
  BIND(UICollectionCells, _section);
};

void ShowWaiting(Engine::VisualElement& door,
                 std::span<const Ref<User>> users);  // the first three of them, side by side

}  // namespace Vaziza::UI
