#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {
class RoomChannel;
class User;
}

namespace Vaziza::UI {

class UIScrollView;
class UISettingToggle;

// Who may speak: everybody, or those who are invited, and perhaps the owner's friends.
class UIRoomInfoChannelAccess : public UIView {
  VIEW(UIRoomInfoChannelAccess)

 public:
  static void Open(Ref<RoomChannel> channel);
  static Ref<UIRoomInfoChannelAccess> Instantiate(Ref<RoomChannel> channel);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  using UIView::Instantiate;
  void SetUp(Ref<RoomChannel> channel);
  void ShowPolicy();
  void ShowPeople(const std::vector<Ref<User>>& people);
  void AskToSetPrivate(bool isPrivate);
  Task<> SendPermissions();  // as the switches stand

  BIND(UISettingToggle, _privateChannel);
  BIND(UISettingToggle, _friendsToggle);
  BIND(UIScrollView, _scroll);
  BIND(VisualElement, _invitedCells);
  BIND(VisualElement, _inviteUserCell);
  Ref<RoomChannel> _channel;
  Newest _loading;
};

}  // namespace Vaziza::UI
