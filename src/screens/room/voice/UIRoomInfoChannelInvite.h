#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class RoomChannel;
class User;
}

namespace Vaziza::UI {

class ChannelInviteProvider;
class UIButton;
class UICollectionCells;
class UITextField;

// Looks for people, any number of whom may then speak in the channel.
class UIRoomInfoChannelInvite : public UIView {
  VIEW(UIRoomInfoChannelInvite)

 public:
  static void Open(Ref<RoomChannel> channel);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  friend class ChannelInviteProvider;
  void OnUserSelected(const Ref<User>& user);
  void AddUsers();

  BIND(UITextField, _searchText);
  BIND(UICollectionCells, _userCells);
  BIND(UIButton, _addButton);
  std::set<Ref<User>> _selectedUsers;
  Ref<RoomChannel> _channel;
  Ref<ChannelInviteProvider> _provider;
};

}  // namespace Vaziza::UI
