/*
 * Builds the rows for lists of people around a room. One cell layout serves a member with roles, a
 * user to pick and a world; each factory fills it, hides the parts that don't apply and binds the
 * tap. The row for adding somebody is a separate type with nothing but its action.
 */
#include "screens/places/room/UIRoomInfoMemberCell.h"

#include "commands/People.h"
#include "l10n/strings/screens/places/room.h"
#include "rooms/CurrentRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "social/User.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoMemberCell, UIView)
VIEW_CLASS(UIAddUserCell, UIView)

namespace {

// Roles are joined in a fixed order: a designer who also moderates gets both names with " & "
// between them. Without a role the text is empty, and the caller hides the label.
std::string RolesOf(const RoomPrivilege& member) {
  std::vector<std::string> roles;
  if (member.IsDesigner) roles.push_back(Strings::designer);
  if (member.IsModerator) roles.push_back(Strings::moderator);
  if (member.IsOwner) roles.push_back(Strings::owner);
  return fmt::format("{}", fmt::join(roles, " & "));
}

}  // namespace

Ref<UIRoomInfoMemberCell> UIRoomInfoMemberCell::Instantiate(const RoomPrivilege& member,
                                                            std::function<void()> showOptions) {
  auto cell = UIView::Instantiate<UIRoomInfoMemberCell>();
  const auto& user = member.User;
  cell->ShowUser(user, [](auto& user) { ScheduleCommand(RouteToUserProfile{.User = user}); });
  SetNameWithBadgeText(*cell->_userName, user->ShownName(), NonOwnerNameBadgeOf(*user, member.IsModerator));
  const std::string roles = RolesOf(member);
  cell->_userRole->SetDisplay(!roles.empty());
  cell->_userRole->SetPrelocalizedText(roles);
  // Has to be tested before the next line moves the action away. Without an action the button is
  // hidden, so the empty one can't be pressed.
  cell->_userOptions->SetDisplay(showOptions != nullptr);
  BindPress(*cell->_userOptions, std::move(showOptions));
  return cell;
}

// Here the whole row is the choice: a tap passes the user to pick, and the handle takes the place
// of the role.
Ref<UIRoomInfoMemberCell> UIRoomInfoMemberCell::InstantiateToPick(const Ref<User>& user,
                                                                  std::function<void(const Ref<User>&)> pick) {
  auto cell = UIView::Instantiate<UIRoomInfoMemberCell>();
  cell->ShowUser(user, std::move(pick));
  cell->_userName->SetEmojiPrelocalizedText(user->ShownName());
  cell->_userRole->SetPrelocalizedText(user->Handle());
  cell->_userOptions->SetDisplay(false);
  return cell;
}

void UIRoomInfoMemberCell::ShowUser(const Ref<User>& user, std::function<void(const Ref<User>&)> onTap) {
  // The press holds its own reference to the user, so the row works after the caller's list is
  // gone.
  BindPress(*this, [user, onTap = std::move(onTap)] { onTap(user); }, {.effect = PressEffect::Highlight});
  _userThumbnail->Load(user);
  _world->SetDisplay(false);
}

Ref<UIRoomInfoMemberCell> UIRoomInfoMemberCell::InstantiateForWorld(const WorldInfo& world,
                                                                    std::function<void()> open) {
  auto cell = UIView::Instantiate<UIRoomInfoMemberCell>();
  BindPress(*cell, std::move(open), {.effect = PressEffect::Highlight});
  // The reverse of ShowUser: the world's part stays visible and the user's picture is hidden.
  cell->_userThumbnail->SetDisplay(false);
  // The small icon is preferred; the full one is used if there is none.
  cell->_worldThumbnail->Load(world.ThumbnailIconUrl.empty() ? world.IconUrl : world.ThumbnailIconUrl,
                              {.resizeMode = ImageResizeMode::ScaleToFill});
  cell->_userName->SetEmojiPrelocalizedText(world.WorldName);
  cell->_userRole->SetText(Strings::world);
  cell->_userOptions->SetDisplay(false);
  return cell;
}

Ref<UIAddUserCell> UIAddUserCell::Instantiate(std::function<void()> add) {
  auto cell = UIView::Instantiate<UIAddUserCell>();
  BindPress(*cell, std::move(add));
  return cell;
}

}  // namespace Vaziza::UI
