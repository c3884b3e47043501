#pragma once
#include "social/Creations.h"
#include "ui/UIView.h"

namespace Vaziza {
class ILocationInfo;
class User;
}

namespace Vaziza::UI {

class UIEmptyState;

// What somebody has made: clothes, worlds and rooms. What is pinned stands first.
class UIProfileCreations : public UIView {
  VIEW(UIProfileCreations)

 public:
  static Ref<UIProfileCreations> Instantiate(const Ref<User>& user);
  void Reset() override { Load(); }

 protected:
  void OnDisplayBegin() override;

 private:
  using Places = std::vector<Ref<ILocationInfo>>;

  void Load();
  void Show();
  void AddHeading(std::string title, std::function<void()> onSeeAll);  // none: that is all
  void AddItems(const UserDesignedItems& items);
  void AddPlaces(std::string title, Places places, std::function<void()> onSeeAll);

  BIND(VisualElement, _content);
  BIND(UIEmptyState, _empty);
  Ref<User> _user;
  std::optional<UserCreations> _creations;
};

}  // namespace Vaziza::UI
