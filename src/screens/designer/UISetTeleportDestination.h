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
  OnDestinationSet _onDestinationSet;
};

class UISetTeleportDestination : public UINavigationView {
  VIEW(UISetTeleportDestination)

 public:
  static Ref<UISetTeleportDestination> Instantiate(const RoomInfo& room,
                                                   UISetTeleportDestinationRoom::OnDestinationSet onDestinationSet);

 private:
  BIND(UICollectionCells, _teleports);
};

// A room, or a teleporter in one.
class UISetTeleportDestinationCell : public UIView {
  VIEW(UISetTeleportDestinationCell)

 public:
  void Show(const RoomInfo& room);
  void Show(const fbs::furniture::FurnitureEntity& teleport);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(UILabel, _details);
  BIND(VisualElement, _home);
};

}  // namespace UI

}  // namespace Vaziza
