/*
 * Keeps the path of an agent and answers questions about it. SetDestination finds a path and hands
 * it to SetPath; from then on _corner is the index of the corner being walked to, and the distance
 * left, the steering target and the sampled positions all count from it. While _link holds a
 * crossing, the link counts the agent in its _crossing, so whatever ends a crossing here empties
 * _link and lowers that count together.
 */
#include "engine/navigation/NavMeshAgent.h"

#include "engine/navigation/NavMeshLink.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(NavMeshAgent);

NavigationWorld& NavMeshAgent::World() const { return Owner().GetScene().Navigation(); }

void NavMeshAgent::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(speed, acceleration, angularSpeed, stoppingDistance, radius, height, baseOffset, autoBraking, autoRepath,
         autoTraverseOffMeshLink, isStopped, updatePosition, updateRotation, updateUpAxis, areaMask, avoidancePriority,
         agentTypeID);
  fields.Keep(_areaCosts);
}

float NavMeshAgent::AreaCost(int area) const {
  auto found = _areaCosts.find(area);
  return found == _areaCosts.end() ? World().AreaCost(area) : found->second;
}

void NavMeshAgent::SetAreaCost(int area, float cost) {
  if (area < 0 || area > 31) throw Error("there are 32 areas");
  // A cost that isn't finite is ignored without an error, and one below 1 is raised: 0.2 is kept
  // as 1.
  if (std::isfinite(cost)) _areaCosts[area] = std::max(cost, 1.0f);
}

bool NavMeshAgent::SetDestination(Vector3 target) {
  auto path = CalculatePath(target);
  if (path.status == NavMeshPathStatus::PathInvalid) return false;
  SetPath(path);
  // Comes after SetPath, which has put the last corner there; that can lie elsewhere than the
  // target if the path doesn't reach it.
  _destination = target;
  return true;
}

bool NavMeshAgent::SetPath(const NavMeshPath& path) {
  if (!_isOnNavMesh || path.corners.empty() || path.status == NavMeshPathStatus::PathInvalid) return false;
  _path = path;
  // Corner 0 is the beginning of the path, so walking aims at corner 1, unless there is no other
  // corner or a link is entered for 0.
  _corner = path.corners.size() > 1 && !path.links.contains(0) ? 1 : 0;
  _destination = path.corners.back();
  _groundVersion = World().Version();
  return true;
}

void NavMeshAgent::ResetPath() {
  if (auto link = std::exchange(_link, {}); link && link->link) --link->link->_crossing;
  _path = {};
  _corner = 0;
  _desiredVelocity = {};
}

// Compares numbers and nothing else: a change far from the path makes it stale, too.
bool NavMeshAgent::IsPathStale() const { return HasPath() && _groundVersion != World().Version(); }

float NavMeshAgent::RemainingDistance() const {
  if (!HasPath()) return 0;
  Vector3 last = _nextPosition;
  float length = 0;
  // The step moves i on after the body has used it. With 3 m to the next corner and 4 m from there
  // to the last, this gives 7.
  for (size_t i = _corner; i < _path.corners.size(); last = _path.corners[i++])
    length += Length(_path.corners[i] - last);
  return length;
}

Vector3 NavMeshAgent::SteeringTarget() const { return HasPath() ? _path.corners[_corner] : _nextPosition; }
Vector3 NavMeshAgent::PathEndPosition() const { return HasPath() ? _path.corners.back() : _nextPosition; }

void NavMeshAgent::SetVelocity(Vector3 velocity) {
  if (!std::isfinite(Dot(velocity, velocity))) return;
  _velocity = velocity;
  _isSteered = true;
}

void NavMeshAgent::SetNextPosition(Vector3 position) { Move(position - _nextPosition); }

void NavMeshAgent::ActivateCurrentOffMeshLink(bool activated) {
  if (_link && _link->link) _link->link->SetActivated(activated);
}

void NavMeshAgent::CompleteOffMeshLink() {
  // Emptied first, so that a second call returns at once and ResetPath below can't lower the count
  // again.
  const auto crossed = std::exchange(_link, {});
  if (!crossed) return;
  if (crossed->link) --crossed->link->_crossing;
  if (!StandAt(crossed->to)) return ResetPath();
  _corner = std::min(_corner + 1, _path.corners.size() - 1);
}

void NavMeshAgent::Turn(Vector3 direction, float seconds) {
  direction.y = 0;
  if (Normalized(direction) == Vector3()) return;
  const auto wanted = Quaternion::LookRotation(Normalized(direction)), now = Owner().Rotation();
  // The absolute value is there because q and -q are the same rotation; the minimum keeps a dot
  // product rounded above 1 from making acos NaN.
  const float angle = 2 * std::acos(std::min(1.0f, std::abs(Dot(wanted, now)))) / DegreesToRadians;
  const float step = angularSpeed * seconds;
  // For 90 degrees at 120 a second, 0.25 s allow 30, a third of the way.
  Owner().SetRotation(angle <= step ? wanted : Slerp(now, wanted, step / angle));
}

void NavMeshAgent::Place() {
  if (!updatePosition) return;
  Owner().SetPosition(_nextPosition + Vector3{0, baseOffset, 0});
  _placed = Owner().Position();
}

NavMeshHit NavMeshAgent::Raycast(Vector3 target) const {
  return World().Trace(_nextPosition, target, areaMask, agentTypeID);
}

std::optional<NavMeshHit> NavMeshAgent::FindClosestEdge() const {
  return World().FindClosestEdge(_nextPosition, areaMask, agentTypeID);
}

NavMeshHit NavMeshAgent::SamplePathPosition(uint32_t areas, float distance) const {
  NavMeshHit hit{.position = _nextPosition};
  // Goes leg by leg until the distance is used up: for 5 m over legs of 3 and 4, it traces the
  // first whole and 2 m of the second.
  for (size_t i = _corner; i < _path.corners.size() && hit.distance < distance; ++i) {
    const auto way = _path.corners[i] - hit.position;
    const float length = Length(way), step = std::min(length, distance - hit.distance);
    const auto next = length > 0 ? hit.position + way * (step / length) : hit.position;
    auto found = World().Trace(hit.position, next, areas, agentTypeID);
    found.distance = hit.distance + Length(found.position - hit.position);
    if (found.hit) return found;
    found.distance = hit.distance + step;
    found.position = next;
    hit = found;
  }
  return hit;
}

}  // namespace Vaziza::Engine
