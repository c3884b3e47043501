#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

class RoomProfile;
struct RoomAddress;

namespace UI {
class UIView;
}
namespace VirtualWorld {
class Room2D;
}

// Where rooms are made and furnished.
class IRoomDesignerManager {
 public:
  virtual ~IRoomDesignerManager() = default;
  // The designer, once it has a copy of the room. It leaves by the command ExitEditor, when it wants to be disposed.
  virtual Task<Ref<UI::UIView>> InstantiateAsync(VirtualWorld::Room2D& room) = 0;
  // Before the user goes to that room: asks what becomes of changes that aren't saved. False: they stay.
  virtual Task<bool> MayLeaveForAsync(RoomAddress address, Ref<UI::UIView> designer) = 0;
  // A new room of the user's. The keys are those of pictures that were uploaded; empty: none.
  virtual Task<RoomAddress> CreateRoomAsync(const RoomProfile& profile, std::string thumbnailFileKey,
                                            std::string imageFileKey) = 0;
};

}  // namespace Vaziza
