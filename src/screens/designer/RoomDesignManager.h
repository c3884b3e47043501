#pragma once
#include "rooms/IRoomDesignerManager.h"

namespace Vaziza {

class AudioShader;

class RoomDesignManager final : public ModuleOf<RoomDesignManager, IRoomDesignerManager> {
 public:
  Task<Ref<UI::UIView>> InstantiateAsync(VirtualWorld::Room2D& room) override;
  Task<RoomAddress> CreateRoomAsync(const RoomProfile& profile, std::string thumbnailFileKey,
                                    std::string imageFileKey) override;

  Ref<AudioShader> selectFurnitureSound, placeFurnitureSound, moveFurnitureSound;
  void ReadFields(Engine::DataReader& fields) override;
};

}  // namespace Vaziza
