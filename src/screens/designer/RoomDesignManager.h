#pragma once
#include "core/OpenModule.h"
#include "net/Changes.h"
#include "rooms/IRoomDesignerManager.h"

namespace Vaziza {

class AudioShader;
namespace VirtualWorld {
class RoomDesign;
}

class RoomDesignManager final : public OpenModuleOf<RoomDesignManager, IRoomDesignerManager> {
 public:
  Task<Ref<UI::UIView>> InstantiateAsync(VirtualWorld::Room2D& room) override;
  Task<bool> MayLeaveForAsync(RoomAddress address, Ref<UI::UIView> designer) override;
  Task<RoomAddress> CreateRoomAsync(const RoomProfile& profile, std::string thumbnailFileKey,
                                    std::string imageFileKey) override;
  // Whoever leaves meanwhile finds in the inventory only what the servers have not put into the room.
  Task<> SaveAsync(std::shared_ptr<VirtualWorld::RoomDesign> design);

  Ref<AudioShader> selectFurnitureSound, placeFurnitureSound, moveFurnitureSound;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  Changes _changes;
  std::map<std::string, Clock::Utc> _unanswered;  // since when rooms of these names may be there
};

}  // namespace Vaziza
