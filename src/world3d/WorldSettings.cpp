/*
 * Carries what a scene says of the place as a whole over to the world and its simulation.
 * ReadFields fills the component, OnCreated passes the agent types to navigation, and Apply does
 * the rest when it is called with the world. Apply changes only what the scene gives: an empty
 * list, absent physics or a false switch leaves the earlier state alone.
 */
#include "world3d/WorldSettings.h"

#include "avatar/CharacterManager.h"
#include "core/Log.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"
#include "scripting/ScriptWorld.h"

namespace Vaziza {

COMPONENT_CLASS_AS(WorldSettings, "WorldScene");

void WorldSettings::ReadFields(Engine::ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(agents, layers, tags, physics, loadingScreens, highQualityAvatars, enableRealTimeLight,
         proximityChatMinVolumeDistance, proximityChatMaxVolumeDistance);
}

void WorldSettings::Physics::ReadFields(Engine::DataReader& fields) {
  // Names and variables are paired by their position, so a new field goes into the same place in
  // both lists.
  fields.Read("gravity, bounceThreshold, defaultMaxDepenetrationVelocity, sleepThreshold, defaultContactOffset, "
              "defaultSolverIterations, defaultSolverVelocityIterations, queriesHitBackfaces, queriesHitTriggers, "
              "defaultMaxAngularSpeed",
              Gravity, BounceThreshold, DefaultMaxDepenetrationVelocity, SleepThreshold, DefaultContactOffset,
              DefaultSolverIterations, DefaultSolverVelocityIterations, QueriesHitBackfaces, QueriesHitTriggers,
              DefaultMaxAngularSpeed);
}

// The client's own layers are the first nine: what these go through among each other stays.
void WorldSettings::Apply(Lua::ScriptWorld& world) const {
  constexpr int firstOfWorlds = 9, count = 32;
  auto* simulation = world.GetScene().Collisions().AsPhysics();
  if (simulation && physics) simulation->settings = *physics;
  if (!layers.empty()) world.Layers = {};
  // Every pair with a layer from 9 to 31 is reset first, or layers that the new list doesn't
  // mention would keep the rules of the scene before.
  for (int layer = firstOfWorlds; simulation && !layers.empty() && layer < count; ++layer) {
    for (int other = 0; other < count; ++other) simulation->IgnoreLayers(layer, other);
  }
  for (auto& layer : layers) {
    // A layer whose value was never read still has -1 and is refused here, before it could be used
    // as an index or a shift.
    if (layer.value < 0 || layer.value >= count) {
      Log::Warning("World.Layers: {} is no layer: {}", layer.value, layer.name);
      continue;
    }
    auto& known = world.LayerNames[size_t(layer.value)];
    // The first name a layer gets stays, across scenes too. If 12 is known as "Water" and this
    // scene says "Lake", "Lake" is added as another name for "Water".
    if (known.empty()) known = layer.name;
    world.Layers.Add(layer.name, known);
    for (int other = 0; simulation && other < count; ++other) {
      // The shift comes before the &: with a mask of 5, layers 0 and 2 are ignored and layer 1 is
      // not.
      simulation->IgnoreLayers(layer.value, other, layer.mask >> other & 1);
    }
  }
  if (!tags.empty()) world.Tags = {};
  for (auto& tag : tags) world.Tags.Add(tag.world, tag.client);
  if (enableRealTimeLight) world.GetScene().Drawing().settings.additionalLights = true;
  if (auto* characters = CharacterManager::Instance(); characters && highQualityAvatars) {
    characters->UseAvatarWorldHighRenderQuality = true;  // until the user leaves
  }
}

// Before the ground is made, which comes later in the file.
void WorldSettings::OnCreated() {
  // Only the NavAgentType part of each Agent is copied, which loses nothing, as Agent adds no
  // fields.
  if (!agents.empty()) Owner().GetScene().Navigation().agentTypes.assign(agents.begin(), agents.end());
}

}  // namespace Vaziza
