/*
 * Declares the two pages for choosing a teleporter's destination and the cells of their lists; the
 * callback type of the first page is also what the second one takes.
 */
#pragma once
#include "ui/pages/UINavigationView.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza {

class RoomInfo;

namespace UI {

class UICollectionCells;
class UIImage;
class UILabel;

// Where a teleporter leads: first the room, then the door in it.
class UISetTeleportDestinationRoom : public UINavigationView {
  VIEW(UISetTeleportDestinationRoom)

 public:
  using OnDestinationSet = std::function<void(VirtualWorld::TeleportConfiguration)>;
  static Ref<UISetTeleportDestinationRoom> Instantiate(OnDestinationSet onDestinationSet);

 private:
  void OpenRoom(const RoomInfo& room);
  BIND(UICollectionCells, _rooms);
  // Copied into each page that OpenRoom pushes, so it can be called for more than one choice.
  OnDestinationSet _onDestinationSet;
};

class UISetTeleportDestination : public UINavigationView {
  VIEW(UISetTeleportDestination)

 public:
  // The room is read during the call alone: its name and id are copied, so the reference need not
  // outlive it.
  static Ref<UISetTeleportDestination> Instantiate(const RoomInfo& room,
                                                   UISetTeleportDestinationRoom::OnDestinationSet onDestinationSet);

 private:
  BIND(UICollectionCells, _teleports);
};

// One of the user's rooms.
class UISetTeleportDestinationRoomCell : public UIView {
  VIEW(UISetTeleportDestinationRoomCell)

 public:
  void Show(const RoomInfo& room);

 private:
  BIND(UIImage, _location);
  BIND(UILabel, _name);
  // Shows how many people are in the room.
  BIND(UILabel, _owner);
  BIND(VisualElement, _home);
};

// A teleporter in it.
class UISetTeleportDestinationCell : public UIView {
  VIEW(UISetTeleportDestinationCell)

 public:
  // Fills in the position immediately; name and image follow once the descriptor has loaded.
  void Show(const fbs::furniture::FurnitureEntity& teleport);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(UILabel, _details);
};

}  // namespace UI

}  // namespace Vaziza
