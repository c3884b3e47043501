/*
 * Answers questions about users and addresses by asking the live room each time, so no result
 * outlasts a change of room. TryGetPlayer is the base for most of it: it compares User pointers,
 * so a second object for the same person finds nobody. The badge functions combine what
 * BadgeInRoom finds with the user's own badge, each with its own precedence.
 */
#include "rooms/CurrentRoom.h"

#include "core/signals/RoomSignals.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

using VirtualWorld::IPlayer;
using VirtualWorld::Room;

namespace {

// What the room says; None if nothing.
UserNameBadge BadgeInRoom(const User& user) {
  auto* player = TryGetPlayer(user);
  auto* room = Room::Current();
  // A player is found only where there is a room, so testing it first keeps room from being used
  // while null.
  if (!player || room->Is3D() || user.IsBot) return UserNameBadge::None;
  if (room->IsOwner(&user)) return UserNameBadge::Owner;
  const bool moderates = user.Badge == fbs::user::UserBadge::Moderator || room->IsModerator(player);
  return moderates ? UserNameBadge::Moderator : UserNameBadge::None;
}

}  // namespace

IPlayer* TryGetPlayer(const User& user) {
  auto* room = Room::Current();
  if (!room) return nullptr;
  if (auto* self = room->LocalPlayer(); self && self->User().get() == &user) return self;  // who is asked for most
  for (auto* player : room->Players()) {
    if (player->User().get() == &user) return player;
  }
  return nullptr;
}

bool CanModerate(const User& user, const Room* room) {
  if (!room) return false;
  if (room->IsModerator(TryGetPlayer(user)) || user.HasModPrivilege()) return true;
  // Owning the room counts only for the local user here; room->CanModerate() names no user, so it
  // is asked only for them too.
  return user.IsLocal() && (room->IsOwner(&user) || room->CanModerate());
}

bool CanAccessEditor(const Room& room) { return !room.Is3D() && (room.CanDesign() || room.IsOwner(User::Local().get())); }

bool IsCurrentRoom(const RoomAddress& address) {
  const auto* current = Module::TryGet<ICurrentRoom>();
  const auto* room = current ? current->Room() : nullptr;
  if (!room || !room->Info()) return false;
  const auto& here = room->Info()->Address;
  // The code name by which the user came and the one in the room's own address can differ, so
  // either may match. Without a CodeName() the first comparison is simply false.
  const bool hasCodeName = address.IsCodeName() && (address.Value == current->CodeName() ||
                                                    (here.IsCodeName() && address.Value == here.Value));
  return (hasCodeName || address.IsSameRoom(here)) && (!address.InstanceId || address.InstanceId == here.InstanceId);
}

// Who is in somebody's room, and wants to see the world that it belongs to, isn't there yet.
bool IsInRoom(const RoomAddress& address) {
  if (!IsCurrentRoom(address)) return false;
  const auto& room = *Room::Current();
  // If the address has no instance but the room has one, they differ, and only an empty
  // OwnedRoomId() lets it pass.
  const bool isMeant = address.InstanceId == room.Info()->Address.InstanceId || room.OwnedRoomId().empty();
  return isMeant && room.LocalPlayer();
}

// The callback can run before this returns, so it must not count on the Connection that the caller
// is about to get. Both listeners and that first call share one function object, and so any state
// it holds.
Connection FollowRoom(std::function<void(Room*)> changed) {
  const auto call = std::make_shared<std::function<void(Room*)>>(std::move(changed));
  auto listening = std::make_shared<std::array<Connection, 2>>(std::array{
      Signal::AddListener<Signals::RoomLoaded>([call](auto& signal) { (*call)(signal.Room); }),
      Signal::AddListener<Signals::RoomUnloading>([call](auto&) { (*call)(nullptr); })});
  if (auto* room = Room::Current(); room && room->IsLoaded()) (*call)(room);
  return Connection([listening] { std::ranges::for_each(*listening, &Connection::Close); });
}

UserNameBadge NameBadgeOf(const User& user) {
  const auto badge = BadgeInRoom(user);
  return badge == UserNameBadge::None ? user.NameBadge() : badge;
}

UserNameBadge NonOwnerNameBadgeOf(const User& user, bool isModerator) {
  // An Owner badge from the room is passed over, leaving the user's own.
  if (isModerator || BadgeInRoom(user) == UserNameBadge::Moderator) return UserNameBadge::Moderator;
  return user.NameBadge();
}

UserNameBadge ProfileNameBadgeOf(const User& user, bool hideSubscriptionStatus) {
  const auto own = user.GetProfileNameBadge(hideSubscriptionStatus);
  // DEZuro outranks ownership, and moderating the room changes nothing here.
  return own != UserNameBadge::DEZuro && BadgeInRoom(user) == UserNameBadge::Owner ? UserNameBadge::Owner : own;
}

}  // namespace Vaziza
