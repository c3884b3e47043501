#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// One of them, who has turned away. It shows one user after another.
class UIExampleCell : public UIRecyclableCell {
  VIEW(UIExampleCell)

 public:
  void Show(const Ref<User>& user, std::function<void()> unblock);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(Engine::VisualElement, _unblock);
  std::function<void()> _onUnblock;
};

// What is there before anybody is known
class UIExampleSkeletonCell : public UIRecyclableCell {
  VIEW(UIExampleSkeletonCell)
};

}  // namespace Vaziza::UI
