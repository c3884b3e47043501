#pragma once
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza {

// What the files of a scene say of the place as a whole: "WorldScene" there.
class WorldSettings final : public Engine::Component {
 public:
  struct Agent : Engine::NavAgentType {  // somebody for whom there is ground to walk on
    void ReadFields(Engine::DataReader& fields) { FIELDS(id, radius, height, stepHeight, maxSlope, dropHeight, jumpDistance); }
  };
  std::vector<Agent> agents;
  std::vector<std::string> loadingScreens;  // pictures in the same bundle, one for each scene, as the manifest has them
  bool highQualityAvatars = false;
  float proximityChatMinVolumeDistance = -1, proximityChatMaxVolumeDistance = -1;  // less than 0: as usual

 protected:
  void OnCreated() override;
  void ReadFields(Engine::ComponentFields& fields) override;
};

}  // namespace Vaziza
