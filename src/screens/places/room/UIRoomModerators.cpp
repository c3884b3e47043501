/*
 * Lists the people who have rights in a room and lets the user change them, for a room held as a
 * RoomProfile or for one in a world. The Instantiate overload decides which of _room and
 * _ownedRoom is set, and Members, CanDesign and SetRoles branch on that. Presses on the cells lead
 * to a menu, the menu to SetRoles, which sends the change, builds the list anew and then calls
 * OnChange.
 */
#include "screens/places/room/UIRoomModerators.h"

#include "l10n/strings/screens/places/room.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/room/UIRoomInfoMemberCell.h"
#include "screens/places/room/UISimpleUserSearch.h"
#include "social/User.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomModerators, UIView)

Ref<UIRoomModerators> UIRoomModerators::Instantiate(Ref<RoomProfile> room) {
  auto view = UIView::Instantiate<UIRoomModerators>();
  view->_room = std::move(room);
  view->Show();
  return view;
}

Ref<UIRoomModerators> UIRoomModerators::Instantiate(Ref<WorldInfo> ownedRoom) {
  auto view = UIView::Instantiate<UIRoomModerators>();
  view->_ownedRoom = std::move(ownedRoom);
  view->Show();
  return view;
}

std::vector<RoomPrivilege> UIRoomModerators::Members() const {
  if (_ownedRoom) return _ownedRoom->OwnedRoom->RoomPrivileges();
  auto members = _room->Privileges;
  // Works on a copy, so the profile keeps its own order. The owner comes first and the others stay
  // as they were: A, owner, B becomes owner, A, B.
  std::ranges::stable_partition(members, &RoomPrivilege::IsOwner);
  return members;
}

bool UIRoomModerators::CanDesign() const { return _room || _ownedRoom->IsManagedRoom(); }

void UIRoomModerators::Show() {
  // This runs again after each change, so the old cells must go first or everybody would be listed
  // twice.
  ClearAndDisposeChildren(*_container);
  _container->Add(UIAddUserCell::Instantiate([this] { PickUser(); }));
  for (auto& member : Members()) {
    std::function<void()> options;
    // The owner's cell gets an empty function, so nobody can remove the owner from here. The user
    // is captured by value because member lives no longer than the loop.
    if (!member.IsOwner) options = [this, user = member.User] { AskToRemove(user); };
    _container->Add(UIRoomInfoMemberCell::Instantiate(member, std::move(options)));
  }
}

void UIRoomModerators::PickUser() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    if (const auto user = co_await PickUserAsync()) AskForRole(user);
  });
}

void UIRoomModerators::AskForRole(const Ref<User>& user) {
  using enum UIGenericMenu::ButtonType;
  const auto members = Members();
  // Somebody who is not in the list yet counts as having neither role, so the menu offers to give
  // them.
  const auto found = std::ranges::find(members, user->Id, [](auto& member) { return member.User->Id; });
  const bool isDesigner = found != members.end() && found->IsDesigner;
  const bool isModerator = found != members.end() && found->IsModerator;
  UIGenericMenu::Configuration menu{.Title = user->ShownName(), .User = user};
  if (CanDesign()) {
    menu.Buttons.push_back({.Type = isDesigner ? Destructive : Primary,
                            .Text = isDesigner ? Strings::remove_designer : Strings::make_designer,
                            .Callback = WhileThere(*this, [=, this] { SetRoles(user, !isDesigner, isModerator); })});
  }
  // SetRoles takes both roles together, so each button flips its own and passes the other on
  // unchanged. For a designer who is no moderator this one sends true, true.
  menu.Buttons.push_back({.Type = isModerator ? Destructive : Primary,
                          .Text = isModerator ? Strings::remove_moderator : Strings::make_moderator,
                          .Callback = WhileThere(*this, [=, this] { SetRoles(user, isDesigner, !isModerator); })});
  menu.Buttons.push_back(UIGenericMenu::Button::Cancel());
  UIGenericMenu::Open(menu);
}

void UIRoomModerators::AskToRemove(const Ref<User>& user) {
  using enum UIGenericMenu::ButtonType;
  UIGenericMenu::Open({.Title = user->ShownName(),
                       .User = user,
                       .Buttons = {{.Type = Destructive,
                                    .Text = Strings::remove,
                                    .Callback = WhileThere(*this, [=, this] { SetRoles(user, false, false); })},
                                   UIGenericMenu::Button::Cancel()}});
}

void UIRoomModerators::SetRoles(const Ref<User>& user, bool isDesigner, bool isModerator) {
  const RoomPrivilege privilege{.User = user, .IsDesigner = isDesigner, .IsModerator = isModerator};
  RunAsync([this, privilege](Ref<AsyncContext>) -> Task<> {
    auto& rooms = *RoomProfileManager::Instance();
    if (_ownedRoom) co_await rooms.ChangeOwnedRoomPrivilegeAsync(_ownedRoom, privilege);
    else co_await rooms.ChangeRoomPrivilegeAsync(_room, privilege);
    // Reached only when the request went through; if it throws, the list stays as it was and
    // OnChange is not called.
    Show();
    if (OnChange) OnChange();
  });
}

void UIRoomModerators::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnChange = nullptr;
}

}  // namespace Vaziza::UI
