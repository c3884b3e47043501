#pragma once
#include "rooms/RoomProfile.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIScrollView;

// Who looks after a room, or after somebody's room in a world, and with what rights. Each change is made at once.
class UIRoomModerators : public UIView {
  VIEW(UIRoomModerators)

 public:
  static Ref<UIRoomModerators> Instantiate(Ref<RoomProfile> room);
  static Ref<UIRoomModerators> Instantiate(Ref<WorldInfo> ownedRoom);
  const Ref<UIScrollView>& ScrollView() const { return _container.Get(); }
  std::function<void()> OnChange;

  void ForgetCallbacks() override;

 private:
  std::vector<RoomPrivilege> Members() const;
  bool CanDesign() const;
  void Show();
  void PickUser();
  void AskForRole(const Ref<User>& user);
  void AskToRemove(const Ref<User>& user);
  void SetRoles(const Ref<User>& user, bool isDesigner, bool isModerator);

  BIND(UIScrollView, _container);
  Ref<RoomProfile> _room;  // one of the two
  Ref<WorldInfo> _ownedRoom;
};

}  // namespace Vaziza::UI
