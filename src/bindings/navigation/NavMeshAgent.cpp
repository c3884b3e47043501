/*
 * Binds the navigation agent for scripts, mostly by naming the engine's own fields and methods.
 * Positions need care: scripts see them in the world and the agent keeps them in the scene, so
 * those members go through WorldPosition, which converts in both directions. Velocities are bound
 * directly, with no such conversion. Queries for edges, rays and path points return through Answer
 * as a found flag and a hit. Paths handed to scripts are copies, so an edited path reaches the
 * agent only when the script sets it again.
 */
#include "engine/navigation/NavMeshAgent.h"

#include "bindings/navigation/NavMesh.h"
#include "engine/navigation/NavMeshSurface.h"

namespace Vaziza::Lua {

namespace {

using Agent = Engine::NavMeshAgent;
using Engine::NavMeshPath;

// Positions that are those of the world for scripts, and those of the scene for the agent.
template <auto get>
WorldPosition InWorld(Agent& agent) { return (agent.*get)(); }

// A new member that takes or returns a position should use WorldPosition like destination and
// Warp; bound directly, it would show scripts scene positions. Assigning destination drops the
// result of SetDestination, so scripts that need to know whether it was accepted call the method.
// The area mask changes between signed and unsigned without losing bits: -1 from a script is
// stored as all bits set, and reads back as -1.
const Bound navMeshAgent = Bind<Agent, BehaviourKind>("NavMeshAgent")
    .Field<"speed", &Agent::speed>().Field<"acceleration", &Agent::acceleration>()
    .Field<"angularSpeed", &Agent::angularSpeed>().Field<"stoppingDistance", &Agent::stoppingDistance>()
    .Field<"radius", &Agent::radius>().Field<"height", &Agent::height>().Field<"baseOffset", &Agent::baseOffset>()
    .Field<"autoBraking", &Agent::autoBraking>().Field<"autoRepath", &Agent::autoRepath>()
    .Field<"autoTraverseOffMeshLink", &Agent::autoTraverseOffMeshLink>().Field<"isStopped", &Agent::isStopped>()
    .Field<"updatePosition", &Agent::updatePosition>().Field<"updateRotation", &Agent::updateRotation>()
    .Field<"updateUpAxis", &Agent::updateUpAxis>()
    .Field<"avoidancePriority", &Agent::avoidancePriority>().Field<"agentTypeID", &Agent::agentTypeID>()
    .Property<"areaMask", [](Agent& agent) { return int(agent.areaMask); },
              [](Agent& agent, int areas) { agent.areaMask = uint32_t(areas); }>()

    .Property<"destination", &InWorld<&Agent::Destination>,
              [](Agent& agent, WorldPosition target) { agent.SetDestination(target); }>()
    .Property<"nextPosition", &InWorld<&Agent::NextPosition>,
              [](Agent& agent, WorldPosition position) { agent.SetNextPosition(position); }>()
    .Getter<"pathEndPosition", &InWorld<&Agent::PathEndPosition>>()
    .Getter<"steeringTarget", &InWorld<&Agent::SteeringTarget>>()
    .Property<"velocity", &Agent::Velocity, &Agent::SetVelocity>().Getter<"desiredVelocity", &Agent::DesiredVelocity>()
    .Getter<"remainingDistance", &Agent::RemainingDistance>()
    .Getter<"hasPath", &Agent::HasPath>().Getter<"isPathStale", &Agent::IsPathStale>()
    .Getter<"isOnNavMesh", &Agent::IsOnNavMesh>().Getter<"isOnOffMeshLink", &Agent::IsOnOffMeshLink>()
    .Getter<"pathPending", [](Agent&) { return false; }>()  // paths are there at once
    .Getter<"pathStatus", [](Agent& agent) { return agent.Path().status; }>()
    .Getter<"navMeshOwner", [](Agent& agent) -> Engine::NavMeshSurface* {
      for (auto* surface : Navigation().Surfaces()) {
        // The owner is found by agent type: the first surface in the list with the agent's type is
        // returned. An agent that is off the mesh matches none, however many surfaces there are,
        // and gets null.
        if (agent.IsOnNavMesh() && surface->agentTypeID == agent.agentTypeID) return surface;
      }
      return nullptr;
    }>()
    .Property<"path", [](Agent& agent) { return std::make_shared<NavMeshPath>(agent.Path()); },
              [](Agent& agent, NavMeshPath& path) { agent.SetPath(path); }>()

    .Method<"SetDestination", [](Agent& agent, WorldPosition target) { return agent.SetDestination(target); }>()
    .Method<"SetPath", [](Agent& agent, NavMeshPath& path) { return agent.SetPath(path); }>()
    .Method<"ResetPath", &Agent::ResetPath>()
    .Method<"CalculatePath", [](Agent& agent, Vector3 target, NavMeshPath& path) {
      // Replaces the contents of the path object the script passed in, before the status is looked
      // at. Complete and partial paths both return true, so the script reads the status to tell
      // them apart. The agent's current path is set only through SetPath or the path property.
      path = agent.CalculatePath(target);
      return path.status != Engine::NavMeshPathStatus::PathInvalid;
    }>()
    .Method<"Warp", [](Agent& agent, WorldPosition position) { return agent.Warp(position); }>()
    .Method<"Move", &Agent::Move>()
    .Method<"GetAreaCost", &Agent::AreaCost>().Method<"SetAreaCost", &Agent::SetAreaCost>()
    .Method<"ActivateCurrentOffMeshLink", &Agent::ActivateCurrentOffMeshLink>()
    .Method<"CompleteOffMeshLink", &Agent::CompleteOffMeshLink>()
    .Method<"FindClosestEdge", [](Agent& agent) { return Answer(agent.FindClosestEdge()); }>()
    .Method<"Raycast", [](Agent& agent, WorldPosition target) {
      const auto hit = agent.Raycast(target);
      // The flag is taken from the hit itself, since this overload of Answer can't tell from the
      // hit alone whether something was found.
      return Answer(hit.hit, hit);
    }>()
    .Method<"SamplePathPosition", [](Agent& agent, int areas, float distance) {
      // The script gives the areas first and the distance second, the other way round from
      // NavMesh.SamplePosition.
      const auto hit = agent.SamplePathPosition(uint32_t(areas), distance);
      return Answer(hit.hit, hit);
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
