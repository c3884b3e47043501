#pragma once

namespace Vaziza {
class RoomProfile;
struct WorldProfile;
}  // namespace Vaziza

namespace Vaziza::UI {

// What somebody may do with a room, or with somebody's room in a world.
enum class RoomOption {
  Edit, Favorite, Share, MakeHome, PickUpAllFurniture, PickUpMyFurniture, Report, Delete, CancelSubscription,
  RenewSubscription, ShowWorld,
};

struct RoomState {
  bool IsOwnedRoom = false;  // in a world; the others stand for themselves
  bool IsManaged = false;    // of those
  bool IsOwner = false, IsStaff = false, IsInside = false;  // who looks at it
  bool IsFavorited = false, IsHome = false, IsOfCrew = false, IsEventRoom = false, IsPublicRoom = false;
  bool CanEdit = false, CanDelete = false;
  bool HasPrice = false, WillAutoRenew = false;

  static RoomState Of(const RoomProfile& room);
  static RoomState Of(const WorldProfile& world);  // with its owned room

  std::vector<std::vector<RoomOption>> Options() const;  // for a menu, in groups
  bool ShowsEditButton() const { return CanEdit && IsOwner; }
  bool ShowsEnterButton() const { return !IsInside; }
  bool ShowsReportButton() const { return !IsOwner && IsInside && !IsOwnedRoom; }
  bool ShowsStarButton() const { return !IsOwner && IsInside; }
};

}  // namespace Vaziza::UI
