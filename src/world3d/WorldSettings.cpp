#include "world3d/WorldSettings.h"

#include "engine/scene/Scene.h"

namespace Vaziza {

COMPONENT_CLASS_AS(WorldSettings, "WorldScene");

void WorldSettings::ReadFields(Engine::ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(agents, loadingScreens, highQualityAvatars, proximityChatMinVolumeDistance, proximityChatMaxVolumeDistance);
}

// Before the ground is made, which comes later in the file.
void WorldSettings::OnCreated() {
  if (!agents.empty()) Owner().GetScene().Navigation().agentTypes.assign(agents.begin(), agents.end());
}

}  // namespace Vaziza
