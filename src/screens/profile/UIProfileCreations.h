#pragma once
#include "social/Creations.h"
#include "ui/UIView.h"

namespace Vaziza {
class ILocationInfo;
class User;
}

namespace Vaziza::UI {

class UIButton;
class UIEmptyState;

// What somebody has made: clothes, worlds and rooms. What is pinned stands first.
class UIProfileCreations : public UIView {
  VIEW(UIProfileCreations)

 public:
  static Ref<UIProfileCreations> Instantiate(const Ref<User>& user);
  void Reset() override { Load(); }

 protected:
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  using Places = std::vector<Ref<ILocationInfo>>;

  void Load();
  void Show();
  void AddHeading(std::string title, std::function<void()> onSeeAll);  // none: that is all
  void AddItems(const UserDesignedItems& items);
  Ref<VisualElement> AddStrip();  // for what is swiped through
  void AddWorlds(const WorldSection& worlds);
  void AddRooms(std::string title, Places rooms, std::function<void()> onSeeAll);
  std::function<void()> OwnerMenuOf(const Ref<ILocationInfo>& place, const Ref<VisualElement>& origin);

  BIND(VisualElement, _content);
  BIND(UIEmptyState, _empty);
  BIND(UIButton, _createRoomButton);
  Ref<User> _user;
  std::vector<Connection> _listening;
  std::optional<UserCreations> _creations;
};

}  // namespace Vaziza::UI
