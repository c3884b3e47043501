#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class RoomChannel;
}

namespace Vaziza::UI {

class PeoplePicker;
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
  void AddUsers();

  BIND(UITextField, _searchText);
  BIND(UICollectionCells, _userCells);
  BIND(UIButton, _addButton);
  Ref<RoomChannel> _channel;
  Ref<PeoplePicker> _people;
};

}  // namespace Vaziza::UI
