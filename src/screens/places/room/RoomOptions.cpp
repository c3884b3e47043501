/*
 * Boils a room's profile, or a world's profile with its owned room, down to plain flags, and works
 * out from them which options a menu has and how they are grouped. The local user and the current
 * room are looked up only while the flags are made, so Options() depends on nothing but the flags.
 * What a source doesn't set stays false.
 */
#include "screens/places/room/RoomOptions.h"

#include "rooms/ICurrentRoom.h"
#include "rooms/RoomProfile.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldProfile.h"
#include "social/User.h"

namespace Vaziza::UI {

namespace {

// Compared by id. Without an owner or a local user the answer is no.
bool IsLocal(const Ref<User>& user) { return user && User::Local() && user->Id == User::Local()->Id; }

}  // namespace

RoomState RoomState::Of(const RoomProfile& room) {
  const auto& info = *room.RoomInfo;
  return {.IsOwner = IsLocal(info.Owner),
          .IsStaff = User::Local() && User::Local()->HasModPrivilege(),
          .IsInside = IsCurrentRoom(info.Address),
          .IsFavorited = info.IsFavorited,
          .IsHome = info.IsHome,
          .IsEventRoom = info.IsEventRoom(),
          .IsPublicRoom = info.IsPublicRoom(),
          .CanEdit = room.CanEdit,
          .CanDelete = room.CanDelete};
}

// Info and OwnedRoom must be there, as both are read unchecked.
RoomState RoomState::Of(const WorldProfile& world) {
  const auto& owned = *world.Info->OwnedRoom;
  auto address = world.Info->Address;
  // Set on a copy, so the world keeps its own address. IsInside then asks about this very
  // instance.
  address.InstanceId = owned.Id;
  const bool isOwner = IsLocal(owned.Owner);
  // IsManagedRoom() comes first in the conditions, so ManagedRoom is read only for managed rooms.
  return {.IsOwnedRoom = true,
          .IsManaged = world.Info->IsManagedRoom(),
          .IsOwner = isOwner,
          .IsInside = IsCurrentRoom(address),
          .IsFavorited = owned.IsFavorited,
          .IsHome = world.Info->IsManagedRoom() && owned.ManagedRoom->IsHome,
          .IsOfCrew = world.Info->IsManagedRoom() && owned.ManagedRoom->OwnerCrew,
          .CanEdit = isOwner,
          .CanDelete = isOwner,
          .HasPrice = world.OwnedRoomPrice > 0,
          .WillAutoRenew = owned.WillAutoRenew};
}

std::vector<std::vector<RoomOption>> RoomState::Options() const {
  using enum RoomOption;
  std::vector<std::vector<RoomOption>> groups;
  auto add = [&](std::initializer_list<std::pair<RoomOption, bool>> options) {
    std::vector<RoomOption> group;
    for (auto& [option, isThere] : options) {
      if (isThere) group.push_back(option);
    }
    // A group with nothing in it is dropped, so the menu gets no empty section.
    if (!group.empty()) groups.push_back(std::move(group));
  };
  if (!IsOwnedRoom) {
    add({{Edit, IsStaff || CanEdit || IsOwner},
         {Favorite, !IsEventRoom},
         {Share, true},
         {MakeHome, IsOwner && !IsHome}});
    add({{PickUpAllFurniture, IsOwner}, {PickUpMyFurniture, true}});
    add({{Report, !IsOwner && !IsPublicRoom}});
    add({{Delete, CanDelete}});
    return groups;
  }
  add({{Edit, IsOwner}, {Share, true}, {MakeHome, IsOwner && IsManaged && !IsHome && !IsOfCrew}, {Favorite, true}});
  add({{PickUpAllFurniture, IsManaged && IsOwner}, {PickUpMyFurniture, IsManaged}});
  // WillAutoRenew decides between cancelling and renewing, so they never appear together; without
  // a price there is neither.
  add({{Delete, IsOwner}, {CancelSubscription, IsOwner && HasPrice && WillAutoRenew}});
  add({{RenewSubscription, IsOwner && HasPrice && !WillAutoRenew}});
  add({{ShowWorld, true}});
  return groups;
}

}  // namespace Vaziza::UI
