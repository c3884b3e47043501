/*
 * Draws the machine with the picture of its furniture in the current room, and the user who filled
 * it. Show may be called for each new version: the user is loaded again, the furniture only until
 * it has once been found.
 */
#include "screens/gacha/grab/UIUserGrabStage.h"

#include "shop/UserGrab.h"
#include "social/User.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/images/UIUserThumbnail.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserGrabStage, UIView)

void UIUserGrabStage::Show(const UserGrab& grab, const std::string& entityId) {
  if (grab.User) _userThumbnail->Load(grab.User);
  // A machine missing from the room leaves _shown empty, so a later call looks for it again.
  if (!_shown.empty()) return;
  auto* room = VirtualWorld::Room::Current();
  const auto* machine =
      room ? room->Entities().TryGet<VirtualWorld::Furniture>(ObjectId::FromText(entityId)) : nullptr;
  _machine->SetDisplay(machine != nullptr);  // links lead here from anywhere
  if (!machine) return;
  _shown = machine->Descriptor().Id;
  _machine->Load(std::make_shared<FurnitureImageProvider>(
      _shown, VirtualWorld::FurniturePicture{.State = machine->State() ? machine->State()->Name : ""}));
}

}  // namespace Vaziza::UI
