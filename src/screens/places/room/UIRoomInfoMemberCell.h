#pragma once
#include "rooms/RoomProfile.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// Somebody who looks after a room, and as what.
class UIRoomInfoMemberCell : public UIView {
  VIEW(UIRoomInfoMemberCell)

 public:
  // Without an action there are no options.
  static Ref<UIRoomInfoMemberCell> Instantiate(const RoomPrivilege& member,
                                               std::function<void()> showOptions = nullptr);
  static Ref<UIRoomInfoMemberCell> InstantiateToPick(const Ref<User>& user, std::function<void(const Ref<User>&)> pick);
  static Ref<UIRoomInfoMemberCell> InstantiateForWorld(const WorldInfo& world, std::function<void()> open);

 private:
  void ShowUser(const Ref<User>& user, std::function<void(const Ref<User>&)> onTap);

  BIND(UIUserThumbnail, _userThumbnail);
  BIND(Engine::VisualElement, _world);
  BIND(UIImage, _worldThumbnail);
  BIND(UILabel, _userName);
  BIND(UILabel, _userRole);
  BIND(UIButton, _userOptions);
};

// The first line of such a list: somebody else.
class UIAddUserCell : public UIView {
  VIEW(UIAddUserCell)

 public:
  static Ref<UIAddUserCell> Instantiate(std::function<void()> add);
};

}  // namespace Vaziza::UI
