/*
 * Takes a character from place to place, by nav mesh where it has one, and keeps it on its anchor
 * while it sits or stands there. MoveInternal finds a path from where the character will next be
 * free, hangs on what should follow, and Begin puts getting up in front if it is anchored;
 * StartTask then takes over the chain. If no path is found, the running task isn't touched. While
 * it sits, _feetBelow holds how far the feet are drawn below its place, and it has to return to 0
 * before the anchor changes.
 */
#include "avatar/CharacterSkeleton.h"
#include "core/Log.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "world3d/Player.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/Character.h"
#include "world3d/characters/Tasks.h"

namespace Vaziza {

namespace {

Vector3 Flattened(Vector3 direction) { return Normalized(Vector3{direction.x, 0, direction.z}); }

// Where the path is so far from its end, along the path. None if it is shorter.
std::optional<Vector3> PointBeforeEnd(const std::vector<Vector3>& corners, float distance) {
  // Walks back from the last corner. With corners at 0, 4 and 6 on a line and a distance of 3, the
  // last leg covers 2 and the missing 1 is taken from the leg before, which gives 3. Fewer than
  // two corners give none.
  float behind = 0;
  for (size_t i = corners.size(); i-- > 1;) {
    const auto way = corners[i - 1] - corners[i];
    const float length = Length(way);
    if (behind + length >= distance) return corners[i] + Normalized(way) * (distance - behind);
    behind += length;
  }
  return std::nullopt;
}

}  // namespace

std::optional<Vector3> Character::FindClosestNavMeshPosition(Vector3 position, float radius) const {
  if (!_agent) return std::nullopt;
  // The radius makes this lenient: CheckIsOnNavMesh uses the usual 8 and so also accepts a place
  // some metres beside the mesh.
  const auto hit = Owner().GetScene().Navigation().Sample(position, radius, Engine::NavigationWorld::AllAreas, _agent->agentTypeID);
  return hit ? std::optional(hit->position) : std::nullopt;
}

Engine::NavMeshAgent* Character::Agent() const { return _agent.Get(); }
Vaziza::Anchor* Character::Anchor() const { return _anchor.Get(); }

void Character::TeleportToNearestNavMeshPosition() {
  if (!_usePathFinding) return;
  if (auto place = FindClosestNavMeshPosition(Owner().Position())) Owner().SetPosition(*place);
}

void Character::SetUsePathfinding(bool use) {
  if (use == _usePathFinding) return;
  if (use && !_agent) return Log::Error("UsePathfinding cannot be enabled without a NavMeshAgent");
  const auto place = Owner().Position();
  if (use && !CheckIsOnNavMesh(place)) {
    return Log::Warning("Character `{}` at `({:.2f}, {:.2f}, {:.2f})` enabled pathfinding but that point is not on the NavMesh.",
                        _player ? _player->Name() : "", place.x, place.y, place.z);
  }
  _usePathFinding = use;
}

Character::Path Character::FindPath(Vector3 from, Vector3 to, int32_t areas, float stopDistance, float searchDistance,
                                    bool allowPartial) const {
  if (!_usePathFinding || !_agent) return nullptr;
  const auto start = FindClosestNavMeshPosition(from);
  // The target itself may lie off the mesh, so the range counts as well: stopping 3 before it with
  // a search of 2 looks 5 metres around.
  const auto end = FindClosestNavMeshPosition(to, stopDistance + searchDistance);
  if (!start || !end) return nullptr;
  auto path = Owner().GetScene().Navigation().FindPath(*start, *end, uint32_t(areas), _agent->agentTypeID);
  using enum Engine::NavMeshPathStatus;
  if (path.corners.empty() || path.status == PathInvalid || (!allowPartial && path.status != PathComplete)) return nullptr;
  const auto earlier = stopDistance > 0 ? PointBeforeEnd(path.corners, stopDistance) : std::nullopt;
  // Asks anew for a path that ends at the earlier point. The stop distance is now 0, so this goes
  // only one level deep.
  if (earlier) return FindPath(*start, *earlier, areas, 0, DefaultMoveToNavMeshSearchRadius, allowPartial);
  return std::make_shared<Engine::NavMeshPath>(std::move(path));
}

Vector3 Character::NextStart() const {
  auto* landing = _task ? dynamic_cast<const Tasks::Landing*>(_task.get()) : nullptr;
  // A path asked for now is walked only after the landing, so it has to begin where that ends. For
  // someone anchored it begins at the exit.
  if (const auto place = landing ? landing->WhereItLands() : std::nullopt) return *place;
  return _anchor ? _anchor->ExitToPosition() : Owner().Position();
}

Character::Path Character::GetPathTo(Vector3 position, int32_t areas, float searchDistance) const {
  return FindPath(NextStart(), position, areas, 0, searchDistance);
}
Character::Path Character::GetPathWithinRangeOf(Vector3 position, float stopDistance, int32_t areas,
                                                float searchDistance) const {
  return FindPath(NextStart(), position, areas, stopDistance, searchDistance);
}

void Character::Begin(std::unique_ptr<CharacterTask> move, Callback callback) {
  if (!_anchor) return StartTask(std::move(move), std::move(callback));
  auto exit = std::make_unique<Tasks::ExitAnchor>(*this);
  // The move hangs on the exit as its successor, so the callback comes after the move and not
  // after getting up.
  exit->Then(std::move(move));
  StartTask(std::move(exit), std::move(callback));
}

// All that follows is there before it sets out: a walk may end at once.
bool Character::MoveInternal(Vector3 destination, int32_t areas, float stopDistance, float searchDistance,
                             bool allowPartial, Callback callback, std::unique_ptr<CharacterTask> next) {
  std::unique_ptr<CharacterTask> move;
  if (_usePathFinding && _agent) {
    auto path = FindPath(NextStart(), destination, areas, stopDistance, searchDistance, allowPartial);
    // Returns before any task is made, so the character goes on with what it does.
    if (!path) return false;
    move = std::make_unique<Tasks::MoveTo>(*this, std::move(path));
  } else {
    move = std::make_unique<Tasks::MoveTo>(*this, destination);
  }
  if (next) move->Then(std::move(next));
  Begin(std::move(move), std::move(callback));
  return true;
}

bool Character::MoveTo(Vector3 position, int32_t areas, Callback callback, float searchDistance) {
  return MoveInternal(position, areas, 0, searchDistance, true, std::move(callback), nullptr);
}
bool Character::MoveWithinRangeOf(Vector3 position, float stopDistance, int32_t areas, Callback callback,
                                  float searchDistance) {
  return MoveInternal(position, areas, stopDistance, searchDistance, true, std::move(callback), nullptr);
}

void Character::MoveAlongPath(Path path, Callback callback) {
  if (path && !path->corners.empty() && _usePathFinding && _agent) {
    Begin(std::make_unique<Tasks::MoveTo>(*this, std::move(path)), std::move(callback));
  }
}

bool Character::JumpTo(Vector3 position, float speed, float height, Callback callback) {
  const auto place = _usePathFinding ? FindClosestNavMeshPosition(position) : position;
  if (!place) return false;
  StartTask(std::make_unique<Tasks::JumpTo>(*this, *place, speed, height), std::move(callback));
  return true;
}

bool Character::Teleport(Vector3 position, Callback callback) {
  const auto place = _usePathFinding ? FindClosestNavMeshPosition(position) : position;
  // Checked before StopTask, so a teleport that can't be done interrupts nothing.
  if (!place) return false;
  StopTask();
  StartTask(std::make_unique<Tasks::TeleportTo>(*this, *place), std::move(callback));
  return true;
}

Vector3 Character::Destination() const {
  // The waiting task comes first, as the running one is already cancelled and tells only where it
  // was going.
  auto* task = _pendingTask ? _pendingTask.get() : _task.get();
  return task ? task->GetFinalDestination() : Owner().Position();
}
float Character::DistanceToDestination() const {
  auto* task = _pendingTask ? _pendingTask.get() : _task.get();
  return task ? task->GetDistanceToFinalDestination() : 0;
}
float Character::StoppingDistance() const {
  return _agent && _agent->stoppingDistance > 0 ? _agent->stoppingDistance : DefaultStoppingDistance;
}

// --- Anchors

void Character::SetAnchor(Vaziza::Anchor* anchor) {
  auto* old = _anchor.Get();
  if (old == anchor) return;
  // Has to come while _feetBelow still belongs to the old anchor. The new _anchor is then set
  // before the events, so listeners that ask already find it.
  StandOnFeet();
  _anchor = anchor;
  if (_rig) _rig->SetRenderShadow(!anchor || anchor->Animation() != AnchorAnimation::Sit);
  if (old) old->FireExited(*this);
  if (anchor) anchor->FireEntered(*this);
  AnchorChanged.SendToAll(anchor, old);
}

bool Character::MoveToAnchor(Vaziza::Anchor* anchor, int32_t areas, Callback callback) {
  if (!anchor) return false;
  const float radius = anchor->EnterFrom() ? MoveToAnchorEnterSearchRadius : DefaultMoveToNavMeshSearchRadius;
  // No partial path is allowed here: whoever can't get all the way to the anchor shouldn't set out
  // to enter it.
  return MoveInternal(anchor->EnterFromPosition(), areas, 0, radius, false, std::move(callback),
                      std::make_unique<Tasks::EnterAnchor>(*this, *anchor));
}

bool Character::TeleportToAnchor(Vaziza::Anchor* anchor) {
  if (!anchor) return false;
  StopTask();
  StartTask(std::make_unique<Tasks::AnchorIdle>(*this, *anchor));
  return true;
}

bool Character::SitsOn(const Vaziza::Anchor& anchor) const {
  return IsHumanoid() && anchor.Animation() == AnchorAnimation::Sit;
}

// Whoever sits is a little out of the chair, which stays behind them.
Vector3 Character::CalcAnchorPosition(const Vaziza::Anchor& anchor, const Engine::SceneCamera* camera) const {
  const auto place = anchor.Owner().Position();
  if (!SitsOn(anchor)) return place;
  constexpr Vector3 front{0, 0.16f, -0.12f}, back{0, 0.12f, -0.11f};
  const auto direction = _rig->BillboardDirection();
  auto offset = (IsFront(direction) ? front : back) * _rig->RenderScale();
  if (IsMirrored(direction)) offset.x = -offset.x;
  if (!camera) camera = BillboardCamera();
  const float yaw = camera ? camera->Owner().Rotation().EulerAngles().y : 0;
  // Only the yaw of the camera turns the offset, so its pitch doesn't change the height. Seen from
  // the front at yaw 0 and scale 1, the place is 0.16 above the anchor and -0.12 along z.
  return place + Quaternion::Euler({0, yaw, 0}) * offset;
}

Vector3 Character::CalcFeetPosition(const Vaziza::Anchor& anchor) const {
  constexpr float seat = 0.396f;  // above the feet
  auto place = CalcAnchorPosition(anchor);
  if (SitsOn(anchor)) place.y = anchor.Owner().Position().y - seat * _rig->RenderScale().y;
  return place;
}

void Character::SetFeetBelow(float metres) {
  // Moves the drawn parts by the difference alone, so the same value each frame moves nothing.
  // From 0 to 0.556 they go down by 0.556, and back at 0 they go up again.
  const Vector3 way{0, std::exchange(_feetBelow, metres) - metres, 0};
  for (auto* drawn : {_rig ? &_rig->Owner() : nullptr, _chatBubbles.Get()}) {
    if (drawn && way.y != 0) drawn->SetPosition(drawn->Position() + way);
  }
}

void Character::StandOnFeet() {
  // Needs the old _feetBelow, so it comes before the reset. The place sinks to the feet, and the
  // drawn parts are raised against it by as much.
  Owner().SetPosition(Owner().Position() - Vector3{0, _feetBelow, 0});
  SetFeetBelow(0);
}

void Character::UpdateAnchor(const Engine::SceneCamera& camera) {
  if (!_anchor || !_task || dynamic_cast<const Tasks::Landing*>(_task.get())) return;  // on its way there, or away
  Owner().SetPosition(CalcAnchorPosition(*_anchor, &camera));
  // From the front at scale 1 this is 0.16 + 0.396 = 0.556; for whoever doesn't sit it is 0.
  // CalcFeetPosition may use another camera, which doesn't matter, as only the height is taken.
  SetFeetBelow(Owner().Position().y - CalcFeetPosition(*_anchor).y);
  const auto ahead = Flattened(_anchor->Owner().Rotation() * Vector3{0, 0, 1});
  // A zero vector gives no direction to look in; the character then stays turned as it was.
  if (ahead != Vector3()) Owner().SetRotation(Quaternion::LookRotation(ahead));
}

}  // namespace Vaziza
