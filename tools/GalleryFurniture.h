#pragma once
#include "avatar/IsoDirections.h"
#include "engine/Handle.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Engine {
class Image;
}
namespace VirtualWorld {
class Room2D;
}

namespace UI {

// Shows furniture as the client draws it, with the content that was built beside this program:
//
//   preview GalleryFurniture piece=sofa state=plum turn=front-left
//   preview GalleryFurniture room=corner-cafe
class GalleryFurniture final : public UIView {
  VIEW(GalleryFurniture)

 public:
  void SetPiece(const std::string& id) { _piece = id; }  // of art/furniture/pieces
  void SetState(const std::string& name) { _state = name; }
  void SetTurn(const std::string& direction);
  void SetRoom(const std::string& name) { _roomName = name; }  // of art/furniture/rooms

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  Task<> ShowPieceAsync();
  Task<> ShowRoomAsync();
  void Frame(VirtualWorld::Room2D& room);

  BIND(Engine::Image, _picture);
  std::string _piece = "armchair", _state = "default", _roomName;
  IsoDirection _direction = IsoDirection::FrontRight;
  Engine::Handle<VirtualWorld::Room2D> _room;
};

}  // namespace UI

}  // namespace Vaziza
