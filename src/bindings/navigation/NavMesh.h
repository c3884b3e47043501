#pragma once
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Scene.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

inline Engine::NavigationWorld& Navigation() { return ScriptWorld::Here().GetScene().Navigation(); }

// What a query gives scripts: whether it found something, and where that is in the world.
inline std::pair<bool, Engine::NavMeshHit> Answer(bool found, Engine::NavMeshHit hit) {
  hit.position -= ScriptWorld::Here().VirtualOffset;
  return {found, hit};
}
inline std::pair<bool, Engine::NavMeshHit> Answer(const std::optional<Engine::NavMeshHit>& hit) {
  return Answer(hit.has_value(), hit.value_or(Engine::NavMeshHit()));
}

}  // namespace Vaziza::Lua
