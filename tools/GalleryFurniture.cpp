/*
 * Draws one piece of furniture or a whole room into a picture. The attributes only store their
 * values, and Bind then decides by the room's name which of the two is loaded. A piece becomes a
 * still texture, while a room is entered, drawn live into the picture and disposed with the view.
 */
#include "GalleryFurniture.h"

#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "loopback/server/LocalContent.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/FurnitureManager.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryFurniture, UIView, {"piece", &GalleryFurniture::SetPiece}, {"state", &GalleryFurniture::SetState},
           {"turn", &GalleryFurniture::SetTurn}, {"room", &GalleryFurniture::SetRoom})

void GalleryFurniture::SetTurn(const std::string& direction) {
  constexpr std::pair<std::string_view, IsoDirection> names[] = {{"front-right", IsoDirection::FrontRight},
                                                                 {"front-left", IsoDirection::FrontLeft},
                                                                 {"back-right", IsoDirection::BackRight},
                                                                 {"back-left", IsoDirection::BackLeft}};
  const auto found = std::ranges::find(names, direction, &std::pair<std::string_view, IsoDirection>::first);
  // A mistyped direction is an error, so that nobody takes the default view for the one they asked
  // for.
  if (found == std::end(names)) throw Error(fmt::format("there is no direction '{}'", direction));
  _direction = found->second;
}

void GalleryFurniture::Bind() {
  // A room's name wins: piece, state and turn are then ignored.
  RunAsync([this](Ref<AsyncContext>) { return _roomName.empty() ? ShowPieceAsync() : ShowRoomAsync(); },
           {.modal = false});
}

void GalleryFurniture::OnDispose() {
  if (_room) _room->Dispose();
}

Task<> GalleryFurniture::ShowPieceAsync() {
  const auto descriptor = Loopback::LocalContent::Current()->ReadFurniture(_piece);
  auto& furniture = Module::Get<VirtualWorld::FurnitureManager>();
  const auto image = co_await furniture.LoadImageAsync(descriptor, {.State = _state, .Direction = _direction});
  _picture->SetTexture(image->Texture());
}

Task<> GalleryFurniture::ShowRoomAsync() {
  _room = co_await Loopback::LocalContent::Current()->EnterAsync(_roomName);
  _room->SetRenderTarget(_picture.Get());
  Frame(*_room);
}

// As large as the room fits, with some air around.
void GalleryFurniture::Frame(VirtualWorld::Room2D& room) {
  const Quaternion view = room.Camera()->Owner().Rotation();
  const Vector3 right = view * Vector3{1, 0, 0}, up = view * Vector3{0, 1, 0};
  const float width = float(room.Layout->Size().x), depth = float(room.Layout->Size().y);
  constexpr float wall = 3, edge = 0.3f, air = 1.08f;
  Bounds seen;
  // Corners are measured along the camera's right and up, so the bounds are those of the picture
  // and not of the floor. The raised corner makes room for the walls.
  for (const Vector3 corner : {Vector3{0, -edge, 0}, {width, 0, 0}, {0, 0, depth}, {width, wall, depth}}) {
    seen.Encapsulate(Vector3{Dot(corner, right), Dot(corner, up), 0});
  }
  const auto& layout = _picture->Layout();
  auto pose = room.AvatarCamera->SaveState();
  pose.Target = room.Owner().Position() + right * seen.center.x + up * seen.center.y;
  // Zoom is a height, so the width is converted by the picture's shape: 6 wide and 2 high in a
  // picture of 400 by 200 needs 3, and 3.24 with the air. The picture must have its layout by now.
  pose.Zoom = std::max(seen.Size().y, seen.Size().x * layout.height / layout.width) * air;
  room.AvatarCamera->BlendTo(pose, 0);
}

}  // namespace Vaziza::UI
