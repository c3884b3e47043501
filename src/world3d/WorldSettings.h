#pragma once
#include "engine/navigation/NavigationWorld.h"
#include "engine/physics/SerializedPhysics.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

// What the files of a scene say of the place as a whole: "WorldScene" there.
class WorldSettings final : public Engine::Component {
 public:
  struct Agent : Engine::NavAgentType {  // somebody for whom there is ground to walk on
    void ReadFields(Engine::DataReader& fields) { FIELDS(id, radius, height, stepHeight, maxSlope, dropHeight, jumpDistance); }
  };
  struct Layer {  // a name that the world has for one of the 32
    std::string name;
    int value = -1;
    uint32_t mask = 0;  // a bit for each layer through which it goes
    void ReadFields(Engine::DataReader& fields) { FIELDS(name, value, mask); }
  };
  struct Tag {  // what the client calls otherwise
    std::string world, client;
    void ReadFields(Engine::DataReader& fields) { FIELDS(world, client); }
  };
  struct Physics : Engine::SerializedPhysics {
    void ReadFields(Engine::DataReader& fields);
  };
  void Apply(Lua::ScriptWorld& world) const;

  std::vector<Agent> agents;
  std::vector<Layer> layers;  // none of these: as the scene before has it
  std::vector<Tag> tags;
  std::optional<Physics> physics;
  std::vector<std::string> loadingScreens;  // pictures in the same bundle, one for each scene, as the manifest has them
  bool highQualityAvatars = false;
  bool enableRealTimeLight = false;  // lamps shine on things that want light
  float proximityChatMinVolumeDistance = -1, proximityChatMaxVolumeDistance = -1;  // less than 0: as usual

 protected:
  void OnCreated() override;
  void ReadFields(Engine::ComponentFields& fields) override;
};

}  // namespace Vaziza
